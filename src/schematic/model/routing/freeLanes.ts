import { TOLERANCE } from "./areas";
import { laneWidth } from "./crowdedGaps";
import {
  gridCeil,
  gridFloor,
  type LaneRun,
  type PlacedRun,
  runsOverlap,
  type UprightRun,
} from "./laneOrder";
import { firstFrom } from "./sortedLists";

/**
 * Some runs find no lane among those with which they share a gap, mostly beside long runs that
 * can't give way. They move to the nearest free place, if need be past others: a crossing can be
 * read, a wire on top of another can't.
 */
export function leaveSharedLanes<Run extends LaneRun>(
  movable: readonly PlacedRun<Run>[],
  fixed: readonly UprightRun[],
  { crowded, snap }: { crowded: ReadonlySet<UprightRun>; snap: boolean },
): readonly PlacedRun<Run>[] {
  const result = movable.map(({ run, x }) => ({ run, x }));
  const all = [...result, ...fixed.map((run) => ({ run, x: run.x }))];
  for (const placed of result) {
    if (!crowded.has(placed.run)) continue;
    const taken = all.filter(({ run }) => areSideBySide(placed.run, run)).map(({ x }) => x);
    // Another one may have made way before.
    const isTaken = taken.some((x) => Math.abs(x - placed.x) < laneWidth - TOLERANCE);
    if (isTaken) placed.x = nearestFreePlace(placed, taken, snap);
  }
  return result;
}

/** Movable and fixed runs, each by their place across. */
interface RunsAcross {
  movable: readonly PlacedRun[];
  fixed: readonly UprightRun[];
}

/** The movable runs that stand too close to another one, or to a fixed one, where one is new. */
export function runsTooClose({ movable, fixed }: RunsAcross, added: RunsAcross): Set<UprightRun> {
  const found = new Set<UprightRun>();
  for (const placed of added.movable) {
    const others = runsCloseTo(placed, movable, ({ run }) => run);
    for (const other of others) found.add(placed.run).add(other);
    if (runsCloseTo(placed, fixed, (run) => run).length > 0) found.add(placed.run);
  }
  for (const run of added.fixed) {
    const others = runsCloseTo({ run, x: run.x }, movable, (placed) => placed.run);
    for (const other of others) found.add(other);
  }
  return found;
}

/** `sorted` by their place across. */
function runsCloseTo<Item extends { x: number }>(
  { run, x }: PlacedRun,
  sorted: readonly Item[],
  runOf: (item: Item) => UprightRun,
): UprightRun[] {
  const close: UprightRun[] = [];
  const distance = laneWidth - TOLERANCE;
  for (let i = firstFrom(sorted, x - laneWidth); i < sorted.length; i++) {
    const item = sorted[i] as Item;
    if (item.x - x >= distance) break;
    const other = runOf(item);
    if (x - item.x < distance && areSideBySide(run, other)) close.push(other);
  }
  return close;
}

function areSideBySide(run: UprightRun, other: UprightRun): boolean {
  return runsOverlap(run, other, 0) && run.key !== other.key;
}

/** The present place when no other is free. */
function nearestFreePlace(
  { run, x }: PlacedRun<LaneRun>,
  taken: readonly number[],
  snap: boolean,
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
