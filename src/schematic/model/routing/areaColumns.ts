import { type Area, overlaps } from "./areas";

/** Areas by upright strips of the page, as no label or flag has to be held against all the others. */
export class AreaColumns {
  private readonly columns = new Map<number, Area[]>();

  constructor(areas: readonly Area[]) {
    this.add(areas);
  }

  add(areas: readonly Area[]): void {
    for (const area of areas) {
      const last = columnOf(area.x1);
      for (let column = columnOf(area.x0); column <= last; column++) {
        const inColumn = this.columns.get(column);
        if (inColumn) inColumn.push(area);
        else this.columns.set(column, [area]);
      }
    }
  }

  /** `except` are some of the areas themselves. */
  overlap(area: Area, except: readonly Area[] = nothing): boolean {
    const last = columnOf(area.x1);
    for (let column = columnOf(area.x0); column <= last; column++) {
      for (const each of this.columns.get(column) ?? nothing) {
        if (overlaps(each, area) && !except.includes(each)) return true;
      }
    }
    return false;
  }
}

const nothing: readonly Area[] = [];
const COLUMN_WIDTH = 256;

function columnOf(x: number): number {
  return Math.floor(x / COLUMN_WIDTH);
}
