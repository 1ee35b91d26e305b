import type { Id } from "../../../foundations/model/scene";
import { schematicGrid, snapValue } from "../geometry/jackPositions";
import { TOLERANCE } from "./routingGrid";

/**
 * Places upright runs that share a gap side by side. "Low" and "high" are their ends along y;
 * they move across, along x.
 */
export interface LaneRun {
  /** Wire and place in its route: they settle the order of runs that are alike. */
  key: Id;
  index: number;
  x: number;
  a: number;
  b: number;
  /** To which side the route turns at the low and at the high end (-1, 1), and how far it goes. */
  turnA: number;
  turnB: number;
  farA: number;
  farB: number;
  /** Where the run may stand. */
  low: number;
  high: number;
  /** Where it may stand when the stubs beside it give way. */
  roomLow: number;
  roomHigh: number;
  /** How far it could go if no other wire were there. */
  freeLow: number;
  freeHigh: number;
  target: number;
}

/** Runs that nearly touch along their gap also need room beside each other. */
const NEARLY = schematicGrid;

/** Runs that lie side by side somewhere; `margin` counts those that miss each other by less. */
export function runsOverlap(e: LaneRun, f: LaneRun, margin: number): boolean {
  const reach = margin - TOLERANCE;
  return e.a < f.b + reach && f.a < e.b + reach && !isContinued(e, f) && !isContinued(f, e);
}

/** The places of runs that share a gap: with space between them, else close together. */
export function lanesFor<Run extends LaneRun>(
  runs: readonly Run[],
  snap: boolean,
): { run: Run; x: number }[] {
  const order = orderAcross(runs);
  const beside = runsBeside(order);
  let places = closestFit(order, beside, snap);
  if (places.isFull && order.some((run) => run.roomLow < run.low || run.roomHigh > run.high)) {
    const widened = order.map((run) => ({ ...run, low: run.roomLow, high: run.roomHigh }));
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
function isContinued(e: LaneRun, f: LaneRun): boolean {
  return isSame(e.b, f.a) && e.turnB === f.turnA && isSame(e.farB, f.farA);
}

function isSame(a: number, b: number): boolean {
  return Math.abs(a - b) < TOLERANCE;
}

// ── Order ────────────────────────────────────────────────────────────────────

/** The runs from left to right, so that they cross as little as possible when they turn off. */
function orderAcross<Run extends LaneRun>(runs: readonly Run[]): readonly Run[] {
  if (runs.length < 2) return runs;
  const order: Run[] = [];
  for (const run of runs.toSorted(compareRuns)) order.splice(bestSlot(run, order), 0, run);
  return order;
}

function compareRuns(e: LaneRun, f: LaneRun): number {
  if (e.x !== f.x) return e.x - f.x;
  if (e.key !== f.key) return e.key < f.key ? -1 : 1;
  return e.index - f.index;
}

/** The place with the least crossings; of equal ones the last. */
function bestSlot(run: LaneRun, order: readonly LaneRun[]): number {
  // What it costs to stand right of a placed run instead of left of it.
  const shared = order.length + 1;
  const apart = shared * shared;
  let cost = 0;
  let lowest = 0;
  let slot = 0;
  order.forEach((placed, i) => {
    if (run.low > placed.high + TOLERANCE) cost -= apart;
    else if (placed.low > run.high + TOLERANCE) cost += apart;
    else cost -= shared * sharedRowPreference(run, placed) || crossPreference(run, placed);
    if (cost > lowest) return;
    lowest = cost;
    slot = i + 1;
  });
  return slot;
}

/**
 * 1 when `e` must stand right of `f`, -1 for left: where a wire arrives on the row on which
 * another one leaves, they would else lie on top of each other between the two runs.
 *
 *   ──┐ ┌──   and not   ──┬─┬──
 *     f e                 e f
 */
function sharedRowPreference(e: LaneRun, f: LaneRun): number {
  return Math.sign(
    turnVote(e.a, e.turnA, f.a, f.turnA) +
      turnVote(e.a, e.turnA, f.b, f.turnB) +
      turnVote(e.b, e.turnB, f.a, f.turnA) +
      turnVote(e.b, e.turnB, f.b, f.turnB),
  );
}

/** 1 when `e` had better stand right of `f`, -1 for left, so that they don't cross. */
function crossPreference(e: LaneRun, f: LaneRun): number {
  let votes = 0;
  // The run that turns off first stands on the side to which it turns.
  if (e.a > f.a + TOLERANCE) votes += e.turnA;
  else if (f.a > e.a + TOLERANCE) votes -= f.turnA;
  if (e.b < f.b - TOLERANCE) votes += e.turnB;
  else if (f.b < e.b - TOLERANCE) votes -= f.turnB;
  return Math.sign(votes);
}

/** Only ends close together that turn apart count. */
function turnVote(eEnd: number, eTurn: number, fEnd: number, fTurn: number): number {
  const areClose = Math.abs(eEnd - fEnd) < NEARLY - TOLERANCE;
  return areClose && eTurn !== 0 && fTurn !== 0 ? (eTurn - fTurn) / 2 : 0;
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
    const low = gridCeil(Math.max(run.low, beforeLow), snap);
    if (low > run.high + TOLERANCE) isFull = true;
    lows.push(Math.min(low, run.high));
  });

  const highs: number[] = new Array(order.length);
  for (let i = order.length - 1; i >= 0; i--) {
    const run = order[i] as LaneRun;
    const low = lows[i] as number;
    const afterHigh = -farthest(after[i], highs, -1) - spacing;
    const high = gridFloor(Math.min(run.high, afterHigh), snap);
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

export function gridCeil(value: number, snap: boolean): number {
  if (!snap || !Number.isFinite(value)) return value;
  const snapped = snapValue(value);
  return snapped < value - TOLERANCE ? snapped + schematicGrid : snapped;
}

export function gridFloor(value: number, snap: boolean): number {
  if (!snap || !Number.isFinite(value)) return value;
  const snapped = snapValue(value);
  return snapped > value + TOLERANCE ? snapped - schematicGrid : snapped;
}
