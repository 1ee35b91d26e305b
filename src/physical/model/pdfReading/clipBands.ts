import type { Point } from "../../../foundations/model/scene";

export type Ring = readonly Point[];

/** From each point to the next, and from the last one back to the first */
export function forEachSide(ring: Ring, visit: (from: Point, to: Point) => void): void {
  let from = ring.at(-1);
  for (const to of ring) {
    if (from) visit(from, to);
    from = to;
  }
}

/** Each side is held against all others: more of them would take seconds. */
const MOST_SIDES = 300;
/** Lower or narrower bands are roundings: nothing of them is seen. */
const THINNEST = 0.01;

/**
 * An area as level bands without bays and holes, which a drawing can be cut at one after the other.
 * Null for an area with too many sides.
 *
 *   ┌──┐  ┌──┐      ┌──┐  ┌──┐
 *   │  └──┘  │  →   ├──┴──┴──┤
 *   └────────┘      └────────┘
 */
export function areaBands(rings: readonly Ring[], evenOdd: boolean): Ring[] | null {
  const sides: Side[] = [];
  for (const ring of rings) {
    forEachSide(ring, (a, b) => {
      if (a.y < b.y) sides.push({ low: a, high: b, turn: 1 });
      if (a.y > b.y) sides.push({ low: b, high: a, turn: -1 });
    });
  }
  if (sides.length > MOST_SIDES) return null;
  const bands: Band[] = [];
  let reached: Band[] = [];
  let bottom = -Infinity;
  for (const top of heightsOfChange(sides)) {
    reached = stretchesAt(sides, (bottom + top) / 2, evenOdd).map(([left, right]) => {
      const begun = reached.find((band) => band.left === left && band.right === right);
      const band = begun ?? { left, right, bottom, top };
      if (!begun) bands.push(band);
      band.top = top;
      return band;
    });
    bottom = top;
  }
  return bands.map(cornersOf);
}

interface Side {
  low: Point;
  high: Point;
  /** 1 for a side that is drawn upwards, else -1 */
  turn: number;
}

interface Band {
  left: Side;
  right: Side;
  bottom: number;
  top: number;
}

/** Between two of them, all sides keep their order. */
function heightsOfChange(sides: readonly Side[]): number[] {
  const heights = new Set(sides.flatMap(({ low, high }) => [low.y, high.y]));
  for (const [i, a] of sides.entries()) {
    for (const b of sides.slice(i + 1)) {
      const [bottom, top] = [Math.max(a.low.y, b.low.y), Math.min(a.high.y, b.high.y)];
      const [before, after] = [xAt(a, bottom) - xAt(b, bottom), xAt(a, top) - xAt(b, top)];
      if (bottom < top && before * after < 0) {
        heights.add(bottom + (before / (before - after)) * (top - bottom));
      }
    }
  }
  let last = -Infinity;
  return [...heights]
    .sort((a, b) => a - b)
    .filter((height) => {
      const isNext = height - last > THINNEST;
      if (isNext) last = height;
      return isNext;
    });
}

function stretchesAt(sides: readonly Side[], y: number, evenOdd: boolean): [Side, Side][] {
  const here = sides.filter(({ low, high }) => low.y < y && high.y > y);
  here.sort((a, b) => xAt(a, y) - xAt(b, y));
  const stretches: [Side, Side][] = [];
  let windings = 0;
  let left: Side | null = null;
  for (const side of here) {
    windings += side.turn;
    const isInside = evenOdd ? windings % 2 !== 0 : windings !== 0;
    if (isInside) left ??= side;
    else if (left) {
      if (xAt(side, y) - xAt(left, y) > THINNEST) stretches.push([left, side]);
      left = null;
    }
  }
  return stretches;
}

function cornersOf({ left, right, bottom, top }: Band): Ring {
  return [
    { x: xAt(left, bottom), y: bottom },
    { x: xAt(right, bottom), y: bottom },
    { x: xAt(right, top), y: top },
    { x: xAt(left, top), y: top },
  ];
}

function xAt({ low, high }: Side, y: number): number {
  return low.x + ((y - low.y) / (high.y - low.y)) * (high.x - low.x);
}
