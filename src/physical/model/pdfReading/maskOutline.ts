import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { PathSegment, Subpath } from "../pdf/pdfVector";
import type { PdfImageObject } from "./pdfPageSource";
import { mapSubpaths } from "./pdfPaths";

/** Finer masks, and those with more edges, are pictures, not letters. */
const MOST_PIXELS = 1_000_000;
const MOST_EDGES = 50_000;

/**
 * The outline of what a mask paints, along the edges of its pixels: older writers store letters as
 * masks. The matrix maps the unit square, the first row of pixels at its top. Null when there are
 * no pixels to follow.
 */
export function maskOutline(
  { data, width, height }: PdfImageObject,
  matrix: Matrix2x3,
): Subpath[] | null {
  if (!data || width * height > MOST_PIXELS) return null;
  const rowBytes = Math.ceil(width / 8);
  // The clear bits paint.
  const paints = (x: number, y: number) =>
    x >= 0 &&
    y >= 0 &&
    x < width &&
    y < height &&
    (((data[y * rowBytes + (x >> 3)] ?? 255) >> (7 - (x & 7))) & 1) === 0;

  /** Ways along the edges, from corner to corner: what paints lies on their right. */
  const ways = new Map<number, number[]>();
  const corner = (x: number, y: number) => y * (width + 1) + x;
  const add = (from: number, to: number) => ways.set(from, [...(ways.get(from) ?? []), to]);
  for (let y = 0; y < height; y++) {
    if (ways.size > MOST_EDGES) return null;
    for (let x = 0; x < width; x++) {
      if (!paints(x, y)) continue;
      const [a, b] = [corner(x, y), corner(x + 1, y)];
      const [c, d] = [corner(x + 1, y + 1), corner(x, y + 1)];
      if (!paints(x, y - 1)) add(a, b);
      if (!paints(x + 1, y)) add(b, c);
      if (!paints(x, y + 1)) add(c, d);
      if (!paints(x - 1, y)) add(d, a);
    }
  }
  const subpaths: Subpath[] = [];
  for (const start of ways.keys()) {
    while (ways.get(start)?.length) subpaths.push(ringFrom(start, ways, width + 1));
  }
  return mapSubpaths(subpaths, multiplied(matrix, width, height));
}

function ringFrom(start: number, ways: Map<number, number[]>, columns: number): Subpath {
  const corners = [start];
  let [at, step] = [start, 0];
  do {
    const next = ways.get(at)?.pop() ?? start;
    // Straight on, the corner between is needless.
    if (next - at === step) corners.pop();
    corners.push(next);
    [step, at] = [next - at, next];
  } while (at !== start);
  const [first = start, ...others] = corners;
  const place = (n: number): PathSegment => [n % columns, Math.floor(n / columns)];
  const [x, y] = place(first) as [number, number];
  return { x, y, segments: others.map(place), closed: true };
}

/** From pixels, whose rows run down, to the space of the matrix */
function multiplied([a, b, c, d, e, f]: Matrix2x3, width: number, height: number): Matrix2x3 {
  return [a / width, b / width, -c / height, -d / height, e + c, f + d];
}
