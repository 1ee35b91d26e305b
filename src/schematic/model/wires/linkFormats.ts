import { allSchematicDevices } from "../../../foundations/model/editing/schematicRecords";
import type { Id, LinkEnd, Scene, SchematicDevice } from "../../../foundations/model/scene";
import { findBuiltInProduct } from "../../../library/model/products";
import { digitalAudioFormats } from "../../../signals/model/legacy/signalTables";
import {
  portGroupKey,
  replaceGroupInOrder,
  setPortGroupOrder,
} from "../../../signals/model/ports/portGroups";
import {
  adoptStandards,
  type StandardsUse,
  usedStandards,
} from "../../../signals/model/standards/carriedStandards";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { isDeviceCopy, sharedPortKey, stripPortPrefix } from "../devices/deviceCopies";
import { allSchematicLinks, syncCopiesOfDevice } from "../devices/deviceLookups";
import { makingWay } from "../geometry/deviceStacking";
import { revalidateDeviceLinks } from "./portUpdates";

/**
 * Consoles and stage boxes meet on links that were made for them: AES50, SLink, BLU link. Devices of
 * older projects have plain Ethernet there, which none of today's would take. Gives their jacks the
 * formats that the catalogue has by now, where all wires go on to fit. False when there is none.
 */
export function updateLinkFormats(scene: Scene): boolean {
  const formats = formatsToUpdate(scene);
  if (formats.size === 0) return false;
  const uses = adoptFormats(scene, new Set(formats.values()));
  const changed = mastersIn(scene).flatMap((device) => {
    const ports = device.ports.filter(({ id }) => formats.has(sharedPortKey(device, id)));
    return ports.length > 0 ? [{ device, ports }] : [];
  });
  const ids = changed.map(({ device }) => device.id);
  makingWay(scene, ids, () => {
    for (const { device, ports } of changed) {
      for (const port of ports) {
        const from = portGroupKey(port);
        Object.assign(port, uses.get(formats.get(sharedPortKey(device, port.id)) ?? ""));
        const change = { ports: device.ports, from, to: portGroupKey(port) };
        setPortGroupOrder(device, replaceGroupInOrder(device.portGroupOrder, change));
      }
      syncCopiesOfDevice(scene, device.id);
    }
    // Not before both ends of each wire have their new format
    for (const { device, ports } of changed) {
      const portKeys = new Set(ports.map(({ id }) => stripPortPrefix(id, device.id)));
      revalidateDeviceLinks(scene, device.id, portKeys);
    }
  });
  return true;
}

function mastersIn(scene: Scene): SchematicDevice[] {
  return allSchematicDevices(scene).filter((device) => !isDeviceCopy(device));
}

/** The new formats, by the shared key of their jack */
function formatsToUpdate(scene: Scene): ReadonlyMap<string, Id> {
  const formats = new Map<string, Id>();
  for (const device of mastersIn(scene)) {
    const former = device.ports.filter(({ format }) => format === "ethernet");
    const product = former.length > 0 ? findBuiltInProduct(device.productId) : undefined;
    for (const { id } of former) {
      const suffix = stripPortPrefix(id, device.id);
      const today = product?.ports.find((port) => port.id === suffix)?.format ?? "";
      if (digitalAudioFormats.includes(today)) formats.set(sharedPortKey(device, id), today);
    }
  }
  if (formats.size === 0) return formats;

  const devices = new Map(allSchematicDevices(scene).map((device) => [device.id, device]));
  const jackAt = (end: LinkEnd) => {
    const device = devices.get(end.deviceId);
    const port = device?.ports.find(({ id }) => id === end.portId);
    return { key: device ? sharedPortKey(device, end.portId) : "", format: port?.format };
  };
  const wires = allSchematicLinks(scene).flatMap(({ from, to }) =>
    to ? [[jackAt(from), jackAt(to)]] : [],
  );
  // A jack that stays as it is keeps the one at the other end as it is.
  const heldBack = () =>
    wires
      .filter((wire) => new Set(wire.map(({ key, format }) => formats.get(key) ?? format)).size > 1)
      .flatMap((wire) => wire.filter(({ key }) => formats.has(key)));
  for (let held = heldBack(); held.length > 0; held = heldBack()) {
    for (const { key } of held) formats.delete(key);
  }
  return formats;
}

/** What the formats are in this project, which may have been made before there were any. */
function adoptFormats(scene: Scene, formats: ReadonlySet<Id>): ReadonlyMap<Id, StandardsUse> {
  const uses = new Map([...formats].map((format) => [format, { signal: "audio", format }]));
  const items = [...uses.values()];
  adoptStandards(scene.schematicStandards, usedStandards(builtInStandards, items), items);
  return uses;
}
