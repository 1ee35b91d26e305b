import type { Box } from "../../../../foundations/model/geometry/boxes";
import type { UvPoint } from "../../../../foundations/model/scene";

/** Inches: the room round one label lies in a few cells. */
const CELL = { w: 96, h: 48 };
/** Cells of a row and of a column. Beyond the last one comes the first again. */
const SIDE = 64;
/** A wider box would stand in too many cells: it is looked at for every zone. */
const MOST_CELLS = 32;

export interface NearbyBoxes<Placed extends Box = Box> {
  add(box: Placed): void;
  remove(box: Placed): void;
  /** One of the boxes that overlap a zone, or the margin round it, and for which the test holds */
  find<Zone extends Box>(
    zone: Zone,
    test: (box: Placed, zone: Zone) => boolean,
    margin?: UvPoint,
  ): Placed | undefined;
  /** The same for a line: only the cells that it runs through are looked at. */
  findAlong(line: readonly [UvPoint, UvPoint], test: (box: Placed) => boolean): Placed | undefined;
}

interface Edges {
  left: number;
  right: number;
  low: number;
  high: number;
}

/** Texts are compared with thousands of boxes: so their edges stand in one list of plain numbers. */
interface Cell<Placed> {
  boxes: Placed[];
  /** Four for each box */
  edges: number[];
}

/** Between two columns a line may cross another line: so its parts overlap. */
const HAIR = 1e-6;
const NO_MARGIN: UvPoint = { u: 0, v: 0 };

/** Sorts boxes into the cells of a grid, so that not each of them is compared with every zone. */
export function nearbyBoxes<Placed extends Box>(boxes: readonly Placed[]): NearbyBoxes<Placed> {
  const cells = new Array<Cell<Placed> | undefined>(SIDE * SIDE).fill(undefined);
  const wide: Cell<Placed> = { boxes: [], edges: [] };

  function cellsOf({ x, y, w, h }: Box): Cell<Placed>[] {
    const { first, last, foot, top } = cellRange({ left: x, right: x + w, low: y, high: y + h });
    if ((last - first + 1) * (top - foot + 1) > MOST_CELLS) return [wide];
    const found: Cell<Placed>[] = [];
    for (let column = first; column <= last; column++) {
      for (let row = foot; row <= top; row++) {
        const at = cellIndex(column, row);
        const cell = cells[at] ?? { boxes: [], edges: [] };
        cells[at] = cell;
        found.push(cell);
      }
    }
    return found;
  }

  function add(box: Placed): void {
    for (const { boxes, edges } of cellsOf(box)) {
      boxes.push(box);
      edges.push(box.x, box.x + box.w, box.y, box.y + box.h);
    }
  }

  function remove(box: Placed): void {
    for (const { boxes, edges } of cellsOf(box)) {
      const at = boxes.indexOf(box);
      if (at < 0) continue;
      boxes.splice(at, 1);
      edges.splice(4 * at, 4);
    }
  }

  function find<Zone extends Box>(
    zone: Zone,
    test: (box: Placed, zone: Zone) => boolean,
    { u, v }: UvPoint = NO_MARGIN,
  ): Placed | undefined {
    const { x, y, w, h } = zone;
    const edges = { left: x - u, right: x + w + u, low: y - v, high: y + h + v };
    const found = findIn(wide, edges, test, zone);
    if (found) return found;
    const { first, last, foot, top } = cellRange(edges);
    // A longer zone would come round to the same cells again.
    const [columns, rows] = [Math.min(last - first, SIDE - 1), Math.min(top - foot, SIDE - 1)];
    for (let column = first; column <= first + columns; column++) {
      for (let row = foot; row <= foot + rows; row++) {
        const cell = cells[cellIndex(column, row)];
        const found = cell && findIn(cell, edges, test, zone);
        if (found) return found;
      }
    }
    return undefined;
  }

  function findAlong(
    line: readonly [UvPoint, UvPoint],
    test: (box: Placed) => boolean,
  ): Placed | undefined {
    const [from, to] = line[0].u <= line[1].u ? line : [line[1], line[0]];
    const [low, high] = from.v <= to.v ? [from.v, to.v] : [to.v, from.v];
    const found = findIn(wide, { left: from.u, right: to.u, low, high }, test, line);
    if (found) return found;
    const rise = to.u > from.u ? (to.v - from.v) / (to.u - from.u) : 0;
    const last = Math.floor(to.u / CELL.w);
    for (let column = Math.floor(from.u / CELL.w); column <= last; column++) {
      const left = Math.max(from.u, column * CELL.w);
      const right = Math.min(to.u, (column + 1) * CELL.w);
      const start = from.v + rise * (left - from.u);
      const end = column === last ? to.v : from.v + rise * (right - from.u);
      const part = {
        left: left - HAIR,
        right: right + HAIR,
        low: Math.min(start, end) - HAIR,
        high: Math.max(start, end) + HAIR,
      };
      const top = Math.floor(part.high / CELL.h);
      for (let row = Math.floor(part.low / CELL.h); row <= top; row++) {
        const cell = cells[cellIndex(column, row)];
        const found = cell && findIn(cell, part, test, line);
        if (found) return found;
      }
    }
    return undefined;
  }

  boxes.forEach(add);
  return { add, remove, find, findAlong };
}

function findIn<Placed, Zone>(
  { boxes, edges }: Cell<Placed>,
  { left, right, low, high }: Edges,
  test: (box: Placed, zone: Zone) => boolean,
  zone: Zone,
): Placed | undefined {
  for (let i = 0; i < boxes.length; i++) {
    // Texts are wide: most boxes near one lie above or below it.
    const isBeside =
      (edges[4 * i + 2] as number) >= high ||
      (edges[4 * i + 3] as number) <= low ||
      (edges[4 * i] as number) >= right ||
      (edges[4 * i + 1] as number) <= left;
    if (isBeside) continue;
    const box = boxes[i] as Placed;
    if (test(box, zone)) return box;
  }
  return undefined;
}

function cellIndex(column: number, row: number): number {
  return (column & (SIDE - 1)) * SIDE + (row & (SIDE - 1));
}

function cellRange({ left, right, low, high }: Edges) {
  return {
    first: Math.floor(left / CELL.w),
    last: Math.floor(right / CELL.w),
    foot: Math.floor(low / CELL.h),
    top: Math.floor(high / CELL.h),
  };
}
