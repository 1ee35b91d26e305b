import type { PointerEvent } from "react";
import type { PrimitivePart } from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Id, SheetPage, UvPoint } from "../../../foundations/model/scene";
import type { useMarkupGestures } from "../../../foundations/views/markup/useMarkupGestures";
import { pressItem, pressMark, type TakenItem } from "../../../store/commands/itemPresses";
import { editorStore } from "../../../store/editorStore";
import { findSheetViewport } from "../../model/sheetPages";
import { drawingOfViewport } from "../../model/viewports/versionPins";
import type { SheetPresses } from "./SheetPageDrawing";
import { itemsDrag, type SheetGesture } from "./sheetDrags";

type Press = PointerEvent<Element>;

interface PressedSheet {
  page: SheetPage;
  pointAt(event: { clientX: number; clientY: number }): UvPoint;
  markup: ReturnType<typeof useMarkupGestures>;
  /** The tag and the table tool also place things on viewports. */
  places: boolean;
  start(event: Press, gesture: SheetGesture): void;
  editText(id: Id): void;
  /** Takes a press on the viewport that the user looks around in; false for any other. */
  lookAround(event: Press, viewportId: Id): boolean;
  enterViewport(id: Id): void;
  /** Brings a part of the paper into sight. */
  show(part: Box): void;
}

/** What a press on something that stands on the sheet does. Others go on to the canvas. */
export function sheetPresses(sheet: PressedSheet): SheetPresses {
  /** Drags what a press holds, if anything. */
  function dragItems(
    event: Press,
    id: Id,
    { held: ids, click }: Pick<TakenItem, "held" | "click">,
    /** A callout is held by its leader. */
    byLeader = false,
  ): void {
    if (ids.length === 0) return;
    const press = { id, ids, byLeader, at: sheet.pointAt(event) };
    sheet.start(event, { ...itemsDrag(sheet.page, press), click });
  }

  function takeItem(event: Press, id: Id): void {
    if (editorStore.getState().editingViewportId) return;
    event.stopPropagation();
    dragItems(event, id, pressItem("sheet", id, event));
  }

  return {
    onTag: takeItem,
    onTable: takeItem,

    onViewport(event, id) {
      if (sheet.places || editorStore.getState().editingViewportId) return;
      if (sheet.lookAround(event, id)) return;
      event.stopPropagation();
      const taken = pressItem("sheet", id, event);
      const enter = () => {
        editorStore.getState().selectViewport(id);
        sheet.enterViewport(id);
      };
      dragItems(event, id, taken.isSecond ? { ...taken, click: enter } : taken);
    },

    onMark(event: Press, id: Id, part?: PrimitivePart) {
      const mark = sheet.page.annotations.find((item) => item.id === id);
      if (!mark || sheet.markup.drawsOver(event, id)) return;
      event.stopPropagation();
      const store = editorStore.getState();
      const isInsideView = store.editingViewportId !== null;
      const editing = { hasTool: sheet.markup.isToolInHand, onEdit: sheet.editText };
      const taken = pressMark(isInsideView ? "model" : "sheet", mark, event, editing);
      if (taken.held.length === 0) return;
      // Markup can be selected together with the items of the open viewport, but moves alone.
      if (isInsideView) store.select(id);
      dragItems(event, id, isInsideView ? { ...taken, held: [id] } : taken, part === "leader");
    },

    onUpdate(event, id) {
      sheet.start(event, { isEdit: false, move() {}, click: () => updateViewport(id) });
    },

    onNote(event, item) {
      const click = () => {
        editorStore.getState().selectSheetItems([item.id]);
        sheet.show(item);
      };
      sheet.start(event, { isEdit: false, move() {}, click });
    },
  };
}

function updateViewport(id: Id): void {
  const store = editorStore.getState();
  const viewport = store.scene.sheet && findSheetViewport(store.scene.sheet, id)?.viewport;
  const shown = viewport && drawingOfViewport(store.scene, viewport);
  if (!shown) return;
  const accept = {
    elevation: () => store.acceptElevationVersionUpdate({ kind: "sheetViewport", id }),
    plan: () => store.acceptPlanVersionUpdate(id),
    schematic: () => store.acceptSchematicVersionUpdate(id),
    plate: () => store.acceptPlateVersionUpdate(id),
  };
  accept[shown.kind]();
}
