import { drawingGlyphList, type GlyphTableKey, glyphAdvances } from "./drawingFontAdvances";

/**
 * All text on drawings is set in one typeface, and its widths come from a built-in table instead
 * of the screen: a label is as wide in a test, in the PDF and on every computer.
 */
export const drawingFontStack = "'Roboto Condensed', sans-serif";
const drawingFontWeights = [400, 500, 600, 700] as const;
const drawingFontItalicWeights = [400, 700] as const;

const fontUnitsPerEm = 2048;
const fontCapHeight = 1456;
/** Text whose capitals shall be H tall has the font size H / capHeightRatio. */
export const capHeightRatio = fontCapHeight / fontUnitsPerEm;
/** From one baseline to the next, as a multiple of the font size. */
export const textLineHeight = 1.15;

export type TextWeight =
  | number
  | "bold"
  | "normal"
  | undefined
  | { weight?: number | "bold" | "normal"; italic?: boolean };

/** Widths that differ by less come from rounding: the text still fits. */
const WIDTH_TOLERANCE = 1e-6;

// ── Measuring ────────────────────────────────────────────────────────────────

/**
 * Width of one line, in the unit of the font size. Line feeds have no width: split a text of
 * several lines first.
 */
export function textWidth(text: string, size: number, weight: TextWeight = 400): number {
  if (!(size > 0)) return 0;
  const advanceOf = advanceMap(glyphTableKey(weight));
  let units = 0;
  for (const letter of text) units += letterAdvance(letter, advanceOf);
  return (units * size) / fontUnitsPerEm;
}

export function boldTextWidth(text: string, size: number): number {
  return textWidth(text, size, 700);
}

export function widestLineWidth(
  lines: readonly string[],
  size: number,
  weight?: TextWeight,
): number {
  return lines.reduce((widest, line) => Math.max(widest, textWidth(line, size, weight)), 0);
}

const advanceMaps = new Map<GlyphTableKey, ReadonlyMap<number, number>>();

/** Widths of a face by code point, built when the face is first used. */
function advanceMap(face: GlyphTableKey): ReadonlyMap<number, number> {
  const known = advanceMaps.get(face);
  if (known) return known;
  const letters = Array.from(drawingGlyphList, (letter) => letter.codePointAt(0) ?? 0);
  const widths = new Map(letters.map((letter, i) => [letter, glyphAdvances[face][i] ?? 0]));
  advanceMaps.set(face, widths);
  return widths;
}

/** Letters outside the typeface are drawn in another one: these are its usual widths. */
const fallbackAdvance = 0.6 * fontUnitsPerEm;

function letterAdvance(letter: string, advanceOf: ReadonlyMap<number, number>): number {
  const codePoint = letter.codePointAt(0) ?? 0;
  const known = advanceOf.get(codePoint);
  if (known !== undefined) return known;
  if (isZeroWidthCodePoint(codePoint)) return 0;
  return isWideCodePoint(codePoint) ? fontUnitsPerEm : fallbackAdvance;
}

type CodePointRange = readonly [first: number, last: number];

/** Control characters, combining accents and variation selectors. */
const zeroWidthRanges: readonly CodePointRange[] = [
  [0x0000, 0x001f],
  [0x007f, 0x009f],
  [0x0300, 0x036f],
  [0x1ab0, 0x1aff],
  [0x20d0, 0x20ff],
  [0xfe00, 0xfe0f],
  [0xfe20, 0xfe2f],
];

/** Arrows, Chinese, Japanese and Korean letters, full-width forms and emoji. */
const wideRanges: readonly CodePointRange[] = [
  [0x1100, 0x115f],
  [0x2190, 0x21ff],
  [0x2e80, 0xa4cf],
  [0xac00, 0xd7a3],
  [0xf900, 0xfaff],
  [0xff00, 0xff60],
  [0xffe0, 0xffe6],
  [0x1f000, 0x10ffff],
];

function isZeroWidthCodePoint(codePoint: number): boolean {
  return zeroWidthRanges.some(([first, last]) => codePoint >= first && codePoint <= last);
}

function isWideCodePoint(codePoint: number): boolean {
  return wideRanges.some(([first, last]) => codePoint >= first && codePoint <= last);
}

// ── Cutting and wrapping ─────────────────────────────────────────────────────

interface LineRoom {
  width: number;
  size: number;
  face: GlyphTableKey;
  /** Part of the width that is kept free. */
  reserve?: number;
}

/** How many of the leading letters fit into a line. */
function countCharsThatFit(
  letters: Iterable<string>,
  { width, size, face, reserve = 0 }: LineRoom,
): number {
  const advanceOf = advanceMap(face);
  const budget = ((width - reserve) * fontUnitsPerEm) / size + WIDTH_TOLERANCE;
  let units = 0;
  let count = 0;
  for (const letter of letters) {
    units += letterAdvance(letter, advanceOf);
    if (units > budget) break;
    count += 1;
  }
  return count;
}

interface TextFont {
  size: number;
  weight?: TextWeight;
}

/** The text, or its beginning and "…"; at least one letter stays. */
export function truncateToWidth(
  text: string,
  width: number,
  { size, weight = 400 }: TextFont,
): string {
  if (text === "" || textWidth(text, size, weight) <= width + WIDTH_TOLERANCE) return text;
  const letters = [...text];
  const reserve = textWidth("…", size, weight);
  const face = glyphTableKey(weight);
  const fitting = countCharsThatFit(letters, { width, size, face, reserve });
  return `${letters.slice(0, Math.max(1, fitting)).join("").trimEnd()}…`;
}

interface WrapOptions extends TextFont {
  /** Lines beyond this number are dropped without a mark. */
  maxLines?: number;
  /** "ellipsis" puts "…" after each piece of a word that is wider than a line. */
  longWords?: "ellipsis";
}

/** Breaks a text into lines between its words, and within words that are wider than a line. */
export function wrapText(
  text: string,
  width: number,
  { size, weight = 400, maxLines = Number.POSITIVE_INFINITY, longWords }: WrapOptions,
): string[] {
  const style: LineSetting = { width, size, weight, mark: longWords === "ellipsis" ? "…" : "" };
  const lines: string[] = [];
  for (const paragraph of text.replaceAll("\r\n", "\n").split("\n")) {
    for (const line of paragraphLines(paragraph, style)) {
      if (lines.length >= maxLines) return lines;
      lines.push(line);
    }
  }
  return lines;
}

interface LineSetting {
  width: number;
  size: number;
  weight: TextWeight;
  /** Stands after each piece of a broken word. */
  mark: string;
}

/** Lines are made one by one, so that a long text in a small box costs no more than it shows. */
function* paragraphLines(paragraph: string, style: LineSetting): Generator<string, void> {
  const words = paragraph.split(/\s+/).filter((word) => word !== "");
  if (words.length === 0) yield "";
  const widthOf = (piece: string) => textWidth(piece, style.size, style.weight);
  const space = widthOf(" ");
  let line = "";
  // Added up word by word: measuring the line anew for each would take forever on a long one.
  let lineWidth = 0;
  for (const word of words) {
    const wordWidth = widthOf(word);
    const longerWidth = line === "" ? wordWidth : lineWidth + space + wordWidth;
    if (longerWidth <= style.width + WIDTH_TOLERANCE) {
      line = line === "" ? word : `${line} ${word}`;
      lineWidth = longerWidth;
      continue;
    }
    if (line !== "") yield line;
    line = yield* brokenWordLines(word, style);
    lineWidth = widthOf(line);
  }
  if (line !== "") yield line;
}

/** Yields the pieces that fill a line each and returns the rest, which following words may join. */
function* brokenWordLines(word: string, style: LineSetting): Generator<string, string> {
  const { width, size, weight, mark } = style;
  const line: LineRoom = { width, size, face: glyphTableKey(weight) };
  const markedLine = { ...line, reserve: textWidth(mark, size, weight) };
  let rest = word;
  // Looks no further than the end of a line: a pasted address can have 100,000 letters.
  while (firstLetters(rest, countCharsThatFit(rest, line)) !== rest) {
    const count = Math.max(1, countCharsThatFit(rest, markedLine));
    const piece = firstLetters(rest, count);
    yield piece + mark;
    rest = rest.slice(piece.length);
  }
  return rest;
}

/** A letter takes one or two places of a string. */
function firstLetters(text: string, count: number): string {
  return [...text.slice(0, 2 * count)].slice(0, count).join("");
}

// ── Faces ────────────────────────────────────────────────────────────────────

function weightNumber(weight: unknown): number {
  if (weight === "bold") return 700;
  return typeof weight === "number" && Number.isFinite(weight) ? weight : 400;
}

/**
 * Picks a weight as browsers do, so that measured and drawn text use the same face: from 400 to
 * 500 first heavier up to 500, then lighter, then heavier; else away from the middle first.
 */
function nearestFontWeight(wanted: number, available: readonly number[]): number {
  if (available.includes(wanted)) return wanted;
  const lighter = available.filter((weight) => weight < wanted).sort((a, b) => b - a);
  const heavier = available.filter((weight) => weight > wanted).sort((a, b) => a - b);
  if (wanted > 500) return heavier[0] ?? lighter[0] ?? wanted;
  if (wanted < 400) return lighter[0] ?? heavier[0] ?? wanted;
  return heavier.find((weight) => weight <= 500) ?? lighter[0] ?? heavier[0] ?? wanted;
}

function resolveFontWeight(weight: TextWeight = 400): number {
  const { wanted, italic } = faceWish(weight);
  return nearestFontWeight(wanted, italic ? drawingFontItalicWeights : drawingFontWeights);
}

function faceWish(weight: TextWeight): { wanted: number; italic: boolean } {
  if (typeof weight !== "object" || weight === null) {
    return { wanted: weightNumber(weight), italic: false };
  }
  return { wanted: weightNumber(weight.weight), italic: weight.italic === true };
}

export function glyphTableKey(weight: TextWeight = 400): GlyphTableKey {
  const key = `${resolveFontWeight(weight)}${faceWish(weight).italic ? "i" : ""}`;
  return key as GlyphTableKey; // the resolved weights are those of the table
}

/** The value of a CSS `font` property: "italic 700 16px 'Roboto Condensed', sans-serif". */
export function drawingFontCss(pixelSize: number, weight?: TextWeight): string {
  const slant = faceWish(weight).italic ? "italic " : "";
  return `${slant}${resolveFontWeight(weight)} ${pixelSize}px ${drawingFontStack}`;
}

/** The name under which converted plan backgrounds ask for the drawing typeface. */
export function drawingFontId(weight: TextWeight = 400): string {
  return `drawing:${glyphTableKey(weight)}`;
}

/** Null for every other typeface. */
export function parseDrawingFontId(
  fontId: string | undefined,
): { weight: number; italic: boolean } | null {
  const match = /^drawing:(\d{3})(i?)$/.exec(fontId ?? "");
  return match ? { weight: Number(match[1]), italic: match[2] === "i" } : null;
}

/** Settles when all faces are ready to draw, or could not be loaded: then text falls back. */
export async function preloadDrawingFonts(): Promise<void> {
  const fonts = typeof document === "undefined" ? undefined : document.fonts;
  if (!fonts) return;
  const faces: TextWeight[] = [
    ...drawingFontWeights,
    ...drawingFontItalicWeights.map((weight) => ({ weight, italic: true })),
  ];
  try {
    await Promise.all(faces.map((face) => fonts.load(drawingFontCss(16, face), "Aa")));
    await fonts.ready;
  } catch {
    // A face that cannot be loaded must not keep the program from starting or exporting.
  }
}
