import {
  type Box,
  boxAround,
  boxCentre,
  boxesOverlap,
  commonBox,
  isInsideBox,
} from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import {
  boundaryPageExtent,
  boundaryPageSizeOf,
} from "../../../foundations/model/paper/paperSizes";
import type {
  Point,
  Scene,
  SchematicDevice,
  SchematicDocument,
  UvPoint,
} from "../../../foundations/model/scene";
import { schematicLayoutContext } from "../devices/deviceLookups";
import { drawnWires } from "../drawing/drawnWires";
import { layoutWires } from "../drawing/wireLayout";
import { type DeviceLayoutBox, type PageGeometry, pageGeometry } from "./pageGeometry";
import { gridSnap, schematicGrid } from "./schematicGrid";

/** Room for wires and labels round a device, where it has to look for a place. */
const DEVICE_GAP = { x: 10 * schematicGrid, y: 6 * schematicGrid } as const;
/** Where that is nowhere in sight. */
const TIGHT_GAP = { x: 3 * schematicGrid, y: 3 * schematicGrid } as const;
const WIRE_GAP = { x: 2 * schematicGrid, y: 2 * schematicGrid } as const;

type PageItems = Pick<SchematicDocument, "devices" | "links" | "boundaryPageSize">;

/**
 * Where a device comes to stand that nobody has put anywhere: at its usual place when that is free
 * and in sight, else at the nearest free one in sight. `view` is the part of the page that the user
 * sees. Where it has no room, the device stands to the right of its usual place or below.
 */
export function freeDevicePlace(
  scene: Scene,
  page: PageItems,
  device: SchematicDevice,
  view?: Box | null,
): Point {
  const placed = { ...device, position: gridSnap(device.position) };
  const { devices } = page;
  const context = schematicLayoutContext(scene);
  const { blocks } = pageGeometry({ devices: [...devices, placed], links: [], ...context });
  const block = blocks.get(placed.id);
  if (!block) return placed.position;
  const named = withName(block);
  const { x, y } = freeBoxPlace(scene, page, { block: named, view });
  return { x: x + block.x - named.x, y: y + block.y - named.y };
}

/** A plate has its name over it, which may be broader than the plate. */
function withName(block: DeviceLayoutBox): DeviceLayoutBox {
  const { x, y, w, h, label } = block;
  if (!label) return block;
  const left = Math.min(x, label.x);
  const top = Math.min(y, label.y);
  const right = Math.max(x + w, label.x + label.w);
  return { x: left, y: top, w: right - left, h: y + h - top, label };
}

function freeBoxPlace(
  scene: Scene,
  page: PageItems,
  { block, view }: { block: DeviceLayoutBox; view?: Box | null },
): Point {
  const { devices, links, boundaryPageSize } = page;
  const project = schematicLayoutContext(scene);
  const geometry = pageGeometry({ devices, links, boundaryPageSize, ...project });
  const blocks = [...geometry.blocks.values()].map(withName);
  const wires = wireBoxes(geometry);
  const isInItsWay = (other: DeviceLayoutBox) => isInWay(block, other);
  const isFree = !blocks.some(isInItsWay) && !wires.some((wire) => boxesOverlap(block, wire));
  const isInSight = !view || isInsideBox(block, view);
  if (isFree && isInSight) return { x: block.x, y: block.y };

  const takenWith = (gap: Point) => [
    ...blocks.map((other) => withGap(other, gap)),
    ...wires.map((wire) => withGap(wire, WIRE_GAP)),
  ];
  for (const { area, middle } of view ? areasToSearch(page, view) : []) {
    const wanted = isInSight ? block : { ...block, ...middlePlace(block, area, middle) };
    for (const gap of [DEVICE_GAP, TIGHT_GAP]) {
      const place = nearestGap(wanted, takenWith(gap), area);
      if (place) return place;
    }
  }
  const onwards = {
    x: block.x,
    y: block.y,
    w: Number.POSITIVE_INFINITY,
    h: Number.POSITIVE_INFINITY,
  };
  return nearestGap(block, takenWith(DEVICE_GAP), onwards) ?? { x: block.x, y: block.y };
}

/**
 * What is seen of the sheet of paper that the page is drawn for, then all of that sheet, near what
 * is seen of it. What lies beside the paper isn't printed, and comes last.
 */
function areasToSearch(page: PageItems, view: Box): { area: Box; middle: UvPoint }[] {
  const { width: w, height: h } = boundaryPageExtent(boundaryPageSizeOf(page));
  const paper = { x: 0, y: 0, w, h };
  const shown = commonBox(paper, view);
  const besidePaper = { area: view, middle: boxCentre(view) };
  if (!shown) return [besidePaper];
  const middle = boxCentre(shown);
  return [{ area: shown, middle }, { area: paper, middle }, besidePaper];
}

function isInWay(block: DeviceLayoutBox, other: DeviceLayoutBox): boolean {
  const hasLabelOverLabel = block.label && other.label && boxesOverlap(block.label, other.label);
  return hasLabelOverLabel || boxesOverlap(block, other);
}

/** The runs of all lines, and the flags. */
function wireBoxes(page: PageGeometry): Box[] {
  if (page.links.length === 0) return [];
  const { routes, flags } = drawnWires(page, layoutWires(page, { snap: true }), "center");
  const runs = [...routes.values()].flatMap((points) =>
    points.slice(1).map((point, i) => boxAroundPoints([points[i] ?? point, point])),
  );
  return [...runs, ...flags.map(({ layout }) => boxAroundPoints(layout.points))];
}

function boxAroundPoints(points: readonly Point[]): Box {
  return boxAround(points.map(({ x, y }) => ({ x, y, w: 0, h: 0 })));
}

function withGap({ x, y, w, h }: Box, gap: Point): Box {
  return { x: x - gap.x, y: y - gap.y, w: w + 2 * gap.x, h: h + 2 * gap.y };
}

/** Round a point, as far as the area reaches */
function middlePlace({ w, h }: Box, area: Box, middle: UvPoint): Point {
  // Half a step less, so that the grid doesn't take it across the edge
  const [right, bottom] = [area.x + area.w - w, area.y + area.h - h];
  return gridSnap({
    x: clamp(middle.u - w / 2, area.x, right - schematicGrid / 2),
    y: clamp(middle.v - h / 2, area.y, bottom - schematicGrid / 2),
  });
}

/** The free place in the area that is nearest to the block; rows nearer to it come first. */
function nearestGap(block: Box, taken: readonly Box[], area: Box): Point | null {
  let nearest: Point | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  const lastRow = Math.max(block.y - area.y, area.y + area.h - block.y);
  for (let dy = 0; dy < Math.min(shortest, lastRow); dy += schematicGrid) {
    for (const y of new Set([block.y + dy, block.y - dy])) {
      for (const side of ["right", "left"] as const) {
        const place = { x: firstGapInRow({ ...block, y }, taken, side), y };
        const distance = Math.hypot(place.x - block.x, dy);
        if (distance >= shortest || !isInsideBox({ ...block, ...place }, area)) continue;
        nearest = place;
        shortest = distance;
      }
    }
  }
  return nearest;
}

function firstGapInRow(block: Box, taken: readonly Box[], side: "left" | "right"): number {
  const inWay = taken.filter((other) => boxesOverlap(block, other));
  if (inWay.length === 0) return block.x;
  const edge =
    side === "right"
      ? Math.ceil(Math.max(...inWay.map(({ x, w }) => x + w)) / schematicGrid)
      : Math.floor((Math.min(...inWay.map(({ x }) => x)) - block.w) / schematicGrid);
  return firstGapInRow({ ...block, x: edge * schematicGrid }, taken, side);
}
