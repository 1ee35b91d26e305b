import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import {
  blockedArea,
  type ConduitObstacles,
  type Obstacle,
  obstacleClearance,
} from "./conduitObstacles";
import { acrossOf, highOf, lowOf, type Run, sideOf } from "./trackRuns";

/** How far the runs of conduits can move aside before they meet something */
export interface Room {
  low: number;
  high: number;
}

/** Where a run stands when it looks for room */
interface Stretch {
  isUpright: boolean;
  at: number;
  from: number;
  to: number;
  closer: number;
}

/** What a run was told that looked for room. It holds until something there changes. */
export interface Answer {
  stretch: Stretch;
  room: Room;
}

/** Where there is no room, conduits pass boxes at a quarter of an inch. */
export const CLOSER = obstacleClearance - 0.25;

/**
 * How far a run can move before it meets something, or would lead back into its component; `closer`
 * than it usually passes boxes, if need be.
 */
export function roomOf(run: Run, closer: number): Room {
  const { before, after, track, isUpright, at } = run;
  const stretch = { isUpright, at, from: lowOf(run), to: highOf(run), closer };
  const known = track.known.find((answer) => isSameStretch(answer.stretch, stretch));
  const found = known?.room ?? roomAmong(track.areas(), stretch);
  track.asked.push({ stretch, room: found });
  const room = { ...found };
  if (before && !before.before) keepOff(run, before.start, track.points[0], room);
  if (after && !after.after) keepOff(run, after.end, track.points.at(-1), room);
  return room;
}

function isSameStretch(a: Stretch, b: Stretch): boolean {
  const isSamePlace = a.at === b.at && a.from === b.from && a.to === b.to;
  return isSamePlace && a.isUpright === b.isUpright && a.closer === b.closer;
}

export function roomAmong(areas: readonly UvBounds[], stretch: Stretch): Room {
  const { isUpright, at, closer } = stretch;
  const room = { low: -Infinity, high: Infinity };
  for (const area of areas) {
    if (!isBeside(stretch, area)) continue;
    const low = isUpright ? area.minU : area.minV;
    const high = isUpright ? area.maxU : area.maxV;
    // One that passes closer already may stay there.
    if (high - CLOSER < at) room.low = Math.max(room.low, Math.min(at, high - closer));
    else if (low + CLOSER > at) room.high = Math.min(room.high, Math.max(at, low + closer));
  }
  return room;
}

function isBeside({ isUpright, from, to }: Stretch, area: UvBounds): boolean {
  return isUpright ? area.minV <= to && area.maxV >= from : area.minU <= to && area.maxU >= from;
}

/** Its neighbour has to step out of the component first. */
function keepOff(run: Run, component: number, step: UvPoint | undefined, room: Room): void {
  const limit = step ? acrossOf(run, step) : component;
  const side = sideOf(component - limit);
  if (side < 0) room.low = Math.max(room.low, limit);
  else if (side > 0) room.high = Math.min(room.high, limit);
}

/** Tells the answers that nothing has to do with that has changed since. */
export function answersThatHold(
  obstacles: ConduitObstacles,
  before: readonly Obstacle[] = [],
): (answer: Answer) => boolean {
  const areas = obstacles
    .changesSince(before)
    ?.flatMap(({ id, ...boxes }) =>
      [boxes.before, boxes.box].map((box) => blockedArea({ id, box })),
    );
  return ({ stretch }) => areas?.every((area) => !isBeside(stretch, area)) ?? false;
}
