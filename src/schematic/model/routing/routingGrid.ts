import type { Point } from "../../../foundations/model/scene";
import { schematicGrid } from "../geometry/schematicGrid";
import { type Area, holds, overlaps, TOLERANCE } from "./areas";
import { type Borders, wireStub } from "./routeObstacles";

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
  /** All that reaches into it gives the grid its lines. */
  window: Area;
  /** Of all obstacles. */
  borders: Borders;
  zones: readonly CostZone[];
}

/** Only the lines within `reach` are part of the grid, which holds until the next one is made. */
export function routingGrid(content: GridContent, reach: Area): RoutingGrid {
  const { from, to, window, borders, zones } = content;
  const costly = zones.filter((zone) => zone.cost > 0 && overlaps(zone, window));
  xLines.begin(reach.x0, reach.x1);
  yLines.begin(reach.y0, reach.y1);
  for (const { x, y } of [from, to]) {
    xLines.add(x);
    yLines.add(y);
  }
  for (const { x0, y0, x1, y1 } of [window, ...costly]) addBorders(x0, y0, x1, y1);
  const blocking: Area[] = [];
  for (let i = 0; i < borders.length; i += 4) {
    const x0 = borders[i] as number;
    const y0 = borders[i + 1] as number;
    const x1 = borders[i + 2] as number;
    const y1 = borders[i + 3] as number;
    if (x0 >= window.x1 || x1 <= window.x0 || y0 >= window.y1 || y1 <= window.y0) continue;
    // Most boxes hold neither end nor reach in here: no records are made for them.
    const isNear = x0 < reach.x1 && x1 > reach.x0 && y0 < reach.y1 && y1 > reach.y0;
    if (isNear) {
      const box = withoutStubRoom({ x0, y0, x1, y1 }, [from, to]);
      if (!box) continue;
      blocking.push(box);
      addBorders(box.x0, y0, box.x1, y1);
    } else {
      addBorders(x0, y0, x1, y1);
    }
  }
  const grid = emptyGrid(xLines.all(), yLines.all());
  for (const box of blocking) blockInside(grid, box);
  if (costly.length > 0) addZoneCosts(grid, costly);
  return grid;
}

/**
 * A device so close that the room for its stubs covers an end: wires may come closer to it then.
 * Null when it covers the end all the same, and so can't be gone round.
 */
export function withoutStubRoom(box: Area, ends: readonly Point[]): Area | null {
  const coversEnd = (area: Area) => ends.some((end) => holds(area, end));
  if (!coversEnd(box)) return box;
  const { x0, y0, x1, y1 } = box;
  const closer = { x0: x0 + STUB_ROOM, y0, x1: x1 - STUB_ROOM, y1 };
  return closer.x0 < closer.x1 && !coversEnd(closer) ? closer : null;
}

const STUB_ROOM = wireStub - schematicGrid;

function addBorders(x0: number, y0: number, x1: number, y1: number): void {
  xLines.add(x0);
  xLines.add(x1);
  yLines.add(y0);
  yLines.add(y1);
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

/** Lines in order. Most boxes stand in line with others, so few of their borders are new. */
class LineList {
  private lines = new Float64Array(64);
  private count = 0;
  private least = 0;
  private most = 0;

  begin(least: number, most: number): void {
    this.count = 0;
    this.least = least;
    this.most = most;
  }

  add(value: number): void {
    if (!(value >= this.least && value <= this.most)) return;
    const { lines, count } = this;
    let low = 0;
    let high = count;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((lines[middle] as number) < value) low = middle + 1;
      else high = middle;
    }
    if (low < count && lines[low] === value) return;
    if (count === lines.length) {
      this.lines = new Float64Array(2 * count);
      this.lines.set(lines);
    }
    for (let i = count; i > low; i--) this.lines[i] = this.lines[i - 1] as number;
    this.lines[low] = value;
    this.count++;
  }

  /** Without those that only rounding errors set apart. */
  all(): Float64Array {
    const { lines } = this;
    let kept = 0;
    for (let i = 0; i < this.count; i++) {
      const value = lines[i] as number;
      if (kept > 0 && value - (lines[kept - 1] as number) <= TOLERANCE) continue;
      lines[kept++] = value;
    }
    return lines.subarray(0, kept);
  }
}

const xLines = new LineList();
const yLines = new LineList();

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
  // The spans are short: to fill them with one call each would take longer.
  for (let row = firstRow; row < endRow; row++) {
    for (let i = row * width + left; i < row * width + right; i++) blockedAlongX[i] = 1;
  }
  const [firstColumn, endColumn] = linesInside(xs, box.x0, box.x1);
  for (let row = top; row < bottom; row++) {
    for (let i = row * width + firstColumn; i < row * width + endColumn; i++) blockedAlongY[i] = 1;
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
