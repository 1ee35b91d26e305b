import { type Box, boxesOverlap } from "../../../../foundations/model/geometry/boxes";
import type { UvPoint } from "../../../../foundations/model/scene";

/** Inches: the room round one label lies in a few cells. */
const CELL = { w: 48, h: 24 };
/** A wider box would stand in too many cells: it is looked at for every zone. */
const MOST_CELLS = 32;

export interface NearbyBoxes<Placed extends Box = Box> {
  add(box: Placed): void;
  remove(box: Placed): void;
  /** One of the boxes that overlap a zone, and for which the test holds */
  find(zone: Box, test: (box: Placed) => boolean): Placed | undefined;
  /** The same for a line: only the cells that it runs through are looked at. */
  findAlong(line: readonly [UvPoint, UvPoint], test: (box: Placed) => boolean): Placed | undefined;
}

/** Sorts boxes into the cells of a grid, so that not each of them is compared with every zone. */
export function nearbyBoxes<Placed extends Box>(boxes: readonly Placed[]): NearbyBoxes<Placed> {
  const columns = new Map<number, Map<number, Placed[]>>();
  const wide: Placed[] = [];

  function cellAt(column: number, row: number): Placed[] {
    const rows = columns.get(column) ?? new Map<number, Placed[]>();
    if (rows.size === 0) columns.set(column, rows);
    const cell = rows.get(row) ?? [];
    if (cell.length === 0) rows.set(row, cell);
    return cell;
  }

  function cellsOf(box: Placed): readonly Placed[][] {
    const { left, right, low, high } = cellRange(box);
    if (left === right && low === high) return [cellAt(left, low)];
    if ((right - left + 1) * (high - low + 1) > MOST_CELLS) return [wide];
    const cells: Placed[][] = [];
    for (let column = left; column <= right; column++) {
      for (let row = low; row <= high; row++) cells.push(cellAt(column, row));
    }
    return cells;
  }

  function add(box: Placed): void {
    for (const cell of cellsOf(box)) cell.push(box);
  }

  function remove(box: Placed): void {
    for (const cell of cellsOf(box)) {
      const at = cell.indexOf(box);
      if (at >= 0) cell.splice(at, 1);
    }
  }

  function find(zone: Box, test: (box: Placed) => boolean): Placed | undefined {
    const { left, right, low, high } = cellRange(zone);
    if ((right - left + 1) * (high - low + 1) > MOST_CELLS) return findAnywhere(zone, test);
    for (let column = left; column <= right; column++) {
      const rows = columns.get(column);
      if (!rows) continue;
      for (let row = low; row <= high; row++) {
        const cell = rows.get(row);
        const found = cell && findIn(cell, zone, test);
        if (found) return found;
      }
    }
    return findIn(wide, zone, test);
  }

  /** A long zone has more cells than the drawing. */
  function findAnywhere(zone: Box, test: (box: Placed) => boolean): Placed | undefined {
    const { left, right, low, high } = cellRange(zone);
    for (const [column, rows] of columns) {
      if (column < left || column > right) continue;
      for (const [row, cell] of rows) {
        const found = row >= low && row <= high && findIn(cell, zone, test);
        if (found) return found;
      }
    }
    return findIn(wide, zone, test);
  }

  function findAlong(
    [a, b]: readonly [UvPoint, UvPoint],
    test: (box: Placed) => boolean,
  ): Placed | undefined {
    const [from, to] = a.u <= b.u ? [a, b] : [b, a];
    const rise = to.u > from.u ? (to.v - from.v) / (to.u - from.u) : 0;
    const zone = { x: from.u, y: Math.min(a.v, b.v), w: to.u - from.u, h: Math.abs(b.v - a.v) };
    const { left, right } = cellRange(zone);
    for (let column = left; column <= right; column++) {
      const rows = columns.get(column);
      if (!rows) continue;
      const start = rise === 0 ? from.v : from.v + rise * Math.max(0, column * CELL.w - from.u);
      const isLast = rise === 0 || (column + 1) * CELL.w >= to.u;
      const end = isLast ? to.v : from.v + rise * ((column + 1) * CELL.w - from.u);
      const high = Math.floor(Math.max(start, end) / CELL.h);
      for (let row = Math.floor(Math.min(start, end) / CELL.h); row <= high; row++) {
        const cell = rows.get(row);
        const found = cell && findIn(cell, zone, test);
        if (found) return found;
      }
    }
    return findIn(wide, zone, test);
  }

  boxes.forEach(add);
  return { add, remove, find, findAlong };
}

/** Texts look through thousands of boxes: hence the plain loop. */
function findIn<Placed extends Box>(
  boxes: readonly Placed[],
  zone: Box,
  test: (box: Placed) => boolean,
): Placed | undefined {
  for (let i = 0; i < boxes.length; i++) {
    const box = boxes[i];
    if (box && boxesOverlap(box, zone) && test(box)) return box;
  }
  return undefined;
}

function cellRange({ x, y, w, h }: Box) {
  return {
    left: Math.floor(x / CELL.w),
    right: Math.floor((x + w) / CELL.w),
    low: Math.floor(y / CELL.h),
    high: Math.floor((y + h) / CELL.h),
  };
}
