import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { DevicePort, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { deviceRoles } from "../../../library/model/deviceRoles";
import { deviceProduct, type ProductOverrides } from "../../../library/model/productLookup";
import { deviceNameParts } from "../../../library/model/productNames";
import { isNetworkPort, isRequiredPort } from "../../../signals/model/ports/portKinds";
import { isPortUsedByCopy, usedPortKey } from "../devices/deviceCopies";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { endPortIds, linkEnds } from "../wires/wireEnds";
import { portLabelMargin, portLabelWidth, portRows } from "./jackPositions";
import {
  isPlateDevice,
  plateBlockFontSize,
  plateBlockFontWeight,
  plateBlockTitleY,
  plateBlockWidth,
} from "./plateBlock";
import { gridCeil, gridFloor } from "./schematicGrid";

/** Size and label of a device on its page, and the jacks that it shows there. */

export const deviceModelFont = { size: 11, weight: 600 } as const;
export const deviceManufacturerFont = { size: 9, weight: 500 } as const;
export const deviceRefIdFont = { size: 10, weight: 600 } as const;
export const deviceAddressFont = { size: 11, weight: 700 } as const;

/** The bar at the foot of a device with network jacks. */
export const deviceAddressBarHeight = 21;
/** Baseline of the reference id, below the block. */
export const deviceRefIdBaseline = 12;
export const deviceIconWidth = 40;

const MIN_WIDTH = 98;
/** Longer names and addresses are cut where they are drawn. */
const MAX_TEXT_WIDTH = 240;
const GAP_BETWEEN_LABELS = 21;
const SPANNING_ROW_MARGIN = 35;
const ROLE_LABEL_MARGIN = 16;

// ── Size ─────────────────────────────────────────────────────────────────────

/**
 * Measuring texts takes most of the time of a page's geometry. An edit changes its copy of a device
 * in place, so the record alone does not tell whether a width still holds.
 */
const keepWidth = keepValues<number>();

export function deviceWidth(device: SchematicDevice, products: ProductOverrides): number {
  const inputs = drawnFields(device, products);
  return keepWidth(device, { key: "width", inputs }, () => measureDeviceWidth(device, products));
}

/** All that a block shows but for its label: its size and the rows of its jacks depend on it. */
export function drawnFields(device: SchematicDevice, products: ProductOverrides): unknown[] {
  const { role, productId, wallplateId, portGroupOrder = [], ports } = device;
  const product = deviceProduct(device, products);
  const { manufacturer, model, full } = deviceNameParts(device, product);
  const fields: unknown[] = [
    manufacturer,
    model,
    full,
    role,
    productId,
    product?.role,
    wallplateId,
  ];
  fields.push(deviceAddressText(device), hasNetworkPorts(device), ...portGroupOrder);
  for (const { id, name, format, signal, direction, connector, facesPeer } of ports) {
    fields.push(id, name, format, signal, direction, connector, facesPeer);
  }
  return fields;
}

function measureDeviceWidth(device: SchematicDevice, products: ProductOverrides): number {
  if (isPlateDevice(device)) return plateBlockWidth(device.ports.map(({ name }) => name));

  const widths = [MIN_WIDTH, deviceNameWidth(device, products), portRowsWidth(device, products)];
  const address = deviceAddressText(device);
  if (address) widths.push(2 * portLabelMargin + cutTextWidth(address, deviceAddressFont));
  if (device.ports.length === 0) {
    const label = deviceRoles.get(device.role)?.label ?? "";
    widths.push(textWidth(label, 10) + 2 * ROLE_LABEL_MARGIN);
  }
  return gridCeil(Math.max(...widths));
}

function deviceNameWidth(device: SchematicDevice, products: ProductOverrides): number {
  const { manufacturer, model } = deviceNameParts(device, deviceProduct(device, products));
  return (
    deviceIconWidth +
    Math.max(
      cutTextWidth(manufacturer, deviceManufacturerFont),
      cutTextWidth(model, deviceModelFont),
    )
  );
}

function cutTextWidth(text: string, { size, weight }: { size: number; weight: number }): number {
  return Math.min(MAX_TEXT_WIDTH, textWidth(text, size, weight));
}

/** The room that the widest row of jacks takes with its labels. */
function portRowsWidth(device: SchematicDevice, products: ProductOverrides): number {
  const widths = portRows(device, products).map(({ span, left, right }) => {
    if (span) return portLabelWidth(span) + SPANNING_ROW_MARGIN;
    const labels = [left, right].filter((port) => port !== undefined).map(portLabelWidth);
    const between = (labels.length - 1) * GAP_BETWEEN_LABELS;
    return labels.reduce((sum, label) => sum + label, 2 * portLabelMargin + between);
  });
  return Math.max(0, ...widths);
}

/** The height of a block whose rows are already laid out. */
export function heightOverRows(device: SchematicDevice, rowsHeight: number): number {
  const roleHeight = deviceRoles.get(device.role)?.height ?? 0;
  const bar = hasNetworkPorts(device) ? deviceAddressBarHeight : 0;
  return Math.max(roleHeight, rowsHeight) + bar;
}

/** Hidden jacks count too: the address belongs to the device, not to its drawing. */
export function hasNetworkPorts(device: SchematicDevice): boolean {
  return !isPlateDevice(device) && fullDevice(device).ports.some(isNetworkPort);
}

export function deviceAddressText(device: SchematicDevice): string {
  if (device.showIpAddress === false || !device.ipAddress) return "";
  return hasNetworkPorts(device) ? device.ipAddress.trim() : "";
}

// ── Label ────────────────────────────────────────────────────────────────────

/**
 * The grid cells that the label takes, seen from the corner of the block: the reference id under a
 * device, the name above a wall plate. Wires keep clear of it. Null without a text.
 */
export function deviceLabelBox(
  device: SchematicDevice,
  block: { w: number; h: number },
  refId: string,
): Box | null {
  const isPlate = isPlateDevice(device);
  const text = (isPlate ? device.label : refId).trim();
  if (!text) return null;

  const size = isPlate ? plateBlockFontSize : deviceRefIdFont.size;
  const weight = isPlate ? plateBlockFontWeight : deviceRefIdFont.weight;
  const baseline = isPlate ? plateBlockTitleY : block.h + deviceRefIdBaseline;
  const half = Math.max(block.w, textWidth(text, size, weight)) / 2;
  const left = gridFloor(block.w / 2 - half);
  const top = gridFloor(baseline - 0.75 * size);
  return {
    x: left,
    y: top,
    w: gridCeil(block.w / 2 + half) - left,
    h: gridCeil(baseline + 0.2 * size) - top,
  };
}

// ── Shown jacks ──────────────────────────────────────────────────────────────

const fullDevices = new WeakMap<SchematicDevice, SchematicDevice>();

/** The device with all its jacks, also for a drawing that shows only some of them. */
function fullDevice(device: SchematicDevice): SchematicDevice {
  return fullDevices.get(device) ?? device;
}

/** The device as it looks with only some of its jacks, or at another place. */
export function deviceShown(
  device: SchematicDevice,
  change: Pick<SchematicDevice, "ports"> | Pick<SchematicDevice, "position">,
): SchematicDevice {
  const shown = { ...device, ...change };
  fullDevices.set(shown, fullDevice(device));
  return shown;
}

/** The keys of all jacks that carry one of these wires. */
export function wiredPortKeys(links: readonly SchematicLink[]): Set<string> {
  const keys = new Set<string>();
  for (const end of links.flatMap(linkEnds)) {
    for (const portId of endPortIds(end)) keys.add(usedPortKey(end.deviceId, portId));
  }
  return keys;
}

const thinnedDevices = new WeakMap<SchematicDevice, SchematicDevice>();

/**
 * A device that hides its unused jacks, as its page shows it: with those that have a wire, here or
 * on another drawing of the device, and those that feed it. Wall plates stay whole.
 */
export function withVisiblePorts(
  device: SchematicDevice,
  wiredKeys: ReadonlySet<string>,
  project: SchematicLayoutContext,
): SchematicDevice {
  if (isPlateDevice(device)) return device;
  const ports = device.ports.filter(
    (port) =>
      wiredKeys.has(usedPortKey(device.id, port.id)) ||
      isRequiredPort(device, port) ||
      isPortUsedByCopy(device, port.id, project),
  );
  if (ports.length === device.ports.length) return device;

  // The same record as long as nothing changed, so that its drawing need not be made again.
  const known = thinnedDevices.get(device);
  if (known && isSameDrawing(known, device, ports)) return known;
  const shown = deviceShown(device, { ports });
  thinnedDevices.set(device, shown);
  return shown;
}

function isSameDrawing(
  shown: SchematicDevice,
  device: SchematicDevice,
  ports: readonly DevicePort[],
): boolean {
  const { ports: shownPorts, ...shownFields } = shown;
  const { ports: _all, ...fields } = device;
  const keys = Object.keys(fields) as (keyof typeof fields)[];
  return (
    shownPorts.length === ports.length &&
    shownPorts.every((port, i) => port === ports[i]) &&
    keys.length === Object.keys(shownFields).length &&
    keys.every((key) => shownFields[key] === fields[key])
  );
}
