/*
 * Works out the box around the visible body of drawn equipment. Pieces are first sorted into body
 * and the rest, then each is bounded by its own shape after turning, and the bounds are merged
 * into one.
 */
import { arcBounds, arcPointsOf } from "../../../foundations/model/geometry/arcs";
import { type Box, boundsBox } from "../../../foundations/model/geometry/boxes";
import {
  pointBounds,
  rotateAboutPoint,
  rotatedRectCorners,
  unionBounds,
} from "../../../foundations/model/geometry/planeGeometry";
import { annotationPathPoints } from "../../../foundations/model/markup/annotationGeometry";
import { markupTypes } from "../../../foundations/model/markup/markupTypes";
import type { Annotation, AnnotationModulePiece, UvBounds } from "../../../foundations/model/scene";

/**
 * Keeps a level or upright line from having a side of zero.
 */
const LEAST_SIDE = 0.01;

/**
 * How far drawn equipment reaches: as far as its lines and pictures can be seen, each turned as it
 * stands. What is only written about it counts if there is nothing else. Never flat; nothing without
 * a piece.
 */
export function pieceExtent(pieces: readonly AnnotationModulePiece[]): Box | undefined {
  const body = pieces.filter(({ annotation }) => isBody(annotation) && isSeen(annotation));
  // Without a visible body all pieces count, even unseen ones, so a sign of mere text 60 wide
  // measures 60.
  const [first, ...others] = (body.length > 0 ? body : pieces).map(pieceBounds);
  if (!first) return undefined;
  const { x, y, w, h } = boundsBox(others.reduce(unionBounds, first));
  // One NaN or infinite number in the merged bounds gives up the whole extent.
  if (![x, y, w, h].every(Number.isFinite)) return undefined;
  return { x, y, w: Math.max(w, LEAST_SIDE), h: Math.max(h, LEAST_SIDE) };
}

function isBody({ annotationType, measure }: Annotation): boolean {
  return !measure && !markupTypes[annotationType].text;
}

function isSeen(annotation: Annotation): boolean {
  const { annotationType, stroke, strokeStyle, strokeOpacity, imageDataUrl } = annotation;
  const hasLine = strokeStyle !== "none" && strokeOpacity !== 0;
  const hasFace = markupTypes[annotationType].fill !== "never" && !annotation.fillNone;
  // Unset stroke and opacity count as visible; it takes an explicit "none" or 0 to hide them.
  return Boolean(
    imageDataUrl || (hasLine && stroke !== "none") || (hasFace && annotation.fillOpacity !== 0),
  );
}

function pieceBounds({ annotation, u, v, w, h, rotationDeg = 0 }: AnnotationModulePiece): UvBounds {
  const box = { x: u - w / 2, y: v - h / 2, w, h };
  const { shape } = markupTypes[annotation.annotationType];
  if (shape !== "box") {
    // Points are turned before they are bounded, because the outermost places of an arc change
    // with its angle.
    const points = annotationPathPoints({ ...annotation, ...box }).map((point) =>
      rotateAboutPoint(point.u, point.v, u, v, rotationDeg),
    );
    const arc = shape === "arc" && arcPointsOf(points);
    return arc ? arcBounds(arc) : pointBounds(points);
  }
  if (annotation.annotationType !== "ellipse") {
    return pointBounds(rotatedRectCorners(box.x, box.y, w, h, rotationDeg));
  }
  const angle = (rotationDeg * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // Half extents of a turned ellipse. A circle of 30 at 45 degrees gives hypot(21.2, 21.2) / 2 =
  // 15 both ways, where the corners of its box would reach 21.2.
  const [du, dv] = [Math.hypot(w * cos, h * sin) / 2, Math.hypot(w * sin, h * cos) / 2];
  return { minU: u - du, maxU: u + du, minV: v - dv, maxV: v + dv };
}
