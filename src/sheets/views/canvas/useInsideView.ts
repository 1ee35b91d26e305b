import { useCallback, useRef, useState } from "react";
import {
  isZoomModifier,
  wheelDeltaPx,
  wheelZoomFactor,
} from "../../../foundations/model/canvas/navigation";
import {
  isDeleteKey,
  isDrawingTarget,
  isMacPlatform,
} from "../../../foundations/model/editing/keyboard";
import type { Id, Point, SheetPage, SheetViewport } from "../../../foundations/model/scene";
import { useKeys } from "../../../foundations/views/canvas/useKeys";
import { sceneBeforeChange } from "../../../store/commit";
import { editorStore } from "../../../store/editorStore";
import { sceneInWork } from "../../../store/model/editScope";
import type { SheetTransform } from "../../model/paperCanvas";
import { findSheetViewport } from "../../model/sheetPages";
import { viewportScale } from "../../model/viewports/viewportContent";
import {
  type InsideView,
  insideViewPatch,
  keptInSight,
  panInsideView,
  type ViewportViewModel,
  viewportViewModel,
  zoomInsideView,
} from "../../model/viewports/viewportViewModel";
import type { SheetGesture } from "./sheetDrags";

/** Turns of the wheel that follow each other so soon are one undo step. */
const WHEEL_PAUSE_MS = 400;

/**
 * Looking around inside a viewport: zoom and pan then move the drawing behind its frame, and the
 * paper stays where it is.
 */
export function useInsideView(page: SheetPage) {
  const [enteredId, setEnteredId] = useState<Id | null>(null);
  const viewport = page.viewports.find(({ id }) => id === enteredId) ?? null;
  if (enteredId && !viewport) setEnteredId(null);
  const settleTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const leave = useCallback(() => setEnteredId(null), []);
  useKeysInside(viewport?.id ?? null, leave);

  function settleSoon(): void {
    clearTimeout(settleTimer.current);
    const begun = sceneBeforeChange();
    settleTimer.current = setTimeout(() => {
      // A drag that has begun in the meantime ends by itself: cut here, it would be two steps.
      if (sceneBeforeChange() === begun) editorStore.getState().endChange();
    }, WHEEL_PAUSE_MS);
  }

  return {
    viewport,
    enter: setEnteredId,
    leave,

    /** Answers true when it has used the wheel. */
    takeWheel(event: WheelEvent, point: Point, sheet: SheetTransform): boolean {
      if (!viewport) return false;
      lookAround(viewport.id, sheet, (view, { transform }) => {
        if (!isZoomModifier(event)) {
          const { dx, dy } = wheelDeltaPx(event);
          return panInsideView(view, { x: -dx, y: -dy }, sheet.sheetPxPerInch);
        }
        const factor = wheelZoomFactor(event, isMacPlatform());
        return zoomInsideView(view, factor, transform.toWorld(point.x, point.y));
      });
      settleSoon();
      return true;
    },

    /** One step of a pan of the camera; answers true when it has moved the drawing instead. */
    takePan(step: Point, sheet: SheetTransform): boolean {
      if (!viewport) return false;
      lookAround(viewport.id, sheet, (view) => panInsideView(view, step, sheet.sheetPxPerInch));
      return true;
    },
  };
}

/** The drawing in a viewport follows the pointer. */
export function insideViewDrag(
  { id }: SheetViewport,
  press: { at: { u: number; v: number }; sheet: SheetTransform },
): SheetGesture {
  const { at: from, sheet } = press;
  const { sheetPxPerInch } = sheet;
  let begun: InsideView | null = null;
  return {
    isEdit: true,
    move({ at }) {
      lookAround(id, sheet, (view) => {
        begun ??= view;
        const travel = {
          x: (at.u - from.u) * sheetPxPerInch,
          y: (from.v - at.v) * sheetPxPerInch,
        };
        return panInsideView(begun, travel, sheetPxPerInch);
      });
    },
  };
}

function lookAround(
  viewportId: Id,
  sheet: SheetTransform,
  change: (view: InsideView, model: ViewportViewModel) => InsideView,
): void {
  // The latest scene: several steps can arrive before the next drawing.
  const { scene: shown, updateSheetViewportLive } = editorStore.getState();
  const viewport = shown.sheet && findSheetViewport(shown.sheet, viewportId)?.viewport;
  if (!viewport) return;
  const scene = sceneInWork(shown);
  const model = viewportViewModel(scene, viewport, sheet);
  const view = { scale: viewportScale(viewport), contentCenter: model.contentCenter };
  const next = keptInSight(change(view, model), model);
  updateSheetViewportLive(viewportId, insideViewPatch(model, next));
}

/**
 * The first Escape only leaves the viewport, and keeps selection and tool. Delete is kept from
 * taking away the viewport itself: whoever looks around in it means something that he sees there.
 */
function useKeysInside(viewportId: Id | null, onEscape: () => void): void {
  useKeys("begun", viewportId !== null, (event) => {
    if (event.key === "Escape") {
      onEscape();
      return true;
    }
    const isSelected = editorStore.getState().selectedViewportId === viewportId;
    return isSelected && isDeleteKey(event) && isDrawingTarget(event.target);
  });
}
