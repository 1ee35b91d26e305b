import type { ConnectionEnd } from "../../../foundations/model/drawing/drawPrimitives";
import type {
  AnchorName,
  Id,
  SceneConnection,
  UvBounds,
  UvPoint,
  Vec3,
} from "../../../foundations/model/scene";
import {
  addVec3,
  anchorPoint,
  faceNormal,
  growSceneBox,
  origin,
  type SceneBox,
  scaleVec3,
  simplifyPath,
} from "./boxGeometry";

// ── Ends on a face ───────────────────────────────────────────────────────────

export type ConnectionEndName = "from" | "to";

/** Ends that share an anchor, counted in the order of where they lead. */
export interface FanOut {
  index: number;
  count: number;
}

const fanOutSpacing = 2.5;

export function endKey(connectionId: Id, end: ConnectionEndName): string {
  return `${connectionId}:${end}`;
}

export function fanOutIndex(
  connections: readonly SceneConnection[],
  boxes: ReadonlyMap<Id, SceneBox>,
): Map<string, FanOut> {
  const groups = new Map<string, { key: string; towards: number }[]>();

  const addEnd = (connection: SceneConnection, end: ConnectionEndName) => {
    const own = connection[end];
    const box = own && boxes.get(own.component);
    if (!own || !box) return;
    const other = connection[end === "from" ? "to" : "from"];
    const otherBox = other && boxes.get(other.component);
    const target = other && otherBox ? anchorPoint(otherBox, other.anchor) : box.center;
    const group = `${own.component}:${own.anchor}`;
    const ends = groups.get(group) ?? [];
    ends.push({ key: endKey(connection.id, end), towards: target[spreadAxis(own.anchor)] });
    groups.set(group, ends);
  };
  for (const connection of connections) {
    addEnd(connection, "from");
    addEnd(connection, "to");
  }

  const fanOut = new Map<string, FanOut>();
  for (const ends of groups.values()) {
    ends.sort((a, b) => a.towards - b.towards);
    ends.forEach(({ key }, index) => {
      fanOut.set(key, { index, count: ends.length });
    });
  }
  return fanOut;
}

/** The offset that the user gave an end, or its place among those that share its anchor. */
export function endOffset(
  anchor: AnchorName,
  fanOut: FanOut | undefined,
  ownOffset: number | undefined,
): ConnectionEnd {
  const axis = spreadAxis(anchor);
  if (ownOffset !== undefined) return { axis, offset: ownOffset };
  if (!fanOut) return { axis, offset: 0 };
  return { axis, offset: (fanOut.index - (fanOut.count - 1) / 2) * fanOutSpacing };
}

export function applyEndOffset(point: Vec3, { axis, offset }: ConnectionEnd): Vec3 {
  return { ...point, [axis]: point[axis] + offset };
}

function spreadAxis(anchor: AnchorName): "x" | "z" {
  return faceNormal(anchor).z === 0 ? "z" : "x";
}

// ── Routes ───────────────────────────────────────────────────────────────────

export interface RouteOptions {
  /** Direction out of the face at each end; without one the route may leave anywhere. */
  fromDir?: Vec3;
  toDir?: Vec3;
  /** Depth at which the route crosses the wall */
  runDepth?: number;
  obstacles?: readonly SceneBox[];
  /** The connection: its last route is kept until something near it changes. */
  owner?: SceneConnection;
}

/** Conduits keep this far from other components. */
const obstacleClearance = 1.25;
/** Straight run out of a face before the first bend */
const END_STUB = 2;

/**
 * A route of runs along the axes: out of the first face, to the run depth, round the obstacles
 * there, and back into the second face.
 */
export function routeConnection(a: Vec3, b: Vec3, options: RouteOptions = {}): Vec3[] {
  const { fromDir = origin, toDir = origin, obstacles = [] } = options;
  const { runDepth = Math.min(a.y, b.y) } = options;
  const start = addVec3(a, scaleVec3(fromDir, END_STUB));
  const end = addVec3(b, scaleVec3(toDir, END_STUB));
  const middle = keptRoute(options.owner, {
    start: { u: start.x, v: start.z },
    end: { u: end.x, v: end.z },
    depth: runDepth,
    obstacles,
    first: firstLeg(fromDir),
  });
  const path = simplifyPath([a, start, ...middle, end, b]);
  return path.length < 2 ? [a, b] : path;
}

/** Which way an L-shaped route goes first */
type FirstLeg = "vertical" | "horizontal";

function firstLeg(direction: Vec3): FirstLeg {
  return Math.abs(direction.z) >= Math.abs(direction.x) ? "vertical" : "horizontal";
}

interface RouteTask {
  start: UvPoint;
  end: UvPoint;
  depth: number;
  obstacles: readonly SceneBox[];
  first: FirstLeg;
}

interface FoundRoute {
  points: Vec3[];
  length: number;
  /** Null for a plain L, and where boxes are in every way. */
  detour: Detour | null;
  isBlocked: boolean;
}

/** The shortest route at one depth that keeps clear of all boxes, else the plain L. */
function routeAround({ start, end, depth, obstacles, first }: RouteTask): FoundRoute {
  const areas = blockedAreas(obstacles, depth);
  const legs: FirstLeg[] =
    first === "vertical" ? ["vertical", "horizontal"] : ["horizontal", "vertical"];
  const corners = legs.map((leg) =>
    leg === "vertical" ? { u: start.u, v: end.v } : { u: end.u, v: start.v },
  );
  const plain = corners.find((corner) => isClearPath([start, corner, end], areas));
  const detour = plain ? null : findDetour(start, end, { obstacles, areas });
  const path = [start, ...(detour?.bends ?? [plain ?? (corners[0] as UvPoint)]), end];
  return {
    points: path.map(({ u, v }) => ({ x: u, y: depth, z: v })),
    length: routeLength(path),
    detour,
    isBlocked: !plain && !detour,
  };
}

// ── Routes that stay ─────────────────────────────────────────────────────────
// One step of a drag moves a box or two, and most conduits are nowhere near.

const keptRoutes = new WeakMap<SceneConnection, { task: RouteTask; route: FoundRoute }>();

function keptRoute(owner: SceneConnection | undefined, task: RouteTask): Vec3[] {
  const kept = owner && keptRoutes.get(owner);
  if (kept && isSameTask(kept.task, task) && staysAsItIs(kept.route, kept.task, task)) {
    return kept.route.points;
  }
  const route = routeAround(task);
  if (owner) keptRoutes.set(owner, { task, route });
  return route.points;
}

function isSameTask(a: RouteTask, b: RouteTask): boolean {
  return (
    a.start.u === b.start.u &&
    a.start.v === b.start.v &&
    a.end.u === b.end.u &&
    a.end.v === b.end.v &&
    a.depth === b.depth &&
    a.first === b.first &&
    a.obstacles.length === b.obstacles.length
  );
}

/** Whether a search would find the same route again, although some boxes have changed. */
function staysAsItIs(route: FoundRoute, before: RouteTask, now: RouteTask): boolean {
  const { obstacles, start, end, depth } = now;
  const changed = obstacles.filter((box, i) => !isSameBox(box, before.obstacles[i] ?? box));
  if (changed.length === 0) return true;
  if (route.isBlocked) return false;

  const replaced = before.obstacles.filter((box, i) => !isSameBox(box, obstacles[i] ?? box));
  const isAside = asideOf(now, route.length);
  if (!replaced.every(isAside) || !changed.every(isAside)) return false;
  const { detour } = route;
  if (!detour) return true;
  if (replaced.includes(detour.past)) return false;
  // A detour may bend level with any box, however far that is.
  const areas = blockedAreas(obstacles, depth);
  return !findDetour(start, end, { obstacles: changed, areas, longest: route.length + TOUCH });
}

/** Tells boxes that no route of this length can reach. */
function asideOf({ start, end }: RouteTask, length: number): (box: SceneBox) => boolean {
  const between = boundsOf(start, end);
  const direct = routeLength([start, end]);
  const reach = obstacleClearance + BYPASS_MARGIN;
  return ({ min, max }) => {
    const awayU = Math.max(between.minU - max.x, min.x - between.maxU) - reach;
    const awayV = Math.max(between.minV - max.z, min.z - between.maxV) - reach;
    return direct + 2 * (Math.max(awayU, 0) + Math.max(awayV, 0)) > length + TOUCH;
  };
}

function isSameBox({ min: a, max: b }: SceneBox, { min: c, max: d }: SceneBox): boolean {
  return a.x === c.x && a.y === c.y && a.z === c.z && b.x === d.x && b.y === d.y && b.z === d.z;
}

// ── Detours ──────────────────────────────────────────────────────────────────
// Every drag step in an elevation routes all its conduits anew, among hundreds of boxes.

/** What a route at one depth must stay out of: the boxes there, with the room to keep from them. */
function blockedAreas(obstacles: readonly SceneBox[], depth: number): UvBounds[] {
  const areas: UvBounds[] = [];
  for (const { min, max } of obstacles) {
    if (min.y - obstacleClearance > depth || max.y + obstacleClearance < depth) continue;
    areas.push({
      minU: min.x - obstacleClearance,
      maxU: max.x + obstacleClearance,
      minV: min.z - obstacleClearance,
      maxV: max.z + obstacleClearance,
    });
  }
  return areas;
}

const TOUCH = 1e-4;

function isClearPath(points: readonly UvPoint[], areas: readonly UvBounds[]): boolean {
  return points.every((to, i) => {
    const from = points[i - 1];
    return !from || isClearRun(from, to, areas);
  });
}

/** Whether a run along an axis enters none of the areas. Ending at an edge is not entering. */
function isClearRun(a: UvPoint, b: UvPoint, areas: readonly UvBounds[]): boolean {
  const { minU, maxU, minV, maxV } = boundsOf(a, b);
  if (maxU - minU < TOUCH && maxV - minV < TOUCH) return true;
  // The room for touching counts along the run only: beside it, an edge belongs to its area.
  const alongU = maxU - minU > maxV - minV ? TOUCH : 0;
  const alongV = TOUCH - alongU;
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

function boundsOf(a: UvPoint, b: UvPoint): UvBounds {
  return {
    minU: Math.min(a.u, b.u),
    maxU: Math.max(a.u, b.u),
    minV: Math.min(a.v, b.v),
    maxV: Math.max(a.v, b.v),
  };
}

/** How far straight runs from a point get before they enter an area. */
function freeReach({ u, v }: UvPoint, areas: readonly UvBounds[]): UvBounds {
  const far = Number.POSITIVE_INFINITY;
  const reach = { minU: -far, maxU: far, minV: -far, maxV: far };
  for (const { minU, maxU, minV, maxV } of areas) {
    if (v >= minV && v <= maxV) {
      if (maxU > u + TOUCH) reach.maxU = Math.min(reach.maxU, Math.max(minU, u));
      if (minU < u - TOUCH) reach.minU = Math.max(reach.minU, Math.min(maxU, u));
    }
    if (u >= minU && u <= maxU) {
      if (maxV > v + TOUCH) reach.maxV = Math.min(reach.maxV, Math.max(minV, v));
      if (minV < v - TOUCH) reach.minV = Math.max(reach.minV, Math.min(maxV, v));
    }
  }
  return reach;
}

function isEnclosed({ minU, maxU, minV, maxV }: UvBounds): boolean {
  return minU === maxU && minV === maxV;
}

interface Detour {
  bends: UvPoint[];
  /** The box whose outline gave the bends */
  past: SceneBox;
}

interface DetourSearch {
  /** The boxes to go round */
  obstacles: readonly SceneBox[];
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
function findDetour(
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
    best = { bends, past };
    bestLength = length;
  };

  const at = (u: number, v: number): UvPoint => ({ u, v });

  // Between the ends a detour costs nothing; beyond them it is walked twice.
  const direct = routeLength([start, end]);
  const between = boundsOf(start, end);
  for (const obstacle of obstacles) {
    for (const via of bypassPoints(obstacle)) {
      const { u, v } = via;
      const beyondU = Math.max(between.minU - u, u - between.maxU, 0);
      const beyondV = Math.max(between.minV - v, v - between.maxV, 0);
      if (direct + 2 * Math.min(beyondU, beyondV) >= bestLength) continue;
      const startRises = v >= fromStart.minV && v <= fromStart.maxV;
      const startCrosses = u >= fromStart.minU && u <= fromStart.maxU;
      const endRises = v >= fromEnd.minV && v <= fromEnd.maxV;
      const endCrosses = u >= fromEnd.minU && u <= fromEnd.maxU;
      if (startRises && endCrosses) tryBends(obstacle, [at(start.u, v), via, at(u, end.v)]);
      if (startRises && endRises) tryBends(obstacle, [at(start.u, v), at(end.u, v)]);
      if (startCrosses && endCrosses) tryBends(obstacle, [at(u, start.v), at(u, end.v)]);
      if (startCrosses && endRises) tryBends(obstacle, [at(u, start.v), via, at(end.u, v)]);
    }
  }
  return best;
}

/** Room between a detour and the clearance of the box that it goes round */
const BYPASS_MARGIN = 0.75;

const bypassPointsOf = new WeakMap<SceneBox, UvPoint[]>();

/** Where a detour may bend: the corners and then the edge middles of the outline round a box. */
function bypassPoints(box: SceneBox): UvPoint[] {
  let points = bypassPointsOf.get(box);
  if (!points) {
    const { min, max } = growSceneBox(box, obstacleClearance + BYPASS_MARGIN);
    const { x, z } = box.center;
    points = [
      { u: min.x, v: min.z },
      { u: max.x, v: min.z },
      { u: min.x, v: max.z },
      { u: max.x, v: max.z },
      { u: min.x, v: z },
      { u: max.x, v: z },
      { u: x, v: min.z },
      { u: x, v: max.z },
    ];
    bypassPointsOf.set(box, points);
  }
  return points;
}

function routeLength(points: readonly UvPoint[]): number {
  let length = 0;
  points.forEach((to, i) => {
    const from = points[i - 1] ?? to;
    length += Math.abs(to.u - from.u) + Math.abs(to.v - from.v);
  });
  return length;
}
