import { TOLERANCE } from "./areas";
import { gridCeil, gridFloor, type LaneRun, runsOverlap, type UprightRun } from "./laneOrder";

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
export function leaveSharedLanes(
  movable: readonly PlacedRun<LaneRun>[],
  fixed: readonly PlacedRun[],
  spacing: Spacing,
): void {
  const all = [...movable, ...fixed];
  const crowded = runsTooClose(all, spacing);
  for (const placed of movable) {
    if (!crowded.has(placed)) continue;
    const taken = all.filter((other) => areSideBySide(placed, other)).map(({ x }) => x);
    // Another one may have made way before.
    const isTaken = taken.some((x) => Math.abs(x - placed.x) < spacing.laneWidth - TOLERANCE);
    if (isTaken) placed.x = nearestFreePlace(placed, taken, spacing);
  }
}

function runsTooClose(runs: readonly PlacedRun[], { laneWidth }: Spacing): Set<PlacedRun> {
  const found = new Set<PlacedRun>();
  const byPlace = runs.toSorted((p, q) => p.x - q.x);
  byPlace.forEach((placed, i) => {
    for (let j = i + 1; j < byPlace.length; j++) {
      const next = byPlace[j] as PlacedRun;
      if (next.x - placed.x >= laneWidth - TOLERANCE) break;
      if (areSideBySide(placed, next)) found.add(placed).add(next);
    }
  });
  return found;
}

function areSideBySide({ run }: PlacedRun, { run: other }: PlacedRun): boolean {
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
