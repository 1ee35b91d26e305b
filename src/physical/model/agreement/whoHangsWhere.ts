import type { SceneComponent } from "../../../foundations/model/scene";
import { componentsInUse } from "../components/takeOutComponents";
import {
  followsWall,
  gapTo,
  hangsOnWalls,
  isAtWall,
  isTurnedTo,
  isWallBox,
} from "../walls/hangingPlaces";
import {
  type Entry,
  entriesIn,
  isOnPlan,
  isOtherPlace,
  type RoomRecords,
  type Tie,
  type Twin,
} from "../walls/roomRecords";
import { isElevationCopy } from "../walls/twinCopies";
import { isAtHome, isBeforeWall, nearestWall } from "../walls/wallOwners";
import { facesAway, planToElevation, tagItemBearing } from "../wallTags/wallTagGeometry";
import type { EditedRoom, MarkerChange } from "./markerChanges";
import { PlaceFollowing } from "./placeFollowing";
import { hangWithAttached, moveToWall, takeOffWall, withConduits } from "./wallChanges";
import { type Arrival, joinPlan, joinWall } from "./wallMembers";

/**
 * Who hangs where. A wall shows what its marker sees (`wallOwners.ts`). What is moved to another wall, so that it
 * hangs or stands there, goes to that, with all that is attached to it, turned alike:
 *
 *    ──■──── A            ─────── A
 *            │                    │
 *            │      ──▶           ■
 *            B                    B
 *
 * What stands free in the room stays on its elevation, whichever other marker sees it.
 */

// ── What was moved by hand ───────────────────────────────────────────────────

/** Gives what was put to another wall, or has gone there. */
export function changeWalls(edited: EditedRoom, moved: readonly Entry[]): SceneComponent[] {
  const { room } = edited;
  const free = moved.filter((one) => isOnPlan(one) && one.item.placement.type === "absolute");
  const onPlans = new Set(moved.flatMap((entry) => room.thing(entry)).filter(isOnPlan));
  return withConduits(room, () =>
    [...onPlans].flatMap((onPlan) => {
      const to = nearestWall(room, onPlan);
      const isFree = free.some(({ item }) => item === onPlan.item);
      const isPut = to && isFree && isReached(edited, { onPlan, to, isAlone: free.length === 1 });
      // Boxes go back into their wall.
      if (!to || (!isPut && isWallBox(onPlan.item))) return [];
      const from = recordLeft(room, onPlan, { to, by: isPut ? "hand" : "way" });
      if (from) moveToWall(room, onPlan, { from, to });
      if (isPut) hangWithAttached(room, onPlan, to);
      else if (from) followPlan(room, onPlan);
      return isPut || from ? onPlan.item : [];
    }),
  );
}

/** Whether a hand has brought a thing to the wall that is the nearest now. Along a wall, it keeps its distance. */
function isReached(
  { room, former }: EditedRoom,
  { onPlan, to, isAlone }: { onPlan: Entry; to: Tie; isAlone: boolean },
): boolean {
  const { drawing, item } = onPlan;
  const before = former.entriesOf(item.id).find((one) => one.drawing.id === drawing.id);
  if (!before) return false;
  const [from, center] = [former.centerOf(before), room.centerOf(onPlan)];
  const isNear = isAtWall(to.tag, item, center);
  if (nearestWall(former, before)?.wall.id === to.wall.id) {
    return isNear && !isAtWall(to.tag, item, from);
  }
  const comesToHang = hangsOnWalls(item) && followsWall(item, planToElevation(to.tag, center).y);
  if (!isNear && !comesToHang) return false;
  // Who moves a partition may begin with all that hangs there.
  return planToElevation(to.tag, from).y < 0
    ? isAlone
    : 2 * gapTo(to.tag, item, center) <= gapTo(to.tag, item, from);
}

// ── Who leaves which wall ────────────────────────────────────────────────────

interface WallChange {
  to: Tie;
  /** Put to the wall by hand, on its way past that, or seen by another marker now */
  by: "hand" | "way" | "marker";
}

/** What the wall has of a thing that this has left for another one */
function recordLeft(room: RoomRecords, onPlan: Entry, { to, by }: WallChange): Twin | undefined {
  const { item } = onPlan;
  const others = room.twinsOf(onPlan).filter(({ tie }) => tie.wall !== to.wall);
  const isKnown = room.twinBy(to, onPlan) !== undefined;
  const center = room.centerOf(onPlan);
  const isThere = by === "hand" || isAtWall(to.tag, item, center);
  const isThrough = ({ tie: { tag } }: Twin) =>
    by === "way" &&
    planToElevation(tag, center).y < 0 &&
    facesAway(tagItemBearing(tag), tagItemBearing(to.tag));
  const left = others.find(
    (twin) =>
      !isSeen(room, twin) &&
      (isThere || isThrough(twin) || (isKnown && isLoose(twin))) &&
      (by !== "marker" || isTaken(room, onPlan, twin.tie)),
  );
  // In a corner, it may still be seen by the wall on which it hung.
  const isHung = by === "hand" && !isKnown && hangsOnWalls(item);
  return left ?? (isHung ? others.find(({ tie }) => isTurnedTo(tie.tag, item)) : undefined);
}

/** No marker takes a rack out of its row, nor what hangs in an equal room, too. */
function isTaken(room: RoomRecords, onPlan: Entry, from: Tie): boolean {
  const { item } = onPlan;
  const { x, y } = planToElevation(from.tag, room.centerOf(onPlan));
  const isAway = Math.abs(x) > from.tag.width / 2 || y < 0 || !followsWall(item, y);
  return (hangsOnWalls(item) || isAway) && !room.ties.some((other) => isOtherPlace(from, other));
}

/** Whether any marker of its wall sees it, also on another plan */
function isSeen(room: RoomRecords, onWall: Entry): boolean {
  return room.twinsOf(onWall).some(({ tie, item }) => isBeforeWall(tie, item));
}

/** What was drawn on the wall stays there, and so does what something was added to. */
function isLoose({ drawing, item }: Entry): boolean {
  return isElevationCopy(item.id) && !componentsInUse(drawing).has(item.id);
}

function followPlan(room: RoomRecords, onPlan: Entry): void {
  new PlaceFollowing(room).follow([{ ...onPlan, spot: true, height: false }]);
}

/**
 * After a marker was changed: what its wall sees no more, and another one does, goes there. Gives that, in all drawings.
 * What the marker had only passed by was never of its wall.
 */
export function leaveWalls(edited: EditedRoom): SceneComponent[] {
  const { room, markers } = edited;
  const settle = (tie: Tie, onPlan: Entry): SceneComponent[] => {
    const elev = room.twinBy(tie, onPlan);
    if (!elev && !isBeforeWall(tie, onPlan.item)) return [];
    const to = nearestWall(room, onPlan);
    const from = to && recordLeft(room, onPlan, { to, by: "marker" });
    if (from) {
      const gone = room.withHanging(from).flatMap((entry) => room.thing(entry));
      moveToWall(room, onPlan, { from, to });
      followPlan(room, onPlan);
      return gone.map(({ item }) => item);
    }
    const onWall = elev && { drawing: tie.wall, item: elev };
    if (onWall && wasPassed(edited, tie, onPlan.item) && isLoose(onWall) && !isSeen(room, onWall)) {
      takeOffWall(room, tie, elev);
    }
    return [];
  };
  const isChanged = (tie: Tie) =>
    !["stayed", "movedTogether"].includes(markers.get(tie)?.now ?? "");
  const changed = room.ties.filter(isChanged);
  return withConduits(room, () =>
    changed.flatMap((tie) => entriesIn(tie.plan).flatMap((onPlan) => settle(tie, onPlan))),
  );
}

function wasPassed({ former, markers }: EditedRoom, tie: Tie, item: SceneComponent): boolean {
  const was = markers.get(tie)?.was;
  const before = was && former.find(was.plan, item.id);
  // A display on its arm is still that of its wall.
  const isOwn = hangsOnWalls(item) && isTurnedTo(tie.tag, item);
  return !!before && isBeforeWall(was, before) && !isAtHome(former, was, before) && !isOwn;
}

// ── What a drawing lacks ─────────────────────────────────────────────────────

export interface ArrivedItems {
  /** All that may be missing somewhere */
  items: Iterable<SceneComponent>;
  /** What was put where it is */
  placed: ReadonlySet<SceneComponent>;
}

/** One that is only updated finds what it lacks, and changes nothing on its plan. */
type TieChange = MarkerChange["now"] | "updated" | undefined;

/**
 * Makes the records that are missing. A new one on a wall may be missing on another plan, and what
 * was turned to its wall may stand before a second one by now.
 */
export function joinDrawings(
  room: RoomRecords,
  { items: arrived, placed }: ArrivedItems,
  changeOf: (tie: Tie) => TieChange,
): void {
  let items = new Set(arrived);
  let isFirst = true;
  while (isFirst || items.size > 0) {
    const joined: Entry[] = [];
    const join = (tie: Tie, add: typeof joinWall, isHere = (_item: SceneComponent) => true) => {
      const change = (isFirst && changeOf(tie)) || "stayed";
      const isNew = change === "new" || change === "again";
      const arrival: Arrival = {
        precedence: isNew || change === "updated" ? "wall" : "plan",
        hangs: (item) => isNew || placed.has(item),
        isPlaced: (item) => !isNew && placed.has(item),
      };
      const truths = (add === joinPlan ? tie.wall : tie.plan).components
        .filter((item) => (change !== "stayed" || items.has(item)) && isHere(item))
        .flatMap((item) => add(room, tie, item, arrival));
      new PlaceFollowing(room).follow(truths);
      joined.push(...truths.flatMap((truth) => [truth, ...room.twinsOf(truth)]));
    };
    for (const tie of room.ties) {
      join(tie, joinPlan);
      join(tie, joinWall, (item) => nearestWall(room, { drawing: tie.plan, item }) === tie);
    }
    // Others that see a thing show it as it hangs on the nearest.
    for (const tie of room.ties) join(tie, joinWall);
    items = new Set(joined.map(({ item }) => item));
    isFirst = false;
  }
}
