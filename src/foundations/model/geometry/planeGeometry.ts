import type { UvBounds, UvPoint } from "../scene";
import type { Box } from "./boxes";
import { clamp } from "./clamp";

// ── Vectors ──────────────────────────────────────────────────────────────────

export function vecSub(a: UvPoint, b: UvPoint): UvPoint {
  return { u: a.u - b.u, v: a.v - b.v };
}

export function vecAdd(a: UvPoint, b: UvPoint): UvPoint {
  return { u: a.u + b.u, v: a.v + b.v };
}

export function vecScale(a: UvPoint, k: number): UvPoint {
  return { u: a.u * k, v: a.v * k };
}

export function distance(a: UvPoint, b: UvPoint): number {
  return Math.hypot(a.u - b.u, a.v - b.v);
}

export function vecDot(a: UvPoint, b: UvPoint): number {
  return a.u * b.u + a.v * b.v;
}

/** The unit vector of `a`; a vector without a length points to the right. */
export function vecNormalize(a: UvPoint): UvPoint {
  const length = Math.hypot(a.u, a.v);
  return length > 1e-12 ? { u: a.u / length, v: a.v / length } : { u: 1, v: 0 };
}

/** `a` turned a quarter turn counter-clockwise: to its left. */
export function vecPerp(a: UvPoint): UvPoint {
  return { u: -a.v, v: a.u };
}

// ── Polylines ────────────────────────────────────────────────────────────────
// Run i joins point i to point i + 1.

export function polylineLength(points: readonly UvPoint[]): number {
  let length = 0;
  for (const [from, to] of runsOf(points)) length += Math.hypot(to.u - from.u, to.v - from.v);
  return length;
}

function runsOf(points: readonly UvPoint[]): [from: UvPoint, to: UvPoint][] {
  return points.slice(1).map((to, i) => [points[i] as UvPoint, to]);
}

/** One unit vector for each run. A run without a length takes the direction of a neighbour. */
export function runDirections(points: readonly UvPoint[]): UvPoint[] {
  const known = runsOf(points).map(([from, to]) => {
    const run = vecSub(to, from);
    return Math.hypot(run.u, run.v) > 1e-9 ? vecNormalize(run) : null;
  });
  const firstKnown = known.find((direction) => direction !== null) ?? { u: 1, v: 0 };
  // Only runs before the first known one have nothing behind them to take over.
  let previous = firstKnown;
  return known.map((direction) => {
    previous = direction ?? previous;
    return previous;
  });
}

/** Signed distance of `p` from the line of a run, positive on the left of the run's direction. */
export function perpendicularOffset(
  points: readonly UvPoint[],
  runIndex: number,
  p: UvPoint,
): number {
  const run = clamp(runIndex, 0, points.length - 2);
  const start = points[run];
  if (!start) return 0;
  const direction = runDirections(points)[run] ?? { u: 1, v: 0 };
  return vecDot(vecSub(p, start), vecPerp(direction));
}

/** Index of the run nearest to `p`; the earlier one when two are equally near. */
export function nearestRun(points: readonly UvPoint[], p: UvPoint): number {
  let nearest = 0;
  let shortest = Number.POSITIVE_INFINITY;
  runsOf(points).forEach(([from, to], index) => {
    const distance = distanceToSegment(p, from, to);
    if (distance >= shortest) return;
    shortest = distance;
    nearest = index;
  });
  return nearest;
}

export function closestPointOnSegment(p: UvPoint, a: UvPoint, b: UvPoint): UvPoint {
  const run = vecSub(b, a);
  const squaredLength = vecDot(run, run);
  if (squaredLength < 1e-12) return { ...a };
  const t = clamp(vecDot(vecSub(p, a), run) / squaredLength, 0, 1);
  return vecAdd(a, vecScale(run, t));
}

export function distanceToSegment(p: UvPoint, a: UvPoint, b: UvPoint): number {
  const foot = closestPointOnSegment(p, a, b);
  return Math.hypot(p.u - foot.u, p.v - foot.v);
}

/** Whether each of two segments has its ends on different sides of the other one. */
function segmentsCross(a: [UvPoint, UvPoint], b: [UvPoint, UvPoint]): boolean {
  return areOnBothSides(a, b) && areOnBothSides(b, a);
}

/** Whether a segment with its ends outside of a box runs through it. */
export function segmentCrossesBox(segment: [UvPoint, UvPoint], { x, y, w, h }: Box): boolean {
  const [left, right, bottom, top] = [x, x + w, y, y + h];
  const rising: [UvPoint, UvPoint] = [
    { u: left, v: bottom },
    { u: right, v: top },
  ];
  const falling: [UvPoint, UvPoint] = [
    { u: left, v: top },
    { u: right, v: bottom },
  ];
  return segmentsCross(segment, rising) || segmentsCross(segment, falling);
}

function areOnBothSides([p, q]: [UvPoint, UvPoint], [from, to]: [UvPoint, UvPoint]): boolean {
  const [du, dv] = [to.u - from.u, to.v - from.v];
  const sideOfP = du * (p.v - from.v) - dv * (p.u - from.u);
  const sideOfQ = du * (q.v - from.v) - dv * (q.u - from.u);
  return sideOfP * sideOfQ < 0;
}

/** A parallel polyline with as many points, to the left, or to the right of a negative distance. */
export function offsetPolyline(points: readonly UvPoint[], distance: number): UvPoint[] {
  if (points.length < 2 || Math.abs(distance) < 1e-9) return points.map((p) => ({ ...p }));
  const normals = runDirections(points).map(vecPerp);
  return points.map((p, i) => {
    const before = normals[i - 1] ?? (normals[0] as UvPoint);
    const after = normals[i] ?? before;
    return vecAdd(p, vecScale(mitre(before, after), distance));
  });
}

/**
 * How far a corner moves when both its runs move left by 1.
 * The floor of 0.25 keeps the tip of a sharp spike within four times the distance.
 */
function mitre(before: UvPoint, after: UvPoint): UvPoint {
  const sum = vecAdd(before, after);
  const turnsBack = Math.hypot(sum.u, sum.v) < 1e-6;
  if (turnsBack) return before;
  const bisector = vecNormalize(sum);
  return vecScale(bisector, 1 / Math.max(vecDot(bisector, before), 0.25));
}

// ── Polygons ─────────────────────────────────────────────────────────────────
// The last point joins the first, which is not repeated.

/** Positive for counter-clockwise order. */
export function signedArea(points: readonly UvPoint[]): number {
  let doubled = 0;
  for (const [from, to] of edgesOf(points)) doubled += from.u * to.v - to.u * from.v;
  return doubled / 2;
}

function edgesOf(points: readonly UvPoint[]): [from: UvPoint, to: UvPoint][] {
  return points.map((from, i) => [from, points[(i + 1) % points.length] as UvPoint]);
}

export function polygonArea(points: readonly UvPoint[]): number {
  return points.length < 3 ? 0 : Math.abs(signedArea(points));
}

export function polygonPerimeter(points: readonly UvPoint[]): number {
  const first = points[0];
  return first && points.length > 1 ? polylineLength([...points, first]) : 0;
}

/** Centre of the area, or the mean of the points of a ring that encloses none. */
export function polygonCentroid(points: readonly UvPoint[]): UvPoint {
  const area = signedArea(points);
  if (points.length < 3 || Math.abs(area) <= 1e-9) return meanPoint(points);
  let u = 0;
  let v = 0;
  for (const [from, to] of edgesOf(points)) {
    const cross = from.u * to.v - to.u * from.v;
    u += (from.u + to.u) * cross;
    v += (from.v + to.v) * cross;
  }
  return { u: u / (6 * area), v: v / (6 * area) };
}

function meanPoint(points: readonly UvPoint[]): UvPoint {
  const sum = points.reduce(vecAdd, { u: 0, v: 0 });
  return vecScale(sum, 1 / Math.max(1, points.length));
}

export function pointInPolygon(p: UvPoint, points: readonly UvPoint[]): boolean {
  let inside = false;
  for (const [a, b] of edgesOf(points)) {
    const spansHeight = b.v > p.v !== a.v > p.v;
    if (spansHeight && p.u < ((a.u - b.u) * (p.v - b.v)) / (a.v - b.v) + b.u) inside = !inside;
  }
  return inside;
}

// ── Boxes and rotation ───────────────────────────────────────────────────────

/** The extent of at least one point. */
export function pointBounds(points: readonly UvPoint[]): UvBounds {
  const [us, vs] = [points.map((p) => p.u), points.map((p) => p.v)];
  return {
    minU: Math.min(...us),
    maxU: Math.max(...us),
    minV: Math.min(...vs),
    maxV: Math.max(...vs),
  };
}

export function boundsCenter({ minU, maxU, minV, maxV }: UvBounds): UvPoint {
  return { u: (minU + maxU) / 2, v: (minV + maxV) / 2 };
}

export function unionBounds(a: UvBounds, b: UvBounds): UvBounds {
  return {
    minU: Math.min(a.minU, b.minU),
    maxU: Math.max(a.maxU, b.maxU),
    minV: Math.min(a.minV, b.minV),
    maxV: Math.max(a.maxV, b.maxV),
  };
}

export function growBounds({ minU, maxU, minV, maxV }: UvBounds, margin: number): UvBounds {
  return { minU: minU - margin, maxU: maxU + margin, minV: minV - margin, maxV: maxV + margin };
}

/** The same direction within (-180, 180] degrees. */
export function normalizeAngle(deg: number): number {
  const positive = ((deg % 360) + 360) % 360;
  return positive > 180 ? positive - 360 : positive;
}

/** Turns (u, v) counter-clockwise about (cu, cv). */
export function rotateAboutPoint(
  u: number,
  v: number,
  cu: number,
  cv: number,
  deg: number,
): UvPoint {
  if (Math.abs(deg) < 1e-9) return { u, v };
  const angle = (deg * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return {
    u: cu + (u - cu) * cos - (v - cv) * sin,
    v: cv + (u - cu) * sin + (v - cv) * cos,
  };
}

/** Corners of the rectangle at (u, v), counter-clockwise from there, turned about its centre. */
export function rotatedRectCorners(
  u: number,
  v: number,
  w: number,
  h: number,
  deg: number,
): UvPoint[] {
  const corners: [number, number][] = [
    [u, v],
    [u + w, v],
    [u + w, v + h],
    [u, v + h],
  ];
  return corners.map(([cu, cv]) => rotateAboutPoint(cu, cv, u + w / 2, v + h / 2, deg));
}

/** Evenly spread points of the ellipse in the rectangle at (u, v), turned about its centre. */
export function rotatedEllipsePoints(
  { x, y, w, h }: Box,
  { count, rotate = 0 }: { count: number; rotate?: number },
): UvPoint[] {
  const [u, v] = [x + w / 2, y + h / 2];
  return Array.from({ length: count }, (_, k) => {
    const angle = (2 * Math.PI * k) / count;
    const [du, dv] = [(Math.cos(angle) * w) / 2, (Math.sin(angle) * h) / 2];
    return rotateAboutPoint(u + du, v + dv, u, v, rotate);
  });
}

/** The nearest quarter turn of an angle after another turn: 0, 90, 180 or 270. */
export function snapQuarterTurn(degrees: number, added: number): 0 | 90 | 180 | 270 {
  const turns = Math.floor((((degrees + added) % 360) + 360) / 90 + 0.5) % 4;
  return ([0, 90, 180, 270] as const)[turns] ?? 0;
}
