import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type { Id, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { isPlateDevice, plateBlockHeight } from "../../../plates/model/plateBlock";
import { usedPortKey } from "../devices/deviceCopies";
import { deviceRefIds } from "../devices/deviceLabels";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import type { EndName } from "../wires/wireEnds";
import {
  deviceLabelBox,
  deviceWidth,
  drawnFields,
  heightOverRows,
  wiredPortKeys,
  withVisiblePorts,
} from "./deviceBoxes";
import { plateRowY, portRowLayout } from "./jackPositions";

/**
 * Where everything of a schematic page stands. Blocks, wires, flags, hit tests and bounds all
 * start from one such record: a wire then ends at the very dot that is drawn for its jack.
 */
export interface PageGeometry {
  /** With the jacks that they show, in the order of the page. */
  devices: readonly SchematicDevice[];
  links: readonly SchematicLink[];
  blocks: ReadonlyMap<Id, DeviceBlock>;
  /** Jacks at which a wire ends in a flag: their rows have more room. */
  taggedPortIds: ReadonlySet<Id>;
  /** The text under each device. */
  refIds: ReadonlyMap<Id, string>;
  /** What the side of a jack depends on; see `jackUseOf`. */
  jackUses: ReadonlyMap<string, JackUse>;
}

/** The drawn block of a device with its label, which wires go round. */
export interface DeviceLayoutBox extends Box {
  label: Box | null;
}

export interface DeviceBlock extends DeviceLayoutBox {
  device: SchematicDevice;
  /** Rows of the jacks, below the top of the block. */
  rowYs: ReadonlyMap<Id, number>;
}

/** How the first wire at a jack uses it. */
export interface JackUse {
  end: EndName;
  /** The first wire that goes on to another end. */
  partner?: { end: EndName; deviceId: Id };
}

export interface ShownPage extends Partial<SchematicLayoutContext> {
  devices: readonly SchematicDevice[];
  links: readonly SchematicLink[];
  /** Devices that show all their jacks for now, although they hide unused ones. */
  revealedDeviceIds?: ReadonlySet<Id> | "all";
  /** Needed where the page shows only some of its devices: they keep the ids that they have. */
  refIds?: ReadonlyMap<Id, string>;
}

/** All devices and wires of the project tell which jacks are wired on another page. */
export function pageGeometry(page: ShownPage): PageGeometry {
  const { links, allDevices = page.devices, allLinks = links, revealedDeviceIds } = page;
  const hidesPorts = ({ id, hideUnusedPorts }: SchematicDevice) =>
    hideUnusedPorts && revealedDeviceIds !== "all" && !revealedDeviceIds?.has(id);
  const wiredKeys = page.devices.some(hidesPorts) ? wiredPortKeys(links) : new Set<string>();
  const devices = page.devices.map((device) =>
    hidesPorts(device) ? withVisiblePorts(device, wiredKeys, { allDevices, allLinks }) : device,
  );
  const taggedPortIds = tagPortIds(links);
  const refIds = page.refIds ?? deviceRefIds(devices, allDevices);
  const blocks = devices.map((device) =>
    deviceBlock(device, taggedPortIds, refIds.get(device.id) ?? ""),
  );
  return {
    devices,
    links,
    blocks: new Map(blocks.map((block) => [block.device.id, block])),
    taggedPortIds,
    refIds,
    jackUses: jackUsesOf(links),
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

function deviceBlock(
  device: SchematicDevice,
  taggedPortIds: ReadonlySet<Id>,
  refId: string,
): DeviceBlock {
  const { position, label, ports } = device;
  const inputs = drawnFields(device);
  inputs.push(position.x, position.y, label, refId);
  if (taggedPortIds.size > 0) for (const { id } of ports) inputs.push(taggedPortIds.has(id));
  return keepBlock(device, { key: "block", inputs }, () =>
    newDeviceBlock(device, taggedPortIds, refId),
  );
}

function newDeviceBlock(
  device: SchematicDevice,
  taggedPortIds: ReadonlySet<Id>,
  refId: string,
): DeviceBlock {
  const w = deviceWidth(device);
  const { ys: rowYs, h } = isPlateDevice(device)
    ? plateRows(device)
    : deviceRows(device, taggedPortIds);
  const { x, y } = device.position;
  return { device, x, y, w, h, rowYs, label: deviceLabelBox(device, { w, h }, refId) };
}

function plateRows({ ports }: SchematicDevice) {
  const ys = new Map(ports.map((port, i) => [port.id, plateRowY(i)]));
  return { ys, h: plateBlockHeight(ports.length) };
}

function deviceRows(device: SchematicDevice, taggedPortIds: ReadonlySet<Id>) {
  const { ys, height } = portRowLayout(device, taggedPortIds);
  return { ys, h: heightOverRows(device, height) };
}

/** The order of the page's list must not decide where a wire leaves: the lowest id is first. */
function jackUsesOf(links: readonly SchematicLink[]): Map<string, JackUse> {
  const uses = new Map<string, JackUse>();
  for (const { from, to } of sortById(links)) {
    noteUse(uses, usedPortKey(from.deviceId, from.portId), {
      end: "from",
      partner: to && { end: "from", deviceId: to.deviceId },
    });
    if (!to) continue;
    noteUse(uses, usedPortKey(to.deviceId, to.portId), {
      end: "to",
      partner: { end: "to", deviceId: from.deviceId },
    });
  }
  return uses;
}

function noteUse(uses: Map<string, JackUse>, key: string, use: JackUse): void {
  const first = uses.get(key);
  if (!first) uses.set(key, use);
  else first.partner ??= use.partner;
}

/** By the plain order of the characters, which is the same in every language. */
export function sortById<Item extends { id: Id }>(items: readonly Item[]): Item[] {
  return items.toSorted((a, b) => (a.id < b.id ? -1 : Number(a.id > b.id)));
}
