/*
 * Compares and measures upright rectangles and points. Its comparisons share one tolerance, so
 * edges drawn slightly apart still count as meeting. Bounds are built from points, and a
 * rectangle's corners can be fed back in to merge several rectangles into one.
 */
import type { Band, Rect4 } from "../../../foundations/model/scene";

/** Rectangles of a title block: [left, bottom, right, top] in inches, y up. */

/** Drawn points that lie closer together, in inches, are the same. */
export const drawnTolerance = 0.004;

export type PlanePoint = [x: number, y: number];

export function isSameLength(a: number, b: number): boolean {
  return Math.abs(a - b) <= drawnTolerance;
}

export function isSameRect(a: Rect4, b: Rect4): boolean {
  return a.every((edge, i) => isSameLength(edge, b[i] ?? Number.NaN));
}

export function rectCentre([left, bottom, right, top]: Rect4): PlanePoint {
  return [(left + right) / 2, (bottom + top) / 2];
}

export function rectHolds([left, bottom, right, top]: Rect4, [x, y]: PlanePoint): boolean {
  return bandHolds([left, right], x) && bandHolds([bottom, top], y);
}

export function bandHolds([from, to]: Band, value: number): boolean {
  return value >= from - drawnTolerance && value <= to + drawnTolerance;
}

export function rectsTouch(a: Rect4, b: Rect4): boolean {
  return (
    a[0] <= b[2] + drawnTolerance &&
    b[0] <= a[2] + drawnTolerance &&
    a[1] <= b[3] + drawnTolerance &&
    b[1] <= a[3] + drawnTolerance
  );
}

/** By more than their sides */
export function rectsOverlap(a: Rect4, b: Rect4): boolean {
  // Sharing an edge is not enough: a rectangle starting at 1.998 doesn't overlap one ending at 2,
  // since 1.998 isn't below 1.996.
  return (
    a[0] < b[2] - drawnTolerance &&
    b[0] < a[2] - drawnTolerance &&
    a[1] < b[3] - drawnTolerance &&
    b[1] < a[3] - drawnTolerance
  );
}

/** Inside out when there are no points. */
export function boundsOfPoints(points: Iterable<Readonly<PlanePoint>>): Rect4 {
  // The first point replaces all four infinities; without points left stays greater than right,
  // which callers have to expect.
  const bounds: Rect4 = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    bounds[0] = Math.min(bounds[0], x);
    bounds[1] = Math.min(bounds[1], y);
    bounds[2] = Math.max(bounds[2], x);
    bounds[3] = Math.max(bounds[3], y);
  }
  return bounds;
}

export function rectCorners([left, bottom, right, top]: Rect4): PlanePoint[] {
  // Two opposite corners are enough for boundsOfPoints to restore the rectangle.
  return [
    [left, bottom],
    [right, top],
  ];
}
