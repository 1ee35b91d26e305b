import { type Area, flipArea, TOLERANCE } from "./areas";

/**
 * The room beside upright runs. Level runs are handled as upright ones of the page turned over its
 * diagonal, where x and y change places.
 */

/**
 * The obstacles of a page, in orders that find the nearest ones without looking at all. Their
 * borders stand in flat lists, x0, y0, x1 and y1 in turn, as every run of every wire asks for them.
 */
export interface ObstacleField {
  count: number;
  byLeft: Float64Array;
  byRight: Float64Array;
  widest: number;
}

function obstacleField(obstacles: readonly Area[]): ObstacleField {
  return {
    count: obstacles.length,
    byLeft: bordersOf(obstacles.toSorted((a, b) => a.x0 - b.x0)),
    byRight: bordersOf(obstacles.toSorted((a, b) => a.x1 - b.x1)),
    widest: obstacles.reduce((widest, { x0, x1 }) => Math.max(widest, x1 - x0), 0),
  };
}

function bordersOf(obstacles: readonly Area[]): Float64Array {
  const borders = new Float64Array(4 * obstacles.length);
  obstacles.forEach(({ x0, y0, x1, y1 }, i) => {
    borders.set([x0, y0, x1, y1], 4 * i);
  });
  return borders;
}

/** Of upright runs, and of level ones with the page turned over. */
export interface PageFields {
  upright: ObstacleField;
  level: ObstacleField;
}

const fieldsOfPage = new WeakMap<readonly Area[], PageFields>();

export function pageFields(obstacles: readonly Area[]): PageFields {
  let fields = fieldsOfPage.get(obstacles);
  if (!fields) {
    fields = { upright: obstacleField(obstacles), level: obstacleField(obstacles.map(flipArea)) };
    fieldsOfPage.set(obstacles, fields);
  }
  return fields;
}

/** How far an upright run could move to both sides before it met an obstacle. */
export interface Channel {
  low: number;
  high: number;
}

export function freeChannel(field: ObstacleField, x: number, y0: number, y1: number): Channel {
  if (entersObstacle(field, { x0: x, y0, x1: x, y1 })) return { low: x, high: x };

  const { count, byLeft, byRight } = field;
  let left = firstAbove(byRight, RIGHT, x + TOLERANCE) - 1;
  while (left >= 0 && !isBeside(byRight, left, y0, y1)) left--;
  let right = firstAbove(byLeft, LEFT, x - 2 * TOLERANCE);
  while (right < count && !isBeside(byLeft, right, y0, y1)) right++;
  return {
    low: byRight[4 * left + RIGHT] ?? Number.NEGATIVE_INFINITY,
    high: byLeft[4 * right + LEFT] ?? Number.POSITIVE_INFINITY,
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

const LEFT = 0;
const TOP = 1;
const RIGHT = 2;
const BOTTOM = 3;

function isBeside(borders: Float64Array, i: number, y0: number, y1: number): boolean {
  const top = borders[4 * i + TOP] as number;
  const bottom = borders[4 * i + BOTTOM] as number;
  return top < y1 - TOLERANCE && bottom > y0 + TOLERANCE;
}

function firstAbove(borders: Float64Array, edge: number, value: number): number {
  let low = 0;
  let high = borders.length / 4;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((borders[4 * middle + edge] as number) > value) high = middle;
    else low = middle + 1;
  }
  return low;
}
