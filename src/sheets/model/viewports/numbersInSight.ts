import type {
  DimensionPrimitive,
  DrawPrimitive,
  LabelPrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { dimensionTextInk, inkBoxes } from "../../../foundations/model/drawing/inkBoxes";
import { dimensionTextPlace } from "../../../foundations/model/drawing/primitiveStyles";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import {
  type Box,
  boundsBox,
  boxesOverlap,
  growBox,
  isInsideBox,
  isPointInBox,
} from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import {
  distanceToSegment,
  nearestRun,
  segmentCrossesBox,
  vecAdd,
  vecNormalize,
  vecScale,
  vecSub,
} from "../../../foundations/model/geometry/planeGeometry";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import { shownDevices } from "./shownDevices";
import type { ViewportContent } from "./viewportContent";

/**
 * A detail can show the line of a height or measurement and cut off its number. That moves into the
 * frame then: along its line, else to the line's other side, where it covers no other text. A height of
 * something beside the detail stays out of it: it would be read as that of what the detail shows.
 */

type Run = [UvPoint, UvPoint];

const keepContent = keepValues<ViewportContent>();

export function withNumbersInSight(content: ViewportContent, printed: UvBounds): ViewportContent {
  if (content.kind !== "shapes") return content;
  return keepContent(content, { key: JSON.stringify(printed) }, () => {
    const frame = boundsBox(printed);
    const own = content.shapes.filter((shape) => !isHeightOfOthers(shape, content, frame));
    const shapes = slidIntoFrame(own, frame);
    const isSame = shapes === own && own.length === content.shapes.length;
    return isSame ? content : { ...content, shapes };
  });
}

/** Whether neither the thing is in the frame nor the end of the line, from which a witness leads there */
function isHeightOfOthers(shape: DrawPrimitive, content: ViewportContent, frame: Box): boolean {
  if (shape.kind !== "dimension" || shape.dimOwner?.kind !== "component") return false;
  const place = shownDevices(content).get(shape.dimOwner.id);
  if (!place || boxesOverlap(boundsBox(place), frame)) return false;
  return !isRunSeen([shape.to, shape.witnessTo ?? shape.to], frame);
}

/** The same list where no number is cut off. */
function slidIntoFrame(shapes: readonly DrawPrimitive[], frame: Box): readonly DrawPrimitive[] {
  const cut = new Map<DrawPrimitive, Run>();
  for (const shape of shapes) {
    const [ink] = textInk(shape);
    const run = ink && !isInsideBox(ink, frame) && runOf(shape, shapes);
    if (run && showsRun(frame, run, textHeight(ink))) cut.set(shape, run);
  }
  if (cut.size === 0) return shapes;

  const taken = shapes.flatMap((shape) => (cut.has(shape) ? [] : textInk(shape)));
  const isFree = (ink: Box) =>
    isInsideBox(ink, frame) && !taken.some((other) => boxesOverlap(ink, other));
  return shapes.map((shape) => {
    const run = cut.get(shape);
    const place = run && places(shape, run, frame).find((moved) => textInk(moved).every(isFree));
    if (place) taken.push(...textInk(place));
    return place ?? shape;
  });
}

function textInk(shape: DrawPrimitive): Box[] {
  if (shape.kind === "dimension") return [dimensionTextInk(shape)];
  return shape.kind === "label" ? inkBoxes([shape], 1) : [];
}

function textHeight({ w, h }: Box): number {
  return Math.min(w, h);
}

/** Of a line with no more than its tip in the frame, nobody could tell what the number belongs to. */
function showsRun(frame: Box, [from, to]: Run, tip: number): boolean {
  const inset = vecScale(vecNormalize(vecSub(to, from)), tip);
  return isRunSeen([vecAdd(from, inset), vecSub(to, inset)], frame);
}

function isRunSeen(run: Run, frame: Box): boolean {
  return run.some((end) => isPointInBox(end, frame)) || segmentCrossesBox(run, frame);
}

const measurementLabel = "ann-measure-lbl-";

/** The line beside which a number stands, unless the user has put it elsewhere */
function runOf(shape: DrawPrimitive, shapes: readonly DrawPrimitive[]): Run | undefined {
  if (shape.kind === "dimension") return [shape.from, shape.to];
  if (shape.kind !== "label" || !shape.id.startsWith(measurementLabel)) return undefined;
  const id = shape.id.slice(measurementLabel.length);
  const line = shapes.find((other) => other.id === `ann-measure-line-${id}`);
  const isLed = shapes.some((other) => other.id === `ann-measure-leader-${id}`);
  if (line?.kind !== "polyline" || isLed) return undefined;
  const first = nearestRun(line.points, shape.at);
  const [from, to] = line.points.slice(first, first + 2);
  return from && to && [from, to];
}

function places(shape: DrawPrimitive, run: Run, frame: Box): DrawPrimitive[] {
  if (shape.kind === "label") return slidLabel(shape, run, frame);
  if (shape.kind !== "dimension") return [];
  return [shape, { ...shape, hasTextAcross: !shape.hasTextAcross }].flatMap((dimension) =>
    slidDimension(dimension, frame),
  );
}

function slidDimension(dimension: DimensionPrimitive, frame: Box): DimensionPrimitive[] {
  const { middle } = dimensionTextPlace(dimension);
  const way = wayIntoFrame(dimensionTextInk(dimension), { u: 0, v: 1 }, frame);
  return way === null ? [] : [{ ...dimension, textV: middle.v + way }];
}

function slidLabel(label: LabelPrimitive, [from, to]: Run, frame: Box): LabelPrimitive[] {
  const along = vecNormalize(vecSub(to, from));
  const [ink] = textInk(label);
  const way = ink ? wayIntoFrame(ink, along, frame) : null;
  if (way === null) return [];
  const at = vecAdd(label.at, vecScale(along, way));
  const isBeside = distanceToSegment(at, from, to) <= distanceToSegment(label.at, from, to) + SAME;
  return isBeside ? [{ ...label, at }] : [];
}

const SAME = 0.01;

/** Share of the text height that stays free at the frame */
const MARGIN = 0.4;

/** How far a text has to go in a direction to stand within the frame; null when it can't. */
function wayIntoFrame(ink: Box, along: UvPoint, frame: Box): number | null {
  const text = growBox(ink, MARGIN * textHeight(ink));
  let [least, most] = [-Infinity, Infinity];
  for (const [step, start, end] of [
    [along.u, frame.x - text.x, frame.x + frame.w - text.x - text.w],
    [along.v, frame.y - text.y, frame.y + frame.h - text.y - text.h],
  ] as const) {
    if (Math.abs(step) < SAME) continue;
    const [a, b] = [start / step, end / step];
    least = Math.max(least, Math.min(a, b));
    most = Math.min(most, Math.max(a, b));
  }
  return least <= most ? clamp(0, least, most) : null;
}
