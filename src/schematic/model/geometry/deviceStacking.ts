import type { Box } from "../../../foundations/model/geometry/boxes";
import type {
  Id,
  Scene,
  SchematicDevice,
  SchematicDocument,
} from "../../../foundations/model/scene";
import { masterDeviceId } from "../devices/deviceCopies";
import { schematicLayoutContext } from "../devices/deviceLookups";
import { ensureSchematicPages } from "../pages/schematicPages";
import { moveWiresWithDevices } from "../wires/movedWires";
import { linkDevicePairKey, pairKey } from "../wires/wireEnds";
import { pageGeometry, type ShownPage } from "./pageGeometry";
import { gridCeil } from "./schematicGrid";

/**
 * The devices that stand below one that grows or shrinks keep their gaps.
 *
 *   before     after
 *   ┌─────┐    ┌─────┐
 *   └─────┘    │     │
 *     gap      └─────┘
 *   ┌─────┐      gap
 *   └─────┘    ┌─────┐
 */

/** The block of a device, and how far its label reaches beyond it. */
export interface StackLayoutBox extends Box {
  id: Id;
  nameAbove: number;
  nameBelow: number;
}

/** The room between two blocks for the stubs of a wire, beside their labels. */
const WIRE_GAP = 24;

/** `visibleIds` null: all devices are. The others take no height. */
export function layoutSchematicDevices(
  page: ShownPage,
  visibleIds: ReadonlySet<Id> | null = null,
): StackLayoutBox[] {
  return [...pageGeometry(page).blocks.values()].map(({ device, x, y, w, h, label }) => {
    const { id } = device;
    if (visibleIds && !visibleIds.has(id)) {
      return { id, x, y, w, h: 0, nameAbove: 0, nameBelow: 0 };
    }
    const nameAbove = label ? Math.max(0, y - label.y) : 0;
    const nameBelow = label ? Math.max(0, label.y + label.h - (y + h)) : 0;
    return { id, x, y, w, h, nameAbove, nameBelow };
  });
}

interface StackChange {
  before: readonly StackLayoutBox[];
  after: readonly StackLayoutBox[];
  /** Devices that have just been wired, as `pairKey` names them: they get room for their stubs. */
  newPairs?: ReadonlySet<string>;
}

/**
 * Moves all that stands below changed devices as far as their feet have moved, in steps of the grid.
 * Where jacks are folded away, every gap stays at least as wide as it was; unfolding takes back just
 * that, so that a page comes out of both as it went in.
 */
export function stackDevicesVertically(
  devices: readonly SchematicDevice[],
  { before, after, newPairs }: StackChange,
): void {
  const afterById = new Map(after.map((box) => [box.id, box]));
  const boxAfter = (box: StackLayoutBox) => afterById.get(box.id) ?? box;
  const tops = new Map(before.map((box) => [box.id, box.y]));
  const footAfter = (box: StackLayoutBox) => (tops.get(box.id) ?? box.y) + boxAfter(box).h;
  const unfolds = before.every((box) => boxAfter(box).h >= box.h);
  // Jacks give a block its width: folded and unfolded it has the same neighbours.
  const columns = before.map((box) => ({ ...box, w: Math.max(box.w, boxAfter(box).w) }));

  for (const box of fromTopDown(columns)) {
    const above = devicesAbove(columns, box);
    if (above.length === 0) continue;
    const places = above.map((other) => footAfter(other) + box.y - (other.y + other.h));
    // What has been put there since the page was folded keeps clear all the same.
    const clear = above.flatMap((other) => {
      const labels = boxAfter(other).nameBelow + boxAfter(box).nameAbove;
      if (newPairs?.has(pairKey(other.id, box.id))) return footAfter(other) + labels + WIRE_GAP;
      return other.y + other.h <= box.y ? footAfter(other) : [];
    });
    const top = Math.max(unfolds ? Math.min(...places) : Math.max(...places), ...clear);
    tops.set(box.id, box.y + gridCeil(top - box.y));
  }
  for (const device of devices) {
    const top = tops.get(device.id);
    if (top === undefined || top === device.position.y) continue;
    device.position = { x: device.position.x, y: top };
  }
}

/** The devices over this one that are seen from it: none of them stands over another one. */
function devicesAbove(boxes: readonly StackLayoutBox[], box: StackLayoutBox): StackLayoutBox[] {
  const above = boxes.filter((other) => isAbove(other, box));
  return above.filter((other) => !above.some((nearer) => isAbove(other, nearer)));
}

function isAbove(other: StackLayoutBox, box: StackLayoutBox): boolean {
  const overlap = Math.min(other.x + other.w, box.x + box.w) - Math.max(other.x, box.x);
  return overlap > 0 && other.y < box.y;
}

function fromTopDown(boxes: readonly StackLayoutBox[]): StackLayoutBox[] {
  return boxes.toSorted((a, b) => a.y - b.y || a.x - b.x);
}

// ── Around an edit ───────────────────────────────────────────────────────────

/** Runs an edit that wires devices or may change their height: those below make way. */
export function makingWay<Result>(
  scene: Scene,
  deviceIds: readonly Id[],
  edit: () => Result,
): Result {
  const layouts = pagesShowing(scene, deviceIds).map((page) => {
    return { page, before: layoutPage(scene, page), wires: wiredPairs(page) };
  });
  const result = edit();
  for (const { page, before, wires } of layouts) {
    const { devices } = page;
    const after = layoutPage(scene, page);
    const newWires = [...wiredPairs(page)].filter(([id, pair]) => wires.get(id) !== pair);
    const newPairs = new Set(newWires.map(([, pair]) => pair));
    const tops = new Map(devices.map(({ id, position }) => [id, position.y]));
    stackDevicesVertically(devices, { before, after, newPairs });
    const moves = devices.map(({ id, position }) => {
      return [id, { dx: 0, dy: position.y - (tops.get(id) ?? position.y) }] as const;
    });
    moveWiresWithDevices(scene, new Map(moves));
  }
  return result;
}

/** The pages that hold a drawing of one of these devices. */
function pagesShowing(scene: Scene, deviceIds: readonly Id[]): SchematicDocument[] {
  const pages = ensureSchematicPages(scene);
  const asked = pages.flatMap(({ devices }) => devices.filter(({ id }) => deviceIds.includes(id)));
  const masters = new Set(asked.map(masterDeviceId));
  return pages.filter(({ devices }) =>
    devices.some((device) => masters.has(masterDeviceId(device))),
  );
}

function layoutPage(scene: Scene, { devices, links }: SchematicDocument): StackLayoutBox[] {
  return layoutSchematicDevices({ devices, links, ...schematicLayoutContext(scene) });
}

/** By wire */
function wiredPairs({ links }: SchematicDocument): Map<Id, string> {
  return new Map(links.map((link) => [link.id, linkDevicePairKey(link)]));
}
