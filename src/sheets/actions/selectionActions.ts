/*
 * Keeps the selection on a sheet in one of two shapes: a single viewport, tag or table in a field
 * of its own, or a list in `selectedIds`. The actions for one item first try to widen it to its
 * group and then hand over to `selectSheetItems`, which in turn passes a single item back to the
 * action of its kind. `groupSoloId` ends that exchange for a singled-out member, and
 * `editingViewportId` switches most of it off while a viewport is open.
 */
import { toggleInGroups } from "../../foundations/model/editing/itemGroups";
import type { Id } from "../../foundations/model/scene";
import { commitScene, type SetState } from "../../store/commit";
import { noSheetItem } from "../../store/editorState";
import type { EditorStore } from "../../store/editorStore";
import {
  keepSheetItemIds,
  selectedSheetItemIds,
  selectionReference,
  sheetItemKind,
} from "../../store/model/selection";
import { expandToGroups, surfaceItems } from "../../store/model/surfaceItems";
import { setSheetItemPositions } from "../model/itemEdits";
import { sheetItems } from "../model/sheetPages";

/** Items come with their whole group, unless one member was singled out. */
export interface SheetSelectionActions {
  sheetSelectionIds(): Id[];
  selectSheetItems(ids: readonly Id[]): void;
  toggleSheetItem(id: Id): void;
  selectViewport(id: Id | null): void;
  selectSheetTag(id: Id | null): void;
  selectSheetTable(id: Id | null): void;
  /** Paper inches, y up. False when nothing is selected that could move. */
  nudgeSheetSelection(dx: number, dy: number): boolean;
  /** Opens a viewport, so that the items in it can be shown and hidden one by one. */
  enterViewportVisibilityEdit(id: Id): void;
  exitViewportVisibilityEdit(): void;
}

export function createSheetSelectionActions(
  set: SetState,
  get: () => EditorStore,
): SheetSelectionActions {
  /** Selects the whole group of an item; false when it has none. */
  function selectGroupOf(id: Id | null): boolean {
    if (id === null) return false;
    const { ids } = expandToGroups(get(), "sheet", [id]);
    // Below two ids `selectSheetItems` would hand the item straight back to the action that asked,
    // so the caller selects it itself.
    if (ids.length < 2) return false;
    get().selectSheetItems(ids);
    return true;
  }

  /** A singled-out member stays so only while it is the selected item. */
  const soloOf = (id: Id | null) => (get().groupSoloId === id ? id : null);

  /** Without an id, a selected viewport stays so. */
  function selectAlone(
    id: Id | null,
    fields: Pick<EditorStore, "selectedSheetTagId" | "selectedSheetTableId">,
  ): void {
    if (selectGroupOf(id)) return;
    // `selectedIds` is emptied, so that an item isn't selected in the list and in its own field at
    // once.
    set({
      ...fields,
      selectedIds: [],
      groupSoloId: soloOf(id),
      ...(id !== null && { selectedViewportId: null, editingViewportId: null }),
    });
  }

  return {
    sheetSelectionIds: () => selectedSheetItemIds(get()),

    selectSheetItems(ids) {
      const { scene, editingViewportId } = get();
      if (editingViewportId) return;
      const pages = scene.sheet?.pages ?? [];
      const { ids: selected, soloId } = expandToGroups(
        get(),
        "sheet",
        keepSheetItemIds(pages, ids),
      );
      // The reference is the last id asked for that is still selected: with [a, gone] it is a.
      const reference = ids.findLast((id) => selected.includes(id));
      // Has to be written before the calls below, since they read `groupSoloId` back from the
      // store to keep a singled-out member alone.
      set({ groupSoloId: soloId, selectionReferenceId: selectionReference(selected, reference) });

      // Exactly one item goes to the action of its kind; none or several end in the list, with the
      // single fields cleared.
      const [only] = selected;
      const kind = only && selected.length === 1 ? sheetItemKind(pages, only) : null;
      if (only && kind === "viewport") get().selectViewport(only);
      else if (only && kind === "tag") get().selectSheetTag(only);
      else if (only && kind === "table") get().selectSheetTable(only);
      else if (only && kind === "annotation") get().select(only);
      else set({ ...noSheetItem, selectedIds: selected });
    },

    toggleSheetItem(id) {
      const state = get();
      if (state.editingViewportId) {
        state.toggleSelect(id);
        return;
      }
      const items = surfaceItems(state.scene, "sheet");
      const selected = toggleInGroups(items, selectedSheetItemIds(state), id);
      // Cleared before the new selection is expanded, so that no member singled out earlier has a
      // say in it.
      set({ groupSoloId: null });
      get().selectSheetItems(selected);
      // Puts the item just added in place of the reference chosen by list order; one that was
      // taken out can't become it.
      if (selected.includes(id)) set({ selectionReferenceId: id });
    },

    selectViewport(id) {
      const { editingViewportId } = get();
      // With a viewport open, `selectSheetItems` returns at once, so going by the group here would
      // select nothing.
      if (!editingViewportId && selectGroupOf(id)) return;
      // With v1 open, selecting v1 again keeps it open, while v2 or null closes it and drops the
      // singled-out member.
      const endsEdit = editingViewportId !== null && editingViewportId !== id;
      set({
        ...noSheetItem,
        selectedViewportId: id,
        selectedIds: [],
        groupSoloId: endsEdit ? null : soloOf(id),
        ...(endsEdit && { editingViewportId: null }),
      });
    },

    selectSheetTag: (id) => selectAlone(id, { selectedSheetTagId: id, selectedSheetTableId: null }),
    selectSheetTable: (id) =>
      selectAlone(id, { selectedSheetTableId: id, selectedSheetTagId: null }),

    nudgeSheetSelection(dx, dy) {
      const state = get();
      const ids = selectedSheetItemIds(state);
      const book = state.scene.sheet;
      if (state.editingViewportId || !book || ids.length === 0) return false;
      // New positions are worked out for the selected items only, over all pages: x 1 with dx
      // 0.125 becomes 1.125.
      const targets = new Map(
        book.pages
          .flatMap(sheetItems)
          .flatMap(({ id, x, y }) => (ids.includes(id) ? [[id, { x: x + dx, y: y + dy }]] : [])),
      );
      commitScene(set, get, "front", ({ sheet }) => sheet && setSheetItemPositions(sheet, targets));
      return true;
    },

    enterViewportVisibilityEdit(id) {
      // The list is emptied on opening and again on closing, so that items of the sheet and items
      // picked in the viewport don't mix.
      set({ editingViewportId: id, selectedViewportId: id, selectedIds: [] });
    },

    exitViewportVisibilityEdit() {
      set({ editingViewportId: null, selectedIds: [] });
    },
  };
}
