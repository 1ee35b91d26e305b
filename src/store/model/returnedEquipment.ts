import { patchRecord } from "../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  componentIdsOfDevice,
} from "../../foundations/model/editing/schematicRecords";
import type { Id, Scene, SceneComponent, SchematicDevice } from "../../foundations/model/scene";
import { drawingsOf, RoomRecords } from "../../physical/model/walls/roomRecords";
import { wallplateById } from "../../plates/model/plateVersions";
import { isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import { planIdOfComponent } from "./drawingPlaces";
import { isFreeFor, linksToElevation } from "./equalEquipment";
import { fitPanelsToPlate } from "./plateEdits";

/**
 * Equipment that was deleted comes back with older versions, drawing by drawing. Its device remembers it
 * until then: so it is one thing again, whichever drawing was first. What belongs to another thing by now
 * stays there.
 */

/** While devices still name what an edit has taken from them. Changes the scene. */
export function rememberLostEquipment(scene: Scene, before: Scene, lost: ReadonlySet<Id>): void {
  const versions = drawingsOf(scene).flatMap((drawing) => drawing.versions);
  const kept = new Set(versions.flatMap(({ components }) => components.map(({ id }) => id)));
  const canReturn = (id: Id) => lost.has(id) && kept.has(id);
  const known = new Map(allSchematicDevices(before).map((device) => [device.id, device]));
  const room = new RoomRecords(before);
  for (const device of allSchematicDevices(scene)) {
    const { formerComponentIds = [], assignedRackId = "" } = device;
    // The edit may have given it another place already.
    const named = [device, known.get(device.id) ?? device].flatMap(componentIdsOfDevice);
    const records = named
      .filter((id) => lost.has(id))
      .flatMap((id) => room.entriesOf(id))
      .flatMap((entry) => room.everywhere(entry));
    const left = [...named, ...records.map(({ item }) => item.id)].filter(canReturn);
    if (left.length > 0) device.formerComponentIds = [...new Set([...formerComponentIds, ...left])];
    if (canReturn(assignedRackId)) device.formerRackId = assignedRackId;
  }
}

/** After an edit. Changes the scene. */
export function rejoinReturnedEquipment(scene: Scene, before: Scene): void {
  fitPanelsOfReturnedPlates(scene, before);
  const known = new Set(allItems(before).map(({ id }) => id));
  const returned = new Map(
    allItems(scene).flatMap((item) => (known.has(item.id) ? [] : [[item.id, item] as const])),
  );
  if (returned.size === 0) return;
  for (const device of allSchematicDevices(scene)) {
    const { formerComponentIds = [], formerRackId = "" } = device;
    const items = formerComponentIds.flatMap((id) => returned.get(id) ?? []);
    if (isDeviceCopy(device) || (items.length === 0 && !returned.has(formerRackId))) continue;
    const others = formerComponentIds.filter((id) => !returned.has(id));
    patchRecord(device, { formerComponentIds: others.length > 0 ? others : undefined });
    for (const item of items) {
      if (isFreeFor(scene, device, item.id)) linkAgain(scene, device, item);
    }
    if (returned.has(formerRackId)) {
      device.assignedRackId ??= formerRackId;
      delete device.formerRackId;
    }
    syncCopiesOfDevice(scene, device.id);
  }
}

/** The block of a plate is back on its schematic: the plate may have got another size meanwhile. */
function fitPanelsOfReturnedPlates(scene: Scene, before: Scene): void {
  const known = new Set(allSchematicDevices(before).map(({ id }) => id));
  const returned = allSchematicDevices(scene).filter(
    (device) => device.wallplateId && device.elevationComponentId && !known.has(device.id),
  );
  for (const plateId of new Set(returned.map(({ wallplateId }) => wallplateId))) {
    const plate = wallplateById(scene, plateId);
    if (plate) fitPanelsToPlate(scene, plate);
  }
}

function allItems(scene: Scene): SceneComponent[] {
  return drawingsOf(scene).flatMap(({ components }) => components);
}

/** The device stands for the component again, if it has no other place by now. */
export function linkAgain(scene: Scene, device: SchematicDevice, component: SceneComponent): void {
  if (planIdOfComponent(scene, component.id)) device.planComponentId ??= component.id;
  else if (!device.elevationComponentId) Object.assign(device, linksToElevation(component));
  syncCopiesOfDevice(scene, device.id);
  // The plate may have got another size meanwhile.
  const plate = wallplateById(scene, device.wallplateId);
  if (plate) fitPanelsToPlate(scene, plate);
}
