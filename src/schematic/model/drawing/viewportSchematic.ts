import type { Box } from "../../../foundations/model/geometry/boxResize";
import type {
  CableLabelPlacement,
  Id,
  Point,
  SchematicDevice,
  SchematicDocument,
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
import { schematicVersions } from "../pages/schematicPages";
import { wiresOfMovedDevices } from "../wires/movedWires";
import { type DevicesAndLinks, networkSubset } from "./networkSubset";
import { layoutWires, type WireLayout } from "./wireLayout";

/** What a sheet shows of a schematic page. */

/** Around the content on every side. */
const schematicViewMargin = 48;

export interface SchematicViewModel {
  /** The shown devices and wires, with their places in this view. */
  page: PageGeometry;
  routed: readonly WireLayout[];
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
  const source = document && schematicVersions.at(document, options.pinnedVersionId);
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
  const subset = networkSubset({ devices, links: source.links }, formats, "when-wired");
  let { links } = subset;

  const shownIds = formats ? new Set(subset.devices.map(({ id }) => id)) : null;
  const before = layoutSchematicDevices({ ...source, ...project });
  const after = layoutSchematicDevices({ devices, links, ...project }, shownIds);
  if (haveHeightsChanged(before, after)) {
    stackDevicesVertically(devices, { before, after, links });
    links = wiresOfMovedDevices(links, verticalMoves(source.devices, devices));
  }
  // A device has the same reference id on every drawing, whatever else is shown there.
  const refIds = deviceRefIds(source.devices, allDevices);
  return pageGeometry({ devices: subset.devices, links, ...project, refIds });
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
function schematicContentBounds(page: PageGeometry, routed: readonly WireLayout[]): Box {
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
