import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { labelPlacementForPoint, labelRest } from "../../../foundations/model/drawing/measurement";
import { boxCentre } from "../../../foundations/model/geometry/boxes";
import {
  nearestRun,
  offsetPolyline,
  perpendicularOffset,
  polygonCentroid,
  polylineLength,
  rotateAboutPoint,
  vecAdd,
  vecSub,
} from "../../../foundations/model/geometry/planeGeometry";
import type { Id, MeasureSpec, UvPoint } from "../../../foundations/model/scene";
import { splitTextLines } from "../../../foundations/model/text/textRules";
import { textHeightInches } from "../../../foundations/model/text/textSizes";
import type { GesturePointer } from "../../../foundations/views/canvas/useCanvasGesture";
import { editorStore } from "../../../store/editorStore";
import { snapPoint, snapTolerancePx } from "../../model/snapping/snapTargets";
import type { PageGesture } from "../canvas/pageGestures";
import type { CanvasPage } from "../canvas/useCanvasPage";

/** Screen pixels within which a dragged part of a measurement falls back to its usual place */
const LINE_REST_PX = 4;
const LABEL_REST_PX = 6;
const LABEL_MIDDLE_PX = 8;

/** A measurement as it lies on the page. It is kept upright and drawn turned about its box. */
interface ShownMeasurement {
  id: Id;
  measure: MeasureSpec;
  /** The measured points, upright */
  points: UvPoint[];
  toFrame(point: UvPoint): UvPoint;
  fromFrame(point: UvPoint): UvPoint;
}

export function shownMeasurement(page: CanvasPage, id: Id): ShownMeasurement | null {
  const component = page.components.find((item) => item.id === id);
  const { measure, points } = component?.annotation ?? {};
  const box = page.shapes.find((shape) => shape.id === `ann-measure-box-${id}`);
  if (!measure || !points || box?.kind !== "rect") return null;
  const { u, v } = boxCentre(box);
  const degrees = component?.rotationDeg ?? 0;
  return {
    id,
    measure,
    points: points.map((point) => ({ u: box.x + point.u, v: box.y + point.v })),
    toFrame: (point) => rotateAboutPoint(point.u, point.v, u, v, -degrees),
    fromFrame: (point) => rotateAboutPoint(point.u, point.v, u, v, degrees),
  };
}

export function dimensionLine({ points, measure }: ShownMeasurement): UvPoint[] {
  return offsetPolyline(points, measure.offset ?? 0);
}

/**
 * Where a corner or side of a drawn room goes: it catches the ends of measured lengths, so that the
 * walls are as long as the drawing says. Alt leaves it free.
 */
export function measuredPlaces(page: CanvasPage): (pointer: GesturePointer) => UvPoint {
  const ends = page.components.flatMap(({ id, annotation }) => {
    const shown = annotation?.measure?.kind === "length" ? shownMeasurement(page, id) : null;
    return shown ? shown.points.map(shown.fromFrame) : [];
  });
  const targets = { ends, mids: [], segments: [] };
  return ({ at, scale, shift, alt }) =>
    shift || alt ? at : snapPoint(at, { targets, tolerance: snapTolerancePx / scale }).at;
}

/** Moves the dimension line away from the measured points. Null for an area, which has none. */
export function dimensionLineDrag(page: CanvasPage, id: Id, press: UvPoint): PageGesture | null {
  const shown = shownMeasurement(page, id);
  if (shown?.measure.kind !== "length" || shown.points.length < 2) return null;
  const { points, toFrame, measure } = shown;
  const run = nearestRun(dimensionLine(shown), toFrame(press));
  const distanceTo = (point: UvPoint) => perpendicularOffset(points, run, toFrame(point));
  const grabbedAt = distanceTo(press) - (measure.offset ?? 0);
  const { offset: _offset, ...restingMeasure } = measure;
  return {
    isEdit: true,
    move({ at, scale }) {
      const offset = distanceTo(at) - grabbedAt;
      const isAtRest = Math.abs(offset) * scale < LINE_REST_PX;
      editorStore.getState().updateAnnotationLive(id, {
        measure: isAtRest ? restingMeasure : { ...restingMeasure, offset },
      });
    },
  };
}

/** The run of a dimension line at a point: a typed length changes this one. */
export function pressedRun(page: CanvasPage, id: Id, press: UvPoint): number | null {
  const shown = shownMeasurement(page, id);
  if (!shown || shown.points.length < 3) return null;
  return nearestRun(dimensionLine(shown), shown.toFrame(press));
}

/** Moves the label of a measurement along its line and away from it, or over an area. */
export function measureLabelDrag(page: CanvasPage, id: Id, press: UvPoint): PageGesture | null {
  const shown = shownMeasurement(page, id);
  const label = measureLabel(page.shapes, id);
  if (!shown || !label) return null;
  const { toFrame, points } = shown;
  const held = vecSub(toFrame(label.at), toFrame(press));
  const { labelAlong: _along, labelOff: _off, labelShift: _shift, ...resting } = shown.measure;
  const line = dimensionLine(shown);
  const textSize = page.components.find((item) => item.id === id)?.textSize;
  const textHeight = label.heightIn ?? textHeightInches(textSize, page.textScale);
  const lineCount = splitTextLines(label.text).length;

  function placementAt(at: UvPoint, scale: number): Partial<MeasureSpec> {
    if (resting.kind === "area") {
      const labelShift = vecSub(at, polygonCentroid(points));
      const isAtRest = Math.hypot(labelShift.u, labelShift.v) * scale < LABEL_REST_PX;
      return isAtRest ? {} : { labelShift };
    }
    const { labelAlong, labelOff } = labelPlacementForPoint(line, at, textHeight, lineCount);
    const fromRest = Math.abs(labelAlong - labelRest) * polylineLength(line) * scale;
    return {
      ...(fromRest >= LABEL_MIDDLE_PX && { labelAlong }),
      ...(Math.abs(labelOff) * scale >= LABEL_REST_PX && { labelOff }),
    };
  }

  return {
    isEdit: true,
    move({ at, scale }) {
      const placement = placementAt(vecAdd(toFrame(at), held), scale);
      editorStore.getState().updateAnnotationLive(id, { measure: { ...resting, ...placement } });
    },
  };
}

export function measureLabel(shapes: readonly DrawPrimitive[], id: Id) {
  const label = shapes.find((shape) => shape.id === `ann-measure-lbl-${id}`);
  return label?.kind === "label" ? label : null;
}
