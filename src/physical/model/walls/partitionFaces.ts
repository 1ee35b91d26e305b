import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { Point, SceneComponent, WallTag } from "../../../foundations/model/scene";
import {
  isInsideWallTagView,
  marksSamePlace,
  planToElevation,
  tagItemBearing,
} from "../wallTags/wallTagGeometry";
import { isLinkedByTag } from "../wallTags/wallTags";
import { followsWall, hangsOnWalls, isTurnedTo, isWallBox } from "./hangingPlaces";

/**
 * A partition has two faces, each with its own room. A tag sees a little way into its wall, and there may be what
 * hangs on the other face:
 *
 *        room 101   ││   room 102
 *     ( A )      ───┤├─■          the display of 102, 6 inches behind the line of A
 */

/** Inches: no partition is thicker than that, and no corridor as narrow. */
const THICKEST = 12;

/** Inches by which the lines of both faces may cross, drawn by hand */
const CROSSED_LINES = 1;

/** Inches: a line that is drawn off its wall stays that near to the front of what hangs there. */
export const FURTHEST_OFF = 2;

/** Inches from the middle of a thing to its front, at most: deep loudspeakers are often drawn right onto their wall. */
const FRONT = 1.5;

/** Whether an item hangs on the face that the other tag marks */
export function hangsOnOtherFace(
  item: SceneComponent,
  point: Point,
  { tag, other }: Record<"tag" | "other", WallTag>,
): boolean {
  const { rotationDeg, size } = item;
  const [front, back] = [tagItemBearing(tag), tagItemBearing(other)];
  const [here, there] = [planToElevation(tag, point).y, planToElevation(other, point).y];
  // Two walls that look at each other across a corridor are as far apart as it is wide.
  const isPartition = facesAway(front, back) && here + there < CROSSED_LINES;
  if (!isPartition || !isInsideWallTagView(other, point)) return false;
  // Where both faces are marked on one line, a box set into the one stands out of the other.
  const isAtLine = (away: number) => Math.abs(away) < size.d / 2 + CROSSED_LINES;
  const isInLine = isWallBox(item) && isAtLine(here) && isAtLine(there);
  const isOwner = (one: WallTag) => isLinkedByTag(one, item.id) && isTurnedTo(one, item);
  const owner = isInLine && [tag, other].find(isOwner);
  if (owner) return owner === other;
  if (here >= 0) return false;
  // Inside the partition, a deep box may be nearer to the face that it doesn't open to.
  if (rotationDeg !== undefined && there < 0) return facesAway(rotationDeg, front);
  // In the middle of it, a box is that of the face that was marked first.
  const isBetween = isWallBox(item) && Math.abs(here - there) < CROSSED_LINES;
  return isBetween ? isLinkedByTag(other, item.id) : here < there;
}

/** Whether the other tag marks the face at which an item was put, although it still looks from behind */
export function isPutAtOtherFace(
  point: Point,
  { tag, other }: Record<"tag" | "other", WallTag>,
): boolean {
  const [here, there] = [planToElevation(tag, point).y, planToElevation(other, point)];
  const isPartition =
    facesAway(tagItemBearing(tag), tagItemBearing(other)) && here + there.y < THICKEST;
  return isPartition && there.y < 0 && -there.y < here && Math.abs(there.x) <= other.width / 2;
}

/**
 * The same where the other face isn't marked: what is made for walls tells by its turn. The line of a wall that
 * was moved may also have passed what is turned to another one.
 */
export function hangsBehind(tag: WallTag, item: SceneComponent, isOfOther: boolean): boolean {
  const { placement, rotationDeg = isOfOther ? 0 : undefined } = item;
  if (placement.type !== "absolute" || rotationDeg === undefined) return false;
  const { y } = planToElevation(tag, placement.pos);
  const isBehind = isOfOther ? followsWall(item, y) : y < -FURTHEST_OFF && hangsOnWalls(item);
  return isBehind && facesAway(rotationDeg, tagItemBearing(tag));
}

/**
 * Most things are never turned by hand. A line that is drawn off its wall still meets what hangs on that, or nearly
 * so: all that is further behind is on the other face.
 */
export function isBeyondWall(
  tag: Pick<WallTag, "center" | "bearingDeg">,
  { placement, size }: SceneComponent,
): boolean {
  if (placement.type !== "absolute") return false;
  return planToElevation(tag, placement.pos).y + Math.min(size.d / 2, FRONT) < -FURTHEST_OFF;
}

/** Whether both mark one stretch of wall, also for different elevations */
export function standsOver(tag: WallTag, other: WallTag): boolean {
  return marksSamePlace({ ...tag, wallElevationId: other.wallElevationId }, other);
}

export function facesAway(bearing: number, other: number): boolean {
  return Math.abs(normalizeAngle(bearing - other)) > 135;
}
