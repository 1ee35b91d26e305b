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
  SchematicStandards,
} from "../../../foundations/model/scene";
import type { ProductOverrides } from "../../../library/model/productLookup";
import { isDeviceCopy, masterDeviceId, syncCopiesFromMaster } from "./deviceCopies";

/** A wire between two pages stands on both, and so twice in this list. */
export function allSchematicLinks(scene: Scene): SchematicLink[] {
  return currentSchematicPages(scene).flatMap((page) => page.links);
}

/** All devices and wires of the project, for rules that look beyond one page. */
export interface SchematicLayoutContext {
  allDevices: readonly SchematicDevice[];
  allLinks: readonly SchematicLink[];
  standards: SchematicStandards;
}

/** What else a page looks like hangs on. */
export interface DrawingContext extends SchematicLayoutContext {
  productOverrides: ProductOverrides;
}

export function schematicLayoutContext(scene: Scene): DrawingContext {
  return {
    allDevices: allSchematicDevices(scene),
    allLinks: allSchematicLinks(scene),
    standards: scene.schematicStandards,
    productOverrides: scene.productOverrides,
  };
}

export function findSchematicDevice(
  scene: Scene,
  id: Id | undefined | null,
): SchematicDevice | undefined {
  return locateSchematicDevice(scene, id)?.device;
}

export function documentOfDevice(
  scene: Scene,
  id: Id | undefined | null,
): SchematicDocument | undefined {
  return currentSchematicPages(scene).find((page) => page.devices.some((item) => item.id === id));
}

export function locateSchematicDevice(
  scene: Scene,
  id: Id | undefined | null,
): { docId: Id; device: SchematicDevice } | undefined {
  for (const page of currentSchematicPages(scene)) {
    const device = page.devices.find((item) => item.id === id);
    if (device) return { docId: page.id, device };
  }
  return undefined;
}

// ── Drawings of one device ───────────────────────────────────────────────────

/** The record that an edit of this device changes. A copy whose master is gone stands for itself. */
export function resolveMasterDevice(
  scene: Scene,
  id: Id | undefined | null,
): SchematicDevice | undefined {
  const device = findSchematicDevice(scene, id);
  return device && (findSchematicDevice(scene, masterDeviceId(device)) ?? device);
}

export type MasterEdit<Made> = (master: SchematicDevice, scene: Scene) => Made;

/**
 * Edits a device through any of its drawings: all of them follow. Gives back what the edit made;
 * `false` when nothing has changed.
 */
export function editMasterDevice<Made>(scene: Scene, id: Id, edit: MasterEdit<Made>): Made | false {
  const master = resolveMasterDevice(scene, id);
  const made = master !== undefined && edit(master, scene);
  if (master && made !== false) syncCopiesOfDevice(scene, master.id);
  return made;
}

/** Ends an edit of a master: its copies on all pages follow. */
export function syncCopiesOfDevice(scene: Scene, id: Id): void {
  const master = findSchematicDevice(scene, id);
  if (master && !isDeviceCopy(master)) syncCopiesFromMaster(master, allSchematicDevices(scene));
}

interface DeviceDrawing {
  device: SchematicDevice;
  docId: Id;
  pageIndex: number;
}

/** All drawings of a device: the master, then its copies page by page as they are read. */
export function deviceCopies(scene: Scene, deviceId: Id | undefined | null): DeviceDrawing[] {
  const pages = currentSchematicPages(scene);
  const drawings = pages.flatMap(({ id, devices }, pageIndex) =>
    devices.map((device) => ({ device, docId: id, pageIndex })),
  );
  const device = drawings.find((drawing) => drawing.device.id === deviceId)?.device;
  if (!device) return [];

  const masterId = masterDeviceId(device);
  return drawings
    .filter((drawing) => masterDeviceId(drawing.device) === masterId)
    .sort((a, b) => {
      const masterFirst = Number(isDeviceCopy(a.device)) - Number(isDeviceCopy(b.device));
      return masterFirst || a.pageIndex - b.pageIndex || readingOrder(a.device, b.device);
    });
}

function readingOrder(a: SchematicDevice, b: SchematicDevice): number {
  const byPlace = a.position.y - b.position.y || a.position.x - b.position.x;
  return byPlace || (a.id < b.id ? -1 : 1);
}

/** The drawing that many steps on, round and round. */
export function cycleDeviceCopy(
  drawings: readonly DeviceDrawing[],
  currentId: Id | null,
  step: number,
): DeviceDrawing | undefined {
  const index = drawings.findIndex(({ device }) => device.id === currentId);
  const count = drawings.length;
  return drawings[(((Math.max(0, index) + step) % count) + count) % count];
}
