import type {
  DevicePort,
  Id,
  SchematicDevice,
  SchematicDocument,
  Wallplate,
} from "../../../foundations/model/scene";
import { plateConnectionPortSpec, plateConnectorOrder } from "../../../plates/model/jackOrder";
import { plateDevicePortId } from "../geometry/plateBlock";
import { linkEnds } from "../wires/wireEnds";
import { isDeviceCopy, masterDeviceId, syncCopiesFromMaster } from "./deviceCopies";

/** The jacks of a device that stands for the plate: one for each insert, in the plate's order. */
export function plateDevicePorts(
  deviceId: Id,
  plate: Pick<Wallplate, "connections" | "connectorOrder">,
  previous: readonly DevicePort[] = [],
): DevicePort[] {
  const previousById = new Map(previous.map((port) => [port.id, port]));
  return plateConnectorOrder(plate).map((connection) => {
    const id = plateDevicePortId(deviceId, connection.id);
    const former = previousById.get(id);
    return {
      id,
      ...plateConnectionPortSpec(connection),
      ...(former && { direction: former.direction }),
      ...(former?.facesPeer && { facesPeer: true }),
    };
  });
}

type PageItems = Pick<SchematicDocument, "devices" | "links">;

/**
 * Gives the devices on these pages the names and jacks of their plates. Wires to jacks that are
 * gone go too, also from pages on which only their other end stands.
 */
export function refreshPlateDevices(
  pages: readonly PageItems[],
  plates: readonly Wallplate[],
): void {
  const devices = pages.flatMap((page) => page.devices);
  dropWiresWithoutJack(pages, followPlates(devices, plates));
}

/** Gives the devices the names and jacks of their plates. Returns all drawings of these. */
export function followPlates(
  devices: readonly SchematicDevice[],
  plates: readonly Wallplate[],
): SchematicDevice[] {
  const platesById = new Map(plates.map((plate) => [plate.id, plate]));
  const refreshed = new Set<Id>();
  for (const device of devices) {
    const plate = platesById.get(device.wallplateId ?? "");
    if (!plate) continue;
    device.label = plate.name;
    device.ports = plateDevicePorts(device.id, plate, device.ports);
    refreshed.add(masterDeviceId(device));
    if (!isDeviceCopy(device)) syncCopiesFromMaster(device, devices);
  }
  return devices.filter((device) => refreshed.has(masterDeviceId(device)));
}

function dropWiresWithoutJack(
  pages: readonly PageItems[],
  devices: readonly SchematicDevice[],
): void {
  const jacksOf = new Map(devices.map(({ id, ports }) => [id, new Set(ports.map((p) => p.id))]));
  for (const page of pages) {
    page.links = page.links.filter((link) =>
      linkEnds(link).every(({ deviceId, portId }) => jacksOf.get(deviceId)?.has(portId) ?? true),
    );
  }
}

/** Puts jacks that were stored in another order into that of their plates. */
export function orderPlateDevicePorts(
  devices: readonly SchematicDevice[],
  plates: readonly Wallplate[],
): void {
  const platesById = new Map(plates.map((plate) => [plate.id, plate]));
  for (const device of devices) {
    const plate = platesById.get(device.wallplateId ?? "");
    if (!plate) continue;
    const order = plateConnectorOrder(plate).map(({ id }) => plateDevicePortId(device.id, id));
    const rank = new Map(order.map((id, index) => [id, index]));
    const rankOf = (port: DevicePort) => rank.get(port.id) ?? order.length;
    const sorted = device.ports.toSorted((a, b) => rankOf(a) - rankOf(b));
    if (sorted.some((port, index) => port !== device.ports[index])) device.ports = sorted;
  }
}
