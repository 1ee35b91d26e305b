import { type Matrix2x3, multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import { nowhere, unionOf } from "../pdf/pdfBoxes";
import { StyleTable, type Subpath } from "../pdf/pdfVector";
import { maskOutline } from "./maskOutline";
import { readPageMarks } from "./pageMarksReader";
import {
  listOf,
  numberOr,
  type PdfFontObject,
  type PdfImageObject,
  type PdfOperations,
  type PdfPageSource,
} from "./pdfPageSource";
import { mapSubpaths, subpathsBox } from "./pdfPaths";

/** The letters of a font that draws them with operations of its own, by their numbers */
export interface DrawnLetters {
  /** Those that are areas of one colour, in shares of the height */
  outlines: ReadonlyMap<string, Subpath[]>;
  /** All others: lines, colours and pictures */
  drawings: ReadonlyMap<string, PdfOperations>;
  /** Of the font, in text space at a size of 1 */
  height: number;
}

export function readDrawnLetters(
  page: PdfPageSource,
  font: PdfFontObject,
  toText: Matrix2x3,
): DrawnLetters {
  const outlines = new Map<string, Subpath[]>();
  const drawings = new Map<string, PdfOperations>();
  const widths: number[] = [];
  for (const [number, list] of Object.entries(font.charProcOperatorList ?? {})) {
    const operations = {
      codes: (list.fnArray ?? []) as ArrayLike<number>,
      args: (list.argsArray ?? []) as ArrayLike<unknown>,
    };
    const outline = letterOutline({ ...page, operations }, toText);
    if (outline) {
      outlines.set(number, outline);
      widths.push(Math.abs(widthOf(operations, page.codes) * toText[0]));
    } else {
      drawings.set(number, operations);
    }
  }
  const boxes = [...outlines.values()].map(subpathsBox);
  const { minY, maxY } = boxes.reduce(unionOf, nowhere);
  // Files have fonts with nothing but a dash in them, and its ink doesn't tell how large it is written.
  const narrowest = Math.min(...widths.filter((width) => width > 0));
  const height = Math.max(maxY - minY, narrowest < Infinity ? narrowest : 0) || 1;
  const toHeight = 1 / height;
  for (const [number, outline] of outlines) {
    outlines.set(number, mapSubpaths(outline, [toHeight, 0, 0, toHeight, 0, 0]));
  }
  return { outlines, drawings, height };
}

/** How far behind a letter the next one stands, in the units of its drawing, which begins with it */
function widthOf({ codes, args }: PdfOperations, names: PdfPageSource["codes"]): number {
  const starts = [names.setCharWidth, names.setCharWidthAndBounds];
  const at = Array.from(codes).findIndex((code) => starts.includes(code));
  return numberOr(listOf(args[at])[0], 0);
}

/** The reader of a page takes what is smaller than its units for nothing. */
const ENLARGED = 10_000;
const BLACK = "#000000";

/** Null for a letter that is more than areas of the colour in which it is written. */
function letterOutline(letter: PdfPageSource, toText: Matrix2x3): Subpath[] | null {
  const styles = new StyleTable();
  const box = { minX: -1e12, minY: -1e12, maxX: 1e12, maxY: 1e12 };
  const matrix = multiplyMatrix2x3([ENLARGED, 0, 0, ENLARGED, 0, 0], toText);
  const { marks, lost } = readPageMarks(letter, { matrix, box, styles, fonts: null });
  const subpaths: Subpath[] = [];
  for (const mark of marks) {
    if (mark.kind === "text") return null;
    if (mark.kind === "path") {
      const { fill, stroke, fillOpacity, evenOdd } = styles.styles[mark.style] ?? {};
      const isHollow = evenOdd && mark.subpaths.length > 1;
      if (fill !== BLACK || stroke || fillOpacity !== undefined || isHollow) return null;
      subpaths.push(...mark.subpaths);
    } else {
      const { source, matrix: place, maskColor } = mark.picture;
      const outline = maskColor === BLACK && maskOutline(source as PdfImageObject, place);
      if (!outline) return null;
      subpaths.push(...outline);
    }
  }
  if (lost.size > 0) return null;
  return mapSubpaths(subpaths, [1 / ENLARGED, 0, 0, 1 / ENLARGED, 0, 0]);
}
