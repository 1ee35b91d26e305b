/*
 * Decides whether a press meets a piece of markup, choosing the test by the shape that its type
 * has in the table. Arcs and open paths are measured by distance to their line; rings, boxes and
 * items without usable points fall through to the widened box.
 */
import { arcPointsOf, distanceToArc } from "../geometry/arcs";
import { distanceToSegment } from "../geometry/planeGeometry";
import type { UvPoint } from "../scene";
import { annotationPathPoints, type PathItem } from "./annotationGeometry";
import { markupTypes } from "./markupTypes";

const TOLERANCE = 6;

/** Whether a press at p meets an item of flat markup: its line, or its whole box. */
export function hitTestAnnotation(item: PathItem, p: UvPoint): boolean {
  const { x, y, w, h } = item;
  const { shape } = markupTypes[item.annotationType];
  // With fewer than two points there is no run to measure, so the empty list leads to the box
  // test.
  const points = item.points && item.points.length >= 2 ? annotationPathPoints(item) : [];
  const arc = shape === "arc" ? arcPointsOf(points) : null;
  if (arc) return distanceToArc(p, arc) <= TOLERANCE;
  if (points.length > 0 && (shape === "line" || shape === "path")) {
    return points.some((b, i) => {
      // The first point has no predecessor; the run that ends at each later point is measured.
      const a = points[i - 1];
      return a !== undefined && distanceToSegment(p, a, b) <= TOLERANCE;
    });
  }
  return (
    p.u >= x - TOLERANCE &&
    p.u <= x + w + TOLERANCE &&
    p.v >= y - TOLERANCE &&
    p.v <= y + h + TOLERANCE
  );
}
