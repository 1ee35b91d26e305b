import type { Id } from "../../../../foundations/model/scene";
import { gridCeil, gridFloor, schematicGrid, snapValue } from "../../geometry/schematicGrid";
import { TOLERANCE } from "../areas";
import type { Room } from "../freeChannels";

/**
 * Places upright runs that share a gap side by side.
 *
 *   far ──────┐ top
 *             │
 *             │ x
 *             │
 *      bottom └─────── far
 */
export interface UprightRun {
  /** Wire and place in its route: they settle the order of runs that are alike. */
  key: Id;
  index: number;
  x: number;
  top: RunEnd;
  bottom: RunEnd;
}

export interface RunEnd {
  y: number;
  /** Where the route goes on: to the left (-1) or to the right (1); 0 where it ends. */
  turn: number;
  /** The x that it reaches there. */
  far: number;
}

/** A run that can move to both sides. */
export interface LaneRun extends UprightRun {
  room: Room;
  /** The room when the stubs beside the run give way, and it may come closer to devices. */
  widerRoom: Room;
  /** Where it stands best. */
  target: number;
}

/** A run on its lane. */
export interface PlacedRun<Run extends UprightRun = UprightRun> {
  run: Run;
  x: number;
}

/** Runs that nearly touch along their gap also need room beside each other. */
const NEARLY = schematicGrid;

/** Runs that lie side by side somewhere; `margin` counts those that miss each other by less. */
export function runsOverlap(e: UprightRun, f: UprightRun, margin: number): boolean {
  const reach = margin - TOLERANCE;
  return (
    e.top.y < f.bottom.y + reach &&
    f.top.y < e.bottom.y + reach &&
    !isContinued(e, f) &&
    !isContinued(f, e)
  );
}

/** The places of runs that share a gap: with space between them, else close together. */
export function lanesFor<Run extends LaneRun>(
  runs: readonly Run[],
  snap: boolean,
): PlacedRun<Run>[] {
  const order = orderAcross(runs);
  const beside = runsBeside(order);
  let places = closestFit(order, beside, snap);
  if (places.isFull) {
    const widened = order.map((run) => ({ ...run, room: run.widerRoom }));
    places = closestFit(widened, beside, snap);
  }
  return order.map((run, i) => ({ run, x: places.xs[i] as number }));
}

function closestFit(order: readonly LaneRun[], beside: RunsBeside, snap: boolean): LanePlaces {
  const spaced = placeInOrder(order, beside, { spacing: 2 * schematicGrid, snap });
  if (!spaced.isFull) return spaced;
  return placeInOrder(order, beside, { spacing: schematicGrid, snap });
}

/** Whether one run goes on where the other ends: both turn off there to the same place. */
function isContinued(e: UprightRun, f: UprightRun): boolean {
  return (
    isSame(e.bottom.y, f.top.y) && e.bottom.turn === f.top.turn && isSame(e.bottom.far, f.top.far)
  );
}

function isSame(a: number, b: number): boolean {
  return Math.abs(a - b) < TOLERANCE;
}

// ── Order ────────────────────────────────────────────────────────────────────

/** The runs from left to right, so that they cross as little as possible when they turn off. */
function orderAcross<Run extends LaneRun>(runs: readonly Run[]): readonly Run[] {
  if (runs.length < 2) return runs;
  const order: Run[] = [];
  const ordered: OrderedRun[] = [];
  for (const run of runs.toSorted(compareRuns)) {
    const next = orderedRun(run);
    const slot = bestSlot(next, ordered);
    order.splice(slot, 0, run);
    ordered.splice(slot, 0, next);
  }
  return order;
}

function compareRuns(e: UprightRun, f: UprightRun): number {
  if (e.x !== f.x) return e.x - f.x;
  if (e.key !== f.key) return e.key < f.key ? -1 : 1;
  return e.index - f.index;
}

/** What decides on which side of another run a run stands, in one flat record: it is read often. */
interface OrderedRun {
  low: number;
  high: number;
  topY: number;
  topTurn: number;
  bottomY: number;
  bottomTurn: number;
}

function orderedRun({ room, top, bottom }: LaneRun): OrderedRun {
  return {
    low: room.low,
    high: room.high,
    topY: top.y,
    topTurn: top.turn,
    bottomY: bottom.y,
    bottomTurn: bottom.turn,
  };
}

/** The place with the least crossings; of equal ones the last. */
function bestSlot(run: OrderedRun, order: readonly OrderedRun[]): number {
  // What it costs to stand right of a placed run instead of left of it.
  const shared = order.length + 1;
  const apart = shared * shared;
  let cost = 0;
  let lowest = 0;
  let slot = 0;
  for (let i = 0; i < order.length; i++) {
    const placed = order[i] as OrderedRun;
    if (run.low > placed.high + TOLERANCE) cost -= apart;
    else if (placed.low > run.high + TOLERANCE) cost += apart;
    else cost -= shared * sharedRowPreference(run, placed) || crossPreference(run, placed);
    if (cost > lowest) continue;
    lowest = cost;
    slot = i + 1;
  }
  return slot;
}

/**
 * 1 when `e` must stand right of `f`, -1 for left: where a wire arrives on the row on which
 * another one leaves, they would else lie on top of each other between the two runs.
 *
 *   ──┐ ┌──   and not   ──┬─┬──
 *     f e                 e f
 */
function sharedRowPreference(e: OrderedRun, f: OrderedRun): number {
  return Math.sign(
    turnVote(e.topY - f.topY, e.topTurn, f.topTurn) +
      turnVote(e.topY - f.bottomY, e.topTurn, f.bottomTurn) +
      turnVote(e.bottomY - f.topY, e.bottomTurn, f.topTurn) +
      turnVote(e.bottomY - f.bottomY, e.bottomTurn, f.bottomTurn),
  );
}

/** 1 when `e` had better stand right of `f`, -1 for left, so that they don't cross. */
function crossPreference(e: OrderedRun, f: OrderedRun): number {
  let votes = 0;
  // The run that turns off first stands on the side to which it turns.
  if (e.topY > f.topY + TOLERANCE) votes += e.topTurn;
  else if (f.topY > e.topY + TOLERANCE) votes -= f.topTurn;
  if (e.bottomY < f.bottomY - TOLERANCE) votes += e.bottomTurn;
  else if (f.bottomY < e.bottomY - TOLERANCE) votes -= f.bottomTurn;
  return Math.sign(votes);
}

/** Only ends close together that turn apart count. */
function turnVote(distance: number, turn: number, otherTurn: number): number {
  const areClose = Math.abs(distance) < NEARLY - TOLERANCE;
  return areClose && turn !== 0 && otherTurn !== 0 ? (turn - otherTurn) / 2 : 0;
}

// ── Places ───────────────────────────────────────────────────────────────────

interface LanePlaces {
  /** In the given order. */
  xs: number[];
  /** Whether the runs did not all find room. */
  isFull: boolean;
}

/** Each run as near to its target as the runs beside it allow. */
function placeInOrder(
  order: readonly LaneRun[],
  { before, after }: RunsBeside,
  { spacing, snap }: { spacing: number; snap: boolean },
): LanePlaces {
  let isFull = false;
  const lows: number[] = [];
  order.forEach((run, i) => {
    const beforeLow = farthest(before[i], lows, 1) + spacing;
    const low = gridCeil(Math.max(run.room.low, beforeLow), snap);
    if (low > run.room.high + TOLERANCE) isFull = true;
    lows.push(Math.min(low, run.room.high));
  });

  const highs: number[] = new Array(order.length);
  for (let i = order.length - 1; i >= 0; i--) {
    const run = order[i] as LaneRun;
    const low = lows[i] as number;
    const afterHigh = -farthest(after[i], highs, -1) - spacing;
    const high = gridFloor(Math.min(run.room.high, afterHigh), snap);
    if (high < low - TOLERANCE) isFull = true;
    highs[i] = Math.max(high, low);
  }

  const xs: number[] = [];
  order.forEach((run, i) => {
    const high = highs[i] as number;
    const beforeX = farthest(before[i], xs, 1) + spacing;
    const least = Math.min(high, Math.max(lows[i] as number, beforeX));
    xs.push(Math.min(high, Math.max(least, snapValue(run.target, snap))));
  });
  return { xs, isFull };
}

/** For each run of an order, the ones before and after it that it must keep clear of. */
interface RunsBeside {
  before: readonly (readonly number[])[];
  after: readonly (readonly number[])[];
}

function runsBeside(order: readonly LaneRun[]): RunsBeside {
  const before: number[][] = order.map(() => []);
  const after: number[][] = order.map(() => []);
  order.forEach((run, i) => {
    for (let j = 0; j < i; j++) {
      if (!runsOverlap(run, order[j] as LaneRun, NEARLY)) continue;
      before[i]?.push(j);
      after[j]?.push(i);
    }
  });
  return { before, after };
}

function farthest(
  indexes: readonly number[] = [],
  values: readonly number[],
  sign: 1 | -1,
): number {
  let most = Number.NEGATIVE_INFINITY;
  for (const i of indexes) most = Math.max(most, sign * (values[i] as number));
  return most;
}
