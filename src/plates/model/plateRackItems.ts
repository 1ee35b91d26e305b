import { elevationDrawings } from "../../foundations/model/editing/componentDrawings";
import { allSchematicDevices } from "../../foundations/model/editing/schematicRecords";
import type { Product, Scene, Wallplate } from "../../foundations/model/scene";
import { plateTypeRackUnits } from "./plateTypes";

const MAX_LABEL_LENGTH = 48;

/** A rack panel as equipment that can be put into a rack; nothing for all other plates. */
export function plateRackProduct(plate: Wallplate): Product | undefined {
  const ruCount = plateTypeRackUnits(plate.plateType);
  if (!ruCount) return undefined;
  return {
    id: `plate:${plate.id}`,
    displayName: plate.name.trim() || "Plate",
    category: ["Plate"],
    role: "source",
    ports: [],
    ruCount,
    rackMountable: true,
  };
}

/** Rack items that stand for the plate go by its name, and bear it on their first line. */
export function syncPlateNameToRackItems(scene: Scene, plate: Wallplate): void {
  const rackItemIds = new Set(
    allSchematicDevices(scene)
      .filter((device) => device.wallplateId === plate.id)
      .map((device) => device.elevationComponentId),
  );
  for (const item of new Set(elevationDrawings(scene).flatMap(({ components }) => components))) {
    if (item.kind !== "rackItem" || !rackItemIds.has(item.id)) continue;
    item.model = plate.name;
    const label = plate.name.slice(0, MAX_LABEL_LENGTH);
    // One line for each rack unit.
    item.labelLines = Array.from({ length: Math.max(1, item.ruCount ?? 1) }, (_, line) =>
      line === 0 ? label : (item.labelLines?.[line] ?? ""),
    );
  }
}
