/*
 * Turns a measured length or area into a flat list of shapes, ordered so that later ones lie on
 * top. The input is first reduced to a pen, which holds the ink, the label text and its
 * dimensions, and then goes down either the area or the length path. Both paths end with the
 * label, preceded by a leader if the label stands far enough from its place. Gaps, caps and
 * thresholds are multiples of the text height, so the whole measurement scales with its text.
 */
import type { Box } from "../geometry/boxes";
import {
  distance,
  offsetPolyline,
  pointInPolygon,
  polygonCentroid,
  polylineLength,
  runDirections,
  vecAdd,
  vecNormalize,
  vecPerp,
  vecScale,
  vecSub,
} from "../geometry/planeGeometry";
import type { Annotation, Id, LineEndStyle, MeasureSpec, UvPoint } from "../scene";
import { textLineHeight, widestLineWidth } from "../text/drawingFont";
import type { DisplayUnits } from "../text/lengths";
import { textHeightInches } from "../text/textSizes";
import type { DrawPrimitive, LabelPrimitive, LineStyle, PolylinePrimitive } from "./drawPrimitives";
import {
  clampToFrame,
  labelRest,
  type MeasureLabelFrame,
  measureAreaFill,
  measureAreaFillOpacity,
  measureColor,
  measureLabelFrame,
  measureLabelText,
} from "./measurement";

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
  // The minimum of 0.25 keeps a box without width or height, as of a level or plumb length, large
  // enough to press.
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
  // Too few points to measure still give the pick box, so the item can be selected; the code below
  // relies on this check for its first and last points.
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

/**
 * Works out the text once, because the label's press box, the leader's end and the end caps all
 * depend on its height or line count.
 */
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
  // The highlightId is what ties a polygon to the selection: primitiveState looks at no other id
  // for this kind.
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

  // A leader needs both: the label's centre outside the area, and a shift of more than half the
  // text height. In a narrow or concave area the centroid itself may lie outside, and an unshifted
  // label then gets no leader.
  const needsLeader =
    !pointInPolygon(center, points) && Math.hypot(shift.u, shift.v) > 0.5 * pen.textHeight;
  // The label of an area isn't turned, so its frame is simply the axes of the drawing.
  const upright = { center, across: { u: 1, v: 0 }, up: { u: 0, v: 1 } };
  const label = measureLabel(input, pen, { center, rotate: 0 });
  if (!needsLeader) return [face, label];
  return [face, measureLeader(input, pen, [middle, labelEdge(middle, upright, pen)]), label];
}

function drawLength(input: MeasurementInput, pen: MeasurePen): DrawPrimitive[] {
  const { id, ownerId, points, measure, capScale } = input;
  // Must keep one point per measured point, in the same order: witnessLines pairs the two lists by
  // index.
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

  // The list holds dimensionLine itself, not a copy, so the tails that the loop below adds to its
  // points still show.
  const shapes: DrawPrimitive[] = [...witnessLines(input, pen, line), dimensionLine];
  const directions = runDirections(line);
  // A cap scale of zero or less counts as 1.
  const size = pen.textHeight * (capScale && capScale > 0 ? capScale : 1);
  const cap = { size, color: pen.ink, highlightId: ownerId };
  // The place picks the first or last point and run; the side turns the run's direction so that it
  // leads out of the line, which at the start means against the run.
  const ends = [
    { id: `ann-measure-end-s-${id}`, style: measure.startEnd ?? "arrow", place: 0, side: -1 },
    { id: `ann-measure-end-e-${id}`, style: measure.endEnd ?? "arrow", place: -1, side: 1 },
  ] as const;
  const arrows = ends.filter(({ style }) => style === "arrow" || style === "openArrow");
  // Without room between them, arrows would make a bow tie: they point at the line from outside.
  const pointsInwards = line.length === 2 && polylineLength(line) < (arrows.length + 0.5) * size;
  for (const end of ends) {
    // Read from line, not from dimensionLine.points, which may already have a tail at its start.
    const at = line.at(end.place) as UvPoint;
    const outward = vecScale(directions.at(end.place) as UvPoint, end.side);
    const isOutside = pointsInwards && arrows.includes(end);
    if (isOutside) {
      // The tail is twice the cap size, so half of it still shows behind an arrow that sits
      // outside.
      const tail = vecAdd(at, vecScale(outward, 2 * size));
      dimensionLine.points =
        end.side < 0 ? [tail, ...dimensionLine.points] : [...dimensionLine.points, tail];
    }
    drawEndCap(shapes, end.id, end.style, {
      ...cap,
      at,
      outward: isOutside ? vecScale(outward, -1) : outward,
    });
  }

  // Takes the line without its tails, so that arrows standing outside don't shift the label.
  const frame = measureLabelFrame(line, measure, pen.textHeight, pen.lineCount);
  const { labelAlong = labelRest, labelOff = 0 } = measure;
  // Along the line, 0 to 1 is between its ends; beyond that, or more than 0.6 of the text height
  // off its usual place, the label counts as moved away.
  const wasMovedAway =
    Math.abs(labelOff) > 0.6 * pen.textHeight || labelAlong < 0 || labelAlong > 1;
  const edge = labelEdge(frame.anchor, frame, pen);
  // Drops a leader that would be too short to read as one, at most 1.8 for a text height of 6.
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
  // Without a shift the dimension line runs through the measured points and there is nothing to
  // connect.
  if (Math.abs(measure.offset ?? 0) <= 1e-6) return [];
  return points.flatMap((measured, i) => {
    const shifted = line[i] as UvPoint;
    const length = distance(measured, shifted);
    // Also guards the division by length below.
    if (length < 1e-6) return [];
    const dir = vecScale(vecSub(shifted, measured), 1 / length);
    // Bound to the shorter of text height and distance, so that the gap never uses up a short
    // witness line: at a distance of 2 it is 0.6.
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
  // The margin across, 0.2 of the text height on each side, matches the press box in measureLabel;
  // up and down the leader stops 0.15 of the text height off the block of lines.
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
  size: number;
  color: string;
  highlightId: Id;
}

/** Adds the mark at one end of a dimension line. */
function drawEndCap(
  list: DrawPrimitive[],
  id: string,
  style: LineEndStyle,
  { at, outward, size, color, highlightId }: EndCap,
): void {
  // The ids passed in start with "ann-measure-end-", by which annotationPrimitivePart counts a
  // press on a cap as one on the dimension line.
  const common = { id, layer: "ANNOTATION", style: "solid", stroke: color, highlightId } as const;
  const filled = { fill: color, fillOpacity: 1 };
  switch (style) {
    case "none":
      return;
    case "arrow":
    case "openArrow": {
      // The tip stands on the line's end and the base lies behind it. For size 6 at (9, 0) with
      // outward (1, 0) the base is at (3, 0) and its corners 1.8 to either side; with outward
      // turned round, the base is at (15, 0).
      const base = vecSub(at, vecScale(outward, size));
      const side = vecScale(vecPerp(outward), 0.3 * size);
      const [left, right] = [vecAdd(base, side), vecSub(base, side)];
      if (style === "arrow") {
        list.push({ kind: "polygon", ...common, ...filled, points: [at, left, right] });
      } else list.push({ kind: "polyline", ...common, points: [left, at, right] });
      return;
    }
    case "tick": {
      // Turned halfway round, it is the same tick: so both ends of a run lean alike.
      const slant = vecScale(vecNormalize(vecAdd(outward, vecPerp(outward))), 0.45 * size);
      const points = [vecSub(at, slant), vecAdd(at, slant)];
      list.push({ kind: "polyline", ...common, strokeWidth: 2, points });
      return;
    }
    case "dot": {
      // An ellipse is placed by the corner of its box, so half the diameter of 0.4 × size is taken
      // off to centre it on the end.
      const [x, y, w] = [at.u - 0.2 * size, at.v - 0.2 * size, 0.4 * size];
      list.push({ kind: "ellipse", ...common, ...filled, x, y, w, h: w });
    }
  }
}
