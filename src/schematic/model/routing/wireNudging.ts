import type { Id, Point } from "../../../foundations/model/scene";
import { TOLERANCE } from "./areas";
import { stepRoundCrossedWires } from "./crossedPairs";
import { laneWidth } from "./crowdedGaps";
import { type ObstacleField, pageFields } from "./freeChannels";
import { leaveSharedLanes, type PlacedRun } from "./freeLanes";
import { keepByPlace } from "./keptByPlace";
import { lanesFor, runsOverlap } from "./laneOrder";
import {
  type Axis,
  type Coordinates,
  coordinatesOf,
  type MovableRun,
  pointsOf,
  type RouteRun,
  runsAcross,
} from "./routeRuns";
import { withRoom } from "./runRooms";
import { sortedByPosition } from "./sortedByPosition";
import type { Surroundings } from "./wireRouter";
import { type ClearRoute, keepsShape } from "./wireShapes";

/**
 * Sets wires apart that share a gap. The search leads them along the same borders; here their runs
 * move onto lanes of their own, in the middle of the gap and in an order in which they cross least.
 *
 *   ───┐           ─────┐
 *   ───┤           ───┐ │
 *      ├───    →      │ └───
 *      └───           └─────
 *
 * Upright runs move first, then level ones, as upright runs of the page turned over its diagonal.
 */

export interface NudgedWire {
  key: Id;
  points: readonly Point[];
  /** False for a hand-made route: the others keep clear of it. */
  movable: boolean;
  /** How long the first and the last run stay where there is room. */
  fromStub: number;
  toStub: number;
}

export function nudgeWires(
  given: readonly NudgedWire[],
  { obstacles, snap }: Surroundings,
): (readonly Point[])[] {
  const wires = wiresOf(given);
  const fields = pageFields(obstacles);
  let routes = startOf(given.map(({ points }) => points));
  for (const pass of passes) {
    const field = pass.axis === 0 ? fields.upright : fields.level;
    routes = nudgeRuns(wires, routes, { pass, field, page: fields.upright, snap });
  }
  return stepRoundCrossedWires(endOf(routes), {
    field: fields.upright,
    isMovable: (i) => wires[i]?.movable ?? false,
  });
}

const wiresOf = keepByPlace((wire: NudgedWire) => wire, isSameWire);
const startOf = keepByPlace(coordinatesOf);
const endOf = keepByPlace(pointsOf);

function isSameWire(a: NudgedWire, b: NudgedWire): boolean {
  return (
    a.key === b.key && a.movable === b.movable && a.fromStub === b.fromStub && a.toStub === b.toStub
  );
}

// ── Passes ───────────────────────────────────────────────────────────────────

/**
 * All runs of one direction move at once. Each pass remembers what it did in the drawing before:
 * where the same runs have the same room, they get the same lanes.
 */
interface Pass {
  axis: Axis;
  snap: boolean;
  routes: readonly RouteInPass[];
  /** By their place across. */
  fixed: readonly RouteRun[];
  /** By their first run. */
  groups: ReadonlyMap<MovableRun, PlacedGroup>;
}

/** Two rounds: runs that have moved make room for others. */
const passes: readonly Pass[] = ([0, 1, 0, 1] as const).map((axis) => ({
  axis,
  snap: true,
  routes: [],
  fixed: [],
  groups: new Map(),
}));

interface RouteInPass {
  wire: NudgedWire;
  route: Coordinates;
  free: readonly RouteRun[];
  /** Those at the jacks, and all of a hand-made route. */
  fixed: readonly RouteRun[];
  /** The route with its runs on their lanes: the same list until one of them changes. */
  moved: Coordinates;
  /** What the moved route was last found to be clear of. */
  clear: ClearRoute | null;
}

function newRouteInPass(
  wire: NudgedWire,
  route: Coordinates,
  { place, axis }: { place: number; axis: Axis },
): RouteInPass {
  const runs = runsAcross({ wire, route, place }, axis);
  const free = wire.movable ? runs.filter(({ isAtJack }) => !isAtJack) : [];
  const fixed = wire.movable ? runs.filter(({ isAtJack }) => isAtJack) : runs;
  return { wire, route, free, fixed, moved: route, clear: null };
}

interface PassOnPage {
  pass: Pass;
  /** The obstacles, turned over for level runs. */
  field: ObstacleField;
  /** The obstacles as they are. */
  page: ObstacleField;
  snap: boolean;
}

/** A wire that would lose its shape stays where it was, and the others are set apart anew. */
function nudgeRuns(
  wires: readonly NudgedWire[],
  latest: readonly Coordinates[],
  onPage: PassOnPage,
): readonly Coordinates[] {
  const { pass, page } = onPage;
  pass.routes = wires.map((wire, place) => {
    const route = latest[place] as Coordinates;
    const known = pass.routes[place];
    if (known?.wire === wire && known.route === route) return known;
    return newRouteInPass(wire, route, { place, axis: pass.axis });
  });
  const frozen = new Set<RouteInPass>();
  while (true) {
    spreadRuns(frozen, onPage);
    const misshapen = pass.routes.filter(
      (route) => route.wire.movable && !frozen.has(route) && !keepsShape(route, page),
    );
    if (misshapen.length === 0) return pass.routes.map(({ moved }) => moved);
    for (const route of misshapen) frozen.add(route);
  }
}

/** Moves the runs of all routes onto their lanes. */
function spreadRuns(frozen: ReadonlySet<RouteInPass>, { pass, field, snap }: PassOnPage): void {
  const free: RouteRun[] = [];
  const inPlace: RouteRun[] = [];
  for (const route of pass.routes) {
    const isFrozen = frozen.size > 0 && frozen.has(route);
    for (const run of route.free) (isFrozen ? inPlace : free).push(run);
    for (const run of route.fixed) inPlace.push(run);
  }
  const fixed = sortedByPosition(inPlace, ({ x }) => x);
  const isAsBefore = pass.snap === snap && isSameList(pass.fixed, fixed);
  const movable = free.map((run) => withRoom(run, { field, fixed, snap, isAsBefore }));
  pass.snap = snap;
  pass.fixed = fixed;

  const groups = groupsInGaps(movable).map((group) => placedGroup(group, pass.groups, snap));
  pass.groups = new Map(groups.map((group) => [group.runs[0] as MovableRun, group]));
  const placed = leaveSharedLanes(
    groups.flatMap(({ lanes }) => lanes),
    fixed,
    { laneWidth, snap },
  );
  for (const route of frozen) route.moved = route.route;
  moveRoutes(pass, placed);
}

function moveRoutes({ routes, axis }: Pass, placed: readonly PlacedRun<MovableRun>[]): void {
  const moved = new Map<RouteInPass, number[]>();
  for (const { run, x } of placed) {
    const route = routes[run.route] as RouteInPass;
    const i = 2 * run.index + axis;
    if (route.moved[i] === x) continue;
    const coordinates = moved.get(route) ?? [...route.moved];
    coordinates[i] = x;
    // A run that stays in its place keeps the rounding errors of its ends.
    coordinates[i + 2] = x === run.x ? (route.route[i + 2] as number) : x;
    moved.set(route, coordinates);
  }
  for (const [route, coordinates] of moved) route.moved = coordinates;
}

function isSameList<Item>(a: readonly Item[], b: readonly Item[]): boolean {
  return a.length === b.length && a.every((item, i) => item === b[i]);
}

// ── Groups ───────────────────────────────────────────────────────────────────

interface PlacedGroup {
  runs: readonly MovableRun[];
  snap: boolean;
  lanes: readonly PlacedRun<MovableRun>[];
}

function placedGroup(
  runs: readonly MovableRun[],
  latestGroups: ReadonlyMap<MovableRun, PlacedGroup>,
  snap: boolean,
): PlacedGroup {
  const latest = latestGroups.get(runs[0] as MovableRun);
  if (latest?.snap === snap && isSameList(latest.runs, runs)) return latest;
  return { runs, snap, lanes: lanesFor(runs, snap) };
}

/**
 * Runs that may get in each other's way, directly or by way of others. Groups are chains of places
 * in the list, which begin with the place that names the group.
 */
function groupsInGaps(runs: readonly MovableRun[]): MovableRun[][] {
  const places = runs.map((_, i) => i);
  const groupOf = [...places];
  const lastOf = [...places];
  const next = places.map(() => -1);
  const byLow = sortedByPosition(places, (i) => (runs[i] as MovableRun).room.low);
  byLow.forEach((i, order) => {
    const run = runs[i] as MovableRun;
    const reach = run.room.high + TOLERANCE;
    const group = groupOf[i] as number;
    for (let k = order + 1; k < byLow.length; k++) {
      const j = byLow[k] as number;
      const other = runs[j] as MovableRun;
      if (other.room.low > reach) break;
      const joined = groupOf[j] as number;
      if (joined === group || !runsOverlap(run, other, laneWidth)) continue;
      for (let member = joined; member >= 0; member = next[member] as number) {
        groupOf[member] = group;
      }
      next[lastOf[group] as number] = joined;
      lastOf[group] = lastOf[joined] as number;
    }
  });

  const groups: MovableRun[][] = [];
  runs.forEach((_, first) => {
    if (groupOf[first] !== first) return;
    const group: MovableRun[] = [];
    for (let i = first; i >= 0; i = next[i] as number) group.push(runs[i] as MovableRun);
    groups.push(group);
  });
  return groups;
}
