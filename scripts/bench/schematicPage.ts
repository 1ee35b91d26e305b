/**
 * What it costs to lay out the wires of a schematic page. The page looks as a designer draws it:
 * devices in columns, most wires to the next column, some further on and a few across the page.
 */
import type { DevicePort, SchematicDevice, SchematicLink } from "../../src/foundations/model/scene";
import { drawnWires } from "../../src/schematic/model/drawing/drawnWires";
import { placedLabels } from "../../src/schematic/model/drawing/labelPlaces";
import { layoutWires } from "../../src/schematic/model/drawing/wireLayout";
import {
  type PageGeometry,
  pageGeometry,
  withMovedDevices,
} from "../../src/schematic/model/geometry/pageGeometry";

export const schematicPageMeasurements = [
  { name: "All wires of a page: 100 devices, 250 wires", unit: "ms", run: () => allRoutes(100) },
  { name: "  200 devices, 500 wires", unit: "ms", run: () => allRoutes(200) },
  { name: "  400 devices, 1,000 wires", unit: "ms", run: () => allRoutes(400) },
  { name: "One drag step of a device with ten wires", unit: "ms", run: () => dragSteps(100) },
  { name: "  the slowest of 60 steps", unit: "ms", run: () => dragSteps(100, 1) },
  { name: "  on a page of 1,000 wires", unit: "ms", run: () => dragSteps(400) },
  { name: "Moving a device of a compact page: 600 devices, 1,000 wires", unit: "ms", run: edits },
];

interface DrawnPage {
  devices: SchematicDevice[];
  links: SchematicLink[];
}

const ROUNDS = 9;

async function allRoutes(deviceCount: number): Promise<number> {
  const page = designedPage(deviceCount);
  const times = Array.from({ length: ROUNDS }, (_, round) => {
    // Moved by a few steps the page looks the same, but no route of it is known yet.
    const moved = page.devices.map((device) => movedBy(device, 14 * (round + 1), 0));
    return timeOf(() => drawWires(pageGeometry({ ...page, devices: moved })));
  });
  return sharedBy(times, 0.5);
}

/** Drags a device in the middle of the page round and back, as a hand does. */
async function dragSteps(deviceCount: number, share = 0.5): Promise<number> {
  const page = designedPage(deviceCount);
  const dragged = page.devices.find(({ id }) => wireCount(page, id) === 10)?.id ?? "";
  const atRest = pageGeometry(page);
  const draw = (dx: number, dy: number) =>
    timeOf(() => drawWires(withMovedDevices(atRest, new Map([[dragged, { dx, dy }]]))));
  draw(0, 0);
  const times = Array.from({ length: 60 }, (_, step) =>
    draw(7 * Math.round(step / 2), 7 * (step % 20)),
  );
  return sharedBy(times, share);
}

/** Each edit moves another device, and is saved: unlike a drag it begins with a new page. */
async function edits(): Promise<number> {
  const page = compactPage(600, 1000);
  drawWires(pageGeometry(page));
  const times = Array.from({ length: 21 }, (_, edit) => {
    const moved = (37 + 101 * edit) % page.devices.length;
    page.devices = page.devices.map((each, i) => (i === moved ? movedBy(each, 0, 14) : each));
    return timeOf(() => drawWires(pageGeometry(page)));
  });
  return sharedBy(times, 0.5);
}

function wireCount({ links }: DrawnPage, deviceId: string): number {
  return links.filter(({ from, to }) => from.deviceId === deviceId || to?.deviceId === deviceId)
    .length;
}

/** The time that this share of the runs stays below. */
function sharedBy(times: readonly number[], share: number): number {
  const sorted = times.toSorted((a, b) => a - b);
  return sorted[Math.min(times.length - 1, Math.floor(times.length * share))] ?? Number.NaN;
}

function timeOf(run: () => void): number {
  const before = performance.now();
  run();
  return performance.now() - before;
}

/** All that the editor derives from the places of the devices before it draws. */
function drawWires(page: PageGeometry): void {
  const routed = layoutWires(page, { snap: true });
  placedLabels(page, drawnWires(page, routed, "center"));
}

// ── The page ─────────────────────────────────────────────────────────────────

const ROWS = 10;
const COLUMN_WIDTH = 350;
const ROW_HEIGHT = 210;
const JACKS = 6;

export function designedPage(deviceCount: number): DrawnPage {
  const devices = Array.from({ length: deviceCount }, (_, i) =>
    designedDevice(i, Math.floor(i / ROWS), i % ROWS),
  );
  const { links, connect } = wiresBetween(devices);
  const middle = (Math.floor(deviceCount / ROWS / 2) + 0.5) * ROWS;
  for (let row = -2; row <= 2; row++) {
    connect(middle - ROWS + row, middle);
    connect(middle, middle + ROWS + row);
  }
  for (let i = 0; links.length < 2.5 * deviceCount; i++) {
    const column = Math.floor(i / ROWS) % (deviceCount / ROWS);
    const row = (i % ROWS) + ([0, 1, 0, -1, 2][i % 7] ?? 0);
    const target = (column + columnsAhead(i)) * ROWS + Math.min(ROWS - 1, Math.max(0, row));
    if (i % deviceCount !== middle && target !== middle) connect(i % deviceCount, target);
  }
  return { devices, links };
}

/** Devices close to each other. Most wires lead to the next column, each tenth right across the page. */
function compactPage(deviceCount: number, wires: number): DrawnPage {
  const rows = Math.round(Math.sqrt(deviceCount));
  const devices = Array.from({ length: deviceCount }, (_, i) => {
    const column = Math.floor(i / rows);
    const device = designedDevice(i, column, i % rows);
    return { ...device, position: { x: 280 * column, y: 168 * (i % rows) + 28 * (column % 3) } };
  });
  const { links, connect } = wiresBetween(devices);
  for (let i = 0; links.length < wires; i++) {
    const from = (7919 * i) % deviceCount;
    connect(from, i % 10 === 0 ? (104_729 * i + 50) % deviceCount : from + rows + (i % 3) - 1);
  }
  return { devices, links };
}

/** Each wire from the first free output to the first free input, if there are any. */
function wiresBetween(devices: readonly SchematicDevice[]) {
  const links: SchematicLink[] = [];
  const used = new Set<DevicePort>();
  const freeJack = (device: SchematicDevice | undefined, direction: DevicePort["direction"]) =>
    device?.ports.find((port) => port.direction === direction && !used.has(port));
  const connect = (fromPlace: number, toPlace: number) => {
    const [from, to] = [devices[fromPlace], devices[toPlace]];
    const [output, input] = [freeJack(from, "out"), freeJack(to, "in")];
    if (!from || !to || from === to || !output || !input) return;
    used.add(output).add(input);
    links.push(wireBetween(links.length, [from.id, output], [to.id, input]));
  };
  return { links, connect };
}

/** Of twenty wires sixteen go to the next column, three to the one after it and one far on. */
function columnsAhead(wire: number): number {
  if (wire % 20 === 7) return 6;
  return wire % 20 === 3 || wire % 20 === 11 || wire % 20 === 18 ? 2 : 1;
}

function designedDevice(index: number, column: number, row: number): SchematicDevice {
  const id = `device-${index}`;
  const jacks = Array.from({ length: JACKS }, (_, i) => [
    jack(`${id}-in${i}`, `HDMI In ${i + 1}`, "in"),
    jack(`${id}-out${i}`, `HDMI Out ${i + 1}`, "out"),
  ]);
  return {
    id,
    productId: "blank",
    role: "switcher",
    label: `Switcher ${index}`,
    manufacturer: "Maker",
    partNumber: `SW-${index}`,
    position: { x: COLUMN_WIDTH * column, y: ROW_HEIGHT * row + 28 * (column % 3) },
    ports: jacks.flat(),
  };
}

function jack(id: string, name: string, direction: "in" | "out"): DevicePort {
  return { id, name, direction, signal: "video", format: "hdmi" };
}

function wireBetween(
  index: number,
  [fromId, output]: [string, DevicePort],
  [toId, input]: [string, DevicePort],
): SchematicLink {
  return {
    id: `link-${index}`,
    from: { deviceId: fromId, portId: output.id },
    to: { deviceId: toId, portId: input.id },
    signal: "video",
    format: "hdmi",
    cableId: `V-${index}`,
    renderMode: "line",
  };
}

function movedBy(device: SchematicDevice, dx: number, dy: number): SchematicDevice {
  const { x, y } = device.position;
  return { ...device, position: { x: x + dx, y: y + dy } };
}
