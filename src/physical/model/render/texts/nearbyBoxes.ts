import { type Box, boxesOverlap } from "../../../../foundations/model/geometry/boxes";

/** Inches: the room round one label lies in a few cells. */
const CELL = 64;
/** A wider box would stand in too many cells: it is looked at for every zone. */
const WIDEST = 32 * CELL;

/** Sorts boxes into the cells of a grid, so that not each of them is compared with every zone. */
export class NearbyBoxes<Placed extends Box> {
  private readonly cells = new Map<number, Placed[]>();
  private readonly wide: Placed[] = [];

  add(box: Placed): void {
    if (box.w > WIDEST || box.h > WIDEST) {
      this.wide.push(box);
      return;
    }
    someCell(box, (cell) => {
      const boxes = this.cells.get(cell);
      if (boxes) boxes.push(box);
      else this.cells.set(cell, [box]);
      return false;
    });
  }

  /** Whether one that overlaps the zone passes the test */
  some(zone: Box, test: (box: Placed) => boolean): boolean {
    const isMet = (box: Placed) => boxesOverlap(box, zone) && test(box);
    return this.wide.some(isMet) || someCell(zone, (cell) => this.cells.get(cell)?.some(isMet));
  }
}

/** Cells that lie miles apart may share their number. */
function someCell({ x, y, w, h }: Box, test: (cell: number) => boolean | undefined): boolean {
  const [last, top] = [Math.floor((x + w) / CELL), Math.floor((y + h) / CELL)];
  for (let column = Math.floor(x / CELL); column <= last; column++) {
    for (let row = Math.floor(y / CELL); row <= top; row++) {
      if (test(4096 * column + row)) return true;
    }
  }
  return false;
}
