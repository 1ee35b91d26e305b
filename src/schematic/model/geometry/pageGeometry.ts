import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  boundaryPageExtent,
  boundaryPageSizeOf,
} from "../../../foundations/model/paper/paperSizes";
import type {
  Id,
  Point,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import type { ProductOverrides } from "../../../library/model/productLookup";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { deviceRefIds, withPlaceNumbers } from "../devices/deviceLabels";
import type { DrawingContext } from "../devices/deviceLookups";
import type { Area } from "../routing/areas";
import { memoryOfPage, type PageMemory } from "../routing/pageMemory";
import { type DeviceMoves, wiresOfMovedDevices } from "../wires/movedWires";
import {
  deviceLabelBox,
  deviceShown,
  deviceWidth,
  drawnFields,
  heightOverRows,
  wiredPortKeys,
  withVisiblePorts,
} from "./deviceBoxes";
import { plateRowY, portRowLayout } from "./jackPositions";
import { type PageWiring, pageWiring } from "./pageWiring";
import { isPlateDevice, plateBlockHeight } from "./plateBlock";

/**
 * Where everything of a schematic page stands. Blocks, wires, flags, hit tests and bounds all
 * start from one such record: a wire then ends at the very dot that is drawn for its jack.
 */
export interface PageGeometry {
  /** With the jacks that they show, in the order of the page. */
  devices: readonly SchematicDevice[];
  links: readonly SchematicLink[];
  /** The block of a device is the same record until the device moves or looks different. */
  blocks: ReadonlyMap<Id, DeviceBlock>;
  /** The text under each device. */
  refIds: ReadonlyMap<Id, string>;
  /** The sheet of paper that the page is drawn for. */
  paper: Area;
  wiring: PageWiring;
  productOverrides: ProductOverrides;
  standards: SchematicStandards;
  memory: PageMemory;
}

/** The drawn block of a device with its label, which wires go round. */
export interface DeviceLayoutBox extends Box {
  label: Box | null;
}

export interface DeviceBlock extends DeviceLayoutBox {
  device: SchematicDevice;
  /** Rows of the jacks, below the top of the block. */
  rowYs: ReadonlyMap<Id, number>;
  /** The same record wherever the device is dragged to. */
  shape: BlockShape;
}

/** A block by its own top left corner. */
export interface BlockShape {
  w: number;
  h: number;
  rowYs: ReadonlyMap<Id, number>;
  label: Box | null;
}

export interface ShownPage
  extends Partial<DrawingContext>,
    Pick<SchematicDocument, "boundaryPageSize"> {
  /** Without it, the page is drawn only once in a while. */
  id?: Id;
  devices: readonly SchematicDevice[];
  links: readonly SchematicLink[];
  /** Devices that show all their jacks for now, although they hide unused ones. */
  revealedDeviceIds?: ReadonlySet<Id> | "all";
  /** Needed where the page shows only some of its devices: they keep the ids that they have. */
  refIds?: ReadonlyMap<Id, string>;
}

/**
 * All devices and wires of the project tell which jacks are wired on another page, and its products
 * what its devices are.
 */
export function pageGeometry(page: ShownPage): PageGeometry {
  const {
    links,
    allDevices = page.devices,
    allLinks = links,
    revealedDeviceIds,
    productOverrides,
    standards = builtInStandards,
  } = page;
  const hidesPorts = ({ id, hideUnusedPorts }: SchematicDevice) =>
    hideUnusedPorts && revealedDeviceIds !== "all" && !revealedDeviceIds?.has(id);
  const wiredKeys = page.devices.some(hidesPorts) ? wiredPortKeys(links) : new Set<string>();
  const devices = withPlaceNumbers(page.devices).map((device) =>
    hidesPorts(device)
      ? withVisiblePorts(device, wiredKeys, { allDevices, allLinks, standards })
      : device,
  );
  const taggedPortIds = tagPortIds(links);
  const refIds = page.refIds ?? deviceRefIds(devices, allDevices);
  const blocks = new Map(
    devices.map((device) => [
      device.id,
      deviceBlock(device, { taggedPortIds, refId: refIds.get(device.id) ?? "", productOverrides }),
    ]),
  );
  const { width, height } = boundaryPageExtent(boundaryPageSizeOf(page));
  return {
    devices,
    links,
    blocks,
    refIds,
    paper: { x0: 0, y0: 0, x1: width, y1: height },
    wiring: pageWiring(links, blocks),
    productOverrides,
    standards,
    memory: memoryOfPage(page.id ?? ""),
  };
}

/** The page while devices are dragged: what does not hang on their places stays as it is. */
export function withMovedDevices(page: PageGeometry, moves: DeviceMoves): PageGeometry {
  const blocks = new Map(page.blocks);
  for (const [id, { dx, dy }] of moves) {
    const block = blocks.get(id);
    if (!block) continue;
    const { x, y } = block.device.position;
    blocks.set(
      id,
      placedBlock(deviceShown(block.device, { position: { x: x + dx, y: y + dy } }), block.shape),
    );
  }
  const links = wiresOfMovedDevices(page.links, moves);
  return {
    ...page,
    devices: page.devices.map((device) => blocks.get(device.id)?.device ?? device),
    links: links.some((link, i) => link !== page.links[i]) ? links : page.links,
    blocks,
  };
}

/** The jacks of all wires that are drawn as flags, also of those that end on another page. */
function tagPortIds(links: readonly SchematicLink[]): Set<Id> {
  const ids = new Set<Id>();
  for (const { renderMode, from, to } of links) {
    if (renderMode === "tag" && to) ids.add(from.portId).add(to.portId);
  }
  return ids;
}

/** Blocks stay the same records until they change, and so do the drawings made from them. */
const keepBlock = keepValues<DeviceBlock>();

interface BlockSurroundings {
  taggedPortIds: ReadonlySet<Id>;
  refId: string;
  productOverrides: ProductOverrides;
}

function deviceBlock(device: SchematicDevice, surroundings: BlockSurroundings): DeviceBlock {
  const { taggedPortIds, refId, productOverrides } = surroundings;
  const { position, label, ports } = device;
  const inputs = drawnFields(device, productOverrides);
  inputs.push(position.x, position.y, label, refId);
  if (taggedPortIds.size > 0) for (const { id } of ports) inputs.push(taggedPortIds.has(id));
  return keepBlock(device, { key: "block", inputs }, () => newDeviceBlock(device, surroundings));
}

function newDeviceBlock(
  device: SchematicDevice,
  { taggedPortIds, refId, productOverrides }: BlockSurroundings,
): DeviceBlock {
  const w = deviceWidth(device, productOverrides);
  const { ys: rowYs, h } = isPlateDevice(device)
    ? plateRows(device)
    : deviceRows(device, taggedPortIds, productOverrides);
  return placedBlock(device, { w, h, rowYs, label: deviceLabelBox(device, { w, h }, refId) });
}

function placedBlock(device: SchematicDevice, shape: BlockShape): DeviceBlock {
  const { x, y } = device.position;
  const { w, h, rowYs, label } = shape;
  return { device, shape, x, y, w, h, rowYs, label: label && boxFrom(device.position, label) };
}

function boxFrom(corner: Point, { x, y, w, h }: Box): Box {
  return { x: corner.x + x, y: corner.y + y, w, h };
}

function plateRows({ ports }: SchematicDevice) {
  const ys = new Map(ports.map((port, i) => [port.id, plateRowY(i)]));
  return { ys, h: plateBlockHeight(ports.length) };
}

function deviceRows(
  device: SchematicDevice,
  taggedPortIds: ReadonlySet<Id>,
  products: ProductOverrides,
) {
  const { ys, height } = portRowLayout(device, taggedPortIds, products);
  return { ys, h: heightOverRows(device, height) };
}
