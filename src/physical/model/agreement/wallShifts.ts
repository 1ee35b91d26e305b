import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import { forEachViewportInWork } from "../../../foundations/model/paper/sheetViewports";
import type {
  Point,
  Scene,
  SceneComponent,
  SheetViewport,
  Vec3,
  WallElevation,
} from "../../../foundations/model/scene";
import { drawnInView } from "../components/componentVisibility";
import { carryPlaces } from "../walls/carriedPlaces";
import { turnDrawingOver } from "../walls/turnedOverWalls";
import { activeWallElevation } from "../walls/wallElevations";
import { elevationToPlan, isInLineWith, planToElevation } from "../wallTags/wallTagGeometry";
import { redrawingTies } from "./followingTags";
import type { EditedRoom } from "./markerChanges";
import { roomEdits, wayOfAll } from "./roomEdits";

/**
 * Places on an elevation count from the middle of its wall. When a wall is marked longer at one end, its
 * middle moves, and devices keep their place in the room. So does what is drawn around them:
 *
 *     ┌───●───┐  box        ──▶        ┌───●───┐
 *   ──┴───┬───┴──                ──────┴─┬─┴───┴──
 *       middle                         middle
 */
export function shiftWithWalls(edited: EditedRoom): void {
  const { room } = edited;
  const ways = new Map<WallElevation, (x: number) => Point>();
  for (const { tie, now, from } of redrawingTies(edited)) {
    // Where two plans mark one wall, both tags tell the same.
    const isShifted = now === "moved" || now === "turnedOver";
    const isAlong = now === "again" || (isShifted && isInLineWith(tie.tag, from));
    if (ways.has(tie.wall) || !isAlong) continue;
    ways.set(tie.wall, (x) => planToElevation(tie.tag, elevationToPlan(from, { x, y: 0 })));
  }
  for (const [wall, placeOf] of ways) {
    const isLoose = (item: SceneComponent) => {
      const rack = room.find(wall, item.rackMount?.rackId);
      return room.twinsOf({ drawing: wall, item: rack ?? item }).length === 0;
    };
    // What plans show takes its place from there, and the free ends of conduits go with their boxes.
    const components = wall.components.filter(isLoose);
    const along = (x: number) => placeOf(x).x;
    const viewports = framesOf(room.scene, wall);
    carryPlaces({ components, cut: wall.cut, viewports }, aside(along));
    if (along(1) < along(0)) turnDrawingOver(wall, viewports);
    // A section also shows how far the wall went from what stands before it.
    const out = placeOf(0).y;
    const notes = components.filter(({ annotation }) => annotation?.createdInView === "section");
    carryPlaces({ components: notes }, ({ y, ...point }) => ({ ...point, y: y + out }));
  }
}

/** Who moves all that an elevation shows goes on seeing the same in its section. */
export function shiftWithEquipment(scene: Scene, before: Scene): void {
  const wall = scene.view.active === "elevation" ? activeWallElevation(scene) : null;
  const edit = wall && roomEdits(scene, before).find(({ drawing }) => drawing === wall);
  const way = edit && wayOfAll(edit, scene);
  if (!way) return;
  const { components, cut } = wall;
  const isDrawn = drawnInView(components, "elevation");
  const notes = components.filter((item) => isAnnotation(item) && !isDrawn(item));
  const along = (x: number) => x + way.x;
  carryPlaces({ components: notes, cut }, aside(along));
}

function aside(along: (x: number) => number) {
  return ({ x, ...point }: Vec3): Vec3 => ({ ...point, x: along(x) });
}

/** The frames on sheets that show the wall as it is now */
function framesOf(scene: Scene, wall: WallElevation): SheetViewport[] {
  const frames: SheetViewport[] = [];
  forEachViewportInWork(scene, (viewport) => {
    const { wallElevationId, pinnedVersionId } = viewport;
    const showsIt = wallElevationId === wall.id && pinnedVersionId === wall.currentVersionId;
    if (showsIt && isWallView(viewport.view)) frames.push(viewport);
  });
  return frames;
}
