/*
 * Converts drawn shapes from plan inches into the piece strings of a vector background. Shapes get
 * a style and a path, labels one text piece for each line that has text, and both pass their
 * points through planToUnderlay. A style table is shared by all pieces of one call, and each piece
 * begins with an index into it, so styles and pieces are only meaningful together. Whatever would
 * paint nothing yields no piece.
 */
import type {
  DrawPrimitive,
  LabelPrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import {
  dashArrayForStyle,
  defaultInkColor,
  pxToPt,
  shapeStrokeWidth,
} from "../../../foundations/model/drawing/primitiveStyles";
import { parseShapeColor } from "../../../foundations/model/editing/colors";
import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  arcThroughPoints,
  combinedOpacity,
  ellipsePath,
  type PathBuilder,
  quarterCircleReach,
  rotationAbout,
} from "../../../foundations/model/geometry/paths";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import type {
  Annotation,
  Point,
  UnderlayTransform,
  UvPoint,
  VectorStyle,
} from "../../../foundations/model/scene";
import {
  drawingFontId,
  textLineHeight,
  textWidth,
} from "../../../foundations/model/text/drawingFont";
import { roundHundredths } from "../../../foundations/model/text/lengths";
import { splitTextLines } from "../../../foundations/model/text/textRules";
import { planToUnderlay } from "../plans/underlayTransforms";
import {
  cleanPieceText,
  formatUnit,
  type PieceSet,
  StyleTable,
  textPieceString,
} from "./pdfVector";

/**
 * While a vector background is open for editing, what the user draws on its plan becomes part of
 * it, and is edited like the lines of the PDF itself.
 */

interface BackgroundMark {
  mark: Annotation;
  /** Its box on the plan */
  frame: Box;
  textSize?: number;
  /** Plan inches for one inch of paper */
  textScale?: number;
}

export function backgroundMarkPieces(
  { mark, frame, textSize, textScale }: BackgroundMark,
  transform: UnderlayTransform,
): PieceSet {
  // The frame is spread after the mark, so its box wins over one that the mark carries. The fixed
  // ids only satisfy the drawing step; no id gets into a piece.
  const shapes = drawAnnotation({
    ...mark,
    ...frame,
    id: "background-mark",
    ownerId: "background-mark",
    view: "plan",
    textSize,
    textScale,
  });
  return shapesToPieces(shapes, transform);
}

/**
 * What is left once shapesToPieces has dealt with the other three kinds, so each kind here has a
 * path to draw.
 */
type Shape = Exclude<DrawPrimitive, { kind: "label" | "image" | "dimension" }>;

/** Drawn shapes in plan inches as pieces of a background. Pictures and dimensions are left out. */
export function shapesToPieces(
  primitives: readonly DrawPrimitive[],
  transform: UnderlayTransform,
): PieceSet {
  const table = new StyleTable();
  const pieces = primitives.flatMap((primitive) => {
    const { kind } = primitive;
    if (kind === "label") return labelPieces(primitive, transform, table);
    if (kind === "image" || kind === "dimension" || primitive.hitOnly) return [];
    return shapePieces(primitive, transform, table);
  });
  return { styles: table.styles, pieces };
}

// ── Texts ────────────────────────────────────────────────────────────────────

/** From the middle of a line of text down to its baseline, as a share of the font size */
const BASELINE_DROP = 0.35;
const anchorShares = { start: 0, middle: 0.5, end: 1 };

function labelPieces(
  label: LabelPrimitive,
  transform: UnderlayTransform,
  table: StyleTable,
): string[] {
  const color = parseShapeColor(label.color ?? defaultInkColor);
  // Scale is plan inches for one background unit, so a height of 100 at 0.1 gives 1000. A label
  // without a height comes to 0 and is dropped below.
  const size = (label.heightIn ?? 0) / transform.scale;
  // Written as a negation so that a size that is not a number is refused too.
  if (!color || label.text.trim() === "" || !(size > 0)) return [];

  // The same font goes into the style and into the width measurement; if they differed, centred
  // and end-anchored text would shift.
  const font = { weight: label.fontWeight ?? 400, italic: label.italic };
  const opacity = combinedOpacity(color.alpha);
  const style = table.indexOf({
    fill: color.hex,
    font: drawingFontId(font),
    ...(opacity !== undefined && { fillOpacity: opacity }),
  });
  // The background's own turn is taken off, so text that is level on the plan stays level when the
  // background is rotated.
  const degrees = (label.rotate ?? 0) - transform.rotationDeg;
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const anchor = planToUnderlay(transform, label.at.u, label.at.v);
  const lines = splitTextLines(label.text).map(cleanPieceText);
  // Blank lines give no piece but still count in i and in lines.length, so the gap they make is
  // kept.
  return lines.flatMap((str, i) => {
    if (!str) return [];
    const width = textWidth(str, size, font);
    const along = -anchorShares[label.anchor] * width;
    // Spreads the lines evenly about the anchor: the factor is 0.5 and -0.5 for two lines, and 1,
    // 0, -1 for three. The drop then moves from the middle of a line to its baseline.
    const rise = ((lines.length - 1) / 2 - i) * textLineHeight * size - BASELINE_DROP * size;
    // Turns the offset (along, rise) by the text's angle. At 90 degrees the line runs up the y
    // axis, and a positive rise moves it towards smaller x.
    const x = anchor.x + along * cos - rise * sin;
    const y = anchor.y + along * sin + rise * cos;
    return [textPieceString(style, { x, y, size, rot: degrees, width, str })];
  });
}

// ── Shapes ───────────────────────────────────────────────────────────────────

function shapePieces(shape: Shape, transform: UnderlayTransform, table: StyleTable): string[] {
  const style = shapeStyle(shape);
  if (!style) return [];
  const path = new VectorPathBuilder(({ u, v }) => planToUnderlay(transform, u, v));
  addShapePath(path, shape);
  // The style is entered in the table only once there is path data, so a shape without a path,
  // such as a polygon of one point, leaves no unused style behind.
  return path.data ? [`${table.indexOf(style)} ${path.data}`] : [];
}

/** Null for a shape that paints nothing. */
function shapeStyle(shape: Shape): VectorStyle | null {
  // A shape that names neither line style nor stroke is outlined in the default ink; only the
  // style "none" or a colour that can't be read takes the outline away.
  const { style: lineStyle = "solid", stroke: strokeText = defaultInkColor } = shape;
  const stroke = lineStyle === "none" ? null : parseShapeColor(strokeText);
  const fill = shape.kind === "polyline" ? null : parseShapeColor(shape.fill);
  const fillOpacity = fill ? combinedOpacity(fill.alpha, shape.fillOpacity) : undefined;
  // A fill with opacity 0 counts as no fill, while an undefined opacity still paints.
  const fills = fill !== null && fillOpacity !== 0;
  if (!stroke && !fills) return null;

  const strokeOpacity = stroke ? combinedOpacity(stroke.alpha, shape.strokeOpacity) : undefined;
  // The dash pattern comes as text in pixels: 7 and 4 pixels become 5.25 and 3 points.
  const dash = dashArrayForStyle(lineStyle)
    ?.split(",")
    .map((px) => toPoints(Number(px)));
  // Keys without a value are left out, not set to undefined. Width and dash appear only beside a
  // stroke.
  return {
    ...(stroke && { stroke: stroke.hex, width: toPoints(shapeStrokeWidth(shape)) }),
    ...(stroke && dash && { dash }),
    ...(strokeOpacity !== undefined && { strokeOpacity }),
    ...(fills && { fill: fill.hex }),
    ...(fills && fillOpacity !== undefined && { fillOpacity }),
  };
}

function toPoints(pixels: number): number {
  return roundHundredths(pixels * pxToPt);
}

function addShapePath(path: VectorPathBuilder, shape: Shape): void {
  switch (shape.kind) {
    case "rect":
      // The shape is passed twice, once for its box and once for its corner radius and rotation.
      addRectPath(path, shape, shape);
      return;
    case "ellipse":
      ellipsePath(path, shape, shape.rotate);
      return;
    case "polygon":
      if (shape.bumps?.length) {
        for (const [i, { a, b, crown }] of shape.bumps.entries()) {
          // Only the first arc moves to its start; the others carry on from where the last one
          // ended, so the bumps form one outline that can be closed and filled.
          arcThroughPoints(path, [a, b, crown], i === 0);
        }
        path.close();
      } else if (shape.points.length > 1) {
        addLines(path, shape.points);
        path.close();
      }
      return;
    case "polyline": {
      // An arc lists its two ends first and the point it passes through last. With fewer than
      // three points it is drawn as straight lines.
      const [start, end, through] = shape.points;
      if (shape.arc && start && end && through) arcThroughPoints(path, [start, end, through], true);
      else if (shape.points.length > 1) addLines(path, shape.points);
    }
  }
}

function addLines(path: VectorPathBuilder, [first, ...rest]: readonly UvPoint[]): void {
  if (first) path.move(first);
  for (const point of rest) path.line(point);
}

/** A rectangle, its corners round when it has a radius, turned about its centre. */
function addRectPath(
  path: PathBuilder,
  { x, y, w, h }: Box,
  { cornerRadius = 0, rotate = 0 }: { cornerRadius?: number; rotate?: number } = {},
): void {
  // Corners and control points are turned on the plan, before the path builder maps them to the
  // background.
  const turn = rotationAbout(x + w / 2, y + h / 2, rotate);
  const at = (u: number, v: number) => turn({ u, v });
  // Held to half the shorter side, so opposite corners can't overlap, and never below 0. A box of
  // 10 by 4 with a radius of 9 gets 2.
  const r = Math.max(0, Math.min(cornerRadius, w / 2, h / 2));
  const [right, top] = [x + w, y + h];
  if (r <= 1e-9) {
    path.move(at(x, y));
    for (const corner of [at(right, y), at(right, top), at(x, top)]) path.line(corner);
    path.close();
    return;
  }
  // Distance of a control point from its end of the corner curve, about 1.1 for a radius of 2. The
  // path below goes once round from the side at y and comes back to its first point before it
  // closes.
  const k = quarterCircleReach * r;
  path.move(at(x + r, y));
  path.line(at(right - r, y));
  path.curve(at(right - r + k, y), at(right, y + r - k), at(right, y + r));
  path.line(at(right, top - r));
  path.curve(at(right, top - r + k), at(right - r + k, top), at(right - r, top));
  path.line(at(x + r, top));
  path.curve(at(x + r - k, top), at(x, top - r + k), at(x, top - r));
  path.line(at(x, y + r));
  path.curve(at(x, y + r - k), at(x + r - k, y), at(x + r, y));
  path.close();
}

/** Writes path data in vector units from points in those of the plan. */
class VectorPathBuilder implements PathBuilder {
  /**
   * Stays empty until something is drawn, which shapePieces reads as nothing to add.
   */
  data = "";

  constructor(private readonly map: (point: UvPoint) => Point) {}

  move(p: UvPoint): void {
    this.data += `M${this.place(p)}`;
  }

  line(p: UvPoint): void {
    this.data += `L${this.place(p)}`;
  }

  curve(c1: UvPoint, c2: UvPoint, p: UvPoint): void {
    this.data += `C${this.place(c1)} ${this.place(c2)} ${this.place(p)}`;
  }

  close(): void {
    this.data += "Z";
  }

  /** One curve for each quarter turn, or part of one. */
  arc({ u, v }: UvPoint, radius: number, startAngle: number, sweep: number): void {
    // The small allowance keeps rounding from adding a curve: a half turn gives two, even if the
    // division comes out a hair above 2. The lower bound of 1 covers a sweep near 0.
    const count = Math.max(1, Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-9));
    const step = sweep / count;
    // Length of the control arms that makes a cubic curve follow the circle, about 0.552 of the
    // radius for a quarter turn. It takes the sign of the sweep, so the arms point the right way
    // for clockwise arcs too.
    const reach = (4 / 3) * Math.tan(step / 4) * radius;
    for (let i = 0; i < count; i++) {
      const [from, to] = [startAngle + i * step, startAngle + (i + 1) * step];
      const [start, end] = [from, to].map((angle) => ({
        u: u + radius * Math.cos(angle),
        v: v + radius * Math.sin(angle),
      })) as [UvPoint, UvPoint];
      // Both control points lie on the tangents at the ends, so successive curves join smoothly.
      // No move is written here: the path must already be at the arc's start.
      this.curve(
        { u: start.u - reach * Math.sin(from), v: start.v + reach * Math.cos(from) },
        { u: end.u + reach * Math.sin(to), v: end.v - reach * Math.cos(to) },
        end,
      );
    }
  }

  /**
   * All coordinates are mapped and formatted here, so the methods above can work in plan points
   * throughout.
   */
  private place(point: UvPoint): string {
    const { x, y } = this.map(point);
    return `${formatUnit(x)} ${formatUnit(y)}`;
  }
}
