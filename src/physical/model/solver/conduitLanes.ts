import type { ConnectionEnd } from "../../../foundations/model/drawing/drawPrimitives";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { SceneConnection, Vec3 } from "../../../foundations/model/scene";

/** Where a conduit ends, and the direction out of the side of its component */
interface ConduitEnd {
  point: Vec3;
  direction: Vec3;
  /** How it can move on that side */
  offset: Pick<ConnectionEnd, "axis">;
}

interface Conduit {
  connection: SceneConnection;
  from: ConduitEnd;
  to: ConduitEnd;
}

/** Room between two runs beside each other, and the least between a run and the sides it joins */
const RUN_SPACING = 2.5;
const SIDE_GAP = 2;

/**
 * Conduits between two facing sides run across the room between them. Each gets a run of its own:
 * on one line they would read as one conduit with branches.
 *
 *    ┌──────┐           ┌──────┐
 *    └┬─┬─┬─┘           └┬─┬─┬─┘
 *   ┌─┴─┤ ├──┐    ▶   ┌──┘ │ └──┐
 *   │   │ │  │        │ ┌──┘    │
 *
 * Gives how much further from the side of its `to` end a conduit runs than it would alone.
 */
export function conduitLanes(
  conduits: readonly Conduit[],
): (connection: SceneConnection) => number {
  const runs = conduits.flatMap((conduit) => crossingRun(conduit) ?? []);
  // In a tangle two runs could push each other on for ever.
  for (let round = 0; round <= runs.length; round++) {
    if (!spreadOnce(runs, round)) break;
  }
  const lanes = new Map(runs.map((run) => [run.connection, run.away]));
  return (connection) => lanes.get(connection) ?? 0;
}

/** The part of a conduit that runs along the sides, seen from the side of its `to` end */
interface CrossingRun {
  connection: SceneConnection;
  /** Equal for all runs that can meet: those that run the same way, on the same side of boxes */
  facing: string;
  /** Where it begins and ends */
  start: number;
  end: number;
  /** The level at which it would run alone, growing away from the side */
  level: number;
  away: number;
  farthest: number;
  /** The last round in which it was moved away */
  movedIn: number;
}

function crossingRun({ connection, from, to }: Conduit): CrossingRun | null {
  const axis = (["z", "y", "x"] as const).find((name) => to.direction[name] !== 0) ?? "z";
  const sign = to.direction[axis];
  const facesOther = from.direction[axis] === -sign;
  const start = from.point[from.offset.axis];
  const end = to.point[from.offset.axis];
  if (Math.abs(sign) !== 1 || !facesOther || Math.abs(start - end) < MEETING) return null;
  const room = (from.point[axis] - to.point[axis]) * sign - 2 * SIDE_GAP;
  return {
    connection,
    facing: `${axis} ${sign}`,
    start,
    end,
    level: to.point[axis] * sign + SIDE_GAP,
    away: 0,
    farthest: Math.max(0, room),
    movedIn: 0,
  };
}

const MEETING = 0.01;

/**
 * Moves each run that lies on another one by a step. False when none did. Two that have stayed since
 * the last round need no second look: a hundred runs to one box take nearly as many rounds.
 */
function spreadOnce(runs: readonly CrossingRun[], round: number): boolean {
  let hasMoved = false;
  runs.forEach((a, i) => {
    for (let k = i + 1; k < runs.length; k++) {
      const b = runs[k];
      if (!b || Math.max(a.movedIn, b.movedIn) < round - 1 || !areOnOneLine(a, b)) continue;
      const [near, far] = isFarther(a, b) ? [b, a] : [a, b];
      const away = Math.min(far.farthest, near.level + near.away + RUN_SPACING - far.level);
      if (away <= far.away) continue;
      far.away = away;
      far.movedIn = round;
      hasMoved = true;
    }
  });
  return hasMoved;
}

function areOnOneLine(a: CrossingRun, b: CrossingRun): boolean {
  if (a.facing !== b.facing) return false;
  const distance = Math.abs(a.level + a.away - b.level - b.away);
  return distance < RUN_SPACING - MEETING && spanMeets(a, b.start, b.end);
}

function spanMeets(run: CrossingRun, from: number, to: number): boolean {
  const [left, right] = [Math.min(run.start, run.end), Math.max(run.start, run.end)];
  return Math.min(from, to) < right + MEETING && Math.max(from, to) > left - MEETING;
}

/** Of two runs the farther one is that which then crosses the other conduit less often. */
function isFarther(a: CrossingRun, b: CrossingRun): boolean {
  const crossings = (near: CrossingRun, far: CrossingRun) =>
    Number(spanMeets(far, near.start, near.start)) + Number(spanMeets(near, far.end, far.end));
  return crossings(b, a) <= crossings(a, b);
}

// ── Past the same box ────────────────────────────────────────────────────────

const MOST_ASIDE = 4 * RUN_SPACING;

/** Finds a route; `aside` says how much further than usual it passes what is in its way. */
type FindRoute = (aside: number) => Vec3[];

/**
 * Conduits that go round the same box would all pass it at one distance. One that would run on a
 * line with an earlier one passes farther away.
 */
export function separateRoutes(upAxis: "y" | "z"): (find: FindRoute) => Vec3[] {
  const taken = new Map<number, StraightRun[]>();
  const isOnOther = (run: StraightRun) => {
    const line = lineOf(run);
    for (let near = line - 1; near <= line + 1; near++) {
      if (taken.get(near)?.some((other) => isOnLineWith(run, other))) return true;
    }
    return false;
  };
  return (find) => {
    const usual = find(0);
    let runs = straightRuns(usual, upAxis);
    let path = usual;
    for (let aside = RUN_SPACING; runs.some(isOnOther); aside += RUN_SPACING) {
      path = aside > MOST_ASIDE ? usual : find(aside);
      runs = straightRuns(path, upAxis);
      if (path === usual) break;
    }
    for (const run of runs) {
      const line = lineOf(run);
      const others = taken.get(line);
      if (others) others.push(run);
      else taken.set(line, [run]);
    }
    return path;
  };
}

/** A run along an axis of the view */
interface StraightRun {
  isUpright: boolean;
  /** Where it stands across its direction, and from where to where it goes along it */
  at: number;
  from: number;
  to: number;
}

const keepRuns = keepValues<readonly StraightRun[]>();

/** Most paths are those of the last step of a drag. */
function straightRuns(path: readonly Vec3[], upAxis: "y" | "z"): readonly StraightRun[] {
  return keepRuns(path, { key: upAxis }, () =>
    path.flatMap((b, i) => {
      const a = path[i - 1];
      if (!a) return [];
      const isUpright = Math.abs(b[upAxis] - a[upAxis]) > Math.abs(b.x - a.x);
      const [at, along] = isUpright ? (["x", upAxis] as const) : ([upAxis, "x"] as const);
      const [start, end] = [a[along], b[along]];
      return [{ isUpright, at: b[at], from: Math.min(start, end), to: Math.max(start, end) }];
    }),
  );
}

/** Shorter than that, two runs on one line only touch. */
const SHARED_LENGTH = 1;

/** Runs on one line have the same number, or the next one. */
function lineOf({ at }: StraightRun): number {
  return Math.floor(at / SHARED_LENGTH);
}

function isOnLineWith(a: StraightRun, b: StraightRun): boolean {
  if (a.isUpright !== b.isUpright || Math.abs(a.at - b.at) > SHARED_LENGTH) return false;
  return Math.min(a.to, b.to) - Math.max(a.from, b.from) > SHARED_LENGTH;
}
