import type { PointerEvent } from "react";
import type { PrimitivePart } from "../../foundations/model/drawing/drawPrimitives";
import { isToggleSelectKey } from "../../foundations/model/editing/keyboard";
import { isTextBoxAnnotation } from "../../foundations/model/markup/annotationTools";
import type { Id, Wallplate } from "../../foundations/model/scene";
import { isDoubleClick } from "../../foundations/services/doubleClicks";
import type { useMarkupGestures } from "../../foundations/views/markup/useMarkupGestures";
import { type EditorStore, editorStore } from "../../store/editorStore";
import { selectedPlateIds } from "../model/plateSelection";

type PressedItem = NonNullable<EditorStore["plateSelection"]>;

interface PlatePressOptions {
  plate: Wallplate;
  selected: readonly Id[];
  /** A markup tool is in hand. */
  isDrawing: boolean;
  markup: ReturnType<typeof useMarkupGestures>;
  /** The text of an item is to be typed. */
  onEdit: (id: Id) => void;
  /** These items follow the pointer, which has taken hold of the first. */
  onHold: (event: PointerEvent<Element>, id: Id, ids: readonly Id[]) => void;
}

/** What a press on an item of the plate selects, and which gesture it starts. */
export function platePresses(options: PlatePressOptions) {
  const { plate, selected, isDrawing, markup, onEdit, onHold } = options;
  const store = editorStore.getState();

  /**
   * Selects the pressed item as the keys say; gives what the press now holds, if anything. The
   * second press on a member of a group has singled it out before.
   */
  function takeItems(event: PointerEvent<Element>, item: PressedItem, isSolo: boolean) {
    const { id } = item;
    event.stopPropagation();
    if (isSolo) return [id];
    if (isToggleSelectKey(event)) store.togglePlateItem(id);
    else if (selected.length > 1 && selected.includes(id)) store.setPlateSelection(item);
    else store.selectPlateItems([id], id);
    const held = selectedPlateIds(editorStore.getState());
    return held.includes(id) ? held : [];
  }

  function pressConnection(id: Id, event: PointerEvent<Element>, isSecond: boolean): void {
    // Every press belongs to an open sequence of clicks.
    if (markup.sequenceOpen()) return;
    if (isDrawing) {
      event.stopPropagation();
      return;
    }
    const isSolo = isSecond && store.soloGroupMember(id);
    const held = takeItems(event, { kind: "connection", id }, isSolo);
    if (held.length > 0) onHold(event, id, held);
  }

  function pressMarkup(id: Id, event: PointerEvent<Element>, part?: PrimitivePart): void {
    const annotation = plate.annotations.find((item) => item.id === id);
    if (!annotation || markup.sequenceOpen()) return;
    const isSecond = isDoubleClick(event, id);
    const isSolo = isSecond && store.soloGroupMember(id);
    const held = takeItems(event, { kind: "annotation", id }, isSolo);
    if (held.length === 0 || (isToggleSelectKey(event) && !isSolo)) return;
    if (held.length > 1) onHold(event, id, held);
    else if (isSecond && !isSolo && isTextBoxAnnotation(annotation.annotationType)) {
      onEdit(id);
    } else {
      markup.grab(event, id, annotation, { kind: "body", byLeader: part === "leader" });
    }
  }

  return { pressConnection, pressMarkup };
}
