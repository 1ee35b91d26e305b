import type { Point, SceneComponent, WallTag } from "../../../foundations/model/scene";
import {
  elevationToPlan,
  facesAway,
  isInsideWallTagView,
  marksSamePlace,
  planToElevation,
  tagItemBearing,
} from "../wallTags/wallTagGeometry";
import { isLinkedByTag } from "../wallTags/wallTags";
import {
  distanceFromWall,
  FURTHEST_OFF,
  hangsOnWalls,
  isAtFace,
  isWallBox,
  nearestOf,
} from "./hangingPlaces";
import { type Entry, type RoomRecords, type Tie, tagsOf } from "./roomRecords";
import { isPlanCopy } from "./twinCopies";

/** Which marked walls see a thing of the plan, and whose it is. */

/** What its marker sees, and what doesn't stand at the other face of a partition */
export function isBeforeWall(tie: Tie, item: SceneComponent): boolean {
  const { placement } = item;
  if (placement.type !== "absolute") return false;
  const { pos } = placement;
  const { tag, plan } = tie;
  return (
    tagsOf(tie).some((one) => isInsideWallTagView(one, pos)) &&
    !isAtOtherFace(item, pos, { tag, others: plan.wallTags })
  );
}

/** Inches by which the lines of both faces of a partition may cross, drawn by hand */
const CROSSED_LINES = 1;

/** Inches from the middle of a thing to its front, at most: deep loudspeakers are often drawn right onto their wall. */
const FRONT = 1.5;

/**
 * A marker sees a little way into its wall, and there may be what stands at the other face:
 *
 *        room 101   ││   room 102
 *     ( A )      ───┤├─■          the display of 102, 6 inches behind the line of A
 *
 * Where that is marked, too, a thing is at the nearer one, unless it was turned inside the wall: then it looks out of
 * its own.
 */
export function isAtOtherFace(
  item: SceneComponent,
  point: Point,
  { tag, others = [] }: { tag: TagLine; others?: readonly WallTag[] },
): boolean {
  const { rotationDeg } = item;
  const here = planToElevation(tag, point).y;
  const away = (y: number) => Math.abs(y - distanceFromWall(item, 0));
  const isNearer = (other: WallTag) => {
    const there = planToElevation(other, point).y;
    // Two walls that look at each other across a corridor are as far apart as it is wide.
    const isPartition =
      facesAway(tagItemBearing(tag), tagItemBearing(other)) && here + there < CROSSED_LINES;
    if (!isPartition || !isInsideWallTagView(other, point)) return false;
    const isInside = isWallBox(item) || Math.max(here, there) < 0;
    if (isInside && rotationDeg !== undefined) return facesAway(rotationDeg, tagItemBearing(tag));
    const further = away(here) - away(there);
    return further > (isLinkedByTag(other, item.id) ? -CROSSED_LINES : CROSSED_LINES);
  };
  // A partition is moved marker by marker, and what hangs there may be moved last.
  const isLeftBehind = (other: WallTag) =>
    isLinkedByTag(other, item.id) &&
    !isInsideWallTagView(other, point) &&
    facesAway(rotationDeg ?? 0, tagItemBearing(tag)) &&
    (isWallBox(item) || here < 0);
  if (others.some((other) => isNearer(other) || isLeftBehind(other))) return true;
  // What is made for walls hangs on one, or in it: nothing of it is further behind the line.
  const deepest = isWallBox(item)
    ? MIDDLE_OF_WALL
    : FURTHEST_OFF + Math.min(item.size.d / 2, FRONT);
  return hangsOnWalls(item) && here < -deepest;
}

type TagLine = Parameters<typeof planToElevation>[0];

/** Inches from the face of a thick wall to its middle. What lies flush in the other face of a thin one is further off. */
const MIDDLE_OF_WALL = 4.5;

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
  const walls = room
    .twinsOf(onPlan)
    .flatMap((twin) => (isBeforeWall(twin.tie, onPlan.item) ? twin.tie : []));
  const nearest = nearestOf(walls, onPlan.item);
  const first =
    nearest &&
    walls.find(({ tag }) =>
      marksSamePlace({ ...tag, wallElevationId: nearest.tag.wallElevationId }, nearest.tag),
    );
  return first === tie;
}

/** Whether it hangs or stands at that wall: a marker that only passes by has nothing of its own. */
export function isAtHome(room: RoomRecords, tie: Tie, item: SceneComponent): boolean {
  const onPlan = { drawing: tie.plan, item };
  const isMadeForIt = isPlanCopy(item.id) && room.twinsOf(onPlan).length < 2;
  return isMadeForIt || isAtFace(tie.tag, room.carrierOf(onPlan));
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
