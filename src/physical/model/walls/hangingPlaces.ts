import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type {
  ComponentKind,
  Point,
  SceneComponent,
  WallTag,
} from "../../../foundations/model/scene";
import { defaultMounting, isSurfaceMounted, usualHeight } from "../components/mounting";
import {
  defaultTagDepth,
  planToElevation,
  tagItemBearing,
  tagViewMargin,
} from "../wallTags/wallTagGeometry";

/** How the things that come to a wall hang on it. */

/** Inches between the wall and what hangs on it */
const WALL_GAP = 0.5;

/** Inches from the wall within which a hand puts something onto it */
export const NEAR_WALL = 3;

/** Inches: a line that is drawn off its wall stays that near to the front of what hangs there. */
export const FURTHEST_OFF = 2;

const wallFaceKinds: readonly ComponentKind[] = ["display", "touchPanel", "mount"];

export function isWallBox({ kind }: SceneComponent): boolean {
  return defaultMounting(kind) === "recessed";
}

/** Whether it is made for walls, and stands nowhere else */
export function hangsOnWalls(item: SceneComponent): boolean {
  return wallFaceKinds.includes(item.kind) || isWallBox(item);
}

/** Whether an item was put onto the line of a wall before that was drawn: it stands before it, or right on it. */
export function isOnLine(tag: WallTag, item: SceneComponent): boolean {
  if (item.placement.type !== "absolute") return false;
  const { y } = planToElevation(tag, item.placement.pos);
  return y > -UNSTEADY_HAND && y < item.size.d / 2 + UNSTEADY_HAND;
}

/** Whether it hangs there the wrong way round: most symbols look alike from both sides, and don't show it. */
export function looksIntoWall(tag: WallTag, item: SceneComponent): boolean {
  const { kind, placement, rotationDeg = 0, size } = item;
  if (placement.type !== "absolute" || kind === "rack" || isWallBox(item)) return false;
  const { y } = planToElevation(tag, placement.pos);
  const turn = Math.abs(normalizeAngle(rotationDeg - tagItemBearing(tag)));
  return turn > 179.9 && y > 0 && y - size.d / 2 < NEAR_WALL;
}

/** Inches between an item and a wall at which it hangs, stands, or is set into that */
export function gapTo(tag: WallTag, { size }: SceneComponent, center: Point): number {
  return Math.max(0, Math.abs(planToElevation(tag, center).y) - size.d / 2);
}

/** Whether it hangs or stands at a wall, or nearly so, however it is turned */
export function isAtWall(tag: WallTag, item: SceneComponent, center: Point): boolean {
  return gapTo(tag, item, center) <= NEAR_WALL;
}

/** Whether an item that is put this far from a wall comes to hang on it. */
function comesToHang(item: SceneComponent, planDistance: number): boolean {
  return hangsOnWalls(item) && planDistance <= defaultTagDepth + tagViewMargin;
}

/**
 * How far a new elevation item stands out of the wall: on it, in it, or where the plan has it. A deep
 * view takes in the panel on the lectern too.
 */
export function distanceFromWall(item: SceneComponent, planDistance: number): number {
  const depth = item.size.d;
  if (!comesToHang(item, planDistance)) return Math.max(depth / 2, planDistance);
  if (!isWallBox(item)) return depth / 2 + WALL_GAP;
  return isSurfaceMounted(item) ? depth / 2 : -depth / 2;
}

/** Plans often say nothing of heights. */
export function heightInElevation({ kind, size }: SceneComponent, planHeight: number): number {
  if (planHeight > 0) return planHeight;
  return usualHeight(kind, size) ?? Math.max(size.h / 2 + 2, 24);
}

/**
 * Whether a thing keeps up with a wall that goes this far, or comes to it: as far as a marker sees by itself,
 * or through its own depth to the other face. All else stands in the room, and stays there.
 */
export function followsWall({ size }: SceneComponent, way: number): boolean {
  return Math.abs(way) <= Math.max(defaultTagDepth + tagViewMargin, size.d + 2 * WALL_GAP) + 0.001;
}

/** Inches: walls that are drawn by hand are as near as one another within this. */
const UNSTEADY_HAND = 1;

/**
 * Of the walls that see an item, the nearest one. Where several are as near, as for what reaches into their
 * corner, it is the one to which it is turned, and what reaches into a partition is at the face before which it is.
 */
export function nearestOf<Wall extends { tag: WallTag }>(
  walls: readonly Wall[],
  item: SceneComponent,
): Wall | undefined {
  const { placement, size } = item;
  if (placement.type !== "absolute") return undefined;
  const outOf = ({ tag }: Wall) => Math.abs(planToElevation(tag, placement.pos).y);
  const wayTo = (wall: Wall) => {
    const isBehind = !isWallBox(item) && planToElevation(wall.tag, placement.pos).y < 0;
    return isBehind ? outOf(wall) + size.d / 2 : Math.max(0, outOf(wall) - size.d / 2 - WALL_GAP);
  };
  const isNearer = (wall: Wall, other: Wall) => {
    const further = wayTo(wall) - wayTo(other);
    if (Math.abs(further) > UNSTEADY_HAND) return further < 0;
    const isAlike = isTurnedTo(wall.tag, { rotationDeg: tagItemBearing(other.tag) });
    if (isAlike) return outOf(wall) < outOf(other) - UNSTEADY_HAND;
    return isTurnedTo(wall.tag, item) && !isTurnedTo(other.tag, item);
  };
  return walls.reduce<Wall | undefined>(
    (nearest, wall) => (nearest && !isNearer(wall, nearest) ? nearest : wall),
    undefined,
  );
}

export function isTurnedTo(
  tag: WallTag,
  { rotationDeg = 0 }: Pick<SceneComponent, "rotationDeg">,
): boolean {
  return Math.abs(normalizeAngle(rotationDeg - tagItemBearing(tag))) <= 45;
}

/** Whether it hangs or stands at the wall, or is set into it, and looks out of it. */
export function isAtFace(tag: WallTag, item: SceneComponent, slack = UNSTEADY_HAND): boolean {
  const { placement, size } = item;
  if (placement.type !== "absolute" || looksElsewhere(tag, item)) return false;
  const { y } = planToElevation(tag, placement.pos);
  // What is set into a wall from its other face stands out of this one.
  const away = isWallBox(item) ? Math.abs(y) : y;
  return Math.abs(away - size.d / 2) <= (away === y ? slack : UNSTEADY_HAND);
}

/** What the user has turned to an angle of its own tells nothing of its wall. */
function looksElsewhere(tag: WallTag, { rotationDeg = 0 }: SceneComponent): boolean {
  const turn = Math.abs(normalizeAngle(rotationDeg - tagItemBearing(tag)));
  return [90, 180].some((quarters) => Math.abs(turn - quarters) < 0.1);
}
