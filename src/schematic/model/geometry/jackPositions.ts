import type { DevicePort, Id, SchematicDevice } from "../../../foundations/model/scene";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { isNetworkSwitchPort } from "../../../library/model/deviceProducts";
import { deviceRoles } from "../../../library/model/deviceRoles";
import type { ProductOverrides } from "../../../library/model/productLookup";
import { portGroupDirection, portsInGroupOrder } from "../../../signals/model/ports/portGroups";
import { closePoeQualifier } from "../../../signals/model/ports/portKinds";
import { drawsTowardPeer } from "../wires/connectionRules";
import { plateBlockHeadHeight, plateBlockRowPitch } from "./plateBlock";
import { schematicGrid } from "./schematicGrid";

/**
 * The rows in which a device shows its jacks. All measures are schematic units: one screen pixel
 * at zoom 1, y downward.
 *
 *   ┌───────────────┐ ─┬─
 *   │ ▢ Manufacturer│  │ header
 *   │    Model      │ ─┴─
 *   ●  In 1   Out 1 ●      a row of two jacks
 *   ●  In 2         │
 *   │ ───  LAN  ─── │      a row of its own: the jack may be wired from either side
 *   └───────────────┘
 */

export const deviceHeaderHeight = 35;
/** From one row to the next; also the room above the first and below the last row. */
const portRowPitch = 14;
/** More room beside a row where a flag stands: its body is taller than a row. */
const FLAG_ROW_GAP = 7;
/** Below the top of the device: where a wire ends whose jack is missing. */
export const missingPortY = deviceHeaderHeight + 2 * schematicGrid;

export const portLabelFont = { size: 9, weight: 600 } as const;

// ── Rows ─────────────────────────────────────────────────────────────────────

type PortRow =
  | { left?: DevicePort; right?: DevicePort; span?: undefined }
  | { span: DevicePort; left?: undefined; right?: undefined };

/** Whether a jack may be wired from either side, and so takes a row of its own. */
export function isSpanningPort(
  device: SchematicDevice,
  port: DevicePort,
  products: ProductOverrides,
): boolean {
  return (
    portGroupDirection(port) === "bidirectional" ||
    drawsTowardPeer(port) ||
    isNetworkSwitchPort(device, port, products)
  );
}

export function portRows(device: SchematicDevice, products: ProductOverrides): PortRow[] {
  const rows: PortRow[] = [];
  let left: DevicePort[] = [];
  let right: DevicePort[] = [];
  const closeRows = () => {
    for (let i = 0; i < Math.max(left.length, right.length); i++) {
      rows.push({ left: left[i], right: right[i] });
    }
    left = [];
    right = [];
  };
  for (const port of portsInGroupOrder(device)) {
    if (isSpanningPort(device, port, products)) {
      closeRows();
      rows.push({ span: port });
    } else if (portGroupDirection(port) === "in") left.push(port);
    else right.push(port);
  }
  closeRows();
  return rows;
}

interface PortRowLayout {
  /** Below the top of the device, by port id. */
  ys: ReadonlyMap<Id, number>;
  /** Of the device without its address bar. */
  height: number;
}

/** `taggedPortIds` are the jacks at which a wire ends in a flag. */
export function portRowLayout(
  device: SchematicDevice,
  taggedPortIds: ReadonlySet<Id>,
  products: ProductOverrides,
): PortRowLayout {
  const roleHeight = deviceRoles.get(device.role)?.height ?? 0;
  const rows = portRows(device, products);
  if (rows.length === 0) return { ys: new Map(), height: roleHeight };

  const flagged = rows.map((row) => portsOfRow(row).some((port) => taggedPortIds.has(port.id)));
  const gaps = rows
    .slice(1)
    .map((_, i) => portRowPitch + (flagged[i] || flagged[i + 1] ? FLAG_ROW_GAP : 0));
  const block = gaps.reduce((sum, gap) => sum + gap, 2 * portRowPitch);
  const body = Math.max(roleHeight - deviceHeaderHeight, block);

  // Half of the spare room goes above the rows, in whole grid steps.
  const spareSteps = Math.floor((body - block) / (2 * schematicGrid));
  let y = deviceHeaderHeight + portRowPitch + spareSteps * schematicGrid;
  const ys = new Map<Id, number>();
  rows.forEach((row, i) => {
    for (const port of portsOfRow(row)) ys.set(port.id, y);
    y += gaps[i] ?? 0;
  });
  return { ys, height: deviceHeaderHeight + body };
}

function portsOfRow(row: PortRow): DevicePort[] {
  return [row.span, row.left, row.right].filter((port) => port !== undefined);
}

export function plateRowY(index: number): number {
  return plateBlockHeadHeight + (index + 0.5) * plateBlockRowPitch;
}

// ── Labels ───────────────────────────────────────────────────────────────────

/** From the edge of the block */
export const portLabelMargin = 8;

/** Formats whose jacks carry the name of the format, in the short form that fits a block. */
const formatPrefixes: ReadonlyMap<Id, { short: string; known: RegExp }> = new Map([
  ["hdmi", { short: "HDMI", known: /^hdmi\b/i }],
  ["hdbaset", { short: "HDBT", known: /^(hdbaset|hdbt|hdb)\b/i }],
  ["displayport", { short: "DP", known: /^(displayport|dp)\b/i }],
  ["sdi", { short: "SDI", known: /^sdi\b/i }],
  ["vga", { short: "VGA", known: /^vga\b/i }],
]);

/** The text beside a jack: "HDMI In 1" also where the jack is only named "In 1" */
export function shortPortLabel(port: Pick<DevicePort, "name" | "format">): string {
  const name = closePoeQualifier(port.name.trim());
  const prefix = formatPrefixes.get(port.format);
  if (!prefix || /\(poe/i.test(name)) return name;
  return prefix.known.test(name) ? name.replace(/^hdbaset\b/i, "HDBT") : `${prefix.short} ${name}`;
}

export function portLabelWidth(port: Pick<DevicePort, "name" | "format">): number {
  return textWidth(shortPortLabel(port), portLabelFont.size, portLabelFont.weight);
}

/** The thin lines between a centred label and the two dots of its row; none where it is tight. */
export function centredPortLeaders(rowWidth: number, width: number): { x0: number; x1: number }[] {
  const start = 8;
  const end = (rowWidth - width) / 2 - 4.5;
  if (end - start < 1) return [];
  return [
    { x0: start, x1: end },
    { x0: rowWidth - end, x1: rowWidth - start },
  ];
}
