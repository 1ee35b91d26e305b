import type { Box } from "../../../foundations/model/geometry/boxResize";
import type { Id, Scene, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { schematicLayoutContext } from "../devices/deviceLookups";
import { activeSchematicPage } from "../pages/schematicPages";
import { moveWiresWithDevices } from "../wires/movedWires";
import { linkDevicePairKey, pairKey } from "../wires/wireEnds";
import { pageGeometry, type ShownPage } from "./pageGeometry";

/**
 * Keeps the gaps between devices that stand above each other when one of them grows or shrinks:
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

/** Two wired devices keep room between them for the stubs of their wires. */
const WIRED_GAP = 24;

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

export interface StackChange {
  before: readonly StackLayoutBox[];
  after: readonly StackLayoutBox[];
  links: readonly SchematicLink[];
}

/** Moves the devices that stood below a changed one. Gives them new positions. */
export function stackDevicesVertically(
  devices: readonly SchematicDevice[],
  { before, after, links }: StackChange,
): void {
  if (before.length < 2) return;
  const afterById = new Map(after.map((box) => [box.id, box]));
  const wiredPairs = new Set(links.map(linkDevicePairKey));
  const tops = new Map(before.map((box) => [box.id, box.y]));

  for (const box of before.toSorted((a, b) => a.y - b.y || a.x - b.x)) {
    const above = deviceAbove(before, box);
    const boxAfter = afterById.get(box.id);
    const aboveAfter = above && afterById.get(above.id);
    if (!above || !aboveAfter || !boxAfter) continue;

    let gap = box.y - (above.y + above.h);
    if (aboveAfter.h > 0 && boxAfter.h > 0 && wiredPairs.has(pairKey(above.id, box.id))) {
      gap = Math.max(gap, WIRED_GAP + aboveAfter.nameBelow + boxAfter.nameAbove);
    }
    tops.set(box.id, (tops.get(above.id) ?? above.y) + aboveAfter.h + gap);
  }

  for (const device of devices) {
    const top = tops.get(device.id);
    if (top === undefined || top === device.position.y) continue;
    device.position = { x: device.position.x, y: top };
  }
}

/** The lowest of the devices over this one, seen straight up. */
function deviceAbove(
  boxes: readonly StackLayoutBox[],
  box: StackLayoutBox,
): StackLayoutBox | undefined {
  let nearest: StackLayoutBox | undefined;
  for (const other of boxes) {
    const overlap = Math.min(other.x + other.w, box.x + box.w) - Math.max(other.x, box.x);
    if (other === box || overlap <= 0 || other.y >= box.y) continue;
    if (!nearest || other.y + other.h > nearest.y + nearest.h) nearest = other;
  }
  return nearest;
}

// ── Around an edit ───────────────────────────────────────────────────────────

/** To be taken before an edit that may change the height of devices. */
export function layoutActiveSchematic(scene: Scene): StackLayoutBox[] {
  const { devices, links } = activeSchematicPage(scene);
  return layoutSchematicDevices({ devices, links, ...schematicLayoutContext(scene) });
}

/** Keeps the gaps below devices that have grown or shrunk since the given layout. */
export function restackActiveSchematic(scene: Scene, before: readonly StackLayoutBox[]): void {
  const { devices, links } = activeSchematicPage(scene);
  const tops = new Map(devices.map(({ id, position }) => [id, position.y]));
  stackDevicesVertically(devices, { before, after: layoutActiveSchematic(scene), links });
  const moves = devices.map(({ id, position }) => {
    return [id, { dx: 0, dy: position.y - (tops.get(id) ?? position.y) }] as const;
  });
  moveWiresWithDevices(scene, new Map(moves));
}
