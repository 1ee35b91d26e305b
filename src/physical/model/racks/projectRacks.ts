import { elevationDrawings } from "../../../foundations/model/editing/componentDrawings";
import type { Id, Scene, SceneComponent, SchematicDevice } from "../../../foundations/model/scene";
import { knownRackUnits, rackTotalRu } from "../../../library/model/parts/rackCatalogue";
import { componentDisplayLabel } from "../components/componentLabel";
import type { SceneBox } from "../solver/boxGeometry";

export function sceneRacks(scene: Pick<Scene, "components">): SceneComponent[] {
  return scene.components.filter(({ kind }) => kind === "rack");
}

/** "BGR-2527 (25RU)" */
export function rackLabel(rack: SceneComponent): string {
  const name = componentDisplayLabel(rack) || rack.model || "Rack";
  return knownRackUnits(rack) ? `${name} (${rackTotalRu(rack)}RU)` : name;
}

type Elevations = Pick<Scene, "components" | "connections" | "wallElevations">;

/** The drawing that a rack stands in; the root holds the active elevation. */
export function elevationOfRack(
  scene: Elevations,
  rackId: Id,
): Pick<Scene, "components"> | undefined {
  const elevations = elevationDrawings(scene);
  return elevations.find((elevation) => sceneRacks(elevation).some(({ id }) => id === rackId));
}

/** The racks of all elevations, first those of the active one */
export function projectRacks(scene: Elevations): SceneComponent[] {
  const elevations = elevationDrawings(scene);
  const racks = new Map(elevations.flatMap(sceneRacks).map((rack) => [rack.id, rack]));
  return [...racks.values()];
}

/** A panel that was moved into another rack knows better than its device where that is. */
export function assignedRack(
  { assignedRackId, elevationComponentId }: SchematicDevice,
  scene: Elevations,
): SceneComponent | undefined {
  if (!assignedRackId) return undefined;
  const elevations = elevationDrawings(scene);
  const panel = elevations
    .flatMap(({ components }) => components)
    .find(({ id }) => id === elevationComponentId);
  const rackId = panel?.rackMount?.rackId ?? assignedRackId;
  return projectRacks(scene).find(({ id }) => id === rackId);
}

/** The rack that stands over x, else the one whose side is nearest to it. */
export function nearestRack(
  x: number,
  racks: readonly SceneComponent[],
  boxes: ReadonlyMap<Id, SceneBox>,
): SceneComponent | undefined {
  let nearest: SceneComponent | undefined;
  let shortest = Number.POSITIVE_INFINITY;
  for (const rack of racks) {
    const box = boxes.get(rack.id);
    if (!box) continue;
    const distance = Math.max(box.min.x - x, x - box.max.x, 0);
    if (distance >= shortest) continue;
    nearest = rack;
    shortest = distance;
  }
  return nearest;
}
