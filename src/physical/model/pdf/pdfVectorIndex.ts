import type { PdfVector } from "../../../foundations/model/scene";
import { type ContentBox, hasExtent } from "./pdfBoxes";
import {
  isPicturePiece,
  isTextPiece,
  type PicturePiece,
  type PieceBox,
  picturePieceBox,
  pieceBody,
  pieceStyleIndex,
  readPicturePiece,
  readTextPiece,
  type TextPiece,
  textPieceBox,
} from "./pdfVector";

/** A piece as all readers work with it. Its curves have become short lines. */
export interface ParsedPiece extends ContentBox {
  style: number;
  /** Path data; empty for texts and pictures. */
  d: string;
  /** Polylines as x0, y0, x1, y1 and so on; texts and pictures have their box. */
  lines: readonly (readonly number[])[];
  /** For each polyline, whether it returns to its start. */
  closed: readonly boolean[];
  text?: TextPiece;
  image?: PicturePiece;
}

export type PieceKind = "path" | "text" | "image";

/** Neighbouring pieces of one kind and style; `end` is the first piece behind them. */
export interface PieceRun {
  style: number;
  kind: PieceKind;
  start: number;
  end: number;
}

export interface VectorIndex {
  pieces: readonly ParsedPiece[];
  runs: readonly PieceRun[];
  /** Side of a grid cell, in units. */
  cell: number;
  cols: number;
  rows: number;
  /** The pieces in each cell, row by row. What lies beyond the page stands in the outermost cells. */
  grid: readonly (readonly number[])[];
  /** Pieces that would stand in too many cells. */
  large: readonly number[];
}

const indices = new WeakMap<PdfVector, VectorIndex>();

export function vectorIndex(vector: PdfVector): VectorIndex {
  return indices.get(vector) ?? keepIndex(vector, vector.pieces.map(parsePiece));
}

/**
 * Spares an edited page the parsing of what the edit left alone. `edit` is given the parsed pieces
 * of the page before and returns those of the page after.
 */
export function inheritVectorIndex(
  before: PdfVector,
  after: PdfVector,
  edit: (pieces: readonly ParsedPiece[]) => readonly ParsedPiece[],
): void {
  const known = indices.get(before);
  if (known && after !== before) keepIndex(after, edit(known.pieces));
}

function keepIndex(vector: PdfVector, pieces: readonly ParsedPiece[]): VectorIndex {
  const index = { pieces, runs: runsOf(pieces), ...gridOf(vector, pieces) };
  indices.set(vector, index);
  return index;
}

export function pieceKind(piece: ParsedPiece): PieceKind {
  if (piece.text) return "text";
  return piece.image ? "image" : "path";
}

function runsOf(pieces: readonly ParsedPiece[]): PieceRun[] {
  const runs: PieceRun[] = [];
  let run: PieceRun | undefined;
  pieces.forEach((piece, i) => {
    const kind = pieceKind(piece);
    if (run?.style !== piece.style || run.kind !== kind) {
      run = { style: piece.style, kind, start: i, end: i };
      runs.push(run);
    }
    run.end = i + 1;
  });
  return runs;
}

/** The path data of all pieces of a run. */
export function runPathData({ pieces }: VectorIndex, { start, end }: PieceRun): string {
  return pieces
    .slice(start, end)
    .map(({ d }) => d)
    .join("");
}

// ── The grid ─────────────────────────────────────────────────────────────────

const CELLS_PER_SIDE = 128;
const MOST_CELLS = 400;

type Grid = Pick<VectorIndex, "cell" | "cols" | "rows" | "grid" | "large">;

function gridOf({ width, height }: PdfVector, pieces: readonly ParsedPiece[]): Grid {
  const cell = Math.max(width, height, 1) / CELLS_PER_SIDE;
  const cols = Math.ceil(width / cell) + 1;
  const rows = Math.ceil(height / cell) + 1;
  const grid = Array.from({ length: cols * rows }, (): number[] => []);
  const large: number[] = [];
  for (let i = 0; i < pieces.length; i++) {
    const piece = pieces[i] as ParsedPiece;
    if (!hasExtent(piece)) continue;
    const left = cellAt(piece.minX, cell, cols);
    const right = cellAt(piece.maxX, cell, cols);
    const low = cellAt(piece.minY, cell, rows);
    const high = cellAt(piece.maxY, cell, rows);
    if ((right - left + 1) * (high - low + 1) > MOST_CELLS) {
      large.push(i);
      continue;
    }
    for (let row = low; row <= high; row++) {
      for (let col = left; col <= right; col++) grid[row * cols + col]?.push(i);
    }
  }
  return { cell, cols, rows, grid, large };
}

/** The column of an x or the row of a y. What lies beyond the page counts to its edge. */
function cellAt(position: number, cell: number, count: number): number {
  return Math.min(count - 1, Math.max(0, Math.floor(position / cell)));
}

/** The pieces that may touch a box, in painting order. Each is still to be tested by itself. */
export function piecesNear(index: VectorIndex, box: ContentBox): number[] {
  const { cell, cols, rows, grid } = index;
  const [left, right] = [cellAt(box.minX, cell, cols), cellAt(box.maxX, cell, cols)];
  const [low, high] = [cellAt(box.minY, cell, rows), cellAt(box.maxY, cell, rows)];
  const found = new Set(index.large);
  for (let row = low; row <= high; row++) {
    for (let col = left; col <= right; col++) {
      for (const i of grid[row * cols + col] ?? []) found.add(i);
    }
  }
  return Array.from(found).sort((a, b) => a - b);
}

// ── Parsing ──────────────────────────────────────────────────────────────────

export function parsePiece(piece: string): ParsedPiece {
  const style = pieceStyleIndex(piece);
  if (isTextPiece(piece)) {
    const text = readTextPiece(piece);
    return { ...boxedPiece(style, textPieceBox(text)), text };
  }
  if (isPicturePiece(piece)) {
    const image = readPicturePiece(piece);
    return { ...boxedPiece(style, picturePieceBox(image)), image };
  }
  return parsePath(style, pieceBody(piece));
}

function boxedPiece(style: number, corners: PieceBox): ParsedPiece {
  const line = corners.flatMap(({ x, y }) => [x, y]);
  return { style, d: "", lines: [line], closed: [true], ...boundsOfLines([line]) };
}

export function boundsOfLines(lines: readonly (readonly number[])[]): ContentBox {
  let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const line of lines) {
    for (let i = 0; i + 1 < line.length; i += 2) {
      const [x, y] = [line[i] as number, line[i + 1] as number];
      if (x < minX) minX = x;
      if (x > maxX) maxX = x;
      if (y < minY) minY = y;
      if (y > maxY) maxY = y;
    }
  }
  return { minX, minY, maxX, maxY };
}

const CURVE_STEPS = 6;
const POINT = 46;
const DIGIT_0 = 48;
const MINUS = 45;

/**
 * Runs for every line of a plan when it opens, so it reads letter by letter. Stored projects may
 * hold anything here: what fits no command is passed over.
 */
function parsePath(style: number, d: string): ParsedPiece {
  const lines: number[][] = [];
  const closed: boolean[] = [];
  let line: number[] | undefined;
  let command = "";
  let numbers: number[] = [];
  let at = 0;
  while (at < d.length) {
    const start = at;
    at = numberEnd(d, start);
    if (at === start) {
      at += 1;
      const letter = d.charAt(start);
      if (!"MLCZ".includes(letter)) continue;
      command = letter;
      numbers = [];
      if (letter === "Z" && line) closed[closed.length - 1] = true;
      continue;
    }
    if (command === "" || command === "Z") continue;
    numbers.push(+d.slice(start, at));
    if (numbers.length < (command === "C" ? 6 : 2)) continue;
    if (command === "M") {
      line = numbers;
      lines.push(line);
      closed.push(false);
      command = "L";
    } else if (command === "L") {
      line?.push(numbers[0] as number, numbers[1] as number);
    } else if (line) {
      addCurve(line, numbers);
    }
    numbers = [];
  }
  return { style, d, lines, closed, ...boundsOfLines(lines) };
}

/** The end of the number that begins here; the place itself when none does. */
function numberEnd(text: string, start: number): number {
  const digits = text.charCodeAt(start) === MINUS ? start + 1 : start;
  const whole = digitsEnd(text, digits);
  if (whole === digits) return start;
  const fraction = text.charCodeAt(whole) === POINT ? digitsEnd(text, whole + 1) : whole;
  return fraction > whole + 1 ? fraction : whole;
}

function digitsEnd(text: string, start: number): number {
  let at = start;
  for (;;) {
    const digit = text.charCodeAt(at) - DIGIT_0;
    if (!(digit >= 0 && digit <= 9)) return at;
    at += 1;
  }
}

function addCurve(line: number[], numbers: readonly number[]): void {
  const [x0 = 0, y0 = 0] = line.slice(-2);
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] = numbers;
  for (let step = 1; step <= CURVE_STEPS; step++) {
    const t = step / CURVE_STEPS;
    const s = 1 - t;
    const [p0, p1, p2, p3] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t];
    line.push(p0 * x0 + p1 * x1 + p2 * x2 + p3 * x3, p0 * y0 + p1 * y1 + p2 * y2 + p3 * y3);
  }
}
