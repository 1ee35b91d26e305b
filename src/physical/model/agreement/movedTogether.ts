import { comesBack, followsWall, hangsOnWalls, isWallBox } from "../walls/hangingPlaces";
import { hangsBehind } from "../walls/partitionFaces";
import {
  type Drawing,
  type Entry,
  isOnPlan,
  type RoomRecords,
  type Tie,
} from "../walls/roomRecords";
import { isAtHome, isBeforeWall, nearestWall } from "../walls/wallOwners";
import { planToElevation } from "../wallTags/wallTagGeometry";
import type { EditedRoom } from "./markerChanges";

/**
 * What a hand has moved together on a plan stays together. Who moves a partition begins with what hangs there, and
 * passes other walls with it: the panel in the corner isn't put onto the north wall, which was as near before.
 *
 *   ──────────────────          ──────────────────
 *     ■│                  ──▶     │         ■
 *     ■│ partition                │         ■
 */
export interface MovedTogether {
  /** The wall onto which it was put */
  onto?: Tie;
  /** The walls that go on to have theirs, since some of that is before no other one */
  keeping: ReadonlySet<Drawing>;
}

export function movedTogether(edited: EditedRoom, moved: readonly Entry[]): MovedTogether {
  const free = moved.filter((one) => isOnPlan(one) && one.item.placement.type === "absolute");
  const hanging = free.filter(({ item }) => hangsOnWalls(item));
  const all = hanging.length > 0 ? hanging : free;
  const reached = all.map((entry) => wallReached(edited, entry, { isAlone: all.length === 1 }));
  const [onto, ...others] = new Set(reached);
  if (onto && others.length === 0) return { onto, keeping: new Set() };
  // Boxes go back into their walls by themselves.
  const loose = free.length > 1 ? free.filter(({ item }) => !isWallBox(item)) : [];
  return { keeping: new Set(loose.flatMap((entry) => wallsLeft(edited, entry))) };
}

/** Whether it went at least half the way to the wall before which it is now. Along its own one, it keeps its distance. */
function wallReached(
  { room, former }: EditedRoom,
  entry: Entry,
  { isAlone }: { isAlone: boolean },
): Tie | undefined {
  const { item } = entry;
  const before = formerEntry(former, entry);
  const wall = nearestWall(room, entry);
  if (!wall || !before) return undefined;
  const from = planToElevation(wall.tag, former.centerOf(before)).y;
  const to = planToElevation(wall.tag, room.centerOf(entry)).y;
  if (!followsWall(item, to)) return undefined;
  const isOwn = nearestWall(former, before)?.wall.id === wall.wall.id;
  if (isOwn) return comesBack(item, from, to) ? wall : undefined;
  // Nobody takes all that hangs on one face of a partition over to the other.
  const isBrought = from < 0 ? isAlone || !followsWall(item, from) : 2 * Math.abs(to) <= from;
  return isBrought ? wall : undefined;
}

/** The walls of a thing that is before none now, or behind one. What was copied over a wall was never of that. */
function wallsLeft({ room, former, markers }: EditedRoom, entry: Entry): Drawing[] {
  const before = formerEntry(former, entry);
  const wall = nearestWall(room, entry);
  if (!before || (wall && !hangsBehind(wall.tag, entry.item, true))) return [];
  return room.twinsOf(entry).flatMap(({ tie, drawing }) => {
    const was = markers.get(tie)?.was;
    const isGuest = was && isBeforeWall(was, before.item) && !isAtHome(former, was, before.item);
    return isGuest ? [] : drawing;
  });
}

function formerEntry(former: RoomRecords, { drawing, item }: Entry): Entry | undefined {
  return former.entriesOf(item.id).find((one) => one.drawing.id === drawing.id);
}
