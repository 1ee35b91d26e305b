import type { Id, Point } from "../../../foundations/model/scene";
import { snapValue } from "../geometry/jackPositions";
import { type Area, areaBetween, holds, TOLERANCE } from "./areas";
import { stepRoundCrossedWires } from "./crossedPairs";
import { laneWidth } from "./crowdedGaps";
import {
  type Channel,
  entersObstacle,
  freeChannel,
  type ObstacleField,
  pageFields,
} from "./freeChannels";
import { leaveSharedLanes } from "./freeLanes";
import { type LaneRun, lanesFor, type RunEnd, runsOverlap, type UprightRun } from "./laneOrder";
import { wireStub } from "./routeObstacles";
import { type Surroundings, simplifyPolyline } from "./wireRouter";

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

const ROUNDS = 2;
/** Kept from a run that can't move. */
const FIXED_DISTANCE = 2 * laneWidth;

/** The x and y of all points of a route, in turn: lists of numbers are quick to read and copy. */
type Coordinates = readonly number[];

interface Pass {
  /** What moves: the x of upright runs (0), or the y of level ones (1). */
  axis: 0 | 1;
  /** The obstacles, turned over for level runs. */
  field: ObstacleField;
  snap: boolean;
}

export function nudgeWires(
  wires: readonly NudgedWire[],
  { obstacles, snap }: Surroundings,
): (readonly Point[])[] {
  const fields = pageFields(obstacles);
  const keepsShape = shapeCheck(fields.upright);
  let routes: Coordinates[] = wires.map(({ points }) => coordinatesOf(points));
  for (let round = 0; round < ROUNDS; round++) {
    routes = nudgeRuns(wires, routes, { axis: 0, field: fields.upright, snap, keepsShape });
    routes = nudgeRuns(wires, routes, { axis: 1, field: fields.level, snap, keepsShape });
  }
  return stepRoundCrossedWires(routes.map(pointsOf), {
    field: fields.upright,
    isMovable: (i) => wires[i]?.movable ?? false,
  });
}

const knownCoordinates = new WeakMap<readonly Point[], Coordinates>();

function coordinatesOf(points: readonly Point[]): Coordinates {
  let coordinates = knownCoordinates.get(points);
  if (!coordinates) {
    coordinates = simplifyPolyline(points).flatMap(({ x, y }) => [x, y]);
    knownCoordinates.set(points, coordinates);
  }
  return coordinates;
}

function pointsOf(route: Coordinates): Point[] {
  const points: Point[] = [];
  for (let i = 0; i < route.length; i += 2) {
    points.push({ x: route[i] as number, y: route[i + 1] as number });
  }
  return points;
}

/** A wire that would lose its shape stays where it was, and the others are set apart anew. */
function nudgeRuns(
  wires: readonly NudgedWire[],
  routes: readonly Coordinates[],
  { keepsShape, ...pass }: Pass & { keepsShape: ShapeCheck },
): Coordinates[] {
  const frozen = new Set<NudgedWire>();
  while (true) {
    const spread = spreadRuns(wires, routes, { ...pass, frozen });
    const misshapen = wires.filter((wire, i) => {
      if (!wire.movable || frozen.has(wire)) return false;
      return !keepsShape(wire, routes[i] as Coordinates, spread[i] as Coordinates);
    });
    if (misshapen.length === 0) return spread;
    for (const wire of misshapen) frozen.add(wire);
  }
}

// ── Shape ────────────────────────────────────────────────────────────────────

type ShapeCheck = (wire: NudgedWire, before: Coordinates, after: Coordinates) => boolean;

/** No run may turn round or vanish, and none may enter an obstacle on its way. */
function shapeCheck(field: ObstacleField): ShapeCheck {
  // Most routes stay as they are from pass to pass.
  const clear = new Set<Coordinates>();
  return (wire, before, after) => {
    if (after !== before && !hasSameTurns(before, after)) return false;
    if (clear.has(after)) return true;
    if (!isClear(wire, after, field)) return false;
    clear.add(after);
    return true;
  };
}

function hasSameTurns(before: Coordinates, after: Coordinates): boolean {
  for (let i = 2; i < after.length; i++) {
    const step = (after[i] as number) - (after[i - 2] as number);
    const oldStep = (before[i] as number) - (before[i - 2] as number);
    if (signOf(step) !== signOf(oldStep)) return false;
  }
  return true;
}

function signOf(value: number): number {
  return Math.abs(value) <= TOLERANCE ? 0 : Math.sign(value);
}

/** Stubs don't count, nor do devices so close that they cover the end of one. */
function isClear(
  { fromStub, toStub }: NudgedWire,
  route: Coordinates,
  field: ObstacleField,
): boolean {
  const way = pointsOf(route);
  const [from, afterFrom] = way;
  const [beforeTo, to] = way.slice(-2);
  if (!from || !afterFrom || !beforeTo || !to) return true;
  const start = stubEnd(from, afterFrom, fromStub);
  const end = stubEnd(to, beforeTo, toStub);
  way[0] = start;
  way[way.length - 1] = end;
  const isLeft = (box: Area) => holds(box, start) || holds(box, end);
  return way.every((point, i) => {
    const run = areaBetween(way[i - 1] ?? point, point);
    const hasLength = run.x1 - run.x0 + run.y1 - run.y0 > TOLERANCE;
    return !hasLength || !entersObstacle(field, run, isLeft);
  });
}

/** So far along the run from its jack, or at its other end. */
function stubEnd(jack: Point, turn: Point, length: number): Point {
  const run = Math.abs(turn.x - jack.x) + Math.abs(turn.y - jack.y);
  if (run <= length) return turn;
  const share = length / run;
  return { x: jack.x + (turn.x - jack.x) * share, y: jack.y + (turn.y - jack.y) * share };
}

// ── Runs ─────────────────────────────────────────────────────────────────────

interface RouteRun extends UprightRun {
  /** Place of its route in the list. */
  route: number;
  /** The first and the last run can't leave their jacks. */
  isAtJack: boolean;
  top: RouteRunEnd;
  bottom: RouteRunEnd;
}

interface RouteRunEnd extends RunEnd {
  /** How much of the run that follows has to remain. */
  kept: number;
}

type MovableRun = RouteRun & LaneRun;

/** The routes with their runs on lanes. A route that stays as it is remains the same list. */
function spreadRuns(
  wires: readonly NudgedWire[],
  routes: readonly Coordinates[],
  { axis, snap, field, frozen }: Pass & { frozen: ReadonlySet<NudgedWire> },
): Coordinates[] {
  const free: RouteRun[] = [];
  const fixed: RouteRun[] = [];
  wires.forEach((wire, i) => {
    const isFixed = !wire.movable || frozen.has(wire);
    for (const run of runsAcross(wire, { route: routes[i] as Coordinates, place: i, axis })) {
      (isFixed || run.isAtJack ? fixed : free).push(run);
    }
  });
  fixed.sort((e, f) => e.x - f.x);
  const movable = free.map((run) => withRoom(run, { field, fixed, snap }));

  const placed = groupsInGaps(movable).flatMap((group) => lanesFor(group, snap));
  const inPlace = fixed.map((run) => ({ run, x: run.x }));
  leaveSharedLanes(placed, inPlace, { laneWidth, snap });

  const moved = new Map<number, number[]>();
  for (const { run, x } of placed) {
    if (x === run.x) continue;
    const route = moved.get(run.route) ?? [...(routes[run.route] as Coordinates)];
    route[2 * run.index + axis] = x;
    route[2 * run.index + 2 + axis] = x;
    moved.set(run.route, route);
  }
  return routes.map((route, i) => moved.get(i) ?? route);
}

interface RouteInPass {
  route: Coordinates;
  /** In the list of routes. */
  place: number;
  axis: Pass["axis"];
}

/** The runs that move in a pass. */
function runsAcross(
  { key, fromStub, toStub }: NudgedWire,
  { route, place, axis }: RouteInPass,
): RouteRun[] {
  const runs: RouteRun[] = [];
  const lastIndex = route.length / 2 - 2;
  for (let index = 0; index <= lastIndex; index++) {
    const i = 2 * index;
    const x = route[i + axis] as number;
    const startY = route[i + 1 - axis] as number;
    const endY = route[i + 3 - axis] as number;
    if (Math.abs((route[i + 2 + axis] as number) - x) > TOLERANCE) continue;
    if (Math.abs(endY - startY) <= TOLERANCE) continue;

    const before = route[i - 2 + axis] ?? x;
    const after = route[i + 4 + axis] ?? x;
    const keptBefore = index === 1 ? fromStub : laneWidth;
    const keptAfter = index === lastIndex - 1 ? toStub : laneWidth;
    const start = { y: startY, turn: signOf(before - x), far: before, kept: keptBefore };
    const end = { y: endY, turn: signOf(after - x), far: after, kept: keptAfter };
    const isDownward = startY < endY;
    runs.push({
      key,
      route: place,
      index,
      isAtJack: index === 0 || index === lastIndex,
      x,
      top: isDownward ? start : end,
      bottom: isDownward ? end : start,
    });
  }
  return runs;
}

// ── Room of a run ────────────────────────────────────────────────────────────

interface RunSurroundings {
  field: ObstacleField;
  /** By their place across. */
  fixed: readonly RouteRun[];
  snap: boolean;
}

function withRoom(run: RouteRun, { field, fixed, snap }: RunSurroundings): MovableRun {
  const { key, route, index, isAtJack, x, top, bottom } = run;
  const channel = freeChannel(field, x, top.y, bottom.y);
  const free = clearOfFixedRuns(run, betweenNeighbours(run, channel), fixed);
  const roomAlone = betweenNeighbours(run, channel, wireStub);
  const freeAlone = clearOfFixedRuns(run, roomAlone, fixed);

  const room = isEmpty(free) ? { low: x, high: x } : free;
  const wider = isEmpty(freeAlone) ? free : freeAlone;
  const widerRoom = {
    low: Math.min(wider.low, room.low),
    high: Math.max(wider.high, room.high),
  };

  // A detour round something is drawn as tight as it goes, any other run in the middle of its gap.
  const isDetour = top.turn === bottom.turn && top.turn !== 0;
  const tightest = top.turn < 0 ? free.low : free.high;
  const best = isDetour ? tightest : snapValue((channel.low + channel.high) / 2, snap);
  // Beside open space there is neither.
  const wanted = Number.isFinite(best) ? best : x;
  const target = Math.min(room.high, Math.max(room.low, wanted));
  // Named one by one: to spread so many runs would take longer than all the rest.
  return { key, route, index, isAtJack, x, top, bottom, room, widerRoom, roomAlone, target };
}

function isEmpty({ low, high }: Channel): boolean {
  return low > high + TOLERANCE;
}

/** The runs before and after this one must not vanish; at a jack they keep their stub. */
function betweenNeighbours(
  { top, bottom }: RouteRun,
  channel: Channel,
  mostKept = Number.POSITIVE_INFINITY,
): Channel {
  const room = { low: channel.low, high: channel.high };
  keepAway(room, top, mostKept);
  keepAway(room, bottom, mostKept);
  return room;
}

function keepAway(room: Channel, { turn, far, kept }: RouteRunEnd, mostKept: number): void {
  const least = Math.min(kept, mostKept);
  if (turn > 0) room.high = Math.min(room.high, far - least);
  if (turn < 0) room.low = Math.max(room.low, far + least);
}

function clearOfFixedRuns(run: RouteRun, room: Channel, fixed: readonly RouteRun[]): Channel {
  let { low, high } = room;
  for (const other of fixedRunsBeside(run, room, fixed)) {
    if (other.x < low - TOLERANCE || other.x > high + TOLERANCE) continue;
    const isAtSamePlace = Math.abs(other.x - run.x) <= TOLERANCE;
    const goesUp = isAtSamePlace ? high - run.x >= run.x - low : other.x < run.x;
    if (goesUp) low = other.x + FIXED_DISTANCE;
    else high = other.x - FIXED_DISTANCE;
  }
  return { low, high };
}

/** In the order of the wires, as each of them leaves less room for the next. */
function fixedRunsBeside(
  run: RouteRun,
  { low, high }: Channel,
  fixed: readonly RouteRun[],
): RouteRun[] {
  const beside: RouteRun[] = [];
  for (let i = firstFrom(fixed, low - TOLERANCE); i < fixed.length; i++) {
    const other = fixed[i] as RouteRun;
    if (other.x > high + TOLERANCE) break;
    if (other.route !== run.route && runsOverlap(run, other, 0)) beside.push(other);
  }
  return beside.length > 1 ? beside.sort((e, f) => e.route - f.route || e.index - f.index) : beside;
}

function firstFrom(runs: readonly RouteRun[], x: number): number {
  let low = 0;
  let high = runs.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((runs[middle] as RouteRun).x < x) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** Runs that may get in each other's way, directly or by way of others. */
function groupsInGaps(runs: readonly MovableRun[]): MovableRun[][] {
  const groups = runs.map((run) => [run]);
  const groupOf = new Map<MovableRun, MovableRun[]>();
  for (const group of groups) for (const run of group) groupOf.set(run, group);

  const byLow = runs.toSorted((e, f) => e.room.low - f.room.low);
  byLow.forEach((run, i) => {
    for (let j = i + 1; j < byLow.length; j++) {
      const other = byLow[j] as MovableRun;
      if (other.room.low > run.room.high + TOLERANCE) break;
      if (!runsOverlap(run, other, laneWidth)) continue;
      const group = groupOf.get(run) as MovableRun[];
      const otherGroup = groupOf.get(other) as MovableRun[];
      if (group === otherGroup) continue;
      for (const member of otherGroup) {
        group.push(member);
        groupOf.set(member, group);
      }
      otherGroup.length = 0;
    }
  });
  return groups.filter((group) => group.length > 0);
}
