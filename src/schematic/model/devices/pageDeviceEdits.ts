import { allSchematicDevices } from "../../../foundations/model/editing/schematicRecords";
import type { Id, Scene } from "../../../foundations/model/scene";
import {
  deleteSchematicPage,
  ensureSchematicPages,
  schematicPageById,
} from "../pages/schematicPages";
import { renumberingTaken } from "../wires/cableNumbers";
import { flagLinksBetweenPages } from "../wires/flagWires";
import { placeLinkCopies, removeLinks } from "../wires/pageWireEdits";
import { linkEnds } from "../wires/wireEnds";
import { devicesOfMaster, isDeviceCopy, masterDeviceId, promoteCopyToMaster } from "./deviceCopies";
import { fitRefIds } from "./deviceEdits";
import { refIdsOnPages } from "./deviceLabels";
import { documentOfDevice } from "./deviceLookups";

/**
 * Removes one drawing of a device or all of them, with their wires. When the master goes alone,
 * its first copy takes its place.
 */
export function removeSchematicDeviceInstances(
  scene: Scene,
  deviceId: Id,
  mode: "one" | "all" = "one",
): void {
  const pages = ensureSchematicPages(scene);
  const devices = allSchematicDevices(scene);
  const device = devices.find(({ id }) => id === deviceId);
  if (!device) return;

  const drawings = mode === "all" ? devicesOfMaster(masterDeviceId(device), devices) : [device];
  const removed = new Set(drawings.map(({ id }) => id));
  if (mode === "one" && !isDeviceCopy(device)) promoteCopyToMaster(devices, deviceId);
  for (const page of pages) {
    if (!page.devices.some(({ id }) => removed.has(id))) continue;
    page.devices = page.devices.filter(({ id }) => !removed.has(id));
  }
  removeLinks(scene, (link) => linkEnds(link).some((end) => removed.has(end.deviceId)));
}

/**
 * Deletes a page with its devices: their copies on other pages get another master, and no flag there
 * leads to a device that is gone. The last page can't be deleted.
 */
export function removeSchematicPage(scene: Scene, pageId: Id): boolean {
  const devices = schematicPageById(scene, pageId)?.devices ?? [];
  if (!deleteSchematicPage(scene, pageId)) return false;
  const remaining = allSchematicDevices(scene);
  for (const device of devices) promoteCopyToMaster([...remaining, device], device.id);
  const removed = new Set(devices.map(({ id }) => id));
  removeLinks(scene, (link) => linkEnds(link).some((end) => removed.has(end.deviceId)));
  return true;
}

/**
 * Its wires move with it; those to devices that stay become flags on both pages. Gives a sentence about
 * cables whose numbers are taken there.
 */
export function moveSchematicDeviceToPage(scene: Scene, deviceId: Id, pageId: Id): string | null {
  const pages = ensureSchematicPages(scene);
  const target = schematicPageById(scene, pageId);
  const source = documentOfDevice(scene, deviceId);
  const device = source?.devices.find(({ id }) => id === deviceId);
  if (!target || !source || !device || source === target) return null;

  const ids = source.links
    .filter((link) => linkEnds(link).some((end) => end.deviceId === deviceId))
    .map(({ id }) => id);
  return renumberingTaken(scene, ids, () => {
    fitRefIds(scene, target, [device], refIdsOnPages(pages));
    source.devices = source.devices.filter((other) => other !== device);
    target.devices.push(device);
    for (const id of ids) placeLinkCopies(scene, id);
    flagLinksBetweenPages(scene, ids);
  });
}
