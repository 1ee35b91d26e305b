import { clamp } from "../../../foundations/model/geometry/clamp";
import type {
  PdfVector,
  Point,
  UnderlayTransform,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import { planToUnderlay, underlayToPlan } from "../plans/underlayTransforms";
import { boxCorners, boxesTouch, type ContentBox, hasExtent, pointsBox } from "./pdfBoxes";
import { type ParsedPiece, piecesNear, vectorIndex } from "./pdfVectorIndex";

/** Finds pieces of a vector page. Points and distances count its units unless they are plan points. */

/** The topmost piece within the tolerance of a point; -1 when there is none. */
export function pieceAtPoint(vector: PdfVector, { x, y }: Point, tolerance: number): number {
  const index = vectorIndex(vector);
  const area = {
    minX: x - tolerance,
    minY: y - tolerance,
    maxX: x + tolerance,
    maxY: y + tolerance,
  };
  let [found, nearest] = [-1, Infinity];
  for (const id of piecesNear(index, area).reverse()) {
    const piece = index.pieces[id];
    if (!piece || !boxesTouch(piece, area)) continue;
    const edge = pieceHitDistance(piece, false, { x, y });
    const isFilled = vector.styles[piece.style]?.fill !== undefined;
    // Whoever points at a line on an area means the line.
    const isOnArea = edge > tolerance && isFilled && pieceHitDistance(piece, true, { x, y }) === 0;
    const distance = isOnArea ? tolerance : edge;
    if (distance <= tolerance && distance < nearest) [found, nearest] = [id, distance];
  }
  return found;
}

/** 0 inside of texts and pictures and, when the area of a path counts, inside of that. */
function pieceHitDistance(piece: ParsedPiece, hasArea: boolean, { x, y }: Point): number {
  if (piece.text || piece.image) return isInside(piece, x, y) ? 0 : Infinity;
  let nearest = Infinity;
  for (const [ax, ay, bx, by] of segmentsOf(piece)) {
    nearest = Math.min(nearest, segmentDistance(x, y, [ax, ay, bx, by]));
  }
  return nearest > 0 && hasArea && isInside(piece, x, y) ? 0 : nearest;
}

type Segment = readonly [ax: number, ay: number, bx: number, by: number];

/** With the closing sides; a single point is a segment without length. */
function* segmentsOf({ lines, closed }: ParsedPiece): Generator<Segment> {
  for (const [i, line] of lines.entries()) {
    const last = line.length - 2;
    const [x0 = 0, y0 = 0] = line;
    if (last === 0) yield [x0, y0, x0, y0];
    for (let at = 0; at < last; at += 2) yield line.slice(at, at + 4) as unknown as Segment;
    if (closed[i] && last > 0) yield [line[last] ?? 0, line[last + 1] ?? 0, x0, y0];
  }
}

function segmentDistance(x: number, y: number, [ax, ay, bx, by]: Segment): number {
  const [dx, dy] = [bx - ax, by - ay];
  const length = dx * dx + dy * dy;
  const along = length > 0 ? ((x - ax) * dx + (y - ay) * dy) / length : 0;
  const t = clamp(along, 0, 1);
  return Math.hypot(x - ax - t * dx, y - ay - t * dy);
}

/** By the even-odd rule over all polylines, each taken as closed. */
function isInside({ lines }: ParsedPiece, x: number, y: number): boolean {
  let inside = false;
  for (const line of lines) {
    let [ax, ay] = line.slice(-2) as [number, number];
    for (let at = 0; at + 1 < line.length; at += 2) {
      const [bx, by] = [line[at] as number, line[at + 1] as number];
      if (ay > y !== by > y && x < ((bx - ax) * (y - ay)) / (by - ay) + ax) inside = !inside;
      [ax, ay] = [bx, by];
    }
  }
  return inside;
}

// ── Rectangles ───────────────────────────────────────────────────────────────

/**
 * The pieces that lie in a rectangle of the plan or, with "touching", also those that reach into
 * it. The rectangle stands turned on a turned background.
 */
export function piecesInRect(
  vector: PdfVector,
  transform: UnderlayTransform,
  { rect, mode = "inside" }: { rect: UvBounds; mode?: "inside" | "touching" },
): number[] {
  const corners = boxCorners({
    minX: rect.minU,
    minY: rect.minV,
    maxX: rect.maxU,
    maxY: rect.maxV,
  }).map(({ x, y }) => planToUnderlay(transform, x, y));
  const box = pointsBox(corners);
  const outline = corners.flatMap(({ x, y }) => [x, y]);
  const area = { lines: [outline], closed: [true] } as unknown as ParsedPiece;
  const isUpright = Math.abs(transform.rotationDeg % 90) < 1e-9;
  const contains = (x: number, y: number) =>
    x >= box.minX &&
    x <= box.maxX &&
    y >= box.minY &&
    y <= box.maxY &&
    (isUpright || isInside(area, x, y));

  function isHit(piece: ParsedPiece): boolean {
    if (!hasExtent(piece) || !boxesTouch(piece, box)) return false;
    if (mode === "inside") return everyPoint(piece, contains);
    if (!everyPoint(piece, (x, y) => !contains(x, y))) return true;
    const sides = [...segmentsOf(area)];
    for (const segment of segmentsOf(piece)) {
      if (sides.some((side) => segmentsCross(segment, side))) return true;
    }
    const hasArea = piece.text || piece.image || vector.styles[piece.style]?.fill !== undefined;
    const [x = 0, y = 0] = outline;
    return Boolean(hasArea) && isInside(piece, x, y);
  }

  const index = vectorIndex(vector);
  // Beyond the page only the largest pieces can be.
  const near = touchesPage(vector, box) ? piecesNear(index, box) : index.large;
  return near.filter((id) => {
    const piece = index.pieces[id];
    return piece !== undefined && isHit(piece);
  });
}

function touchesPage({ width, height }: PdfVector, box: ContentBox): boolean {
  return boxesTouch(box, { minX: 0, minY: 0, maxX: width, maxY: height });
}

function everyPoint({ lines }: ParsedPiece, test: (x: number, y: number) => boolean): boolean {
  return lines.every((line) => {
    for (let at = 0; at + 1 < line.length; at += 2) {
      if (!test(line[at] as number, line[at + 1] as number)) return false;
    }
    return true;
  });
}

/** Meeting at an end counts, lying on one line does not. */
function segmentsCross([ax, ay, bx, by]: Segment, [cx, cy, dx, dy]: Segment): boolean {
  const cross = (bx - ax) * (dy - cy) - (by - ay) * (dx - cx);
  if (cross === 0) return false;
  const t = ((cx - ax) * (dy - cy) - (cy - ay) * (dx - cx)) / cross;
  const s = ((cx - ax) * (by - ay) - (cy - ay) * (bx - ax)) / cross;
  return t >= 0 && t <= 1 && s >= 0 && s <= 1;
}

// ── Snapping ─────────────────────────────────────────────────────────────────

interface SnapPolyline {
  pts: UvPoint[];
  closed: boolean;
}

/** All lines on the plan, and the edges of pictures: what measurements and markup snap to. */
export function vectorSnapSegments(
  vector: PdfVector,
  transform: UnderlayTransform,
): SnapPolyline[] {
  return vectorIndex(vector).pieces.flatMap(({ text, lines, closed }) =>
    text
      ? []
      : lines.map((line, i) => ({ pts: planPoints(line, transform), closed: closed[i] === true })),
  );
}

export function planPoints(line: readonly number[], transform: UnderlayTransform): UvPoint[] {
  return Array.from({ length: line.length / 2 }, (_, i) =>
    underlayToPlan(transform, line[2 * i] ?? 0, line[2 * i + 1] ?? 0),
  );
}
