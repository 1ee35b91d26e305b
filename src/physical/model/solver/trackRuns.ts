import type { UvPoint } from "../../../foundations/model/scene";
import type { AskingTrack, ConduitTrack } from "./conduitTracks";

/** A straight part of a track */
export interface Run {
  track: AskingTrack;
  isUpright: boolean;
  /** Where it stands across its direction */
  at: number;
  /** Along its direction, as the conduit leads */
  start: number;
  end: number;
  before?: Run;
  after?: Run;
}

/** Places nearer to each other than this are the same. */
export const SAME = 0.01;

export function runsOf(track: AskingTrack): Run[] {
  const runs: Run[] = [];
  const way = [track.from, ...track.points, track.to];
  way.forEach((b, i) => {
    const a = way[i - 1] ?? b;
    const [du, dv] = [Math.abs(b.u - a.u), Math.abs(b.v - a.v)];
    // A component that stands turned is left at an angle.
    if (Math.min(du, dv) > SAME || du + dv < SAME) return;
    const isUpright = dv > du;
    const before = runs.at(-1);
    const [start, end] = isUpright ? [a.v, b.v] : [a.u, b.u];
    if (before?.isUpright === isUpright) {
      before.end = end;
      return;
    }
    const run: Run = { track, isUpright, at: isUpright ? a.u : a.v, start, end, before };
    if (before) before.after = run;
    runs.push(run);
  });
  return runs;
}

export function pointsAlong({ points }: ConduitTrack, runs: readonly Run[]): readonly UvPoint[] {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last) return points;
  const corners = runs.flatMap((run) => {
    // One that left its line has stepped out of its component first, and aside then.
    const start = run.before ? run.start : alongOf(run, first);
    const end = run.after ? run.end : alongOf(run, last);
    return [start, end].map((along) =>
      run.isUpright ? { u: run.at, v: along } : { u: along, v: run.at },
    );
  });
  return [first, ...corners, last];
}

export function moveRun(run: Run, at: number): void {
  run.at = at;
  run.track.hasMoved = true;
  if (run.before) run.before.end = at;
  if (run.after) run.after.start = at;
}

type Side = -1 | 0 | 1;
export const sideOf = (difference: number): Side =>
  Math.abs(difference) < SAME ? 0 : difference < 0 ? -1 : 1;

export const lowOf = (run: Run) => Math.min(run.start, run.end);
export const highOf = (run: Run) => Math.max(run.start, run.end);
const tipOf = (run: Run, end: Side) => (end < 0 ? lowOf(run) : highOf(run));
export const acrossOf = ({ isUpright }: Run, point: UvPoint) => (isUpright ? point.u : point.v);
const alongOf = ({ isUpright }: Run, point: UvPoint) => (isUpright ? point.v : point.u);

/** Where a conduit goes on beyond an end of a run: to which side, and in which run. */
function goesOn(run: Run, end: Side): { side: Side; next?: Run } {
  const isStart = run.start < run.end === end < 0;
  const next = isStart ? run.before : run.after;
  if (!next) return { side: 0 };
  return { side: sideOf((isStart ? next.start : next.end) - run.at), next };
}

/** It ends at its component, and can only stand aside with two more bends. */
export function isAttached({ before, after }: Run): boolean {
  return !before || !after;
}

// ── Which of two runs lies higher ────────────────────────────────────────────

const FARTHEST_LOOK = 12;

/** Above is 1, below -1: there the second run crosses the first one's conduit less often. */
export function preferredSide(a: Run, b: Run): Side {
  const [low, high] = [sideAtEnd(a, b, -1), sideAtEnd(a, b, 1)];
  // They must cross once: wherever they run together, at the same end.
  if (low === -high) return a.start < a.end ? low : high;
  return low || high;
}

/** The one that turns off first has to lie on the side to which it turns. */
function sideAtEnd(a: Run, b: Run, end: Side, looked = 0): Side {
  const further = (tipOf(a, end) - tipOf(b, end)) * end;
  const [ofA, ofB] = [goesOn(a, end), goesOn(b, end)];
  if (further > SAME) return ofB.side;
  if (further < -SAME) return flipped(ofA.side);
  if (ofA.side !== ofB.side) return sideOf(ofB.side - ofA.side);
  if (!ofA.next || !ofB.next || looked > FARTHEST_LOOK) return 0;
  // They turn together: what is outside in the corner stays outside.
  const side = sideAtEnd(ofA.next, ofB.next, ofA.side, looked + 1);
  return end === ofA.side ? flipped(side) : side;
}

const flipped = (side: Side) => (side === 0 ? 0 : side < 0 ? 1 : -1);
