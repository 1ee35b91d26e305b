/*
 * Reduces drawn shapes to boxes that cover their lines and texts, leaving the inside of outlines
 * free. Unseen shapes are dropped first; rects, ellipses and polygons then become closed rings,
 * which are cut into pieces just as open lines are. Labels, images and the texts of dimensions
 * give one box each.
 */
import { type Box, boundsBox } from "../geometry/boxes";
import {
  pointBounds,
  rotateAboutPoint,
  rotatedEllipsePoints,
  rotatedRectCorners,
} from "../geometry/planeGeometry";
import type { UvPoint } from "../scene";
import { textLineHeight } from "../text/drawingFont";
import { splitTextLines } from "../text/textRules";
import { defaultLabelHeight } from "../text/textSizes";
import type { DimensionPrimitive, DrawPrimitive, LabelPrimitive } from "./drawPrimitives";
import { dimensionTextPlace, labelHitWidth } from "./primitiveStyles";

const ELLIPSE_POINTS = 24;

/**
 * The room that lines and texts take, without what lies between them. The box round a slanted line
 * is mostly empty: such a line is taken in pieces that rise by no more than `longestRise`.
 */
export function inkBoxes(shapes: readonly DrawPrimitive[], longestRise: number): Box[] {
  return shapes.flatMap((shape) => (isSeen(shape) ? shapeInk(shape, longestRise) : []));
}

/**
 * Texts, dimensions and images count whatever their stroke. An outline counts unless its style or
 * stroke is "none"; leaving both unset still means a line.
 */
function isSeen(shape: DrawPrimitive): boolean {
  const isOutline = shape.kind !== "label" && shape.kind !== "dimension" && shape.kind !== "image";
  const hasLine = shape.style !== "none" && shape.stroke !== "none";
  return !shape.hitOnly && (!isOutline || hasLine);
}

function shapeInk(shape: DrawPrimitive, longestRise: number): Box[] {
  switch (shape.kind) {
    case "rect": {
      const { x, y, w, h, rotate = 0 } = shape;
      return ringInk(rotatedRectCorners(x, y, w, h, rotate), longestRise);
    }
    case "ellipse": {
      const points = rotatedEllipsePoints(shape, { ...shape, count: ELLIPSE_POINTS });
      return ringInk(points, longestRise);
    }
    case "polygon":
      return ringInk(shape.points, longestRise);
    case "polyline":
      return lineInk(shape.points, longestRise);
    case "image":
      return [
        boundsBox(
          pointBounds(rotatedRectCorners(shape.x, shape.y, shape.w, shape.h, shape.rotate ?? 0)),
        ),
      ];
    case "label":
      return [labelInk(shape)];
    case "dimension":
      return [...lineInk([shape.from, shape.to], longestRise), dimensionTextInk(shape)];
  }
}

function labelInk(label: LabelPrimitive): Box {
  const { at, anchor, text, rotate = 0, heightIn = defaultLabelHeight } = label;
  const w = labelHitWidth(label);
  // The first line counts with its bare text height and each further one with the line spacing, so
  // two lines take heightIn × (1 + textLineHeight).
  const h = heightIn * (1 + (splitTextLines(text).length - 1) * textLineHeight);
  const x = at.u - { start: 0, middle: w / 2, end: w }[anchor];
  if (!rotate) return { x, y: at.v - h / 2, w, h };
  const corners = [x, x + w].flatMap((u) => [at.v - h / 2, at.v + h / 2].map((v) => ({ u, v })));
  // Turns about the label's own point, which for a "start" or "end" anchor is not the middle of
  // the box.
  const turned = corners.map(({ u, v }) => rotateAboutPoint(u, v, at.u, at.v, rotate));
  return boundsBox(pointBounds(turned));
}

export function dimensionTextInk(dimension: DimensionPrimitive): Box {
  const { middle, height, length } = dimensionTextPlace(dimension);
  // The text runs along v, so its height is the box's width and its length the box's height.
  return { x: middle.u - height / 2, y: middle.v - length / 2, w: height, h: length };
}

function ringInk(corners: readonly UvPoint[], longestRise: number): Box[] {
  // Repeats the first corner to close the ring; an empty list stays empty.
  return lineInk([...corners, ...corners.slice(0, 1)], longestRise);
}

function lineInk(points: readonly UvPoint[], longestRise: number): Box[] {
  return points.flatMap((to, i) => {
    // The first point has none before it and gives no box, so a single point takes no room.
    const from = points[i - 1];
    return from ? pieceInk(from, to, longestRise) : [];
  });
}

function pieceInk(from: UvPoint, to: UvPoint, longestRise: number): Box[] {
  const [du, dv] = [to.u - from.u, to.v - from.v];
  // Cuts by the smaller of the two extents, so level and plumb lines stay one box without
  // thickness. From (0, 0) to (10, 4) with longestRise 1 there are 4 pieces of 2.5 by 1, the first
  // with its corner at (0, 0). As a divisor, longestRise must be above zero.
  const count = Math.max(1, Math.ceil(Math.min(Math.abs(du), Math.abs(dv)) / longestRise));
  const [w, h] = [Math.abs(du) / count, Math.abs(dv) / count];
  return Array.from({ length: count }, (_, k) => ({
    x: from.u + (du * (k + 0.5)) / count - w / 2,
    y: from.v + (dv * (k + 0.5)) / count - h / 2,
    w,
    h,
  }));
}
