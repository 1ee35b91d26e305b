import { isToggleSelectKey, type ModifierKeys } from "../../foundations/model/editing/keyboard";
import { isTextBoxAnnotation } from "../../foundations/model/markup/annotationTools";
import type { Id, SheetAnnotation } from "../../foundations/model/scene";
import { isDoubleClick } from "../../foundations/services/doubleClicks";
import { type EditorStore, editorStore } from "../editorStore";
import { surfaceSelection } from "../model/selection";
import type { Surface } from "../model/surfaceItems";

/** What a press selects, on all surfaces alike. */

type ItemPress = Parameters<typeof isDoubleClick>[0] & Omit<ModifierKeys, "altKey">;

export interface TakenItem {
  /** What the press may drag now: nothing when it took the item in or out, or a tool opened it. */
  held: readonly Id[];
  /** The second press on the item, unless it singled out the member of a group. */
  isSecond: boolean;
  /**
   * For the gesture that drags them: without a drag, the press has meant this one item, or to open it. Who
   * clicks and then drags in one go means a drag.
   */
  click?(): void;
}

/**
 * One of several selected items holds them all, the toggle key takes an item in or out, and a second
 * press singles out the member of a group.
 */
export function pressItem(
  surface: Surface,
  id: Id,
  press: ItemPress,
  /** For items with parts that a second press opens by themselves */
  isSecond = isDoubleClick(press, id),
): TakenItem {
  const store = editorStore.getState();
  if (isSecond && store.soloGroupMember(id)) return { held: [id], isSecond: false };
  if (isToggleSelectKey(press)) {
    toggleItem(store, surface, id);
    return { held: [], isSecond: false };
  }
  const selected = surfaceSelection(store, surface);
  if (selected.length > 1 && selected.includes(id)) {
    return { held: selected, isSecond, click: () => store.selectOnSurface(surface, [id]) };
  }
  store.selectOnSurface(surface, [id]);
  const held = surfaceSelection(editorStore.getState(), surface);
  return { held: held.includes(id) ? held : [], isSecond };
}

/** The same for markup: a second click opens a text, and so does any press that a tool has left to it. */
export function pressMark(
  surface: Surface,
  { id, annotationType }: Pick<SheetAnnotation, "id" | "annotationType">,
  press: ItemPress,
  { hasTool, onEdit }: { hasTool: boolean; onEdit: (id: Id) => void },
): TakenItem {
  const isText = isTextBoxAnnotation(annotationType);
  const edit = () => {
    editorStore.getState().selectOnSurface(surface, [id]);
    onEdit(id);
  };
  if (isText && hasTool) {
    edit();
    return { held: [], isSecond: true };
  }
  const taken = pressItem(surface, id, press);
  return isText && taken.isSecond ? { ...taken, click: edit } : taken;
}

/**
 * A press beside all items selects nothing, unless a key says that more is to come. The answer
 * selects what a frame has taken then.
 */
export function pressBeside(surface: Surface, press: ItemPress): (ids: readonly Id[]) => void {
  const store = editorStore.getState();
  const isAdditive = isToggleSelectKey(press);
  const kept = isAdditive ? surfaceSelection(store, surface) : [];
  if (!isAdditive) store.selectOnSurface(surface, []);
  return (ids) => store.selectOnSurface(surface, [...new Set([...kept, ...ids])]);
}

function toggleItem(store: EditorStore, surface: Surface, id: Id): void {
  if (surface === "schematic") store.toggleSchematicDeviceSelect(id);
  else if (surface === "sheet") store.toggleSheetItem(id);
  else if (surface === "plate") store.togglePlateItem(id);
  else store.toggleSelect(id);
}
