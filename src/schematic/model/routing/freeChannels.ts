import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { type Area, flipArea, TOLERANCE } from "./areas";
import { type Borders, bordersOf, movedSince } from "./routeObstacles";

/**
 * The room beside upright runs. Level runs are handled as upright ones of the page turned over its
 * diagonal, where x and y change places.
 */

/** The obstacles of a page, in orders that find the nearest ones without looking at all. */
export interface ObstacleField {
  /** In the order of the page. */
  borders: Borders;
  count: number;
  byLeft: Borders;
  byRight: Borders;
  widest: number;
}

/** The places of a box's edges in `Borders`. */
const LEFT = 0;
const TOP = 1;
const RIGHT = 2;
const BOTTOM = 3;

/** For upright runs, and for level ones with the page turned over. */
export interface PageFields {
  upright: ObstacleField;
  level: ObstacleField;
}

/** The list of obstacles is the same until one of them moves. */
export const pageFields = oncePerRecord(
  (obstacles: readonly Area[]): PageFields => ({
    upright: obstacleField(bordersOf(obstacles), latestOrders.upright),
    level: obstacleField(bordersOf(obstacles.map(flipArea)), latestOrders.level),
  }),
);

/** The places of the obstacles in the order of an edge. */
interface EdgeOrders {
  left: number[];
  right: number[];
}

/** Of the latest page: the next one looks much the same, and what is nearly in order sorts fast. */
const latestOrders: { upright: EdgeOrders; level: EdgeOrders } = {
  upright: { left: [], right: [] },
  level: { left: [], right: [] },
};

function obstacleField(borders: Borders, orders: EdgeOrders): ObstacleField {
  let widest = 0;
  for (let i = 0; i < borders.length; i += 4) {
    widest = Math.max(widest, (borders[i + RIGHT] as number) - (borders[i + LEFT] as number));
  }
  return {
    borders,
    count: borders.length / 4,
    byLeft: sortedBorders(borders, orders.left, LEFT),
    byRight: sortedBorders(borders, orders.right, RIGHT),
    widest,
  };
}

/** Leaves the order that it finds in `order`. */
function sortedBorders(borders: Borders, order: number[], edge: number): Borders {
  const count = borders.length / 4;
  if (order.length !== count) order.splice(0, order.length, ...Array(count).keys());
  order.sort((i, j) => (borders[4 * i + edge] as number) - (borders[4 * j + edge] as number));
  const sorted = new Float64Array(borders.length);
  order.forEach((from, to) => {
    for (let i = 0; i < 4; i++) sorted[4 * to + i] = borders[4 * from + i] as number;
  });
  return sorted;
}

/** Obstacles, and where some have moved since they were last looked at. */
export interface ChangedField {
  field: ObstacleField;
  moves: readonly Area[];
}

export function changesIn(field: ObstacleField, latest: ObstacleField): ChangedField {
  return { field, moves: movedSince(latest.borders, field.borders) };
}

/** How far an upright run could move to both sides. */
export interface Room {
  readonly low: number;
  readonly high: number;
}

export interface UprightLine {
  readonly x: number;
  readonly y0: number;
  readonly y1: number;
}

/**
 * The free page beside an upright run, as high as the run and up to the obstacles at both sides.
 * It stays the same until something moves there or at its border.
 */
export function freeChannel(field: ObstacleField, { x, y0, y1 }: UprightLine): Area {
  if (entersObstacle(field, { x0: x, y0, x1: x, y1 })) return { x0: x, y0, x1: x, y1 };

  const { count, byLeft, byRight } = field;
  let left = firstAbove(byRight, RIGHT, x + TOLERANCE) - 1;
  while (left >= 0 && !isBeside(byRight, left, y0, y1)) left--;
  let right = firstAbove(byLeft, LEFT, x - 2 * TOLERANCE);
  while (right < count && !isBeside(byLeft, right, y0, y1)) right++;
  return {
    x0: byRight[4 * left + RIGHT] ?? Number.NEGATIVE_INFINITY,
    y0,
    x1: byLeft[4 * right + LEFT] ?? Number.POSITIVE_INFINITY,
    y1,
  };
}

/** Whether a box, or a line, enters an obstacle; those that `except` accepts don't count. */
export function entersObstacle(
  { count, byLeft, widest }: ObstacleField,
  box: Area,
  except?: (obstacle: Area) => boolean,
): boolean {
  for (let i = firstAbove(byLeft, LEFT, box.x0 - widest); i < count; i++) {
    const x0 = byLeft[4 * i + LEFT] as number;
    if (x0 >= box.x1 - TOLERANCE) return false;
    const x1 = byLeft[4 * i + RIGHT] as number;
    if (x1 <= box.x0 + TOLERANCE || !isBeside(byLeft, i, box.y0, box.y1)) continue;
    const y0 = byLeft[4 * i + TOP] as number;
    const y1 = byLeft[4 * i + BOTTOM] as number;
    if (!except?.({ x0, y0, x1, y1 })) return true;
  }
  return false;
}

function isBeside(borders: Borders, i: number, y0: number, y1: number): boolean {
  const top = borders[4 * i + TOP] as number;
  const bottom = borders[4 * i + BOTTOM] as number;
  return top < y1 - TOLERANCE && bottom > y0 + TOLERANCE;
}

function firstAbove(borders: Borders, edge: number, value: number): number {
  let low = 0;
  let high = borders.length / 4;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((borders[4 * middle + edge] as number) > value) high = middle;
    else low = middle + 1;
  }
  return low;
}
