import { type Box, isInsideBox } from "../../../foundations/model/geometry/boxes";
import type { Id, Point } from "../../../foundations/model/scene";
import { snapValue } from "./schematicGrid";

/**
 * Edits and hit tests of a drawn route: a list of points of which each shares its x or its y with
 * the next one. Points closer than half a unit count as one line.
 */

const TOLERANCE = 0.5;

// ── Shape ────────────────────────────────────────────────────────────────────

/** Drops the points inside of straight runs. A point where the route turns back stays. */
export function simplifyRoutePoints(points: readonly Point[]): Point[] {
  const kept: Point[] = [];
  points.forEach((point, i) => {
    const before = kept.at(-1);
    const after = points[i + 1];
    if (!before || !after || !isInsideRun(before, point, after)) kept.push(point);
  });
  return kept;
}

function isInsideRun(a: Point, p: Point, b: Point): boolean {
  const isUpright = isNear(a.x, p.x) && isNear(p.x, b.x);
  const isLevel = isNear(a.y, p.y) && isNear(p.y, b.y);
  if (!isUpright && !isLevel) return false;
  const isPoint = Math.abs(a.x - b.x) <= TOLERANCE && Math.abs(a.y - b.y) <= TOLERANCE;
  return !isPoint && isBetween(a.x, p.x, b.x) && isBetween(a.y, p.y, b.y);
}

/** Whether two points share a line, as far as anybody sees. */
export function isNear(a: number, b: number): boolean {
  return Math.abs(a - b) < TOLERANCE;
}

function isBetween(a: number, value: number, b: number): boolean {
  return value >= Math.min(a, b) - TOLERANCE && value <= Math.max(a, b) + TOLERANCE;
}

/**
 * A route drawn by hand, after its ends have moved: the runs at both ends stretch, the rest stays
 * where the user put it.
 */
export function adjustManualRoute(from: Point, to: Point, points: readonly Point[]): Point[] {
  const [first, second] = points;
  const last = points.at(-1);
  const beforeLast = points.at(-2);
  if (!first || !second || !last || !beforeLast) return [from, to];
  if (points.length === 2) return bendTwoPointRoute(from, to, isNear(first.y, second.y));

  const route = [from, ...points.slice(1, -1).map((point) => ({ ...point })), to];
  const afterFrom = route[1] as Point;
  if (isNear(from.y, afterFrom.y) || isNear(first.y, second.y)) afterFrom.y = from.y;
  else afterFrom.x = from.x;
  const beforeTo = route.at(-2) as Point;
  if (isNear(beforeTo.y, to.y) || isNear(beforeLast.y, last.y)) beforeTo.y = to.y;
  else beforeTo.x = to.x;
  return simplifyRoutePoints(route);
}

function bendTwoPointRoute(from: Point, to: Point, wasLevel: boolean): Point[] {
  if (isNear(from.x, to.x) || isNear(from.y, to.y)) return [from, to];
  return [from, wasLevel ? { x: to.x, y: from.y } : { x: from.x, y: to.y }, to];
}

// ── Runs that can be dragged ─────────────────────────────────────────────────

export interface RouteSegment {
  /** From this point of the route to the next. */
  index: number;
  kind: "h" | "v";
  /** The level run at a jack: it stays at the height of the jack. */
  isPinStub: boolean;
  /** Its place among the runs of its kind; -1 for a pin stub. */
  rank: number;
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export function routeSegments(points: readonly Point[]): RouteSegment[] {
  const segments: RouteSegment[] = [];
  const ranks = { h: 0, v: 0 };
  for (let index = 0; index + 1 < points.length; index++) {
    const a = points[index] as Point;
    const b = points[index + 1] as Point;
    const kind = segmentKind(a, b);
    if (!kind) continue;
    const isPinStub = kind === "h" && (index === 0 || index === points.length - 2);
    segments.push({
      index,
      kind,
      isPinStub,
      rank: isPinStub ? -1 : ranks[kind]++,
      x0: Math.min(a.x, b.x),
      y0: Math.min(a.y, b.y),
      x1: Math.max(a.x, b.x),
      y1: Math.max(a.y, b.y),
    });
  }
  return segments;
}

function segmentKind(a: Point, b: Point): "h" | "v" | null {
  const dx = Math.abs(a.x - b.x);
  const dy = Math.abs(a.y - b.y);
  if (dx < TOLERANCE && dy > TOLERANCE) return "v";
  return dy < TOLERANCE && dx > TOLERANCE ? "h" : null;
}

/** A run that the user holds, with the route as it was when he took it. */
interface GrabbedSegment {
  id: Id;
  points: Point[];
  segIndex: number;
  /** The x of an upright run, or the y of a level one. */
  originValue: number;
}

/** The runs of the given wires beside the grabbed one: they move with it. */
export function grabParallelSegments(
  wires: readonly { link: { id: Id }; points: readonly Point[] }[],
  grabbed: RouteSegment,
): GrabbedSegment[] {
  return wires.flatMap(({ link, points }) => {
    const [nearest] = routeSegments(points)
      .filter((segment) => !segment.isPinStub && runsBeside(segment, grabbed))
      .toSorted((a, b) => distanceAcross(a, grabbed) - distanceAcross(b, grabbed));
    if (!nearest) return [];
    const originValue = positionAcross(nearest);
    return { id: link.id, points: [...points], segIndex: nearest.index, originValue };
  });
}

function runsBeside(a: RouteSegment, b: RouteSegment): boolean {
  if (a.kind !== b.kind) return false;
  return a.kind === "v"
    ? Math.min(a.y1, b.y1) > Math.max(a.y0, b.y0)
    : Math.min(a.x1, b.x1) > Math.max(a.x0, b.x0);
}

function positionAcross({ kind, x0, y0 }: RouteSegment): number {
  return kind === "v" ? x0 : y0;
}

function distanceAcross(a: RouteSegment, b: RouteSegment): number {
  return Math.abs(positionAcross(a) - positionAcross(b));
}

/** The routes while the pointer is at this x (upright runs) or y (level ones). */
export function dragRouteSegments(
  grabbed: readonly GrabbedSegment[],
  pointer: number,
  snap: boolean,
): { id: Id; points: Point[] }[] {
  const delta = snapValue(pointer, snap) - (grabbed[0]?.originValue ?? 0);
  return grabbed.map(({ id, points, segIndex, originValue }) => ({
    id,
    points: moveRouteSegment(points, segIndex, originValue + delta),
  }));
}

function moveRouteSegment(points: readonly Point[], index: number, value: number): Point[] {
  const a = points[index];
  const b = points[index + 1];
  if (!a || !b) return [...points];
  const moved = isNear(a.x, b.x) ? { x: value } : { y: value };
  return simplifyRoutePoints(
    points.map((point, i) => (i === index || i === index + 1 ? { ...point, ...moved } : point)),
  );
}

// ── What a marquee meets ─────────────────────────────────────────────────────

/** Touching counts. */
/** Cuts the segment off at each edge in turn: it hits when something is left. */
function segmentHitsRect(p: Point, q: Point, rect: Box): boolean {
  let start = 0;
  let end = 1;
  const cuts: [run: number, room: number][] = [
    [p.x - q.x, p.x - rect.x],
    [q.x - p.x, rect.x + rect.w - p.x],
    [p.y - q.y, p.y - rect.y],
    [q.y - p.y, rect.y + rect.h - p.y],
  ];
  for (const [run, room] of cuts) {
    if (run === 0 && room < 0) return false;
    if (run < 0) start = Math.max(start, room / run);
    if (run > 0) end = Math.min(end, room / run);
  }
  return start <= end;
}

export function polylineHitsRect(points: readonly Point[], rect: Box): boolean {
  const [first] = points;
  if (points.length === 1 && first) return segmentHitsRect(first, first, rect);
  return points.slice(1).some((q, i) => segmentHitsRect(points[i] as Point, q, rect));
}

export function polylineInsideRect(points: readonly Point[], rect: Box): boolean {
  return points.length > 0 && points.every(({ x, y }) => isInsideBox({ x, y, w: 0, h: 0 }, rect));
}
