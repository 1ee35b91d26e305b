/*
 * Puts the library button in a panel's head and shows what its menu leads to: the inventory, the
 * form for a new part, or a prompt text to copy. A single state value says which of these is open,
 * so opening one replaces another, and closing any of them sets it to null. The popups take the
 * button as their anchor, so it stays rendered whatever is open.
 */
import { Library } from "lucide-react";
import { type RefObject, useRef, useState } from "react";
import { IconButton, TextButton } from "../../foundations/views/controls/buttons";
import { ContextMenu } from "../../foundations/views/controls/PopupMenu";
import { TextArea } from "../../foundations/views/fields/propertyRows";
import { editorStore } from "../../store/editorStore";
import type { LibraryKind } from "../model/libraryFile";
import { promptFolderPaths } from "../model/libraryFolders";
import { productPrompt } from "../model/productPrompt";
import { libraryState } from "../services/libraryState";
import styles from "./LibraryMenu.module.css";
import { LibraryPopup } from "./LibraryPopup";
import { NewPartForm } from "./NewPartForm";
import { UserInventoryDialog } from "./UserInventoryDialog";

type OpenPart = "menu" | "inventory" | "newPart" | "prompt";

/** The button in the head of a library panel, and all that its menu leads to. */
export function LibraryMenu({
  kind,
  onNewFolder,
}: {
  kind: LibraryKind;
  /** Only parts have folders that can be empty. */
  onNewFolder?: () => void;
}) {
  const [open, setOpen] = useState<OpenPart | null>(null);
  // Wraps the button rather than the menu, because the new part form and the prompt still hang
  // from it once the menu is gone.
  const anchor = useRef<HTMLSpanElement>(null);
  const close = () => setOpen(null);
  // New folder depends on the caller handing in a callback, New Part on the kind of library. New
  // folder is carried out by the caller and opens nothing here.
  const items = [
    { label: "User Inventory", onClick: () => setOpen("inventory") },
    ...(onNewFolder ? [{ label: "New folder", onClick: onNewFolder }] : []),
    ...(kind === "elevation-parts"
      ? [{ label: "New Part", onClick: () => setOpen("newPart") }]
      : []),
    { label: "Get AI Prompt", onClick: () => setOpen("prompt") },
  ];
  return (
    <>
      <span ref={anchor}>
        <IconButton
          icon={Library}
          title="Library"
          expanded={open === "menu"}
          onClick={() => setOpen(open === "menu" ? null : "menu")}
        />
      </span>
      {open === "menu" && (
        <ContextMenu at={{ under: anchor, align: "end" }} items={items} onClose={close} />
      )}
      {open === "inventory" && <UserInventoryDialog kind={kind} onClose={close} />}
      {open === "newPart" && <NewPartForm opener={anchor} onClose={close} />}
      {open === "prompt" && <ProductPrompt opener={anchor} onClose={close} />}
    </>
  );
}

/** The text with which an assistant writes a library file. */
function ProductPrompt({
  opener,
  onClose,
}: {
  opener: RefObject<HTMLElement | null>;
  onClose: () => void;
}) {
  // Built once when the popup opens, so the text shown and the text copied are the same. Folders
  // that change meanwhile appear in it after it is opened again.
  const [prompt] = useState(() => productPrompt(promptFolderPaths(libraryState())));

  async function copy(): Promise<void> {
    let userMessage = "Product prompt copied.";
    try {
      // Fails when the browser denies access, and also where the page has no clipboard object at
      // all; both end in the catch, and the text can still be selected by hand.
      await navigator.clipboard.writeText(prompt);
    } catch {
      userMessage = "Could not copy the product prompt.";
    }
    // Success and failure share this one message line, and the popup stays open in both cases.
    editorStore.setState({ userMessage });
  }

  return (
    <LibraryPopup
      title="AI product prompt"
      width={448}
      opener={opener}
      onClose={onClose}
      actions={
        <>
          <TextButton size="dialog" onClick={onClose}>
            Close
          </TextButton>
          <TextButton size="dialog" tone="primary" onClick={copy}>
            Copy
          </TextButton>
        </>
      }
    >
      <TextArea
        aria-label="AI product prompt"
        className={styles.prompt}
        readOnly
        rows={12}
        value={prompt}
      />
    </LibraryPopup>
  );
}
