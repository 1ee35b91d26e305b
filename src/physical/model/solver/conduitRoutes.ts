import type { Id, SceneConnection, UvPoint, Vec3 } from "../../../foundations/model/scene";
import { addVec3, isSamePlace, origin, scaleVec3, simplifyPath } from "./boxGeometry";
import {
  boundsOf,
  couldShorten,
  type Detour,
  detourDistance,
  findDetour,
  isClearPath,
  routeLength,
  touchDistance,
} from "./conduitDetours";
import type { ChangedObstacle, ConduitObstacles, Obstacle } from "./conduitObstacles";

export interface RouteOptions {
  /** Its last path is kept until something near it changes. */
  connection: SceneConnection;
  obstacles: ConduitObstacles;
  /** Direction out of the face at each end; without one the route may leave anywhere. */
  fromDir: Vec3;
  toDir?: Vec3;
  /** How much further than usual it keeps from the second face, to run beside other conduits */
  lane?: number;
  /** How much further than usual it passes boxes, and keeps from that face, for the same reason */
  aside?: number;
  /** Depth at which the route crosses the wall */
  runDepth?: number;
}

/** Straight run out of a face before the first bend */
const END_STUB = 2;

/**
 * A route of runs along the axes: out of the first face, to the run depth, round the obstacles
 * there, and back into the second face.
 */
export function routeConnection(a: Vec3, b: Vec3, options: RouteOptions): Vec3[] {
  const { connection, obstacles, fromDir, toDir = origin, lane = 0, aside = 0 } = options;
  const start = addVec3(a, scaleVec3(fromDir, END_STUB));
  const end = addVec3(b, scaleVec3(toDir, END_STUB + lane + aside));
  const { route, path } = keptPath(connection, obstacles, {
    aside,
    a,
    start,
    end,
    b,
    depth: options.runDepth ?? Math.min(a.y, b.y),
    first: firstLeg(fromDir),
    from: leavesAlongWall(fromDir) ? undefined : connection.from.component,
    to: leavesAlongWall(toDir) ? undefined : connection.to?.component,
  });
  // Without room beside the others it runs with them rather than through boxes.
  const isLost = aside > 0 && route.isBlocked;
  return isLost ? routeConnection(a, b, { ...options, aside: 0 }) : path;
}

/** Then even its own component is in the way of the rest of the route. */
function leavesAlongWall({ x, z }: Vec3): boolean {
  return x !== 0 || z !== 0;
}

/** Which way an L-shaped route goes first */
type FirstLeg = "vertical" | "horizontal";

function firstLeg(direction: Vec3): FirstLeg {
  return Math.abs(direction.z) >= Math.abs(direction.x) ? "vertical" : "horizontal";
}

interface RouteTask {
  /** On the face of the first component, and out of it */
  a: Vec3;
  start: Vec3;
  /** Before the face of the second component, and on it */
  end: Vec3;
  b: Vec3;
  depth: number;
  first: FirstLeg;
  /** Those of its own components that it may cross */
  from: Id | undefined;
  to: Id | undefined;
  aside: number;
}

interface FoundRoute {
  points: UvPoint[];
  length: number;
  /** Null for a plain L, and where boxes are in every way. */
  detour: Detour | null;
  isBlocked: boolean;
}

/** The shortest route at one depth that keeps clear of all boxes, else the plain L. */
function routeAround(task: RouteTask, obstacles: ConduitObstacles): FoundRoute {
  const [start, end] = flatEnds(task);
  const isObstacle = isObstacleFor(task);
  const areas = obstacles.areasAt(task.depth).filter(isObstacle);
  const upThenAcross = { u: start.u, v: end.v };
  const acrossThenUp = { u: end.u, v: start.v };
  const [wanted, other] =
    task.first === "vertical" ? [upThenAcross, acrossThenUp] : [acrossThenUp, upThenAcross];
  const corner = [wanted, other].find((bend) => isClearPath([start, bend, end], areas));
  const detour = corner
    ? null
    : findDetour(start, end, {
        obstacles: obstacles.all.filter(isObstacle),
        areas,
        aside: task.aside,
      });
  const points = [start, ...(detour?.bends ?? [corner ?? wanted]), end];
  return { points, length: routeLength(points), detour, isBlocked: !corner && !detour };
}

function flatEnds({ start, end }: RouteTask): [start: UvPoint, end: UvPoint] {
  return [
    { u: start.x, v: start.z },
    { u: end.x, v: end.z },
  ];
}

function isObstacleFor({ from, to }: RouteTask): (obstacle: { id: Id }) => boolean {
  return ({ id }) => id !== from && id !== to;
}

function pathAlong({ a, start, end, b, depth }: RouteTask, { points }: FoundRoute): Vec3[] {
  const middle = points.map(({ u, v }) => ({ x: u, y: depth, z: v }));
  const path = simplifyPath([a, start, ...middle, end, b]);
  return path.length < 2 ? [a, b] : path;
}

// ── Paths that stay ──────────────────────────────────────────────────────────
// Each connection keeps its last path for as long as a search would find the same one. A step of a
// drag moves a box or two, and most conduits are nowhere near.

interface KeptPath {
  task: RouteTask;
  route: FoundRoute;
  path: Vec3[];
  /** Those among which the route was last found right */
  obstacles: readonly Obstacle[];
}

/** For each way in which it looked for room beside others */
const keptPaths = new WeakMap<SceneConnection, Map<number, KeptPath>>();

function keptPath(
  connection: SceneConnection,
  obstacles: ConduitObstacles,
  task: RouteTask,
): KeptPath {
  const ofConnection = keptPaths.get(connection) ?? new Map<number, KeptPath>();
  keptPaths.set(connection, ofConnection);
  const kept = ofConnection.get(task.aside);
  if (kept && isSameTask(kept.task, task) && staysAsItIs(kept, obstacles)) {
    kept.obstacles = obstacles.all;
    return kept;
  }
  const route = routeAround(task, obstacles);
  const found = { task, route, path: pathAlong(task, route), obstacles: obstacles.all };
  ofConnection.set(task.aside, found);
  return found;
}

function isSameTask(a: RouteTask, b: RouteTask): boolean {
  return (
    isSamePlace(a.a, b.a) &&
    isSamePlace(a.start, b.start) &&
    isSamePlace(a.end, b.end) &&
    isSamePlace(a.b, b.b) &&
    a.depth === b.depth &&
    a.first === b.first &&
    a.from === b.from &&
    a.to === b.to
  );
}

/** Whether a search would find the same route again, although some boxes have changed. */
function staysAsItIs(kept: KeptPath, obstacles: ConduitObstacles): boolean {
  const { task, route } = kept;
  const changed = obstacles.changesSince(kept.obstacles)?.filter(isObstacleFor(task));
  if (!changed) return false;
  if (changed.length === 0) return true;
  if (route.isBlocked || !changed.every(isAsideOf(task, route))) return false;
  const { detour } = route;
  if (!detour) return true;
  if (changed.some(({ before }) => before === detour.past)) return false;

  // A detour may bend level with any box, however far that is.
  const [start, end] = flatEnds(task);
  const { length } = route;
  const { aside } = task;
  const rivals = changed.filter(({ box }) => couldShorten({ start, end, length, aside }, box));
  if (rivals.length === 0) return true;
  const rival = findDetour(start, end, {
    obstacles: rivals,
    areas: obstacles.areasAt(task.depth).filter(isObstacleFor(task)),
    longest: length + touchDistance,
    aside,
  });
  if (!rival || rival.length > length) return true;
  // Of equally short detours a search takes the first.
  const first = obstacles.all.find(({ box }) => box === rival.past || box === detour.past);
  return rival.length === length && first?.box === detour.past;
}

/** Tells changes that no route of this length can reach. */
function isAsideOf(task: RouteTask, { length }: FoundRoute): (changed: ChangedObstacle) => boolean {
  const [start, end] = flatEnds(task);
  const between = boundsOf(start, end);
  const direct = routeLength([start, end]);
  const reach = detourDistance + task.aside;
  const isAside = ({ min, max }: ChangedObstacle["box"]) => {
    const awayU = Math.max(between.minU - max.x, min.x - between.maxU) - reach;
    const awayV = Math.max(between.minV - max.z, min.z - between.maxV) - reach;
    return direct + 2 * (Math.max(awayU, 0) + Math.max(awayV, 0)) > length + touchDistance;
  };
  return ({ before, box }) => isAside(before) && isAside(box);
}
