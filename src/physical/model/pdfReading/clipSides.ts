import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Point } from "../../../foundations/model/scene";
import type { ContentBox } from "../pdf/pdfBoxes";

interface Side {
  a: Point;
  b: Point;
  /** The first column in which it stands, in the row of the cell that holds it */
  column: number;
}

/**
 * The sides of a clip, found by their place: all walls of a storey, or the edge of a lawn, can be one
 * clip with thousands of them.
 */
export class ClipSides {
  private readonly rows: Side[][][];
  private readonly cellWidth: number;
  private readonly cellHeight: number;

  /** Places closer to a side than `reach` find it as well. */
  constructor(
    sides: readonly (readonly [Point, Point])[],
    private readonly box: ContentBox,
    private readonly reach: number,
  ) {
    const count = clamp(Math.ceil(Math.sqrt(sides.length / 4)), 1, MOST_CELLS_ACROSS);
    this.cellWidth = Math.max((box.maxX - box.minX) / count, reach);
    this.cellHeight = Math.max((box.maxY - box.minY) / count, reach);
    this.rows = Array.from({ length: count }, () => Array.from({ length: count }, () => []));
    for (const [a, b] of sides) {
      this.walk(a, b, (row, column, last) => {
        const side = { a, b, column };
        for (let at = column; at <= last; at++) this.rows[row]?.[at]?.push(side);
      });
    }
  }

  /** Those that a line may cross; some come more than once. */
  forEachAlong(start: Point, end: Point, visit: (a: Point, b: Point) => void): void {
    this.walk(start, end, (row, first, last) => {
      for (let column = first; column <= last; column++) {
        for (const { a, b } of this.rows[row]?.[column] ?? []) visit(a, b);
      }
    });
  }

  /** Those that a ray from a point to the right may cross, each once */
  forEachToTheRight({ x, y }: Point, visit: (a: Point, b: Point) => void): void {
    const cells = this.rows[this.rowAt(y)] ?? [];
    const first = this.columnAt(x);
    for (let column = first; column < cells.length; column++) {
      for (const side of cells[column] ?? []) {
        if (column === Math.max(first, side.column)) visit(side.a, side.b);
      }
    }
  }

  /** Whether one of those near a box passes */
  someIn(box: ContentBox, passes: (a: Point, b: Point) => boolean): boolean {
    const [first, last] = [this.columnAt(box.minX), this.columnAt(box.maxX)];
    return this.rows
      .slice(this.rowAt(box.minY), this.rowAt(box.maxY) + 1)
      .some((cells) =>
        cells.slice(first, last + 1).some((sides) => sides.some(({ a, b }) => passes(a, b))),
      );
  }

  /** The cells that a line runs through, row by row. What lies outside counts to those at the edge. */
  private walk(
    a: Point,
    b: Point,
    visit: (row: number, firstColumn: number, lastColumn: number) => void,
  ): void {
    const [low, high] = a.y <= b.y ? [a, b] : [b, a];
    const [first, last] = [this.rowAt(low.y - this.reach), this.rowAt(high.y + this.reach)];
    const isLevel = low.y === high.y;
    const [left, right] = [Math.min(a.x, b.x), Math.max(a.x, b.x)];
    const xAt = (y: number) => {
      const x = low.x + ((y - low.y) / (high.y - low.y)) * (high.x - low.x);
      return clamp(x, left, right);
    };
    for (let row = first; row <= last; row++) {
      const bottom = this.box.minY + row * this.cellHeight - this.reach;
      const top = bottom + this.cellHeight + 2 * this.reach;
      const from = isLevel || row === first ? low.x : xAt(bottom);
      const to = isLevel || row === last ? high.x : xAt(top);
      visit(
        row,
        this.columnAt(Math.min(from, to) - this.reach),
        this.columnAt(Math.max(from, to) + this.reach),
      );
    }
  }

  private rowAt(y: number): number {
    return clamp(Math.floor((y - this.box.minY) / this.cellHeight), 0, this.rows.length - 1);
  }

  private columnAt(x: number): number {
    return clamp(Math.floor((x - this.box.minX) / this.cellWidth), 0, this.rows.length - 1);
  }
}

const MOST_CELLS_ACROSS = 100;
