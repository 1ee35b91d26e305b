import { TOLERANCE } from "./areas";
import { gridCeil, gridFloor, type LaneRun, runsOverlap, type UprightRun } from "./laneOrder";
import { firstFrom } from "./sortedLists";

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
  fixed: readonly UprightRun[],
  { crowded, ...spacing }: Spacing & { crowded: ReadonlySet<UprightRun> },
): readonly PlacedRun<Run>[] {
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

/** Movable and fixed runs, each by their place across. */
interface RunsAcross {
  movable: readonly PlacedRun[];
  fixed: readonly UprightRun[];
}

/** The movable runs that stand too close to another one, or to a fixed one, where one is new. */
export function runsTooClose(
  { movable, fixed }: RunsAcross,
  added: RunsAcross,
  laneWidth: number,
): Set<UprightRun> {
  const found = new Set<UprightRun>();
  const distance = laneWidth - TOLERANCE;
  for (const { run, x } of added.movable) {
    for (let i = firstFrom(movable, x - laneWidth); i < movable.length; i++) {
      const other = movable[i] as PlacedRun;
      if (other.x - x >= distance) break;
      if (x - other.x < distance && areSideBySide(run, other.run)) found.add(run).add(other.run);
    }
    for (let i = firstFrom(fixed, x - laneWidth); i < fixed.length; i++) {
      const other = fixed[i] as UprightRun;
      if (other.x - x >= distance) break;
      if (x - other.x < distance && areSideBySide(run, other)) found.add(run);
    }
  }
  for (const run of added.fixed) {
    for (let i = firstFrom(movable, run.x - laneWidth); i < movable.length; i++) {
      const other = movable[i] as PlacedRun;
      if (other.x - run.x >= distance) break;
      if (run.x - other.x < distance && areSideBySide(run, other.run)) found.add(other.run);
    }
  }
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
