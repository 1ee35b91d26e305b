import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import type { Id, Product, SchematicDevice } from "../../foundations/model/scene";
import { deviceProduct } from "../../library/model/productLookup";
import {
  deviceManufacturer,
  devicePartNumber,
  joinManufacturerAndPart,
} from "../../library/model/productNames";
import { editorStore } from "../../store/editorStore";
import { sceneInWork } from "../../store/model/editScope";
import { manufacturerAndPartPatch } from "../model/devices/deviceEdits";
import { isRefIdTaken } from "../model/devices/deviceLabels";
import { resolveMasterDevice } from "../model/devices/deviceLookups";

/** Commit a text that was typed for a device, in the inspector or in a table on a sheet. */

const store = editorStore.getState;
/** What the edits will see */
const editedScene = () => sceneInWork(store().scene, "front");

/** An emptied id gives the device its automatic one again. */
export function commitDeviceRefId(deviceId: Id, text: string, shown: string): boolean {
  const typed = text.trim();
  if (typed === shown.replace(/\*+$/, "")) return true;
  if (isRefIdTaken(currentSchematicPages(editedScene()), deviceId, typed)) {
    editorStore.setState({ userMessage: `“${typed}” is already used in this project.` });
    return false;
  }
  store().updateSchematicDevice(deviceId, { refId: typed });
  return true;
}

/** Changes what is given, and a label that nobody has typed with it. */
export function commitManufacturerAndPart(
  deviceId: Id,
  typed: { manufacturer?: string; partNumber?: string },
): void {
  const found = masterDeviceAndProduct(deviceId);
  if (!found) return;
  const { device, product } = found;
  const patch = manufacturerAndPartPatch(device, product, typed);
  const isSame =
    patch.manufacturer === deviceManufacturer(device, product) &&
    patch.partNumber === devicePartNumber(device, product);
  if (!isSame) store().updateSchematicDevice(deviceId, patch);
}

/** An emptied label becomes that of manufacturer and part number. */
export function commitDeviceLabel(deviceId: Id, text: string): void {
  const found = masterDeviceAndProduct(deviceId);
  if (!found) return;
  const { device, product } = found;
  // Without one of its own, the device would read its part number off the new label.
  const partNumber = devicePartNumber(device, product);
  const label =
    text.trim() || joinManufacturerAndPart(deviceManufacturer(device, product), partNumber);
  if (label === device.label) return;
  const keepsPart = device.partNumber === undefined;
  store().updateSchematicDevice(deviceId, { label, ...(keepsPart && { partNumber }) });
}

export function commitDeviceIpAddress(deviceId: Id, text: string): void {
  store().updateSchematicDevice(deviceId, { ipAddress: text });
}

/** The device that an edit of this drawing changes. */
function masterDeviceAndProduct(
  deviceId: Id,
): { device: SchematicDevice; product: Product | undefined } | null {
  const scene = editedScene();
  const device = resolveMasterDevice(scene, deviceId);
  return device ? { device, product: deviceProduct(device, scene.productOverrides) } : null;
}
