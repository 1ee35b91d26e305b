import {
  allSchematicDevices,
  currentSchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { isDeviceCopy, masterDeviceId, takeOverFromMaster } from "../devices/deviceCopies";
import { fitRefIds } from "../devices/deviceEdits";
import { refIdsOnPages } from "../devices/deviceLabels";
import { cablesNumberedAlike } from "../wires/cableNumbers";

/**
 * Devices that were cut out come back as what they were: called as before, with the numbers of their
 * cables, and as the first drawings of their equipment. So the clipboard knows what they were cut from.
 */
export interface CutOrigin {
  pageId: Id | undefined;
  /** Of all devices of that page, in the order in which they are counted */
  refIds: readonly (readonly [deviceId: Id, refId: string])[];
  /** By wire, those that shared its number: a copied page may have the same ones. */
  numberTwins: Readonly<Record<Id, readonly Id[]>>;
  /** By device, its drawing on another page that has become the first one */
  standIns: Readonly<Record<Id, Id>>;
}

export function originOfCut(
  before: Scene,
  after: Scene,
  links: readonly SchematicLink[],
): CutOrigin {
  const page = before.schematic;
  const shown = refIdsOnPages(currentSchematicPages(before));
  return {
    pageId: page?.id,
    refIds: page?.devices.map(({ id }) => [id, shown.get(id) ?? ""]) ?? [],
    numberTwins: Object.fromEntries(links.map(({ id }) => [id, cablesNumberedAlike(before, id)])),
    standIns: standInsOf(before, after),
  };
}

function standInsOf(before: Scene, after: Scene): Record<Id, Id> {
  const masters = new Set(allSchematicDevices(after).map(masterDeviceId));
  return Object.fromEntries(
    allSchematicDevices(before).flatMap((device) =>
      isDeviceCopy(device) && masters.has(device.id) ? [[masterDeviceId(device), device.id]] : [],
    ),
  );
}

// ── Back on a page ───────────────────────────────────────────────────────────

interface PastedDevices {
  devices: readonly SchematicDevice[];
  /** From every copied device to its copy; what was cut out has its own id again. */
  newIds: ReadonlyMap<Id, Id>;
  cutFrom?: CutOrigin;
}

/** Before the devices are on the page. What was cut out goes on to be called as it was, if it can. */
export function settleRefIds(
  scene: Scene,
  page: SchematicDocument,
  { devices, newIds, cutFrom }: PastedDevices,
): void {
  const isBack = ({ id }: SchematicDevice) => newIds.get(id) === id;
  const back = devices.filter(isBack);
  const copies = devices.filter((device) => !isBack(device));
  if (cutFrom?.pageId === page.id) {
    // Those that are counted make room again.
    fitRefIds(scene, { ...page, devices: page.devices.filter(({ refId }) => refId) }, back);
  } else {
    fitRefIds(scene, page, back, new Map(cutFrom?.refIds));
  }
  fitRefIds(scene, page, copies);
}

/** What was cut out comes back before those that came after it, and is counted as it was. */
export function putInFormerOrder(
  devices: SchematicDevice[],
  { devices: pasted, cutFrom }: PastedDevices,
): void {
  const places = new Map(cutFrom?.refIds.map(([id], place) => [id, place]));
  for (const device of pasted) {
    const place = places.get(device.id) ?? Number.POSITIVE_INFINITY;
    const next = devices.findIndex(({ id }) => (places.get(id) ?? -1) > place);
    devices.splice(next < 0 ? devices.length : next, 0, device);
  }
}

/** A device that was cut out leads its drawings on other pages again. */
export function takeOverFromStandIns(scene: Scene, { devices, cutFrom }: PastedDevices): void {
  const all = allSchematicDevices(scene);
  for (const [deviceId, standInId] of Object.entries(cutFrom?.standIns ?? {})) {
    const device = devices.find(({ id }) => id === deviceId);
    const standIn = all.find(({ id }) => id === standInId);
    if (device && standIn && !isDeviceCopy(standIn)) takeOverFromMaster(device, standIn, all);
  }
}
