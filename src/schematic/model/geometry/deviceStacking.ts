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
import { schematicGrid } from "./schematicGrid";

/**
 * What becomes of the devices that stand below one that grows or shrinks. They make way where it
 * would come too near, and else stay where they were put. Only where a whole page folds its unused
 * jacks away, and unfolds them again, they keep their gaps:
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
}

/**
 * Moves all that stands below changed devices as far as their feet have moved. Folding keeps every
 * gap at least as wide as it was; unfolding takes back just that, so that a page comes out of both as
 * it went in.
 */
export function stackDevicesVertically(
  devices: readonly SchematicDevice[],
  { before, after }: StackChange,
): void {
  const afterById = new Map(after.map((box) => [box.id, box]));
  const heightAfter = ({ id, h }: StackLayoutBox) => afterById.get(id)?.h ?? h;
  const tops = new Map(before.map((box) => [box.id, box.y]));
  const footAfter = (box: StackLayoutBox) => (tops.get(box.id) ?? box.y) + heightAfter(box);
  const unfolds = before.every((box) => heightAfter(box) >= box.h);
  // Jacks give a block its width: folded and unfolded it has the same neighbours.
  const columns = before.map((box) => {
    return { ...box, w: Math.max(box.w, afterById.get(box.id)?.w ?? 0) };
  });

  for (const box of fromTopDown(columns)) {
    const above = devicesAbove(columns, box);
    if (above.length === 0) continue;
    const places = above.map((other) => footAfter(other) + box.y - (other.y + other.h));
    // What has been put there since the page was folded keeps clear all the same.
    const clear = above
      .filter((other) => other.y + other.h <= box.y)
      .map((other) => footAfter(other));
    tops.set(box.id, unfolds ? Math.max(Math.min(...places), ...clear) : Math.max(...places));
  }
  moveToTops(devices, tops);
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

/**
 * Moves devices down, in steps of the grid, where one above them has come nearer than the room for a
 * wire. Those that stood nearer before may stay so, unless the two have just been wired: `newPairs`
 * holds these, as `pairKey` names them. Where one above shrinks, they go back as far as they came.
 */
export function makeWayBelow(
  devices: readonly SchematicDevice[],
  { before, after, newPairs }: StackChange & { newPairs: ReadonlySet<string> },
): void {
  const afterById = new Map(after.map((box) => [box.id, box]));
  const tops = new Map(before.map((box) => [box.id, box.y]));
  const ownTops = new Map(devices.map((device) => [device.id, ownTop(device)]));
  for (const box of fromTopDown(before)) {
    let start = box.y;
    const leastTops = before.flatMap((above) => {
      const [aboveAfter, boxAfter] = [afterById.get(above.id), afterById.get(box.id)];
      if (!isAbove(above, box) || !aboveAfter || !boxAfter) return [];
      const room = WIRE_GAP + aboveAfter.nameBelow + boxAfter.nameAbove;
      const gap = box.y - (above.y + above.h);
      const needed = newPairs.has(pairKey(above.id, box.id)) ? room : Math.min(gap, room);
      const foot = (tops.get(above.id) ?? above.y) + aboveAfter.h;
      if (foot < above.y + above.h) start = ownTops.get(box.id) ?? box.y;
      return foot + needed;
    });
    const steps = Math.ceil((Math.max(start, ...leastTops) - start) / schematicGrid);
    tops.set(box.id, start + steps * schematicGrid);
  }
  for (const device of devices) {
    const [from, to] = [ownTop(device), tops.get(device.id)];
    if (to === undefined || to === device.position.y) continue;
    if (to === from) delete device.madeWay;
    else device.madeWay = { from, to };
  }
  moveToTops(devices, tops);
}

/** Where a device was put, though it may have made way since. */
function ownTop({ position: { y }, madeWay }: SchematicDevice): number {
  return madeWay?.to === y ? madeWay.from : y;
}

function fromTopDown(boxes: readonly StackLayoutBox[]): StackLayoutBox[] {
  return boxes.toSorted((a, b) => a.y - b.y || a.x - b.x);
}

function moveToTops(devices: readonly SchematicDevice[], tops: ReadonlyMap<Id, number>): void {
  for (const device of devices) {
    const top = tops.get(device.id);
    if (top === undefined || top === device.position.y) continue;
    device.position = { x: device.position.x, y: top };
  }
}

// ── Around an edit ───────────────────────────────────────────────────────────

/** Runs an edit that wires devices or may change their height: those below make way. */
export function makingWay<Result>(
  scene: Scene,
  deviceIds: readonly Id[],
  edit: () => Result,
): Result {
  return restacking(scene, deviceIds, { edit, stack: makeWayBelow });
}

/** Runs an edit that folds or unfolds devices: those below keep their gaps. */
export function keepingGaps<Result>(
  scene: Scene,
  deviceIds: readonly Id[],
  edit: () => Result,
): Result {
  return restacking(scene, deviceIds, { edit, stack: stackDevicesVertically });
}

function restacking<Result>(
  scene: Scene,
  deviceIds: readonly Id[],
  { edit, stack }: { edit: () => Result; stack: typeof makeWayBelow },
): Result {
  const layouts = pagesShowing(scene, deviceIds).map((page) => {
    return { page, before: layoutPage(scene, page), pairs: wiredPairs(page) };
  });
  const result = edit();
  for (const { page, before, pairs } of layouts) {
    const { devices } = page;
    const after = layoutPage(scene, page);
    const newPairs = new Set([...wiredPairs(page)].filter((pair) => !pairs.has(pair)));
    const tops = new Map(devices.map(({ id, position }) => [id, position.y]));
    stack(devices, { before, after, newPairs });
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

function wiredPairs({ links }: SchematicDocument): Set<string> {
  return new Set(links.map(linkDevicePairKey));
}
