/*
 * Shows the manufacturers and categories of the user's own items as two lists of check boxes and
 * works on the items that match the ticks. Only names are kept in state; the matching items, their
 * count and the enabled buttons are worked out afresh on each drawing. Export and Delete need a
 * tick, while Import is offered only without one. Deleting asks first, then reports through the
 * editor store and closes the dialog.
 */
import { useRef, useState } from "react";
import { askConfirm } from "../../foundations/services/questions";
import { TextButton } from "../../foundations/views/controls/buttons";
import { FileInput } from "../../foundations/views/controls/FileInput";
import { DialogCard } from "../../foundations/views/dialogs/DialogCard";
import { CheckBox } from "../../foundations/views/fields/propertyRows";
import { editorStore } from "../../store/editorStore";
import { exportLibraryItems, importLibraryFile } from "../commands/libraryFiles";
import type { LibraryKind } from "../model/libraryFile";
import {
  type InventoryNames,
  inventoryNames,
  isEverythingPicked,
  pickedItems,
} from "../model/userInventory";
import { ownItems } from "../model/userLibrary";
import { deleteUserItems } from "../services/userLibraryEditing";
import { useUserLibrary } from "./libraryControls";
import styles from "./UserInventoryDialog.module.css";

/**
 * Plurals are made by adding an "s", so a noun for a further kind has to allow that.
 */
const nouns = { "schematic-products": "device", "elevation-parts": "part" } as const;

/**
 * Serves both as the state at the start and as the result of unticking "Everything".
 */
const nothingPicked: InventoryNames = { manufacturers: [], categories: [] };

/** Brings library files in, and exports or deletes many of the user's own items at once. */
export function UserInventoryDialog({ kind, onClose }: { kind: LibraryKind; onClose: () => void }) {
  // Items that an import brings in appear in the lists without the dialog being opened again.
  const library = useUserLibrary();
  const [picked, setPicked] = useState(nothingPicked);
  // The Import button passes its click on to this file input, which opens the file chooser of the
  // browser.
  const chooser = useRef<HTMLInputElement>(null);
  const names = inventoryNames(kind, library);
  // Ticks in one list are alternatives, and the two lists narrow each other: "Acme" with "Racks"
  // and "Mounts" means the Acme items in either category.
  const items = pickedItems(kind, picked, library);
  // Counts ticked names, not items, so it can be true while nothing matches.
  const hasPicked = picked.manufacturers.length + picked.categories.length > 0;
  const noun = nouns[kind];
  // Gives "1 part", "0 parts" or "3 parts"; the same words are used in the count, the question and
  // the report.
  const counted = `${items.length} ${noun}${items.length === 1 ? "" : "s"}`;

  async function deletePicked(): Promise<void> {
    // Reached when the ticks exclude each other, for instance a manufacturer and a category that
    // both have items but share none. Then there is nothing to ask about.
    if (items.length === 0) {
      editorStore.setState({ userMessage: `No ${noun}s match that choice.` });
      return;
    }
    const them = items.length === 1 ? "it" : "them";
    // While the question is open this call keeps the items of the drawing in which Delete was
    // clicked, so exactly the number named in the question is deleted, even if the library changes
    // meanwhile.
    const isAgreed = await askConfirm({
      title: `Delete ${counted} from the user inventory?`,
      message: `Drawings that already use ${them} keep ${them}.`,
      confirmLabel: "Delete",
    });
    // After a refusal the dialog stays open with its ticks as they were.
    if (!isAgreed) return;
    const ids = items.map(({ id }) => id);
    deleteUserItems(ids, kind);
    // The count was fixed before the deletion, so it still names what was removed. The message
    // lives in the editor store because this dialog closes next.
    editorStore.setState({ userMessage: `Removed ${counted} from the user inventory.` });
    onClose();
  }

  return (
    <DialogCard
      title="User Inventory"
      message={
        ownItems(kind, library).length === 0
          ? `The user library has no ${noun}s.`
          : `From the user library. Choosing both a manufacturer and a category uses only ${noun}s that match one of each.`
      }
      smallMessage
      onCancel={onClose}
      actions={
        <>
          <TextButton size="dialog" disabled={hasPicked} onClick={() => chooser.current?.click()}>
            Import
          </TextButton>
          <TextButton
            size="dialog"
            disabled={!hasPicked}
            onClick={() => exportLibraryItems(kind, items)}
          >
            Export
          </TextButton>
          <TextButton size="dialog" tone="danger" disabled={!hasPicked} onClick={deletePicked}>
            Delete
          </TextButton>
          <TextButton size="dialog" tone="primary" onClick={onClose}>
            Done
          </TextButton>
        </>
      }
    >
      <FileInput
        ref={chooser}
        accept=".lmlib.json,application/json"
        onFile={(file) => void importLibraryFile(file, kind)}
      />
      {ownItems(kind, library).length > 0 && (
        <>
          <NameRow
            name="Everything"
            isPicked={isEverythingPicked(names, picked)}
            onToggle={(isPicked) => setPicked(isPicked ? names : nothingPicked)}
          />
          <div className={styles.lists}>
            <NameList
              title="Manufacturers"
              names={names.manufacturers}
              picked={picked.manufacturers}
              onChange={(manufacturers) => setPicked({ ...picked, manufacturers })}
            />
            <NameList
              title="Categories"
              names={names.categories}
              picked={picked.categories}
              onChange={(categories) => setPicked({ ...picked, categories })}
            />
          </div>
          <p role="status" className={styles.count}>
            {hasPicked ? counted : "Choose at least one."}
          </p>
        </>
      )}
    </DialogCard>
  );
}

/**
 * The ticks belong to the dialog. This list gets them as a prop and reports the whole new list,
 * not just the name that changed.
 */
function NameList({
  title,
  names,
  picked,
  onChange,
}: {
  title: string;
  names: readonly string[];
  picked: readonly string[];
  onChange: (picked: string[]) => void;
}) {
  return (
    <section className={styles.list}>
      <h3 className="vdr-section">{title}</h3>
      {names.length === 0 && <p className={styles.none}>None</p>}
      <div className={styles.names}>
        {names.map((name) => (
          <NameRow
            key={name}
            name={name}
            isPicked={picked.includes(name)}
            onToggle={(isPicked) => {
              // Taking the name out first keeps it from being listed twice. The order is that of
              // ticking: unticking and ticking "A" in ["A", "B"] gives ["B", "A"].
              const others = picked.filter((other) => other !== name);
              onChange(isPicked ? [...others, name] : others);
            }}
          />
        ))}
      </div>
    </section>
  );
}

/**
 * Used for single names and for "Everything" alike. The label encloses the check box, so a click
 * on the text toggles it too.
 */
function NameRow({
  name,
  isPicked,
  onToggle,
}: {
  name: string;
  isPicked: boolean;
  onToggle: (isPicked: boolean) => void;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
    <label className={styles.row}>
      <CheckBox checked={isPicked} onChange={onToggle} />
      <span className={styles.name}>{name}</span>
    </label>
  );
}
