import { boxesTouch, type ContentBox, growBox, mappedBox, nowhere, unionOf } from "../pdf/pdfBoxes";
import { cleanPieceText, type PathSegment, type Subpath, type TextPiece } from "../pdf/pdfVector";
import type { PageFrame, PageMark, PaintedPath, PaintedPicture, PaintedText } from "./pageMarks";
import { segmentEnd, subpathsBox } from "./pdfPaths";
import { leastGap, mostGap, type WrittenLetter } from "./pdfTextState";
import { inReadingOrder, toTheLeft } from "./readingOrder";

/**
 * PDF writers break drawings into crumbs: a curve into forty strokes, a word into letters. What
 * was one thing to the designer becomes one piece again, so that a click selects it whole.
 */

/**
 * Joins the lines of a page, and its texts. Both only change places with each other: an area or
 * picture that was painted over a text still covers it.
 */
export function joinMarks(marks: readonly PageMark[], frame: PageFrame): JoinedMark[] {
  const joined: JoinedMark[] = [];
  let drawn: DrawnMark[] = [];
  let texts: PaintedText[] = [];
  let written = nowhere;
  const settle = () => {
    for (const mark of joinStrokedLines(drawn)) joined.push(mark);
    for (const text of joinTexts(texts, frame)) joined.push(text);
    drawn = [];
    texts = [];
    written = nowhere;
  };
  for (const mark of marks) {
    if (mark.kind === "text") {
      const { x, y, size, width } = mark;
      texts.push(mark);
      written = unionOf(written, growBox({ minX: x, minY: y, maxX: x, maxY: y }, size + width));
      continue;
    }
    if (texts.length > 0 && boxesTouch(coveredBox(mark), written)) settle();
    drawn.push(mark);
  }
  settle();
  return joined;
}

function coveredBox(mark: DrawnMark): ContentBox {
  if (mark.kind === "picture") {
    return mappedBox(mark.picture.matrix, { minX: 0, minY: 0, maxX: 1, maxY: 1 });
  }
  return mark.filled ? subpathsBox(mark.subpaths) : nowhere;
}

type DrawnMark = PaintedPath | PaintedPicture;
export type JoinedMark = DrawnMark | JoinedText;

// ── Lines ────────────────────────────────────────────────────────────────────

const MEETING_DISTANCE = 1;
/** Segments up to 3 points are crumbs of a curve, whatever their direction. */
const CRUMB = 30;
const NEIGHBOUR = 360;
const GENTLE_TURN = Math.cos((25 * Math.PI) / 180);
const STRAIGHT_SINE = 0.01;

/** Joins each stroke to the one before it when it carries on where that ended. */
function joinStrokedLines(marks: readonly DrawnMark[]): DrawnMark[] {
  const joined: DrawnMark[] = [];
  for (const mark of marks) {
    const before = joined.at(-1);
    const line = openStroke(mark);
    const previous = before && openStroke(before);
    if (line && previous?.style === line.style && extendLine(previous.line, line.line)) continue;
    joined.push(mark);
  }
  return joined;
}

function openStroke(mark: DrawnMark): { line: Subpath; style: number } | null {
  if (mark.kind === "picture" || mark.filled || mark.subpaths.length !== 1) return null;
  const [line] = mark.subpaths;
  return line && !line.closed ? { line, style: mark.style } : null;
}

function extendLine(line: Subpath, next: Subpath): boolean {
  const end = lineEnd(line);
  const nextEnd = lineEnd(next);
  let continuation: Subpath | null = null;
  if (isMeeting(end, [next.x, next.y])) continuation = next;
  else if (isMeeting(end, nextEnd)) continuation = reversedLine(next);
  const first = continuation?.segments[0];
  if (!continuation || !first || !canContinueLine(line, first, [continuation.x, continuation.y])) {
    return false;
  }
  for (const segment of continuation.segments) line.segments.push(segment);
  return true;
}

type Place = readonly [x: number, y: number];

function lineEnd({ x, y, segments }: Subpath): Place {
  const last = segments.at(-1);
  return last ? segmentEnd(last) : [x, y];
}

function isMeeting(a: Place, b: Place): boolean {
  return Math.abs(a[0] - b[0]) <= MEETING_DISTANCE && Math.abs(a[1] - b[1]) <= MEETING_DISTANCE;
}

function reversedLine(line: Subpath): Subpath {
  const starts = [[line.x, line.y] as const, ...line.segments.map(segmentEnd)];
  const segments = line.segments.map((segment, i): PathSegment => {
    const [x, y] = starts[i] as Place;
    if (segment.length === 2) return [x, y];
    return [segment[2], segment[3], segment[0], segment[1], x, y];
  });
  const [x, y] = lineEnd(line);
  return { x, y, segments: segments.reverse(), closed: line.closed };
}

function canContinueLine(line: Subpath, next: PathSegment, nextStart: Place): boolean {
  const last = line.segments.at(-1);
  if (!last) return false;
  const before = line.segments.at(-2);
  const from = before ? segmentEnd(before) : ([line.x, line.y] as const);
  const [a, b] = [vector(from, segmentEnd(last)), vector(nextStart, segmentEnd(next))];
  const [lengthA, lengthB] = [Math.hypot(...a), Math.hypot(...b)];
  if (lengthA <= CRUMB || lengthB <= CRUMB) return true;

  const cosine = (a[0] * b[0] + a[1] * b[1]) / (lengthA * lengthB);
  const isGentle = cosine >= GENTLE_TURN;
  if (isGentle && Math.max(lengthA, lengthB) <= NEIGHBOUR) return true;
  const curves = [last, next].filter((segment) => segment.length > 2).length;
  if (curves > 0) return curves === 2 && isGentle;
  const sine = Math.abs(a[0] * b[1] - a[1] * b[0]) / (lengthA * lengthB);
  return cosine > 0 && sine < STRAIGHT_SINE;
}

function vector(from: Place, to: Place): [number, number] {
  return [to[0] - from[0], to[1] - from[1]];
}

const OFF_LINE = 0.5;

/** Drops points that a straight line passes anyway. */
export function dropCollinearPoints(subpath: Subpath): Subpath {
  const { x, y, segments } = subpath;
  if (segments.length < 2) return subpath;
  let kept: Place = [x, y];
  const remaining = segments.filter((segment, i) => {
    const next = segments[i + 1];
    const isNeedless =
      segment.length === 2 && next?.length === 2 && liesBetween(segment, kept, next);
    if (!isNeedless) kept = segmentEnd(segment);
    return !isNeedless;
  });
  return { ...subpath, segments: remaining };
}

function liesBetween(point: Place, from: Place, to: Place): boolean {
  const [line, offset] = [vector(from, to), vector(from, point)];
  const length = Math.hypot(...line);
  if (length === 0) return false;
  const along = (offset[0] * line[0] + offset[1] * line[1]) / length;
  const across = Math.abs(offset[0] * line[1] - offset[1] * line[0]) / length;
  return across < OFF_LINE && along > 0 && along < length;
}

// ── Texts ────────────────────────────────────────────────────────────────────

/** Of the font size */
const BASELINE_DRIFT = 0.2;

/** A text as it is stored */
interface JoinedText extends TextPiece {
  kind: "joinedText";
  style: number;
}

/** Joins each text to the one before it when both stand on one line. */
function joinTexts(runs: readonly PaintedText[], { styles, fonts }: PageFrame): JoinedText[] {
  const joined: PaintedText[] = [];
  for (const run of runs) {
    const line = joined.at(-1);
    if (!line || !appendText(line, run)) joined.push({ ...run, letters: [...run.letters] });
  }
  return joined.map(({ x, y, size, rot, width, letters, style }) => {
    const font = fonts?.madeFor(styles.styles[style] ?? {});
    const { spellings, spacing } = wordsOf(letters, (gap) => font?.addBlank(gap));
    const spaced = spacing === 0 ? style : styles.indexOf({ ...styles.styles[style], spacing });
    const str = cleanPieceText(inReadingOrder(spellings));
    return { kind: "joinedText", style: spaced, x, y, size, rot, width, str };
  });
}

function appendText(line: PaintedText, next: PaintedText): boolean {
  const { size, rot, width, em } = line;
  const turn = Math.abs(((((next.rot - rot) % 360) + 540) % 360) - 180);
  const isSameHand =
    next.style === line.style &&
    Math.abs(next.size - size) <= 0.15 * size &&
    Math.abs(next.em - em) <= 0.05 * em &&
    turn < 1;
  if (!isSameHand) return false;

  const angle = (rot * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [dx, dy] = [next.x - line.x, next.y - line.y];
  const along = dx * cos + dy * sin;
  const across = dy * cos - dx * sin;
  if (Math.abs(across) > BASELINE_DRIFT * size) return false;
  if (linkLetters(line, next, (along - width) / em)) {
    line.endsWithBlank = next.endsWithBlank;
    line.width = Math.max(width, along + next.width);
    return true;
  }
  // Some pages write the letters of such scripts one by one to the left.
  const isToTheLeft = [line, next].every(({ letters: [first] }) =>
    toTheLeft.test(first?.spelling ?? ""),
  );
  const before = { ...next, letters: [...next.letters] };
  if (!isToTheLeft || !linkLetters(before, line, -(along + next.width) / em)) return false;
  Object.assign(line, { letters: before.letters, x: next.x, y: next.y, width: width - along });
  return true;
}

/** Adds the letters of the second text to the first, when it goes on where that one ends. */
function linkLetters(first: PaintedText, { letters }: PaintedText, gap: number): boolean {
  if (gap < leastGap || gap > mostGap) return false;
  const isBehindBlank = first.endsWithBlank || letters[0]?.gap === Infinity;
  letters.forEach((letter, i) => {
    const link = i === 0 && { gap: isBehindBlank ? Infinity : gap };
    first.letters.push({ ...letter, ...link });
  });
  return true;
}

/** How much more than usual a blank leaves free, where the page has none but only a gap */
const BLANK = 0.12;
/** Titles are set wide; from here on, single letters stand beside each other. */
const WIDEST_SET = 0.4;
/** Less is kerning: stretching the text by that much is not seen. */
const LEAST_SPACING = 0.03;

/** Puts blanks between words, and tells how far apart the letters of a word stand. */
function wordsOf(
  letters: readonly WrittenLetter[],
  onBlank: (width: number) => void,
): { spellings: string[]; spacing: number } {
  const gaps = letters.slice(1).map(({ gap }) => gap);
  const middle = gaps.filter(Number.isFinite).sort((a, b) => a - b);
  const usual = middle[middle.length >> 1] ?? 0;
  // Then all letters stand apart, not only the words. Of few letters, none can tell.
  const least = middle[middle.length >> 3] ?? 0;
  const isSetWide = middle.length > 2 && least > LEAST_SPACING && usual < WIDEST_SET;
  const blankGap = BLANK + (isSetWide ? usual : 0);
  for (const gap of middle) if (gap > blankGap) onBlank(gap);
  const inWords = middle.filter((gap) => gap <= blankGap);
  const mean = inWords.reduce((sum, gap) => sum + gap, 0) / Math.max(1, inWords.length);
  return {
    spellings: letters.flatMap(({ spelling, gap }, i) =>
      i > 0 && gap > blankGap ? [" ", spelling] : spelling,
    ),
    spacing: Math.abs(mean) < LEAST_SPACING ? 0 : Math.round(mean * 100) / 100,
  };
}
