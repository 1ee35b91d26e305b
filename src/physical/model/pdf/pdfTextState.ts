import {
  applyMatrix2x3,
  identityMatrix,
  type Matrix2x3,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { VectorStyle } from "../../../foundations/model/scene";
import { numberOr, readMatrix } from "./pdfPageSource";
import { type TextPiece, withoutControlCharacters } from "./pdfVector";

/** A font of the page, as far as its letters need it. */
export interface PageFont {
  /** The font of the vector page; nothing for those that the fallback stands in for. */
  look: Pick<VectorStyle, "font">;
  /** Text space for one unit of a letter's width */
  unitWidth: number;
  /** Height of the letters in a size of 1 */
  height: number;
  isVertical: boolean;
  /** Usual metrics of vertical writing: advance, and the letter's origin from that of the line */
  verticalMetrics: readonly number[];
}

/** Where and how the page writes its next letters. Lengths count text space units. */
export interface TextState {
  font: PageFont | null;
  fontSize: number;
  letterSpacing: number;
  wordSpacing: number;
  /** How much wider than high; 1 as designed */
  stretch: number;
  rise: number;
  leading: number;
  /** From text space to user space */
  textMatrix: Matrix2x3;
  x: number;
  y: number;
  lineX: number;
  lineY: number;
}

export const noText: TextState = {
  font: null,
  fontSize: 0,
  letterSpacing: 0,
  wordSpacing: 0,
  stretch: 1,
  rise: 0,
  leading: 0,
  textMatrix: identityMatrix,
  ...{ x: 0, y: 0, lineX: 0, lineY: 0 },
};

type Arguments = readonly unknown[];

/** The operations that set where and how to write. */
export const textOperations: Record<string, (state: TextState, args: Arguments) => void> = {
  beginText: (state) => startAt(state, identityMatrix),
  setTextMatrix: (state, matrix) => startAt(state, readMatrix(matrix) ?? identityMatrix),
  moveText: (state, [x, y]) => moveLine(state, numberOr(x, 0), numberOr(y, 0)),
  setLeadingMoveText(state, [x, y]) {
    state.leading = -numberOr(y, 0);
    moveLine(state, numberOr(x, 0), numberOr(y, 0));
  },
  nextLine: (state) => moveLine(state, 0, -state.leading),
  setLeading(state, [leading]) {
    state.leading = numberOr(leading, 0);
  },
  setCharSpacing(state, [spacing]) {
    state.letterSpacing = numberOr(spacing, 0);
  },
  setWordSpacing(state, [spacing]) {
    state.wordSpacing = numberOr(spacing, 0);
  },
  setHScale(state, [percent]) {
    state.stretch = numberOr(percent, 100) / 100;
  },
  setTextRise(state, [rise]) {
    state.rise = numberOr(rise, 0);
  },
};

function startAt(state: TextState, textMatrix: Matrix2x3): void {
  Object.assign(state, { textMatrix, x: 0, y: 0, lineX: 0, lineY: 0 });
}

function moveLine(state: TextState, x: number, y: number): void {
  state.lineX += x;
  state.lineY += y;
  [state.x, state.y] = [state.lineX, state.lineY];
}

// ── Letters ──────────────────────────────────────────────────────────────────

interface Glyph {
  unicode?: string;
  width?: number;
  isSpace?: boolean;
  vmetric?: readonly number[];
}

/** Shares of the font size: a blank between words, and the most that one text leaves free */
export const wordGap = 0.2;
export const mostGap = 0.8;
/** Narrow fonts have narrow blanks, which only stand out among their letters. */
const NARROW_GAP = 0.1;

/** The texts that a row of letters makes, in the units of `matrix`. The state moves behind them. */
export function writeLetters(
  state: TextState,
  matrix: Matrix2x3,
  letters: ArrayLike<unknown>,
): TextPiece[] {
  const { font, fontSize } = state;
  if (!font || fontSize === 0) return [];
  if (font.isVertical) return writeDown(state, matrix, letters);
  const texts: TextPiece[] = [];
  let text: { str: string; from: number; to: number } | null = null;
  let at = 0;
  let usualGap = 0;
  const finish = () => {
    if (text?.str.trim()) texts.push(textPiece(state, matrix, text));
    text = null;
  };
  for (let i = 0; i < letters.length; i++) {
    const letter = letters[i];
    if (typeof letter === "number") {
      at -= (letter * fontSize) / 1000;
      continue;
    }
    const { unicode = "", width, isSpace = false } = (letter ?? {}) as Glyph;
    const gap = text ? (at - text.to) / fontSize : 0;
    if (Math.abs(gap) > mostGap) finish();
    else if (gap > wordGap || gap > Math.max(NARROW_GAP, 3 * usualGap)) text = withBlank(text);
    else usualGap = Math.abs(gap);
    text ??= { str: "", from: at, to: at };
    text.str += withoutControlCharacters(unicode);
    text.to = at + numberOr(width, 0) * font.unitWidth * fontSize;
    at = text.to + state.letterSpacing + (isSpace ? state.wordSpacing : 0);
  }
  finish();
  state.x += at * state.stretch;
  return texts;
}

function withBlank<T extends { str: string }>(text: T | null): T | null {
  return text && !text.str.endsWith(" ") ? { ...text, str: `${text.str} ` } : text;
}

/** Vertical writing: each letter is a text of its own. */
function writeDown(state: TextState, matrix: Matrix2x3, letters: ArrayLike<unknown>): TextPiece[] {
  const { fontSize, font } = state;
  const texts: TextPiece[] = [];
  const unit = (font?.unitWidth ?? 0) * fontSize;
  for (let i = 0; i < letters.length; i++) {
    const letter = letters[i];
    if (typeof letter === "number") {
      state.y -= (letter * fontSize) / 1000;
      continue;
    }
    const { unicode = "", width, isSpace, vmetric } = (letter ?? {}) as Glyph;
    const w = numberOr(width, 0);
    const [advance = -1000, left = w / 2, top = 880] = vmetric ?? [
      font?.verticalMetrics[0],
      w / 2,
      font?.verticalMetrics[2],
    ];
    const str = withoutControlCharacters(unicode);
    const origin = { ...state, x: state.x - left * unit, y: state.y - top * unit };
    if (str.trim()) texts.push(textPiece(origin, matrix, { str, from: 0, to: w * unit }));
    state.y += advance * unit - state.letterSpacing - (isSpace ? state.wordSpacing : 0);
  }
  return texts;
}

function textPiece(
  { font, fontSize, stretch, rise, textMatrix, x, y }: TextState,
  toUnits: Matrix2x3,
  { str, from, to }: { str: string; from: number; to: number },
): TextPiece {
  const matrix = multiplyMatrix2x3(toUnits, textMatrix);
  const [a, b, c, d] = matrix;
  // Letters of a negative size stand on their heads.
  const ahead = Math.sign(fontSize * stretch) || 1;
  return {
    ...applyMatrix2x3(matrix, x + from * stretch, y + rise),
    size: Math.hypot(c, d) * Math.abs(fontSize) * (font?.height ?? 1),
    rot: (Math.atan2(b * ahead, a * ahead) * 180) / Math.PI,
    width: Math.abs((to - from) * stretch) * Math.hypot(a, b),
    str,
  };
}
