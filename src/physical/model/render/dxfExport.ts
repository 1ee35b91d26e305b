/*
 * Turns the shapes of a rendered view into DXF entities. One pass over the shapes registers their
 * layers with a DxfWriter, a second writes those that are visible, and the writer then joins
 * everything into the file's text. The writer carries the state: the active layer decides where an
 * entity goes, and writing to a layer that was not added throws. Shapes are broken down into what
 * the writer knows: lines, upright rectangles, arcs and single lines of text.
 */
import {
  type DimensionPrimitive,
  type DrawPrimitive,
  fileLayerOf,
  type LabelPrimitive,
  type PolygonPrimitive,
  type PolylinePrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import {
  dimensionTextPlace,
  labelWeight,
} from "../../../foundations/model/drawing/primitiveStyles";
import { parseShapeColor } from "../../../foundations/model/editing/colors";
import {
  arcPointsOf,
  arcSweep,
  circleThrough3,
  turnAbout,
} from "../../../foundations/model/geometry/arcs";
import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  rotateAboutPoint,
  rotatedEllipsePoints,
  rotatedRectCorners,
} from "../../../foundations/model/geometry/planeGeometry";
import { isClosedPath } from "../../../foundations/model/markup/drawnPaths";
import { cloudBumpArc } from "../../../foundations/model/markup/revisionClouds";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import {
  capHeightRatio,
  type TextWeight,
  textLineHeight,
  textWidth,
} from "../../../foundations/model/text/drawingFont";
import { splitTextLines } from "../../../foundations/model/text/textRules";
import { defaultLabelHeight } from "../../../foundations/model/text/textSizes";
import { DxfWriter } from "./dxfWriter";
import { withoutSectionCutMarks } from "./renderScene";
import type { ViewRender } from "./renderView";
import { emptyBounds, extendByShape, isEmptyBounds } from "./viewExtents";

/** AutoCAD colour numbers; all other layers are white. */
const layerColors: Readonly<Record<string, number>> = {
  DISPLAY: 5,
  TOUCHPANEL: 5,
  RACK: 3,
  MOUNT: 4,
  BACKBOX: 3,
  BOXES: 1,
  POWER: 1,
  CONDUIT: 2,
  REFERENCE: 8,
};
/**
 * CAD programs show colour 7 as black on a light background.
 */
const WHITE = 7;

/**
 * Ellipses are written as straight chords. With 32 even steps a circle of radius 10 is off by at
 * most about 0.05 inches.
 */
const ELLIPSE_CHORDS = 32;
/**
 * Half the length of a tick in inches: it reaches this far to both sides of the dimension line, 3
 * inches in total.
 */
const TICK = 1.5;

/** The drawing as the screen shows it, as a DXF file: x is u, y is v, in inches. */
export function exportDrawingDxf(render: ViewRender): string {
  const { shapes } = withoutSectionCutMarks(render);
  const writer = new DxfWriter();
  // Layers are listed in the order in which shapes first use them. Shapes that are not drawn count
  // too, so a layer may be in the file without entities.
  for (const shape of shapes) {
    const layer = fileLayerOf(shape);
    writer.addLayer(layer, layerColors[layer] ?? WHITE);
  }
  for (const shape of shapes) {
    // Set anew for each shape, because a dimension leaves the writer on the TEXT layer.
    writer.useLayer(fileLayerOf(shape));
    if (isDrawn(shape)) writeShapeDxf(writer, shape);
  }
  // Must come last: it collects the entities written so far and takes the next free handle as the
  // file's seed.
  return writer.fileText(extentOf(shapes));
}

/** What is drawn, which is less than what the screen frames. */
function extentOf(shapes: readonly DrawPrimitive[]): UvBounds {
  const extent = emptyBounds();
  for (const shape of shapes) if (isDrawn(shape)) extendByShape(extent, shape);
  // With nothing drawn there are no bounds to frame, so the file opens on a 12 by 12 inch square
  // rather than on a view without size.
  return isEmptyBounds(extent) ? { minU: 0, maxU: 12, minV: 0, maxV: 12 } : extent;
}

/** Pick targets are never seen, and an outline without a line only as the edge of its fill. */
function isDrawn(shape: DrawPrimitive): boolean {
  // Comes first, since it also hides labels, dimensions and images, which pass the next line
  // whatever their style.
  if (shape.hitOnly) return false;
  if (shape.kind === "label" || shape.kind === "dimension" || shape.kind === "image") return true;
  return shape.style === "none" ? hasVisibleEdge(shape) : shape.stroke !== "none";
}

/** On white paper, white only covers what lies below; the box of a text is no shape of its own. */
function hasVisibleEdge(shape: DrawPrimitive): boolean {
  if (shape.kind === "polyline" || ("opensText" in shape && shape.opensText)) return false;
  const fill = parseShapeColor(shape.fill);
  // A missing fillOpacity counts as visible; only an explicit 0 hides the fill. A colour that
  // cannot be parsed gives null and no edge.
  return fill !== null && fill.hex !== "#ffffff" && fill.alpha > 0 && shape.fillOpacity !== 0;
}

/** Writes one shape to the writer's layer. Pictures become their outline. */
function writeShapeDxf(writer: DxfWriter, shape: DrawPrimitive): void {
  switch (shape.kind) {
    case "image":
      writeRectDxf(writer, shape);
      break;
    case "rect": {
      const { x, y, w, h, rotate, inset } = shape;
      writeRectDxf(writer, shape);
      // A thin display has no room for a second outline.
      if (!inset || 2 * inset >= Math.min(w, h)) break;
      // Keeps the centre of the outer box, so the same rotation turns both alike. A box of 57.5 by
      // 32.5 with an inset of 1.5 gets an inner one of 54.5 by 29.5.
      const inner = { x: x + inset, y: y + inset, w: w - 2 * inset, h: h - 2 * inset };
      writeRectDxf(writer, { ...inner, rotate });
      break;
    }
    case "ellipse":
      writeRing(writer, rotatedEllipsePoints(shape, { ...shape, count: ELLIPSE_CHORDS }));
      break;
    case "polyline":
      writePolyline(writer, shape);
      break;
    case "polygon":
      writePolygon(writer, shape);
      break;
    case "label":
      writeLabel(writer, shape);
      break;
    case "dimension":
      // Before the text, which switches the active layer: lines written after it would land on
      // TEXT.
      writeDimensionLines(writer, shape);
      writeDimensionText(writer, shape);
  }
}

function writeRectDxf(writer: DxfWriter, box: Box & { rotate?: number }): void {
  const { x, y, w, h, rotate = 0 } = box;
  // An upright box is one closed polyline that can be picked as a whole in CAD; a turned one
  // becomes four separate lines.
  if (Math.abs(rotate) < 1e-9) writer.rect({ x, y, w, h });
  else writeRing(writer, rotatedRectCorners(x, y, w, h, rotate));
}

// ── Lines and arcs ───────────────────────────────────────────────────────────

function writeLines(writer: DxfWriter, points: readonly UvPoint[]): void {
  // Joins neighbours, so n points give n - 1 lines, and an empty list or a single point gives
  // none.
  points.forEach((point, i) => {
    const previous = points[i - 1];
    if (previous) writer.line(previous, point);
  });
}

function writeRing(writer: DxfWriter, points: readonly UvPoint[]): void {
  // Adds the first point at the end unless the path already returns to it, as a second closing
  // would make a line of length zero. The slice keeps an empty list empty.
  writeLines(writer, isClosedPath(points) ? points : [...points, ...points.slice(0, 1)]);
}

function writePolyline(writer: DxfWriter, { points, arc }: PolylinePrimitive): void {
  const arcPoints = arc ? arcPointsOf(points) : null;
  const circle = arcPoints && circleThrough3(...arcPoints);
  // Falls back to straight lines when the points make no arc or no circle goes through them.
  if (!arcPoints || !circle) {
    writeLines(writer, points);
    return;
  }
  const [from, to] = arcPoints;
  const { c: center, r: radius } = circle;
  // DXF arcs run counter-clockwise, so a clockwise one is written from its other end. From (-1, 0)
  // over (0, 1) to (1, 0) is clockwise: it starts at (1, 0) with 0 degrees and ends at (-1, 0)
  // with 180.
  const [start, end] = arcSweep(arcPoints, circle) > 0 ? [from, to] : [to, from];
  writer.arc({ center, radius, start: degreesOf(center, start), end: degreesOf(center, end) });
}

function degreesOf(center: UvPoint, point: UvPoint): number {
  // Measures from a helper point straight to the right of the centre, which is where DXF has its 0
  // degrees, and turns radians into degrees.
  return (turnAbout(center, { u: center.u + 1, v: center.v }, point) * 180) / Math.PI;
}

function writePolygon(writer: DxfWriter, { points, bumps }: PolygonPrimitive): void {
  // With bumps, the points themselves are not drawn: the arcs take the place of the sides.
  if (!bumps?.length) {
    writeRing(writer, points);
    return;
  }
  for (const bump of bumps) {
    // The radius is half the distance between the bump's ends: ends 6 inches apart give 3.
    const r = Math.hypot(bump.b.u - bump.a.u, bump.b.v - bump.a.v) / 2;
    const arc = cloudBumpArc({ ...bump, r });
    if (arc) writer.arc({ ...arc, center: { u: arc.cx, v: arc.cy }, radius: arc.r });
  }
}

// ── Texts ────────────────────────────────────────────────────────────────────

function writeLabel(writer: DxfWriter, label: LabelPrimitive): void {
  const { at, text, anchor, rotate = 0, heightIn: size = defaultLabelHeight } = label;
  const lines = splitTextLines(text);
  const look = { at, anchor, rotate, size, weight: labelWeight(label) };
  lines.forEach((line, i) => {
    // Stacks the lines evenly about the anchor point. Two lines of size 3 with a line height of
    // 1.15 lie 1.725 above and 1.725 below it; a single line gets 0.
    const above = ((lines.length - 1) / 2 - i) * textLineHeight * size;
    writeTextLine(writer, line, { ...look, above });
  });
}

/**
 * How one line of text is placed, shared by labels and dimensions so that both get the same width
 * and baseline.
 */
interface LineLook {
  at: UvPoint;
  anchor: LabelPrimitive["anchor"];
  rotate: number;
  /** Of the font: its capitals are lower. */
  size: number;
  weight?: TextWeight;
  /** From `at` to the middle of the line, before both are turned */
  above?: number;
}

/** CAD has other fonts, and names would run over the next rack: each line gets its width on paper. */
function writeTextLine(writer: DxfWriter, line: string, look: LineLook): void {
  const { at, anchor, rotate, size, weight, above = 0 } = look;
  const value = line.trim();
  const length = textWidth(value, size, weight);
  // Blank lines write nothing but still keep their place, as the offsets were worked out from all
  // lines. Written this way, the test also stops a width that is not a number.
  if (!(length > 0)) return;
  const height = capHeightRatio * size;
  const start = at.u - { start: 0, middle: length / 2, end: length }[anchor];
  const baseline = at.v + above - height / 2;
  // Both ends turn about the anchor point, not about the line's own middle, so a label of several
  // lines turns as one block.
  const [from, to] = [start, start + length].map((u) =>
    rotateAboutPoint(u, baseline, at.u, at.v, rotate),
  ) as [UvPoint, UvPoint];
  writer.text({ from, to, height, rotation: rotate, value });
}

function writeDimensionLines(writer: DxfWriter, dimension: DimensionPrimitive): void {
  const { from, to, witnessFrom, witnessTo } = dimension;
  // Witness lines run level from the measured point to the dimension line, each at its own height,
  // and either may be missing.
  if (witnessFrom) writer.line(witnessFrom, { u: from.u, v: witnessFrom.v });
  if (witnessTo) writer.line(witnessTo, { u: to.u, v: witnessTo.v });
  writer.line(from, to);
  for (const { u, v } of [from, to]) writer.line({ u: u - TICK, v }, { u: u + TICK, v });
}

/** Reads upwards, left of its line, on the layer of all texts. */
function writeDimensionText(writer: DxfWriter, dimension: DimensionPrimitive): void {
  const { middle, height } = dimensionTextPlace(dimension);
  // The first pass adds only the layers of the shapes, so a drawing with dimensions but no labels
  // may lack this one, and writing would throw. If it exists, nothing changes.
  writer.addLayer("TEXT", WHITE);
  writer.useLayer("TEXT");
  writeTextLine(writer, dimension.text, { at: middle, anchor: "middle", rotate: 90, size: height });
}
