import { TOLERANCE } from "./areas";
import { gridCeil, gridFloor, type LaneRun, runsOverlap, type UprightRun } from "./laneOrder";
import { sortedByPosition } from "./sortedByPosition";

/** A run on its lane. */
export interface PlacedRun<Run extends UprightRun = UprightRun> {
  run: Run;
  x: number;
}

interface Spacing {
  laneWidth: number;
  snap: boolean;
}

/**
 * Some runs find no lane among those with which they share a gap, mostly beside long runs that
 * can't give way. They move to the nearest free place, if need be past others: a crossing can be
 * read, a wire on top of another can't.
 */
export function leaveSharedLanes<Run extends LaneRun>(
  movable: readonly PlacedRun<Run>[],
  /** By their place across. */
  fixed: readonly UprightRun[],
  spacing: Spacing,
): readonly PlacedRun<Run>[] {
  const crowded = runsTooClose(movable, fixed, spacing.laneWidth - TOLERANCE);
  if (crowded.size === 0) return movable;
  const result = movable.map(({ run, x }) => ({ run, x }));
  const all = [...result, ...fixed.map((run) => ({ run, x: run.x }))];
  for (const placed of result) {
    if (!crowded.has(placed.run)) continue;
    const taken = all.filter(({ run }) => areSideBySide(placed.run, run)).map(({ x }) => x);
    // Another one may have made way before.
    const isTaken = taken.some((x) => Math.abs(x - placed.x) < spacing.laneWidth - TOLERANCE);
    if (isTaken) placed.x = nearestFreePlace(placed, taken, spacing);
  }
  return result;
}

/** The movable runs that stand too close to another one, or to a fixed one. */
function runsTooClose(
  movable: readonly PlacedRun<LaneRun>[],
  fixed: readonly UprightRun[],
  distance: number,
): Set<UprightRun> {
  const found = new Set<UprightRun>();
  const byPlace = sortedByPosition(movable, ({ x }) => x);
  let firstFixed = 0;
  byPlace.forEach((placed, i) => {
    for (let j = i + 1; j < byPlace.length; j++) {
      const next = byPlace[j] as PlacedRun;
      if (next.x - placed.x >= distance) break;
      if (areSideBySide(placed.run, next.run)) found.add(placed.run).add(next.run);
    }
    while (placed.x - (fixed[firstFixed]?.x ?? placed.x) >= distance) firstFixed++;
    for (let j = firstFixed; j < fixed.length && !found.has(placed.run); j++) {
      const next = fixed[j] as UprightRun;
      if (next.x - placed.x >= distance) break;
      if (areSideBySide(placed.run, next)) found.add(placed.run);
    }
  });
  return found;
}

function areSideBySide(run: UprightRun, other: UprightRun): boolean {
  return runsOverlap(run, other, 0) && run.key !== other.key;
}

/** The present place when no other is free. */
function nearestFreePlace(
  { run, x }: PlacedRun<LaneRun>,
  taken: readonly number[],
  { laneWidth, snap }: Spacing,
): number {
  let nearest = Number.POSITIVE_INFINITY;
  let left = Number.NEGATIVE_INFINITY;
  for (const right of [...taken.toSorted((a, b) => a - b), Number.POSITIVE_INFINITY]) {
    const low = gridCeil(Math.max(run.roomAlone.low, left + laneWidth), snap);
    const high = gridFloor(Math.min(run.roomAlone.high, right - laneWidth), snap);
    left = right;
    if (low > high + TOLERANCE) continue;
    const place = Math.min(high, Math.max(low, x));
    if (Math.abs(place - x) < Math.abs(nearest - x)) nearest = place;
  }
  return Number.isFinite(nearest) ? nearest : x;
}
