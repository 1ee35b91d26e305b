import type { Box } from "../../../foundations/model/geometry/boxResize";
import type {
  CableLabelPlacement,
  Id,
  Point,
  SchematicContent,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  UvBounds,
} from "../../../foundations/model/scene";
import { deviceRefIds } from "../devices/deviceLabels";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import {
  layoutSchematicDevices,
  type StackLayoutBox,
  stackDevicesVertically,
} from "../geometry/deviceStacking";
import { type PageGeometry, pageGeometry } from "../geometry/pageGeometry";
import { schematicDocumentAtVersion } from "../pages/schematicPages";
import { movePortableCableEnds } from "../wires/portableCables";
import { layoutWires, type WireLayout } from "./wireLayout";

/** What a sheet shows of a schematic page: all of it, or the part that carries chosen formats. */

type DevicesAndLinks = Pick<SchematicContent, "devices" | "links">;

/** Around the content on every side. */
export const schematicViewMargin = 48;

// ── Part of a page ───────────────────────────────────────────────────────────

/** "with-port": devices with a jack of a chosen format; "when-wired": only if it carries a wire. */
export type SubsetMode = "with-port" | "when-wired";

/** Without a list of formats, the page itself. */
export function networkSubset(
  page: DevicesAndLinks,
  formats: readonly Id[] | null | undefined,
  mode: SubsetMode = "with-port",
): DevicesAndLinks {
  if (!formats) return page;
  const chosen = withRelatedFormats(formats);
  const ports = new Map(
    page.devices.flatMap((device) =>
      device.ports.map((port) => [portKey(device.id, port.id), port] as const),
    ),
  );
  const portAt = (end: SchematicLink["to"]) => end && ports.get(portKey(end.deviceId, end.portId));
  const isChosen = (end: SchematicLink["to"]) => chosen.has(portAt(end)?.format ?? "");
  const isNetwork = (end: SchematicLink["to"]) => portAt(end)?.signal === "network";

  const members = new Set<Id>();
  if (mode === "with-port") {
    for (const { id, ports } of page.devices) {
      if (ports.some(({ format }) => chosen.has(format))) members.add(id);
    }
  }
  for (const { from, to, portable } of page.links) {
    const other = portable ? undefined : to;
    if (mode === "when-wired") {
      if (isChosen(from)) members.add(from.deviceId);
      if (other && isChosen(other)) members.add(other.deviceId);
    }
    // A switch carries every network format, whatever its jacks are called.
    if (other && isChosen(from) && isNetwork(other)) members.add(other.deviceId);
    if (other && isChosen(other) && isNetwork(from)) members.add(from.deviceId);
  }
  return {
    devices: page.devices.filter(({ id }) => members.has(id)),
    links: page.links.filter(({ from, to, portable }) => {
      if (!members.has(from.deviceId)) return false;
      if (portable || !to) return isChosen(from);
      return members.has(to.deviceId) && (isChosen(from) || isChosen(to));
    }),
  };
}

function withRelatedFormats(formats: readonly Id[]): Set<Id> {
  return new Set(formats.includes("dante") ? [...formats, "aes67"] : formats);
}

function portKey(deviceId: Id, portId: Id): string {
  return `${deviceId}:${portId}`;
}

export function applyNetworkSubset<Page extends DevicesAndLinks>(
  page: Page,
  formats: readonly Id[] | null | undefined,
  mode?: SubsetMode,
): Page {
  return formats ? { ...page, ...networkSubset(page, formats, mode) } : page;
}

// ── What a viewport draws ────────────────────────────────────────────────────

export interface SchematicViewModel {
  /** The shown devices and wires, with their places in this view. */
  page: PageGeometry;
  routed: WireLayout[];
  cableLabelPlacement: CableLabelPlacement;
  /** v points up: it is minus the y of the page. */
  bounds: UvBounds;
}

export interface SchematicViewOptions extends Partial<SchematicLayoutContext> {
  formats?: readonly Id[] | null;
  pinnedVersionId?: Id | null;
  /** Devices that hide their unused jacks here; without a list, as their page has it. */
  hideUnusedDeviceIds?: readonly Id[];
}

/** Works on copies: hiding jacks in a view moves nothing on the page. */
export function schematicViewModel(
  document: SchematicDocument | null | undefined,
  options: SchematicViewOptions = {},
): SchematicViewModel {
  const source = document && schematicDocumentAtVersion(document, options.pinnedVersionId);
  const cableLabelPlacement = source?.cableLabelPlacement ?? "center";
  const page = source ? viewGeometry(source, options) : pageGeometry({ devices: [], links: [] });
  const routed = layoutWires(page, { snap: true, labelPlacement: cableLabelPlacement });
  const { x, y, w, h } = schematicContentBounds(page, routed);
  return {
    page,
    routed,
    cableLabelPlacement,
    bounds: {
      minU: x - schematicViewMargin,
      maxU: x + w + schematicViewMargin,
      minV: -(y + h + schematicViewMargin),
      maxV: -(y - schematicViewMargin),
    },
  };
}

function viewGeometry(
  source: DevicesAndLinks,
  { formats, hideUnusedDeviceIds, ...options }: SchematicViewOptions,
): PageGeometry {
  const { allDevices = source.devices, allLinks = source.links } = options;
  const project = { allDevices, allLinks };
  const devices = viewportDeviceFlags(source.devices, hideUnusedDeviceIds);
  const links = source.links.map((link) =>
    link.freeAt ? { ...link, freeAt: { ...link.freeAt } } : link,
  );
  const subset = networkSubset({ devices, links }, formats, "when-wired");

  const shownIds = formats ? new Set(subset.devices.map(({ id }) => id)) : null;
  const before = layoutSchematicDevices({ ...source, ...project });
  const after = layoutSchematicDevices({ devices, links: subset.links, ...project }, shownIds);
  if (haveHeightsChanged(before, after)) {
    stackDevicesVertically(devices, { before, after, links: subset.links });
    movePortableCableEnds(links, verticalMoves(source.devices, devices));
  }
  // A device has the same reference id on every drawing, whatever else is shown there.
  const refIds = deviceRefIds(source.devices, allDevices);
  return pageGeometry({ ...subset, ...project, refIds });
}

export function viewportDeviceFlags(
  devices: readonly SchematicDevice[],
  hideUnusedDeviceIds?: readonly Id[],
): SchematicDevice[] {
  return devices.map((device) => {
    const copy = { ...device, position: { ...device.position } };
    if (!hideUnusedDeviceIds) return copy;
    if (hideUnusedDeviceIds.includes(device.id)) copy.hideUnusedPorts = true;
    else delete copy.hideUnusedPorts;
    return copy;
  });
}

/** A page that is shown as it stands keeps its exact places. */
function haveHeightsChanged(
  before: readonly StackLayoutBox[],
  after: readonly StackLayoutBox[],
): boolean {
  return before.some(({ h }, i) => h !== after[i]?.h);
}

function verticalMoves(before: readonly SchematicDevice[], after: readonly SchematicDevice[]) {
  return new Map(
    after.map(({ id, position }, i) => {
      const dy = position.y - (before[i]?.position.y ?? position.y);
      return [id, { dx: 0, dy }];
    }),
  );
}

/** Around all blocks, lines and jacks of flags; a unit square for an empty page. */
export function schematicContentBounds(page: PageGeometry, routed: readonly WireLayout[]): Box {
  const corners: Point[] = [...page.blocks.values()].flatMap(({ x, y, w, h }) => [
    { x, y },
    { x: x + w, y: y + h },
  ]);
  for (const { mode, points, fromTagAnchor, toTagAnchor } of routed) {
    corners.push(...(mode === "line" ? points : [fromTagAnchor, toTagAnchor]));
  }
  if (corners.length === 0) return { x: 0, y: 0, w: 1, h: 1 };
  const xs = corners.map((corner) => corner.x);
  const ys = corners.map((corner) => corner.y);
  const x = Math.min(...xs);
  const y = Math.min(...ys);
  return { x, y, w: Math.max(...xs) - x, h: Math.max(...ys) - y };
}

/** The bounds of a view as a box of the page. */
export function boundsToSchematicBox({ minU, maxU, minV, maxV }: UvBounds): Box {
  return { x: minU, y: -maxV, w: maxU - minU, h: maxV - minV };
}
