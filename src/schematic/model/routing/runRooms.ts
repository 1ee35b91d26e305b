import { snapValue } from "../geometry/jackPositions";
import { TOLERANCE } from "./areas";
import { laneWidth } from "./crowdedGaps";
import { type Channel, freeChannel, isSameChannel, type ObstacleField } from "./freeChannels";
import { runsOverlap } from "./laneOrder";
import { wireStub } from "./routeObstacles";
import type { MovableRun, RouteRun, RouteRunEnd } from "./routeRuns";

/** How far a run of a wire may move aside: between obstacles, its own neighbours and fixed wires. */

/** Kept from a run that can't move. */
const FIXED_DISTANCE = 2 * laneWidth;

export interface RunSurroundings {
  field: ObstacleField;
  /** By their place across. */
  fixed: readonly RouteRun[];
  snap: boolean;
  /** Whether all but the obstacles is the same as when the runs were last looked at. */
  isAsBefore: boolean;
}

/** The same record as before while the run has the same room: its lane may then be known. */
export function withRoom(run: RouteRun, surroundings: RunSurroundings): MovableRun {
  const channel = freeChannel(surroundings.field, run.line);
  if (surroundings.isAsBefore && run.latest?.channel === channel) return run.latest;
  const current = findRoom(run, channel, surroundings);
  if (!run.latest || !hasSameRoom(run.latest, current)) run.latest = current;
  return run.latest;
}

function hasSameRoom(a: MovableRun, b: MovableRun): boolean {
  return (
    a.channel === b.channel &&
    a.target === b.target &&
    isSameChannel(a.room, b.room) &&
    isSameChannel(a.widerRoom, b.widerRoom) &&
    isSameChannel(a.roomAlone, b.roomAlone)
  );
}

function findRoom(run: RouteRun, channel: Channel, { fixed, snap }: RunSurroundings): MovableRun {
  const { key, route, index, x, top, bottom } = run;
  const free = clearOfFixedRuns(run, betweenNeighbours(run, channel), fixed);
  const roomAlone = betweenNeighbours(run, channel, wireStub);
  const freeAlone = clearOfFixedRuns(run, roomAlone, fixed);

  const room = isEmpty(free) ? { low: x, high: x } : free;
  const wider = isEmpty(freeAlone) ? free : freeAlone;
  const widerRoom = {
    low: Math.min(wider.low, room.low),
    high: Math.max(wider.high, room.high),
  };

  // A detour round something is drawn as tight as it goes, any other run in the middle of its gap.
  const isDetour = top.turn === bottom.turn && top.turn !== 0;
  const tightest = top.turn < 0 ? free.low : free.high;
  const best = isDetour ? tightest : snapValue((channel.low + channel.high) / 2, snap);
  // Beside open space there is neither.
  const wanted = Number.isFinite(best) ? best : x;
  const target = Math.min(room.high, Math.max(room.low, wanted));
  // Named one by one: to spread so many runs would take longer than all the rest.
  return { key, index, x, top, bottom, route, channel, room, widerRoom, roomAlone, target };
}

function isEmpty({ low, high }: Channel): boolean {
  return low > high + TOLERANCE;
}

/** The runs before and after this one must not vanish; at a jack they keep their stub. */
function betweenNeighbours(
  { top, bottom }: RouteRun,
  channel: Channel,
  mostKept = Number.POSITIVE_INFINITY,
): Channel {
  return awayFrom(top, awayFrom(bottom, channel, mostKept), mostKept);
}

function awayFrom({ turn, far, kept }: RouteRunEnd, room: Channel, mostKept: number): Channel {
  const least = Math.min(kept, mostKept);
  const { low, high } = room;
  if (turn > 0) return { low, high: Math.min(high, far - least) };
  if (turn < 0) return { low: Math.max(low, far + least), high };
  return room;
}

function clearOfFixedRuns(run: RouteRun, room: Channel, fixed: readonly RouteRun[]): Channel {
  let { low, high } = room;
  for (const other of fixedRunsBeside(run, room, fixed)) {
    if (other.x < low - TOLERANCE || other.x > high + TOLERANCE) continue;
    const isAtSamePlace = Math.abs(other.x - run.x) <= TOLERANCE;
    const goesUp = isAtSamePlace ? high - run.x >= run.x - low : other.x < run.x;
    if (goesUp) low = other.x + FIXED_DISTANCE;
    else high = other.x - FIXED_DISTANCE;
  }
  return { low, high };
}

/** In the order of the wires, as each of them leaves less room for the next. */
function fixedRunsBeside(
  run: RouteRun,
  { low, high }: Channel,
  fixed: readonly RouteRun[],
): RouteRun[] {
  const beside: RouteRun[] = [];
  for (let i = firstFrom(fixed, low - TOLERANCE); i < fixed.length; i++) {
    const other = fixed[i] as RouteRun;
    if (other.x > high + TOLERANCE) break;
    if (other.route !== run.route && runsOverlap(run, other, 0)) beside.push(other);
  }
  return beside.length > 1 ? beside.sort((e, f) => e.route - f.route || e.index - f.index) : beside;
}

function firstFrom(runs: readonly RouteRun[], x: number): number {
  let low = 0;
  let high = runs.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((runs[middle] as RouteRun).x < x) low = middle + 1;
    else high = middle;
  }
  return low;
}
