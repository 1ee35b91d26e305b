import { applyMatrix2x3, type Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { Point } from "../../../foundations/model/scene";

/** Where something of a background reaches: quicker to grow and to compare than a `Box`. */
export interface ContentBox {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

/** Holds no point; nothing touches it. */
export const nowhere: ContentBox = {
  minX: Infinity,
  minY: Infinity,
  maxX: -Infinity,
  maxY: -Infinity,
};

/** Counter-clockwise from the lower left. */
export function boxCorners({ minX, minY, maxX, maxY }: ContentBox): [Point, Point, Point, Point] {
  return [
    { x: minX, y: minY },
    { x: maxX, y: minY },
    { x: maxX, y: maxY },
    { x: minX, y: maxY },
  ];
}

/** Boxes that share only an edge touch: a line on that edge is seen. */
export function boxesTouch(a: ContentBox, b: ContentBox): boolean {
  return a.minX <= b.maxX && a.maxX >= b.minX && a.minY <= b.maxY && a.maxY >= b.minY;
}

export function holdsBox(outer: ContentBox, inner: ContentBox): boolean {
  return (
    outer.minX <= inner.minX &&
    outer.minY <= inner.minY &&
    outer.maxX >= inner.maxX &&
    outer.maxY >= inner.maxY
  );
}

export function growBox({ minX, minY, maxX, maxY }: ContentBox, margin: number): ContentBox {
  return { minX: minX - margin, minY: minY - margin, maxX: maxX + margin, maxY: maxY + margin };
}

export function unionOf(a: ContentBox, b: ContentBox): ContentBox {
  return {
    minX: Math.min(a.minX, b.minX),
    minY: Math.min(a.minY, b.minY),
    maxX: Math.max(a.maxX, b.maxX),
    maxY: Math.max(a.maxY, b.maxY),
  };
}

/** What two boxes have in common. A missing second one does not limit the first. */
export function overlapOf(a: ContentBox, b: ContentBox | null): ContentBox {
  if (!b) return a;
  if (!boxesTouch(a, b)) return nowhere;
  return {
    minX: Math.max(a.minX, b.minX),
    minY: Math.max(a.minY, b.minY),
    maxX: Math.min(a.maxX, b.maxX),
    maxY: Math.min(a.maxY, b.maxY),
  };
}

export function boxMiddle({ minX, minY, maxX, maxY }: ContentBox): Point {
  return { x: (minX + maxX) / 2, y: (minY + maxY) / 2 };
}

export function boxArea({ minX, minY, maxX, maxY }: ContentBox): number {
  return maxX > minX && maxY > minY ? (maxX - minX) * (maxY - minY) : 0;
}

export function pointsBox(points: readonly Point[]): ContentBox {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  return {
    minX: Math.min(...xs),
    minY: Math.min(...ys),
    maxX: Math.max(...xs),
    maxY: Math.max(...ys),
  };
}

/** The upright box round a box that was mapped. */
export function mappedBox(matrix: Matrix2x3, box: ContentBox): ContentBox {
  return pointsBox(boxCorners(box).map(({ x, y }) => applyMatrix2x3(matrix, x, y)));
}

/** False for a path without points, and for one that ran out of all bounds. */
export function hasExtent({ minX, minY, maxX, maxY }: ContentBox): boolean {
  return maxX - minX < Infinity && maxY - minY < Infinity && minX <= maxX;
}
