import { roundedNumberText } from "../../../foundations/model/drawing/primitiveStyles";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { PdfVector, Point, VectorBlend, VectorStyle } from "../../../foundations/model/scene";

/**
 * A PDF page as a list of short texts, its pieces, in painting order. Each begins with the index
 * of its style; the body after the first blank tells its kind:
 *
 *   2 M0 0L100 0L50 80Z          lines and curves
 *   5 T 100 200 120 0 0 Room 101 one line of text: x y size rotation width text
 *   0 I 10 10 200 100 90 img1a2b a picture: x y width height rotation key
 *
 * All of them count units from the lower left corner of the page, with y up and angles
 * counter-clockwise.
 */
export const vectorUnitsPerPt = 10;

/** The ways in which colours mix, as drawing surfaces and pages of the web name them */
export const vectorBlends: readonly VectorBlend[] = [
  ...(["multiply", "screen", "overlay", "darken", "lighten", "color-dodge", "color-burn"] as const),
  ...(["hard-light", "soft-light", "difference", "exclusion"] as const),
  ...(["hue", "saturation", "color", "luminosity"] as const),
];

/** Pieces that were lifted out of a page, with the styles, fonts and pictures that they use. */
export interface PieceSet {
  pieces: string[];
  styles: VectorStyle[];
  fonts?: Record<string, string>;
  images?: Record<string, string>;
}

/** One line of text: the start of its baseline, and its advance width, 0 when unknown. */
export interface TextPiece extends Point {
  size: number;
  rot: number;
  width: number;
  str: string;
}

/** A picture: its lower left corner, its width along `rot` and its height across. */
export interface PicturePiece extends Point {
  w: number;
  h: number;
  rot: number;
  key: string;
}

/** Whether a stored value can be drawn as a vector page. Its fonts and pictures may be missing. */
export function isPdfVector(value: unknown): value is PdfVector {
  if (typeof value !== "object" || value === null) return false;
  const vector = value as Partial<Record<keyof PdfVector, unknown>>;
  return (
    vector.format === 1 &&
    isAboveZero(vector.unitsPerPt) &&
    isAboveZero(vector.width) &&
    isAboveZero(vector.height) &&
    Array.isArray(vector.styles) &&
    vector.styles.every(isStyle) &&
    Array.isArray(vector.pieces) &&
    vector.pieces.every((piece) => typeof piece === "string")
  );
}

/** Drawing surfaces pass over values that they don't know, but a dash must be a list. */
function isStyle(value: unknown): boolean {
  if (typeof value !== "object" || value === null) return false;
  const { dash } = value as { dash?: unknown };
  return dash === undefined || Array.isArray(dash);
}

function isAboveZero(value: unknown): boolean {
  return typeof value === "number" && value > 0;
}

// ── Reading pieces ───────────────────────────────────────────────────────────

export function isTextPiece(piece: string): boolean {
  return piece.startsWith("T ", piece.indexOf(" ") + 1);
}

export function isPicturePiece(piece: string): boolean {
  return piece.startsWith("I ", piece.indexOf(" ") + 1);
}

export function pieceStyleIndex(piece: string): number {
  return Number.parseInt(piece, 10) || 0;
}

export function withPieceStyle(piece: string, styleIndex: number): string {
  return styleIndex + piece.slice(piece.indexOf(" "));
}

/** The piece without its style index. */
export function pieceBody(piece: string): string {
  return piece.slice(piece.indexOf(" ") + 1);
}

export function readTextPiece(piece: string): TextPiece {
  const [, , x, y, size, rot, width, ...words] = piece.split(" ");
  return {
    x: readNumber(x),
    y: readNumber(y),
    size: readNumber(size),
    rot: readNumber(rot),
    width: readNumber(width),
    str: words.join(" "),
  };
}

export function readPicturePiece(piece: string): PicturePiece {
  const [, , x, y, w, h, rot, key = ""] = piece.split(" ");
  return {
    x: readNumber(x),
    y: readNumber(y),
    w: readNumber(w),
    h: readNumber(h),
    rot: readNumber(rot),
    key,
  };
}

function readNumber(text: string | undefined): number {
  const value = Number(text);
  return Number.isFinite(value) ? value : 0;
}

/** The pictures that a page shows, in order of first use. */
export function pieceImageKeys(pieces: readonly string[]): string[] {
  const keys = new Set<string>();
  for (const piece of pieces) {
    const key = isPicturePiece(piece) && readPicturePiece(piece).key;
    if (key) keys.add(key);
  }
  return [...keys];
}

/** The fonts that the styles of a page name. */
export function pdfVectorFontKeys(vector: { styles: readonly VectorStyle[] }): string[] {
  const fonts = vector.styles.map((style) => style?.font);
  return [...new Set(fonts.filter((font) => typeof font === "string"))];
}

// ── Writing pieces ───────────────────────────────────────────────────────────

/** Farther out no page has anything, and larger numbers would be written with an exponent. */
const FARTHEST = 1e9;

export function formatUnit(value: number): string {
  return roundedNumberText(clamp(value, -FARTHEST, FARTHEST));
}

function formatAngle(degrees: number): string {
  return String(Math.round(degrees * 10) / 10 || 0);
}

export function textPieceString(styleIndex: number, text: TextPiece): string {
  const { x, y, size, rot, width, str } = text;
  const place = `${formatUnit(x)} ${formatUnit(y)} ${formatUnit(size)}`;
  return `${styleIndex} T ${place} ${formatAngle(rot)} ${formatUnit(width)} ${str}`;
}

export function picturePieceString(styleIndex: number, picture: PicturePiece): string {
  const { x, y, w, h, rot, key } = picture;
  const size = `${formatUnit(Math.max(1, w))} ${formatUnit(Math.max(1, h))}`;
  return `${styleIndex} I ${formatUnit(x)} ${formatUnit(y)} ${size} ${formatAngle(rot)} ${key}`;
}

/** A line has one point; a curve two control points and its end. Numbers in pairs, x and y. */
export type PathSegment = readonly [number, number] | CurveSegment;
type CurveSegment = readonly [number, number, number, number, number, number];

export interface Subpath {
  x: number;
  y: number;
  segments: PathSegment[];
  closed: boolean;
}

export function pathDataString(subpaths: readonly Subpath[]): string {
  let path = "";
  for (const { x, y, segments, closed } of subpaths) {
    path += `M${formatUnit(x)} ${formatUnit(y)}`;
    for (const segment of segments) {
      path += segment.length === 2 ? "L" : "C";
      path += `${formatUnit(segment[0])} ${formatUnit(segment[1])}`;
      if (segment.length === 2) continue;
      path += ` ${formatUnit(segment[2])} ${formatUnit(segment[3])}`;
      path += ` ${formatUnit(segment[4])} ${formatUnit(segment[5])}`;
    }
    if (closed) path += "Z";
  }
  return path;
}

/** Blanks are separators in a text piece, so none may stand at its ends or double. */
export function cleanPieceText(text: string): string {
  return withoutControlCharacters(text).replace(/\s+/g, " ").trim();
}

export function withoutControlCharacters(text: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must go
  return text.replace(/[\u0000-\u001f\u007f]/g, " ");
}

/**
 * A style table under construction. Two styles are the same when their JSON texts are, so the
 * order of their fields counts.
 */
export class StyleTable {
  readonly styles: VectorStyle[];
  private readonly indices = new Map<string, number>();

  constructor(styles: readonly VectorStyle[] = []) {
    this.styles = [...styles];
    styles.forEach((style, index) => {
      const text = JSON.stringify(style);
      if (!this.indices.has(text)) this.indices.set(text, index);
    });
  }

  indexOf(style: VectorStyle): number {
    const text = JSON.stringify(style);
    const known = this.indices.get(text);
    if (known !== undefined) return known;
    this.indices.set(text, this.styles.length);
    return this.styles.push(style) - 1;
  }
}

// ── How far pieces reach ──

/** Pointed corners stick out by more than half of the line's width. */
const POINTED = 3;

/** How far a line reaches beyond its middle, in units */
export function lineReach({ width = 0, join }: VectorStyle, unitsPerPt: number): number {
  return (width * unitsPerPt * (join === "miter" ? POINTED : 1)) / 2;
}

// ── Boxes of texts and pictures ──────────────────────────────────────────────

/** Four corners, counter-clockwise from the lower left one of the unturned box. */
export type PieceBox = readonly [Point, Point, Point, Point];

/** Share of the font size that a letter takes when the width of its text is unknown. */
const UNKNOWN_LETTER_WIDTH = 0.55;
const DESCENT = 0.2;

export function textPieceWidth({ width, size, str }: Pick<TextPiece, "width" | "size" | "str">) {
  return width || str.length * size * UNKNOWN_LETTER_WIDTH;
}

export function textPieceBox(text: TextPiece): PieceBox {
  const { x, y, size, rot } = text;
  return turnedBox({ x, y }, rot, {
    left: 0,
    right: textPieceWidth(text),
    low: -DESCENT * size,
    high: 0.8 * size,
  });
}

export function picturePieceBox({ x, y, w, h, rot }: PicturePiece): PieceBox {
  return turnedBox({ x, y }, rot, { left: 0, right: w, low: 0, high: h });
}

function turnedBox(
  origin: Point,
  degrees: number,
  { left, right, low, high }: Record<"left" | "right" | "low" | "high", number>,
): PieceBox {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const at = (along: number, across: number): Point => ({
    x: origin.x + along * cos - across * sin,
    y: origin.y + along * sin + across * cos,
  });
  return [at(left, low), at(right, low), at(right, high), at(left, high)];
}

/** Maps the unit square of a picture, its first row of pixels at the top, onto its piece. */
export function picturePieceMatrix({ x, y, w, h, rot }: Omit<PicturePiece, "key">): Matrix2x3 {
  const angle = (rot * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [w * cos, w * sin, h * sin, -h * cos, x - h * sin, y + h * cos];
}
