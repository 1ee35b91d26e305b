import type { UvPoint } from "../scene";
import type { DrawPrimitive } from "./drawPrimitives";

const mirroredAnchors = { start: "end", middle: "middle", end: "start" } as const;

/** Mirrors the shapes of a list in place about an upright line. Texts and pictures stay readable. */
export function mirrorPrimitives(list: readonly DrawPrimitive[], axisU: number): void {
  const mirrored = ({ u, v }: UvPoint) => ({ u: 2 * axisU - u, v });
  for (const primitive of list) {
    switch (primitive.kind) {
      case "rect":
      case "ellipse":
      case "image":
        primitive.x = 2 * axisU - primitive.x - primitive.w;
        if (primitive.rotate) primitive.rotate = -primitive.rotate;
        break;
      case "polyline":
        primitive.points = primitive.points.map(mirrored);
        break;
      case "polygon":
        primitive.points = primitive.points.map(mirrored);
        if (primitive.bumps) {
          primitive.bumps = primitive.bumps.map(({ a, b, crown }) => ({
            a: mirrored(a),
            b: mirrored(b),
            crown: mirrored(crown),
          }));
        }
        break;
      case "label":
        primitive.at = mirrored(primitive.at);
        primitive.anchor = mirroredAnchors[primitive.anchor];
        if (primitive.rotate) primitive.rotate = -primitive.rotate;
        break;
      // Heights are measured beside an item, and are none of its shapes.
      case "dimension":
        break;
    }
  }
}
