import type { PointerEvent } from "react";
import type { PrimitivePart } from "../../foundations/model/drawing/drawPrimitives";
import { isTextBoxAnnotation } from "../../foundations/model/markup/annotationTools";
import type { Id, Wallplate } from "../../foundations/model/scene";
import type { useMarkupGestures } from "../../foundations/views/markup/useMarkupGestures";
import { pressItem } from "../../store/commands/itemPresses";
import { type EditorStore, editorStore } from "../../store/editorStore";

type PressedItem = NonNullable<EditorStore["plateSelection"]>;

interface PlatePressOptions {
  plate: Wallplate;
  /** A markup tool is in hand. */
  isDrawing: boolean;
  markup: ReturnType<typeof useMarkupGestures>;
  /** The text of an item is to be typed. */
  onEdit: (id: Id) => void;
  /** These items follow the pointer, which has taken hold of the first. */
  onHold: (event: PointerEvent<Element>, id: Id, ids: readonly Id[]) => void;
}

/** What a press on an item of the plate selects, and which gesture it starts. */
export function platePresses({ plate, isDrawing, markup, onEdit, onHold }: PlatePressOptions) {
  function holdItems(event: PointerEvent<Element>, item: PressedItem, ids: readonly Id[]): void {
    // The inspector shows the pressed one of several items.
    editorStore.getState().setPlateSelection(item);
    onHold(event, item.id, ids);
  }

  function pressConnection(id: Id, event: PointerEvent<Element>, isSecond: boolean): void {
    // Every press belongs to an open sequence of clicks.
    if (markup.sequenceOpen()) return;
    event.stopPropagation();
    if (isDrawing) return;
    const { held } = pressItem("plate", id, event, { isSecond });
    if (held.length > 0) holdItems(event, { kind: "connection", id }, held);
  }

  function pressMarkup(id: Id, event: PointerEvent<Element>, part?: PrimitivePart): void {
    const annotation = plate.annotations.find((item) => item.id === id);
    if (!annotation || markup.sequenceOpen()) return;
    event.stopPropagation();
    const opens = isTextBoxAnnotation(annotation.annotationType);
    const { held, isSecond } = pressItem("plate", id, event, { opens });
    if (opens && isSecond) onEdit(id);
    else if (held.length > 1) holdItems(event, { kind: "annotation", id }, held);
    else if (held.length === 1) {
      markup.grab(event, id, annotation, { kind: "body", byLeader: part === "leader" });
    }
  }

  return { pressConnection, pressMarkup };
}
