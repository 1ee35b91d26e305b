import type { Box } from "../../../foundations/model/geometry/boxes";
import { unionBounds } from "../../../foundations/model/geometry/planeGeometry";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";

/** A line that shows what a moved box lines up with. */
export interface GuideLine {
  from: UvPoint;
  to: UvPoint;
}

export interface GuideSnap {
  du: number;
  dv: number;
  guides: GuideLine[];
}

interface GuideOptions {
  /** In model inches */
  tolerance: number;
  /** The left edge also snaps to zero, which is the wall. The bottom one always does: that is the floor. */
  leftToZero?: boolean;
}

const ZERO: Box = { x: 0, y: 0, w: 0, h: 0 };

/**
 * Moves a box so that an edge or its centre lines up with an edge or the centre of another one.
 * The guides are for drawing while the box stays there.
 */
export function snapBoxToGuides(
  box: Box,
  others: readonly Box[],
  move: { du: number; dv: number },
  { tolerance, leftToZero = false }: GuideOptions,
): GuideSnap {
  const reachesZero = (edge: number, travel: number) =>
    Math.abs(edge + travel) <= tolerance && !(isZero(edge + travel) && isZero(travel));
  const meetsLeft = leftToZero && reachesZero(box.x, move.du);
  const across = nearestLine(spanX(box), (meetsLeft ? [...others, ZERO] : others).map(asX), {
    travel: move.du,
    tolerance,
  });
  // The floor wins over whatever stands on it.
  const up = reachesZero(box.y, move.dv)
    ? { travel: -box.y, line: 0, other: ZERO }
    : nearestLine(spanY(box), others.map(asY), { travel: move.dv, tolerance });

  const du = across?.travel ?? move.du;
  const dv = up?.travel ?? move.dv;
  const moved = { ...box, x: box.x + du, y: box.y + dv };
  const guides: GuideLine[] = [];
  if (across) {
    const [low, high] = overhang(spanY(moved), spanY(across.other));
    guides.push({ from: { u: across.line, v: low }, to: { u: across.line, v: high } });
  }
  if (up) {
    const [left, right] = overhang(spanX(moved), spanX(up.other));
    guides.push({ from: { u: left, v: up.line }, to: { u: right, v: up.line } });
  }
  return { du, dv, guides };
}

function isZero(value: number): boolean {
  return Math.abs(value) < 1e-6;
}

// ── One axis at a time ───────────────────────────────────────────────────────

interface Span {
  start: number;
  length: number;
}

const spanX = ({ x, w }: Box): Span => ({ start: x, length: w });
const spanY = ({ y, h }: Box): Span => ({ start: y, length: h });
const asX = (box: Box) => ({ box, span: spanX(box) });
const asY = (box: Box) => ({ box, span: spanY(box) });

/** Both edges and the middle */
function linesOf({ start, length }: Span): number[] {
  return [start, start + length / 2, start + length];
}

interface LineUp {
  /** The move that makes the lines meet */
  travel: number;
  line: number;
  other: Box;
}

/** The smallest correction within the tolerance; the later of two equal ones. */
function nearestLine(
  span: Span,
  others: readonly { box: Box; span: Span }[],
  { travel, tolerance }: { travel: number; tolerance: number },
): LineUp | null {
  let best: LineUp | null = null;
  let least = tolerance;
  for (const other of others) {
    for (const line of linesOf(other.span)) {
      for (const own of linesOf(span)) {
        const gap = line - (own + travel);
        if (Math.abs(gap) > least) continue;
        least = Math.abs(gap);
        best = { travel: travel + gap, line, other: other.box };
      }
    }
  }
  return best;
}

const OVERHANG = 2;

function overhang(a: Span, b: Span): [low: number, high: number] {
  const low = Math.min(a.start, b.start) - OVERHANG;
  return [low, Math.max(a.start + a.length, b.start + b.length) + OVERHANG];
}

// ── A background on its page ─────────────────────────────────────────────────

interface PageSnap extends GuideSnap {
  /** It stands in the middle of the page on both axes. */
  home: boolean;
}

/** Moves a background so that it is centred on its page or touches the page's edges. */
export function snapBackgroundToPage(
  background: UvBounds,
  page: UvBounds,
  { du, dv, tolerance }: { du: number; dv: number; tolerance: number },
): PageSnap {
  const u = nearestEdgeSnap(
    { min: background.minU + du, max: background.maxU + du },
    { min: page.minU, max: page.maxU },
    tolerance,
  );
  const v = nearestEdgeSnap(
    { min: background.minV + dv, max: background.maxV + dv },
    { min: page.minV, max: page.maxV },
    tolerance,
  );
  const move = { du: withoutNoise(du + (u?.by ?? 0)), dv: withoutNoise(dv + (v?.by ?? 0)) };
  const moved = {
    minU: background.minU + move.du,
    maxU: background.maxU + move.du,
    minV: background.minV + move.dv,
    maxV: background.maxV + move.dv,
  };
  const { minU, maxU, minV, maxV } = unionBounds(moved, page);
  const guides: GuideLine[] = [];
  if (u) guides.push({ from: { u: u.at, v: minV }, to: { u: u.at, v: maxV } });
  if (v) guides.push({ from: { u: minU, v: v.at }, to: { u: maxU, v: v.at } });
  return { ...move, guides, home: Boolean(u?.isCentred && v?.isCentred) };
}

interface Range {
  min: number;
  max: number;
}

interface EdgeSnap {
  by: number;
  /** The line of the page */
  at: number;
  isCentred: boolean;
}

/** The smallest correction within the tolerance; centring wins over equal ones. */
function nearestEdgeSnap(span: Range, page: Range, tolerance: number): EdgeSnap | null {
  const middle = ({ min, max }: Range) => (min + max) / 2;
  const lines: [own: number, at: number][] = [
    [middle(span), middle(page)],
    [span.min, page.min],
    [span.max, page.max],
    [span.min, page.max],
    [span.max, page.min],
  ];
  let best: EdgeSnap | null = null;
  for (const [i, [own, at]] of lines.entries()) {
    const by = at - own;
    const isBetter = !best || Math.abs(by) < Math.abs(best.by) - 1e-9;
    if (Math.abs(by) <= tolerance && isBetter) best = { by, at, isCentred: i === 0 };
  }
  return best;
}

function withoutNoise(value: number): number {
  return Math.abs(value) < 1e-9 ? 0 : value;
}
