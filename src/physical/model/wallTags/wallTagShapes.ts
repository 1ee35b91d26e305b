/*
 * Turns the wall tags of a plan into drawing primitives, and gives the boxes that one tag covers.
 * Both paths take the bubble's centre and radius from the tag geometry and aim the arrow from
 * there at the wall's centre, so boxes and shapes agree. Plan points become u and v unchanged,
 * without scaling.
 */
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { type Box, boundsBox, growBox } from "../../../foundations/model/geometry/boxes";
import { pointBounds } from "../../../foundations/model/geometry/planeGeometry";
import type {
  PlanDocument,
  Point,
  Scene,
  UvPoint,
  WallTag,
} from "../../../foundations/model/scene";
import { wallElevationById } from "../walls/wallElevations";
import { tagArrowCorners, tagBubbleCenter, tagBubbleRadius, tagLabels } from "./wallTagGeometry";

/** Shares of the bubble's radius: the heights of its texts, and of their middles */
const TOP_TEXT = { height: 0.55, middle: 0.42 };
const BOTTOM_TEXT = { height: 0.48, middle: -0.45 };

/** The wall tags of a plan as shapes, for files: on screen and sheets they are drawn by hand. */
export function wallTagShapes(scene: Scene, plan: PlanDocument): DrawPrimitive[] {
  // A tag whose elevation is not found is still drawn; its top text then falls back to its own
  // labels or the default.
  return plan.wallTags.flatMap((tag) =>
    tagShapes(tag, wallElevationById(scene, tag.wallElevationId)?.tag),
  );
}

/** What a wall tag covers on its plan: its circle, and the arrow that tells which wall one sees */
export function wallTagBoxes(tag: WallTag): Box[] {
  const [center, radius] = [tagBubbleCenter(tag), tagBubbleRadius];
  // The arrow aims at the middle of the wall line, not square to it, so it slants when the bubble
  // is shifted along the wall.
  const direction = unitVector(center, tag.center);
  const arrow = tagArrowCorners({ center, radius, direction }).map(uvPoint);
  return [circleBox(center), boundsBox(pointBounds(arrow))];
}

function tagShapes(tag: WallTag, elevationTag: string | undefined): DrawPrimitive[] {
  const radius = tagBubbleRadius;
  const center = tagBubbleCenter(tag);
  const { top, bottom } = tagLabels(tag, elevationTag);
  const direction = unitVector(center, tag.center);
  // The part in the id keeps the five shapes of one tag apart, and the tag's id keeps tags apart.
  const shape = (part: string) =>
    ({ id: `walltag-${part}-${tag.id}`, layer: "ANNOTATION", style: "solid" }) as const;
  // With the radius of 22.5, the top text is 0.55 * 22.5 = 12.375 high and its `at` lies 0.42 *
  // 22.5 = 9.45 above the centre.
  const text = (part: string, value: string, place: typeof TOP_TEXT): DrawPrimitive => ({
    kind: "label",
    ...shape(part),
    text: value,
    at: { u: center.x, v: center.y + place.middle * radius },
    anchor: "middle",
    heightIn: place.height * radius,
  });
  // The line between the two texts stays level whatever the wall's bearing, as the texts do.
  const rule = [-radius, radius].map((across) => ({ u: center.x + across, v: center.y }));
  const arrow = tagArrowCorners({ center, radius, direction }).map(uvPoint);
  return [
    { kind: "ellipse", ...shape("bubble"), ...circleBox(center) },
    { kind: "polyline", ...shape("rule"), points: rule },
    { kind: "polygon", ...shape("arrow"), points: arrow },
    text("top", top, TOP_TEXT),
    text("bottom", bottom, BOTTOM_TEXT),
  ];
}

function circleBox({ x, y }: Point): Box {
  return growBox({ x, y, w: 0, h: 0 }, tagBubbleRadius);
}

function uvPoint({ x, y }: Point): UvPoint {
  return { u: x, v: y };
}

function unitVector(from: Point, to: Point): Point {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  // A bubble right on the wall's centre has no direction: dividing by 1 instead of 0 gives (0, 0)
  // rather than NaN, and the arrow shrinks to a point there.
  const length = Math.hypot(dx, dy) || 1;
  return { x: dx / length, y: dy / length };
}
