import type { Scene, SchematicDevice } from "../../foundations/model/scene";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceNameParts } from "../../library/model/productNames";
import { editDevices, manufacturerAndPartPatch } from "../../schematic/model/devices/deviceEdits";
import type { EquipmentNames } from "./newModels";
import { renamePlate } from "./plateEdits";

/** What equipment is called on walls and plans. Its device on the schematic has the same make and model. */

export function deviceNames(scene: Scene, device: SchematicDevice): Required<EquipmentNames> {
  const product = deviceProduct(device, scene.productOverrides);
  const { manufacturer: make, model } = deviceNameParts(device, product);
  return { make, model, label: device.label };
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
