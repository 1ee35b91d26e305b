import type { PointerEvent } from "react";
import type { PrimitivePart } from "../../foundations/model/drawing/drawPrimitives";
import type { Id, Wallplate } from "../../foundations/model/scene";
import { isDoubleClick } from "../../foundations/services/doubleClicks";
import type { useMarkupGestures } from "../../foundations/views/markup/useMarkupGestures";
import { pressItem, pressMark, type TakenItem } from "../../store/commands/itemPresses";
import { editorStore } from "../../store/editorStore";

type Press = PointerEvent<Element>;

interface PlatePressOptions {
  plate: Wallplate;
  markup: ReturnType<typeof useMarkupGestures>;
  /** The text of an item is to be typed. */
  onEdit: (id: Id) => void;
  /** These items follow the pointer, which has taken hold of the first. */
  onHold: (event: Press, id: Id, taken: TakenItem) => void;
}

/** What a press on an item of the plate selects, and which gesture it starts. */
export function platePresses({ plate, markup, onEdit, onHold }: PlatePressOptions) {
  function pressConnection(id: Id, event: Press, part: "body" | "name"): void {
    event.stopPropagation();
    const isSecond = isDoubleClick(event, `${part}:${id}`);
    const opensName = isSecond && part === "name";
    const taken = pressItem("plate", id, event, isSecond && !opensName);
    if (taken.held.length === 0) return;
    // The inspector shows the pressed one of several items.
    editorStore.getState().setPlateSelection({ kind: "connection", id });
    onHold(event, id, opensName ? { ...taken, click: () => onEdit(id) } : taken);
  }

  function pressMarkup(id: Id, event: Press, part?: PrimitivePart): void {
    const mark = plate.annotations.find((item) => item.id === id);
    if (!mark || markup.drawsOver(event, id)) return;
    event.stopPropagation();
    const taken = pressMark("plate", mark, event, { hasTool: markup.isToolInHand, onEdit });
    if (taken.held.length === 0) return;
    editorStore.getState().setPlateSelection({ kind: "annotation", id });
    if (taken.held.length > 1) onHold(event, id, taken);
    else {
      const grip = { kind: "body", byLeader: part === "leader" } as const;
      markup.grab(event, { id, item: mark, grip, click: taken.click });
    }
  }

  return { pressConnection, pressMarkup };
}
