/*
 * Settles what a right click is about, then lists the commands for it. The function that
 * `useCanvasMenu` returns first changes the selection in the editor store and then builds the
 * entries, since they depend on what is selected by then. Selected pieces of a vector background
 * get a menu of their own, in place of the one for items, groups and modules. Without a point, as
 * from the keyboard, the selection stays as it is.
 */
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { Id, UvPoint } from "../../../foundations/model/scene";
import type { ContextMenuItem } from "../../../foundations/views/controls/PopupMenu";
import { editorStore } from "../../../store/editorStore";
import { editMenuItem, groupMenuItems, useArrangeMenu } from "../../../store/views/useArrangeMenu";
import { canEditModule } from "../../model/components/drawingModules";
import { type EditedBackground, selectForMenu } from "./backgroundGestures";
import { clickedItem, marqueeHitTags, PICK_PX } from "./canvasItems";
import { type CanvasPage, openModulePieces } from "./useCanvasPage";

/** What a right click offers, for the selection that it leaves; from the keyboard it has no place. */
export function useCanvasMenu(page: CanvasPage, pageId: Id | null, onCreateModule: () => void) {
  const arrangeItems = useArrangeMenu(page.view, pageId);
  return (
    background: EditedBackground | null,
    at: UvPoint | null,
    transform: ViewTransform,
  ): ContextMenuItem[] => {
    // A background that moves as a whole goes straight on to the item menu, and so does one where
    // no piece is hit or selected.
    if (background?.vector && !background.movesWhole) {
      const hasPieces = at
        ? selectForMenu(background, at, transform)
        : background.selectedPieces.length > 0;
      if (hasPieces) return planBackgroundMenuItems();
    }
    // The reach in pixels becomes one in units of the view: at a scale of 10, 8 pixels are 0.8
    // units. This has to come before the entries are built, or the module entries would be those
    // of the previous selection.
    if (at) selectItemForMenu(page, { at, reach: PICK_PX / transform.scale });
    return [...arrangeItems(), ...groupMenuItems(), ...moduleMenuItems(page, onCreateModule)];
  };
}

/** A right click means the item under it, unless that is selected together with others. */
function selectItemForMenu(page: CanvasPage, press: { at: UvPoint; reach: number }): void {
  const { selectedIds, select, selectPlanWallTag } = editorStore.getState();
  const { u: x, v: y } = press.at;
  const item = openModulePieces(page) ? null : clickedItem(page, { ...press, selectedIds });
  const marquee = { box: { x, y, w: 0, h: 0 }, leftToRight: false };
  // A marquee without size stands for the point. Of several bubbles there, the tag that comes last
  // in the plan is taken, and unless it is selected already it goes before the item.
  const marker = marqueeHitTags(page.plan?.wallTags ?? [], marquee).at(-1);
  if (marker && !selectedIds.includes(marker)) {
    select(null);
    selectPlanWallTag(marker);
  } else if (item && !selectedIds.includes(item)) select(item);
}

/** Drawing modules are made and opened where they are drawn: in elevations and sections. */
function moduleMenuItems(page: CanvasPage, onCreate: () => void): ContextMenuItem[] {
  const { selectedIds, enterModuleEdit } = editorStore.getState();
  const { view, components } = page;
  if (!isWallView(view) || openModulePieces(page)) return [];
  const selected = components.filter(({ id }) => selectedIds.includes(id));
  const items: ContextMenuItem[] = [];
  // This is also true of an empty selection, so the length is checked as well. Markup that names
  // no view counts as drawn in this one.
  const isDrawnHere = selected.every(
    (component) =>
      isAnnotation(component) && (component.annotation?.createdInView ?? view) === view,
  );
  if (selected.length > 0 && isDrawnHere) {
    items.push({ label: "Create Component", onClick: onCreate });
  }
  const [only, another] = selected;
  if (only && !another && canEditModule(only, view)) {
    items.push({ label: "Edit", onClick: () => enterModuleEdit(only.id) });
  }
  return items;
}

/** For the selected pieces of a plan's vector background. */
function planBackgroundMenuItems(): ContextMenuItem[] {
  const store = editorStore.getState();
  // After a copy from another surface, Paste is still listed, but disabled.
  const holdsPieces = store.workspaceClipboard?.surface === "planBackground";
  return [
    editMenuItem("Cut", "X", store.cutSelection),
    editMenuItem("Copy", "C", store.copySelection),
    { ...editMenuItem("Paste", "V", store.pasteClipboard), disabled: !holdsPieces },
    editMenuItem("Duplicate", "D", store.duplicatePlanBackgroundPieces),
    editMenuItem("Delete", "Delete", store.deletePlanBackgroundPieces),
  ];
}

/** The selected items that are on this page */
export function selectedOnPage(
  { components }: CanvasPage,
  selectedIds: readonly Id[],
): readonly Id[] {
  // The result keeps the order of the selection, not that of the page.
  return selectedIds.filter((id) => components.some((component) => component.id === id));
}
