import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { Scene, WallTag } from "../../../foundations/model/scene";
import { componentsInUse } from "../components/takeOutComponents";
import { entriesIn, isOtherPlace, RoomRecords, type Tie, tagsOf } from "../walls/roomRecords";
import { isElevationCopy } from "../walls/twinCopies";
import { formerMarkerAt, formerMarkerOf } from "../wallTags/formerMarkers";
import { carriesItems, isLate } from "../wallTags/lateMarkers";
import {
  facesAway,
  isSameView,
  tagBubbleSide,
  tagItemBearing,
  unsteadyTurn,
} from "../wallTags/wallTagGeometry";
import { SAME_PLACE } from "./placeFollowing";

/** A room that is being edited, as all steps of the agreement see it */
export interface EditedRoom {
  room: RoomRecords;
  former: RoomRecords;
  markers: ReadonlyMap<Tie, MarkerChange>;
}

/**
 * What an edit has made of the marker of a wall. It is decided here alone; what that means for equipment
 * stands in `markerMoves.ts`.
 */
export type MarkerChange =
  /** Marks a wall for the first time, one more time, or where it has gone */
  | { now: "new"; from?: WallTag; was?: undefined }
  /** Was copied, with what it shows: the rest of what it lies over isn't meant */
  | { now: "pasted"; from?: undefined; was?: undefined }
  /** Marks a wall that its plan had lost, and whose drawing tells where that was */
  | { now: "again"; from: WallTag; was?: undefined }
  | { now: KnownChange; from: WallTag; was: Tie };

type KnownChange =
  /** Looks at the same as before */
  | "stayed"
  /** Sees more or less of it, from where it was */
  | "widened"
  /** Looks at it from elsewhere: the elevation is measured anew, and what stands on the plan stays there */
  | "moved"
  /** The same, from the other face of its wall */
  | "turnedOver"
  /** Has come to the side from which the wall is drawn: its plan follows, and the elevation stays */
  | "putRight"
  /** A hand has moved it with what stands there, as after Select All */
  | "movedTogether"
  /** "Move items", here or on another plan before: all that stands before it came along */
  | "carrying"
  /** One of several equal rooms is on its way, and the others go on to show the wall as it was. */
  | "amongRooms";

export function editedRoom(scene: Scene, before: Scene): EditedRoom {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const known = new Map(room.ties.map((tie) => [tie, formerTie(tie, room, former)]));
  // Where all markers of a wall go the same way, or one is drawn again, the wall itself is marked otherwise.
  const hasMoved = (tie: Tie) => {
    const was = known.get(tie);
    return was ? !isSameView(tie.tag, was.tag) : !former.tieOf(tie.tag.id);
  };
  const markers = room.ties.map((tie): [Tie, MarkerChange] => {
    const was = known.get(tie);
    if (!was) return [tie, newMarker(tie, room, former)];
    const isAlone = !othersOf(tie, room).some(hasMoved);
    return [tie, { now: changeOf(tie, was, { room, former, isAlone }), from: was.tag, was }];
  });
  return { room, former, markers: new Map(markers) };
}

/** All other markers of its wall */
function othersOf(tie: Tie, { ties }: RoomRecords): Tie[] {
  return ties.filter((other) => other !== tie && other.wall === tie.wall);
}

function newMarker(tie: Tie, room: RoomRecords, former: RoomRecords): MarkerChange {
  if (tie.tag.componentLinks?.length) return { now: "pasted" };
  const isSame = ({ plan, wall }: Tie) => plan.id === tie.plan.id && wall.id === tie.wall.id;
  const isKnown = former.ties.some(isSame) || room.ties.filter(isSame).length > 1;
  const from = formerMarkerOf(tie.wall, tie.tag);
  if (isKnown || !from) return { now: "new" };
  const isSameWall = othersOf(tie, room).length > 0 || !!formerMarkerAt(tie.wall, tie.tag);
  return { now: isSameWall && !isLate(room, tie, from) ? "again" : "new", from };
}

/**
 * Where one of two tags has left the other, the place is with the one that has the items now: the one that
 * took them along, else the one that stayed.
 */
function formerTie(tie: Tie, room: RoomRecords, former: RoomRecords): Tie | undefined {
  const isSame = (one: Tie, other: Tie) =>
    one.wall.id === other.wall.id &&
    tagsOf(one).some(({ id }) => tagsOf(other).some((tag) => tag.id === id));
  // Who deletes the last version of a plan is back at the marker of the one before.
  const isReplaced = ({ plan, wall, tag }: Tie) =>
    plan.id === tie.plan.id && wall.id === tie.wall.id && !room.tieOf(tag.id);
  const was = former.ties.find((other) => isSame(other, tie)) ?? former.ties.find(isReplaced);
  if (!was) return undefined;
  const heirs = room.ties.filter((other) => isSame(other, was));
  if (heirs.length < 2) return was;
  const first = heirs.find(({ tag }) => tag.id === was.tag.id);
  const isThere = first && (isSameView(first.tag, was.tag) || carriesItems(room, first, was.tag));
  const heir = isThere ? first : heirs.find((other) => other !== first);
  return heir === tie ? was : undefined;
}

function changeOf(
  tie: Tie,
  was: Tie,
  { room, former, isAlone }: Record<"room" | "former", RoomRecords> & { isAlone: boolean },
): KnownChange {
  const [{ tag }, { tag: before }] = [tie, was];
  if (isSameView(tag, before)) return viewOf(tie) === viewOf(was) ? "stayed" : "widened";
  // Another tag may have taken the place of the one that was there.
  const isSameTag = tag.id === before.id;
  const isSameSide = tagBubbleSide(tag) === tagBubbleSide(before);
  if (isSameTag && isAlone) {
    if (isSameSide && carriesItems(room, tie, before)) return "carrying";
    const isRoom = room.ties.some((other) => isOtherPlace(tie, other));
    if (isRoom && tag.width === before.width) return "amongRooms";
  }
  if (wentWithItems(tie, was, { room, former })) return "movedTogether";
  const turn = Math.abs(normalizeAngle(tagItemBearing(tag) - tagItemBearing(before)));
  if (turn < 180 - unsteadyTurn) return "moved";
  return isDrawnFirst(was) || isFromBehind(was, former) ? "putRight" : "turnedOver";
}

/** Whether anything has gone the same way */
function wentWithItems(
  { tag, plan }: Tie,
  was: Tie,
  { room, former }: Record<"room" | "former", RoomRecords>,
): boolean {
  if (tagItemBearing(tag) !== tagItemBearing(was.tag)) return false;
  const way = { x: tag.center.x - was.tag.center.x, y: tag.center.y - was.tag.center.y };
  return entriesIn(plan).some((entry) => {
    const before = former.find(was.plan, entry.item.id);
    if (!before || before === entry.item) return false;
    const from = former.centerOf({ drawing: was.plan, item: before });
    const to = room.centerOf(entry);
    return Math.hypot(to.x - from.x - way.x, to.y - from.y - way.y) < SAME_PLACE;
  });
}

/** Whether all of it was drawn on the elevation, and the plan has added nothing to that */
function isDrawnFirst({ plan, wall, tag }: Tie): boolean {
  const needed = componentsInUse(plan);
  return (
    wall.components.length > 0 &&
    !wall.components.some(({ id }) => isElevationCopy(id)) &&
    !tag.componentLinks?.some(({ planComponentId }) => needed.has(planComponentId))
  );
}

/** Of several plans with a wall, the first one tells from which side it is drawn. */
function isFromBehind({ plan, wall, tag }: Tie, { ties }: RoomRecords): boolean {
  const first = ties.find((tie) => tie.wall === wall);
  return (
    first !== undefined &&
    first.plan !== plan &&
    facesAway(tagItemBearing(first.tag), tagItemBearing(tag))
  );
}

function viewOf(tie: Tie): string {
  const views = tagsOf(tie).map((tag) => {
    const { center, width, depth } = tag;
    return [center.x, center.y, width, depth, tagItemBearing(tag)].join();
  });
  return views.join(" ");
}
