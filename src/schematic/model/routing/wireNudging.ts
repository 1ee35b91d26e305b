import type { Id, Point } from "../../../foundations/model/scene";
import { snapValue } from "../geometry/jackPositions";
import { stepRoundCrossedWires } from "./crossedPairs";
import { laneWidth } from "./crowdedGaps";
import { entersObstacle, freeChannel, type ObstacleField, pageFields } from "./freeChannels";
import { leaveSharedLanes } from "./freeLanes";
import { type LaneRun, lanesFor, runsOverlap } from "./laneOrder";
import { wireStub } from "./routeObstacles";
import { type Obstacle, TOLERANCE } from "./routingGrid";
import { type Surroundings, simplifyPolyline } from "./wireRouter";

/**
 * Sets wires apart that share a gap. The search leads them along the same borders; here their runs
 * move onto lanes of their own, in the middle of the gap and in an order in which they cross least.
 *
 * Upright runs move first, then level ones. Of a run, "across" is the coordinate that all of it
 * shares and in which it moves; "along" is the other one.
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

/** What moves in a pass: the x of upright runs, or the y of level ones. */
type Axis = 0 | 1;

interface Pass {
  axis: Axis;
  snap: boolean;
  /** With the axis of the pass as x. */
  field: ObstacleField;
  /** Routes that are known to enter no obstacle. */
  sound: Set<Coordinates>;
}

export function nudgeWires(
  wires: readonly NudgedWire[],
  { obstacles, snap }: Surroundings,
): (readonly Point[])[] {
  const fields = pageFields(obstacles);
  const sound = new Set<Coordinates>();
  let routes: Coordinates[] = wires.map(({ points }) => coordinatesOf(points));
  for (let round = 0; round < ROUNDS; round++) {
    routes = nudgeRuns(wires, routes, { axis: 0, snap, sound, field: fields.upright });
    routes = nudgeRuns(wires, routes, { axis: 1, snap, sound, field: fields.level });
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
  pass: Pass,
): Coordinates[] {
  const frozen = new Set<NudgedWire>();
  while (true) {
    const spread = spreadRuns(wires, routes, { ...pass, frozen });
    const misshapen = wires.filter((wire, i) => {
      if (!wire.movable || frozen.has(wire)) return false;
      return !keepsShape(wire, [routes[i] as Coordinates, spread[i] as Coordinates], pass);
    });
    if (misshapen.length === 0) return spread;
    for (const wire of misshapen) frozen.add(wire);
  }
}

// ── Shape ────────────────────────────────────────────────────────────────────

/** No run may turn round or vanish, and none may enter an obstacle on its way. */
function keepsShape(
  { fromStub, toStub }: NudgedWire,
  [before, after]: [Coordinates, Coordinates],
  { axis, field, sound }: Pass,
): boolean {
  if (after === before && sound.has(after)) return true;
  for (let i = 2; i < after.length && after !== before; i++) {
    const step = (after[i] as number) - (after[i - 2] as number);
    const oldStep = (before[i] as number) - (before[i - 2] as number);
    if (signOf(step) !== signOf(oldStep)) return false;
  }
  const last = after.length - 2;
  const start = stubEnd(after, [0, 2], fromStub);
  const end = stubEnd(after, [last, last - 2], toStub);
  const isLeft = (box: Obstacle) => holdsPlace(box, start, axis) || holdsPlace(box, end, axis);
  for (let i = 0; i < last; i += 2) {
    const a = i === 0 ? start : placeAt(after, i);
    const b = i === last - 2 ? end : placeAt(after, i + 2);
    const run = boxBetween(a, b, axis);
    const hasLength = run.x1 - run.x0 + run.y1 - run.y0 > TOLERANCE;
    if (hasLength && entersObstacle(field, run, isLeft)) return false;
  }
  sound.add(after);
  return true;
}

function signOf(value: number): number {
  return Math.abs(value) <= TOLERANCE ? 0 : Math.sign(value);
}

type Place = readonly [x: number, y: number];

function placeAt(route: Coordinates, i: number): Place {
  return [route[i] as number, route[i + 1] as number];
}

function boxBetween(a: Place, b: Place, axis: Axis): Obstacle {
  const [ax, ay] = axis === 0 ? a : [a[1], a[0]];
  const [bx, by] = axis === 0 ? b : [b[1], b[0]];
  return {
    x0: Math.min(ax, bx),
    y0: Math.min(ay, by),
    x1: Math.max(ax, bx),
    y1: Math.max(ay, by),
  };
}

/** That far from the point at the first place in the list toward the other, or at that one. */
function stubEnd(route: Coordinates, [from, to]: [number, number], length: number): Place {
  const x = route[from] as number;
  const y = route[from + 1] as number;
  const toX = route[to] ?? x;
  const toY = route[to + 1] ?? y;
  const run = Math.abs(toX - x) + Math.abs(toY - y);
  if (run <= length) return [toX, toY];
  const share = length / run;
  return [x + (toX - x) * share, y + (toY - y) * share];
}

function holdsPlace(box: Obstacle, place: Place, axis: Axis): boolean {
  const x = place[axis];
  const y = place[1 - axis] as number;
  return (
    x > box.x0 + TOLERANCE &&
    x < box.x1 - TOLERANCE &&
    y > box.y0 + TOLERANCE &&
    y < box.y1 - TOLERANCE
  );
}

// ── Runs ─────────────────────────────────────────────────────────────────────

interface RouteRun extends LaneRun {
  /** Place of the wire in the list. */
  wire: number;
  isMovable: boolean;
}

/** The routes with their runs on lanes. A route that stays as it is remains the same list. */
function spreadRuns(
  wires: readonly NudgedWire[],
  routes: readonly Coordinates[],
  { axis, snap, field, frozen }: Pass & { frozen: ReadonlySet<NudgedWire> },
): Coordinates[] {
  const movable: RouteRun[] = [];
  const fixed: RouteRun[] = [];
  wires.forEach((wire, i) => {
    const isFixed = !wire.movable || frozen.has(wire);
    for (const run of runsAcross(routes[i] as Coordinates, axis)) {
      run.key = wire.key;
      run.wire = i;
      (isFixed || !run.isMovable ? fixed : movable).push(run);
    }
  });
  fixed.sort((e, f) => e.x - f.x);
  for (const run of movable) {
    const wire = wires[run.wire] as NudgedWire;
    findRoom(run, { wire, route: routes[run.wire] as Coordinates, axis, snap, field, fixed });
  }

  const placed = groupsInGaps(movable).flatMap((group) => lanesFor(group, snap));
  const inPlace = fixed.map((run) => ({ run, x: run.x }));
  leaveSharedLanes(placed, inPlace, { laneWidth, snap });

  const moved = [...routes];
  for (const { run, x } of placed) {
    if (x === run.x) continue;
    const isCopied = moved[run.wire] !== routes[run.wire];
    const route = (isCopied ? moved[run.wire] : [...(moved[run.wire] ?? [])]) as number[];
    route[2 * run.index + axis] = x;
    route[2 * run.index + 2 + axis] = x;
    moved[run.wire] = route;
  }
  return moved;
}

function runsAcross(route: Coordinates, axis: Axis): RouteRun[] {
  const runs: RouteRun[] = [];
  const lastIndex = route.length / 2 - 2;
  for (let index = 0; index <= lastIndex; index++) {
    const i = 2 * index;
    const x = route[i + axis] as number;
    const start = route[i + 1 - axis] as number;
    const end = route[i + 3 - axis] as number;
    if (Math.abs((route[i + 2 + axis] as number) - x) > TOLERANCE) continue;
    if (Math.abs(end - start) <= TOLERANCE) continue;
    const before = route[i - 2 + axis] ?? x;
    const after = route[i + 4 + axis] ?? x;
    const isForward = start < end;
    const farA = isForward ? before : after;
    const farB = isForward ? after : before;
    runs.push({
      key: "",
      wire: 0,
      index,
      // The first and the last run can't leave their jacks.
      isMovable: index > 0 && index < lastIndex,
      x,
      a: isForward ? start : end,
      b: isForward ? end : start,
      turnA: signOf(farA - x),
      turnB: signOf(farB - x),
      farA,
      farB,
      low: x,
      high: x,
      roomLow: x,
      roomHigh: x,
      freeLow: x,
      freeHigh: x,
      target: x,
    });
  }
  return runs;
}

// ── Room of a run ────────────────────────────────────────────────────────────

interface RunSurroundings extends Omit<Pass, "sound"> {
  wire: NudgedWire;
  route: Coordinates;
  /** By their place across. */
  fixed: readonly RouteRun[];
}

interface Range {
  low: number;
  high: number;
}

function findRoom(run: RouteRun, surroundings: RunSurroundings): void {
  const { field, snap, fixed } = surroundings;
  const { x, turnA, turnB } = run;
  const channel = freeChannel(field, x, run.a, run.b);
  const isOpen = !Number.isFinite(channel.low) || !Number.isFinite(channel.high);
  let target = isOpen ? x : snapValue((channel.low + channel.high) / 2, snap);

  const own = betweenNeighbours(run, channel, surroundings, Number.POSITIVE_INFINITY);
  const wide = betweenNeighbours(run, channel, surroundings, wireStub);
  let range = clearOfFixedRuns(run, own, fixed);
  let room = clearOfFixedRuns(run, wide, fixed);
  if (room.low > room.high + TOLERANCE) room = range;

  // A detour round something is drawn as tight as it goes.
  if (turnA === turnB && turnA !== 0) {
    const tight = turnA < 0 ? range.low : range.high;
    target = Number.isFinite(tight) ? tight : x;
  }
  if (range.low > range.high + TOLERANCE) range = { low: x, high: x };
  run.low = range.low;
  run.high = range.high;
  run.roomLow = Math.min(room.low, range.low);
  run.roomHigh = Math.max(room.high, range.high);
  run.freeLow = wide.low;
  run.freeHigh = wide.high;
  run.target = Math.min(range.high, Math.max(range.low, target));
}

/**
 * The runs before and after this one must not vanish; at a jack they keep their stub, of which up
 * to `longestStub` counts.
 */
function betweenNeighbours(
  { x, index }: RouteRun,
  channel: Range,
  { wire, route, axis }: RunSurroundings,
  longestStub: number,
): Range {
  const range = { low: channel.low, high: channel.high };
  const isAfterStub = index === 1;
  const isBeforeStub = 2 * index === route.length - 6;
  const leastBefore = isAfterStub ? Math.min(wire.fromStub, longestStub) : laneWidth;
  const leastAfter = isBeforeStub ? Math.min(wire.toStub, longestStub) : laneWidth;
  keepAway(range, x, route[2 * index - 2 + axis] as number, leastBefore);
  keepAway(range, x, route[2 * index + 4 + axis] as number, leastAfter);
  return range;
}

function keepAway(range: Range, x: number, far: number, least: number): void {
  if (far > x + TOLERANCE) range.high = Math.min(range.high, far - least);
  else if (far < x - TOLERANCE) range.low = Math.max(range.low, far + least);
}

function clearOfFixedRuns(run: RouteRun, range: Range, fixed: readonly RouteRun[]): Range {
  let { low, high } = range;
  for (const other of fixedRunsBeside(run, range, fixed)) {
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
  { low, high }: Range,
  fixed: readonly RouteRun[],
): RouteRun[] {
  const beside: RouteRun[] = [];
  for (let i = firstFrom(fixed, low - TOLERANCE); i < fixed.length; i++) {
    const other = fixed[i] as RouteRun;
    if (other.x > high + TOLERANCE) break;
    if (other.wire !== run.wire && runsOverlap(run, other, 0)) beside.push(other);
  }
  return beside.length > 1 ? beside.sort((e, f) => e.wire - f.wire || e.index - f.index) : beside;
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
function groupsInGaps(runs: readonly RouteRun[]): RouteRun[][] {
  const groups = runs.map((run) => [run]);
  const groupOf = new Map<RouteRun, RouteRun[]>();
  for (const group of groups) for (const run of group) groupOf.set(run, group);

  const byLow = runs.toSorted((e, f) => e.low - f.low);
  byLow.forEach((run, i) => {
    for (let j = i + 1; j < byLow.length; j++) {
      const other = byLow[j] as RouteRun;
      if (other.low > run.high + TOLERANCE) break;
      if (!runsOverlap(run, other, laneWidth)) continue;
      const group = groupOf.get(run) as RouteRun[];
      const otherGroup = groupOf.get(other) as RouteRun[];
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
