import { roundToStep } from "../../../foundations/model/geometry/gridRounding";
import { applyMatrix2x3, type Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import { type Similarity, transformAboutPoint } from "../../../foundations/model/geometry/paths";
import type { PdfVector, Point } from "../../../foundations/model/scene";
import { boxCorners, boxMiddle, type ContentBox, hasExtent, nowhere } from "./pdfBoxes";
import { vectorIndex } from "./pdfVectorIndex";

/**
 * The handles that scale and turn the selected pieces of a background, on the screen:
 *
 *          ○ knob
 *          │
 *     3 ■──┴──■ 2
 *       │     │
 *     0 ■─────■ 1
 */
export interface PieceHandles {
  corners: [Point, Point, Point, Point];
  center: Point;
  /** Middle of the upper edge */
  top: Point;
  knob: Point;
}

export const pieceHandleSize = 8;
const KNOB_DISTANCE = 22;

/** The box round the selected pieces; null when none of them has an extent. */
export function selectedPiecesBounds(vector: PdfVector, ids: readonly number[]): ContentBox | null {
  const { pieces } = vectorIndex(vector);
  const bounds = { ...nowhere };
  for (const id of ids) {
    const piece = pieces[id];
    if (!piece || !hasExtent(piece)) continue;
    bounds.minX = Math.min(bounds.minX, piece.minX);
    bounds.minY = Math.min(bounds.minY, piece.minY);
    bounds.maxX = Math.max(bounds.maxX, piece.maxX);
    bounds.maxY = Math.max(bounds.maxY, piece.maxY);
  }
  return hasExtent(bounds) ? bounds : null;
}

export function similarityMatrix({ a, b, tx, ty }: Similarity): Matrix2x3 {
  return [a, b, -b, a, tx, ty];
}

/** Those of a small selection stand outside it: a press on its pieces moves them. */
export function pieceHandles(box: ContentBox, toScreen: Matrix2x3): PieceHandles {
  const [a, b, c, d] = toScreen;
  const [right, up] = [
    outwardStep([a, b], box.maxX - box.minX),
    outwardStep([c, d], box.maxY - box.minY),
  ];
  const map = ({ x, y }: Point, toRight: number, upwards: number): Point => {
    const at = applyMatrix2x3(toScreen, x, y);
    return {
      x: at.x + toRight * right.x + upwards * up.x,
      y: at.y + toRight * right.y + upwards * up.y,
    };
  };
  const [low, lowRight, high, highLeft] = boxCorners(box);
  const middle = boxMiddle(box);
  const center = map(middle, 0, 0);
  const top = map({ x: middle.x, y: box.maxY }, 0, 1);
  const [dx, dy] = [top.x - center.x, top.y - center.y];
  const distance = Math.hypot(dx, dy);
  const away = distance < 1e-6 ? { x: 0, y: -1 } : { x: dx / distance, y: dy / distance };
  return {
    corners: [map(low, -1, -1), map(lowRight, 1, -1), map(high, 1, 1), map(highLeft, -1, 1)],
    center,
    top,
    knob: { x: top.x + KNOB_DISTANCE * away.x, y: top.y + KNOB_DISTANCE * away.y },
  };
}

/** Sides from this length on leave enough room between the handles at their ends. */
const ROOMY_SIDE = 5 * pieceHandleSize;

/** How far the handles at the ends of a side stand beyond it, on the screen */
function outwardStep([x, y]: readonly [number, number], side: number): Point {
  const pixelsPerUnit = Math.hypot(x, y);
  if (pixelsPerUnit === 0) return { x: 0, y: 0 };
  const room = Math.min(pieceHandleSize + 1, (ROOMY_SIDE - side * pixelsPerUnit) / 2);
  const step = Math.max(0, room) / pixelsPerUnit;
  return { x: x * step, y: y * step };
}

/** A corner by its number, or the knob; on small selections, where they overlap, the knob. */
export function hitPieceHandle(
  { corners, knob }: PieceHandles,
  { x, y }: Point,
): number | "rotate" | null {
  if (Math.hypot(x - knob.x, y - knob.y) <= pieceHandleSize) return "rotate";
  const corner = corners.findIndex(
    (at) => Math.abs(x - at.x) <= pieceHandleSize && Math.abs(y - at.y) <= pieceHandleSize,
  );
  return corner < 0 ? null : corner;
}

const SMALLEST_SCALE = 0.02;

/** Scales the selection as a corner is dragged: in proportion, away from the opposite corner. */
export function scalePiecesMap(box: ContentBox, corner: number, travel: Point): Similarity {
  const corners = boxCorners(box);
  const dragged = corners[corner % 4] ?? corners[0];
  const fixed = corners[(corner + 2) % 4] ?? corners[0];
  const [dx, dy] = [dragged.x - fixed.x, dragged.y - fixed.y];
  const length = dx * dx + dy * dy;
  const along = travel.x * dx + travel.y * dy;
  const scale = length > 0 ? Math.max(SMALLEST_SCALE, 1 + along / length) : 1;
  return transformAboutPoint(scale, 0, fixed.x, fixed.y);
}

/** Turns the selection about its centre, by whole steps when a step is given. */
export function turnPiecesMap(
  box: ContentBox,
  { start, pointer, step = 0 }: { start: Point; pointer: Point; step?: number },
): { angle: number; map: Similarity } {
  const centre = boxMiddle(box);
  const directionOf = (p: Point) => Math.atan2(p.y - centre.y, p.x - centre.x) * (180 / Math.PI);
  const turned = ((directionOf(pointer) - directionOf(start) + 540) % 360) - 180;
  const angle = roundToStep(turned, step);
  return { angle, map: transformAboutPoint(1, angle, centre.x, centre.y) };
}
