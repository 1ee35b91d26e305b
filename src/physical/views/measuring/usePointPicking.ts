/*
 * Turns pointer events into snapped points and hands them to whichever job is active: calibrating
 * a plan, or drawing a length or area. An event is converted to drawing coordinates, snapped, then
 * stored as a calibration point or passed to the measuring tool, which commits a finished path as
 * an annotation. `press` and `hover` answer false when nothing is being picked, so the caller can
 * treat the event otherwise. Dragging the corner of an existing measurement shares the snapping
 * but keeps its own state.
 */
import { type PointerEvent, useState } from "react";
import { newMeasureProps } from "../../../foundations/model/drawing/measurement";
import { isMeasureTool } from "../../../foundations/model/markup/annotationTools";
import type { UvPoint } from "../../../foundations/model/scene";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { SnappedPoint } from "../../model/snapping/snapTargets";
import type { CanvasPage } from "../canvas/useCanvasPage";
import { pickedPoint, useMeasureTool, useSnapTargets } from "./useMeasureTool";

interface PointPickingOptions {
  page: CanvasPage;
  tool: string;
  scale: number;
  pointAt: (event: { clientX: number; clientY: number }) => UvPoint;
}

type PointerKeys = PointerEvent<Element>;

/**
 * Measuring and calibrating pick points of the drawing. Meanwhile every press is such a point, also
 * one on an item.
 */
export function usePointPicking({ page, tool, scale, pointAt }: PointPickingOptions) {
  const { view, plan } = page;
  // Calibration counts in the plan view alone, even if the store's mode is still on in another
  // view.
  const isCalibrating = useEditor((state) => state.planCalibrateMode) && view === "plan";
  const calibrated = useEditor((state) => state.planCalibratePoints);
  const targetsOf = useSnapTargets({ marksWall: tool === "wallTag" });
  const [hovered, setHovered] = useState<SnappedPoint | null>(null);
  const [corner, setCorner] = useState<SnappedPoint | null>(null);
  const measureTool = isMeasureTool(tool) ? tool : null;
  // Calibrating takes precedence: with a null tool, clicks add nothing to a measurement.
  const measure = useMeasureTool({
    tool: isCalibrating ? null : measureTool,
    scale,
    commit: (kind, { x, y, w, h, points }) => {
      const type = kind === "area" ? "polygon" : "polyline";
      const props = newMeasureProps(kind);
      editorStore.getState().addWorkspaceAnnotation({ type, view, x, y, w, h, points, props });
    },
  });
  const isPicking = isCalibrating || measureTool !== null;

  /** With Shift, the second point of a calibration runs level or plumb from the first. */
  function anchor(): UvPoint | null {
    if (!isCalibrating) return measure.anchor;
    // Just the first point can anchor the second. With none picked there is nothing to run from,
    // and with two the pair is complete.
    return calibrated.length === 1 ? (calibrated[0] ?? null) : null;
  }
  const snapped = (event: PointerKeys) => {
    const options = { targets: targetsOf(page), anchor: anchor(), scale };
    return pickedPoint(pointAt(event), event, options);
  };

  return {
    isPicking,
    isCalibrating,
    measure,
    measureKind: tool === "measureArea" ? ("area" as const) : ("length" as const),
    /** Where the next point would land */
    hovered: isPicking ? hovered : null,
    /** What the pointer has caught hold of, also with a corner of a measurement */
    snap: (isPicking ? hovered : corner)?.snap ?? null,
    dragCorner(at: UvPoint, keys: Pick<PointerKeys, "shiftKey" | "altKey">): UvPoint {
      // On the first move `corner` is still null, so targets are gathered for the current page.
      // Later moves keep them, although each edit may bring a new page; otherwise the snap lines
      // would be gathered again on each move.
      const targets = targetsOf(page, corner !== null);
      const point = pickedPoint(at, keys, { targets, anchor: null, scale });
      setCorner(point);
      return point.at;
    },
    // Must be called when the drag ends: it removes the snap mark and lets the next drag gather
    // new targets.
    dropCorner: () => setCorner(null),

    press(event: PointerKeys): boolean {
      if (!isPicking) return false;
      // The page's own double click would select text.
      event.preventDefault();
      const point = snapped(event);
      // The tool gets both the snapped point and the raw pointer position. While calibrating
      // without a plan the press is still taken, but no point is added.
      if (!isCalibrating) measure.click(point.at, event, pointAt(event));
      else if (plan) editorStore.getState().addPlanCalibratePoint(point.at);
      // Updates the mark at the press too, as a press need not follow a move.
      setHovered(point);
      return true;
    },
    hover(event: PointerKeys): boolean {
      if (!isPicking) return false;
      const point = snapped(event);
      setHovered(point);
      // Passes on the snapped point, so the draft's loose end lies where a click would put it.
      measure.hover(point);
      return true;
    },
    // Hides the snap mark but leaves the points clicked so far.
    leave: () => setHovered(null),
    doubleClick: measure.doubleClick,
  };
}
