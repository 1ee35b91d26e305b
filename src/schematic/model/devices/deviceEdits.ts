import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Product,
  Scene,
  SchematicDevice,
  SchematicDocument,
} from "../../../foundations/model/scene";
import {
  deviceManufacturer,
  devicePartNumber,
  joinManufacturerAndPart,
  productModel,
} from "../../../library/model/productNames";
import { makingWay } from "../geometry/deviceStacking";
import { isDeviceCopy, masterDeviceId } from "./deviceCopies";
import { keepRefIdOfCopied, showsRefId } from "./deviceLabels";
import { resolveMasterDevice, syncCopiesOfDevice } from "./deviceLookups";

/** The properties of a device that are typed or ticked. */
export type DevicePatch = Partial<
  Pick<
    SchematicDevice,
    | "label"
    | "deviceType"
    | "manufacturer"
    | "partNumber"
    | "ipAddress"
    | "showIpAddress"
    | "refId"
    | "hideUnusedPorts"
  >
>;

/**
 * Changes devices through any of their drawings; all drawings follow. Devices that now show more or
 * fewer jacks keep their distance to those below them. False when nothing changed.
 */
export function editDevices(
  scene: Scene,
  ids: readonly Id[],
  patchFor: (master: SchematicDevice) => DevicePatch,
): boolean {
  const masters = new Set(ids.flatMap((id) => resolveMasterDevice(scene, id) ?? []));
  const edits = [...masters].map((master) => {
    return { master, patch: withOneName(master, cleanedPatch(patchFor(master))) };
  });
  const changesHeights = edits.some(
    ({ master, patch }) =>
      "hideUnusedPorts" in patch && !patch.hideUnusedPorts !== !master.hideUnusedPorts,
  );
  const patchMasters = () => {
    const changed = edits.filter(({ master, patch }) => patchRecord(master, patch));
    for (const { master, patch } of changed) {
      if ("refId" in patch) keepRefIdOfCopied(scene, master.id);
      syncCopiesOfDevice(scene, master.id);
    }
    return changed.length > 0;
  };
  return changesHeights ? makingWay(scene, ids, patchMasters) : patchMasters();
}

/** A manufacturer or part number may be empty on purpose: it then hides that of the product. */
function cleanedPatch(patch: DevicePatch): DevicePatch {
  const cleaned = { ...patch };
  for (const field of ["manufacturer", "partNumber"] as const) {
    if (field in cleaned) cleaned[field] = cleaned[field]?.trim();
  }
  for (const field of ["deviceType", "ipAddress", "refId"] as const) {
    if (field in cleaned) cleaned[field] = cleaned[field]?.trim() || undefined;
  }
  // What is usual is not stored.
  if ("hideUnusedPorts" in cleaned) cleaned.hideUnusedPorts ||= undefined;
  if (cleaned.showIpAddress) cleaned.showIpAddress = undefined;
  return cleaned;
}

/** Equipment that came from a wall has its name there as label and as ID: another ID is its name there, too. */
function withOneName(device: SchematicDevice, patch: DevicePatch): DevicePatch {
  return hasOneName(device) && patch.refId ? { label: patch.refId, ...patch } : patch;
}

export function hasOneName({ label, refId, partNumber }: SchematicDevice): boolean {
  return label === refId && partNumber !== undefined;
}

function nameByModel({ manufacturer, partNumber }: SchematicDevice): string {
  return joinManufacturerAndPart(manufacturer, partNumber);
}

/**
 * Before devices come to a page: they keep their ids unless these are taken there, also those that were
 * counted and `showed` on another page. All others are counted, and go by their make and model.
 */
export function fitRefIds(
  scene: Scene,
  { devices: present }: Pick<SchematicDocument, "devices">,
  devices: readonly SchematicDevice[],
  showed?: ReadonlyMap<Id, string>,
): void {
  const others = present.filter((one) => !devices.some(({ id }) => id === masterDeviceId(one)));
  const isTaken = showsRefId(currentSchematicPages(scene), { devices: others });
  for (const device of devices) {
    const { id, refId, wallplateId } = device;
    const counted = refId || wallplateId || isDeviceCopy(device) ? undefined : showed?.get(id);
    if (counted && !isTaken(counted)) device.refId = counted;
    if (!refId || !isTaken(refId)) continue;
    if (hasOneName(device)) device.label = nameByModel(device);
    delete device.refId;
  }
}

// ── Labels that follow from manufacturer and part number ────────────────────────────

/** Whether nobody has given the device a name of its own. */
function isAutomaticDeviceLabel(device: SchematicDevice, product?: Product): boolean {
  const label = device.label.trim();
  const manufacturer = deviceManufacturer(device, product);
  const names = ["", joinManufacturerAndPart(manufacturer, devicePartNumber(device, product))];
  return names.includes(label) || label === product?.displayName.trim();
}

/** As touch panels are that came from a wall: "TSW-1070" */
function isCalledByModel({ label, partNumber }: SchematicDevice, product?: Product): boolean {
  return label.trim() === (partNumber?.trim() ?? (product && productModel(product)));
}

/**
 * Another manufacturer or part number, whichever is given, with the label that follows from them.
 * Both are stored: a part number that was only read off the label would change with it.
 */
export function manufacturerAndPartPatch(
  device: SchematicDevice,
  product: Product | undefined,
  change: Pick<DevicePatch, "manufacturer" | "partNumber">,
): DevicePatch {
  const manufacturer = change.manufacturer?.trim() ?? deviceManufacturer(device, product);
  const partNumber = change.partNumber?.trim() ?? devicePartNumber(device, product);
  const names = { manufacturer, partNumber };
  if (isAutomaticDeviceLabel(device, product)) {
    return { ...names, label: joinManufacturerAndPart(manufacturer, partNumber) };
  }
  const keepsLabel = partNumber === "" || !isCalledByModel(device, product);
  return keepsLabel ? names : { ...names, label: partNumber };
}
