import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { rotatedRectCorners } from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  Ceiling,
  SceneComponent,
  SectionCut,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import type { SceneBox } from "../solver/boxGeometry";

/** How far a drawing reaches. It begins with nothing and grows by what is drawn. */
export function emptyBounds(): UvBounds {
  return { minU: Infinity, minV: Infinity, maxU: -Infinity, maxV: -Infinity };
}

export function isEmptyBounds(bounds: UvBounds): boolean {
  return !(bounds.minU <= bounds.maxU && bounds.minV <= bounds.maxV);
}

/** Grows the bounds in place. */
export function extendBounds(bounds: UvBounds, { u, v }: UvPoint): void {
  if (u < bounds.minU) bounds.minU = u;
  if (u > bounds.maxU) bounds.maxU = u;
  if (v < bounds.minV) bounds.minV = v;
  if (v > bounds.maxV) bounds.maxV = v;
}

export function extendByBox(bounds: UvBounds, { x, y, w, h }: Box, rotate = 0): void {
  if (rotate) {
    for (const corner of rotatedRectCorners(x, y, w, h, rotate)) extendBounds(bounds, corner);
    return;
  }
  extendBounds(bounds, { u: x, v: y });
  extendBounds(bounds, { u: x + w, v: y + h });
}

export function extendByBounds(bounds: UvBounds, other: UvBounds): void {
  bounds.minU = Math.min(bounds.minU, other.minU);
  bounds.minV = Math.min(bounds.minV, other.minV);
  bounds.maxU = Math.max(bounds.maxU, other.maxU);
  bounds.maxV = Math.max(bounds.maxV, other.maxV);
}

export function extendByShape(bounds: UvBounds, shape: DrawPrimitive): void {
  switch (shape.kind) {
    case "rect":
    case "ellipse":
    case "image":
      extendByBox(bounds, shape, shape.rotate);
      break;
    case "polyline":
    case "polygon":
      for (const point of shape.points) extendBounds(bounds, point);
      break;
    case "label":
      extendBounds(bounds, shape.at);
      break;
    case "dimension":
      extendBounds(bounds, shape.from);
      extendBounds(bounds, shape.to);
  }
}

// ── What follows from where the components stand ─────────────────────────────

export interface Range {
  min: number;
  max: number;
}

export function xRange(boxes: readonly SceneBox[]): Range {
  const range = { min: Infinity, max: -Infinity };
  for (const { min, max } of boxes) {
    range.min = Math.min(range.min, min.x);
    range.max = Math.max(range.max, max.x);
  }
  return range;
}

/** The stretch of wall that an elevation shows. */
export function elevationXRange(boxes: readonly SceneBox[]): Range {
  if (boxes.length === 0) return { min: -48, max: 48 };
  const { min, max } = xRange(boxes);
  return { min: min - 12, max: max + 12 };
}

export interface CutExtent extends Range {
  /** The middle of the stretch */
  x: number;
  width: number;
}

/** The stretch of wall that a section shows; a cut that leaves it open takes in all boxes. */
export function cutExtent(cut: SectionCut | undefined, boxes: readonly SceneBox[]): CutExtent {
  const { min, max } = boxes.length > 0 ? xRange(boxes) : { min: -12, max: 12 };
  const width = cut?.width ?? Math.max(max - min, 1);
  const x = cut?.x ?? (min + max) / 2;
  return { x, width, min: x - width / 2, max: x + width / 2 };
}

export function isWithinCut({ min, max }: SceneBox, cut: Range): boolean {
  return max.x >= cut.min && min.x <= cut.max;
}

/** Markup that stands there belongs to no cut, and shows in all of them. */
const NO_CUT = 0;
/** For the markup of a cut that runs through there: too near to be seen, or to leave the cut. */
const BESIDE_NO_CUT = 0.01;

/**
 * Markup of a section belongs to the cut that it was drawn for. A cut without a place or width of its own
 * goes with what stands on the wall, and has no markup of its own.
 */
export function markupPlaceInCut(cut: SectionCut | undefined): number {
  return cut && hasOwnMarkup(cut) ? cut.x || BESIDE_NO_CUT : NO_CUT;
}

function hasOwnMarkup({ enabled, x, width }: SectionCut): boolean {
  return enabled && x !== undefined && width !== undefined;
}

/** Where the markup of a section stands after its wall was shifted: what shows in all cuts goes on to. */
export function markupPlaceAfterShift(former: number, x: number): number {
  return former === NO_CUT ? NO_CUT : x || BESIDE_NO_CUT;
}

/** Whether the cut shows the component wherever along the wall it stands. */
export function isSeenAnyway(
  component: SceneComponent,
  { center }: SceneBox,
  cut: SectionCut,
): boolean {
  return isAnnotation(component) && (center.x === NO_CUT || !hasOwnMarkup(cut));
}

const LEAST_WALL_HEIGHT = 96;

/** Walls end a little above the ceiling, or above the highest thing on them. */
export function wallDrawingHeight(
  ceiling: Ceiling | undefined,
  boxes: readonly SceneBox[],
): number {
  return (ceiling ? ceiling.height : highestTop(boxes)) + 6;
}

function highestTop(boxes: readonly SceneBox[]): number {
  return boxes.reduce((top, { max }) => Math.max(top, max.z), LEAST_WALL_HEIGHT);
}
