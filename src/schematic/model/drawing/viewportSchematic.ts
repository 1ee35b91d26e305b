import {
  boundsCenter,
  growBounds,
  unionBounds,
} from "../../../foundations/model/geometry/planeGeometry";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import type {
  CableLabelPlacement,
  Id,
  Point,
  SchematicDevice,
  SchematicDocument,
  SheetAnnotation,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import {
  emptyBounds,
  extendBounds,
  extendByBox,
  extendByShape,
  isEmptyBounds,
} from "../../../physical/model/render/viewExtents";
import { deviceRefIds } from "../devices/deviceLabels";
import type { DrawingContext } from "../devices/deviceLookups";
import {
  layoutSchematicDevices,
  type StackLayoutBox,
  stackDevicesVertically,
} from "../geometry/deviceStacking";
import { type PageGeometry, pageGeometry } from "../geometry/pageGeometry";
import { schematicVersions } from "../pages/schematicPages";
import { wiresOfMovedDevices } from "../wires/movedWires";
import { type DrawnWires, drawnWires } from "./drawnWires";
import { networkSubset } from "./networkSubset";
import { layoutWires, type WireLayout } from "./wireLayout";

/** What a sheet shows of a schematic page. */

/** Around the content on every side. */
const schematicViewMargin = 48;

export interface SchematicViewModel {
  /** The shown devices and wires, with their places in this view. */
  page: PageGeometry;
  routed: readonly WireLayout[];
  cableLabelPlacement: CableLabelPlacement;
  /** Takes in all that is drawn. v points up: it is minus the y of the page. */
  bounds: UvBounds;
  /** The middle of the devices and lines alone: frames of a fixed size are centred on it. */
  middle: UvPoint;
}

interface SchematicViewOptions extends Partial<DrawingContext> {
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
  const wires = drawnWires(page, routed, cableLabelPlacement);
  const equipment = equipmentBounds(page, routed);
  const outside = [flagBounds(wires), markupBounds(source?.annotations ?? [])];
  return {
    page,
    routed,
    cableLabelPlacement,
    bounds: growBounds(upwards(outside.reduce(unionBounds, equipment)), schematicViewMargin),
    middle: boundsCenter(upwards(equipment)),
  };
}

function viewGeometry(
  source: SchematicDocument,
  { formats, hideUnusedDeviceIds, ...options }: SchematicViewOptions,
): PageGeometry {
  const { allDevices = source.devices, allLinks = source.links } = options;
  const { productOverrides, standards } = options;
  const project = { allDevices, allLinks, productOverrides, standards };
  // A device has the same reference id on every drawing, whatever else is shown there.
  const refIds = deviceRefIds(source.devices, allDevices);
  const id = `${source.id} on sheets`;
  if (!formats && !hideUnusedDeviceIds) return pageGeometry({ ...source, id, ...project, refIds });

  const devices = viewportDeviceFlags(source.devices, hideUnusedDeviceIds);
  const subset = networkSubset({ devices, links: source.links }, formats, "when-wired");
  let { links } = subset;

  const shownIds = formats ? new Set(subset.devices.map(({ id }) => id)) : null;
  const before = layoutSchematicDevices({ ...source, ...project });
  const after = layoutSchematicDevices({ devices, links, ...project }, shownIds);
  if (haveHeightsChanged(before, after)) {
    stackDevicesVertically(devices, { before, after });
    links = wiresOfMovedDevices(links, verticalMoves(source.devices, devices));
  }
  return pageGeometry({ ...source, id, devices: subset.devices, links, ...project, refIds });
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

// ── How far a page reaches, with v down as on the page ───────────────────────

function upwards(bounds: UvBounds): UvBounds {
  const { minU, maxU, minV, maxV } = isEmptyBounds(bounds) ? emptyPage : bounds;
  return { minU, maxU, minV: -maxV, maxV: -minV };
}

const emptyPage: UvBounds = { minU: 0, minV: 0, maxU: 1, maxV: 1 };

/** Around all blocks, lines and jacks of flags */
function equipmentBounds(page: PageGeometry, routed: readonly WireLayout[]): UvBounds {
  const bounds = emptyBounds();
  for (const block of page.blocks.values()) extendByBox(bounds, block);
  for (const { mode, points, fromTagAnchor, toTagAnchor } of routed) {
    extendByPoints(bounds, mode === "line" ? points : [fromTagAnchor, toTagAnchor]);
  }
  return bounds;
}

/** Flags with their stubs, and the free ends of portable cables */
function flagBounds({ flags, routes }: DrawnWires): UvBounds {
  const bounds = emptyBounds();
  for (const { layout } of flags) extendByPoints(bounds, layout.points);
  for (const route of routes.values()) extendByPoints(bounds, route);
  return bounds;
}

function markupBounds(annotations: readonly SheetAnnotation[]): UvBounds {
  const bounds = emptyBounds();
  for (const mark of annotations) {
    const shapes = drawAnnotation({ ...mark, ownerId: mark.id, view: "elevation", yDown: true });
    for (const shape of shapes) extendByShape(bounds, shape);
  }
  return bounds;
}

function extendByPoints(bounds: UvBounds, points: readonly Point[]): void {
  for (const { x, y } of points) extendBounds(bounds, { u: x, v: y });
}
