import { type Area, meetsAny, TOLERANCE } from "../areas";
import { laneWidth } from "../crowdedGaps";
import { lanesFor, type PlacedRun, runsOverlap } from "./laneOrder";
import type { MovableRun } from "./routeRuns";
import { type ListChange, sortedByPosition } from "./sortedLists";

/** Runs that may get in each other's way, directly or by way of others, on their lanes. */
export interface SharedGap {
  runs: readonly MovableRun[];
  lanes: readonly PlacedRun<MovableRun>[];
  /** All places to which the runs may move. */
  extent: Area;
}

/**
 * The gaps after a change of some runs. Those that it does not touch stay as they are; the runs of
 * all others are grouped and placed anew.
 */
export function changedGaps(
  gaps: readonly SharedGap[],
  { gone, come }: ListChange<MovableRun>,
  snap: boolean,
): { kept: SharedGap[]; renewed: SharedGap[] } {
  // A new run may join gaps that were apart, and one that has gone may have held a gap together.
  const comeTo = come.map((run) => extentOfRuns([run]));
  const kept: SharedGap[] = [];
  const staying: MovableRun[] = [];
  for (const gap of gaps) {
    const isTouched = gap.runs.some((run) => gone.has(run)) || meetsAny(comeTo, gap.extent);
    if (isTouched) staying.push(...gap.runs.filter((run) => !gone.has(run)));
    else kept.push(gap);
  }
  const groups = groupsInGaps([...staying, ...come].sort(compareByPlace));
  return { kept, renewed: groups.map((runs) => sharedGap(runs, snap)) };
}

function compareByPlace(a: MovableRun, b: MovableRun): number {
  return a.inList.place - b.inList.place || a.index - b.index;
}

function sharedGap(runs: readonly MovableRun[], snap: boolean): SharedGap {
  return { runs, lanes: lanesFor(runs, snap), extent: extentOfRuns(runs) };
}

/** A little more than the runs can reach: only what lies outside is sure to keep clear of them. */
function extentOfRuns(runs: readonly MovableRun[]): Area {
  let [x0, y0] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  let [x1, y1] = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const { room, top, bottom } of runs) {
    x0 = Math.min(x0, room.low);
    y0 = Math.min(y0, top.y);
    x1 = Math.max(x1, room.high);
    y1 = Math.max(y1, bottom.y);
  }
  return { x0: x0 - TOLERANCE, y0: y0 - laneWidth, x1: x1 + TOLERANCE, y1: y1 + laneWidth };
}

/** Groups are chains of places in the list, which begin with the place that names the group. */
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
