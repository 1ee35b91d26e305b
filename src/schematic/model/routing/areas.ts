import type { Point } from "../../../foundations/model/scene";

/**
 * A rectangle by its borders: a device that is in the way, the part of a page that a search looks
 * at, or, where two borders meet, a run of a wire.
 */
export interface Area {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** Coordinates that differ by less are the same: positions off the grid bring rounding errors. */
export const TOLERANCE = 1e-6;

export function areaBetween(a: Point, b: Point): Area {
  return {
    x0: Math.min(a.x, b.x),
    y0: Math.min(a.y, b.y),
    x1: Math.max(a.x, b.x),
    y1: Math.max(a.y, b.y),
  };
}

/** To the last digit */
export function isSameRoute(a: readonly Point[], b: readonly Point[]): boolean {
  return a.length === b.length && a.every(({ x, y }, i) => x === b[i]?.x && y === b[i]?.y);
}

/** Nothing where there are no areas. */
export function extentOf(areas: readonly Area[]): Area {
  const extent = {
    x0: Number.POSITIVE_INFINITY,
    y0: Number.POSITIVE_INFINITY,
    x1: Number.NEGATIVE_INFINITY,
    y1: Number.NEGATIVE_INFINITY,
  };
  for (const { x0, y0, x1, y1 } of areas) {
    extent.x0 = Math.min(extent.x0, x0);
    extent.y0 = Math.min(extent.y0, y0);
    extent.x1 = Math.max(extent.x1, x1);
    extent.y1 = Math.max(extent.y1, y1);
  }
  return extent;
}

export function grownBy(margin: number, { x0, y0, x1, y1 }: Area): Area {
  return { x0: x0 - margin, y0: y0 - margin, x1: x1 + margin, y1: y1 + margin };
}

/** A point on the border is outside: wires may run there. */
export function holds({ x0, y0, x1, y1 }: Area, { x, y }: Point): boolean {
  return x > x0 + TOLERANCE && x < x1 - TOLERANCE && y > y0 + TOLERANCE && y < y1 - TOLERANCE;
}

/** Areas that only touch do not overlap. */
export function overlaps(a: Area, b: Area): boolean {
  return a.x0 < b.x1 && a.x1 > b.x0 && a.y0 < b.y1 && a.y1 > b.y0;
}

/** Areas that only touch meet as well. */
function meets(a: Area, b: Area): boolean {
  return a.x0 <= b.x1 && a.x1 >= b.x0 && a.y0 <= b.y1 && a.y1 >= b.y0;
}

/** Whether any of the areas meets the other one: what was found there may no longer hold. */
export function meetsAny(areas: readonly Area[], area: Area): boolean {
  for (const each of areas) if (meets(each, area)) return true;
  return false;
}

/** Turned over the diagonal of the page, where x and y change places: level runs become upright. */
export function flipArea({ x0, y0, x1, y1 }: Area): Area {
  return { x0: y0, y0: x0, x1: y1, y1: x1 };
}
