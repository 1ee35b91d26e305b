import type { PointerEvent } from "react";
import type { ViewTransform } from "../../model/canvas/camera";
import {
  annotationPrimitivePart,
  type DrawPrimitive,
  type EllipsePrimitive,
  type PolygonPrimitive,
  type PrimitiveContext,
  type PrimitiveRenderOptions,
  primitiveState,
  type RectPrimitive,
} from "../../model/drawing/drawPrimitives";
import { shapeStrokeWidth } from "../../model/drawing/primitiveStyles";
import type { Box } from "../../model/geometry/boxes";
import { cloudOutlinePath } from "../../model/geometry/paths";
import type { Id } from "../../model/scene";
import { rotation } from "./SvgText";

export type ShapePress = PointerEvent<SVGElement>;
export type ShapeContext = PrimitiveContext<ShapePress>;

/** The surface that shapes are drawn on. */
export interface ShapeSurface extends PrimitiveRenderOptions {
  transform: ViewTransform;
  context: ShapeContext;
  /**
   * Size of one screen pixel in the units drawn here: other than 1 when the finished drawing
   * is scaled as a whole, so that ticks, hit margins and the smallest text keep their size.
   */
  pixelSize?: number;
}

export type ClosedPrimitive = RectPrimitive | EllipsePrimitive;

export function isSelected(primitive: DrawPrimitive, { context }: ShapeSurface): boolean {
  return primitiveState(primitive, context) === "selected";
}

export function pressOn(itemId: Id, primitiveId: string, { context }: ShapeSurface) {
  return (event: ShapePress) =>
    context.onComponentPointerDown(itemId, event, annotationPrimitivePart(primitiveId));
}

// The browser paints no hidden shapes, but these kinds of pointer events reach them too.
export const faceTarget = {
  fill: "transparent",
  visibility: "hidden",
  pointerEvents: "fill",
} as const;

/** Wide enough to be hit beside an outline of any width. */
export function ringTarget(shape: DrawPrimitive, surface: ShapeSurface) {
  return outlineTarget(Math.max(14, shapeStrokeWidth(shape) + 10), surface);
}

/** An invisible band along an outline. */
export function outlineTarget(strokeWidth: number, surface: ShapeSurface) {
  return {
    fill: "none",
    stroke: "transparent",
    strokeWidth,
    vectorEffect: strokeEffect(surface),
    visibility: "hidden",
    pointerEvents: "stroke",
  } as const;
}

export function strokeEffect({ pixelStrokes }: ShapeSurface) {
  return pixelStrokes ? "non-scaling-stroke" : undefined;
}

export function screenBox(box: Box & { rotate?: number }, surface: ShapeSurface) {
  const { transform, yDown } = surface;
  const { x, y } = transform.toScreen({ u: box.x, v: yDown ? box.y : box.y + box.h });
  const width = Math.max(0, box.w * transform.scale);
  const height = Math.max(0, box.h * transform.scale);
  const centre = { x: x + width / 2, y: y + height / 2 };
  return { x, y, width, height, transform: rotation(screenAngle(box.rotate, surface), centre) };
}

export function screenEllipse(ellipse: EllipsePrimitive, surface: ShapeSurface) {
  const { x, y, width, height, transform } = screenBox(ellipse, surface);
  const smallest = 0.5 * (surface.pixelSize ?? 1);
  return {
    cx: x + width / 2,
    cy: y + height / 2,
    rx: Math.max(smallest, width / 2),
    ry: Math.max(smallest, height / 2),
    transform,
  };
}

/** Angles count counter-clockwise where v points up; the screen turns the other way. */
export function screenAngle(degrees = 0, { yDown }: ShapeSurface): number {
  return yDown ? degrees : -degrees;
}

export function polygonPath(polygon: PolygonPrimitive, { transform }: ShapeSurface): string {
  if (polygon.bumps) return cloudOutlinePath(polygon.bumps, transform.toScreen);
  const corners = polygon.points.map(transform.toScreen);
  return corners.length > 0 ? `M ${corners.map(({ x, y }) => `${x} ${y}`).join(" L ")} Z` : "";
}
