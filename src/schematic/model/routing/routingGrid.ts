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

/**
 * Runs in this direction cost (1 + cost) times their length inside of the zone. Where the cost has no
 * end, none may run there.
 */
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
  addBorders(window.x0, window.y0, window.x1, window.y1);
  for (const { x0, y0, x1, y1 } of costly) addBorders(x0, y0, x1, y1);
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

/**
 * The lines of a grid in order. Most stand at whole numbers: these are marked and need no sorting,
 * and where one stands is looked up at once.
 */
class GridLines {
  private least = 0;
  private most = 0;
  /** The whole numbers between them. */
  private first = 0;
  private count = 0;
  private marks = new Uint8Array(0);
  /** For each whole number the place of the first line that does not stand before it. */
  private places = new Int32Array(0);
  private others: number[] = [];
  private lines = new Float64Array(0);
  private kept = new Float64Array(0);

  begin(least: number, most: number): void {
    this.least = least;
    this.most = most;
    this.first = Math.ceil(least);
    const count = Math.floor(most) - this.first + 1;
    this.count = count > 0 && count <= MOST_MARKS ? count : 0;
    if (this.marks.length < this.count) {
      this.marks = new Uint8Array(2 * this.count);
      this.places = new Int32Array(2 * this.count);
    }
    this.marks.fill(0, 0, this.count);
    this.others.length = 0;
  }

  add(value: number): void {
    if (!(value >= this.least && value <= this.most)) return;
    const mark = value - this.first;
    if (mark < this.count && Number.isInteger(mark)) this.marks[mark] = 1;
    else this.others.push(value);
  }

  /** Without those that only rounding errors set apart. */
  all(): Float64Array {
    const { first, count, marks, places } = this;
    const others = this.others.sort((a, b) => a - b);
    if (this.lines.length < count + others.length) {
      this.lines = new Float64Array(2 * (count + others.length));
    }
    const { lines } = this;
    let kept = 0;
    let next = 0;
    const keep = (value: number) => {
      if (kept === 0 || value - (lines[kept - 1] as number) > TOLERANCE) lines[kept++] = value;
    };
    for (let i = 0; i < count; i++) {
      while (next < others.length && (others[next] as number) < first + i) {
        keep(others[next++] as number);
      }
      const isKept = kept > 0 && first + i - (lines[kept - 1] as number) <= TOLERANCE;
      places[i] = isKept ? kept - 1 : kept;
      if (marks[i]) keep(first + i);
    }
    while (next < others.length) keep(others[next++] as number);
    this.kept = lines.subarray(0, kept);
    return this.kept;
  }

  /** The place of the first line that does not stand before `value`. */
  from(value: number): number {
    const mark = value - this.first;
    const isMarked = mark >= 0 && mark < this.count && Number.isInteger(mark);
    return isMarked ? (this.places[mark] as number) : lowerBound(this.kept, value);
  }

  /** The place of the first line that stands behind `value`. */
  behind(value: number): number {
    const place = this.from(value);
    return (this.kept[place] as number) - value <= TOLERANCE ? place + 1 : place;
  }
}

/** More than any page is wide: only damaged positions get there. */
const MOST_MARKS = 100_000;

const xLines = new GridLines();
const yLines = new GridLines();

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

/** Routes may run along the border of an obstacle. */
function blockInside({ xs, blockedAlongX, blockedAlongY }: RoutingGrid, box: Area): void {
  const width = xs.length;
  const left = xLines.from(box.x0);
  const right = xLines.from(box.x1);
  const top = yLines.from(box.y0);
  const bottom = yLines.from(box.y1);
  // The spans are short: to fill them with one call each would take longer.
  for (let row = yLines.behind(box.y0); row < bottom; row++) {
    for (let i = row * width + left; i < row * width + right; i++) blockedAlongX[i] = 1;
  }
  const firstColumn = xLines.behind(box.x0);
  for (let row = top; row < bottom; row++) {
    for (let i = row * width + firstColumn; i < row * width + right; i++) blockedAlongY[i] = 1;
  }
}

function addZoneCosts(grid: RoutingGrid, zones: readonly CostZone[]): void {
  const { xs, ys, blockedAlongX, blockedAlongY } = grid;
  const width = xs.length;
  if (zones.some(({ cost }) => cost < Number.POSITIVE_INFINITY)) {
    grid.extraAlongX = new Float64Array(width * ys.length);
    grid.extraAlongY = new Float64Array(width * ys.length);
  }
  for (const { x0, y0, x1, y1, vertical, cost } of zones) {
    // Zones include their borders. An edge belongs to a zone when both of its points do.
    const left = xLines.from(x0);
    const right = xLines.behind(x1) - (vertical ? 0 : 1);
    const top = yLines.from(y0);
    const bottom = yLines.behind(y1) - (vertical ? 1 : 0);
    const isBarred = cost === Number.POSITIVE_INFINITY;
    const extra = vertical ? grid.extraAlongY : grid.extraAlongX;
    const blocked = vertical ? blockedAlongY : blockedAlongX;
    for (let row = top; row < bottom; row++) {
      for (let edge = row * width + left; edge < row * width + right; edge++) {
        if (isBarred) blocked[edge] = 1;
        else if (extra) extra[edge] = (extra[edge] as number) + cost;
      }
    }
  }
}
