import { isPhysicalView } from "../../foundations/model/canvas/viewKinds";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  componentIdsOfDevice,
} from "../../foundations/model/editing/schematicRecords";
import type { Id, Scene, SchematicDevice } from "../../foundations/model/scene";
import { takeOutComponents } from "../../physical/model/components/takeOutComponents";
import { assignedRack } from "../../physical/model/racks/projectRacks";
import {
  drawingsOf,
  type Entry,
  isOnPlan,
  RoomRecords,
} from "../../physical/model/walls/roomRecords";
import { isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import { activeComponents, activeConnections } from "./activeDrawing";

/**
 * Deletes a component from the drawing in front, else from wherever it is in work. In all other
 * drawings it goes with the edit; its device on the schematic stays, without its link.
 */
export function deleteComponentCascade(scene: Scene, componentId: Id): void {
  const front = { components: activeComponents(scene), connections: activeConnections(scene) };
  const isInFront =
    isPhysicalView(scene.view.active) && front.components.some(({ id }) => id === componentId);
  for (const drawing of isInFront ? [front] : drawingsOf(scene)) {
    takeOutComponents(drawing, new Set([componentId]));
  }
}

/**
 * After an edit: the components that are gone, be it that they were deleted or their drawing, or the only
 * version that had them.
 */
export function lostComponentIds(scene: Scene, before: Scene): ReadonlySet<Id> {
  const there = componentIds(scene);
  // Devices that come back with an older page may name what is long gone.
  const named = allSchematicDevices(scene).flatMap((device) =>
    [componentIdsOfDevice(device), device.assignedRackId ?? []].flat(),
  );
  return new Set([...componentIds(before), ...named].filter((id) => !there.has(id)));
}

/** Nothing points at them any more. A device goes on to stand for what other drawings have of its equipment. */
export function unlinkLostComponents(scene: Scene, before: Scene, lost: ReadonlySet<Id>): void {
  const isLost = (id: Id | undefined): id is Id => id !== undefined && lost.has(id);
  for (const item of drawingsOf(scene).flatMap(({ components }) => components)) {
    if (isLost(item.planComponentId)) delete item.planComponentId;
  }
  const former = new RoomRecords(before);
  for (const device of allSchematicDevices(scene)) {
    const gone = componentIdsOfDevice(device).filter(isLost);
    const isOffWall = isLost(device.elevationComponentId);
    if (isOffWall) delete device.elevationComponentId;
    if (isLost(device.planComponentId)) delete device.planComponentId;
    if (isOffWall || isLost(device.assignedRackId)) {
      // Its panel may have moved into another rack.
      const rackId = isOffWall ? undefined : assignedRack(device, scene)?.id;
      patchRecord(device, { assignedRackId: rackId });
    }
    if (gone.length === 0 || isDeviceCopy(device)) continue;
    const records = gone
      .flatMap((id) => former.entriesOf(id))
      .flatMap((entry) => former.everywhere(entry));
    const left = records.filter(({ item }) => !lost.has(item.id));
    standFor(device, left);
    syncCopiesOfDevice(scene, device.id);
  }
}

/** What has left one wall of a corner still hangs on the other. */
function standFor(device: SchematicDevice, records: readonly Entry[]): void {
  const onWall = records.find((entry) => !isOnPlan(entry));
  const [onPlan] = records;
  if (onWall) device.elevationComponentId ??= onWall.item.id;
  else if (onPlan) device.planComponentId ??= onPlan.item.id;
}

function componentIds(scene: Scene): Set<Id> {
  return new Set(drawingsOf(scene).flatMap(({ components }) => components.map(({ id }) => id)));
}
