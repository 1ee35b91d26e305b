import { clamp } from "../../../../foundations/model/geometry/clamp";
import { snapValue } from "../../geometry/schematicGrid";
import { type Area, meetsAny, TOLERANCE } from "../areas";
import { laneWidth } from "../crowdedGaps";
import { freeChannel, type ObstacleField, type Room } from "../freeChannels";
import { runsOverlap } from "./laneOrder";
import type { MovableRun, RouteRun, RouteRunEnd } from "./routeRuns";
import { firstFrom } from "./sortedLists";

/** How far a run of a wire may move aside: between obstacles, its own neighbours and fixed wires. */

/** Kept from a run that can't move. */
const FIXED_DISTANCE = 2 * laneWidth;

export interface RunSurroundings {
  field: ObstacleField;
  /** With less room around the obstacles. */
  nearField: ObstacleField;
  /** By their place across. */
  fixed: readonly RouteRun[];
  /** Where obstacles or fixed runs have come or gone since the runs were last looked at. */
  changes: readonly Area[];
  snap: boolean;
}

/** The same record as before while the run has the same room: its lane is then known. */
export function withRoom(run: RouteRun, surroundings: RunSurroundings): MovableRun {
  const { channel, latest, x, top, bottom } = run;
  if (latest && channel && !meetsAny(surroundings.changes, channel)) return latest;
  // Whatever changes the room at a distance from devices changes the one close to them too.
  const line = { x, y0: top.y, y1: bottom.y };
  run.channel = freeChannel(surroundings.nearField, line);
  const channels = {
    usual: roomIn(freeChannel(surroundings.field, line)),
    wider: roomIn(run.channel),
  };
  const current = findRoom(run, channels, surroundings);
  if (latest && hasSameRoom(latest, current)) return latest;
  run.latest = current;
  return current;
}

function roomIn({ x0, x1 }: Area): Room {
  return { low: x0, high: x1 };
}

function hasSameRoom(a: MovableRun, b: MovableRun): boolean {
  return (
    a.target === b.target && isSameRoom(a.room, b.room) && isSameRoom(a.widerRoom, b.widerRoom)
  );
}

function isSameRoom(a: Room, b: Room): boolean {
  return a.low === b.low && a.high === b.high;
}

function findRoom(
  run: RouteRun,
  channels: { usual: Room; wider: Room },
  { fixed, snap }: RunSurroundings,
): MovableRun {
  const { key, inList, index, x, top, bottom } = run;
  const free = clearOfFixedRuns(run, betweenNeighbours(run, channels.usual), fixed);
  const closer = clearOfFixedRuns(run, betweenNeighbours(run, channels.wider, laneWidth), fixed);

  const room = isEmpty(free) ? { low: x, high: x } : free;
  const wider = isEmpty(closer) ? free : closer;
  const widerRoom = {
    low: Math.min(wider.low, room.low),
    high: Math.max(wider.high, room.high),
  };

  // A detour round something is drawn as tight as it goes, any other run in the middle of its gap.
  const isDetour = top.turn === bottom.turn && top.turn !== 0;
  const tightest = top.turn < 0 ? free.low : free.high;
  const middle = (channels.usual.low + channels.usual.high) / 2;
  const best = isDetour ? tightest : snapValue(middle, snap);
  // Beside open space there is neither.
  const wanted = Number.isFinite(best) ? best : x;
  const target = clamp(wanted, room.low, room.high);
  // Named one by one: to spread so many runs would take longer than all the rest.
  return { key, index, x, top, bottom, inList, room, widerRoom, target };
}

function isEmpty({ low, high }: Room): boolean {
  return low > high + TOLERANCE;
}

/** The runs before and after this one must not vanish; at a jack they keep their stub. */
function betweenNeighbours(
  { top, bottom }: RouteRun,
  channel: Room,
  mostKept = Number.POSITIVE_INFINITY,
): Room {
  return awayFrom(top, awayFrom(bottom, channel, mostKept), mostKept);
}

function awayFrom({ turn, far, kept }: RouteRunEnd, room: Room, mostKept: number): Room {
  const least = Math.min(kept, mostKept);
  const { low, high } = room;
  if (turn > 0) return { low, high: Math.min(high, far - least) };
  if (turn < 0) return { low: Math.max(low, far + least), high };
  return room;
}

function clearOfFixedRuns(run: RouteRun, room: Room, fixed: readonly RouteRun[]): Room {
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
  { low, high }: Room,
  fixed: readonly RouteRun[],
): RouteRun[] {
  const beside: RouteRun[] = [];
  for (let i = firstFrom(fixed, low - TOLERANCE); i < fixed.length; i++) {
    const other = fixed[i] as RouteRun;
    if (other.x > high + TOLERANCE) break;
    if (other.inList !== run.inList && runsOverlap(run, other, 0)) beside.push(other);
  }
  return beside.length > 1
    ? beside.sort((e, f) => e.inList.place - f.inList.place || e.index - f.index)
    : beside;
}
