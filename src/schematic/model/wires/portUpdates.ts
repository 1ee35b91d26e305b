import {
  allSchematicDevices,
  currentSchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  DevicePort,
  Id,
  LinkEnd,
  ProductPort,
  Scene,
  SchematicContent,
  SchematicDevice,
  SchematicLink,
  WallplateConnection,
} from "../../../foundations/model/scene";
import { isNetworkSwitchPort } from "../../../library/model/deviceProducts";
import type { ProductOverrides } from "../../../library/model/productLookup";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import {
  isDeviceCopy,
  masterDeviceId,
  stripPortPrefix,
  syncCopiesFromMaster,
  usedPortKey,
} from "../devices/deviceCopies";
import {
  allSchematicLinks,
  findSchematicDevice,
  resolveMasterDevice,
  syncCopiesOfDevice,
} from "../devices/deviceLookups";
import { isPlateDevice } from "../geometry/plateBlock";

import { carriedSignal, isSpeakerChainLink, signalsCompatible } from "./connectionRules";

import type { EndName, JackPick } from "./wireEnds";

/** Visits every jack and wire of the project once: those of old versions and products too. */
export function forEachPortAndLink(
  scene: Scene,
  visit: (item: DevicePort | ProductPort | SchematicLink) => void,
): void {
  const pages = currentSchematicPages(scene);
  const versions = pages.flatMap((page) => page.versions ?? []);
  const contents: Partial<SchematicContent>[] = [...pages, ...versions];
  // A page and its current version share their lists.
  for (const devices of new Set(contents.map((content) => content.devices ?? []))) {
    for (const device of devices) device.ports.forEach(visit);
  }
  for (const links of new Set(contents.map((content) => content.links ?? []))) links.forEach(visit);
  for (const product of Object.values(scene.productOverrides ?? {})) product.ports.forEach(visit);
}

/** The inserts of all wall plates, also of old versions: they can be brought back. */
export function allPlateConnections(scene: Scene): WallplateConnection[] {
  return (scene.wallplates ?? []).flatMap((plate) =>
    [plate, ...(plate.versions ?? [])].flatMap((content) => content.connections ?? []),
  );
}

export function sceneUsesFormats(scene: Scene, formats: ReadonlySet<Id>): boolean {
  let used = allPlateConnections(scene).some(({ format }) => formats.has(format));
  forEachPortAndLink(scene, ({ format }) => {
    used ||= formats.has(format);
  });
  return used;
}

// ── Wires after their jacks changed ──────────────────────────────────────────

/**
 * Gives a wire the signal that its jacks carry by now. False when they are gone, or no longer fit each
 * other: then it has to go.
 */
export function wireRefitter(scene: Scene): (link: SchematicLink) => boolean {
  const ports = new Map(
    allSchematicDevices(scene).flatMap((device) =>
      device.ports.map((port) => [usedPortKey(device.id, port.id), port]),
    ),
  );
  const portAt = ({ deviceId, portId }: LinkEnd) => ports.get(usedPortKey(deviceId, portId));
  const standards = scene.schematicStandards;
  return (link) => {
    const from = portAt(link.from);
    const to = link.to && portAt(link.to);
    if (!from || (link.to && !to)) return false;
    const { signal, format } = from;
    Object.assign(link, to ? carriedSignal(from, to, standards) : { signal, format });
    if (!to) return true;
    return link.forced || signalsCompatible(from, to, standards);
  };
}

/**
 * Tests the wires at some jacks of a device again, on all its drawings, after the jacks were
 * changed or removed. Wires that no longer fit go; all others carry the new signal.
 * `portKeys` are port ids without the device's own.
 */
export function revalidateDeviceLinks(
  scene: Scene,
  masterId: Id,
  portKeys: ReadonlySet<string>,
): void {
  const devices = new Map(allSchematicDevices(scene).map((device) => [device.id, device]));
  const isAffected = (end: LinkEnd | undefined) => {
    const device = end && devices.get(end.deviceId);
    if (!device || masterDeviceId(device) !== masterId) return false;
    return portKeys.has(stripPortPrefix(end.portId, device.id));
  };
  const refit = wireRefitter(scene);
  for (const page of currentSchematicPages(scene)) {
    page.links = page.links.filter(
      (link) => (!isAffected(link.from) && !isAffected(link.to)) || refit(link),
    );
  }
}

// ── Directions that follow from the wires ────────────────────────────────────

/**
 * Jacks that work both ways show the direction of their wire: "out" where it starts. This sets all
 * of them right after wires or devices have changed.
 */
export function normalizePortDirections(scene: Scene): void {
  const devices = allSchematicDevices(scene);
  const firstEnds = firstWireEnds(devices, allSchematicLinks(scene));
  for (const device of devices) {
    if (isDeviceCopy(device)) continue;
    let changed = false;
    for (const port of device.ports) {
      const end = firstEnds.get(usedPortKey(device.id, stripPortPrefix(port.id, device.id)));
      if (followWire(device, port, { end, products: scene.productOverrides })) changed = true;
    }
    if (changed) syncCopiesFromMaster(device, devices);
  }
}

/** Which end of its first wire a jack holds, on whatever drawing of the device. */
function firstWireEnds(
  devices: readonly SchematicDevice[],
  links: readonly SchematicLink[],
): Map<string, EndName> {
  const masterIds = new Map(devices.map((device) => [device.id, masterDeviceId(device)]));
  const ends = new Map<string, EndName>();
  for (const link of links) {
    for (const name of ["from", "to"] as const) {
      const end = link[name];
      const masterId = end && masterIds.get(end.deviceId);
      if (!masterId) continue;
      const key = usedPortKey(masterId, stripPortPrefix(end.portId, end.deviceId));
      if (!ends.has(key)) ends.set(key, name);
    }
  }
  return ends;
}

/** Returns whether the jack changed. */
function followWire(
  device: SchematicDevice,
  port: DevicePort,
  { end, products }: { end: EndName | undefined; products: ProductOverrides },
): boolean {
  // A wall plate passes signals through: no wire gives its jacks a direction.
  const isPlate = isPlateDevice(device);
  if (!isPlate && !port.facesPeer && !isNetworkSwitchPort(device, port, products)) return false;
  if (isPlate || !end) return orientPort(port, "bidirectional");
  if (isSpeakerPort(port) && port.direction === "in") return false;
  return orientPort(port, end === "from" ? "out" : "in");
}

function orientPort(port: DevicePort, direction: DevicePort["direction"]): boolean {
  const facesPeer = direction !== "bidirectional";
  if (port.direction === direction && Boolean(port.facesPeer) === facesPeer) return false;
  port.direction = direction;
  if (facesPeer) port.facesPeer = true;
  else delete port.facesPeer;
  return true;
}

/** Gives the jacks of a new wire that work both ways the direction in which it runs. */
export function orientLinkPorts(scene: Scene, from: JackPick, to: JackPick): void {
  const [fromPort, toPort] = [portOf(scene, from), portOf(scene, to)];
  if (!fromPort || !toPort) return;
  const isChain = isSpeakerChainLink(fromPort, toPort);
  orientBidirectionalPort(scene, from, isChain ? "in" : "out");
  orientBidirectionalPort(scene, to, "in");
}

/** Jacks that have a direction, and those of wall plates, stay as they are. */
function orientBidirectionalPort(scene: Scene, jack: JackPick, direction: "in" | "out"): void {
  const master = resolveMasterDevice(scene, jack.deviceId);
  if (!master || isPlateDevice(master)) return;
  const suffix = stripPortPrefix(jack.portId, jack.deviceId);
  const port = master.ports.find(({ id }) => stripPortPrefix(id, master.id) === suffix);
  if (port?.direction !== "bidirectional") return;
  orientPort(port, direction);
  syncCopiesOfDevice(scene, master.id);
}

function portOf(scene: Scene, jack: JackPick): DevicePort | undefined {
  return findSchematicDevice(scene, jack.deviceId)?.ports.find(({ id }) => id === jack.portId);
}
