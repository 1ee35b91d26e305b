import { forEachViewportInWork } from "../../../foundations/model/paper/sheetViewports";
import type { Scene, WallElevation, WallTag } from "../../../foundations/model/scene";
import { elevationVersions } from "../walls/wallElevations";
import { planToElevation, tagItemBearing } from "../walls/wallTagGeometry";
import { isRedrawnBy } from "./followingTags";
import { RoomRecords } from "./roomRecords";

/**
 * Places on an elevation count from the middle of its wall. When a wall is marked longer at one end, its
 * middle moves, and devices keep their place in the room. So does what is drawn around them:
 *
 *     ┌───●───┐  box        ──▶        ┌───●───┐
 *   ──┴───┬───┴──                ──────┴─┬─┴───┴──
 *       middle                         middle
 */
export function shiftWithWalls(scene: Scene, before: Scene): void {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const shifts = new Map<WallElevation, number>();
  for (const tie of room.ties) {
    const { tag, wall } = tie;
    const was = former.ties.find((one) => one.tag.id === tag.id && one.wall.id === wall.id);
    const isRedrawn = was && isRedrawnBy(room, tie, { former: was, before: former });
    const shift = isRedrawn ? shiftOf(tag, was.tag) : 0;
    // Where two plans mark one wall, both tags tell the same.
    if (shift !== 0 && !shifts.has(wall)) shifts.set(wall, shift);
  }
  for (const [wall, shift] of shifts) {
    for (const item of wall.components) {
      const { placement, rackMount } = item;
      if (placement.type !== "absolute" || rackMount) continue;
      if (room.twinsOf({ drawing: wall, item }).length > 0) continue;
      item.placement = { ...placement, pos: { ...placement.pos, x: placement.pos.x + shift } };
    }
    shiftCut(scene, wall, shift);
    forEachViewportInWork(scene, (viewport) => {
      const { view, wallElevationId, pinnedVersionId, contentCenter } = viewport;
      const showsIt = wallElevationId === wall.id && pinnedVersionId === wall.currentVersionId;
      if (view !== "elevation" || !showsIt || !contentCenter) return;
      viewport.contentCenter = { ...contentCenter, u: contentCenter.u + shift };
    });
  }
}

/** How far the drawing goes aside; not at all when the tag marks another wall now. */
function shiftOf(tag: WallTag, before: WallTag): number {
  if (tagItemBearing(tag) !== tagItemBearing(before)) return 0;
  const shift = planToElevation(tag, before.center).x;
  const isSameWall = Math.abs(shift) < (tag.width + before.width) / 2;
  return isSameWall && Math.abs(shift) > 1e-6 ? shift : 0;
}

function shiftCut(scene: Scene, wall: WallElevation, shift: number): void {
  if (wall.cut?.x === undefined) return;
  wall.cut = { ...wall.cut, x: wall.cut.x + shift };
  elevationVersions.store(wall);
  if (wall.id === scene.activeWallElevationId) scene.cut = wall.cut;
}
