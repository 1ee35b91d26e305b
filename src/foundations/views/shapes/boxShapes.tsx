/*
 * Draws rectangles and ellipses and makes their pointer targets. Both kinds share one function for
 * colours, width, cursor and presses, so selection looks and acts alike on them. A visible shape
 * with a component takes presses itself; a separate target is made for shapes that are hidden or
 * let presses through their face, and for certain dots that stand for another thing. Positions and
 * turns come from the shared shape helpers, so a target lies exactly on its drawing.
 */
import type { ReactElement, SVGAttributes } from "react";
import {
  type EllipsePrimitive,
  primitiveState,
  type RectPrimitive,
} from "../../model/drawing/drawPrimitives";
import {
  dashArrayForStyle,
  defaultInkColor,
  highlightColor,
  pendingConnectionColor,
  shapeStrokeWidth,
  strokeForStyle,
} from "../../model/drawing/primitiveStyles";
import styles from "./PrimitiveShape.module.css";
import {
  type ClosedPrimitive,
  faceTarget,
  isSelected,
  pressOn,
  ringTarget,
  type ShapeSurface,
  screenBox,
  screenEllipse,
  strokeEffect,
} from "./shapeParts";

/**
 * The corner radius is in drawing units and must be scaled like the box. The selected mark is
 * undefined rather than false, so that React leaves the attribute out.
 */
export function drawRect(rect: RectPrimitive, surface: ShapeSurface): ReactElement | null {
  if (rect.hitOnly) return null;
  const { scale } = surface.transform;
  const look = closedShapeLook(rect, surface);
  const radius = rect.cornerRadius ? rect.cornerRadius * scale : undefined;
  const outline = (
    <rect
      key={rect.id}
      data-selected={primitiveState(rect, surface.context) === "selected" || undefined}
      {...screenBox(rect, surface)}
      rx={radius}
      ry={radius}
      {...look}
    />
  );
  // An inner line without an outer one would be left floating, so a box without stroke skips it.
  if (!rect.inset || look.stroke === "none") return outline;

  // The inset goes off on all sides: 2 in a box of 20 by 10 at (10, 10) gives 16 by 6 at (12, 12).
  // The centre stays at (20, 15), so a turned box keeps both lines parallel.
  const { inset } = rect;
  const inner = {
    x: rect.x + inset,
    y: rect.y + inset,
    w: rect.w - 2 * inset,
    h: rect.h - 2 * inset,
  };
  // The inner line takes the colour of the state but not its extra width: a plain width of 1.6
  // gives 1.0, and thin ones stop at 0.8. It takes no presses, which leaves them to the outline.
  return (
    <g key={rect.id}>
      {outline}
      <rect
        {...screenBox({ ...rect, ...inner }, surface)}
        fill="none"
        stroke={look.stroke}
        strokeWidth={Math.max(0.8, shapeStrokeWidth(rect) - 0.6)}
        strokeDasharray={look.strokeDasharray}
        vectorEffect={look.vectorEffect}
        pointerEvents="none"
      />
    </g>
  );
}

export function drawEllipse(ellipse: EllipsePrimitive, surface: ShapeSurface): ReactElement | null {
  if (ellipse.hitOnly) return null;
  const look = closedShapeLook(ellipse, surface);
  return <ellipse key={ellipse.id} {...screenEllipse(ellipse, surface)} {...look} />;
}

/**
 * The state picks the ink, so a selected or pending shape shows a stroke even if its style has
 * none. The width grows by 1.2 in those states, and drops to 0 where the ink is "none".
 */
function closedShapeLook(shape: ClosedPrimitive, surface: ShapeSurface) {
  const state = primitiveState(shape, surface.context);
  const width = shapeStrokeWidth(shape) + (state === "idle" ? 0 : 1.2);
  const inks = {
    idle: strokeForStyle(shape.style, shape.stroke ?? defaultInkColor),
    selected: highlightColor,
    pending: pendingConnectionColor,
  };
  const paint = inks[state];
  const { componentId } = shape;
  // Such a shape lights up with something else but has no component to press, so it must not block
  // what lies under it.
  const onlyHighlights = shape.highlightId !== undefined && componentId === undefined;
  return {
    fill: shape.fill ?? "transparent",
    fillOpacity: shape.fill ? shape.fillOpacity : undefined,
    stroke: paint,
    strokeWidth: paint === "none" ? 0 : width,
    strokeOpacity: shape.strokeOpacity,
    strokeDasharray: dashArrayForStyle(shape.style),
    vectorEffect: strokeEffect(surface),
    cursor: closedShapeCursor(shape, state === "selected"),
    className: shape.opensText ? styles.text : undefined,
    pointerEvents: onlyHighlights ? "none" : shape.passThroughFill ? "stroke" : undefined,
    onPointerDown: componentId ? pressOn(componentId, shape.id, surface) : undefined,
  } satisfies SVGAttributes<SVGElement>;
}

/**
 * An annotation shows the move cursor once it is selected; before that it sets none and takes the
 * one around it.
 */
function closedShapeCursor(shape: ClosedPrimitive, isSelected: boolean): string | undefined {
  if (shape.layer === "ANNOTATION") return isSelected ? "move" : undefined;
  return shape.componentId ? "pointer" : "default";
}

/** A hidden shape takes presses on its whole face, or only along its outline. */
export function boxTarget(shape: ClosedPrimitive, surface: ShapeSurface): ReactElement | null {
  const boundsOnly = shape.kind === "rect" && shape.boundsOnly;
  // An outline that is drawn is itself too thin to be hit.
  if (!(shape.hitOnly || shape.passThroughFill) || boundsOnly || !shape.componentId) return null;
  // The ring wins over the face for a shape that is both hidden and open to presses through it, so
  // its inside stays free.
  const target = {
    ...(shape.passThroughFill ? ringTarget(shape, surface) : faceTarget),
    cursor: "pointer",
    onPointerDown: pressOn(shape.componentId, shape.id, surface),
  };
  return shape.kind === "rect" ? (
    <rect key={`${shape.id}-hit`} {...screenBox(shape, surface)} {...target} />
  ) : (
    <ellipse key={`${shape.id}-hit`} {...screenEllipse(shape, surface)} {...target} />
  );
}

/**
 * These dots report their highlightId, since boxTarget makes no target for a shape without a
 * component. Both the id prefix and the highlightId are needed; any other ellipse follows the
 * rules for boxes.
 */
export function ellipseTarget(
  ellipse: EllipsePrimitive,
  surface: ShapeSurface,
): ReactElement | null {
  const { id, highlightId } = ellipse;
  // The dot at a callout's tip takes presses for the leader.
  if (!highlightId || !id.startsWith("ann-callout-cap-")) return boxTarget(ellipse, surface);
  return (
    <ellipse
      key={`${id}-hit`}
      {...screenEllipse(ellipse, surface)}
      {...faceTarget}
      cursor={isSelected(ellipse, surface) ? "move" : undefined}
      onPointerDown={pressOn(highlightId, id, surface)}
    />
  );
}
