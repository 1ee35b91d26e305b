/*
 * Turns drawn shapes into upright boxes that follow their lines, so that the inside of a rectangle
 * or ellipse counts as free. Closed shapes become a ring of points, a ring becomes an open line
 * that ends where it began, and each stretch of that line is cut into pieces. Labels give one box
 * round their middle.
 */
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  rotatedEllipsePoints,
  rotatedRectCorners,
} from "../../../foundations/model/geometry/planeGeometry";
import type { UvPoint } from "../../../foundations/model/scene";

const ELLIPSE_POINTS = 24;
/** The box round a slanted line is mostly empty: lines are taken in pieces that rise by no more. */
const LONGEST_RISE = 6;

/** The room that lines and texts take, without what lies between them. */
export function outlineBoxes(shapes: readonly DrawPrimitive[]): Box[] {
  return shapes.flatMap((shape): Box[] => {
    if (shape.hitOnly) return [];
    switch (shape.kind) {
      case "rect": {
        const { x, y, w, h, rotate = 0 } = shape;
        return ringBoxes(rotatedRectCorners(x, y, w, h, rotate));
      }
      case "ellipse":
        return ringBoxes(rotatedEllipsePoints(shape, { ...shape, count: ELLIPSE_POINTS }));
      case "polygon":
        return ringBoxes(shape.points);
      case "polyline":
        return lineBoxes(shape.points);
      case "label": {
        const { w = 0, h = 0 } = shape.size ?? {};
        return [{ x: shape.at.u - w / 2, y: shape.at.v - h / 2, w, h }];
      }
      default:
        return [];
    }
  });
}

/**
 * The first corner comes again at the end, since lineBoxes joins neighbours only. An empty list
 * stays empty.
 */
function ringBoxes(corners: readonly UvPoint[]): Box[] {
  return lineBoxes([...corners, ...corners.slice(0, 1)]);
}

function lineBoxes(points: readonly UvPoint[]): Box[] {
  return points.flatMap((to, i) => {
    const from = points[i - 1];
    return from ? pieceBoxes(from, to) : [];
  });
}

/**
 * From (0, 0) to (30, 12) the lesser extent is 12, so there are two boxes of 15 by 6, with middles
 * at (7.5, 3) and (22.5, 9). A level or upright line gives a single box without height or width.
 */
function pieceBoxes(from: UvPoint, to: UvPoint): Box[] {
  const [du, dv] = [to.u - from.u, to.v - from.v];
  const count = Math.max(1, Math.ceil(Math.min(Math.abs(du), Math.abs(dv)) / LONGEST_RISE));
  const [w, h] = [Math.abs(du) / count, Math.abs(dv) / count];
  return Array.from({ length: count }, (_, k) => ({
    x: from.u + (du * (k + 0.5)) / count - w / 2,
    y: from.v + (dv * (k + 0.5)) / count - h / 2,
    w,
    h,
  }));
}
