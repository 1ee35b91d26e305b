/*
 * Turns one markup item into the list of primitives that shows it and takes its presses. The type
 * picks a builder, which works from a shared pen for outline, fill and owner; paths with a
 * measurement go to the measurement drawing instead. A second pass then lays the item's widths,
 * opacities and text style over the finished shapes. That pass changes the shapes in place and
 * respects a fill opacity already set, so a builder can protect a part from the item's style. List
 * order is drawing order.
 */
import { drawMeasurement } from "../drawing/drawMeasurement";
import type {
  DrawPrimitive,
  LabelPrimitive,
  PolylinePrimitive,
  RectPrimitive,
} from "../drawing/drawPrimitives";
import type { Box } from "../geometry/boxes";
import { clamp } from "../geometry/clamp";
import type { Annotation, AnnotationCap, UvPoint } from "../scene";
import { defaultAnnotationFill, defaultAnnotationStroke } from "./annotation";
import { annotationPathPoints, arrowHeadPoints, clampCornerRadius } from "./annotationGeometry";
import {
  type AnnotationDrawInput,
  type AnnotationPen,
  annotationPen,
  extentBox,
  hitBox,
  isOnPaper,
  pathBox,
} from "./annotationPen";
import { calloutLeader } from "./drawnPaths";
import { legendShapes, tagShapes } from "./drawTags";
import { markupTypes } from "./markupTypes";
import { annotationTextColor, layoutNoteText } from "./noteText";
import { cloudBumps, cloudOutline } from "./revisionClouds";

/**
 * The shapes of one markup item, from the bottom up. Screen, PDF and DXF draw the same list. An
 * item that stands turned is drawn upright; its surface turns the finished list.
 */
export function drawAnnotation(input: AnnotationDrawInput): DrawPrimitive[] {
  const shapes = annotationShapes(input);
  // Has to come after the shapes are complete, since it looks at the stroke and fill they ended up
  // with.
  applyAnnotationStyle(shapes, input);
  return shapes;
}

function annotationShapes(input: AnnotationDrawInput): DrawPrimitive[] {
  const { annotationType: type, measure } = input;
  const { shape } = markupTypes[type];
  // Only paths and rings can be measured; on another shape a measurement is ignored and the item
  // is drawn as usual.
  if (measure && (shape === "path" || shape === "ring")) {
    const { units = "ftIn", x, y, w, h } = input;
    const points = annotationPathPoints(input);
    return drawMeasurement({ ...input, measure, units, points, box: { x, y, w, h } });
  }
  const pen = annotationPen(input);
  // There is no default case. A new type needs a case of its own here: without one the result
  // would be undefined, and the style pass could not loop over it.
  switch (type) {
    case "polygon":
      return polygonShapes(input, pen);
    case "line":
    case "arrow":
    case "polyline":
      return lineShapes(input, pen);
    case "arc":
      return arcShapes(input, pen);
    case "cloud":
      return cloudShapes(input, pen);
    case "graphic":
      return graphicShapes(input, pen);
    case "text":
    case "callout":
      return noteShapes(input, pen);
    case "rect":
      return rectShapes(input, pen);
    case "ellipse":
      return ellipseShapes(input, pen);
    case "tag":
      return tagShapes(input, pen);
    case "tagKey":
      return legendShapes(input, pen);
  }
}

// ── Lines and paths ─────────────────────────────────────────────────────────

function polygonShapes(input: AnnotationDrawInput, { outline, fill }: AnnotationPen) {
  // The polygon is highlighted under its owner's id, while the invisible box behind the id
  // "ann-polygon-hit" takes presses over the whole extent, widened where the polygon is nearly
  // flat.
  const { id, ownerId } = input;
  const points = annotationPathPoints(input);
  return [
    {
      kind: "polygon",
      id: `ann-polygon-${id}`,
      ...outline,
      ...fill,
      points,
      highlightId: ownerId,
    },
    hitBox(`ann-polygon-hit-${id}`, ownerId, pathBox(input)),
  ] satisfies DrawPrimitive[];
}

/**
 * Builds up to four layers: the face, the line with its extent, and a cap at either end.
 */
function lineShapes(input: AnnotationDrawInput, pen: AnnotationPen): DrawPrimitive[] {
  const { id, annotationType: type, ownerId } = input;
  const { fill, endCap: usualCap } = markupTypes[type];
  const points = annotationPathPoints(input);
  const shapes: DrawPrimitive[] = [];
  // Two points enclose nothing, so a face needs at least three. The pen has no fill at all when
  // the item is set to fillNone.
  if (fill !== "never" && pen.fill.fill && points.length >= 3) {
    // The face gets no stroke, because a polygon's outline would also draw the closing side
    // between the last point and the first, which an open path does not have.
    const look = { ...pen.outline, ...pen.fill, stroke: "none" };
    const face = { ...look, highlightId: ownerId };
    shapes.push({ kind: "polygon", id: `ann-poly-fill-${id}`, ...face, points: [...points] });
  }
  shapes.push(
    { kind: "polyline", id: `ann-line-${id}`, ...pen.outline, owner: pen.owner, points },
    extentBox(`ann-line-hit-${id}`, ownerId, pathBox(input)),
  );
  // A type without a usual end cap, such as the polyline, stays without caps even if the item
  // names some.
  if (!usualCap) return shapes;

  // The casts hold because annotationPathPoints returns at least two points: fewer stored ones are
  // replaced by a level line. With exactly two, both ends share the same stretch, seen from
  // opposite sides.
  const [first, second] = [points[0] as UvPoint, points[1] as UvPoint];
  const [beforeLast, last] = [points.at(-2) as UvPoint, points.at(-1) as UvPoint];
  // Applied after endCapSize has set its limits, so a head limited to 0.8 becomes 1.6 with a scale
  // of 2.
  const scale = positiveOr1(input.capScale);
  const startCap = input.startCap ?? "plain";
  // The end falls back to the cap usual for the type, which gives an arrow its head unasked; the
  // start falls back to none.
  const endCap = input.endCap ?? usualCap;
  return [
    ...shapes,
    ...capShapes(`ann-cap-s-${id}`, startCap, input, {
      tip: first,
      from: second,
      size: endCapSize(first, second, input) * scale,
    }),
    ...capShapes(`ann-cap-e-${id}`, endCap, input, {
      tip: last,
      from: beforeLast,
      size: endCapSize(last, beforeLast, input) * scale,
    }),
  ];
}

function arcShapes(input: AnnotationDrawInput, { outline, owner }: AnnotationPen) {
  const { id, ownerId, h } = input;
  // The order is start, end, then a point the arc passes through, not the order along the curve.
  // The third may be missing.
  const [start, end, through] = annotationPathPoints(input) as [UvPoint, UvPoint, UvPoint?];
  // Stands in for the missing third point, half the box height above the middle of the chord. A
  // box of 8 by 6 at the origin gives the ends (0, 3) and (8, 3) and the crown (4, 6).
  const crown = { u: (start.u + end.u) / 2, v: (start.v + end.v) / 2 + h / 2 };
  const points = [start, end, through ?? crown];
  return [
    { kind: "polyline", id: `ann-arc-${id}`, ...outline, points, arc: true, owner },
    extentBox(`ann-arc-bounds-${id}`, ownerId, input),
  ] satisfies DrawPrimitive[];
}

// ── Shapes that fill their box ──────────────────────────────────────────────

function cloudShapes(input: AnnotationDrawInput, { outline, fill }: AnnotationPen) {
  const { id, ownerId, x, y, w, h } = input;
  // The scale matters here: on paper the bumps must stay small even around a large box.
  const bumps = cloudBumps(x, y, w, h, isOnPaper(input));
  // The outline points are worked out from the same bumps that go along with them, so the two
  // descriptions of the edge agree.
  const cloud = { ...outline, ...fill, points: cloudOutline(bumps), bumps, highlightId: ownerId };
  return [
    { kind: "polygon", id: `ann-cloud-${id}`, ...cloud },
    hitBox(`ann-cloud-hit-${id}`, ownerId, input),
  ] satisfies DrawPrimitive[];
}

function graphicShapes(
  input: AnnotationDrawInput,
  { outline, fill }: AnnotationPen,
): DrawPrimitive[] {
  const { id, ownerId, x, y, w, h, imageDataUrl: href } = input;
  const frame = { ...outline, x, y, w, h, componentId: ownerId };
  // Without a picture the frame stands alone and may be filled, which leaves something to see and
  // press.
  if (!href) return [{ kind: "rect", id: `ann-graphic-${id}`, ...frame, ...fill }];
  // The frame lies above the picture, so it is left without the fill that would cover it.
  return [
    { kind: "image", id: `ann-graphic-img-${id}`, layer: "ANNOTATION", href, x, y, w, h },
    { kind: "rect", id: `ann-graphic-${id}`, ...frame },
  ];
}

function rectShapes(input: AnnotationDrawInput, { outline, fill }: AnnotationPen) {
  const { id, ownerId, x, y, w, h } = input;
  // Limited to half the shorter side: a stored radius of 5 in a box of 4 by 2 is drawn as 1, and
  // the stored value stays as it is.
  const cornerRadius = clampCornerRadius(input.cornerRadius, w, h);
  const rect: RectPrimitive = {
    kind: "rect",
    id: `ann-rect-${id}`,
    ...outline,
    ...fill,
    ...{ x, y, w, h },
    componentId: ownerId,
  };
  // Set only for rounded corners, so a square box carries no radius at all.
  if (cornerRadius > 0) rect.cornerRadius = cornerRadius;
  return [rect];
}

function ellipseShapes(input: AnnotationDrawInput, { outline, fill }: AnnotationPen) {
  const { id, ownerId, x, y, w, h } = input;
  const ellipse = { ...outline, ...fill, x, y, w, h, componentId: ownerId };
  // The second shape makes the whole box a target, including the corners outside the curve.
  return [
    { kind: "ellipse", id: `ann-ell-${id}`, ...ellipse },
    hitBox(`ann-ell-hit-${id}`, ownerId, input),
  ] satisfies DrawPrimitive[];
}

// ── Text boxes and callouts ─────────────────────────────────────────────────

function noteShapes(input: AnnotationDrawInput, pen: AnnotationPen): DrawPrimitive[] {
  const { id, ownerId, w, h } = input;
  const isCallout = input.annotationType === "callout";
  const prefix = isCallout ? "ann-callout" : "ann-text";
  // The layout may return a frame that differs from the item's own box. The drawn box and the
  // callout's leader both use that frame, so the line starts at the edge that is seen.
  const { lines, at, anchor, height, frame } = layoutNoteText(input);
  const box: DrawPrimitive = {
    kind: "rect",
    id: `${prefix}-box-${id}`,
    ...pen.outline,
    ...pen.fill,
    ...frame,
    componentId: ownerId,
    opensText: true,
  };
  const label: DrawPrimitive = {
    kind: "label",
    id: `${prefix}-lbl-${id}`,
    layer: "ANNOTATION",
    text: lines.join("\n"),
    at,
    anchor,
    color: pen.ink,
    owner: pen.owner,
    size: { w, h },
    heightIn: height,
    // A selected text keeps its colour, so that it can be judged while it is set: its box is marked.
    ...(isCallout ? { interactive: false } : { keepColorWhenSelected: true }),
  };
  // The leader and its cap come last and so lie above the box and its text.
  return isCallout ? [box, label, ...leaderShapes(input, pen, frame)] : [box, label];
}

function leaderShapes(
  input: AnnotationDrawInput,
  { ink, owner }: AnnotationPen,
  frame: Box,
): DrawPrimitive[] {
  const { id, leaderCap = "plain" } = input;
  // The line runs from the box to the tip, perhaps by way of a bend, so its last point is the tip.
  const line = calloutLeader(input, input.view === "plan", frame);
  const tip = line.at(-1) as UvPoint;
  // The style is fixed rather than taken from the pen: a callout with a dashed box, or with none,
  // still has a solid leader.
  const leader: PolylinePrimitive = {
    kind: "polyline",
    id: `ann-callout-lead-${id}`,
    layer: "ANNOTATION",
    points: line,
    style: "solid",
    stroke: ink,
    owner,
  };
  // The cap is aimed along the last stretch. With a bend it therefore follows the line from the
  // bend to the tip, not the direct way from the box.
  const cap = capShapes(`ann-callout-cap-${id}`, leaderCap, input, {
    tip,
    from: line.at(-2) as UvPoint,
    size: leaderCapSize(input) * positiveOr1(input.leaderScale),
  });
  return [leader, ...cap];
}

// ── Caps ────────────────────────────────────────────────────────────────────

function capShapes(
  id: string,
  kind: AnnotationCap,
  { stroke, fill, fillNone, ownerId }: AnnotationDrawInput,
  { tip, from, size }: { tip: UvPoint; from: UvPoint; size: number },
): DrawPrimitive[] {
  if (kind === "plain") return [];
  const ink = stroke ?? defaultAnnotationStroke;
  const common = { id, layer: "ANNOTATION", style: "solid", stroke: ink } as const;
  // The opacity is written out so that the style pass, which fills in only a missing one, does not
  // thin the cap with the item's fill opacity.
  const solid = { fill: ink, fillOpacity: 1 };
  if (kind === "arrow") {
    // The head takes the item's fill; without one it is filled like the line.
    const face = fillNone ? solid : { fill: fill ?? defaultAnnotationFill };
    const points = arrowHeadPoints(tip, from, size);
    return [{ kind: "polygon", ...common, ...face, points, highlightId: ownerId }];
  }
  // A dot is somewhat smaller than an arrow head of the same size, but at least 0.08 across: size
  // 0.5 gives 0.36, and size 0.1 gives 0.08 instead of 0.072.
  const d = Math.max(0.72 * size, 0.08);
  // An ellipse is placed by the corner of its box, so half the diameter is taken off to centre it
  // on the tip.
  const dot = { x: tip.u - d / 2, y: tip.v - d / 2, w: d, h: d, highlightId: ownerId };
  // An open dot gets no fill, as spreading false adds nothing; the line beneath shows through.
  return [{ kind: "ellipse", ...common, ...(kind === "filledDot" && solid), ...dot }];
}

/** Items smaller than this are measured in paper inches, larger ones in those of the drawing. */
const LARGEST_PAPER_ITEM = 4;

/** In inches of the drawing */
const LARGEST_CAP = 10;
/** In inches of paper, whatever the size of the item */
const LARGEST_PAPER_CAPS = { end: 0.2 * LARGEST_PAPER_ITEM, leader: 0.35 };

/** Caps grow with their line, but never eat it up. */
function endCapSize(tip: UvPoint, from: UvPoint, input: AnnotationDrawInput): number {
  // The length of the end stretch alone, not of the whole path, as the cap sits on that stretch.
  const length = Math.hypot(tip.u - from.u, tip.v - from.v);
  const extent = Math.max(input.w, input.h);
  const forLongLines = isOnPaper(input) ? LARGEST_PAPER_CAPS.end : LARGEST_CAP;
  // Small items get a limit in proportion to themselves, larger ones a fixed one: 0.8 on paper, 10
  // in the drawing.
  const largest = extent < LARGEST_PAPER_ITEM ? 0.35 * Math.max(extent, length) : forLongLines;
  // A cap takes a fifth of its stretch, raised to 0.35 of the limit on short stretches, but not
  // above the limit or 0.45 of the stretch. In a drawing, a stretch of 6 on an item 100 wide gives
  // 1.2, raised to 3.5, then cut to 2.7. On paper, a stretch of 10 gives 2, cut to 0.8. A stretch
  // without length still gets 0.05.
  return Math.max(0.05, Math.min(Math.max(0.2 * length, 0.35 * largest), largest, 0.45 * length));
}

function leaderCapSize(input: AnnotationDrawInput): number {
  // Sizes count without their sign, so a box with a negative width gets the same cap.
  const longer = Math.max(Math.abs(input.w), Math.abs(input.h));
  const isSmall = longer < LARGEST_PAPER_ITEM || isOnPaper(input);
  // A box 1 wide gives 0.22, one 0.3 wide is raised from 0.066 to 0.08, and one 10 wide on paper
  // is held at 0.35. Off paper, a box whose longer side is 4 or more gets the fixed 10.
  return isSmall ? clamp(0.22 * longer, 0.08, LARGEST_PAPER_CAPS.leader) : LARGEST_CAP;
}

function positiveOr1(scale: number | undefined): number {
  // Zero, negative numbers and NaN also count as 1, so a cap cannot vanish or turn round through
  // its scale.
  return scale !== undefined && scale > 0 ? scale : 1;
}

// ── The item's own style, laid over all its shapes ──────────────────────────

function applyAnnotationStyle(shapes: readonly DrawPrimitive[], style: Annotation): void {
  for (const shape of shapes) {
    // Labels take the text style, other shapes the line style. Pictures and dimensions are passed
    // over and keep the look they were built with.
    if (shape.kind === "label") applyTextStyle(shape, style);
    else if (shape.kind !== "dimension" && shape.kind !== "image") applyLineStyle(shape, style);
  }
}

function applyTextStyle(label: LabelPrimitive, style: Annotation): void {
  // The colour the label was built with serves as the fallback for an item that has no text colour
  // of its own.
  label.color = annotationTextColor(style, label.color ?? style.stroke ?? defaultAnnotationStroke);
  // These settings only switch something on; one that is false or missing leaves the label as it
  // was built.
  if (style.textBold) label.fontWeight = 700;
  if (style.textItalic) label.italic = true;
  if (style.textUnderline) label.underline = true;
  if (style.textStrike) label.strike = true;
}

function applyLineStyle(shape: DrawPrimitive, style: Annotation): void {
  const { strokeWidth, strokeOpacity, fillOpacity } = style;
  // The width replaces whatever the shape had, and 0 counts as a width because only undefined is
  // skipped.
  if (strokeWidth !== undefined) shape.strokeWidth = strokeWidth;
  // Shapes without a visible stroke, such as hit boxes and the face of a polyline, get no stroke
  // opacity.
  if (strokeOpacity !== undefined && shape.stroke && shape.stroke !== "none") {
    shape.strokeOpacity = strokeOpacity;
  }
  // Fills in a missing opacity only. A cap filled with the line's colour keeps its 1, while one
  // with the item's fill takes the item's value, for example 0.35.
  if (fillOpacity !== undefined && shape.fill) shape.fillOpacity ??= fillOpacity;
}
