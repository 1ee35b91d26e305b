import { boxesOverlap } from "../../../foundations/model/drawing/labelPlacement";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type {
  Point,
  Scene,
  SchematicDevice,
  SchematicDocument,
} from "../../../foundations/model/scene";
import { schematicLayoutContext } from "../devices/deviceLookups";
import { gridSnap, schematicGrid } from "./jackPositions";
import { type DeviceLayoutBox, pageGeometry } from "./pageGeometry";

/** Room for wires and labels round a device, where it has to look for a place. */
const GAP = { x: 10 * schematicGrid, y: 6 * schematicGrid } as const;

/**
 * Where a device comes to stand that nobody has put anywhere: at its usual place when no other
 * device is in the way there, else at the nearest free one to the right of it or below.
 */
export function freeDevicePlace(
  scene: Scene,
  { devices, links }: Pick<SchematicDocument, "devices" | "links">,
  device: SchematicDevice,
): Point {
  const placed = { ...device, position: gridSnap(device.position) };
  const { blocks } = pageGeometry({
    devices: [...devices, placed],
    links,
    ...schematicLayoutContext(scene),
  });
  const block = blocks.get(placed.id);
  const taken = [...blocks.values()].filter((other) => other !== block);
  if (!block || !taken.some((other) => isInWay(block, other))) return placed.position;
  return nearestGap(block, taken.map(withGap));
}

function isInWay(block: DeviceLayoutBox, other: DeviceLayoutBox): boolean {
  const hasLabelOverLabel = block.label && other.label && boxesOverlap(block.label, other.label);
  return hasLabelOverLabel || boxesOverlap(block, other);
}

function withGap({ x, y, w, h }: Box): Box {
  return { x: x - GAP.x, y: y - GAP.y, w: w + 2 * GAP.x, h: h + 2 * GAP.y };
}

function nearestGap(block: Box, taken: readonly Box[]): Point {
  let nearest: Point = { x: Number.POSITIVE_INFINITY, y: block.y };
  const distanceTo = ({ x, y }: Point) => Math.hypot(x - block.x, y - block.y);
  // Below everything there is room without going to the right.
  for (let y = block.y; y - block.y < distanceTo(nearest); y += schematicGrid) {
    const place = { x: firstGapInRow({ ...block, y }, taken), y };
    if (distanceTo(place) < distanceTo(nearest)) nearest = place;
  }
  return nearest;
}

function firstGapInRow(block: Box, taken: readonly Box[]): number {
  const inWay = taken.filter((other) => boxesOverlap(block, other));
  if (inWay.length === 0) return block.x;
  const end = Math.max(...inWay.map(({ x, w }) => x + w));
  return firstGapInRow({ ...block, x: snapUp(end) }, taken);
}

function snapUp(value: number): number {
  return Math.ceil(value / schematicGrid) * schematicGrid;
}
