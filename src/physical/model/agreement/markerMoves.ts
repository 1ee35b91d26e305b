import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { Point, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import {
  carriesItems,
  defaultTagDepth,
  isSameView,
  planToElevation,
  tagItemBearing,
  tagViewMargin,
} from "../walls/wallTagGeometry";
import { isLinkedByTag } from "../walls/wallTags";
import type { Truth } from "./followPlaces";
import { isOtherPlace, type RoomRecords, type Tie } from "./roomRecords";
import { isBeforeWall } from "./wallMembers";

/**
 * Degrees: a marker that is turned so nearly to the other side of its wall by hand is meant to look
 * at it from there.
 */
const UNSTEADY_TURN = 5;

export interface MarkerTruth extends Truth {
  /** How the item is turned on the plan now, if it goes with the tag */
  turned?: { item: SceneComponent; rotationDeg: number };
}

/**
 * When a wall tag was moved or turned, its elevation looks at another part of the plan. Either the
 * plan items go with it, or they stay and the elevation is redrawn from them. Gives a list for each
 * tag: what the one in front says of an item holds.
 */
export function truthsOfMarkers(
  room: RoomRecords,
  before: RoomRecords,
  { isDragging }: { isDragging: boolean },
): MarkerTruth[][] {
  const { view, activePlanDocumentId } = room.scene;
  const isInFront = ({ plan }: Tie) => view.active === "plan" && plan.id === activePlanDocumentId;
  const inOrder = [...room.ties.filter(isInFront), ...room.ties.filter((tie) => !isInFront(tie))];
  return inOrder.map((tie) => {
    const former = room.formerTie(tie, before);
    if (!former || isSameView(tie.tag, former.tag)) return [];
    const isAmongRooms = isMovedAmongRooms(room, tie, before);
    // Moved within its room, the tag takes all of it along: the others show the same wall. What it has left
    // in another room is no longer tied to it.
    const staysInRoom = isAmongRooms && !isDragging;
    const isFromBehind = isSeenFromBehind(tie.tag, former.tag);
    const { plan: drawing, tag } = tie;
    // Another tag may have taken the place of the one that was moved.
    const isSameTag = tag.id === former.tag.id;
    const takesItems = isSameTag && carriesItems(tag, former.tag);
    const isTurned =
      isSameTag && !isFromBehind && tagItemBearing(tag) !== tagItemBearing(former.tag);
    const isTurnedOver = isMirrored(room, tie, before);
    return drawing.components.flatMap((item): MarkerTruth | [] => {
      const elev = room.twinBy(tie, { drawing, item });
      if (!elev) return [];
      const isTaken = isPlanCopy(item.id)
        ? takesItems || isAmongRooms
        : (takesItems || staysInRoom) &&
          isOwnItem(former, item) &&
          stoodBeforeWall(before, former, item);
      if (isAmongRooms && !isTaken && isDragging) return [];
      // Boxes turn with the wall that they are set into. Put back into it from where they were,
      // they would move together, and stay so when the tag is turned back.
      const goesWithWall = isTurned
        ? room.isSetIntoWall({ drawing: tie.wall, item: elev })
        : isFromBehind && isNearWall(room, tie, item);
      const staysOnPlan = !isTaken && !goesWithWall;
      if (staysOnPlan) return { drawing, item, spot: true, height: false };
      return truthOfPair(room, tie, {
        ...{ plan: item, elev, former, before },
        isFromBehind,
        isTurnedOver,
      });
    });
  });
}

/**
 * A tag of one of several equal rooms was moved as a whole: it may be on its way to another room. What is
 * on the plan for it alone goes along, and the wall stays as it is drawn.
 */
export function isMovedAmongRooms(room: RoomRecords, tie: Tie, before: RoomRecords): boolean {
  const hasMoved = (one: Tie) => {
    const former = room.formerTie(one, before);
    return former !== undefined && !isSameView(one.tag, former.tag);
  };
  const isOfWall = (other: Tie) => other !== tie && other.wall === tie.wall;
  const was = room.formerTie(tie, before)?.tag;
  return (
    was?.id === tie.tag.id &&
    was.width === tie.tag.width &&
    room.ties.some((other) => isOtherPlace(tie, other)) &&
    hasMoved(tie) &&
    // Where all go the same way, the wall itself is marked otherwise.
    !room.ties.some((other) => isOfWall(other) && hasMoved(other))
  );
}

/** Where one wall was marked over another, or copied, what both show goes with the first. */
function isOwnItem({ plan, tag }: Tie, { id }: SceneComponent): boolean {
  const isAlike = (other: WallTag) =>
    Math.abs(normalizeAngle(tagItemBearing(other) - tagItemBearing(tag))) <= 45;
  const first = plan.wallTags.find((other) => isLinkedByTag(other, id) && isAlike(other));
  return !first || first.wallElevationId === tag.wallElevationId;
}

function stoodBeforeWall(before: RoomRecords, former: Tie, { id }: SceneComponent): boolean {
  const item = before.find(former.plan, id);
  return !!item && isBeforeWall(former, before.carrierOf({ drawing: former.plan, item }));
}

interface TurnedPair {
  plan: SceneComponent;
  elev: SceneComponent;
  /** The tag and its drawings as they were */
  former: Tie;
  before: RoomRecords;
  isFromBehind: boolean;
  isTurnedOver: boolean;
}

/** The plan item goes with its tag, and takes its place from the elevation. */
function truthOfPair(
  room: RoomRecords,
  tie: Tie,
  { plan, elev, former, before, isFromBehind, isTurnedOver }: TurnedPair,
): MarkerTruth {
  const planBefore = before.find(former.plan, plan.id) ?? plan;
  const turn = tagItemBearing(tie.tag) - tagItemBearing(former.tag);
  const turned = { item: plan, rotationDeg: (planBefore.rotationDeg ?? 0) + turn };
  const truth = { drawing: tie.wall, item: elev, turned, spot: true, height: false };
  if (!isFromBehind || !isNearWall(room, tie, plan)) return truth;

  // All comes to the other face of the wall.
  const elevBefore = before.find(former.wall, elev.id) ?? elev;
  const center = before.centerOf({ drawing: former.wall, item: elevBefore });
  const { x } = isTurnedOver ? seenFromTag(room, tie, plan) : center;
  return { ...truth, center: { ...center, x } };
}

/**
 * The viewer stands on the other side of the wall now, and right is left. A wall that was drawn on
 * its elevation stays as it was drawn. If anything there was born on a plan, or stands too far out
 * to hang on either face, all keeps its spot along the wall, and the elevation is turned over.
 */
export function isMirrored(room: RoomRecords, tie: Tie, before: RoomRecords): boolean {
  const former = room.formerTie(tie, before);
  if (!former || !isSeenFromBehind(tie.tag, former.tag)) return false;
  if (isMovedAmongRooms(room, tie, before)) return false;
  const { plan: drawing } = tie;
  return drawing.components.some((item) => {
    const elev = room.twinBy(tie, { drawing, item });
    return elev !== undefined && (isElevationCopy(elev.id) || !isNearWall(room, tie, item));
  });
}

/** Whether the viewer has gone round the wall. One that is turned by any other angle is another wall. */
export function isSeenFromBehind(tag: WallTag, before: WallTag): boolean {
  const turn = normalizeAngle(tagItemBearing(tag) - tagItemBearing(before));
  return Math.abs(turn) > 180 - UNSTEADY_TURN;
}

function isNearWall(room: RoomRecords, tie: Tie, plan: SceneComponent): boolean {
  const { depth = defaultTagDepth } = tie.tag;
  return Math.abs(seenFromTag(room, tie, plan).y) <= depth + tagViewMargin;
}

function seenFromTag(room: RoomRecords, { tag, plan: drawing }: Tie, item: SceneComponent): Point {
  return planToElevation(tag, room.centerOf({ drawing, item }));
}
