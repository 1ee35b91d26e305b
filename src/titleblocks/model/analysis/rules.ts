import type { Rect4 } from "../../../foundations/model/scene";
import type { DxfLine } from "../dxf/readDxfDrawing";
import { drawnTolerance, isSameLength, type PlanePoint } from "./rectangles";

/** A straight run along one axis, however many pieces it was drawn in. */
export interface RuleSpan {
  /** Across the run: y of a horizontal one, x of a vertical one */
  c: number;
  /** Along the run */
  a0: number;
  a1: number;
  /** The widest line in it */
  w: number;
}

/** Both lists in the order of their positions */
export interface Rules {
  horizontal: RuleSpan[];
  vertical: RuleSpan[];
}

export function findRules(lines: readonly DxfLine[]): Rules {
  const horizontal: RuleSpan[] = [];
  const vertical: RuleSpan[] = [];
  for (const { points, width } of lines) {
    for (let i = 1; i < points.length; i++) {
      const [x0, y0] = points[i - 1] as PlanePoint;
      const [x1, y1] = points[i] as PlanePoint;
      const [across, up] = [Math.abs(x1 - x0), Math.abs(y1 - y0)];
      if (up < drawnTolerance && across > drawnTolerance) {
        horizontal.push({ c: (y0 + y1) / 2, a0: Math.min(x0, x1), a1: Math.max(x0, x1), w: width });
      } else if (across < drawnTolerance && up > drawnTolerance) {
        vertical.push({ c: (x0 + x1) / 2, a0: Math.min(y0, y1), a1: Math.max(y0, y1), w: width });
      }
    }
  }
  return { horizontal: mergeRules(horizontal), vertical: mergeRules(vertical) };
}

function mergeRules(segments: readonly RuleSpan[]): RuleSpan[] {
  const clusters: RuleSpan[][] = [];
  for (const segment of segments.toSorted((a, b) => a.c - b.c)) {
    const cluster = clusters.at(-1);
    if (cluster?.[0] && isSameLength(segment.c, cluster[0].c)) cluster.push(segment);
    else clusters.push([segment]);
  }
  return clusters.flatMap(joinedRuns);
}

/** Segments at one position; those that meet become one run. */
function joinedRuns(cluster: RuleSpan[]): RuleSpan[] {
  const runs: RuleSpan[] = [];
  const position = cluster[0]?.c ?? 0;
  for (const { a0, a1, w } of cluster.sort((a, b) => a.a0 - b.a0)) {
    const run = runs.at(-1);
    if (run && a0 <= run.a1 + drawnTolerance) {
      run.a1 = Math.max(run.a1, a1);
      run.w = Math.max(run.w, w);
    } else {
      runs.push({ c: position, a0, a1, w });
    }
  }
  return runs;
}

/** Whether a run reaches from one point to the other along its own axis. */
export function ruleCovers({ a0, a1 }: RuleSpan, from: number, to: number): boolean {
  return a0 <= from + drawnTolerance && a1 >= to - drawnTolerance;
}

// ── The border of the sheet ──────────────────────────────────────────────────

export interface DrawnBorder {
  rect: Rect4;
  lineWidth: number;
}

/** A side may have gaps, for marks at its middle. */
const SIDE_PART = 0.9;
const SMALLEST_BORDER = 6;
const THINNEST_BORDER = 0.005;

/** The outermost rectangle of the drawing, when all its sides are drawn. */
export function findBorder({ horizontal, vertical }: Rules, extents: Rect4): DrawnBorder | null {
  const [left, bottom, right, top] = extents;
  const [width, height] = [right - left, top - bottom];
  if (width <= SMALLEST_BORDER || height <= SMALLEST_BORDER) return null;
  const sideAt = (rules: RuleSpan[], position: number, length: number) =>
    rules.filter(({ c, a0, a1 }) => isSameLength(c, position) && a1 - a0 >= SIDE_PART * length);
  const sides = [
    sideAt(vertical, left, height),
    sideAt(vertical, right, height),
    sideAt(horizontal, bottom, width),
    sideAt(horizontal, top, width),
  ];
  if (sides.some((rules) => rules.length === 0)) return null;
  const lineWidth = Math.max(THINNEST_BORDER, ...sides.flat().map(({ w }) => w));
  return { rect: extents, lineWidth };
}

// ── Cells ────────────────────────────────────────────────────────────────────

/** The ruled box around a point; without a rule on a side it reaches to the edge of the drawing. */
export function cellAround([x, y]: PlanePoint, rules: Rules, extents: Rect4): Rect4 {
  const [left, bottom, right, top] = extents;
  return [
    Math.max(left, nearestRule(rules.vertical, [x, y], -1)),
    Math.max(bottom, nearestRule(rules.horizontal, [y, x], -1)),
    Math.min(right, nearestRule(rules.vertical, [x, y], 1)),
    Math.min(top, nearestRule(rules.horizontal, [y, x], 1)),
  ];
}

/** Position of the first rule on one side; the point is given across the rules, then along them. */
function nearestRule(
  rules: readonly RuleSpan[],
  [across, along]: PlanePoint,
  direction: 1 | -1,
): number {
  // A plain loop: each text asks four times, and a drawing may hold thousands of both.
  for (let i = direction > 0 ? 0 : rules.length - 1; ; i += direction) {
    const rule = rules[i];
    if (!rule) return direction * Infinity;
    const isOnSide = (rule.c - across) * direction > drawnTolerance;
    if (isOnSide && ruleCovers(rule, along, along)) return rule.c;
  }
}
