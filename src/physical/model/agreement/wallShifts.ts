import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import { forEachViewportInWork } from "../../../foundations/model/paper/sheetViewports";
import type {
  Scene,
  SceneComponent,
  SheetViewport,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { carryPlaces } from "../walls/carriedPlaces";
import { elevationToPlan, planToElevation, tagItemBearing } from "../walls/wallTagGeometry";
import { redrawingTies } from "./followingTags";
import { isMirrored, isSeenFromBehind } from "./markerMoves";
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
  const ways = new Map<WallElevation, (x: number) => number>();
  for (const { tie, former: was } of redrawingTies(room, former)) {
    // Where two plans mark one wall, both tags tell the same.
    if (ways.has(tie.wall) || !isSameWall(tie.tag, was.tag)) continue;
    const isTurnedOver = isSeenFromBehind(tie.tag, was.tag);
    if (isTurnedOver && !isMirrored(room, tie, former)) continue;
    ways.set(tie.wall, (x) => planToElevation(tie.tag, elevationToPlan(was.tag, { x, y: 0 })).x);
  }
  for (const [wall, along] of ways) {
    const isLoose = (item: SceneComponent) =>
      !item.rackMount && room.twinsOf({ drawing: wall, item }).length === 0;
    const viewports: SheetViewport[] = [];
    forEachViewportInWork(scene, (viewport) => {
      const { wallElevationId, pinnedVersionId } = viewport;
      const showsIt = wallElevationId === wall.id && pinnedVersionId === wall.currentVersionId;
      if (showsIt && isWallView(viewport.view)) viewports.push(viewport);
    });
    // What plans show takes its place from there, and the free ends of conduits go with their boxes.
    const { components, cut } = wall;
    carryPlaces({ components: components.filter(isLoose), cut, viewports }, ({ x, ...point }) => ({
      ...point,
      x: along(x),
    }));
  }
}

/** Whether the tag still marks the wall that it marked before, from whichever side */
function isSameWall(tag: WallTag, before: WallTag): boolean {
  const turn = normalizeAngle(tagItemBearing(tag) - tagItemBearing(before));
  const isInLine = turn === 0 || Math.abs(turn) === 180;
  return (
    isInLine && Math.abs(planToElevation(tag, before.center).x) < (tag.width + before.width) / 2
  );
}
