import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import { obstacleClearance } from "./conduitObstacles";

/**
 * Conduits find their ways one by one, and many ways lead past the same box, over the same line.
 * Here each run of a conduit gets a line of its own, beside the others:
 *
 *        ┌──┐                ┌──┐
 *   ═════╡  ╞═══        ┌────┤  ├────
 *        └──┘      ▶    │┌───┤  ├───┐
 *                       ││   └──┘   │
 */
export interface ConduitTrack {
  /** On the sides of the components that it joins */
  from: UvPoint;
  to: UvPoint;
  /** Between its first and its last step out of them, in runs along the axes */
  points: readonly UvPoint[];
  /** What it keeps out of: most tracks are never asked. */
  areas(): readonly UvBounds[];
  /** Drawn by hand up to its end: the others make room. */
  isFixed?: boolean;
}

/** The points of each track; those that have a line for themselves stay as they are. */
export function separateTracks(
  tracks: readonly ConduitTrack[],
  spacing: number,
): readonly (readonly UvPoint[])[] {
  const [first] = tracks;
  if (!first) return [];
  const kept = keptSeparations.get(first.points);
  if (kept && staysSeparated(kept, tracks, spacing)) return kept.points;
  const asking = tracks.map((track): AskingTrack => ({ ...track, asked: [] }));
  const points = separated(asking, spacing);
  keptSeparations.set(first.points, { tracks: asking, spacing, points });
  return points;
}

function separated(tracks: readonly AskingTrack[], spacing: number): (readonly UvPoint[])[] {
  const runs = tracks.map(runsOf);
  const all = runs.flat();
  const upright = all.filter((run) => run.isUpright);
  const level = all.filter((run) => !run.isUpright);
  // A run that moves makes those before and behind it longer: they may meet others now.
  let hasMoved = false;
  for (let round = 0; round < ROUNDS; round++) {
    const moved = [upright, level].filter((lines) => spreadRuns(lines, spacing));
    if (moved.length === 0) break;
    hasMoved = true;
  }
  return tracks.map((track, i) => (hasMoved ? pointsAlong(track, runs[i] ?? []) : track.points));
}

const ROUNDS = 3;

// ── Tracks that stay ─────────────────────────────────────────────────────────
// Most steps of a drag change no track. What a box moves through matters only to runs that looked for
// room there: so it is enough to give their questions again.

interface AskingTrack extends ConduitTrack {
  asked: { stretch: Stretch; room: Room }[];
}

interface KeptSeparation {
  tracks: readonly AskingTrack[];
  spacing: number;
  points: readonly (readonly UvPoint[])[];
}

/** By the way of the first track, which stays the same record until it changes */
const keptSeparations = new WeakMap<readonly UvPoint[], KeptSeparation>();

function staysSeparated(
  kept: KeptSeparation,
  tracks: readonly ConduitTrack[],
  spacing: number,
): boolean {
  const stays = (before: AskingTrack, i: number) => {
    const now = tracks[i];
    return (
      now !== undefined &&
      now.points === before.points &&
      now.isFixed === before.isFixed &&
      hasSameFields(now.from, before.from) &&
      hasSameFields(now.to, before.to) &&
      hasSameRooms(before.asked, now)
    );
  };
  return (
    kept.spacing === spacing && kept.tracks.length === tracks.length && kept.tracks.every(stays)
  );
}

function hasSameRooms(asked: AskingTrack["asked"], { areas }: ConduitTrack): boolean {
  if (asked.length === 0) return true;
  const now = areas();
  return asked.every(({ stretch, room }) => hasSameFields(room, roomAmong(now, stretch)));
}

// ── Runs ─────────────────────────────────────────────────────────────────────

interface Run {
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

const SAME = 0.01;

function runsOf(track: AskingTrack): Run[] {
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

function pointsAlong({ points }: ConduitTrack, runs: readonly Run[]): readonly UvPoint[] {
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

function moveRun(run: Run, at: number): void {
  run.at = at;
  if (run.before) run.before.end = at;
  if (run.after) run.after.start = at;
}

type Side = -1 | 0 | 1;
const sideOf = (difference: number): Side =>
  Math.abs(difference) < SAME ? 0 : difference < 0 ? -1 : 1;

const lowOf = (run: Run) => Math.min(run.start, run.end);
const highOf = (run: Run) => Math.max(run.start, run.end);
const tipOf = (run: Run, end: Side) => (end < 0 ? lowOf(run) : highOf(run));
const acrossOf = ({ isUpright }: Run, point: UvPoint) => (isUpright ? point.u : point.v);
const alongOf = ({ isUpright }: Run, point: UvPoint) => (isUpright ? point.v : point.u);

/** Where a conduit goes on beyond an end of a run: to which side, and in which run. */
function goesOn(run: Run, end: Side): { side: Side; next?: Run } {
  const isStart = run.start < run.end === end < 0;
  const next = isStart ? run.before : run.after;
  if (!next) return { side: 0 };
  return { side: sideOf((isStart ? next.start : next.end) - run.at), next };
}

/** It ends at its component, and can only stand aside with two more bends. */
function isAttached({ before, after }: Run): boolean {
  return !before || !after;
}

// ── Which of two runs lies higher ────────────────────────────────────────────

const FARTHEST_LOOK = 12;

/** Above is 1, below -1: there the second run crosses the first one's conduit less often. */
function preferredSide(a: Run, b: Run): Side {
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

// ── Lines ────────────────────────────────────────────────────────────────────

/** Shorter than that, two runs on one line only touch. */
const SHARED_LENGTH = 1;
/** Runs nearer than this read as one, even where there is no room for more. */
const LEAST_APART = 0.25;
const NARROWER = 0.6;
const NARROWINGS = 3;
/** Where there is no room, conduits pass boxes at a quarter of an inch. */
const CLOSER = obstacleClearance - 0.25;

interface Line {
  run: Run;
  at: number;
  /** From where to where it goes */
  low: number;
  high: number;
  isFixed: boolean;
  /** Those that run beside it for a while */
  beside: Line[];
  spacing: number;
  /** Known of those that had to move */
  room?: Room;
  /** How much it wants to lie above those that are now on its line */
  rise: number;
  /** In the order from below */
  rank: number;
}

/** Gives parallel runs lines of their own. False when all had one. */
function spreadRuns(runs: readonly Run[], spacing: number): boolean {
  const lines = linesOf(runs, spacing);
  const isCrowded = ({ isFixed, at, beside }: Line) =>
    !isFixed && beside.some((other) => Math.abs(other.at - at) < spacing - SAME);
  if (!lines.some(isCrowded)) return false;

  const movable = inOrder(lines.filter(({ isFixed }) => !isFixed));
  let squeezed = placeLines(movable);
  for (let round = 0; round < NARROWINGS && squeezed.length > 0; round++) {
    const tight = new Set(squeezed.flatMap((line) => [line, ...line.beside]));
    for (const line of tight) {
      line.spacing *= NARROWER;
      line.room = roomOf(line.run, CLOSER);
    }
    squeezed = placeLines(movable);
  }
  for (const line of squeezed) line.at = widestGap(line);
  let hasMoved = false;
  for (const { run, at } of movable) {
    if (Math.abs(run.at - at) < SAME) continue;
    moveRun(run, at);
    hasMoved = true;
  }
  return hasMoved;
}

interface Room {
  low: number;
  high: number;
}

function linesOf(runs: readonly Run[], spacing: number): Line[] {
  const lines = runs.map((run): Line => {
    const isFixed = run.track.isFixed === true || isAttached(run);
    const [low, high] = [lowOf(run), highOf(run)];
    return { run, at: run.at, low, high, isFixed, beside: [], spacing, rise: 0, rank: 0 };
  });
  for (const [i, b] of lines.entries()) {
    for (let k = 0; k < i; k++) {
      const a = lines[k] as Line;
      const shared = Math.min(a.high, b.high) - Math.max(a.low, b.low);
      if (shared >= SHARED_LENGTH && a.run.track !== b.run.track) joinLines(a, b);
    }
  }
  return lines;
}

function joinLines(a: Line, b: Line): void {
  a.beside.push(b);
  b.beside.push(a);
  const distance = Math.abs(a.at - b.at);
  if (a.isFixed && b.isFixed && distance < leastBetween(a, b)) {
    const free = b.run.track.isFixed ? a : b;
    free.isFixed = free.run.track.isFixed === true;
  }
  if (distance > SHARED_LENGTH) return;
  const side = preferredSide(a.run, b.run);
  a.rise -= side;
  b.rise += side;
}

/** Those that end at one side stand as close there as it asks; others only happen to meet. */
function leastBetween(a: Line, b: Line): number {
  const ends = componentEnds(b.run);
  const isOneSide = componentEnds(a.run).some((end) =>
    ends.some((other) => Math.abs(end - other) < SAME),
  );
  return isOneSide ? LEAST_APART : a.spacing / 2;
}

function componentEnds({ before, after, start, end }: Run): number[] {
  return [...(before ? [] : [start]), ...(after ? [] : [end])];
}

/**
 * How far a run can move before it meets something, or would lead back into its component; `closer`
 * than it usually passes boxes, if need be.
 */
function roomOf(run: Run, closer = 0): Room {
  const { before, after, track, isUpright, at } = run;
  const stretch = { isUpright, at, from: lowOf(run), to: highOf(run), closer };
  const found = roomAmong(track.areas(), stretch);
  track.asked.push({ stretch, room: found });
  const room = { ...found };
  if (before && !before.before) keepOff(run, before.start, track.points[0], room);
  if (after && !after.after) keepOff(run, after.end, track.points.at(-1), room);
  return room;
}

/** Where a run stands when it looks for room */
interface Stretch {
  isUpright: boolean;
  at: number;
  from: number;
  to: number;
  closer: number;
}

function roomAmong(areas: readonly UvBounds[], { isUpright, at, from, to, closer }: Stretch): Room {
  const room = { low: -Infinity, high: Infinity };
  for (const area of areas) {
    const first = isUpright ? area.minV : area.minU;
    const last = isUpright ? area.maxV : area.maxU;
    if (first > to || last < from) continue;
    const low = isUpright ? area.minU : area.minV;
    const high = isUpright ? area.maxU : area.maxV;
    // One that passes closer already may stay there.
    if (high - CLOSER < at) room.low = Math.max(room.low, Math.min(at, high - closer));
    else if (low + CLOSER > at) room.high = Math.min(room.high, Math.max(at, low + closer));
  }
  return room;
}

/** Its neighbour has to step out of the component first. */
function keepOff(run: Run, component: number, step: UvPoint | undefined, room: Room): void {
  const limit = step ? acrossOf(run, step) : component;
  const side = sideOf(component - limit);
  if (side < 0) room.low = Math.max(room.low, limit);
  else if (side > 0) room.high = Math.min(room.high, limit);
}

/** From below; those that now share a line as they should lie beside each other */
function inOrder(lines: readonly Line[]): Line[] {
  const sorted = lines.toSorted((a, b) => a.at - b.at);
  let group = 0;
  const groups = new Map<Line, number>();
  for (const [i, line] of sorted.entries()) {
    if (line.at - (sorted[i - 1] ?? line).at > SHARED_LENGTH) group += 1;
    groups.set(line, group);
  }
  const groupOf = (line: Line) => groups.get(line) ?? 0;
  sorted.sort((a, b) => groupOf(a) - groupOf(b) || a.rise - b.rise);
  for (const [rank, line] of sorted.entries()) line.rank = rank;
  return sorted;
}

/** Pushes the lines up as far as they need it, and then back into their rooms. Tells which don't fit. */
function placeLines(lines: readonly Line[]): Line[] {
  for (const line of lines) line.at = pushed(line, line.run.at, 1);
  const squeezed: Line[] = [];
  for (const line of lines.toReversed()) {
    const highest = line.at > line.run.at ? roomFor(line).high : line.at;
    line.at = pushed(line, Math.min(line.at, highest), -1);
    if (line.at < line.run.at - SAME && line.at < roomFor(line).low - SAME) squeezed.push(line);
  }
  return squeezed;
}

/** For a line that has no place in the order: between others, as far from them as its room allows. */
function widestGap(line: Line): number {
  const { low, high } = roomFor(line);
  const reach = line.beside.length * line.spacing;
  const [from, to] = [Math.max(low, line.run.at - reach), Math.min(high, line.run.at + reach)];
  const others = line.beside.map(({ at }) => at).filter((at) => at > from && at < to);
  const edges = [from, ...others.sort((a, b) => a - b), to];
  let widest = { at: line.run.at, width: 0 };
  for (const [i, end] of edges.entries()) {
    const start = edges[i - 1] ?? end;
    const width = end - start;
    if (width > widest.width + SAME) widest = { at: (start + end) / 2, width };
  }
  return widest.at;
}

function roomFor(line: Line): Room {
  line.room ??= roomOf(line.run);
  return line.room;
}

/** The next place in a direction that keeps clear of fixed lines and of those that lie behind. */
function pushed(line: Line, from: number, direction: 1 | -1): number {
  let at = from;
  for (const other of line.beside) {
    const isBehind = !other.isFixed && (line.rank - other.rank) * direction > 0;
    if (!isBehind) continue;
    const next = other.at + direction * roomBetween(line, other);
    if ((next - at) * direction > 0) at = next;
  }
  for (let i = 0; i < line.beside.length; i++) {
    const other = line.beside[i] as Line;
    const room = roomBetween(line, other);
    if (!other.isFixed || Math.abs(other.at - at) >= room - SAME) continue;
    at = other.at + direction * room;
    // It may now stand on one that it was clear of.
    i = -1;
  }
  return at;
}

function roomBetween(a: Line, b: Line): number {
  return Math.min(a.spacing, b.spacing);
}
