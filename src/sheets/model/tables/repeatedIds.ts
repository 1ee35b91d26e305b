import type { Id } from "../../../foundations/model/scene";
import { isDeviceCopy, masterDeviceId } from "../../../schematic/model/devices/deviceCopies";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";

/**
 * Reference ids are counted on each page, so that a table of several pages can have two devices of
 * one id. Paper then names the page behind it: "TV-1 (Studio B)". Given are the ids by device; the
 * answer holds the texts that differ.
 */
export function idsWithPages(
  refIds: ReadonlyMap<Id, string>,
  pages: readonly SchematicPageSummary[],
): ReadonlyMap<Id, string> {
  const masters = new Map<Id, Id>();
  const homes = new Map<Id, string>();
  for (const { name, devices } of pages) {
    for (const device of devices) {
      masters.set(device.id, masterDeviceId(device));
      if (!isDeviceCopy(device)) homes.set(device.id, name);
    }
  }
  const sharing = new Map<string, Set<Id>>();
  for (const [deviceId, refId] of refIds) {
    const devices = sharing.get(refId) ?? new Set();
    sharing.set(refId, devices.add(masters.get(deviceId) ?? deviceId));
  }
  const texts = new Map<Id, string>();
  for (const [deviceId, refId] of refIds) {
    const home = homes.get(masters.get(deviceId) ?? deviceId);
    const isShared = refId !== "" && (sharing.get(refId)?.size ?? 0) > 1;
    if (isShared && home) texts.set(deviceId, `${refId} (${home})`);
  }
  return texts;
}
