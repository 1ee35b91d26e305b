import type { Id, SchematicDevice } from "../../../foundations/model/scene";
import { deviceRoles } from "../../../library/model/deviceRoles";
import { isDeviceCopy, masterDeviceId } from "./deviceCopies";

/**
 * The reference id that stands under every device, such as "DSP-1": the typed one, else one
 * counted by role. Copies show the id of their master, and "**" marks a device with copies.
 */

/**
 * The shown id of each of the given devices. Counting begins anew on every page, so pass the
 * devices of one page for a drawing, and all devices to compare ids in the whole project.
 */
export function deviceRefIds(
  devices: readonly SchematicDevice[],
  allDevices: readonly SchematicDevice[] = devices,
): Map<Id, string> {
  const series = new RefIdSeries();
  const idOfMaster = new Map<Id, string>();
  const masters = devices.filter((device) => !isDeviceCopy(device));

  // Typed ids first: automatic ones go round them, wherever they stand on the page.
  for (const { id, refId } of masters) {
    if (refId?.trim()) idOfMaster.set(id, series.take(refId.trim()));
  }
  for (const { id, role } of masters) {
    if (!idOfMaster.has(id)) idOfMaster.set(id, series.next(role));
  }

  const copied = new Set(devices.filter(isDeviceCopy).map(masterDeviceId));
  for (const { id, role, refId, impersonatesId } of allDevices) {
    if (impersonatesId?.trim() || !copied.has(id) || idOfMaster.has(id)) continue;
    idOfMaster.set(id, refId?.trim() ? series.take(refId.trim()) : series.next(role));
  }

  const drawings = countDrawings(allDevices);
  const shown = new Map<Id, string>();
  for (const device of devices) {
    const masterId = masterDeviceId(device);
    const refId = idOfMaster.get(masterId) ?? series.next(device.role);
    idOfMaster.set(masterId, refId);
    shown.set(device.id, (drawings.get(masterId) ?? 0) > 1 ? `${refId}**` : refId);
  }
  return shown;
}

export function deviceRefIdOf(
  devices: readonly SchematicDevice[],
  deviceId: Id,
  allDevices: readonly SchematicDevice[] = devices,
): string | undefined {
  return deviceRefIds(devices, allDevices).get(deviceId);
}

/** Whether another device of the project already shows this id. */
export function isRefIdTaken(
  devices: readonly SchematicDevice[],
  deviceId: Id,
  text: string,
): boolean {
  const wanted = comparedRefId(text);
  if (!wanted) return false;
  const shown = deviceRefIds(devices);
  const device = devices.find(({ id }) => id === deviceId);
  const ownMaster = device ? masterDeviceId(device) : deviceId;
  if (comparedRefId(shown.get(ownMaster) ?? shown.get(deviceId)) === wanted) return false;
  return devices.some(
    (other) =>
      !isDeviceCopy(other) &&
      other.id !== ownMaster &&
      comparedRefId(shown.get(other.id)) === wanted,
  );
}

/** The first free automatic id of a role, for a device that takes this role. */
export function suggestRefId(
  devices: readonly SchematicDevice[],
  role: string,
  excludeDeviceId?: Id,
): string {
  const shown = deviceRefIds(devices);
  const excluded = devices.find(({ id }) => id === excludeDeviceId);
  const excludedMaster = excluded && masterDeviceId(excluded);
  const others = devices.filter((device) => masterDeviceId(device) !== excludedMaster);
  const taken = new Set(others.map(({ id }) => comparedRefId(shown.get(id))));
  let number = 1;
  while (taken.has(`${refIdBadge(role)}-${number}`.toLowerCase())) number += 1;
  return `${refIdBadge(role)}-${number}`;
}

function refIdBadge(role: string): string {
  return deviceRoles.get(role)?.badge ?? role.toUpperCase().slice(0, 3);
}

/** Counts each role from 1, past every id that is taken in any case of letters. */
class RefIdSeries {
  private readonly taken = new Set<string>();
  private readonly lastNumbers = new Map<string, number>();

  take(refId: string): string {
    this.taken.add(refId.toLowerCase());
    return refId;
  }

  next(role: string): string {
    const badge = refIdBadge(role);
    let number = (this.lastNumbers.get(role) ?? 0) + 1;
    while (this.taken.has(`${badge}-${number}`.toLowerCase())) number += 1;
    this.lastNumbers.set(role, number);
    return this.take(`${badge}-${number}`);
  }
}

function countDrawings(devices: readonly SchematicDevice[]): Map<Id, number> {
  const counts = new Map<Id, number>();
  for (const device of devices) {
    const masterId = masterDeviceId(device);
    counts.set(masterId, (counts.get(masterId) ?? 0) + 1);
  }
  return counts;
}

function comparedRefId(shown = ""): string {
  return shown.replace(/\*+$/, "").trim().toLowerCase();
}
