/*
 * Turns line and polygon primitives into SVG paths, in pairs: one function draws the visible
 * shape, the other an invisible target that takes the presses. The drawn paths ignore pointer
 * events, so a shape without a target cannot be pressed. Both of a pair build their outline with
 * the same path helper, which maps model points through the surface's transform, so picture and
 * target stay aligned. Selection is read from the surface's context on each call; nothing is kept
 * here between calls.
 */
import type { ReactElement } from "react";
import type { PolygonPrimitive, PolylinePrimitive } from "../../model/drawing/drawPrimitives";
import {
  dashArrayForStyle,
  defaultInkColor,
  highlightColor,
  shapeStrokeWidth,
  strokeForStyle,
} from "../../model/drawing/primitiveStyles";
import { arcPath, lineJumpPath } from "../../model/geometry/paths";
import {
  faceTarget,
  isSelected,
  outlineTarget,
  polygonPath,
  pressOn,
  ringTarget,
  type ShapeSurface,
  strokeEffect,
} from "./shapeParts";

/**
 * Selection replaces the line's own colour and adds 1 to its width, but the style still has the
 * last word on the paint.
 */
export function drawPolyline(line: PolylinePrimitive, surface: ShapeSurface): ReactElement | null {
  const selected = isSelected(line, surface);
  const ink = selected ? highlightColor : (line.stroke ?? defaultInkColor);
  const paint = strokeForStyle(line.style, ink);
  // With no fill either, an unpainted line would leave nothing to see. drawPolygon has no such
  // exit, because its face can show without an outline.
  if (paint === "none") return null;
  return (
    <path
      key={line.id}
      d={linePath(line, surface)}
      fill="none"
      stroke={paint}
      strokeWidth={shapeStrokeWidth(line) + (selected ? 1 : 0)}
      strokeOpacity={line.strokeOpacity}
      strokeDasharray={dashArrayForStyle(line.style)}
      vectorEffect={strokeEffect(surface)}
      pointerEvents="none"
    />
  );
}

/**
 * A line with a connectionId reports presses as a conduit, whatever its layer. Otherwise only an
 * annotation with an owner gets a target, and the press then selects by the owner's id, with the
 * line's own id telling which part was hit.
 */
export function polylineTarget(
  line: PolylinePrimitive,
  surface: ShapeSurface,
): ReactElement | null {
  const { id, connectionId, owner } = line;
  const { context } = surface;
  if (connectionId) {
    // Line jumps are dropped from the target, so the band runs straight on where the drawn line
    // hops over another.
    return (
      <path
        key={`${id}-hit`}
        d={linePath({ ...line, lineJumps: undefined }, surface)}
        {...outlineTarget(12, surface)}
        cursor="pointer"
        onPointerDown={(event) => context.onConduitPointerDown(connectionId, event)}
      />
    );
  }
  if (line.layer !== "ANNOTATION" || !owner) return null;
  return (
    <path
      key={`${id}-hit`}
      d={linePath({ ...line, lineJumps: undefined }, surface)}
      {...ringTarget(line, surface)}
      cursor={context.selectedSet.has(owner.id) ? "move" : undefined}
      onPointerDown={pressOn(owner.id, id, surface)}
    />
  );
}

/**
 * An arc takes its first three points as start, end and a point it passes through, in that order.
 * With fewer than three points it falls back to the ordinary line path.
 */
function linePath(line: PolylinePrimitive, { transform }: ShapeSurface): string {
  const points = line.points.map(transform.toScreen);
  const [start, end, through] = points;
  if (line.arc && start && end && through) return arcPath(start, end, through);
  return lineJumpPath(points, line.points, line.lineJumps ?? [], transform);
}

const SELECTED_FACE = { fill: "#fbbf24", fillOpacity: 0.35 };
const PLAIN_FACE = "#6b7280";

/**
 * A style that paints no outline gets width 0 here, so the extra 1 for selection is not added
 * either. Cloud outlines, those with bumps, are drawn undashed with round joins.
 */
export function drawPolygon(polygon: PolygonPrimitive, surface: ShapeSurface): ReactElement {
  const selected = isSelected(polygon, surface);
  const ink = selected ? highlightColor : (polygon.stroke ?? defaultInkColor);
  const paint = strokeForStyle(polygon.style, ink);
  return (
    <path
      key={polygon.id}
      d={polygonPath(polygon, surface)}
      {...polygonFace(polygon, selected)}
      stroke={paint}
      strokeWidth={paint === "none" ? 0 : shapeStrokeWidth(polygon) + (selected ? 1 : 0)}
      strokeOpacity={polygon.strokeOpacity}
      strokeDasharray={polygon.bumps ? undefined : dashArrayForStyle(polygon.style)}
      strokeLinejoin={polygon.bumps ? "round" : undefined}
      vectorEffect={strokeEffect(surface)}
      pointerEvents="none"
    />
  );
}

/** Markup keeps its own fill while it is selected. */
function polygonFace({ layer, fill, fillOpacity }: PolygonPrimitive, selected: boolean) {
  // Markup without a fill becomes fully transparent. Other polygons fall back to the plain grey
  // and do not pass on their own fillOpacity; only the selected face sets one.
  if (layer === "ANNOTATION") {
    return fill ? { fill, fillOpacity } : { fill: "transparent", fillOpacity: 0 };
  }
  return selected ? SELECTED_FACE : { fill: fill ?? PLAIN_FACE };
}

/**
 * Presses go to highlightId, and a polygon without one gets no target. Markup shows the move
 * cursor only once selected, while other polygons show a pointer at all times.
 */
export function polygonTarget(
  polygon: PolygonPrimitive,
  surface: ShapeSurface,
): ReactElement | null {
  const { id, highlightId } = polygon;
  if (!highlightId) return null;
  const markupCursor = isSelected(polygon, surface) ? "move" : undefined;
  return (
    <path
      key={`${id}-hit`}
      d={polygonPath(polygon, surface)}
      {...faceTarget}
      cursor={polygon.layer === "ANNOTATION" ? markupCursor : "pointer"}
      onPointerDown={pressOn(highlightId, id, surface)}
    />
  );
}
