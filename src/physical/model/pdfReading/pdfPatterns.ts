import type { ContentBox } from "../../../foundations/model/canvas/navigation";
import {
  invertMatrix2x3,
  type Matrix2x3,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import { mappedBox } from "../pdf/pdfBoxes";
import { rgbColor } from "./pdfGraphicsState";
import { numberOr, type PdfOperations, readMatrix, readNumbers } from "./pdfPageSource";

/** A small drawing that is repeated over an area: architects hatch with them. */
interface TilingPattern {
  /** From pattern space to the space of the form or page that uses it */
  matrix: Matrix2x3;
  box: readonly number[];
  stepX: number;
  stepY: number;
  operations: PdfOperations;
  /** The colour of patterns that have none of their own */
  ink: { stroke: string; fill: string } | null;
}

const WITHOUT_COLOURS = 2;

/** Null for gradients, and for what cannot be read. */
export function tilingPatternOf(description: readonly unknown[]): TilingPattern | null {
  const [kind, color, list, matrix, box, stepX, stepY, paintType] = description;
  const { fnArray, argsArray } = (list ?? {}) as { fnArray?: unknown; argsArray?: unknown };
  const own = readMatrix(matrix);
  const corners = readNumbers(box, 4);
  if (kind !== "TilingPattern" || !own || !corners || !fnArray || !argsArray) return null;
  const ink = paintType === WITHOUT_COLOURS ? rgbColor(colorArguments(color)) : null;
  return {
    matrix: own,
    box: corners,
    stepX: Math.abs(numberOr(stepX, 0)),
    stepY: Math.abs(numberOr(stepY, 0)),
    operations: { codes: fnArray as ArrayLike<number>, args: argsArray as ArrayLike<unknown> },
    ink: ink ? { stroke: ink, fill: ink } : null,
  };
}

function colorArguments(color: unknown): readonly unknown[] {
  return typeof color === "string" ? [color] : Array.from((color ?? []) as ArrayLike<unknown>);
}

/** Where the tiles lie that touch an area; null when there are more than `most`. */
export function patternTiles(
  { matrix, box, stepX, stepY }: TilingPattern,
  formMatrix: Matrix2x3,
  area: ContentBox,
  most: number,
): Matrix2x3[] | null {
  const toUnits = multiplyMatrix2x3(formMatrix, matrix);
  const inverse = invertMatrix2x3(toUnits);
  if (!inverse || stepX === 0 || stepY === 0 || !(area.minX <= area.maxX)) return [];
  const covered = mappedBox(inverse, area);
  const [minX = 0, minY = 0, maxX = 0, maxY = 0] = box;
  const columns = stepsTouching(covered.minX - maxX, covered.maxX - minX, stepX);
  const rows = stepsTouching(covered.minY - maxY, covered.maxY - minY, stepY);
  if (columns.count * rows.count > most) return null;
  const tiles: Matrix2x3[] = [];
  for (let row = 0; row < rows.count; row++) {
    for (let column = 0; column < columns.count; column++) {
      const [x, y] = [(columns.first + column) * stepX, (rows.first + row) * stepY];
      tiles.push(multiplyMatrix2x3(toUnits, [1, 0, 0, 1, x, y]));
    }
  }
  return tiles;
}

function stepsTouching(from: number, to: number, step: number): { first: number; count: number } {
  const first = Math.ceil(from / step);
  return { first, count: Math.max(0, Math.floor(to / step) - first + 1) };
}
