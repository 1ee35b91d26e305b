import type {
  Id,
  PlanDocument,
  Point,
  Scene,
  SceneComponent,
  WallElevation,
} from "../../foundations/model/scene";
import { deviceProduct } from "../../library/model/productLookup";
import type { UserLibrary } from "../../library/model/userLibrary";
import { heightAtCeiling } from "../../physical/model/components/mounting";
import { moveComponentBy, shiftComponent } from "../../physical/model/components/moveComponents";
import { origin } from "../../physical/model/solver/boxGeometry";
import { resolvePlacements } from "../../physical/model/solver/placements";
import { wallsThatLookAt } from "../../physical/model/wallTags/wallTags";
import { componentProduct, findLinkedSchematicDevice } from "./drawingPlaces";

/** Half an inch: heights are often typed in whole inches. */
const TOUCHING = 0.5;

/**
 * The ceiling of the wall in front hangs higher or lower than before: what ended or hung there goes
 * with it, also in the middle of the room. A conduit that ended above it still does.
 */
export function moveWithCeiling(scene: Scene, move: CeilingMove, library: UserLibrary): void {
  const { from, to } = move;
  const carried = (height: number) => {
    if (touches(height, from)) return to;
    const isPassed = height > from && height < to - TOUCHING;
    return isPassed ? height + to - from : height;
  };
  scene.connections = scene.connections.map((conduit) => {
    const { toPoint } = conduit;
    if (!toPoint) return conduit;
    const z = carried(toPoint.z);
    return z === toPoint.z ? conduit : { ...conduit, toPoint: { ...toPoint, z } };
  });
  const { boxes } = resolvePlacements(scene);
  const hung = scene.components.filter((component) => {
    const box = boxes.get(component.id);
    return box && touches(box.max.z, from) && isMadeForCeilings(scene, component, library);
  });
  const ids = new Set<Id>(hung.map(({ id }) => id));
  for (const { id, placement } of hung) {
    const isCarried = placement.type === "relative" && ids.has(placement.ref);
    if (!isCarried) moveComponentBy(scene, id, { view: "elevation", du: 0, dv: to - from });
  }
  moveInRooms(scene, move, library);
}

interface CeilingMove {
  from: number;
  to: number;
}

function touches(height: number, ceiling: number): boolean {
  return Math.abs(height - ceiling) <= TOUCHING;
}

/** What hangs in the middle of a room has its place on plans alone. */
function moveInRooms(scene: Scene, { from, to }: CeilingMove, library: UserLibrary): void {
  for (const plan of scene.planDocuments ?? []) {
    for (const item of plan.components) {
      const { placement, size } = item;
      if (placement.type !== "absolute" || !touches(placement.pos.z + size.h / 2, from)) continue;
      const isBelow = hangsBelow(scene, { plan, place: placement.pos, height: from });
      if (isBelow && isMadeForCeilings(scene, item, library)) {
        shiftComponent(item, { ...origin, z: to - from });
      }
    }
  }
}

/**
 * Whether a place of a plan lies below the ceiling of the wall in front. Elevations show what stands near
 * their walls: in the middle of the room, the nearest wall tells. Where none looks, only this one ceiling may
 * be as high.
 */
function hangsBelow(
  scene: Scene,
  { plan, place, height }: { plan: PlanDocument; place: Point; height: number },
): boolean {
  const walls = wallsThatLookAt(scene, plan, place);
  const isInFront = ({ id }: WallElevation) => id === scene.activeWallElevationId;
  const nearest = walls.find(({ ceiling }) => ceiling);
  if (walls.length > 0) return nearest !== undefined && isInFront(nearest);
  const isAsHigh = (wall: WallElevation) => !isInFront(wall) && wall.ceiling?.height === height;
  return !scene.wallElevations?.some(isAsHigh);
}

function isMadeForCeilings(scene: Scene, component: SceneComponent, library: UserLibrary): boolean {
  const device = findLinkedSchematicDevice(scene, component.id);
  const product =
    componentProduct(scene, component, library) ??
    (device && deviceProduct(device, scene.productOverrides));
  return heightAtCeiling(scene, product, component.size) !== null;
}
