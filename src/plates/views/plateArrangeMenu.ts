/*
 * Turns the shared arrange menu into context menu items for a plate. Alignment acts on the given
 * ids, while the state of the stacking entries is worked out from the markup alone, as inserts are
 * left out of that list.
 */
import { buildArrangeMenu, stackOrderState } from "../../foundations/model/editing/arrangeMenu";
import { alignUnitCount } from "../../foundations/model/geometry/alignment";
import type { Id, Wallplate } from "../../foundations/model/scene";
import type { ContextMenuItem } from "../../foundations/views/controls/PopupMenu";
import { arrangeIcons } from "../../foundations/views/markup/toolIcons";
import { editorStore } from "../../store/editorStore";

/** Aligns the selected items of a plate and changes the order of its markup. */
export function plateArrangeMenu(plate: Wallplate, selectedIds: readonly Id[]): ContextMenuItem[] {
  const { alignWallplateConnections, reorderPlateSelection } = editorStore.getState();
  // Every box is zero, so the unit count can rest only on ids and groups, never on where the items
  // lie.
  const items = [...plate.connections, ...plate.annotations].map(({ id, groupId }) => ({
    id,
    groupId,
    x: 0,
    y: 0,
    w: 0,
    h: 0,
  }));
  const entries = buildArrangeMenu({
    unitCount: alignUnitCount(items, selectedIds),
    order: stackOrderState(
      plate.annotations.map(({ id }) => id),
      selectedIds,
    ),
    onArrange: (command) => alignWallplateConnections(plate.id, selectedIds, command),
    // Unlike alignment, this passes no ids to the store, only the plate and the move.
    onOrder: (move) => reorderPlateSelection(plate.id, move),
  });
  return entries.map(({ action, icon, ...entry }) => ({
    ...entry,
    icon: arrangeIcons[icon],
    onClick: action,
  }));
}
