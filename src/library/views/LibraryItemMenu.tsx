/*
 * Gives library items and folders a right-click menu, and links a drawn part with a schematic
 * product. The menu is built from the callbacks that the caller hands in, and deleting asks the
 * user first. Linking sends a pair of ids to linkModuleToProduct: success closes the dialog, while
 * differing depths swap the list for a question. The answer to that question sends the same pair
 * through the same function again, now with the side whose depth is kept.
 */
import { type KeyboardEvent, type ReactNode, useState } from "react";
import type { Id, Point } from "../../foundations/model/scene";
import { mmPerInch } from "../../foundations/model/text/lengths";
import { searchMatcher, searchText } from "../../foundations/model/text/searchText";
import { askConfirm } from "../../foundations/services/questions";
import { TextButton } from "../../foundations/views/controls/buttons";
import { ContextMenu, type ContextMenuItem } from "../../foundations/views/controls/PopupMenu";
import { PaletteNote } from "../../foundations/views/controls/paletteRows";
import { DialogCard } from "../../foundations/views/dialogs/DialogCard";
import { DialogList, DialogListRow } from "../../foundations/views/dialogs/DialogList";
import { useFieldUnit } from "../../foundations/views/fields/lengthUnits";
import { TextInput } from "../../foundations/views/fields/propertyRows";
import { userElevationPart, userSchematicProduct } from "../model/userLibrary";
import {
  type LinkRequest,
  type LinkResult,
  linkableUserParts,
  linkableUserProducts,
  linkModuleToProduct,
} from "../services/userLibraryEditing";
import { useUserLibrary } from "./libraryControls";

/** What a panel offers for an item or a folder; what it leaves out is not in the menu. */
interface LibraryItemActions {
  onNewFolder?: () => void;
  onLink?: () => void;
  onMove?: () => void;
  /** Called after the user has agreed */
  onDelete?: () => void;
}

/** Gives its content, an item or a folder of a library, the menu of a right click. */
export function LibraryItemMenu({
  name,
  children,
  ...actions
}: LibraryItemActions & { name: string; children: ReactNode }) {
  // Where the pointer was when the menu was asked for; null while the menu is closed.
  const [at, setAt] = useState<Point | null>(null);
  const items = menuItems(name, actions);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the menu key of a button inside does it too
    <div
      onContextMenu={(event) => {
        // With nothing to offer, the event is left alone, so an enclosing menu or the browser's
        // own can still answer the click.
        if (items.length === 0) return;
        event.preventDefault();
        // These menus can be nested, an item inside its folder. Without this, the right click
        // would also reach the outer one and open a second menu.
        event.stopPropagation();
        setAt({ x: event.clientX, y: event.clientY });
      }}
    >
      {children}
      {at && (
        <ContextMenu
          at={at}
          items={items}
          minWidth="112px"
          closeOnScroll
          onClose={() => setAt(null)}
        />
      )}
    </div>
  );
}

function menuItems(
  name: string,
  { onNewFolder, onLink, onMove, onDelete }: LibraryItemActions,
): ContextMenuItem[] {
  // Nothing is deleted until the answer arrives, and a refusal leaves everything as it was.
  async function askToDelete(): Promise<void> {
    const isAgreed = await askConfirm({
      title: `Delete “${name.trim() || "this item"}” from the library?`,
      message: "Drawings that already use it keep it.",
      confirmLabel: "Delete",
    });
    if (isAgreed) onDelete?.();
  }
  // A callback that is absent contributes an empty array, which spreads to nothing, so the list
  // has no gaps and its length can tell whether there is a menu at all. The order here is the
  // order on screen.
  return [
    ...(onNewFolder ? [{ label: "New folder", onClick: onNewFolder }] : []),
    ...(onLink ? [{ label: "Link", onClick: onLink }] : []),
    ...(onMove ? [{ label: "Move", onClick: onMove }] : []),
    ...(onDelete ? [{ label: "Delete", danger: true, onClick: askToDelete }] : []),
  ];
}

// ── Linking a product with the part that draws it ────────────────────────────

type DepthQuestion = Extract<LinkResult, { reason: "depth" }> & LinkRequest;

/** Links an item of one kind with one of the other; both then have one depth. */
export function LinkLibraryItemDialog({
  side,
  id,
  name,
  onClose,
}: {
  /** What the item is: the part that is drawn, or the product on the schematic. */
  side: "module" | "schematic";
  id: Id;
  name: string;
  onClose: () => void;
}) {
  const library = useUserLibrary();
  const depthText = useDepthText();
  // While this is set, the depth question stands in place of the list. The search text is state of
  // the same component, so it is still there when the user goes back.
  const [question, setQuestion] = useState<DepthQuestion | null>(null);
  const isModule = side === "module";
  // Follows the link stored on the item itself: a part names its product in schematicId, a product
  // names its part in moduleId. An item that is not found passes undefined on as the id, and
  // without a partner the line that names it is left out.
  const partner = isModule
    ? userSchematicProduct(userElevationPart(id, library)?.schematicId, library)
    : userElevationPart(userSchematicProduct(id, library)?.moduleId, library);
  const [typed, setTyped] = useState("");
  const candidates = isModule ? linkableUserProducts() : linkableUserParts();
  // A falsy matcher stands for no search in force, and then all candidates are listed.
  const isFound = searchMatcher(typed);
  const found = isFound
    ? candidates.filter((item) => isFound(searchText([item.name])))
    : candidates;

  function link(request: LinkRequest): void {
    const result = linkModuleToProduct(request);
    // The question merges the result with the request, because the next attempt needs both ids and
    // the dialog needs the names and depths of both sides.
    if (result.ok) onClose();
    else if (result.reason === "depth") setQuestion({ ...result, ...request });
  }

  function linkTo(itemId: Id): void {
    // Puts each id in its own slot, whichever side the dialog was opened from. For item "a" and a
    // click on "b", the module side gives moduleId "a" and productId "b"; the schematic side gives
    // moduleId "b" and productId "a".
    link(isModule ? { moduleId: id, productId: itemId } : { moduleId: itemId, productId: id });
  }

  /** Enter takes the item that the search has left. */
  function linkByEnter(event: KeyboardEvent): void {
    const [item, ...others] = found;
    // While text is being composed with an input method, Enter confirms the composition and must
    // not link anything.
    const isEnter = event.key === "Enter" && !event.nativeEvent.isComposing;
    // Enter needs a search and exactly one match. With two matches, others holds one entry and
    // nothing happens; with an empty search even a lone candidate is not taken, so a stray Enter
    // links nothing.
    if (!isEnter || !isFound || !item || others.length > 0) return;
    event.preventDefault();
    linkTo(item.id);
  }

  if (question) {
    // Takes the same link function as the list, so an answer that succeeds closes the whole
    // dialog, while Back only drops the question.
    return <DepthDialog {...{ question, link, onClose }} onBack={() => setQuestion(null)} />;
  }
  return (
    <DialogCard
      title={`Link ${name}`}
      message={
        isModule
          ? "Choose a schematic item. Placing it stays the schematic block."
          : "Choose a module. Placing it on an elevation shows the drawing."
      }
      smallMessage
      onCancel={onClose}
      actions={
        <TextButton size="dialog" onClick={onClose}>
          Cancel
        </TextButton>
      }
    >
      {partner && <p>Linked to {partner.name}.</p>}
      {candidates.length === 0 && <PaletteNote>Nothing in the user library to link.</PaletteNote>}
      {candidates.length > 0 && (
        <TextInput
          type="search"
          autoFocus
          aria-label="Search the user library"
          placeholder="Search…"
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
          onKeyDown={linkByEnter}
        />
      )}
      {candidates.length > 0 && found.length === 0 && <PaletteNote>No item matches.</PaletteNote>}
      {found.length > 0 && (
        <DialogList>
          {found.map((item) => (
            <DialogListRow
              key={item.id}
              isChosen={item.id === partner?.id}
              detail={item.depthIn === undefined ? undefined : depthText(item.depthIn)}
              onClick={() => linkTo(item.id)}
            >
              {item.name}
            </DialogListRow>
          ))}
        </DialogList>
      )}
    </DialogCard>
  );
}

function DepthDialog({
  question,
  link,
  onBack,
  onClose,
}: {
  question: DepthQuestion;
  link: (request: LinkRequest) => void;
  onBack: () => void;
  onClose: () => void;
}) {
  const depthText = useDepthText();
  const { moduleId, productId, moduleName, schematicName } = question;
  // Builds a click handler for one side. The ids come from the question, so the second request
  // concerns the same pair as the first and differs only in keepSide.
  const keep = (keepSide: LinkRequest["keepSide"]) => () => link({ moduleId, productId, keepSide });
  return (
    <DialogCard
      title="Depth differs. Which depth should both keep?"
      message={[
        `Module “${moduleName}” is ${depthText(question.moduleDepth)} deep.`,
        `Schematic “${schematicName}” is ${depthText(question.schematicDepth)} deep.`,
      ].join("\n")}
      onCancel={onClose}
      actions={
        <>
          <TextButton size="dialog" onClick={onBack}>
            Back
          </TextButton>
          <TextButton size="dialog" onClick={keep("module")}>
            Keep module depth
          </TextButton>
          <TextButton size="dialog" onClick={keep("schematic")}>
            Keep schematic depth
          </TextButton>
        </>
      }
    />
  );
}

/** In the units of the open project */
function useDepthText(): (inches: number) => string {
  const unit = useFieldUnit();
  // Depths are held in inches and converted only for display. Number() drops the trailing zeros
  // that toFixed leaves: 10 inches read "254 mm", not "254.0 mm", and 4 inches read "101.6 mm". In
  // inches, 0.33333 reads "0.333 in".
  return (inches) =>
    unit === "mm"
      ? `${Number((inches * mmPerInch).toFixed(1))} mm`
      : `${Number(inches.toFixed(3))} in`;
}
