/*
 * Merges neighbouring marks of a page: open strokes of one style that meet end to end, and texts
 * that follow each other on one baseline. Both joiners walk their list once, compare each entry
 * only with the last one kept, and either extend that one or append, so painting order survives
 * and anything painted in between keeps two pieces apart. Thinning out the points of a straight
 * line is a separate step that neither joiner calls.
 */
import type { PaintedPath } from "./pdfPageMarks";
import { segmentEnd } from "./pdfPaths";
import { cleanPieceText, type PathSegment, type Subpath, type TextPiece } from "./pdfVector";

/**
 * PDF writers break drawings into crumbs: a curve into forty strokes, a word into letters. What
 * was one thing to the designer becomes one piece again, so that a click selects it whole.
 */

// ── Lines ────────────────────────────────────────────────────────────────────

const MEETING_DISTANCE = 1;
/** Segments up to 3 points are crumbs of a curve, whatever their direction. */
const CRUMB = 30;
/**
 * In the same units as the crumbs, so 36 points: up to here a gentle turn between two segments
 * still counts as one drawn line.
 */
const NEIGHBOUR = 360;
const GENTLE_TURN = Math.cos((25 * Math.PI) / 180);
/**
 * About 0.57 degrees, the most that two long straight segments may differ in direction.
 */
const STRAIGHT_SINE = 0.01;

/** Joins each stroke to the one before it when it carries on where that ended. */
export function joinStrokedLines(paths: readonly PaintedPath[]): PaintedPath[] {
  const joined: PaintedPath[] = [];
  for (const path of paths) {
    const before = joined.at(-1);
    const line = openStroke(path);
    const previous = before?.style === path.style ? openStroke(before) : null;
    // This extends the segment list of the path already kept, so the subpaths passed in are
    // changed as well.
    if (line && previous && extendLine(previous, line)) continue;
    joined.push(path);
  }
  return joined;
}

function openStroke({ filled, subpaths }: PaintedPath): Subpath | null {
  const [line] = subpaths;
  // Filled, closed or compound paths do not take part, and one of them in the list ends the chain.
  return !filled && subpaths.length === 1 && line && !line.closed ? line : null;
}

function extendLine(line: Subpath, next: Subpath): boolean {
  const end = lineEnd(line);
  const nextEnd = lineEnd(next);
  let continuation: Subpath | null = null;
  // The next stroke may also have been drawn towards the end of this one; then it is turned round
  // first. The start of the line is not tried.
  if (isMeeting(end, [next.x, next.y])) continuation = next;
  else if (isMeeting(end, nextEnd)) continuation = reversedLine(next);
  const first = continuation?.segments[0];
  if (!continuation || !first || !canContinueLine(line, first, [continuation.x, continuation.y])) {
    return false;
  }
  // The start point of the continuation is dropped: its first segment now runs from the old end,
  // at most one unit away on each axis.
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

/**
 * Each segment takes the start of its predecessor as its end, and curves swap their control
 * points. From (0,0) over (10,0) to (10,5) becomes a start at (10,5) with segments to (10,0) and
 * (0,0).
 */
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
  // Segments without length leave here too, so the divisions below never meet a zero.
  if (lengthA <= CRUMB || lengthB <= CRUMB) return true;

  const cosine = (a[0] * b[0] + a[1] * b[1]) / (lengthA * lengthB);
  const isGentle = cosine >= GENTLE_TURN;
  if (isGentle && Math.max(lengthA, lengthB) <= NEIGHBOUR) return true;
  const curves = [last, next].filter((segment) => segment.length > 2).length;
  // Beyond the neighbour length, a curve joins only another curve, and a straight segment only one
  // that runs on almost exactly: (400,0) then (400,3) has a sine of 0.0075 and joins, (400,5) with
  // 0.0125 does not. The cosine keeps out lines that fold back.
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
  // Points are measured from the last one kept, not from one just dropped. The final point has no
  // successor and stays.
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
  // A point beyond either end is the tip of a spike and must stay.
  return across < OFF_LINE && along > 0 && along < length;
}

// ── Texts ────────────────────────────────────────────────────────────────────

export interface TextRun extends TextPiece {
  style: number;
}

/** Shares of the font size */
const WORD_GAP = 0.2;
/**
 * For a size of 100, a gap from -30 to 80 joins, and above 20 a blank goes in between.
 */
const MOST_GAP = 0.8;
const MOST_OVERLAP = 0.3;
const BASELINE_DRIFT = 0.2;

/** Joins each text to the one before it when both stand on one line, and cleans the result. */
export function joinTextRuns(runs: readonly TextRun[]): TextRun[] {
  const joined: TextRun[] = [];
  for (const run of runs) {
    const line = joined.at(-1);
    if (!line || !appendText(line, run)) joined.push({ ...run });
  }
  // Cleaning waits until all is joined, so runs that it would empty can still take part in
  // joining.
  return joined
    .map((run) => ({ ...run, str: cleanPieceText(run.str) }))
    .filter(({ str }) => str !== "");
}

function appendText(line: TextRun, next: TextRun): boolean {
  const { size, rot, width } = line;
  // Folds the difference into 0 to 180 degrees: 359.5 and 0.2 are 0.7 apart, not 359.3.
  const turn = Math.abs(((((next.rot - rot) % 360) + 540) % 360) - 180);
  const isSameHand =
    next.style === line.style && Math.abs(next.size - size) <= 0.15 * size && turn < 1;
  if (!isSameHand) return false;

  const angle = (rot * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [dx, dy] = [next.x - line.x, next.y - line.y];
  // The offset is turned into the writing direction, so the same limits hold for rotated text.
  const along = dx * cos + dy * sin;
  const across = dy * cos - dx * sin;
  const gap = along - width;
  const isNext = gap >= -MOST_OVERLAP * size && gap <= MOST_GAP * size;
  if (!isNext || Math.abs(across) > BASELINE_DRIFT * size) return false;

  const needsBlank = gap > WORD_GAP * size && !/\s$/.test(line.str) && !/^\s/.test(next.str);
  line.str += (needsBlank ? " " : "") + next.str;
  // A text that overlaps may end before the line does; the width must not shrink then.
  line.width = Math.max(width, along + next.width);
  return true;
}
