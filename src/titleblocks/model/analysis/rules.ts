import type { Band, Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";
import type { DxfLine } from "../dxf/readDxfDrawing";
import { bandHolds, drawnTolerance, isSameLength, type PlanePoint } from "./rectangles";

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

export function findRules(lines: readonly Pick<DxfLine, "points" | "width">[]): Rules {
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

export function templateRules({ lines }: Pick<TitleBlockTemplate, "lines">): Rules {
  return findRules(
    lines.map(({ points, closed, lineWidth = 0 }) => ({
      points: closed && points.length > 2 ? [...points, ...points.slice(0, 1)] : points,
      width: lineWidth,
    })),
  );
}

/** Where the drawings of a sheet stand, and its title block with them: in the border, if any */
export function sheetRect({
  border,
  designPaper,
}: Pick<TitleBlockTemplate, "border" | "designPaper">): Rect4 {
  return border?.rect ?? [0, 0, designPaper.width, designPaper.height];
}

/** What of the rules runs inside a rectangle, or along its sides. */
export function rulesWithin(rules: Rules, [left, bottom, right, top]: Rect4): Rules {
  const within = (runs: readonly RuleSpan[], across: Band, [from, to]: Band) =>
    runs.flatMap((run) => {
      const [a0, a1] = [Math.max(run.a0, from), Math.min(run.a1, to)];
      return a1 - a0 > drawnTolerance && bandHolds(across, run.c) ? [{ ...run, a0, a1 }] : [];
    });
  return {
    horizontal: within(rules.horizontal, [bottom, top], [left, right]),
    vertical: within(rules.vertical, [left, right], [bottom, top]),
  };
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
