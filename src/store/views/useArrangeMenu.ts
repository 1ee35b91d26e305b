/*
 * Builds context menu entries from what the editor store holds at the moment a menu opens. Surface
 * and page are first brought into one common shape: items, stacking order, selected ids and two
 * callbacks that lead back into the store. From this come the clipboard and delete entries,
 * followed by the align and order entries if something selected lies on the page. The group
 * entries are built apart from that and depend on the store's own checks.
 */
import { useCallback } from "react";
import { buildArrangeMenu, stackOrderState } from "../../foundations/model/editing/arrangeMenu";
import type { GroupableItem, StackMove } from "../../foundations/model/editing/itemGroups";
import { shortcutLabel } from "../../foundations/model/editing/keyboard";
import { type AlignCommand, alignUnitCount } from "../../foundations/model/geometry/alignment";
import type { Id, PhysicalView } from "../../foundations/model/scene";
import type { ContextMenuItem } from "../../foundations/views/controls/PopupMenu";
import { arrangeIcons } from "../../foundations/views/markup/toolIcons";
import { componentsForView } from "../../physical/model/components/moveComponents";
import { activeWallplate, wallplateById } from "../../plates/model/plateVersions";
import {
  resolveSchematicPage,
  schematicDrawOrder,
} from "../../schematic/model/pages/schematicPages";
import { sheetDrawOrder } from "../../sheets/model/itemEdits";
import { sheetItems, sheetPageOrActive } from "../../sheets/model/sheetPages";
import { editorStore } from "../editorStore";
import { surfaceSelection } from "../model/selection";

type ArrangeSurface = "schematic" | "plate" | "sheet" | PhysicalView;

/**
 * The entries at the top of the context menu of a drawing surface, for the selection that it has
 * when the menu opens: none of them when nothing can be done. Without a page, the active one is meant.
 */
export function useArrangeMenu(
  surface: ArrangeSurface,
  pageId?: Id | null,
): () => ContextMenuItem[] {
  // The store is read when the callback runs, not when the component renders, so a change of
  // selection neither renders the caller again nor leaves the menu with an old selection.
  return useCallback(() => arrangeMenuItems(surface, pageId), [surface, pageId]);
}

function arrangeMenuItems(surface: ArrangeSurface, pageId?: Id | null): ContextMenuItem[] {
  const { items, order, selectedIds, onArrange, onOrder } = arrangement(surface, pageId);
  // The selection can hold ids that this page doesn't have. With "a" and "x" selected and only "a"
  // among the items, just "a" is arranged.
  const onPage = selectedIds.filter((id) => items.some((item) => item.id === id));
  // A selected wall tag has a field of its own in the store and isn't in selectedIds. It counts
  // for the edit entries, but can't be aligned or stacked.
  const hasMarker = surface === "plan" && editorStore.getState().selectedPlanWallTagId !== null;
  const editing = editMenuItems(selectedIds.length > 0 || hasMarker);
  // Paste must still be offered when nothing here is selected, so the edit entries are returned
  // even then.
  if (onPage.length === 0) return editing;
  const entries = buildArrangeMenu({
    unitCount: alignUnitCount(items, onPage),
    order: stackOrderState(order, onPage),
    onArrange,
    onOrder,
  });
  // The model names an icon by key and calls its handler `action`; the popup menu wants the icon
  // itself and `onClick`.
  const arranging = entries.map(({ action, icon, ...entry }) => {
    return { ...entry, icon: arrangeIcons[icon], onClick: action };
  });
  return [...editing, ...arranging];
}

/** Those that have something to do */
function editMenuItems(hasSelection: boolean): ContextMenuItem[] {
  const store = editorStore.getState();
  const items: ContextMenuItem[] = [];
  // Cut and Copy need a selection that can be copied, Delete needs any selection, and Paste
  // depends on the clipboard alone.
  if (hasSelection && store.canCopySelection()) {
    items.push(editMenuItem("Cut", "X", store.cutSelection));
    items.push(editMenuItem("Copy", "C", store.copySelection));
  }
  if (store.canPasteClipboard()) items.push(editMenuItem("Paste", "V", store.pasteClipboard));
  if (hasSelection) items.push(editMenuItem("Delete", "Delete", store.deleteSelection));
  return items;
}

/** An entry that does what a key does. */
export function editMenuItem(label: string, key: string, run: () => unknown): ContextMenuItem {
  // A key of one character is taken as a shortcut with the modifier: "X" gets it, "Delete"
  // doesn't.
  const shortcut = shortcutLabel({ key, mod: key.length === 1 });
  return { label, shortcut, onClick: () => void run() };
}

interface Arrangement {
  items: readonly GroupableItem[];
  /** Ids from back to front. */
  order: readonly Id[];
  /**
   * As the store has them, so some may be missing from `items`; arrangeMenuItems filters them.
   */
  selectedIds: readonly Id[];
  onArrange(command: AlignCommand): void;
  onOrder(move: StackMove): void;
}

function arrangement(surface: ArrangeSurface, pageId?: Id | null): Arrangement {
  const store = editorStore.getState();
  const { scene } = store;
  // There is no default case, so under strict checks a new surface without a case is a type error
  // instead of an empty menu.
  switch (surface) {
    case "schematic": {
      const page = resolveSchematicPage(scene, pageId);
      return {
        items: page ? [...page.devices, ...page.annotations] : [],
        order: page ? schematicDrawOrder(page) : [],
        selectedIds: surfaceSelection(store, "schematic"),
        // The page id goes on as it was given, so the store action also has to cope with null or
        // undefined.
        onArrange: (command) => store.alignSchematicSelection(command, pageId),
        onOrder: (move) => store.reorderSchematicSelection(move, pageId),
      };
    }
    case "sheet": {
      const page = sheetPageOrActive(scene.sheet, pageId);
      return {
        items: page ? sheetItems(page) : [],
        order: page ? sheetDrawOrder(page) : [],
        selectedIds: surfaceSelection(store, "sheet"),
        onArrange: (command) => store.alignSheetSelection(command, pageId),
        onOrder: (move) => store.reorderSheetSelection(move, pageId),
      };
    }
    case "plate": {
      // An id that finds no plate falls back to the active plate, just as a missing id does.
      const plate = wallplateById(scene, pageId) ?? activeWallplate(scene);
      const selectedIds = surfaceSelection(store, "plate");
      return {
        items: plate ? [...plate.connections, ...plate.annotations] : [],
        // Inserts lie side by side: only markup is stacked.
        order: plate ? plate.annotations.map(({ id }) => id) : [],
        selectedIds,
        // This action takes the ids as an argument, so it aligns what was selected when the menu
        // opened. Without a plate there are no items, and no arrange entries that could call it.
        onArrange: (command) =>
          plate && store.alignWallplateConnections(plate.id, selectedIds, command),
        onOrder: (move) => plate && store.reorderPlateSelection(plate.id, move),
      };
    }
    case "elevation":
    case "section":
    case "plan": {
      // The order of this array also serves as the stacking order, from back to front.
      const items = componentsForView(scene, surface);
      return {
        items,
        order: items.map(({ id }) => id),
        selectedIds: store.selectedIds,
        onArrange: (command) => store.alignModelSelection(surface, command),
        onOrder: (move) => store.reorderModelSelection(surface, move),
      };
    }
  }
}

/** "Group" and "Ungroup", as far as they fit the selection of the surface in front. */
export function groupMenuItems(): ContextMenuItem[] {
  const store = editorStore.getState();
  const items: ContextMenuItem[] = [];
  // The two checks are independent, so a selection that passes both gets both entries.
  if (store.canGroupSelection()) {
    const shortcut = shortcutLabel({ key: "G", mod: true });
    items.push({ label: "Group", shortcut, onClick: store.groupSelection });
  }
  if (store.canUngroupSelection()) {
    const shortcut = shortcutLabel({ key: "G", mod: true, shift: true });
    items.push({ label: "Ungroup", shortcut, onClick: store.ungroupSelection });
  }
  return items;
}
