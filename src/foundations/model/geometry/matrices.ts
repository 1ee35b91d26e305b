import type { Point } from "../scene";

/** An affine map: (x, y) becomes (a x + c y + e, b x + d y + f), as in a canvas or an svg. */
export type Matrix2x3 = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

export const identityMatrix: Matrix2x3 = [1, 0, 0, 1, 0, 0];

/** Applies `first`, then `second`. */
export function multiplyMatrix2x3(second: Matrix2x3, first: Matrix2x3): Matrix2x3 {
  const [a, b, c, d, e, f] = second;
  return [
    a * first[0] + c * first[1],
    b * first[0] + d * first[1],
    a * first[2] + c * first[3],
    b * first[2] + d * first[3],
    a * first[4] + c * first[5] + e,
    b * first[4] + d * first[5] + f,
  ];
}

export function applyMatrix2x3([a, b, c, d, e, f]: Matrix2x3, x: number, y: number): Point {
  return { x: a * x + c * y + e, y: b * x + d * y + f };
}

/** Null when the matrix flattens the plane. */
export function invertMatrix2x3([a, b, c, d, e, f]: Matrix2x3): Matrix2x3 | null {
  const det = a * d - b * c;
  if (!Number.isFinite(det) || det === 0) return null;
  return [d / det, -b / det, -c / det, a / det, (c * f - d * e) / det, (b * e - a * f) / det];
}

/** How much longer lines become; the mean of both directions. */
export function matrixScale([a, b, c, d]: Matrix2x3): number {
  return Math.sqrt(Math.abs(a * d - b * c));
}
