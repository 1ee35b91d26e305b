import type { SceneComponent, WallTag } from "../../../foundations/model/scene";
import {
  elevationToPlan,
  isInsideWallTagView,
  planToElevation,
  tagItemBearing,
} from "../wallTags/wallTagGeometry";
import {
  hangsOnWalls,
  isAtFace,
  isTurnedTo,
  isWallBox,
  nearestOf,
  standsElsewhere,
} from "./hangingPlaces";
import { hangsOnOtherFace, isBeyondWall, standsOver } from "./partitionFaces";
import {
  type Entry,
  isOnPlan,
  isOtherPlace,
  type RoomRecords,
  type Tie,
  tagsOf,
} from "./roomRecords";
import { isPlanCopy } from "./twinCopies";

/** Which marked walls see a thing of the plan, and whose it is. */

/** Inches from the face of a thick wall to its middle. What lies flush in the other face of a thin one is further off. */
const MIDDLE_OF_WALL = 4.5;

export function isBeforeWall(tie: Tie, item: SceneComponent): boolean {
  const { placement, rotationDeg } = item;
  if (placement.type !== "absolute") return false;
  const { tag, plan } = tie;
  // Boxes are often dropped into the middle of a wall, and don't tell yet out of which face they look.
  const isInWall = (one: WallTag) =>
    isWallBox(item) &&
    (rotationDeg === undefined || isTurnedTo(one, item)) &&
    planToElevation(one, placement.pos).y > -MIDDLE_OF_WALL;
  const isSeen = (one: WallTag) =>
    isInsideWallTagView(one, placement.pos) && (isInWall(one) || !isBeyondWall(one, item));
  return (
    tagsOf(tie).some(isSeen) &&
    !plan.wallTags.some((other) => hangsOnOtherFace(item, placement.pos, { tag, other }))
  );
}

/** The wall at which an item was put on its plan, of all that see it */
export function nearestWall({ ties }: RoomRecords, { drawing, item }: Entry): Tie | undefined {
  return nearestOf(
    ties.filter((tie) => tie.plan === drawing && isBeforeWall(tie, item)),
    item,
  );
}

/**
 * Whose a plan item is, of all walls that have it: the one at which it was put, and what is made for walls
 * looks out of that. Where one wall is marked over another, it is that of the first marker.
 */
export function belongsTo(room: RoomRecords, tie: Tie, item: SceneComponent): boolean {
  const onPlan = { drawing: tie.plan, item: room.carrierOf({ drawing: tie.plan, item }) };
  const isDrawnOnPlan = room.thing(onPlan).some((one) => isOnPlan(one) && !isPlanCopy(one.item.id));
  if (!isDrawnOnPlan && room.twinsOf(onPlan).length < 2) return true;
  const walls = room
    .twinsOf(onPlan)
    .flatMap((twin) => (isBeforeWall(twin.tie, onPlan.item) ? twin.tie : []));
  const nearest = nearestOf(walls, onPlan.item);
  const first = nearest && walls.find(({ tag }) => standsOver(tag, nearest.tag));
  // What nobody has turned looks up the plan: that is no sign of another wall, unless there is one.
  const isTurned = walls.length > 1 || onPlan.item.rotationDeg !== undefined;
  return first === tie && !(isTurned && standsElsewhere(tie.tag, onPlan.item));
}

/** Whether it hangs or stands at that wall: a marker that only passes by has nothing of its own. */
export function isAtHome(room: RoomRecords, tie: Tie, item: SceneComponent): boolean {
  const onPlan = { drawing: tie.plan, item };
  const isMadeForIt = isPlanCopy(item.id) && room.twinsOf(onPlan).length < 2;
  return isMadeForIt || isAtFace(tie.tag, room.carrierOf(onPlan));
}

/**
 * The marker of an equal room may look at its wall from behind, and see what hangs in the next room. That is none of
 * what all of them have in common.
 */
export function isOfNextRoom(room: RoomRecords, tie: Tie, item: SceneComponent): boolean {
  if (isAtHome(room, tie, item)) return false;
  const isShared = (one: Tie) => room.ties.some((other) => isOtherPlace(one, other));
  const looksAlike = ({ tag }: Tie) => isTurnedTo(tie.tag, { rotationDeg: tagItemBearing(tag) });
  const owners = room.twinsOf({ drawing: tie.plan, item }).map((twin) => twin.tie);
  return (
    (isShared(tie) && hangsOnWalls(item)) ||
    owners.some(
      (owner) => looksAlike(owner) && isBeforeWall(owner, item) && [tie, owner].some(isShared),
    )
  );
}

/** Inches by which equal rooms that are marked by hand may differ */
const BY_EYE = 36;

/** Of the markers of a wall, the one that stands to another marker as `to` does to `from` in an equal room */
export function inSameRoom(
  { tag }: Tie,
  walls: readonly Tie[],
  { from, to }: Record<"from" | "to", Tie>,
): Tie | undefined {
  const { x, y } = elevationToPlan(tag, planToElevation(from.tag, to.tag.center));
  return walls.find(({ tag: { center } }) => Math.hypot(center.x - x, center.y - y) < BY_EYE);
}
