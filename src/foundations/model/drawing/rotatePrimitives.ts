/*
 * Turns drawn shapes by changing the primitives themselves, so callers keep the same list. Point
 * lists are turned point by point, while boxes and labels move their reference point and carry the
 * turn as an angle.
 */
import { rotateAboutPoint } from "../geometry/planeGeometry";
import type { UvPoint } from "../scene";
import type { DrawPrimitive } from "./drawPrimitives";

/** Turns the shapes of a list in place about a point, counter-clockwise where v points up. */
export function rotatePrimitives(
  list: readonly DrawPrimitive[],
  cu: number,
  cv: number,
  degrees: number,
): void {
  // A turn this small leaves every primitive untouched, without even setting a rotate of 0.
  if (Math.abs(degrees) < 1e-9) return;
  const turned = (p: UvPoint) => rotateAboutPoint(p.u, p.v, cu, cv, degrees);
  for (const primitive of list) {
    switch (primitive.kind) {
      case "rect":
      case "ellipse":
      case "image": {
        const { x, y, w, h } = primitive;
        // The box itself stays upright, so only its centre moves: 4 by 2 at the origin, turned by
        // 90 about it, gets its corner at (-3, 1).
        const centre = turned({ u: x + w / 2, v: y + h / 2 });
        primitive.x = centre.u - w / 2;
        primitive.y = centre.v - h / 2;
        primitive.rotate = (primitive.rotate ?? 0) + degrees;
        break;
      }
      case "polyline":
        primitive.points = primitive.points.map(turned);
        break;
      case "polygon":
        primitive.points = primitive.points.map(turned);
        if (primitive.bumps) {
          primitive.bumps = primitive.bumps.map((bump) => ({
            ...bump,
            a: turned(bump.a),
            b: turned(bump.b),
            crown: turned(bump.crown),
          }));
        }
        break;
      case "label":
        primitive.at = turned(primitive.at);
        primitive.rotate = (primitive.rotate ?? 0) + degrees;
        break;
      // Heights are measured beside an item, and are none of its shapes.
      case "dimension":
        break;
    }
  }
}
