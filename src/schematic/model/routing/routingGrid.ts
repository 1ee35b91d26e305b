import type { Point } from "../../../foundations/model/scene";
import { type Area, overlaps, TOLERANCE } from "./areas";

/**
 * The lines on which a route may run: those of its two ends, the borders of all boxes and the
 * edges of the searched window. They cross in a few hundred points where the page has millions.
 *
 * Points are numbered row by row. The edge of a point leads to the next point of its row, or of
 * its column.
 */
export interface RoutingGrid {
  xs: Float64Array;
  ys: Float64Array;
  /** 0 where a route may run; 1 inside of obstacles, and where an edge would leave the grid. */
  blockedAlongX: Uint8Array;
  blockedAlongY: Uint8Array;
  /** How much dearer an edge is than its length, as a factor; null where no zone costs. */
  extraAlongX: Float64Array | null;
  extraAlongY: Float64Array | null;
}

/** Runs in this direction cost (1 + cost) times their length inside of the zone. */
export interface CostZone extends Area {
  vertical: boolean;
  cost: number;
}

export interface GridContent {
  from: Point;
  to: Point;
  window: Area;
  obstacles: readonly Area[];
  zones: readonly CostZone[];
}

/** The grid holds until the next one is made. */
export function routingGrid({ from, to, window, obstacles, zones }: GridContent): RoutingGrid {
  const blocking = obstacles.filter((box) => overlaps(box, window));
  const costly = zones.filter((zone) => zone.cost > 0 && overlaps(zone, window));
  const xs = [from.x, to.x, window.x0, window.x1];
  const ys = [from.y, to.y, window.y0, window.y1];
  for (const box of blocking) addBorders(box, window, { xs, ys });
  for (const zone of costly) addBorders(zone, window, { xs, ys });
  const grid = emptyGrid(sortedUnique(xs), sortedUnique(ys));
  for (const box of blocking) blockInside(grid, box);
  if (costly.length > 0) addZoneCosts(grid, costly);
  return grid;
}

function addBorders(
  { x0, y0, x1, y1 }: Area,
  window: Area,
  { xs, ys }: { xs: number[]; ys: number[] },
): void {
  if (x0 >= window.x0) xs.push(x0);
  if (x1 <= window.x1) xs.push(x1);
  if (y0 >= window.y0) ys.push(y0);
  if (y1 <= window.y1) ys.push(y1);
}

/**
 * Room to work in, kept from search to search: to make new lists would take longer than most
 * searches. Each one overwrites what the last has left, and reads none of it.
 */
let blockedAlongX = new Uint8Array(0);
let blockedAlongY = new Uint8Array(0);

function emptyGrid(xs: Float64Array, ys: Float64Array): RoutingGrid {
  const width = xs.length;
  const pointCount = width * ys.length;
  if (blockedAlongX.length < pointCount) {
    blockedAlongX = new Uint8Array(2 * pointCount);
    blockedAlongY = new Uint8Array(2 * pointCount);
  }
  blockedAlongX.fill(0, 0, pointCount);
  for (let last = width - 1; last < pointCount; last += width) blockedAlongX[last] = 1;
  blockedAlongY.fill(0, 0, pointCount);
  blockedAlongY.fill(1, pointCount - width, pointCount);
  return { xs, ys, blockedAlongX, blockedAlongY, extraAlongX: null, extraAlongY: null };
}

function sortedUnique(values: readonly number[]): Float64Array {
  const sorted = Float64Array.from(values).sort();
  let count = 0;
  for (const value of sorted) {
    if (count > 0 && value - (sorted[count - 1] as number) <= TOLERANCE) continue;
    sorted[count++] = value;
  }
  return sorted.subarray(0, count);
}

/** The first index whose value is not below `value`. */
export function lowerBound(list: Float64Array, value: number): number {
  let low = 0;
  let high = list.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((list[middle] as number) < value - TOLERANCE) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** The lines strictly between two values: routes may run along the border of an obstacle. */
function linesInside(list: Float64Array, start: number, end: number): [first: number, end: number] {
  return [lowerBound(list, start + 2 * TOLERANCE), lowerBound(list, end)];
}

function blockInside(grid: RoutingGrid, box: Area): void {
  const { xs, ys, blockedAlongX, blockedAlongY } = grid;
  const width = xs.length;
  const left = lowerBound(xs, box.x0);
  const right = lowerBound(xs, box.x1);
  const top = lowerBound(ys, box.y0);
  const bottom = lowerBound(ys, box.y1);
  const [firstRow, endRow] = linesInside(ys, box.y0, box.y1);
  for (let row = firstRow; row < endRow; row++) {
    blockedAlongX.fill(1, row * width + left, row * width + right);
  }
  const [firstColumn, endColumn] = linesInside(xs, box.x0, box.x1);
  for (let row = top; row < bottom; row++) {
    blockedAlongY.fill(1, row * width + firstColumn, row * width + endColumn);
  }
}

function addZoneCosts(grid: RoutingGrid, zones: readonly CostZone[]): void {
  const { xs, ys } = grid;
  const width = xs.length;
  const alongX = new Float64Array(width * ys.length);
  const alongY = new Float64Array(width * ys.length);
  for (const { x0, y0, x1, y1, vertical, cost } of zones) {
    // Zones include their borders. An edge belongs to a zone when both of its points do.
    const right = lowerBound(xs, x1 + 2 * TOLERANCE) - (vertical ? 0 : 1);
    const bottom = lowerBound(ys, y1 + 2 * TOLERANCE) - (vertical ? 1 : 0);
    const extra = vertical ? alongY : alongX;
    for (let row = lowerBound(ys, y0); row < bottom; row++) {
      for (let column = lowerBound(xs, x0); column < right; column++) {
        const edge = row * width + column;
        extra[edge] = (extra[edge] as number) + cost;
      }
    }
  }
  grid.extraAlongX = alongX;
  grid.extraAlongY = alongY;
}
