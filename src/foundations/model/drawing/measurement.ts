import { clamp } from "../geometry/clamp";
import {
  distance,
  polygonArea,
  polygonPerimeter,
  polylineLength,
  runDirections,
  vecAdd,
  vecDot,
  vecPerp,
  vecScale,
  vecSub,
} from "../geometry/planeGeometry";
import type { Annotation, ColorHex, LineEndStyle, MeasureSpec, UvPoint } from "../scene";
import { textLineHeight } from "../text/drawingFont";
import { type DisplayUnits, formatArea, formatLength } from "../text/lengths";

export const measureColor: ColorHex = "#1d4ed8";
export const measureStrokeWidth = 1;
export const measureAreaFill: ColorHex = "#60a5fa";
export const measureAreaFillOpacity = 0.18;

/** What a new measurement carries beside its points. */
export function newMeasureProps(kind: MeasureSpec["kind"]): Partial<Annotation> {
  const line = { measure: { kind }, stroke: measureColor, strokeWidth: measureStrokeWidth };
  return kind === "length"
    ? { ...line, fillNone: true }
    : { ...line, fill: measureAreaFill, fillOpacity: measureAreaFillOpacity };
}

export const lineEndStyles: readonly { value: LineEndStyle; label: string }[] = [
  { value: "arrow", label: "Arrow" },
  { value: "openArrow", label: "Open arrow" },
  { value: "tick", label: "Tick" },
  { value: "dot", label: "Dot" },
  { value: "none", label: "None" },
];

// ── Texts ───────────────────────────────────────────────────────────────────

export function measureValueText(
  measure: MeasureSpec,
  points: readonly UvPoint[],
  units: DisplayUnits,
): string {
  if (measure.kind === "length") return formatLength(polylineLength(points), units);
  const perimeter = formatLength(polygonPerimeter(points), units);
  return `${formatArea(polygonArea(points), units)}\n${perimeter} perim.`;
}

/** The measured value, or the user's own text with the value in place of each "<>". */
export function measureLabelText(
  measure: MeasureSpec,
  points: readonly UvPoint[],
  units: DisplayUnits,
): string {
  const value = measureValueText(measure, points, units);
  const ownText = measure.labelText?.trim();
  return ownText ? ownText.replaceAll("<>", () => value) : value;
}

// ── Places along the dimension line ─────────────────────────────────────────

/** The fraction of the line at which a label stands that nobody moved */
export const labelRest = 0.5;

/** The point at a fraction of the line's length; beyond 0 and 1 the end runs go on straight. */
export function pointAtFraction(
  points: readonly UvPoint[],
  fraction: number,
): { at: UvPoint; dir: UvPoint } {
  const directions = runDirections(points);
  const [first, last] = [points[0], points.at(-1)];
  const total = polylineLength(points);
  const firstDir = directions[0] ?? { u: 1, v: 0 };
  if (!first || !last) return { at: { u: 0, v: 0 }, dir: firstDir };
  if (points.length < 2 || total < 1e-9) return { at: { ...first }, dir: firstDir };

  const along = fraction * total;
  if (along <= 0) return { at: vecAdd(first, vecScale(firstDir, along)), dir: firstDir };
  let before = 0;
  for (const [i, dir] of directions.entries()) {
    const [start, end] = [points[i] as UvPoint, points[i + 1] as UvPoint];
    const run = distance(start, end);
    if (before + run >= along) return { at: vecAdd(start, vecScale(dir, along - before)), dir };
    before += run;
  }
  const lastDir = directions.at(-1) ?? firstDir;
  return { at: vecAdd(last, vecScale(lastDir, along - total)), dir: lastDir };
}

/** The fraction of the line's length nearest to a point; outside 0 to 1 beyond the ends. */
function nearestFraction(points: readonly UvPoint[], p: UvPoint): number {
  const total = polylineLength(points);
  if (points.length < 2 || total < 1e-9) return 0.5;
  let nearest = { distance: Number.POSITIVE_INFINITY, along: 0 };
  let before = 0;
  for (const [i, dir] of runDirections(points).entries()) {
    const start = points[i] as UvPoint;
    const run = distance(start, points[i + 1] as UvPoint);
    const isLast = i === points.length - 2;
    let foot = vecDot(vecSub(p, start), dir);
    if (i > 0) foot = Math.max(0, foot);
    if (!isLast) foot = Math.min(run, foot);
    const away = distance(p, vecAdd(start, vecScale(dir, foot)));
    if (away < nearest.distance - 1e-9) nearest = { distance: away, along: before + foot };
    before += run;
  }
  return nearest.along / total;
}

/** Text runs from left to right, and upwards on a plumb line, whichever way it was drawn. */
function readableDirection(dir: UvPoint): UvPoint {
  const angle = degreesOf(dir);
  return angle > 90.001 || angle <= -89.999 ? vecScale(dir, -1) : dir;
}

function degreesOf(dir: UvPoint): number {
  return (Math.atan2(dir.v, dir.u) * 180) / Math.PI;
}

export interface MeasureLabelFrame {
  center: UvPoint;
  /** Degrees, counter-clockwise. */
  rotate: number;
  /** Unit vectors along the text and towards its top. */
  across: UvPoint;
  up: UvPoint;
  /** Where a leader leaves the dimension line. */
  anchor: UvPoint;
  /** From the line to the middle of a label that nobody moved. */
  rest: number;
}

/** Where the label of a length stands: just above its line, turned with it. */
export function measureLabelFrame(
  line: readonly UvPoint[],
  { labelAlong = labelRest, labelOff = 0 }: Pick<MeasureSpec, "labelAlong" | "labelOff">,
  textHeight: number,
  lineCount = 1,
): MeasureLabelFrame {
  const { at, dir } = pointAtFraction(line, labelAlong);
  const across = readableDirection(dir);
  const up = vecPerp(across);
  const rest = textHeight * 0.35 + (textHeight * textLineHeight * lineCount) / 2;
  return {
    center: vecAdd(at, vecScale(up, rest + labelOff)),
    rotate: degreesOf(across),
    across,
    up,
    anchor: pointAtFraction(line, clamp(labelAlong, 0, 1)).at,
    rest,
  };
}

/** The placement that puts the middle of a label at a point. */
export function labelPlacementForPoint(
  line: readonly UvPoint[],
  p: UvPoint,
  textHeight: number,
  lineCount = 1,
): { labelAlong: number; labelOff: number } {
  const labelAlong = nearestFraction(line, p);
  const { up, rest } = measureLabelFrame(line, { labelAlong }, textHeight, lineCount);
  const { at } = pointAtFraction(line, labelAlong);
  return { labelAlong, labelOff: vecDot(vecSub(p, at), up) - rest };
}

/** A box turned with its text. */
interface TurnedBox {
  center: UvPoint;
  across: UvPoint;
  up: UvPoint;
  halfAcross: number;
  halfUp: number;
}

/** The point of a turned box nearest to p. */
export function clampToFrame(p: UvPoint, box: TurnedBox): UvPoint {
  const away = vecSub(p, box.center);
  const { across, up, halfAcross, halfUp } = box;
  const along = vecScale(across, clamp(vecDot(away, across), -halfAcross, halfAcross));
  const over = vecScale(up, clamp(vecDot(away, up), -halfUp, halfUp));
  return vecAdd(box.center, vecAdd(along, over));
}

// ── Typing a length ─────────────────────────────────────────────────────────

/** Gives the whole line a new length by growing or shrinking one run; later points go along. */
export function setRunLength(
  points: readonly UvPoint[],
  newLength: number,
  runIndex: number,
  units: DisplayUnits,
): { points: UvPoint[] } | { error: string } {
  if (points.length < 2) return { error: "This measurement has no length to change." };
  if (!Number.isFinite(newLength) || newLength <= 0) {
    return { error: "The length must be more than zero." };
  }
  const run = clamp(Math.round(runIndex), 0, points.length - 2);
  const [start, end] = [points[run] as UvPoint, points[run + 1] as UvPoint];
  const runLength = distance(start, end);
  if (runLength < 1e-9) {
    return { error: "That run has no length, so it has no direction to grow along." };
  }
  const others = polylineLength(points) - runLength;
  const wanted = newLength - others;
  if (wanted <= 1e-6) {
    return {
      error: `Too short. The other runs already measure ${formatLength(others, units)}.`,
    };
  }
  const move = vecScale(vecSub(end, start), wanted / runLength - 1);
  return { points: points.map((p, i) => (i > run ? vecAdd(p, move) : { ...p })) };
}
