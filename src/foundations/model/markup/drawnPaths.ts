import type { AlignMove } from "../geometry/alignment";
import { type ArcPoints, arcBounds } from "../geometry/arcs";
import { type Box, boxBetween, boxCentre } from "../geometry/boxes";
import { clamp } from "../geometry/clamp";
import { distance, rotateAboutPoint, vecAdd, vecSub } from "../geometry/planeGeometry";
import type { AnnotationType, SheetAnnotation, UvPoint } from "../scene";
import { defaultCalloutLeaderEnd } from "./annotation";
import { markupTypes } from "./markupTypes";

/** Sides of a path's box are at least this long, so that a level line can still be picked. */
export const minPathSide = 0.25;

/** A box with the path's points relative to its corner: how markup keeps a drawn path. */
export interface PathBox extends Box {
  points: UvPoint[];
}

// ── Shift keeps things straight ─────────────────────────────────────────────

/** `p` moved level or plumb with `ref`, whichever is nearer. */
export function orthoSnap(ref: UvPoint, p: UvPoint, on: boolean): UvPoint {
  if (!on) return p;
  const isLevel = Math.abs(p.u - ref.u) >= Math.abs(p.v - ref.v);
  return isLevel ? { u: p.u, v: ref.v } : { u: ref.u, v: p.v };
}

/** A move along its larger axis only. */
export function orthoDelta(du: number, dv: number, on: boolean): { du: number; dv: number } {
  if (!on || !Number.isFinite(du) || !Number.isFinite(dv)) return { du, dv };
  return Math.abs(du) >= Math.abs(dv) ? { du, dv: 0 } : { du: 0, dv };
}

/** The far corner of a box that is drawn from `start`, moved so that the box is a square. */
export function squareSnap(start: UvPoint, p: UvPoint, on: boolean): UvPoint {
  if (!on) return p;
  const [du, dv] = [p.u - start.u, p.v - start.v];
  const side = Math.max(Math.abs(du), Math.abs(dv));
  return { u: start.u + (du < 0 ? -side : side), v: start.v + (dv < 0 ? -side : side) };
}

// ── Clicks ──────────────────────────────────────────────────────────────────

/** Screen pixels within which two clicks are at the same place. */
export const clickTolerancePx = 16;

const DOUBLE_CLICK_MS = 400;

export interface PathClick extends UvPoint {
  /** Milliseconds. */
  at: number;
}

/** Pages report no click count with a press, so time and distance decide. */
export function resolveClickCount(
  detail: number,
  click: PathClick,
  { last, tolerance }: { last: PathClick | null; tolerance: number },
): number {
  if (detail >= 2) return detail;
  const pause = last ? click.at - last.at : -1;
  const isDouble =
    last !== null && pause >= 0 && pause <= DOUBLE_CLICK_MS && distance(click, last) <= tolerance;
  return isDouble ? 2 : Math.max(detail, 1);
}

/** A path with the point that was clicked next, unless it ends there already. */
export function appendDrawPoint(points: readonly UvPoint[], p: UvPoint, ortho: boolean): UvPoint[] {
  const last = points.at(-1);
  const next = last ? orthoSnap(last, p, ortho) : p;
  return last && distance(last, next) <= 1e-9 ? [...points] : [...points, next];
}

/** The finished path, closed to a shape where `close` is set; null while it has too few points. */
export function finishDrawPath(
  points: readonly UvPoint[],
  { tolerance, close }: { tolerance: number; close: boolean },
): UvPoint[] | null {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last || points.length < (close ? 3 : 2)) return null;
  if (!close) return [...points];
  // A last corner beside the first was meant to be it, unless too little of the shape would remain.
  const isRepeated = points.length > 3 && distance(last, first) <= tolerance;
  return [...(isRepeated ? points.slice(0, -1) : points), { ...first }];
}

// ── Boxes of what was drawn ─────────────────────────────────────────────────

export function boxFromPoints(points: readonly UvPoint[]): PathBox | null {
  if (points.length < 2) return null;
  const [us, vs] = [points.map((p) => p.u), points.map((p) => p.v)];
  const [x, y] = [Math.min(...us), Math.min(...vs)];
  return {
    x,
    y,
    w: Math.max(Math.max(...us) - x, minPathSide),
    h: Math.max(Math.max(...vs) - y, minPathSide),
    points: points.map((p) => ({ u: p.u - x, v: p.v - y })),
  };
}

export function arcBoxFromPoints(arc: ArcPoints): PathBox {
  const { minU, maxU, minV, maxV } = arcBounds(arc);
  return {
    x: minU,
    y: minV,
    w: Math.max(maxU - minU, minPathSide),
    h: Math.max(maxV - minV, minPathSide),
    points: arc.map((p) => ({ u: p.u - minU, v: p.v - minV })),
  };
}

/** The box of a drag from a to b. Lines and arrows keep the two ends as their points. */
export function boxFromDrag(
  type: AnnotationType,
  a: UvPoint,
  b: UvPoint,
): Box & { points?: UvPoint[] } {
  const path = isLineType(type) ? boxFromPoints([a, b]) : null;
  return path ?? boxBetween(a, b);
}

/** Whether a drag was meant to draw: a shorter one counts as a click. */
export function isDrawDragLargeEnough(
  type: AnnotationType,
  a: UvPoint,
  b: UvPoint,
  { zoom, minimumPx = 6 }: { zoom: number; minimumPx?: number },
): boolean {
  const [du, dv] = [Math.abs(b.u - a.u) * zoom, Math.abs(b.v - a.v) * zoom];
  return isLineType(type) ? Math.hypot(du, dv) >= minimumPx : du >= minimumPx && dv >= minimumPx;
}

function isLineType(type: AnnotationType): boolean {
  return markupTypes[type].shape === "line";
}

export interface CalloutBox extends Box {
  /** Both relative to the centre of the box. */
  leaderEnd: UvPoint;
  leaderAttach: UvPoint;
}

/**
 * A callout made by two clicks, its tip and the place where its box begins. The box lies beyond
 * the second click, seen from the tip:
 *
 *    tip                ┌──────┐
 *     ●─────────────────┤ NOTE │
 *                 corner└──────┘
 */
export function calloutBoxFromClicks(
  tip: UvPoint,
  corner: UvPoint,
  { w, h }: { w: number; h: number },
): CalloutBox {
  const beside = Math.abs(corner.u - tip.u) >= Math.abs(corner.v - tip.v);
  const box = beside
    ? { x: corner.u >= tip.u ? corner.u : corner.u - w, y: corner.v - h / 2, w, h }
    : { x: corner.u - w / 2, y: corner.v >= tip.v ? corner.v : corner.v - h, w, h };
  const centre = boxCentre(box);
  return { ...box, leaderEnd: vecSub(tip, centre), leaderAttach: vecSub(corner, centre) };
}

// ── Reshaping a path ────────────────────────────────────────────────────────

export function isClosedPath(points: readonly UvPoint[]): boolean {
  const [first, last] = [points[0], points.at(-1)];
  return points.length >= 2 && !!first && !!last && distance(first, last) <= 1e-6;
}

/** With Shift, the ends of a line stay level with each other, other points with where they were. */
type PathEditMode = "chord" | "translation";

export function movePathVertex(
  points: readonly UvPoint[],
  index: number,
  p: UvPoint,
  { ortho, mode }: { ortho: boolean; mode: PathEditMode },
): UvPoint[] {
  const old = points[index];
  if (!old) return [...points];
  const neighbour = points[index === 0 ? 1 : index - 1] ?? old;
  return points.with(index, orthoSnap(mode === "chord" ? neighbour : old, p, ortho));
}

/** Moves both ends of a run. The run that ends at the closing point moves the ring's start too. */
export function movePathSegment(
  points: readonly UvPoint[],
  index: number,
  move: { from: UvPoint; to: UvPoint },
  { ortho, closed = false }: { ortho: boolean; closed?: boolean },
): UvPoint[] {
  const { du, dv } = orthoDelta(move.to.u - move.from.u, move.to.v - move.from.v, ortho);
  const last = points.length - 1;
  const isRing = closed && points.length >= 3;
  const moved = isRing && index === last - 1 ? [0, last - 1, last] : [index, index + 1];
  const path = points.map((p, i) => (moved.includes(i) ? { u: p.u + du, v: p.v + dv } : p));
  return isRing ? path.with(last, { ...(path[0] as UvPoint) }) : path;
}

/** Brings the two ends of a ring together again after its point `index` was moved. */
export function keepPathClosed(
  points: readonly UvPoint[],
  index: number,
  closed: boolean,
): UvPoint[] {
  const [first, last] = [points[0], points.at(-1)];
  if (!closed || points.length < 2 || !first || !last) return [...points];
  const lastWasMoved = index === points.length - 1;
  return lastWasMoved ? points.with(0, { ...last }) : points.with(-1, { ...first });
}

/** Moves one point of an arc. With Shift its ends stay level or plumb with each other. */
export function moveArcPoint(
  [start, end, through]: ArcPoints,
  index: number,
  { to, ortho }: { to: UvPoint; ortho: boolean },
): ArcPoints {
  if (index === 0) return [orthoSnap(end, to, ortho), end, through];
  if (index === 1) return [start, orthoSnap(start, to, ortho), through];
  return [start, end, to];
}

// ── Leaders of callouts ─────────────────────────────────────────────────────

type CalloutItem = Pick<SheetAnnotation, "leaderEnd" | "leaderAttach" | "leaderElbow"> & Box;

/** Where a callout points, from the centre of its box. A tip under the box would not be seen. */
function calloutTip({ leaderEnd, w, h }: CalloutItem, onPlan: boolean): UvPoint {
  const isSeen =
    leaderEnd && (Math.abs(leaderEnd.u) > w / 2 - 1e-9 || Math.abs(leaderEnd.v) > h / 2 - 1e-9);
  return isSeen ? leaderEnd : defaultCalloutLeaderEnd(w, h, onPlan);
}

/** A callout's leader from the outline of its box, or of the frame round it, over its bend to its tip. */
export function calloutLeader(item: CalloutItem, onPlan: boolean, frame: Box = item): UvPoint[] {
  const centre = boxCentre(item);
  const from = (offset: UvPoint) => ({ u: centre.u + offset.u, v: centre.v + offset.v });
  const { leaderAttach, leaderElbow } = item;
  const tip = from(calloutTip(item, onPlan));
  const elbow = leaderElbow && from(leaderElbow);
  const attach = clampToRectEdge(leaderAttach ? from(leaderAttach) : (elbow ?? tip), frame);
  return elbow ? [attach, elbow, tip] : [attach, tip];
}

/** Keeps the tip and bend of a callout where they point while the middle of its box moves. */
export function pinnedLeader(
  item: CalloutItem & Pick<SheetAnnotation, "annotationType"> & { rotationDeg?: number },
  move: { du: number; dv: number },
  onPlan: boolean,
): Pick<SheetAnnotation, "leaderEnd" | "leaderElbow"> {
  if (markupTypes[item.annotationType].manner !== "callout") return {};
  const pinned = (offset: UvPoint) => localOffset(offset, move, item.rotationDeg);
  return {
    leaderEnd: pinned(calloutTip(item, onPlan)),
    ...(item.leaderElbow && { leaderElbow: pinned(item.leaderElbow) }),
  };
}

/**
 * The same for an item that is aligned with others. In a group, a callout takes along what it points
 * at, and its leader stays as it is.
 */
export function alignedLeader(
  item: Parameters<typeof pinnedLeader>[0],
  { dx: du, dy: dv, inGroup }: Omit<AlignMove, "id">,
  onPlan: boolean,
): ReturnType<typeof pinnedLeader> {
  return inGroup ? {} : pinnedLeader(item, { du, dv }, onPlan);
}

/** The point of a box's outline nearest to p. */
export function clampToRectEdge(p: UvPoint, { x, y, w, h }: Box): UvPoint {
  const [right, top] = [x + w, y + h];
  const isInside = p.u > x && p.u < right && p.v > y && p.v < top;
  if (!isInside) {
    return { u: clamp(p.u, x, right), v: clamp(p.v, y, top) };
  }
  const nearest = Math.min(p.u - x, right - p.u, p.v - y, top - p.v);
  if (nearest === p.u - x) return { u: x, v: p.v };
  if (nearest === right - p.u) return { u: right, v: p.v };
  return { u: p.u, v: nearest === p.v - y ? y : top };
}

/**
 * A point kept relative to the centre of a box, after the centre moved by (du, dv): the new
 * offset names the same place of the drawing. Offsets of a turned item lie in its own frame.
 */
function localOffset(
  offset: UvPoint,
  { du, dv }: { du: number; dv: number },
  rotationDeg = 0,
): UvPoint {
  return vecAdd(offset, rotateAboutPoint(-du, -dv, 0, 0, -rotationDeg));
}
