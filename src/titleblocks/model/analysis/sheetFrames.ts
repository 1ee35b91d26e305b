import type { Band, Rect4 } from "../../../foundations/model/scene";
import type { DxfText } from "../dxf/dxfText";
import { drawnTolerance, rectHolds } from "./rectangles";
import type { RuleSpan, Rules } from "./rules";

/**
 * The frames round a drawing stand in each other: the edge of the paper, a margin with the marks of
 * its zones, and the border, in which the sheet's drawings and its title block stand.
 */

export interface DrawnFrame {
  rect: Rect4;
  lineWidth: number;
}

/** A side may have gaps, for marks at its middle. */
const SIDE_PART = 0.9;
/** Of the drawing: smaller frames stand round a part of it. */
const FRAME_PART = 0.75;
const SMALLEST_FRAME = 6;
/** From the outside: sheets have three or four frames, but a drawing may be ruled all over. */
const MOST_SIDES = 8;
const THINNEST_BORDER = 0.005;

/** The rectangles that run round the drawing, largest first. */
export function findFrames({ horizontal, vertical }: Rules, extents: Rect4): DrawnFrame[] {
  const [left, bottom, right, top] = extents;
  const widths = frameBands(sideRules(vertical, top - bottom), [left, right]);
  const heights = frameBands(sideRules(horizontal, right - left), [bottom, top]);
  const frames = widths.flatMap(([low, high]) =>
    heights.flatMap(([lower, upper]) => {
      const isDrawn =
        runsAlongSide(low.rules, [lower.c, upper.c]) &&
        runsAlongSide(high.rules, [lower.c, upper.c]) &&
        runsAlongSide(lower.rules, [low.c, high.c]) &&
        runsAlongSide(upper.rules, [low.c, high.c]);
      if (!isDrawn) return [];
      const sides = [low, high, lower, upper].flatMap(({ rules }) => rules);
      const lineWidth = Math.max(THINNEST_BORDER, ...sides.map(({ w }) => w));
      return [{ rect: [low.c, lower.c, high.c, upper.c] as Rect4, lineWidth }];
    }),
  );
  const area = ({ rect: [x0, y0, x1, y1] }: DrawnFrame) => (x1 - x0) * (y1 - y0);
  return frames.sort((a, b) => area(b) - area(a));
}

interface FrameSide {
  c: number;
  /** All runs at this position */
  rules: RuleSpan[];
}

function sideRules(rules: readonly RuleSpan[], length: number): FrameSide[] {
  const sides = new Map<number, RuleSpan[]>();
  for (const rule of rules) {
    const side = sides.get(rule.c);
    if (side) side.push(rule);
    else sides.set(rule.c, [rule]);
  }
  return [...sides]
    .map(([c, runs]) => ({ c, rules: runs }))
    .filter(
      (side) => lengthWithin(side.rules, [-Infinity, Infinity]) >= SIDE_PART * FRAME_PART * length,
    );
}

function frameBands(sides: readonly FrameSide[], [from, to]: Band): [FrameSide, FrameSide][] {
  const least = Math.max(SMALLEST_FRAME, FRAME_PART * (to - from));
  return sides.slice(0, MOST_SIDES).flatMap((low) =>
    sides
      .slice(-MOST_SIDES)
      .filter((high) => high.c - low.c > least)
      .map((high): [FrameSide, FrameSide] => [low, high]),
  );
}

function runsAlongSide(rules: readonly RuleSpan[], side: Band): boolean {
  return lengthWithin(rules, side) >= SIDE_PART * (side[1] - side[0]);
}

function lengthWithin(rules: readonly RuleSpan[], [from, to]: Band): number {
  const lengths = rules.map(({ a0, a1 }) => Math.min(a1, to) - Math.max(a0, from));
  return lengths.reduce((sum, length) => sum + Math.max(0, length), 0);
}

/** The innermost frame that has all texts in it, but for marks of zones */
export function findBorder(
  frames: readonly DrawnFrame[],
  texts: readonly Pick<DxfText, "text" | "x" | "y">[],
): DrawnFrame | null {
  const holdsTexts = ({ rect }: DrawnFrame) =>
    texts.every(({ text, x, y }) => rectHolds(grown(rect, NOTE_REACH), [x, y]) || isZoneMark(text));
  return frames.reduce<DrawnFrame | null>(
    (border, frame) =>
      !border || (isInside(frame.rect, border.rect) && holdsTexts(frame)) ? frame : border,
    null,
  );
}

/** Plotters and file names stamp themselves right beside the border. */
const NOTE_REACH = 0.3;

function isZoneMark(text: string): boolean {
  return /^[\p{L}\d]{1,2}$/u.test(text.trim());
}

function isInside(inner: Rect4, outer: Rect4): boolean {
  const [left, bottom, right, top] = grown(inner, drawnTolerance);
  return left > outer[0] && bottom > outer[1] && right < outer[2] && top < outer[3];
}

function grown([left, bottom, right, top]: Rect4, by: number): Rect4 {
  return [left - by, bottom - by, right + by, top + by];
}
