import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import { growSceneBox, type SceneBox } from "./boxGeometry";
import { type Obstacle, obstacleClearance } from "./conduitObstacles";

/**
 * Ways past boxes in the plane of a wall, in runs along its axes. Every step of a drag in an
 * elevation asks for those of all its conduits, among hundreds of boxes: hence the plain loops.
 */

/** A detour passes a box at this distance, a little more than it has to keep. */
export const detourDistance = obstacleClearance + 0.75;
/** Places nearer to each other than this are the same. */
export const touchDistance = 1e-4;

// ── Detours ──────────────────────────────────────────────────────────────────

export interface Detour {
  bends: UvPoint[];
  /** The box whose outline gave the bends */
  past: SceneBox;
  /** From end to end */
  length: number;
}

interface DetourSearch {
  /** The boxes to go round */
  obstacles: readonly Obstacle[];
  areas: readonly UvBounds[];
  /** Routes of this length and more don't count. */
  longest?: number;
}

/**
 * The bends of the shortest clear route past the outline round some box. It may pass a point of an
 * outline in four ways, as it leaves the start and reaches the end upright or level:
 *
 *   ┌───●        ┌─●─┐         ┌─e       ●─┐
 *   │   │        │   │         ●         │ │
 *   s   └─e      s   e       s─┘       s─┘ e
 */
export function findDetour(
  start: UvPoint,
  end: UvPoint,
  { obstacles, areas, longest = Number.POSITIVE_INFINITY }: DetourSearch,
): Detour | null {
  const fromStart = freeReach(start, areas);
  const fromEnd = freeReach(end, areas);
  if (isEnclosed(fromStart) || isEnclosed(fromEnd)) return null;
  let best: Detour | null = null;
  let bestLength = longest;

  const tryBends = (past: SceneBox, bends: UvPoint[]) => {
    const length = routeLength([start, ...bends, end]);
    if (length >= bestLength || !isClearPath(bends, areas)) return;
    best = { bends, past, length };
    bestLength = length;
  };

  const at = (u: number, v: number): UvPoint => ({ u, v });

  const leastLength = leastLengthBetween(start, end);
  for (const { box } of obstacles) {
    for (const via of bypassPoints(box)) {
      const { u, v } = via;
      if (leastLength(via) >= bestLength) continue;
      const startRises = v >= fromStart.minV && v <= fromStart.maxV;
      const startCrosses = u >= fromStart.minU && u <= fromStart.maxU;
      const endRises = v >= fromEnd.minV && v <= fromEnd.maxV;
      const endCrosses = u >= fromEnd.minU && u <= fromEnd.maxU;
      if (startRises && endCrosses) tryBends(box, [at(start.u, v), via, at(u, end.v)]);
      if (startRises && endRises) tryBends(box, [at(start.u, v), at(end.u, v)]);
      if (startCrosses && endCrosses) tryBends(box, [at(u, start.v), at(u, end.v)]);
      if (startCrosses && endRises) tryBends(box, [at(u, start.v), via, at(end.u, v)]);
    }
  }
  return best;
}

/** Whether a way past this box could be as short as a route that is known. */
export function couldShorten(
  route: { start: UvPoint; end: UvPoint; length: number },
  box: SceneBox,
): boolean {
  const { start, end, length } = route;
  const leastLength = leastLengthBetween(start, end);
  return bypassPoints(box).some((via) => leastLength(via) < length + touchDistance);
}

/**
 * Tells how long a detour is at least that bends level with a point. Between the ends it costs
 * nothing; beyond them it is walked twice.
 */
function leastLengthBetween(start: UvPoint, end: UvPoint): (via: UvPoint) => number {
  const direct = routeLength([start, end]);
  const { minU, maxU, minV, maxV } = boundsOf(start, end);
  return ({ u, v }) => {
    const beyondU = Math.max(minU - u, u - maxU, 0);
    const beyondV = Math.max(minV - v, v - maxV, 0);
    return direct + 2 * Math.min(beyondU, beyondV);
  };
}

/** Where a detour may bend: the corners and then the edge middles of the outline round a box. */
const bypassPoints = oncePerRecord((box: SceneBox): readonly UvPoint[] => {
  const { min, max } = growSceneBox(box, detourDistance);
  const { x, z } = box.center;
  return [
    { u: min.x, v: min.z },
    { u: max.x, v: min.z },
    { u: min.x, v: max.z },
    { u: max.x, v: max.z },
    { u: min.x, v: z },
    { u: max.x, v: z },
    { u: x, v: min.z },
    { u: x, v: max.z },
  ];
});

/** How far straight runs from a point get before they enter an area. */
function freeReach({ u, v }: UvPoint, areas: readonly UvBounds[]): UvBounds {
  const far = Number.POSITIVE_INFINITY;
  const reach = { minU: -far, maxU: far, minV: -far, maxV: far };
  for (const { minU, maxU, minV, maxV } of areas) {
    if (v >= minV && v <= maxV) {
      if (maxU > u + touchDistance) reach.maxU = Math.min(reach.maxU, Math.max(minU, u));
      if (minU < u - touchDistance) reach.minU = Math.max(reach.minU, Math.min(maxU, u));
    }
    if (u >= minU && u <= maxU) {
      if (maxV > v + touchDistance) reach.maxV = Math.min(reach.maxV, Math.max(minV, v));
      if (minV < v - touchDistance) reach.minV = Math.max(reach.minV, Math.min(maxV, v));
    }
  }
  return reach;
}

function isEnclosed({ minU, maxU, minV, maxV }: UvBounds): boolean {
  return minU === maxU && minV === maxV;
}

// ── Clear runs ───────────────────────────────────────────────────────────────

export function isClearPath(points: readonly UvPoint[], areas: readonly UvBounds[]): boolean {
  return points.every((to, i) => {
    const from = points[i - 1];
    return !from || isClearRun(from, to, areas);
  });
}

/** Whether a run along an axis enters none of the areas. Ending at an edge is not entering. */
function isClearRun(a: UvPoint, b: UvPoint, areas: readonly UvBounds[]): boolean {
  const { minU, maxU, minV, maxV } = boundsOf(a, b);
  if (maxU - minU < touchDistance && maxV - minV < touchDistance) return true;
  // The room for touching counts along the run only: beside it, an edge belongs to its area.
  const alongU = maxU - minU > maxV - minV ? touchDistance : 0;
  const alongV = touchDistance - alongU;
  for (const area of areas) {
    if (
      maxU >= area.minU + alongU &&
      minU <= area.maxU - alongU &&
      maxV >= area.minV + alongV &&
      minV <= area.maxV - alongV
    ) {
      return false;
    }
  }
  return true;
}

// ── Runs ─────────────────────────────────────────────────────────────────────

export function boundsOf(a: UvPoint, b: UvPoint): UvBounds {
  return {
    minU: Math.min(a.u, b.u),
    maxU: Math.max(a.u, b.u),
    minV: Math.min(a.v, b.v),
    maxV: Math.max(a.v, b.v),
  };
}

export function routeLength(points: readonly UvPoint[]): number {
  let length = 0;
  points.forEach((to, i) => {
    const from = points[i - 1] ?? to;
    length += Math.abs(to.u - from.u) + Math.abs(to.v - from.v);
  });
  return length;
}
