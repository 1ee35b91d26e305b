import type { ComponentKind, SceneComponent } from "../../../foundations/model/scene";
import { defaultMounting, isSurfaceMounted, usualHeight } from "../components/mounting";
import { defaultTagDepth, tagViewMargin } from "./wallTagGeometry";

/** How the things that come to a wall hang on it. */

/** Inches between the wall and what hangs on it */
const WALL_GAP = 0.5;

const wallFaceKinds: readonly ComponentKind[] = ["display", "touchPanel", "mount"];

export function isWallBox({ kind }: SceneComponent): boolean {
  return defaultMounting(kind) === "recessed";
}

/** Whether it is made for walls, and stands nowhere else */
export function hangsOnWalls(item: SceneComponent): boolean {
  return wallFaceKinds.includes(item.kind) || isWallBox(item);
}

/** Whether an item at this distance hangs on the face of the wall, or in it. */
export function touchesWall({ size }: SceneComponent, distance: number): boolean {
  return distance <= size.d / 2 + WALL_GAP + 0.001;
}

/**
 * How far a new elevation item stands out of the wall: on it, in it, or where the plan has it. A deep
 * view takes in the panel on the lectern too.
 */
export function distanceFromWall(item: SceneComponent, planDistance: number): number {
  const depth = item.size.d;
  const isAtWall = planDistance <= defaultTagDepth + tagViewMargin;
  if (isAtWall && isWallBox(item)) return isSurfaceMounted(item) ? depth / 2 : -depth / 2;
  if (isAtWall && wallFaceKinds.includes(item.kind)) return depth / 2 + WALL_GAP;
  return Math.max(depth / 2, planDistance);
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
