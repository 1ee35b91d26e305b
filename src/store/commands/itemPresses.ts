import { isToggleSelectKey, type ModifierKeys } from "../../foundations/model/editing/keyboard";
import type { Id } from "../../foundations/model/scene";
import { isDoubleClick } from "../../foundations/services/doubleClicks";
import { type EditorStore, editorStore } from "../editorStore";
import { surfaceSelection } from "../model/selection";
import type { Surface } from "../model/surfaceItems";

type ItemPress = Parameters<typeof isDoubleClick>[0] & Omit<ModifierKeys, "altKey">;

interface ItemPressOptions {
  opens?: boolean;
  /** For items with parts that a second press opens by themselves */
  isSecond?: boolean;
}

interface TakenItem {
  /** What the press may drag now: nothing when it took the item in or out, or opened it. */
  held: readonly Id[];
  /** The second press on the item, unless it singled out the member of a group. */
  isSecond: boolean;
}

/**
 * What a press on an item selects, on all surfaces alike. One of several selected items holds them
 * all, the toggle key takes an item in or out, and a second press singles out the member of a group,
 * or opens an item that `opens`.
 */
export function pressItem(
  surface: Surface,
  id: Id,
  press: ItemPress,
  { opens = false, isSecond = isDoubleClick(press, id) }: ItemPressOptions = {},
): TakenItem {
  const store = editorStore.getState();
  if (isSecond && store.soloGroupMember(id)) return { held: [id], isSecond: false };
  if (isSecond && opens) {
    selectItem(store, surface, id);
    return { held: [], isSecond };
  }
  if (isToggleSelectKey(press)) {
    toggleItem(store, surface, id);
    return { held: [], isSecond: false };
  }
  const selected = surfaceSelection(store, surface);
  if (selected.length < 2 || !selected.includes(id)) selectItem(store, surface, id);
  const held = surfaceSelection(editorStore.getState(), surface);
  return { held: held.includes(id) ? held : [], isSecond };
}

function selectItem(store: EditorStore, surface: Surface, id: Id): void {
  if (surface === "schematic") store.selectSchematic(id);
  else if (surface === "sheet") store.selectSheetItems([id]);
  else if (surface === "plate") store.selectPlateItems([id], id);
  else store.select(id);
}

function toggleItem(store: EditorStore, surface: Surface, id: Id): void {
  if (surface === "schematic") store.toggleSchematicDeviceSelect(id);
  else if (surface === "sheet") store.toggleSheetItem(id);
  else if (surface === "plate") store.togglePlateItem(id);
  else store.toggleSelect(id);
}
