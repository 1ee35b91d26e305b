import type { PointerEvent } from "react";
import type { PrimitivePart } from "../../../foundations/model/drawing/drawPrimitives";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import { isTextBoxAnnotation } from "../../../foundations/model/markup/annotationTools";
import type { Id, SheetPage, UvPoint } from "../../../foundations/model/scene";
import { isDoubleClick } from "../../../foundations/services/doubleClicks";
import { editorStore } from "../../../store/editorStore";
import { findSheetViewport } from "../../model/sheetPages";
import { drawingOfViewport } from "../../model/viewports/versionPins";
import type { SheetPresses } from "./SheetPageDrawing";
import { itemsDrag, type SheetGesture } from "./sheetDrags";

type Press = PointerEvent<Element>;

interface PressedSheet {
  page: SheetPage;
  pointAt(event: { clientX: number; clientY: number }): UvPoint;
  /** A markup tool draws over all that stands on the sheet but markup. */
  draws: boolean;
  /** The tag and the table tool also place things on viewports. */
  places: boolean;
  /** A markup tool has clicks open: every press is its next one, also one on markup. */
  isSequenceOpen(): boolean;
  start(event: Press, gesture: SheetGesture): void;
  editText(id: Id): void;
  /** Takes a press on the viewport that the user looks around in; false for any other. */
  lookAround(event: Press, viewportId: Id): boolean;
  enterViewport(id: Id): void;
}

interface ItemHold {
  /** The pressed item is singled out of its group. */
  isSolo: boolean;
  /** A callout is held by its leader. */
  byLeader?: boolean;
}

/** What a press on something that stands on the sheet does. Others go on to the canvas. */
export function sheetPresses(sheet: PressedSheet): SheetPresses {
  /** Selects the pressed item as the keys say, and takes hold of what is selected then. */
  function takeItem(
    event: Press,
    id: Id,
    { isSolo, byLeader = false, ...ends }: Pick<SheetGesture, "click"> & ItemHold,
  ): void {
    event.stopPropagation();
    const store = editorStore.getState();
    if (isToggleSelectKey(event) && !isSolo) {
      store.toggleSheetItem(id);
      return;
    }
    const before = store.sheetSelectionIds();
    if (!isSolo && !(before.length > 1 && before.includes(id))) store.selectSheetItems([id]);
    const ids = isSolo ? [id] : store.sheetSelectionIds();
    if (!ids.includes(id)) return;
    const press = { id, ids, byLeader, at: sheet.pointAt(event) };
    sheet.start(event, { ...itemsDrag(sheet.page, press), ...ends });
  }

  /** Whether this is the second press on a grouped item, which singles it out. */
  function isSingledOut(event: Press, id: Id): boolean {
    return isDoubleClick(event, id) && editorStore.getState().soloGroupMember(id);
  }

  function pressItem(event: Press, id: Id): void {
    if (sheet.draws || editorStore.getState().editingViewportId) return;
    takeItem(event, id, { isSolo: isSingledOut(event, id) });
  }

  return {
    onTag: pressItem,
    onTable: pressItem,

    onViewport(event, id) {
      if (sheet.draws || sheet.places || editorStore.getState().editingViewportId) return;
      if (sheet.lookAround(event, id)) return;
      const isSecond = isDoubleClick(event, id);
      const isSolo = isSecond && editorStore.getState().soloGroupMember(id);
      const enters = isSecond && !isSolo;
      const enter = () => {
        editorStore.getState().selectViewport(id);
        sheet.enterViewport(id);
      };
      takeItem(event, id, { isSolo, ...(enters && { click: enter }) });
    },

    onMark(event: Press, id: Id, part?: PrimitivePart) {
      if (sheet.isSequenceOpen()) return;
      const store = editorStore.getState();
      const mark = sheet.page.annotations.find((item) => item.id === id);
      if (!mark) return;
      const isSecond = isDoubleClick(event, id);
      const isSolo = isSecond && store.soloGroupMember(id);
      if (isSecond && !isSolo && isTextBoxAnnotation(mark.annotationType)) {
        event.stopPropagation();
        store.select(id);
        sheet.editText(id);
        return;
      }
      if (!store.editingViewportId) {
        takeItem(event, id, { isSolo, byLeader: part === "leader" });
        return;
      }
      // Markup can be selected together with the items of the open viewport, but moves alone.
      event.stopPropagation();
      if (isToggleSelectKey(event)) {
        store.toggleSelect(id);
        return;
      }
      store.select(id);
      const press = { id, ids: [id], byLeader: part === "leader", at: sheet.pointAt(event) };
      sheet.start(event, itemsDrag(sheet.page, press));
    },

    onUpdate(event, id) {
      sheet.start(event, { isEdit: false, move() {}, click: () => updateViewport(id) });
    },

    onReturn(event, id) {
      sheet.start(event, {
        isEdit: false,
        move() {},
        click: () => editorStore.getState().returnSheetViewport(id),
      });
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
