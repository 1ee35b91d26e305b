import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { Point } from "../../../foundations/model/scene";

/** What the PDF reader hands out of one page. Its content is a stranger's: expect anything. */
export interface PdfPageSource {
  pageIndex: number;
  /** Size as shown, after the page's own rotation. */
  widthPt: number;
  heightPt: number;
  /** From page space to the page as shown, its origin at the upper left corner and y down. */
  toDisplay: Matrix2x3;
  /** The reader's number for each drawing operation. */
  codes: Readonly<Record<string, number>>;
  operations: PdfOperations;
  /** Comments that readers show on the screen only: the operations don't draw them. */
  hasScreenComments?: boolean;
  /** Whether marked content shows: the architect may have switched its layer off. */
  isLayerShown(properties: unknown): boolean;
  /** A picture by its name; nothing when it does not come. */
  findObject(name: string): Promise<unknown>;
  /**
   * What comes with the page: fonts, gradients, and the outlines of letters as path data in shares of
   * their size.
   */
  objectAtHand(name: string): unknown;
}

export interface PdfOperations {
  codes: ArrayLike<number>;
  /** One list of arguments, or nothing, for each operation. */
  args: ArrayLike<unknown>;
}

export interface PdfFontObject {
  name?: string;
  missingFile?: boolean;
  /** Made by the reader for a comment whose own font the file lacks: its codes are the letters. */
  isInvalidPDFjsFont?: boolean;
  /** What the codes of letters mean, as far as the file tells */
  toUnicode?: { _map?: ArrayLike<string | undefined> };
  /** The names of letters that stand for other codes than usual */
  differences?: object;
  /** The letters of a font that draws them with operations of its own */
  charProcOperatorList?: Record<string, { fnArray?: unknown; argsArray?: unknown }>;
  /** From the units of its letters to text space */
  fontMatrix?: unknown;
  bbox?: unknown;
  vertical?: boolean;
  defaultVMetrics?: readonly number[];
}

/** A letter of a row that the page shows. */
export interface PageLetter {
  originalCharCode?: number;
  /** What the reader calls its shape */
  fontChar?: string;
  /** Its number among the letters that a font draws itself */
  operatorListId?: number | string;
  unicode?: string;
  width?: number;
  isSpace?: boolean;
  isInFont?: boolean;
  /** A second shape over the first */
  accent?: { fontChar: string; offset: Point } | null;
  vmetric?: readonly number[];
}

/** A picture, or a mask whose clear bits paint. */
export interface PdfImageObject {
  width: number;
  height: number;
  bitmap?: ImageBitmap | null;
  data?: Uint8Array | Uint8ClampedArray | null;
  /** How `data` stores a pixel: 1 is one bit of grey, 2 is RGB, 3 is RGBA. */
  kind?: number;
}

/** Null for whatever cannot be read as six numbers. */
export function readMatrix(value: unknown): Matrix2x3 | null {
  return readNumbers(value, 6) as Matrix2x3 | null;
}

/** The first numbers of a list, which must have as many. */
export function readNumbers(value: unknown, count: number): number[] | null {
  const list = value as ArrayLike<unknown> | null | undefined;
  if (typeof list !== "object" || !list || !(list.length >= count)) return null;
  const numbers = Array.from({ length: count }, (_, i) => list[i]);
  return numbers.every((n) => typeof n === "number" && Number.isFinite(n))
    ? (numbers as number[])
    : null;
}

export function numberOr(value: unknown, fallback: number): number {
  return typeof value === "number" && Number.isFinite(value) ? value : fallback;
}

export function listOf(value: unknown): ArrayLike<unknown> {
  const isList = Array.isArray(value) || ArrayBuffer.isView(value);
  return isList ? (value as unknown as ArrayLike<unknown>) : [];
}
