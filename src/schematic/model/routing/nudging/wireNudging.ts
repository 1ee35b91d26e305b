import type { Id, Point } from "../../../../foundations/model/scene";
import { type Area, TOLERANCE } from "../areas";
import {
  type ChangedField,
  changesIn,
  type ObstacleField,
  type PageFields,
  pageFields,
} from "../freeChannels";
import { differences, keepPerItem, type PageMemory } from "../pageMemory";
import type { Surroundings } from "../wireRouter";
import { type PageRoom, partWires, type RoutedPage } from "../wiresApart";
import type { PlacedRun } from "./laneOrder";
import {
  type Axis,
  type Coordinates,
  coordinatesOf,
  type MovableRun,
  type PlaceInList,
  pointsOf,
  type RouteRun,
  runsAcross,
} from "./routeRuns";
import { type RunSurroundings, withRoom } from "./runRooms";
import { changedGaps, type SharedGap } from "./sharedGaps";
import { compareAcross, type ListChange, sortedAnew } from "./sortedLists";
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
  /** A hand-made route: the others keep clear of it. */
  fixed: readonly Point[] | null;
  /** How long the first and the last run stay where there is room. */
  reach: number;
}

export interface PageSurroundings extends Surroundings, PageRoom {
  /** Stubs of flags: they take room as hand-made routes do. */
  flagLines: readonly LaidWire[];
  /** They take no room, as their ends lie anywhere: only a wire that would run on one makes way. */
  portables: readonly LaidWire[];
  memory: PageMemory;
}

export interface LaidWire {
  wire: NudgedWire;
  points: readonly Point[];
}

export function nudgeWires(routed: readonly LaidWire[], page: PageSurroundings): RoutedPage {
  const { obstacles, nearObstacles, flagLines, portables, snap, memory } = page;
  const laid = [...routed, ...flagLines];
  const wires = laid.map(({ wire }) => wire);
  const fields = pageFields(obstacles);
  const nearFields = pageFields(nearObstacles);
  let routes = memory.part(startOf)(laid.map(({ points }) => points));
  for (const pass of memory.part(snap ? snappedPasses : freePasses)) {
    routes = nudgeRuns(wires, routes, { pass, fields, nearFields });
  }
  const { paths, crowded } = partWires(
    [...wires, ...portables.map(({ wire }) => wire)],
    [...memory.part(endOf)(routes), ...portables.map(({ points }) => points)],
    page,
  );
  return { paths: paths.slice(0, routed.length), crowded };
}

const startOf = () => keepPerItem(coordinatesOf);
const endOf = () => keepPerItem(pointsOf);

// ── Passes ───────────────────────────────────────────────────────────────────

/**
 * All runs of one direction move at once. Each pass remembers what it did last, and redoes only the
 * gaps in which something has changed since: a drag changes a few wires out of hundreds.
 */
interface Pass {
  axis: Axis;
  snap: boolean;
  fields: PageFields;
  nearFields: PageFields;
  routesOf: (given: readonly GivenRoute[]) => readonly RouteInPass[];
  /** Those given, but for some that had to stay in place. */
  routes: readonly RouteInPass[];
  /** By their place across. */
  fixed: readonly RouteRun[];
  gaps: readonly SharedGap[];
}

/** Two rounds: runs that have moved make room for others. */
const newPasses = (snap: boolean): readonly Pass[] =>
  ([0, 1, 0, 1] as const).map((axis) => ({
    axis,
    snap,
    fields: pageFields([]),
    nearFields: pageFields([]),
    routesOf: keepPerItem(
      (given: GivenRoute) => newRouteInPass(given, axis),
      ({ wire }) => wire,
      (a, b) => a.route === b.route,
    ),
    routes: [],
    fixed: [],
    gaps: [],
  }));

const snappedPasses = () => newPasses(true);
const freePasses = () => newPasses(false);

interface GivenRoute {
  wire: NudgedWire;
  route: Coordinates;
}

interface RouteInPass extends GivenRoute {
  inList: PlaceInList;
  free: readonly RouteRun[];
  /** Those at the jacks, and all of a route that has to stay in place. */
  fixed: readonly RouteRun[];
  /** The route with its runs on their lanes: the same list until one of them changes. */
  moved: Coordinates;
  /** The moved route as it was last found in order: it stays so until an obstacle moves there. */
  clear: ClearRoute | null;
}

function newRouteInPass({ wire, route }: GivenRoute, axis: Axis): RouteInPass {
  const inList = { place: 0 };
  const runs = runsAcross({ wire, route, inList }, axis);
  const free = wire.fixed ? [] : runs.filter(({ isAtJack }) => !isAtJack);
  const fixed = wire.fixed ? runs : runs.filter(({ isAtJack }) => isAtJack);
  return { wire, route, inList, free, fixed, moved: route, clear: null };
}

/** A wire that would lose its shape stays where it was, and the others are set apart anew. */
function nudgeRuns(
  wires: readonly NudgedWire[],
  latest: readonly Coordinates[],
  { pass, fields, nearFields }: { pass: Pass; fields: PageFields; nearFields: PageFields },
): readonly Coordinates[] {
  const given = pass.routesOf(wires.map((wire, i) => ({ wire, route: latest[i] as Coordinates })));
  given.forEach(({ inList }, place) => {
    inList.place = place;
  });
  // Runs find their room on the page as the pass has it turned, and shapes on the page as it is.
  const across = pass.axis === 0 ? "upright" : "level";
  let changes = changesIn(fields[across], pass.fields[across]);
  let pageChanges = changesIn(nearFields.upright, pass.nearFields.upright);
  Object.assign(pass, { fields, nearFields });
  let routes = given;
  while (true) {
    spreadRuns(routes, pass, { ...changes, nearField: nearFields[across] });
    const misshapen = new Set(
      routes.filter((route) => route.free.length > 0 && !keepsShape(route, pageChanges)),
    );
    if (misshapen.size === 0) return routes.map(({ moved }) => moved);
    routes = routes.map((route) => (misshapen.has(route) ? inPlace(route) : route));
    // The obstacles have been looked at; what follows comes from the wires that stay.
    changes = { ...changes, moves: [] };
    pageChanges = { ...pageChanges, moves: [] };
  }
}

function inPlace({ wire, route, inList, free, fixed }: RouteInPass): RouteInPass {
  return { wire, route, inList, free: [], fixed: [...free, ...fixed], moved: route, clear: null };
}

/**
 * Moves the runs of all routes onto their lanes. One change leads to the next: from routes and
 * obstacles to the fixed runs, to the room of all others, to the gaps that they share, to the lanes.
 */
function spreadRuns(
  routes: readonly RouteInPass[],
  pass: Pass,
  { field, nearField, moves }: ChangedField & { nearField: ObstacleField },
): void {
  const { snap } = pass;
  const { gone, come } = differences(pass.routes, routes);
  const noLongerFixed = gone.flatMap((route) => route.fixed);
  const newlyFixed = come.flatMap((route) => route.fixed);
  const fixed = sortedAnew(
    pass.fixed,
    { gone: new Set(noLongerFixed), come: newlyFixed },
    compareAcross,
  );
  const changes = [...moves, ...noLongerFixed.map(areaOfRun), ...newlyFixed.map(areaOfRun)];
  const runs = changedRuns(routes, gone, { field, nearField, fixed, changes, snap });

  const { kept, renewed } = changedGaps(pass.gaps, runs, snap);
  Object.assign(pass, { routes, fixed, gaps: [...kept, ...renewed] });
  // All others stand on their lanes already.
  moveRoutes(
    pass,
    renewed.flatMap((gap) => gap.lanes),
  );
}

function areaOfRun({ x, top, bottom }: RouteRun): Area {
  return { x0: x - TOLERANCE, y0: top.y, x1: x + TOLERANCE, y1: bottom.y };
}

/** The movable runs that are new, or have other room than before. */
function changedRuns(
  routes: readonly RouteInPass[],
  goneRoutes: readonly RouteInPass[],
  surroundings: RunSurroundings,
): ListChange<MovableRun> {
  const gone = new Set<MovableRun>();
  for (const run of goneRoutes.flatMap(({ free }) => free)) {
    // A route that stays in place for once may move again in the next drawing.
    if (run.latest) gone.add(run.latest);
    run.latest = null;
  }
  const come: MovableRun[] = [];
  for (const { free } of routes) {
    for (const run of free) {
      const before = run.latest;
      const current = withRoom(run, surroundings);
      if (current === before) continue;
      if (before) gone.add(before);
      come.push(current);
    }
  }
  return { gone, come };
}

function moveRoutes({ routes, axis }: Pass, placed: readonly PlacedRun<MovableRun>[]): void {
  const moved = new Map<RouteInPass, number[]>();
  for (const { run, x } of placed) {
    const route = routes[run.inList.place] as RouteInPass;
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
