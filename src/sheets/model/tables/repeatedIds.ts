import type { Id } from "../../../foundations/model/scene";
import { isDeviceCopy, masterDeviceId } from "../../../schematic/model/devices/deviceCopies";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";

/**
 * A table can list two devices of one name, or of one reference id. Paper then says more. Given are
 * the texts by device; the answers hold those that differ.
 */
type DeviceTexts = ReadonlyMap<Id, string>;

/** Ids are counted on each page: the page's name follows, as in "TV-1 (Studio B)". */
export function idsWithPages(
  refIds: DeviceTexts,
  pages: readonly SchematicPageSummary[],
): DeviceTexts {
  const homes = new Map<Id, string>();
  for (const { name, devices } of pages) {
    for (const device of devices) if (!isDeviceCopy(device)) homes.set(device.id, name);
  }
  return textsWhereRepeated(refIds, pages, (refId, masterId) => {
    const home = homes.get(masterId);
    return home && `${refId} (${home})`;
  });
}

/** The id follows, as in "Crown CDi 1000 AMP-2": for tables without a column of ids. */
export function namesWithIds(
  names: DeviceTexts,
  refIds: DeviceTexts,
  pages: readonly SchematicPageSummary[],
): DeviceTexts {
  return textsWhereRepeated(names, pages, (name, _masterId, deviceId) => {
    const refId = refIds.get(deviceId);
    return refId && `${name} ${refId}`;
  });
}

/** Drawings of one device may share a text. */
function textsWhereRepeated(
  texts: DeviceTexts,
  pages: readonly SchematicPageSummary[],
  longer: (text: string, masterId: Id, deviceId: Id) => string | undefined,
): DeviceTexts {
  const devices = pages.flatMap((page) => page.devices);
  const masters = new Map(devices.map((device) => [device.id, masterDeviceId(device)]));
  const sharing = new Map<string, Set<Id>>();
  for (const [deviceId, text] of texts) {
    const sharers = sharing.get(text) ?? new Set();
    sharing.set(text, sharers.add(masters.get(deviceId) ?? deviceId));
  }
  const answers = new Map<Id, string>();
  for (const [deviceId, text] of texts) {
    if (text === "" || (sharing.get(text)?.size ?? 0) < 2) continue;
    const answer = longer(text, masters.get(deviceId) ?? deviceId, deviceId);
    if (answer) answers.set(deviceId, answer);
  }
  return answers;
}
