import type {
  DimensionPrimitive,
  DrawPrimitive,
  LabelPrimitive,
  PolygonPrimitive,
  PolylinePrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { dimensionTextPlace } from "../../../foundations/model/drawing/primitiveStyles";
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
import { cloudBumpArc } from "../../../foundations/model/markup/revisionClouds";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import { splitTextLines } from "../../../foundations/model/text/textRules";
import { type DxfText, DxfWriter } from "./dxfWriter";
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
const WHITE = 7;

const TEXT_HEIGHT = 2.5;
const LINE_STEP = 1.15;
const ELLIPSE_CHORDS = 32;
const TICK = 1.5;

/** The drawing as the screen shows it, as a DXF file: x is u, y is v, in inches. */
export function exportDrawingDxf(render: ViewRender): string {
  const { shapes } = withoutSectionCutMarks(render);
  const writer = new DxfWriter();
  for (const { layer } of shapes) writer.addLayer(layer, layerColors[layer] ?? WHITE);
  for (const shape of shapes) {
    writer.useLayer(shape.layer);
    if (isDrawn(shape)) writeShapeDxf(writer, shape);
  }
  return writer.fileText(extentOf(shapes));
}

/** What is drawn, which is less than what the screen frames. */
function extentOf(shapes: readonly DrawPrimitive[]): UvBounds {
  const extent = emptyBounds();
  for (const shape of shapes) if (isDrawn(shape)) extendByShape(extent, shape);
  return isEmptyBounds(extent) ? { minU: 0, maxU: 12, minV: 0, maxV: 12 } : extent;
}

/** Pick targets are never seen, and an outline without a line is not there either. */
function isDrawn(shape: DrawPrimitive): boolean {
  const isOutline = shape.kind !== "label" && shape.kind !== "dimension" && shape.kind !== "image";
  return !shape.hitOnly && !(isOutline && (shape.style === "none" || shape.stroke === "none"));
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
      writeDimensionLines(writer, shape);
      writeDimensionText(writer, shape);
  }
}

function writeRectDxf(writer: DxfWriter, box: Box & { rotate?: number }): void {
  const { x, y, w, h, rotate = 0 } = box;
  if (Math.abs(rotate) < 1e-9) writer.rect({ x, y, w, h });
  else writeRing(writer, rotatedRectCorners(x, y, w, h, rotate));
}

// ── Lines and arcs ───────────────────────────────────────────────────────────

function writeLines(writer: DxfWriter, points: readonly UvPoint[]): void {
  points.forEach((point, i) => {
    const previous = points[i - 1];
    if (previous) writer.line(previous, point);
  });
}

function writeRing(writer: DxfWriter, points: readonly UvPoint[]): void {
  writeLines(writer, [...points, ...points.slice(0, 1)]);
}

function writePolyline(writer: DxfWriter, { points, arc }: PolylinePrimitive): void {
  const arcPoints = arc ? arcPointsOf(points) : null;
  const circle = arcPoints && circleThrough3(...arcPoints);
  if (!arcPoints || !circle) {
    writeLines(writer, points);
    return;
  }
  const [from, to] = arcPoints;
  const { c: center, r: radius } = circle;
  const [start, end] = arcSweep(arcPoints, circle) > 0 ? [from, to] : [to, from];
  writer.arc({ center, radius, start: degreesOf(center, start), end: degreesOf(center, end) });
}

function degreesOf(center: UvPoint, point: UvPoint): number {
  return (turnAbout(center, { u: center.u + 1, v: center.v }, point) * 180) / Math.PI;
}

function writePolygon(writer: DxfWriter, { points, bumps }: PolygonPrimitive): void {
  if (!bumps?.length) {
    writeRing(writer, points);
    return;
  }
  for (const bump of bumps) {
    const r = Math.hypot(bump.b.u - bump.a.u, bump.b.v - bump.a.v) / 2;
    const arc = cloudBumpArc({ ...bump, r });
    if (arc) writer.arc({ ...arc, center: { u: arc.cx, v: arc.cy }, radius: arc.r });
  }
}

// ── Texts ────────────────────────────────────────────────────────────────────

const justifications = { start: "left", middle: "center", end: "right" } as const;

function writeLabel(writer: DxfWriter, label: LabelPrimitive): void {
  const { at, text, anchor, rotate = 0, heightIn = TEXT_HEIGHT } = label;
  const lines = splitTextLines(text);
  const step = LINE_STEP * heightIn;
  const look: Omit<DxfText, "at" | "value"> = {
    height: heightIn,
    rotation: rotate,
    horizontal: justifications[anchor],
    vertical: "middle",
  };
  lines.forEach((value, i) => {
    const above = ((lines.length - 1) / 2 - i) * step;
    const lineAt = rotateAboutPoint(at.u, at.v + above, at.u, at.v, rotate);
    writer.text({ ...look, at: lineAt, value });
  });
}

function writeDimensionLines(writer: DxfWriter, dimension: DimensionPrimitive): void {
  const { from, to, witnessFrom, witnessTo } = dimension;
  if (witnessFrom) writer.line(witnessFrom, { u: from.u, v: witnessFrom.v });
  if (witnessTo) writer.line(witnessTo, { u: to.u, v: witnessTo.v });
  writer.line(from, to);
  for (const { u, v } of [from, to]) writer.line({ u: u - TICK, v }, { u: u + TICK, v });
}

/** Reads upwards, left of its line, on the layer of all texts. */
function writeDimensionText(writer: DxfWriter, dimension: DimensionPrimitive): void {
  const { middle, height } = dimensionTextPlace(dimension);
  writer.addLayer("TEXT", WHITE);
  writer.useLayer("TEXT");
  writer.text({
    at: middle,
    height,
    rotation: 90,
    value: dimension.text,
    horizontal: "center",
    vertical: "middle",
  });
}
