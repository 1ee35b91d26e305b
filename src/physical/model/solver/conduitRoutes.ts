import { growBounds, unionBounds } from "../../../foundations/model/geometry/planeGeometry";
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
import {
  type BlockedArea,
  type ChangedObstacle,
  type ConduitObstacles,
  type Obstacle,
  obstacleClearance,
} from "./conduitObstacles";
import type { ConduitTrack } from "./conduitTracks";

interface RouteOptions {
  /** Its last path is kept until something near it changes. */
  connection: SceneConnection;
  obstacles: ConduitObstacles;
  /** Direction out of the face at each end; without one the route may leave anywhere. */
  fromDir: Vec3;
  toDir?: Vec3;
  /** Depth at which the route crosses the wall */
  runDepth?: number;
  /** What stands over and under its own components is not in its way. */
  isPlan?: boolean;
}

/** Straight run out of a face before the first bend */
const END_STUB = 2;

/** The way of a conduit, before it makes room for others */
export interface ConduitRoute {
  connection: SceneConnection;
  task: RouteTask;
  track: ConduitTrack;
}

/**
 * A route of runs along the axes: out of the first face, to the run depth, round the obstacles
 * there, and back into the second face.
 */
export function findRoute(a: Vec3, b: Vec3, options: RouteOptions): ConduitRoute {
  const { connection, obstacles, fromDir, toDir = origin } = options;
  const start = addVec3(a, scaleVec3(fromDir, END_STUB));
  const end = addVec3(b, scaleVec3(toDir, END_STUB));
  const joined = [connection.from, connection.to].flatMap((end) => end?.component ?? []);
  const task: RouteTask = {
    a,
    start,
    end,
    b,
    joined,
    depth: options.runDepth ?? Math.min(a.y, b.y),
    first: firstLeg(fromDir),
    from: leavesAlongWall(fromDir) ? undefined : connection.from.component,
    to: leavesAlongWall(toDir) ? undefined : connection.to?.component,
    passed: options.isPlan ? idsCovering(joined, [start, end], obstacles) : [],
  };
  const { points } = keptRoute(connection, obstacles, task);
  let known: readonly BlockedArea[] | undefined;
  const areas = () => {
    known ??= areasFor(task, obstacles);
    return known;
  };
  const flat = ({ x, z }: Vec3) => ({ u: x, v: z });
  const track = { from: flat(a), to: flat(b), points, areas, isFixed: !connection.to };
  return { connection, task, track };
}

const keptPaths = new WeakMap<readonly UvPoint[], { task: RouteTask; path: Vec3[] }>();

/** The whole path of a conduit whose run got these points */
export function routePath({ task }: ConduitRoute, points: readonly UvPoint[]): Vec3[] {
  const kept = keptPaths.get(points);
  if (kept && isSameTask(kept.task, task)) return kept.path;
  const { a, start, end, b, depth } = task;
  const middle = points.map(({ u, v }) => ({ x: u, y: depth, z: v }));
  const simple = simplifyPath([a, start, ...middle, end, b]);
  const path = simple.length < 2 ? [a, b] : simple;
  keptPaths.set(points, { task, path });
  return path;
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
  /** All of its own components */
  joined: readonly Id[];
  /** Others that it may cross */
  passed: readonly Id[];
}

/**
 * On a plan a box in the wall lies under its display, and next to those above it. No conduit could
 * leave it if they were in the way.
 */
function idsCovering(
  joined: readonly Id[],
  exits: readonly Vec3[],
  { all, areaOf }: ConduitObstacles,
): Id[] {
  const places = joined.flatMap((id, i) => {
    const own = areaOf(id);
    const { x: u, z: v } = exits[i] ?? origin;
    const exit = growBounds({ minU: u, maxU: u, minV: v, maxV: v }, obstacleClearance);
    return own ? unionBounds(own, exit) : [];
  });
  return all.flatMap(({ id, box: { min, max } }) => {
    const covers = places.some(
      ({ minU, maxU, minV, maxV }) => min.x < maxU && max.x > minU && min.z < maxV && max.z > minV,
    );
    return covers && !joined.includes(id) ? id : [];
  });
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
  const areas = areasFor(task, obstacles);
  const upThenAcross = { u: start.u, v: end.v };
  const acrossThenUp = { u: end.u, v: start.v };
  const [wanted, other] =
    task.first === "vertical" ? [upThenAcross, acrossThenUp] : [acrossThenUp, upThenAcross];
  const corner = [wanted, other].find((bend) => isClearPath([start, bend, end], areas));
  const detour = corner
    ? null
    : findDetour(start, end, { obstacles: obstacles.all.filter(isObstacleFor(task)), areas });
  const points = [start, ...(detour?.bends ?? [corner ?? wanted]), end];
  return { points, length: routeLength(points), detour, isBlocked: !corner && !detour };
}

function flatEnds({ start, end }: RouteTask): [start: UvPoint, end: UvPoint] {
  return [
    { u: start.x, v: start.z },
    { u: end.x, v: end.z },
  ];
}

/** A line over its own component reads as ending there, even where it passes far below it. */
function areasFor(task: RouteTask, obstacles: ConduitObstacles): BlockedArea[] {
  const isObstacle = isObstacleFor(task);
  const areas = obstacles.areasAt(task.depth).filter(isObstacle);
  for (const id of task.joined) {
    const own = isObstacle({ id }) && obstacles.areaOf(id);
    if (own && !areas.includes(own)) areas.push(own);
  }
  return areas;
}

function isObstacleFor({ from, to, passed }: RouteTask): (obstacle: { id: Id }) => boolean {
  return ({ id }) => id !== from && id !== to && !passed.includes(id);
}

// ── Routes that stay ─────────────────────────────────────────────────────────
// Each connection keeps its last route for as long as a search would find the same one. A step of a
// drag moves a box or two, and most conduits are nowhere near.

interface KeptRoute {
  task: RouteTask;
  route: FoundRoute;
  /** Those among which the route was last found right */
  obstacles: readonly Obstacle[];
}

const keptRoutes = new WeakMap<SceneConnection, KeptRoute>();

function keptRoute(
  connection: SceneConnection,
  obstacles: ConduitObstacles,
  task: RouteTask,
): FoundRoute {
  const kept = keptRoutes.get(connection);
  const stays = kept && isSameTask(kept.task, task) && staysAsItIs(kept, obstacles);
  const route = stays ? kept.route : routeAround(task, obstacles);
  keptRoutes.set(connection, { task, route, obstacles: obstacles.all });
  return route;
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
    a.to === b.to &&
    a.passed.length === b.passed.length &&
    a.passed.every((id, i) => id === b.passed[i])
  );
}

/** Whether a search would find the same route again, although some boxes have changed. */
function staysAsItIs(kept: KeptRoute, obstacles: ConduitObstacles): boolean {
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
  const rivals = changed.filter(({ box }) => couldShorten({ start, end, length }, box));
  if (rivals.length === 0) return true;
  const rival = findDetour(start, end, {
    obstacles: rivals,
    areas: areasFor(task, obstacles),
    longest: length + touchDistance,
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
  const isAside = ({ min, max }: ChangedObstacle["box"]) => {
    const awayU = Math.max(between.minU - max.x, min.x - between.maxU) - detourDistance;
    const awayV = Math.max(between.minV - max.z, min.z - between.maxV) - detourDistance;
    return direct + 2 * (Math.max(awayU, 0) + Math.max(awayV, 0)) > length + touchDistance;
  };
  return ({ before, box }) => isAside(before) && isAside(box);
}
