import type { SceneConnection, UvPoint, Vec3 } from "../../../foundations/model/scene";
import { addVec3, origin, type SceneBox, scaleVec3, simplifyPath } from "./boxGeometry";
import {
  blockedAreas,
  boundsOf,
  type Detour,
  detourDistance,
  findDetour,
  isClearPath,
  routeLength,
  touchDistance,
} from "./conduitDetours";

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
  const upThenAcross = { u: start.u, v: end.v };
  const acrossThenUp = { u: end.u, v: start.v };
  const [wanted, other] =
    first === "vertical" ? [upThenAcross, acrossThenUp] : [acrossThenUp, upThenAcross];
  const corner = [wanted, other].find((bend) => isClearPath([start, bend, end], areas));
  const detour = corner ? null : findDetour(start, end, { obstacles, areas });
  const path = [start, ...(detour?.bends ?? [corner ?? wanted]), end];
  return {
    points: path.map(({ u, v }) => ({ x: u, y: depth, z: v })),
    length: routeLength(path),
    detour,
    isBlocked: !corner && !detour,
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
  return !findDetour(start, end, {
    obstacles: changed,
    areas,
    longest: route.length + touchDistance,
  });
}

/** Tells boxes that no route of this length can reach. */
function asideOf({ start, end }: RouteTask, length: number): (box: SceneBox) => boolean {
  const between = boundsOf(start, end);
  const direct = routeLength([start, end]);
  return ({ min, max }) => {
    const awayU = Math.max(between.minU - max.x, min.x - between.maxU) - detourDistance;
    const awayV = Math.max(between.minV - max.z, min.z - between.maxV) - detourDistance;
    return direct + 2 * (Math.max(awayU, 0) + Math.max(awayV, 0)) > length + touchDistance;
  };
}

function isSameBox({ min: a, max: b }: SceneBox, { min: c, max: d }: SceneBox): boolean {
  return a.x === c.x && a.y === c.y && a.z === c.z && b.x === d.x && b.y === d.y && b.z === d.z;
}
