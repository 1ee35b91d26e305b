import { keepValues } from "../../../foundations/model/editing/keptValues";
import {
  currentSchematicPages,
  type SchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SchematicDevice,
  SchematicDocument,
} from "../../../foundations/model/scene";
import { deviceRoles } from "../../../library/model/deviceRoles";
import { isDeviceCopy, isSameDevice, masterDeviceId } from "./deviceCopies";

/**
 * The reference id that stands under every device, such as "DSP-1": the typed one, else one
 * counted by role. Copies show the id of their master, and "**" marks a device with copies.
 */

/**
 * The shown id of each device of a page. Counting begins anew on every page.
 */
export function deviceRefIds(
  devices: readonly SchematicDevice[],
  allDevices: readonly SchematicDevice[] = devices,
): Map<Id, string> {
  return refIdsAmong(devices, allDevices, countDrawings(allDevices));
}

function refIdsAmong(
  devices: readonly SchematicDevice[],
  allDevices: readonly SchematicDevice[],
  drawings: ReadonlyMap<Id, number>,
): Map<Id, string> {
  const series = new RefIdSeries();
  const idOfMaster = new Map<Id, string>();
  const copied = new Set(devices.filter(isDeviceCopy).map(masterDeviceId));
  const elsewhere = copied.size > 0 ? allDevices.filter(({ id }) => copied.has(id)) : [];
  const masters = [...devices, ...elsewhere].filter((device) => !isDeviceCopy(device));

  // Typed ids first: automatic ones go round them, also round those of other pages' devices.
  for (const { id, refId } of masters) {
    if (refId?.trim()) idOfMaster.set(id, series.take(refId.trim()));
  }
  for (const { id, role } of masters) {
    if (!idOfMaster.has(id)) idOfMaster.set(id, series.next(role));
  }

  const shown = new Map<Id, string>();
  for (const device of devices) {
    const masterId = masterDeviceId(device);
    // An older version may have a copy whose master is gone.
    const refId = idOfMaster.get(masterId) ?? (device.refId?.trim() || series.next(device.role));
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

type PageDevices = Pick<SchematicDocument, "devices">;

/** The ids of all devices as their pages show them, without the mark of copies. */
export function refIdsOnPages(pages: readonly PageDevices[]): Map<Id, string> {
  const allDevices = pages.flatMap(({ devices }) => devices);
  const drawings = countDrawings(allDevices);
  const shown = pages.flatMap(({ devices }) => [...refIdsAmong(devices, allDevices, drawings)]);
  return new Map(shown.map(([id, refId]) => [id, refId.replace(/\*+$/, "")]));
}

/**
 * Every page counts its devices anew. One that is drawn on another page too keeps the id of its own
 * page, as if it had been typed: it is called the same everywhere.
 */
export function keepRefIdOfCopied(scene: Scene, masterId: Id): void {
  const pages = currentSchematicPages(scene);
  const showing = pages.filter(({ devices }) =>
    devices.some((d) => masterDeviceId(d) === masterId),
  );
  const master = showing.flatMap(({ devices }) => devices).find(({ id }) => id === masterId);
  if (showing.length < 2 || !master || master.wallplateId || master.refId?.trim()) return;
  master.refId = refIdsOnPages(pages).get(masterId);
}

/**
 * Before a version is added: cables and devices are labelled by the ids that go out. So these stay with their
 * devices, as if they had been typed.
 */
export function keepShownRefIds(scene: SchematicPages): void {
  const pages = currentSchematicPages(scene);
  const refIds = refIdsOnPages(pages);
  for (const device of pages.flatMap(({ devices }) => devices)) {
    // Wall plates are counted too, but go by their names.
    if (!device.wallplateId) device.refId = refIds.get(device.id);
  }
}

/** Whether another device already shows this id on some page, typed or counted. */
export function isRefIdTaken(pages: readonly PageDevices[], deviceId: Id, text: string): boolean {
  const wanted = comparedRefId(text);
  if (!wanted) return false;
  const shown = refIdsOnPages(pages);
  const devices = pages.flatMap((page) => page.devices);
  const asked = devices.find(({ id }) => id === deviceId);
  const showing = devices.filter(({ id }) => comparedRefId(shown.get(id)) === wanted);
  return showing.length > 0 && !showing.some((device) => asked && isSameDevice(device, asked));
}

/**
 * Finds out of any id whether a page shows it already. Others may: a copied room calls its devices as
 * the first one does, whether the ids were typed or counted.
 */
export function showsRefId(
  pages: readonly PageDevices[],
  page: PageDevices,
): (text: string) => boolean {
  const shown = refIdsOnPages(pages);
  const taken = new Set(page.devices.map(({ id }) => comparedRefId(shown.get(id))));
  return (text) => taken.has(comparedRefId(text));
}

function refIdBadge(role: string): string {
  return deviceRoles.get(role)?.badge ?? role.toUpperCase().slice(0, 3);
}

/** Whether an id is such as a device of this role gets when it is counted. */
export function isCountedRefId(refId: string, role: string): boolean {
  const badge = `${refIdBadge(role)}-`;
  return refId.startsWith(badge) && /^\d+$/.test(refId.slice(badge.length));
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

function comparedRefId(refId = ""): string {
  return refId.replace(/\*+$/, "").trim().toLowerCase();
}

// ── Wall plates at several places ────────────────────────────────────────────

const keepNumbered = keepValues<SchematicDevice>();

/**
 * The devices as their pages call them. All devices of one wall plate have its name: from the second
 * on, a number tells them apart, as in "FB-1" and "FB-1 (2)".
 */
export function withPlaceNumbers(devices: readonly SchematicDevice[]): readonly SchematicDevice[] {
  return devices.map((device) => {
    const { wallplateId, placeNumber = 1 } = device;
    if (!wallplateId || placeNumber === 1) return device;
    // An edit under way changes its own copy of the device in place.
    return keepNumbered(device, { key: "place", inputs: Object.values(device) }, () => ({
      ...device,
      label: `${device.label} (${placeNumber})`,
    }));
  });
}

/**
 * Gives new places of wall plates their numbers. One that has stood in any version isn't given again:
 * it may be on a sheet that went out.
 */
export function numberPlaces(scene: Scene): void {
  const pages = currentSchematicPages(scene);
  const drawn = [...pages, ...pages.flatMap(({ versions }) => versions)]
    .flatMap(({ devices }) => devices)
    .filter(({ wallplateId }) => wallplateId);
  const ownNumbers = new Map<Id, number>();
  const lastNumbers = new Map<Id | undefined, number>();
  const note = (device: SchematicDevice, number: number) => {
    const last = lastNumbers.get(device.wallplateId) ?? 0;
    lastNumbers.set(device.wallplateId, Math.max(last, number));
    ownNumbers.set(masterDeviceId(device), number);
  };
  for (const device of drawn) if (device.placeNumber) note(device, device.placeNumber);
  for (const device of drawn) {
    if (device.placeNumber) continue;
    const next = (lastNumbers.get(device.wallplateId) ?? 0) + 1;
    device.placeNumber = ownNumbers.get(masterDeviceId(device)) ?? next;
    note(device, device.placeNumber);
  }
}

/** The name of a plate that was typed where a page or table calls it by its place as well. */
export function withoutPlaceNumber(text: string, device: SchematicDevice): string {
  const [shown] = withPlaceNumbers([device]);
  const suffix = shown?.label.slice(device.label.length);
  return suffix && text.endsWith(suffix) ? text.slice(0, -suffix.length) : text;
}
