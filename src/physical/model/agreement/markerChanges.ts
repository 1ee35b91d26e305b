import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { Scene } from "../../../foundations/model/scene";
import { followsWall } from "../walls/hangingPlaces";
import { isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import { carriesItems, isSameView, tagBubbleSide, tagItemBearing } from "../walls/wallTagGeometry";
import { isOtherPlace, RoomRecords, type Tie, tagsOf } from "./roomRecords";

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
export type MarkerChange = { now: NewMarker; was?: undefined } | { now: KnownChange; was: Tie };

type NewMarker =
  /** Marks a wall for the first time, or one more time */
  | "new"
  /** Its wall was drawn before, and had lost its marker. */
  | "again";

type KnownChange =
  /** Looks at the same as before */
  | "stayed"
  /** Sees more or less of it, from where it was */
  | "widened"
  /** Stands elsewhere, also since one end was pulled */
  | "moved"
  /** Looks another way */
  | "turned"
  /** Looks at the other face of its wall, which is drawn from there now */
  | "turnedOver"
  /** The same, where all that hangs there was drawn on the wall: its drawing stays as it is */
  | "turnedRound"
  /** "Move items": all that stands before it came along */
  | "carrying"
  /** One of several equal rooms is on its way, and the others go on to show the wall as it was. */
  | "amongRooms";

export function editedRoom(scene: Scene, before: Scene): EditedRoom {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const known = room.ties.flatMap((tie) => {
    const was = formerTie(tie, room, former);
    return was ? [[tie, was] as const] : [];
  });
  const markers = new Map<Tie, MarkerChange>(
    room.ties.map((tie) => [tie, { now: isMarkedAgain(tie, room, former) ? "again" : "new" }]),
  );
  for (const [tie, was] of known) {
    // Where all markers of a wall go the same way, the wall itself is marked otherwise.
    const isAlone = !known.some(
      ([other, from]) =>
        other !== tie && other.wall === tie.wall && !isSameView(other.tag, from.tag),
    );
    const isRoom = isAlone && room.ties.some((other) => isOtherPlace(tie, other));
    markers.set(tie, { now: changeOf(tie, was, { former, isRoom }), was });
  }
  return { room, former, markers };
}

export function newTies({ markers }: EditedRoom): Tie[] {
  return [...markers].flatMap(([tie, { was }]) => (was ? [] : tie));
}

function isMarkedAgain({ wall }: Tie, room: RoomRecords, former: RoomRecords): boolean {
  return (
    former.scene.wallElevations?.some(({ id }) => id === wall.id) === true &&
    !former.ties.some((tie) => tie.wall.id === wall.id) &&
    room.ties.filter((tie) => tie.wall === wall).length === 1
  );
}

/**
 * Where one of two tags has left the other, the place is with the one that has the items now: the one that
 * took them along, else the one that stayed.
 */
function formerTie(tie: Tie, room: RoomRecords, former: RoomRecords): Tie | undefined {
  const isSame = (one: Tie, other: Tie) =>
    one.wall.id === other.wall.id &&
    tagsOf(one).some(({ id }) => tagsOf(other).some((tag) => tag.id === id));
  const was = former.ties.find((other) => isSame(other, tie));
  if (!was) return undefined;
  const heirs = room.ties.filter((other) => isSame(other, was));
  if (heirs.length < 2) return was;
  const first = heirs.find(({ tag }) => tag.id === was.tag.id);
  const hasLeft = first && !carriesItems(first.tag, was.tag) && !isSameView(first.tag, was.tag);
  const heir = first && !hasLeft ? first : heirs.find((other) => other !== first);
  return heir === tie ? was : undefined;
}

/**
 * Degrees: a marker that is turned so nearly to the other side of its wall by hand is meant to look
 * at it from there.
 */
export const unsteadyTurn = 5;

function changeOf(
  tie: Tie,
  was: Tie,
  { former, isRoom }: { former: RoomRecords; isRoom: boolean },
): KnownChange {
  const [{ tag }, { tag: before }] = [tie, was];
  if (isSameView(tag, before)) return viewOf(tie) === viewOf(was) ? "stayed" : "widened";
  // Another tag may have taken the place of the one that was there.
  const isSameTag = tag.id === before.id;
  const isSameSide = tagBubbleSide(tag) === tagBubbleSide(before);
  if (isSameTag && isSameSide && carriesItems(tag, before)) return "carrying";
  if (isSameTag && isRoom && tag.width === before.width) return "amongRooms";
  const turn = Math.abs(normalizeAngle(tagItemBearing(tag) - tagItemBearing(before)));
  if (turn > 180 - unsteadyTurn) return isDrawnOnWall(was, former) ? "turnedRound" : "turnedOver";
  return isSameTag && turn > 0 ? "turned" : "moved";
}

function viewOf(tie: Tie): string {
  const views = tagsOf(tie).map((tag) => {
    const { center, width, depth } = tag;
    return [center.x, center.y, width, depth, tagItemBearing(tag)].join();
  });
  return views.join(" ");
}

/** Whether all that hangs on a wall was put there on its elevation, and nothing stands out in the room */
function isDrawnOnWall({ wall: drawing }: Tie, former: RoomRecords): boolean {
  return drawing.components.every((item) => {
    const twins = former.twinsOf({ drawing, item });
    const onPlans = twins.flatMap((twin) => former.withHanging(twin));
    const isOfPlan = isElevationCopy(item.id) || onPlans.some((one) => !isPlanCopy(one.item.id));
    const isNear = followsWall(item, 2 * former.centerOf({ drawing, item }).y);
    return twins.length === 0 || (!isOfPlan && isNear);
  });
}
