import {
  applyMatrix2x3,
  identityMatrix,
  type Matrix2x3,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { Point, VectorStyle } from "../../../foundations/model/scene";
import type { Subpath, TextPiece } from "../pdf/pdfVector";
import { type ClipArea, isPointShown } from "./pdfClips";
import type { PageFont } from "./pdfFonts";
import { numberOr, type PageLetter, readMatrix } from "./pdfPageSource";
import { mapSubpaths } from "./pdfPaths";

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

/** A letter where the page puts it: its beginning on the baseline, in text space */
export interface PlacedLetter extends Point {
  letter: PageLetter;
  width: number;
}

/** Where each letter of a row stands. The state moves behind them. */
export function placeLetters(state: TextState, letters: ArrayLike<unknown>): PlacedLetter[] {
  const { font, fontSize, stretch, rise } = state;
  if (!font || fontSize === 0) return [];
  const placed: PlacedLetter[] = [];
  for (let i = 0; i < letters.length; i++) {
    const entry = letters[i];
    if (typeof entry === "number") {
      const back = (entry * fontSize) / 1000;
      if (font.isVertical) state.y -= back;
      else state.x -= back * stretch;
      continue;
    }
    const letter = (entry ?? {}) as PageLetter;
    const width = numberOr(letter.width, 0) * font.unitWidth * fontSize * stretch;
    const spacing = state.letterSpacing + (letter.isSpace ? state.wordSpacing : 0);
    if (font.isVertical) {
      const { advance, left, top } = font.verticalPlace(letter);
      const y = state.y - top * fontSize + rise;
      placed.push({ letter, width, x: state.x - left * fontSize * stretch, y });
      state.y += advance * fontSize - spacing;
    } else {
      placed.push({ letter, width, x: state.x, y: state.y + rise });
      state.x += width + spacing * stretch;
    }
  }
  return placed;
}

/** A row of letters with at most blanks between them, in the units of the page */
export interface WrittenText extends Omit<TextPiece, "str"> {
  letters: WrittenLetter[];
  /** The width of a letter as wide as its font is high */
  em: number;
  endsWithBlank: boolean;
  look: Pick<VectorStyle, "font">;
}

export interface WrittenLetter {
  /** What is stored for it */
  spelling: string;
  /** How far it stands from the one before, as a share of `em`; endless behind a blank */
  gap: number;
}

/** Between the letters of one text, as shares of `em` */
export const leastGap = -0.17;
export const mostGap = 0.8;

/** The texts that placed letters make, in the units of `toUnits`. */
export function writtenTexts(
  { font, fontSize, stretch, textMatrix }: TextState,
  placed: readonly PlacedLetter[],
  toUnits: Matrix2x3,
): WrittenText[] {
  const matrix = multiplyMatrix2x3(toUnits, textMatrix);
  const frame = font && letterFrame(matrix, fontSize * font.height, stretch);
  if (!frame) return [];
  const { spell, look } = font.face(frame);
  const { size, rot, em } = frame;
  const texts: WrittenText[] = [];
  let end = { x: 0, y: Number.NaN };
  let isBehindBlank = false;
  for (const { letter, x, y, width } of placed) {
    const spelling = spell(letter);
    if (spelling === "") continue;
    if (spelling === " ") {
      isBehindBlank = true;
      continue;
    }
    const gap = (x - end.x) / (fontSize * font.height * stretch);
    let text = texts.at(-1);
    if (!text || y !== end.y || gap < leastGap || gap > mostGap) {
      const start = applyMatrix2x3(matrix, x, y);
      text = { ...start, size, rot, em, width: 0, letters: [], endsWithBlank: false, look };
      texts.push(text);
    }
    text.letters.push({ spelling, gap: isBehindBlank ? Infinity : gap });
    const tip = applyMatrix2x3(matrix, x + width, y);
    text.width = Math.hypot(tip.x - text.x, tip.y - text.y);
    end = { x: x + width, y };
    isBehindBlank = false;
  }
  const last = texts.at(-1);
  if (last) last.endsWithBlank = isBehindBlank;
  return texts;
}

/** In vector units */
const SMALLEST_TEXT = 0.5;

/** By three points in the middle of its height */
export function isTextShown({ x, y, size, rot, width }: WrittenText, clip: ClipArea): boolean {
  const angle = (rot * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const above = 0.3 * size;
  const isShown = (along: number) =>
    isPointShown(clip, { x: x + along * cos - above * sin, y: y + along * sin + above * cos });
  return size > SMALLEST_TEXT && [0, width / 2, width].some(isShown);
}

/** The outlines of placed letters, in the units of `toUnits` */
export function letterOutlines(
  { font, fontSize, stretch, textMatrix }: TextState,
  placed: readonly PlacedLetter[],
  toUnits: Matrix2x3,
): Subpath[] {
  if (!font) return [];
  const matrix = multiplyMatrix2x3(toUnits, textMatrix);
  const size = fontSize * font.height;
  return placed.flatMap(({ letter, x, y }) =>
    mapSubpaths(
      font.outlineOf(letter),
      multiplyMatrix2x3(matrix, [size * stretch, 0, 0, size, x, y]),
    ),
  );
}

/** How letters stand on the page, apart from their size and direction */
export interface LetterForm {
  /** How far their tops lean to the right, as a share of their height */
  slant: number;
  isMirrored: boolean;
}

interface LetterFrame extends LetterForm {
  size: number;
  rot: number;
  em: number;
}

/** Null for letters without height or width. */
function letterFrame([a, b, c, d]: Matrix2x3, size: number, stretch: number): LetterFrame | null {
  const across = [a * size * stretch, b * size * stretch] as const;
  const em = Math.hypot(...across);
  const [cos, sin] = [across[0] / em, across[1] / em];
  const height = (d * cos - c * sin) * size;
  if (!(em > 0) || height === 0) return null;
  const lean = ((c * cos + d * sin) * size) / em;
  return {
    size: Math.abs(height),
    rot: (Math.atan2(sin, cos) * 180) / Math.PI,
    em,
    slant: Math.abs(lean) < UPRIGHT ? 0 : Math.round(lean * 50) / 50,
    isMirrored: height < 0,
  };
}

const UPRIGHT = 0.02;
