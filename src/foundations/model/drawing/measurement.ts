import type { Box } from "../geometry/boxResize";
import {
  offsetPolyline,
  pointInPolygon,
  polygonArea,
  polygonCentroid,
  polygonPerimeter,
  polylineLength,
  runDirections,
  vecAdd,
  vecDot,
  vecNormalize,
  vecPerp,
  vecScale,
  vecSub,
} from "../geometry/planeGeometry";
import type { Annotation, ColorHex, Id, LineEndStyle, MeasureSpec, UvPoint } from "../scene";
import { textLineHeight, widestLineWidth } from "../text/drawingFont";
import { type DisplayUnits, formatArea, formatLength } from "../text/lengths";
import { textHeightInches } from "../text/textSizes";
import type { DrawPrimitive, LabelPrimitive, LineStyle, PolylinePrimitive } from "./drawPrimitives";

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

interface MeasureLabelFrame {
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
  { labelAlong = 0.5, labelOff = 0 }: Pick<MeasureSpec, "labelAlong" | "labelOff">,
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
    anchor: pointAtFraction(line, Math.max(0, Math.min(1, labelAlong))).at,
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
function clampToFrame(p: UvPoint, box: TurnedBox): UvPoint {
  const away = vecSub(p, box.center);
  const clamp = (value: number, half: number) => Math.max(-half, Math.min(half, value));
  const along = vecScale(box.across, clamp(vecDot(away, box.across), box.halfAcross));
  const over = vecScale(box.up, clamp(vecDot(away, box.up), box.halfUp));
  return vecAdd(box.center, vecAdd(along, over));
}

// ── Drawing ─────────────────────────────────────────────────────────────────

interface MeasurementInput
  extends Pick<Annotation, "stroke" | "strokeStyle" | "fill" | "fillNone" | "capScale"> {
  id: Id;
  ownerId: Id;
  /** The measured points in the drawing, not relative to the box. */
  points: readonly UvPoint[];
  measure: MeasureSpec;
  units: DisplayUnits;
  box: Box;
  textSize?: number;
  textScale?: number;
}

/** Shapes of a measurement, from the bottom up; the first makes the whole box pickable. */
export function drawMeasurement(input: MeasurementInput): DrawPrimitive[] {
  const { id, ownerId, points, measure, box } = input;
  const hitBox: DrawPrimitive = {
    kind: "rect",
    id: `ann-measure-box-${id}`,
    layer: "ANNOTATION",
    style: "solid",
    x: box.x,
    y: box.y,
    w: Math.max(box.w, 0.25),
    h: Math.max(box.h, 0.25),
    hitOnly: true,
    boundsOnly: true,
    componentId: ownerId,
  };
  if (points.length < (measure.kind === "area" ? 3 : 2)) return [hitBox];
  const pen = measurePen(input);
  return [hitBox, ...(measure.kind === "area" ? drawArea(input, pen) : drawLength(input, pen))];
}

/** What all shapes of one measurement share. */
interface MeasurePen {
  ink: string;
  style: LineStyle;
  text: string;
  textHeight: number;
  lineCount: number;
  textWidth: number;
}

function measurePen(input: MeasurementInput): MeasurePen {
  const textHeight = textHeightInches(input.textSize, input.textScale);
  const text = measureLabelText(input.measure, input.points, input.units);
  const lines = text.split("\n");
  return {
    ink: input.stroke ?? measureColor,
    style: input.strokeStyle ?? "solid",
    text,
    textHeight,
    lineCount: lines.length,
    textWidth: widestLineWidth(lines, textHeight),
  };
}

function drawArea(input: MeasurementInput, pen: MeasurePen): DrawPrimitive[] {
  const { id, ownerId, points, measure, fill, fillNone } = input;
  const middle = polygonCentroid(points);
  const shift = measure.labelShift ?? { u: 0, v: 0 };
  const center = vecAdd(middle, shift);
  const face: DrawPrimitive = {
    kind: "polygon",
    id: `ann-measure-area-${id}`,
    layer: "ANNOTATION",
    points: points.map((p) => ({ ...p })),
    style: pen.style,
    stroke: pen.ink,
    highlightId: ownerId,
  };
  if (!fillNone) face.fill = fill ?? measureAreaFill;
  // A fill of the user's own takes the opacity that the user gave it.
  if (!fillNone && !fill) face.fillOpacity = measureAreaFillOpacity;

  const needsLeader =
    !pointInPolygon(center, points) && Math.hypot(shift.u, shift.v) > 0.5 * pen.textHeight;
  const upright = { center, across: { u: 1, v: 0 }, up: { u: 0, v: 1 } };
  const label = measureLabel(input, pen, { center, rotate: 0 });
  if (!needsLeader) return [face, label];
  return [face, measureLeader(input, pen, [middle, labelEdge(middle, upright, pen)]), label];
}

function drawLength(input: MeasurementInput, pen: MeasurePen): DrawPrimitive[] {
  const { id, ownerId, points, measure, capScale } = input;
  const line = offsetPolyline(points, measure.offset ?? 0);
  const owner = { kind: "component", id: ownerId } as const;
  const dimensionLine: PolylinePrimitive = {
    kind: "polyline",
    id: `ann-measure-line-${id}`,
    layer: "ANNOTATION",
    points: line,
    style: pen.style,
    stroke: pen.ink,
    owner,
  };

  const shapes: DrawPrimitive[] = [...witnessLines(input, pen, line), dimensionLine];
  const [first, last] = [line[0] as UvPoint, line.at(-1) as UvPoint];
  const directions = runDirections(line);
  const cap = {
    overall: vecNormalize(vecSub(last, first)),
    size: pen.textHeight * (capScale && capScale > 0 ? capScale : 1),
    color: pen.ink,
    highlightId: ownerId,
  };
  const outwardAtStart = vecScale(directions[0] as UvPoint, -1);
  const outwardAtEnd = directions.at(-1) as UvPoint;
  const [startEnd, endEnd] = [measure.startEnd ?? "arrow", measure.endEnd ?? "arrow"];
  drawEndCap(shapes, `ann-measure-end-s-${id}`, startEnd, {
    ...cap,
    at: first,
    outward: outwardAtStart,
  });
  drawEndCap(shapes, `ann-measure-end-e-${id}`, endEnd, {
    ...cap,
    at: last,
    outward: outwardAtEnd,
  });

  const frame = measureLabelFrame(line, measure, pen.textHeight, pen.lineCount);
  const { labelAlong = 0.5, labelOff = 0 } = measure;
  const wasMovedAway =
    Math.abs(labelOff) > 0.6 * pen.textHeight || labelAlong < 0 || labelAlong > 1;
  const edge = labelEdge(frame.anchor, frame, pen);
  if (wasMovedAway && distance(edge, frame.anchor) > 0.3 * pen.textHeight) {
    shapes.push(measureLeader(input, pen, [frame.anchor, edge]));
  }
  shapes.push(measureLabel(input, pen, frame));
  return shapes;
}

/**
 * From each measured point to the shifted dimension line, starting a little off the point and
 * ending a little past the line.
 */
function witnessLines(
  { id, ownerId, points, measure }: MeasurementInput,
  { ink, textHeight }: MeasurePen,
  line: readonly UvPoint[],
): DrawPrimitive[] {
  if (Math.abs(measure.offset ?? 0) <= 1e-6) return [];
  return points.flatMap((measured, i) => {
    const shifted = line[i] as UvPoint;
    const length = distance(measured, shifted);
    if (length < 1e-6) return [];
    const dir = vecScale(vecSub(shifted, measured), 1 / length);
    const gap = 0.3 * Math.min(textHeight, length);
    return {
      kind: "polyline",
      id: `ann-measure-wit-${id}-${i}`,
      layer: "ANNOTATION",
      points: [
        vecAdd(measured, vecScale(dir, gap)),
        vecAdd(shifted, vecScale(dir, 0.45 * textHeight)),
      ],
      style: "solid",
      stroke: ink,
      owner: { kind: "component", id: ownerId },
    } satisfies DrawPrimitive;
  });
}

function measureLabel(
  { id, ownerId }: MeasurementInput,
  pen: MeasurePen,
  { center, rotate }: { center: UvPoint; rotate: number },
): LabelPrimitive {
  const { text, textHeight, lineCount, textWidth, ink } = pen;
  const label: LabelPrimitive = {
    kind: "label",
    id: `ann-measure-lbl-${id}`,
    layer: "ANNOTATION",
    text,
    at: center,
    anchor: "middle",
    color: ink,
    owner: { kind: "component", id: ownerId },
    interactive: true,
    size: { w: textWidth + 0.4 * textHeight, h: textHeight * textLineHeight * lineCount },
    heightIn: textHeight,
  };
  if (Math.abs(rotate) > 1e-6) label.rotate = rotate;
  return label;
}

function measureLeader(
  { id, ownerId }: MeasurementInput,
  { ink }: MeasurePen,
  points: [from: UvPoint, to: UvPoint],
): DrawPrimitive {
  return {
    kind: "polyline",
    id: `ann-measure-leader-${id}`,
    layer: "ANNOTATION",
    points,
    style: "solid",
    stroke: ink,
    highlightId: ownerId,
  };
}

/** Where a leader that comes from p meets the label. */
function labelEdge(
  p: UvPoint,
  { center, across, up }: Pick<MeasureLabelFrame, "center" | "across" | "up">,
  { textHeight, lineCount, textWidth }: MeasurePen,
): UvPoint {
  const blockHeight = textHeight * textLineHeight * lineCount;
  return clampToFrame(p, {
    center,
    across,
    up,
    halfAcross: textWidth / 2 + 0.2 * textHeight,
    halfUp: blockHeight / 2 + 0.15 * textHeight,
  });
}

interface EndCap {
  at: UvPoint;
  /** Unit vector out of the line at this end. */
  outward: UvPoint;
  /** Unit vector from the line's first point to its last. */
  overall: UvPoint;
  size: number;
  color: string;
  highlightId: Id;
}

/** Adds the mark at one end of a dimension line. */
function drawEndCap(
  list: DrawPrimitive[],
  id: string,
  style: LineEndStyle,
  { at, outward, overall, size, color, highlightId }: EndCap,
): void {
  const common = { id, layer: "ANNOTATION", style: "solid", stroke: color, highlightId } as const;
  const filled = { fill: color, fillOpacity: 1 };
  switch (style) {
    case "none":
      return;
    case "arrow":
    case "openArrow": {
      const base = vecSub(at, vecScale(outward, size));
      const side = vecScale(vecPerp(outward), 0.3 * size);
      const [left, right] = [vecAdd(base, side), vecSub(base, side)];
      if (style === "arrow") {
        list.push({ kind: "polygon", ...common, ...filled, points: [at, left, right] });
      } else list.push({ kind: "polyline", ...common, points: [left, at, right] });
      return;
    }
    case "tick": {
      // Both ticks of a line lean the same way, so they follow the line as a whole.
      const slant = vecScale(vecNormalize(vecAdd(overall, vecPerp(overall))), 0.45 * size);
      const points = [vecSub(at, slant), vecAdd(at, slant)];
      list.push({ kind: "polyline", ...common, strokeWidth: 2, points });
      return;
    }
    default: {
      const [x, y, w] = [at.u - 0.2 * size, at.v - 0.2 * size, 0.4 * size];
      list.push({ kind: "ellipse", ...common, ...filled, x, y, w, h: w });
    }
  }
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
  const run = Math.max(0, Math.min(Math.round(runIndex), points.length - 2));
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

function distance(a: UvPoint, b: UvPoint): number {
  return Math.hypot(a.u - b.u, a.v - b.v);
}
