import { keepValues } from "../../../foundations/model/editing/keptValues";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { keysFor, patchRecord } from "../../../foundations/model/editing/recordPatches";
import type { Id, Point, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { endPortIds, linkEnds } from "../wires/wireEnds";

/**
 * One device may be drawn several times. The first drawing is the master; the copies name it and
 * follow it in everything but their place. Each drawing has port ids of its own: the device's id,
 * "-" and a suffix, which is the same on all of them.
 */

/** What a copy takes from its master, what it has of its own, and what only names its own jacks. */
const copiedFields = {
  id: "own",
  productId: "followed",
  role: "followed",
  label: "followed",
  position: "own",
  ports: "renamed",
  refId: "own",
  deviceType: "followed",
  manufacturer: "followed",
  partNumber: "followed",
  ipAddress: "followed",
  showIpAddress: "followed",
  hideUnusedPorts: "followed",
  portGroupOrder: "followed",
  bridgedSpeakerPairs: "renamed",
  assignedRackId: "followed",
  elevationComponentId: "followed",
  planComponentId: "own",
  formerComponentIds: "followed",
  formerRackId: "followed",
  rackMountable: "followed",
  ruCount: "followed",
  rackWidth: "followed",
  sizeIn: "followed",
  wallplateId: "followed",
  placeNumber: "followed",
  impersonatesId: "own",
  groupId: "own",
} as const satisfies Record<keyof SchematicDevice, "own" | "followed" | "renamed">;

const followedFields = keysFor(copiedFields, "followed");

export function isDeviceCopy(device: SchematicDevice): boolean {
  return Boolean(device.impersonatesId?.trim());
}

export function masterDeviceId(device: SchematicDevice): Id {
  return device.impersonatesId?.trim() || device.id;
}

/** Whether both are drawings of one device. */
export function isSameDevice(a: SchematicDevice, b: SchematicDevice): boolean {
  return masterDeviceId(a) === masterDeviceId(b);
}

/** The master and its copies, in the order of the list. */
export function devicesOfMaster(
  masterId: Id,
  devices: readonly SchematicDevice[],
): SchematicDevice[] {
  return devices.filter((device) => masterDeviceId(device) === masterId);
}

/** The part of a port's id that all drawings of its device share. */
export function stripPortPrefix(portId: Id, deviceId: Id): string {
  return portId.startsWith(`${deviceId}-`) ? portId.slice(deviceId.length + 1) : portId;
}

export function newDeviceCopy(master: SchematicDevice, id: Id, position: Point): SchematicDevice {
  const { productId, role, label } = master;
  const impersonatesId = master.id;
  const copy = { id, impersonatesId, productId, role, label, position: { ...position }, ports: [] };
  followDrawing(copy, master);
  return copy;
}

/** Writes a master onto its copies. Every edit of a device ends with it. */
export function syncCopiesFromMaster(
  master: SchematicDevice,
  devices: readonly SchematicDevice[],
): void {
  for (const copy of devicesOfMaster(master.id, devices)) {
    if (isDeviceCopy(copy)) followDrawing(copy, master);
  }
}

/** One drawing of a device becomes like another one, but for what each has of its own. */
function followDrawing(copy: SchematicDevice, master: SchematicDevice): void {
  const portIdOnCopy = (portId: Id) => `${copy.id}-${stripPortPrefix(portId, master.id)}`;
  for (const field of followedFields) followField(copy, master, field);
  copy.ports = master.ports.map((port) => ({ ...port, id: portIdOnCopy(port.id) }));
  if (master.bridgedSpeakerPairs) {
    copy.bridgedSpeakerPairs = master.bridgedSpeakerPairs.map(([plus, ret]) => [
      portIdOnCopy(plus),
      portIdOnCopy(ret),
    ]);
  } else {
    delete copy.bridgedSpeakerPairs;
  }
}

function followField<K extends keyof SchematicDevice>(
  copy: SchematicDevice,
  master: SchematicDevice,
  field: K,
): void {
  if (master[field] === undefined) delete copy[field];
  else copy[field] = copyRecords(master[field]);
}

/**
 * Makes the first copy the master of the others, before their old master goes. It also takes over
 * what only masters keep: the typed reference id, and the link to the device's place on a plan.
 */
export function promoteCopyToMaster(
  devices: readonly SchematicDevice[],
  masterId: Id,
): SchematicDevice | undefined {
  const [heir, ...others] = devicesOfMaster(masterId, devices).filter(isDeviceCopy);
  if (!heir) return undefined;
  const oldMaster = devices.find(({ id }) => id === masterId);
  if (oldMaster) patchRecord(heir, { refId: oldMaster.refId });
  if (!heir.planComponentId && oldMaster?.planComponentId) {
    heir.planComponentId = oldMaster.planComponentId;
  }
  delete heir.impersonatesId;
  for (const copy of others) copy.impersonatesId = heir.id;
  syncCopiesFromMaster(heir, devices);
  return heir;
}

/** A drawing that came back becomes the master again, and the one that stood in for it a copy. */
export function takeOverFromMaster(
  drawing: SchematicDevice,
  standIn: SchematicDevice,
  devices: readonly SchematicDevice[],
): void {
  const others = devices.filter((device) => device !== drawing);
  drawing.impersonatesId = standIn.id;
  followDrawing(drawing, standIn);
  delete drawing.refId;
  delete drawing.planComponentId;
  promoteCopyToMaster([drawing, ...others], standIn.id);
  standIn.impersonatesId = drawing.id;
  delete standIn.refId;
  delete standIn.planComponentId;
}

// ── Jacks that are taken on another drawing ──────────────────────────────────

/** Names a jack, or one side of a jack of a wall plate, in a set of taken ones. */
export function usedPortKey(deviceId: Id, portId: Id, side?: "left" | "right"): string {
  return side ? `${deviceId}:${portId}:${side}` : `${deviceId}:${portId}`;
}

/** Names a jack in the same way on all drawings of its device. */
export function sharedPortKey(
  device: SchematicDevice,
  portId: Id,
  side?: "left" | "right",
): string {
  return usedPortKey(masterDeviceId(device), stripPortPrefix(portId, device.id), side);
}

/** The wired jacks by their shared keys, with the drawings on which they are wired. */
type WiredJacks = ReadonlyMap<string, ReadonlySet<Id>>;

/** Of devices that are drawn several times: on all others a jack can't be taken elsewhere. */
function findWiredJacks(
  devices: readonly SchematicDevice[],
  links: readonly SchematicLink[],
): WiredJacks {
  const copied = copiedMasterIds(devices);
  const jacks = new Map<string, Set<Id>>();
  if (copied.size === 0) return jacks;
  const drawings = devices.filter((device) => copied.has(masterDeviceId(device)));
  const deviceById = new Map(drawings.map((device) => [device.id, device]));
  for (const end of links.flatMap(linkEnds)) {
    const device = deviceById.get(end.deviceId);
    if (!device) continue;
    for (const portId of endPortIds(end)) {
      const key = sharedPortKey(device, portId);
      jacks.set(key, (jacks.get(key) ?? new Set()).add(device.id));
    }
  }
  return jacks;
}

function copiedMasterIds(devices: readonly SchematicDevice[]): ReadonlySet<Id> {
  return new Set(devices.filter(isDeviceCopy).map(masterDeviceId));
}

/** Every step of a drag asks for all jacks of its page, while the lists of the project stay. */
const keepWiredJacks = keepValues<WiredJacks>();

/** Whether the jack carries a wire on another drawing of this device. */
export function isPortUsedByCopy(
  device: SchematicDevice,
  portId: Id,
  project: { allDevices: readonly SchematicDevice[]; allLinks: readonly SchematicLink[] },
): boolean {
  const { allDevices, allLinks } = project;
  const jacks = keepWiredJacks(allLinks, { key: "wired", inputs: [allDevices] }, () =>
    findWiredJacks(allDevices, allLinks),
  );
  // Every edit asks for each jack of its page: keys are made only where some device has copies.
  if (jacks.size === 0) return false;
  const drawings = jacks.get(sharedPortKey(device, portId));
  return drawings !== undefined && (drawings.size > 1 || !drawings.has(device.id));
}

/** The keys of all taken jacks. One that is wired on one drawing is taken on all. */
export function usedPortKeysAcrossCopies(
  devices: readonly SchematicDevice[],
  links: readonly SchematicLink[],
): Set<string> {
  const keys = new Set<string>();
  const sharedKeys = new Set<string>();
  const deviceById = new Map(devices.map((device) => [device.id, device]));
  for (const end of links.flatMap(linkEnds)) {
    const device = deviceById.get(end.deviceId);
    for (const portId of endPortIds(end)) {
      keys.add(usedPortKey(end.deviceId, portId, end.side));
      if (device) sharedKeys.add(sharedPortKey(device, portId, end.side));
    }
  }
  const copied = copiedMasterIds(devices);
  for (const device of devices.filter((drawing) => copied.has(masterDeviceId(drawing)))) {
    for (const { id } of device.ports) {
      const isTaken = (side?: "left" | "right") => sharedKeys.has(sharedPortKey(device, id, side));
      const takenSides = ([undefined, "left", "right"] as const).filter(isTaken);
      for (const side of takenSides) keys.add(usedPortKey(device.id, id, side));
    }
  }
  return keys;
}
