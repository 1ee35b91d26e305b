import { CLOSER, type Room, roomOf } from "./trackRooms";
import { highOf, isAttached, lowOf, moveRun, preferredSide, type Run, SAME } from "./trackRuns";

/** Shorter than that, two runs on one line only touch. */
const SHARED_LENGTH = 1;
/** Runs nearer than this read as one, even where there is no room for more. */
const LEAST_APART = 0.25;
const NARROWER = 0.6;
const NARROWINGS = 3;

/** Where a run is to lie among those beside it */
interface Line {
  run: Run;
  at: number;
  /** From where to where it goes */
  low: number;
  high: number;
  isFixed: boolean;
  /** To the nearest one beside it, if that is nearer than it should be; else infinite */
  gap: number;
  /** All lines of its direction, and those of them that run beside it: found when it may have to move */
  all: readonly Line[];
  beside: Neighbours | undefined;
  spacing: number;
  /** Known of those that had to move */
  room: Room | undefined;
  /** How much closer than usual it may pass boxes */
  closer: number;
  /** How much it wants to lie above those that are now on its line */
  rise: number;
  /** In the order from below */
  rank: number;
}

/** Those that run beside a line for a while: movable ones below and above it, and fixed ones */
interface Neighbours {
  lower: Line[];
  higher: Line[];
  fixed: Line[];
}

/** Gives parallel runs lines of their own. False when all had one. */
export function spreadRuns(runs: readonly Run[], spacing: number): boolean {
  const lines = linesOf(runs, spacing);
  if (!lines.some(({ isFixed, gap }) => !isFixed && gap < spacing - SAME)) return false;

  const movable = inOrder(lines.filter(({ isFixed }) => !isFixed));
  let squeezed = placeLines(movable);
  for (let round = 0; round < NARROWINGS && squeezed.length > 0; round++) {
    for (const line of new Set(squeezed.flatMap((line) => [line, ...allBeside(line)]))) {
      line.spacing *= NARROWER;
      if (line.closer === 0) line.room = undefined;
      line.closer = CLOSER;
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

function linesOf(runs: readonly Run[], spacing: number): Line[] {
  const lines: Line[] = [];
  for (const run of runs) {
    lines.push({
      run,
      at: run.at,
      low: lowOf(run),
      high: highOf(run),
      isFixed: run.track.isFixed === true || isAttached(run),
      gap: Number.POSITIVE_INFINITY,
      all: lines,
      beside: undefined,
      spacing,
      room: undefined,
      closer: 0,
      rise: 0,
      rank: 0,
    });
  }
  // Each step of a drag looks at every pair: a list of numbers is read the fastest.
  const places = lines.map(({ at }) => at);
  for (const [i, b] of lines.entries()) {
    for (let k = 0; k < i; k++) {
      if (Math.abs((places[k] as number) - b.at) >= spacing) continue;
      const a = lines[k] as Line;
      if (runsBeside(a, b)) joinLines(a, b);
    }
  }
  return lines;
}

function runsBeside(a: Line, b: Line): boolean {
  const shared = Math.min(a.high, b.high) - Math.max(a.low, b.low);
  return shared >= SHARED_LENGTH && a.run.track !== b.run.track;
}

/** Two lines that are nearer to each other than they should be */
function joinLines(a: Line, b: Line): void {
  const distance = Math.abs(a.at - b.at);
  a.gap = Math.min(a.gap, distance);
  b.gap = Math.min(b.gap, distance);
  if (a.isFixed && b.isFixed && isTooNear(a, b)) {
    const free = b.run.track.isFixed ? a : b;
    free.isFixed = free.run.track.isFixed === true;
  }
  if (distance > SHARED_LENGTH) return;
  const side = preferredSide(a.run, b.run);
  a.rise -= side;
  b.rise += side;
}

function besideOf(line: Line): Neighbours {
  line.beside ??= findNeighbours(line);
  return line.beside;
}

function findNeighbours(line: Line): Neighbours {
  const found: Neighbours = { lower: [], higher: [], fixed: [] };
  for (const other of line.all) {
    if (!runsBeside(line, other)) continue;
    const side = other.isFixed ? "fixed" : other.rank < line.rank ? "lower" : "higher";
    found[side].push(other);
  }
  return found;
}

function allBeside(line: Line): Line[] {
  const { lower, higher, fixed } = besideOf(line);
  return [...lower, ...higher, ...fixed];
}

/** Those that end at one side stand as close there as it asks; others only happen to meet. */
function isTooNear(a: Line, b: Line): boolean {
  const distance = Math.abs(a.at - b.at);
  if (distance < LEAST_APART || distance >= a.spacing / 2) return distance < LEAST_APART;
  const ends = componentEnds(b.run);
  return !componentEnds(a.run).some((end) => ends.some((other) => Math.abs(end - other) < SAME));
}

function componentEnds({ before, after, start, end }: Run): number[] {
  return [...(before ? [] : [start]), ...(after ? [] : [end])];
}

/** From below; those that now share a line as they should lie beside each other */
function inOrder(lines: Line[]): Line[] {
  lines.sort((a, b) => a.at - b.at);
  let group = 0;
  for (const [i, line] of lines.entries()) {
    if (line.at - (lines[i - 1] ?? line).at > SHARED_LENGTH) group += 1;
    line.rank = group;
  }
  lines.sort((a, b) => a.rank - b.rank || a.rise - b.rise);
  for (const [rank, line] of lines.entries()) line.rank = rank;
  return lines;
}

/** Pushes the lines up as far as they need it, and then back into their rooms. Tells which don't fit. */
function placeLines(lines: readonly Line[]): Line[] {
  const risen: Line[] = [];
  for (const line of lines) {
    if (staysAlone(line, line.run.at, risen)) line.at = line.run.at;
    else line.at = pushed(line, line.run.at, 1);
    if (line.at !== line.run.at) risen.push(line);
  }
  const moved: Line[] = [];
  const squeezed: Line[] = [];
  for (const line of lines.toReversed()) {
    const highest = line.at > line.run.at ? roomFor(line).high : line.at;
    const from = Math.min(line.at, highest);
    line.at = staysAlone(line, from, moved) ? from : pushed(line, from, -1);
    if (line.at !== line.run.at) moved.push(line);
    if (line.at < line.run.at - SAME && line.at < roomFor(line).low - SAME) squeezed.push(line);
  }
  return squeezed;
}

/** Where it has always had enough room, only a line that left its place can push it. */
function staysAlone(line: Line, at: number, moved: readonly Line[]): boolean {
  const wasAlone = at === line.run.at && line.gap === Number.POSITIVE_INFINITY;
  return wasAlone && !moved.some((other) => runsBeside(line, other));
}

/** For a line that has no place in the order: between others, as far from them as its room allows. */
function widestGap(line: Line): number {
  const { low, high } = roomFor(line);
  const beside = allBeside(line);
  const reach = beside.length * line.spacing;
  const [from, to] = [Math.max(low, line.run.at - reach), Math.min(high, line.run.at + reach)];
  const others = beside.map(({ at }) => at).filter((at) => at > from && at < to);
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
  line.room ??= roomOf(line.run, line.closer);
  return line.room;
}

/** The next place in a direction that keeps clear of fixed lines and of those that lie behind. */
function pushed(line: Line, from: number, direction: 1 | -1): number {
  let at = from;
  const { lower, higher, fixed } = besideOf(line);
  for (const other of direction > 0 ? lower : higher) {
    const next = other.at + direction * roomBetween(line, other);
    if ((next - at) * direction > 0) at = next;
  }
  for (let i = 0; i < fixed.length; i++) {
    const other = fixed[i] as Line;
    const room = roomBetween(line, other);
    if (Math.abs(other.at - at) >= room - SAME) continue;
    at = other.at + direction * room;
    // It may now stand on one that it was clear of.
    i = -1;
  }
  return at;
}

function roomBetween(a: Line, b: Line): number {
  return Math.min(a.spacing, b.spacing);
}
