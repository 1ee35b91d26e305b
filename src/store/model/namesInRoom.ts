import {
  allSchematicDevices,
  currentSchematicPages,
} from "../../foundations/model/editing/schematicRecords";
import type { Scene, SceneComponent, SchematicDevice } from "../../foundations/model/scene";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceNameParts } from "../../library/model/productNames";
import { isProductName } from "../../physical/model/components/componentLabel";
import { isSameDevice } from "../../schematic/model/devices/deviceCopies";
import {
  editDevices,
  manufacturerAndPartPatch,
  sharedName,
} from "../../schematic/model/devices/deviceEdits";
import { refIdsOnPages, showsRefId } from "../../schematic/model/devices/deviceLabels";
import { documentOfDevice } from "../../schematic/model/devices/deviceLookups";
import type { EquipmentNames } from "./newModels";
import { renamePlate } from "./plateEdits";

/**
 * What equipment is called on walls and plans. Its device on the schematic has the same make and model, and as its
 * ID the name that somebody types there.
 */

export function deviceNames(scene: Scene, device: SchematicDevice): Required<EquipmentNames> {
  const product = deviceProduct(device, scene.productOverrides);
  const { manufacturer: make, model } = deviceNameParts(device, product);
  return { make, model, label: device.nameInRoom ?? device.label };
}

/** After a change of make or model in the room. Changes the scene. */
export function takeMakeAndModel(
  scene: Scene,
  device: SchematicDevice,
  { component, before }: Record<"component" | "before", EquipmentNames>,
): void {
  if (component.make === before.make && component.model === before.model) return;
  if (device.wallplateId) {
    if (component.model) renamePlate(scene, device.wallplateId, component.model);
    return;
  }
  const { make, model } = deviceNames(scene, device);
  const change = {
    ...(make === (before.make ?? "") && { manufacturer: component.make ?? "" }),
    ...(model === (before.model ?? "") && { partNumber: component.model ?? "" }),
  };
  const product = deviceProduct(device, scene.productOverrides);
  editDevices(scene, [device.id], () => manufacturerAndPartPatch(device, product, change));
}

/**
 * What somebody calls equipment in the room is its ID on the schematic, unless another device there has
 * that. It is its label too: from then on both drawings share the name. Changes the scene.
 */
export function takeTypedName(
  scene: Scene,
  device: SchematicDevice,
  { component, before }: Record<"component" | "before", SceneComponent>,
): void {
  const { make = "", model = "", label } = component;
  const refId = label?.trim();
  // A plate is called as its drawing is.
  if (!refId || label === before.label || device.wallplateId) return;
  const former = deviceNames(scene, device);
  // What was called otherwise before stays so; it may have gone by its model since the name was emptied.
  if (before.label !== former.label && !isProductName(before, before.label ?? "", "")) return;
  const goesByLabel = device.partNumber === undefined && make + model === "";
  if (goesByLabel) {
    editDevices(scene, [device.id], () => ({ label }));
    return;
  }
  if (sharedName(device) === undefined && isProductName(component, refId, "")) return;
  const page = documentOfDevice(scene, device.id);
  const others = page?.devices.filter((other) => !isSameDevice(other, device)) ?? [];
  const isTaken = showsRefId(currentSchematicPages(scene), { devices: others })(refId);
  // Without a part number of its own, the device would read it off the label.
  const names = { manufacturer: former.make, partNumber: former.model };
  editDevices(scene, [device.id], () => (isTaken ? names : { ...names, refId, label: refId }));
  if (isTaken) device.nameInRoom = label;
}

/** What the user hears when he has typed a name in the room that another device on the schematic has */
export function takenNameText(before: Scene, after: Scene): string | null {
  const former = new Map(allSchematicDevices(before).map((device) => [device.id, device]));
  const device = allSchematicDevices(after).find(({ id, nameInRoom }) => {
    const known = former.get(id);
    return known && nameInRoom !== undefined && nameInRoom !== known.nameInRoom;
  });
  if (!device) return null;
  const refId = refIdsOnPages(currentSchematicPages(after)).get(device.id);
  return `Another device on the schematic is called “${device.nameInRoom}”. There this one is ${refId}.`;
}
