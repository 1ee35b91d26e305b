import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { type Box, boxesTouch } from "../../../foundations/model/geometry/boxes";
import type {
  DevicePort,
  Id,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";
import { deviceRoles } from "../../../library/model/deviceRoles";
import { deviceProduct } from "../../../library/model/productLookup";
import { deviceNameParts } from "../../../library/model/productNames";
import { blankProductId } from "../../../library/model/products";
import { portsInGroupOrder } from "../../../signals/model/ports/portGroups";
import { bridgedPairsOf } from "../devices/amplifierOutputs";
import { isPortUsedByCopy, usedPortKey } from "../devices/deviceCopies";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { deviceAddressText, hasNetworkPorts } from "../geometry/deviceBoxes";
import { shortPortLabel } from "../geometry/jackPositions";
import { isCentredPort, portSides } from "../geometry/jackSides";
import type { BlockShape, DeviceBlock, PageGeometry } from "../geometry/pageGeometry";
import { isPlateDevice } from "../geometry/plateBlock";
import { drawsTowardPeer, type Side } from "../wires/connectionRules";
import { endPortIds, linkEnds } from "../wires/wireEnds";
import { keepWhileEqual } from "./steadyRecords";

/** All that the block of a device shows, wherever it stands. */
export interface DeviceLook {
  id: Id;
  role: string;
  w: number;
  h: number;
  /** A wall plate has a name above it, in place of a header with these names. */
  isPlate: boolean;
  manufacturer: string;
  model: string;
  fullName: string;
  refId: string;
  jacks: readonly DeviceJack[];
  bridges: readonly DrawnBridge[];
  /** Missing where the device has no network jack; empty where it has no address. */
  address?: string;
  /** What the device is, where it shows nothing else. */
  roleLabel?: string;
}

/** One dot on each side where the jack stands. */
export interface DeviceJack {
  port: DevicePort;
  /** Its name, as far as there is room */
  label: string;
  /** Below the top of the block. */
  y: number;
  sides: readonly Side[];
  /** Its name stands in the middle of the block, between two dots. */
  isCentred: boolean;
  wiredSides: readonly Side[];
}

/** Two amplifier outputs that feed one wire. */
interface DrawnBridge {
  plusId: Id;
  returnId: Id;
  y0: number;
  y1: number;
}

/**
 * Of the devices in an area of the page, or of all without one, by their ids: the same map as long as
 * it holds the same looks.
 */
export function deviceLooks(page: PageGeometry, area: Box | null): ReadonlyMap<Id, DeviceLook> {
  const looks = new Map<Id, DeviceLook>();
  for (const [id, block] of page.blocks) {
    if (!area || boxesTouch(block, area)) looks.set(id, deviceLook(block, page));
  }
  return steadyLooks(page.wiring, looks);
}

const steadyLooks = keepWhileEqual<ReadonlyMap<Id, DeviceLook>>((a, b) => {
  for (const [id, look] of a) if (b.get(id) !== look) return false;
  return a.size === b.size;
});

/**
 * The same record wherever the device is dragged to, until its block or the page's list of wires is
 * another one.
 */
export function deviceLook(block: DeviceBlock, page: PageGeometry): DeviceLook {
  const { device, shape } = block;
  // The shape is another record as soon as a name or the reference id changes.
  const known = latestLooks.get(shape);
  const isCurrent =
    known?.links === page.links &&
    known.turning.every(({ port, sides }) => portSides(device, port.id, page) === sides);
  if (isCurrent) return known.look;

  const names = deviceNameParts(device, deviceProduct(device, page.productOverrides));
  const jacks = placeJacks(block, page);
  const { w, h } = block;
  const look: DeviceLook = {
    id: device.id,
    role: device.role,
    w,
    h,
    isPlate: isPlateDevice(device),
    manufacturer: names.manufacturer,
    model: names.model,
    fullName: isPlateDevice(device) ? device.label : names.full,
    refId: page.refIds.get(device.id) ?? "",
    jacks,
    bridges: drawnBridges(device, jacks),
    ...(hasNetworkPorts(device) ? { address: deviceAddressText(device) } : {}),
    ...(jacks.length === 0 && device.productId !== blankProductId
      ? { roleLabel: deviceRoles.get(device.role)?.label }
      : {}),
  };
  const turning = jacks.filter(({ port }) => drawsTowardPeer(port));
  latestLooks.set(shape, { links: page.links, look, turning });
  return look;
}

interface KnownLook {
  links: readonly SchematicLink[];
  look: DeviceLook;
  /** These change their side when the device at their other end moves past this one. */
  turning: readonly DeviceJack[];
}

const latestLooks = new WeakMap<BlockShape, KnownLook>();

function placeJacks({ device, rowYs }: DeviceBlock, page: PageGeometry): DeviceJack[] {
  const isPlate = isPlateDevice(device);
  const wired = wiredSidesOf(page.links);
  const ports = isPlate ? device.ports : portsInGroupOrder(device);
  return ports.map((port) => {
    const sides = portSides(device, port.id, page);
    const wiredAt = wired.get(usedPortKey(device.id, port.id)) ?? noSides;
    return {
      port,
      label: isPlate ? port.name : shortPortLabel(port),
      y: rowYs.get(port.id) ?? 0,
      sides,
      isCentred: isPlate || isCentredPort(device, port, page),
      // Only the jacks of wall plates are wired on one side alone.
      wiredSides: isPlate || wiredAt.length === 0 ? wiredAt : sides,
    };
  });
}

const noSides: readonly Side[] = [];

/** By `usedPortKey`. Every device of a page asks for those of the same list. */
const wiredSidesOf = oncePerRecord((links: readonly SchematicLink[]) => {
  const sides = new Map<string, Side[]>();
  for (const end of links.flatMap(linkEnds)) {
    for (const portId of endPortIds(end)) {
      const key = usedPortKey(end.deviceId, portId);
      const side = end.side ?? "left";
      const taken = sides.get(key);
      if (!taken) sides.set(key, [side]);
      else if (!taken.includes(side)) taken.push(side);
    }
  }
  return sides;
});

function drawnBridges(device: SchematicDevice, jacks: readonly DeviceJack[]): DrawnBridge[] {
  const rowOf = (portId: Id) =>
    jacks.find(({ port, sides }) => port.id === portId && sides[0] === "right")?.y;
  return bridgedPairsOf(device).flatMap((pair) => {
    const [y0, y1] = [rowOf(pair.plus), rowOf(pair.return)];
    if (y0 === undefined || y1 === undefined) return [];
    return { plusId: pair.plus, returnId: pair.return, y0, y1 };
  });
}

/** Jacks that are wired on another drawing of their device, by device. */
export function takenPortsOf(
  devices: readonly SchematicDevice[],
  project: SchematicLayoutContext,
): Map<Id, Set<Id>> {
  const taken = new Map<Id, Set<Id>>();
  for (const device of devices) {
    const ports = device.ports.filter(({ id }) => isPortUsedByCopy(device, id, project));
    if (ports.length > 0) taken.set(device.id, new Set(ports.map(({ id }) => id)));
  }
  return taken;
}
