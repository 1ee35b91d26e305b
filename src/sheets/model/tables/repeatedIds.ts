import type { Id } from "../../../foundations/model/scene";
import { isDeviceCopy, masterDeviceId } from "../../../schematic/model/devices/deviceCopies";
import { refIdsOnPages } from "../../../schematic/model/devices/deviceLabels";
import { isPlateDevice } from "../../../schematic/model/geometry/plateBlock";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";

/**
 * Reference ids are counted on each page, so that two devices of a project can have one id. A table
 * with devices of several pages then names the page behind it: "TV-1 (Studio B)", also where the
 * other one is in no row. Given are the ids by device; the answer holds the texts that differ.
 */
export function idsWithPages(
  refIds: ReadonlyMap<Id, string>,
  pages: readonly SchematicPageSummary[],
): ReadonlyMap<Id, string> {
  const masters = new Map<Id, Id>();
  const homes = new Map<Id, string>();
  const sharing = new Map<string, number>();
  const shownIds = refIdsOnPages(pages);
  for (const page of pages) {
    for (const device of page.devices) {
      masters.set(device.id, masterDeviceId(device));
      if (isDeviceCopy(device) || isPlateDevice(device)) continue;
      homes.set(device.id, page.name);
      const refId = shownIds.get(device.id) ?? "";
      sharing.set(refId, (sharing.get(refId) ?? 0) + 1);
    }
  }
  const texts = new Map<Id, string>();
  const homeOf = (deviceId: Id) => homes.get(masters.get(deviceId) ?? deviceId);
  if (new Set([...refIds.keys()].flatMap((id) => homeOf(id) ?? [])).size < 2) return texts;
  for (const [deviceId, refId] of refIds) {
    const home = homeOf(deviceId);
    const isShared = refId !== "" && (sharing.get(refId) ?? 0) > 1;
    if (isShared && home) texts.set(deviceId, `${refId} (${home})`);
  }
  return texts;
}
