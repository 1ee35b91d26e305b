import type {
  DevicePort,
  Id,
  LinkEnd,
  Point,
  SchematicDevice,
} from "../../../foundations/model/scene";
import { isNetworkSwitchPort } from "../../../library/model/deviceProducts";
import { portsInGroupOrder } from "../../../signals/model/ports/portGroups";
import { usedPortKey } from "../devices/deviceCopies";
import type { DeviceJacks } from "../routing/passedJacks";
import { drawsTowardPeer, type Side } from "../wires/connectionRules";
import type { EndName } from "../wires/wireEnds";
import { isSpanningPort, missingPortY } from "./jackPositions";
import type { PageGeometry } from "./pageGeometry";
import { isPlateDevice } from "./plateBlock";

/**
 * On which side of its device a jack stands, and where a wire meets it. Inputs stand on the left,
 * outputs on the right; a two-way jack turns to the device that it is wired to.
 */

const left: readonly Side[] = ["left"];
const right: readonly Side[] = ["right"];
const both: readonly Side[] = ["left", "right"];

/** Along x, away from the device. */
export function outwardSign(side: Side): 1 | -1 {
  return side === "right" ? 1 : -1;
}

/** Which end of its first wire stands at the jack. */
function portLinkEnd(device: SchematicDevice, portId: Id, page: PageGeometry): EndName | null {
  return page.wiring.jackUses.get(usedPortKey(device.id, portId))?.end ?? null;
}

/** The sides where a jack may stand: one or both. */
export function portSides(
  device: SchematicDevice,
  portId: Id,
  page: PageGeometry,
): readonly Side[] {
  if (isPlateDevice(device)) return both;
  const port = device.ports.find(({ id }) => id === portId);
  if (!port) return right;
  const facing = facingSide(device, port, page);
  if (facing) return facing === "left" ? left : right;

  if (
    isNetworkSwitchPort(device, port, page.productOverrides) &&
    !portLinkEnd(device, portId, page)
  )
    return both;
  if (port.direction === "in") return left;
  if (port.direction === "out") return right;
  const end = portLinkEnd(device, portId, page);
  if (!end) return both;
  return end === "from" ? right : left;
}

/** Where the middle of the other device stands that a two-way jack is wired to. */
function facingSide(device: SchematicDevice, port: DevicePort, page: PageGeometry): Side | null {
  if (!drawsTowardPeer(port)) return null;
  const use = page.wiring.jackUses.get(usedPortKey(device.id, port.id));
  const other = use?.partner && page.blocks.get(use.partner.deviceId);
  const own = page.blocks.get(device.id);
  if (!own || !other || other === own) return null;

  const distance = other.x + other.w / 2 - (own.x + own.w / 2);
  if (Math.abs(distance) > 0.5) return distance < 0 ? "left" : "right";
  return use.end === "to" ? "left" : "right";
}

/** The one side of a jack; the left one while both are open. */
function portSide(device: SchematicDevice, portId: Id, page: PageGeometry): Side {
  return portSides(device, portId, page)[0] ?? "left";
}

export function portsOnSide(device: SchematicDevice, side: Side, page: PageGeometry): DevicePort[] {
  const ports = isPlateDevice(device) ? device.ports : portsInGroupOrder(device);
  return ports.filter((port) => portSides(device, port.id, page).includes(side));
}

/** Whether the jack is drawn across the block: it has a row of its own and no side yet. */
export function isCentredPort(
  device: SchematicDevice,
  port: DevicePort,
  page: PageGeometry,
): boolean {
  return (
    !isPlateDevice(device) &&
    isSpanningPort(device, port, page.productOverrides) &&
    portSides(device, port.id, page).length === 2
  );
}

/** Where a wire meets the jack: on the edge of the block, at the jack's row. */
export function portAnchor(
  device: SchematicDevice,
  jack: { portId: Id; side?: Side },
  page: PageGeometry,
): Point {
  const side = jack.side ?? portSide(device, jack.portId, page);
  const block = page.blocks.get(device.id);
  const { x, y } = device.position;
  const rowY = block?.rowYs.get(jack.portId) ?? missingPortY;
  return { x: side === "left" ? x : x + (block?.w ?? 0), y: y + rowY };
}

/** Where a wire end meets its jack, and on which side of the device. */
export function placedEnd(
  device: SchematicDevice,
  end: LinkEnd,
  page: PageGeometry,
): { side: Side; anchor: Point } {
  // Jacks of wall plates are wired from either side.
  const own = isPlateDevice(device) ? end.side : undefined;
  const side = own ?? portSide(device, end.portId, page);
  return { side, anchor: portAnchor(device, { portId: end.portId, side }, page) };
}

/** The jacks of all devices, for wires that keep off those of others */
export function jacksOnPage(page: PageGeometry): DeviceJacks[] {
  return [...page.blocks.values()].map(({ device, x, y, w, h, rowYs }) => {
    const rowsOn = (side: Side) =>
      device.ports.flatMap(({ id }) =>
        portSides(device, id, page).includes(side) ? y + (rowYs.get(id) ?? missingPortY) : [],
      );
    const area = { x0: x, y0: y, x1: x + w, y1: y + h };
    return { device: area, left: rowsOn("left"), right: rowsOn("right") };
  });
}
