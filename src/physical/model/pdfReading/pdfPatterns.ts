import {
  invertMatrix2x3,
  type Matrix2x3,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import { mappedBox } from "../pdf/pdfBoxes";
import { type ClipArea, isPartShown } from "./pdfClips";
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

/** Where the tiles lie of which an area shows something; null when there are more than `most`. */
export function patternTiles(
  { matrix, box, stepX, stepY }: TilingPattern,
  formMatrix: Matrix2x3,
  area: ClipArea,
  most: number,
): Matrix2x3[] | null {
  const toUnits = multiplyMatrix2x3(formMatrix, matrix);
  const inverse = invertMatrix2x3(toUnits);
  if (!inverse || stepX === 0 || stepY === 0 || !(area.box.minX <= area.box.maxX)) return [];
  const covered = mappedBox(inverse, area.box);
  const [minX = 0, minY = 0, maxX = 0, maxY = 0] = box;
  const tiles: [row: number, column: number][] = [];
  /** The walls of a storey are one area, and most tiles between them show nothing. */
  const collect = (columns: Steps, rows: Steps): boolean => {
    const tilesBox = {
      minX: minX + columns.first * stepX,
      minY: minY + rows.first * stepY,
      maxX: maxX + columns.last * stepX,
      maxY: maxY + rows.last * stepY,
    };
    if (!isPartShown(area, mappedBox(toUnits, tilesBox))) return true;
    const [width, height] = [columns.last - columns.first, rows.last - rows.first];
    if (width === 0 && height === 0) return tiles.push([rows.first, columns.first]) <= most;
    return width > height
      ? halvesOf(columns).every((half) => collect(half, rows))
      : halvesOf(rows).every((half) => collect(columns, half));
  };
  const columns = stepsTouching(covered.minX - maxX, covered.maxX - minX, stepX);
  const rows = stepsTouching(covered.minY - maxY, covered.maxY - minY, stepY);
  if (columns.first > columns.last || rows.first > rows.last) return [];
  const isCountable = [columns, rows].every(({ first, last }) => last - first < MOST_STEPS);
  if (!isCountable || !collect(columns, rows)) return null;
  return tiles
    .sort(([rowA, columnA], [rowB, columnB]) => rowA - rowB || columnA - columnB)
    .map(([row, column]) => multiplyMatrix2x3(toUnits, [1, 0, 0, 1, column * stepX, row * stepY]));
}

/** Far more than a page has room for, and few enough to be halved until one is left */
const MOST_STEPS = 1_000_000;

interface Steps {
  first: number;
  last: number;
}

function stepsTouching(from: number, to: number, step: number): Steps {
  return { first: Math.ceil(from / step), last: Math.floor(to / step) };
}

function halvesOf({ first, last }: Steps): [Steps, Steps] {
  const middle = Math.floor((first + last) / 2);
  return [
    { first, last: middle },
    { first: middle + 1, last },
  ];
}
