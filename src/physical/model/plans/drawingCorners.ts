import { millimetresPerDxfUnit } from "../../../foundations/model/dxf/dxfPairs";
import type { PdfVector, Point } from "../../../foundations/model/scene";
import { pointsPerInch } from "../../../foundations/model/text/textSizes";
import { pointsBox } from "../pdf/pdfBoxes";
import { pieceKind, vectorIndex } from "../pdf/pdfVectorIndex";

/**
 * The next revision of a drawing is known by the corners of the former one, whatever was added round
 * them and in whichever unit it was saved.
 */

type Lines = readonly { points: readonly Point[] }[];

/** What a page shows besides texts and pictures, in inches of its paper */
export function linesOnPaper(vector: PdfVector): Lines {
  const unitsPerInch = vector.unitsPerPt * pointsPerInch;
  const pointsOf = (line: readonly number[]) =>
    Array.from({ length: line.length / 2 }, (_, i) => ({
      x: (line[2 * i] ?? 0) / unitsPerInch,
      y: (line[2 * i + 1] ?? 0) / unitsPerInch,
    }));
  const paths = vectorIndex(vector).pieces.filter((piece) => pieceKind(piece) === "path");
  return paths.flatMap(({ lines }) => lines.map((line) => ({ points: pointsOf(line) })));
}

const REMEMBERED = 200;
/** Enough to choose from, also when most points of a drawing lie in one hatch. */
const LOOKED_AT = 5000;
/** Down to a millimetre on a drawing with strays thousands of kilometres away */
const MOST_HALVINGS = 40;

/**
 * Some corners of a drawing, spread over all of it: a single room full of chairs doesn't speak for
 * the building.
 */
export function spreadCorners(lines: Lines): Point[] {
  const points = evenly(
    lines.flatMap((line) => line.points),
    LOOKED_AT,
  );
  const { minX, minY, maxX, maxY } = pointsBox(points);
  let cell = Math.max(maxX - minX, maxY - minY);
  let corners: Point[] = [];
  for (let i = 0; i < MOST_HALVINGS && corners.length < REMEMBERED; i++) {
    cell /= 2;
    const cellOf = ({ x, y }: Point) => `${Math.floor(x / cell)} ${Math.floor(y / cell)}`;
    corners = [...new Map(points.map((point) => [cellOf(point), point])).values()];
  }
  return evenly(corners, REMEMBERED);
}

function evenly(points: readonly Point[], most: number): Point[] {
  const step = Math.max(1, points.length / most);
  return Array.from(
    { length: Math.min(points.length, most) },
    (_, i) => points[Math.floor(i * step)] as Point,
  );
}

/** In inches: drawings in metres are often rounded to centimetres. */
const ROUNDING = 0.2;

/**
 * How many units of a new drawing make one of the former, which had `inchesPerUnit`. Undefined when
 * it lacks most of the former's corners.
 */
export function findRevisionUnit(
  corners: readonly Point[],
  inchesPerUnit: number,
  lines: Lines,
): number | undefined {
  const tolerance = ROUNDING / inchesPerUnit;
  return unitRatios.find((ratio) => {
    const sought = corners.map(({ x, y }) => ({ x: x * ratio, y: y * ratio }));
    return hasMost(lines, sought, tolerance * ratio);
  });
}

/** The same unit first */
const unitRatios: readonly number[] = [
  ...new Set([
    1,
    ...Object.values(millimetresPerDxfUnit).flatMap((unit) =>
      Object.values(millimetresPerDxfUnit).map((other) => unit / other),
    ),
  ]),
];

/** In inches of paper: as wide as a fine line */
const DRIFT_ON_PAPER = 0.01;

/** Whether a page still shows the former one's corners: architects also move the building on its sheet. */
export function isInPlaceOnPaper(corners: readonly Point[], vector: PdfVector): boolean {
  return corners.length === 0 || hasMost(linesOnPaper(vector), corners, DRIFT_ON_PAPER);
}

/** Drawings have a million points: each is looked up among the few that are sought. */
function hasMost(lines: Lines, points: readonly Point[], tolerance: number): boolean {
  const sought = points.toSorted((a, b) => a.x - b.x);
  const found = new Set<Point>();
  for (const line of lines) {
    for (const { x, y } of line.points) {
      for (let i = firstFrom(sought, x - tolerance); i < sought.length; i++) {
        const point = sought[i] as Point;
        if (point.x > x + tolerance) break;
        if (Math.abs(point.y - y) <= tolerance) found.add(point);
      }
    }
    if (2 * found.size > sought.length) return true;
  }
  return false;
}

/** The index of the first point at this x or to its right */
function firstFrom(sorted: readonly Point[], x: number): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((sorted[middle] as Point).x < x) low = middle + 1;
    else high = middle;
  }
  return low;
}
