/*
 * Turns one drawing primitive into SVG, either as the user sees it or as an unseen target for the
 * pointer. The kind and the pass choose a function, which places the geometry with the surface's
 * transform, asks the context whether the shape is selected, and hands presses back to the
 * context. Plain rects and ellipses of a component take presses on their visible element, while
 * lines, polygons, labels and dimensions get their handlers only in the hits pass. So a surface
 * that can be edited needs both passes, with the same transform and context. Nothing is remembered
 * between calls.
 */
import { Fragment, type PointerEvent, type ReactElement, type SVGAttributes } from "react";
import type { ViewTransform } from "../../model/canvas/camera";
import {
  annotationPrimitivePart,
  type DimensionPrimitive,
  type DrawPrimitive,
  dashArrayForStyle,
  defaultInkColor,
  dimensionTextPlace,
  type EllipsePrimitive,
  highlightColor,
  type ImagePrimitive,
  type LabelPrimitive,
  labelFontPx,
  labelHitWidth,
  type PolygonPrimitive,
  type PolylinePrimitive,
  type PrimitiveContext,
  type PrimitiveRenderOptions,
  pendingConnectionColor,
  primitiveState,
  type RectPrimitive,
  shapeStrokeWidth,
  strokeForStyle,
} from "../../model/drawing/drawPrimitives";
import { isImageDataUrl } from "../../model/files/bridgeContract";
import type { Box } from "../../model/geometry/boxResize";
import { arcPath, cloudOutlinePath, lineJumpPath } from "../../model/geometry/paths";
import type { Id, Point, UvPoint } from "../../model/scene";
import styles from "./PrimitiveShape.module.css";
import { rotation, SvgText } from "./SvgText";

export type ShapePress = PointerEvent<SVGElement>;
export type ShapeContext = PrimitiveContext<ShapePress>;

/** The surface that shapes are drawn on. */
export interface ShapeSurface extends PrimitiveRenderOptions {
  /**
   * Both passes must get the same transform, or the targets would lie beside what is drawn.
   */
  transform: ViewTransform;
  context: ShapeContext;
  /**
   * Size of one screen pixel in the units drawn here: other than 1 when the finished drawing
   * is scaled as a whole, so that ticks, hit margins and the smallest text keep their size.
   */
  pixelSize?: number;
}

/** What the user sees, or the invisible pointer targets that lie above all of it. */
export type RenderPass = "visual" | "hits";

/**
 * Gives null when a primitive has nothing to show in this pass, for instance a hitOnly rect in the
 * visual pass. There is no default case: with strict null checks, a new kind without a case of its
 * own does not compile.
 */
export function renderPrimitive(
  primitive: DrawPrimitive,
  surface: ShapeSurface,
  pass: RenderPass,
): ReactElement | null {
  const isVisual = pass === "visual";
  switch (primitive.kind) {
    case "rect":
      return isVisual ? drawRect(primitive, surface) : boxTarget(primitive, surface);
    case "ellipse":
      return isVisual ? drawEllipse(primitive, surface) : ellipseTarget(primitive, surface);
    case "polyline":
      return isVisual ? drawPolyline(primitive, surface) : polylineTarget(primitive, surface);
    case "polygon":
      return isVisual ? drawPolygon(primitive, surface) : polygonTarget(primitive, surface);
    case "label":
      if (isVisual) return drawLabel(primitive, surface);
      return primitive.interactive ? labelTarget(primitive, surface) : null;
    // Images take no presses in either pass, so a press on one reaches whatever lies beneath it.
    case "image":
      return isVisual ? drawImage(primitive, surface) : null;
    case "dimension":
      return isVisual ? drawDimension(primitive, surface) : dimensionTarget(primitive, surface);
  }
}

// ── Rects and ellipses ──────────────────────────────────────────────────────

type ClosedPrimitive = RectPrimitive | EllipsePrimitive;

/**
 * An inset adds a second, thinner line inside the outline. Both then sit in a group, which carries
 * the key in place of the single rect.
 */
function drawRect(rect: RectPrimitive, surface: ShapeSurface): ReactElement | null {
  if (rect.hitOnly) return null;
  const { scale } = surface.transform;
  const look = closedShapeLook(rect, surface, rect.keepColorWhenSelected === true);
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
  // Without a visible outline there is no inner line either, since it borrows its stroke from the
  // outline.
  if (!rect.inset || look.stroke === "none") return outline;

  const { inset } = rect;
  // Shrinks the box evenly in drawing units: an inset of 1 turns a 10 by 6 box at 0, 0 into 8 by 4
  // at 1, 1. The centre stays where it was, so a rotated rect turns both lines about the same
  // point.
  const inner = {
    x: rect.x + inset,
    y: rect.y + inset,
    w: rect.w - 2 * inset,
    h: rect.h - 2 * inset,
  };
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

function drawEllipse(ellipse: EllipsePrimitive, surface: ShapeSurface): ReactElement | null {
  if (ellipse.hitOnly) return null;
  const look = closedShapeLook(ellipse, surface, false);
  return <ellipse key={ellipse.id} {...screenEllipse(ellipse, surface)} {...look} />;
}

/**
 * The look that rects and ellipses share, including the press handler of those that belong to a
 * component.
 */
function closedShapeLook(shape: ClosedPrimitive, surface: ShapeSurface, keepsColor: boolean) {
  const state = primitiveState(shape, surface.context);
  // Keeping the colour hides only the selected state; a pending shape is still marked. The cursor
  // below uses the true state, so it still tells that the shape is selected.
  const marked = keepsColor && state === "selected" ? "idle" : state;
  const width = shapeStrokeWidth(shape) + (marked === "idle" ? 0 : 1.2);
  const inks = {
    idle: strokeForStyle(shape.style, shape.stroke ?? defaultInkColor),
    selected: highlightColor,
    pending: pendingConnectionColor,
  };
  const paint = inks[marked];
  const { componentId } = shape;
  // A shape with a highlightId but no componentId lets presses through its visible element. If it
  // can be pressed at all, a target from the hits pass does that.
  const onlyHighlights = shape.highlightId !== undefined && componentId === undefined;
  // The fill falls back to transparent rather than none, because SVG counts a transparent fill as
  // painted: an empty shape can then be pressed on its face. With passThroughFill only the stroke
  // takes presses, and things behind the face stay within reach.
  return {
    fill: shape.fill ?? "transparent",
    fillOpacity: shape.fill ? shape.fillOpacity : undefined,
    stroke: paint,
    strokeWidth: paint === "none" ? 0 : width,
    strokeOpacity: shape.strokeOpacity,
    strokeDasharray: dashArrayForStyle(shape.style),
    vectorEffect: strokeEffect(surface),
    cursor: closedShapeCursor(shape, state === "selected"),
    className: shape.drawnInside ? styles.inside : undefined,
    pointerEvents: onlyHighlights ? "none" : shape.passThroughFill ? "stroke" : undefined,
    onPointerDown: componentId ? pressOn(componentId, shape.id, surface) : undefined,
  } satisfies SVGAttributes<SVGElement>;
}

function closedShapeCursor(shape: ClosedPrimitive, isSelected: boolean): string | undefined {
  // Markup shows the move cursor only once it is selected; before that it leaves the cursor to its
  // surroundings.
  if (shape.layer === "ANNOTATION") return isSelected ? "move" : undefined;
  return shape.componentId ? "pointer" : "default";
}

/** A hidden shape takes presses on its whole face, or only along its outline. */
function boxTarget(shape: ClosedPrimitive, surface: ShapeSurface): ReactElement | null {
  // A visible shape that things are drawn in is offered by its rim here, so that its face does not
  // cover the targets of its contents.
  if (shape.drawnInside && !shape.hitOnly) return rimTarget(shape, surface);
  // A shape with neither hitOnly nor passThroughFill needs no target of its own: its visible
  // element has the handler already.
  const boundsOnly = shape.kind === "rect" && shape.boundsOnly;
  // An outline that is drawn is itself too thin to be hit.
  if (!(shape.hitOnly || shape.passThroughFill) || boundsOnly || !shape.componentId) return null;
  // passThroughFill decides between the two kinds of target: a band along the outline, or the
  // whole face.
  const target = {
    ...(shape.passThroughFill ? ringTarget(shape, surface) : faceTarget),
    className: shape.drawnInside ? styles.inside : undefined,
    cursor: "pointer",
    onPointerDown: pressOn(shape.componentId, shape.id, surface),
  };
  return shape.kind === "rect" ? (
    <rect key={`${shape.id}-hit`} {...screenBox(shape, surface)} {...target} />
  ) : (
    <ellipse key={`${shape.id}-hit`} {...screenEllipse(shape, surface)} {...target} />
  );
}

/** The outline of a shape that things are drawn in. */
function rimTarget(
  shape: ClosedPrimitive | PolygonPrimitive,
  surface: ShapeSurface,
): ReactElement | null {
  // The component comes first; a shape that is only highlighted is reported by its highlightId.
  // With neither there is nobody to report a press to.
  const id = shape.componentId ?? shape.highlightId;
  if (!id) return null;
  const target = {
    ...ringTarget(shape, surface),
    className: styles.rim,
    cursor: "pointer",
    onPointerDown: pressOn(id, shape.id, surface),
  };
  const key = `${shape.id}-rim`;
  if (shape.kind === "rect") return <rect key={key} {...screenBox(shape, surface)} {...target} />;
  if (shape.kind === "polygon")
    return <path key={key} d={polygonPath(shape, surface)} {...target} />;
  return <ellipse key={key} {...screenEllipse(shape, surface)} {...target} />;
}

function ellipseTarget(ellipse: EllipsePrimitive, surface: ShapeSurface): ReactElement | null {
  // The ids of these dots are a contract with the code that makes them: with another prefix a dot
  // falls back to boxTarget, which gives nothing for a plain ellipse without a componentId.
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

// ── Lines and polygons ──────────────────────────────────────────────────────

function drawPolyline(line: PolylinePrimitive, surface: ShapeSurface): ReactElement | null {
  // Selection changes the ink before the style is applied, so a style that yields no stroke hides
  // a selected line as well.
  const selected = isSelected(line, surface);
  const ink = selected ? highlightColor : (line.stroke ?? defaultInkColor);
  const paint = strokeForStyle(line.style, ink);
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
 * A line that belongs to a connection reports to the conduit handler, whatever its layer. Of the
 * others only markup with an owner can be pressed.
 */
function polylineTarget(line: PolylinePrimitive, surface: ShapeSurface): ReactElement | null {
  const { id, connectionId, owner } = line;
  const { context } = surface;
  if (connectionId) {
    // The band leaves out the line jumps and runs straight across them. It is 12 wide, so 6 on
    // each side of the line.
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
 * Draws an arc or a run of segments with its jumps. The visible line and its target both come from
 * here, so they follow the same course.
 */
function linePath(line: PolylinePrimitive, { transform }: ShapeSurface): string {
  const points = line.points.map(transform.toScreen);
  // For an arc the order of points matters: the second is the end, and the third lies on the curve
  // between. With fewer than three points even an arc is drawn as segments.
  const [start, end, through] = points;
  if (line.arc && start && end && through) return arcPath(start, end, through);
  return lineJumpPath(points, line.points, line.lineJumps ?? [], transform);
}

const SELECTED_FACE = { fill: "#fbbf24", fillOpacity: 0.35 };
const PLAIN_FACE = "#6b7280";

/**
 * Without a stroke the polygon is still drawn, with width 0, because its face remains; a polyline
 * would be left out. An outline with bumps is never dashed.
 */
function drawPolygon(polygon: PolygonPrimitive, surface: ShapeSurface): ReactElement {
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
  // Markup without a fill stays clear, while any other polygon without one gets the plain face.
  if (layer === "ANNOTATION") {
    return fill ? { fill, fillOpacity } : { fill: "transparent", fillOpacity: 0 };
  }
  return selected ? SELECTED_FACE : { fill: fill ?? PLAIN_FACE };
}

/**
 * The visible polygon ignores the pointer, so one without a highlightId can't be pressed at all.
 */
function polygonTarget(polygon: PolygonPrimitive, surface: ShapeSurface): ReactElement | null {
  const { id, highlightId } = polygon;
  if (!highlightId) return null;
  const markupCursor = isSelected(polygon, surface) ? "move" : undefined;
  const face = (
    <path
      key={`${id}-hit`}
      d={polygonPath(polygon, surface)}
      {...faceTarget}
      className={polygon.drawnInside ? styles.inside : undefined}
      cursor={polygon.layer === "ANNOTATION" ? markupCursor : "pointer"}
      onPointerDown={pressOn(highlightId, id, surface)}
    />
  );
  // A polygon with things inside gets its rim as a second target. It follows the face and so lies
  // above it, and can carry a class of its own.
  if (!polygon.drawnInside) return face;
  return (
    <Fragment key={`${id}-hits`}>
      {face}
      {rimTarget(polygon, surface)}
    </Fragment>
  );
}

function polygonPath(polygon: PolygonPrimitive, { transform }: ShapeSurface): string {
  if (polygon.bumps) return cloudOutlinePath(polygon.bumps, transform.toScreen);
  const corners = polygon.points.map(transform.toScreen);
  // Three corners give "M x y L x y L x y Z", which closes the last side by itself. No corners
  // give an empty path, which draws nothing.
  return corners.length > 0 ? `M ${corners.map(({ x, y }) => `${x} ${y}`).join(" L ")} Z` : "";
}

// ── Labels ──────────────────────────────────────────────────────────────────

function drawLabel(label: LabelPrimitive, surface: ShapeSurface): ReactElement {
  // With unitText the font size is asked for without the zoom; otherwise scale and pixelSize go
  // into it.
  const { transform, unitText, pixelSize = 1 } = surface;
  const at = transform.toScreen(label.at);
  const marked = isSelected(label, surface) && !label.keepColorWhenSelected;
  return (
    <SvgText
      key={label.id}
      {...at}
      text={label.text}
      fontSize={unitText ? labelFontPx(label) : labelFontPx(label, transform.scale, pixelSize)}
      anchor={label.anchor}
      rotateDeg={screenAngle(label.rotate, surface)}
      fill={marked ? highlightColor : (label.color ?? defaultInkColor)}
      fontWeight={label.fontWeight ?? (label.owner?.kind === "conduit" ? 600 : undefined)}
      italic={label.italic}
      underline={label.underline}
      strike={label.strike}
    />
  );
}

/**
 * Covers the label with a box centred on its point and turned by the same angle as the text.
 * Without an owner there is nothing to move, so there is no target.
 */
function labelTarget(label: LabelPrimitive, surface: ShapeSurface): ReactElement | null {
  const { owner } = label;
  if (!owner) return null;
  const { transform, context } = surface;
  const { x, y } = transform.toScreen(label.at);
  // Sizes are in drawing units until here: the fallback height of 3 becomes 30 at a scale of 10.
  // Below, pointerEvents must follow the spread of faceTarget, because "all" has to replace its
  // "fill" for the outline to count too.
  const w = (label.size?.w ?? labelHitWidth(label)) * transform.scale;
  const h = (label.size?.h ?? 3) * transform.scale;
  // The invisible outline widens the target by 4 px on each side, at every zoom.
  return (
    <rect
      key={`${label.id}-hit`}
      x={x - w / 2}
      y={y - h / 2}
      width={w}
      height={h}
      transform={rotation(screenAngle(label.rotate, surface), { x, y })}
      {...faceTarget}
      stroke="transparent"
      pointerEvents="all"
      strokeWidth={8}
      vectorEffect={strokeEffect(surface)}
      cursor="move"
      onPointerDown={(event) => context.onLabelPointerDown(owner, label.at, event)}
    />
  );
}

// ── Images and dimensions ───────────────────────────────────────────────────

function drawImage(image: ImagePrimitive, surface: ShapeSurface): ReactElement | null {
  // A file from elsewhere may name a web address, and drawing it would call that address.
  if (image.hitOnly || !isImageDataUrl(image.href)) return null;
  // The picture is stretched to the box, even where the proportions differ.
  return (
    <image
      key={image.id}
      {...screenBox(image, surface)}
      href={image.href}
      preserveAspectRatio="none"
      pointerEvents="none"
    />
  );
}

const WITNESS_LINE = { stroke: "#9ca3af", strokeDasharray: "3,3" };
const TICK_PX = 4;

/**
 * Draws a vertical dimension: the line itself, a level tick at both ends, and text that reads
 * upwards. The group sets ink and width for all its lines.
 */
function drawDimension(dimension: DimensionPrimitive, surface: ShapeSurface): ReactElement {
  const { transform, pixelSize = 1 } = surface;
  const ink = isSelected(dimension, surface) ? highlightColor : defaultInkColor;
  const [from, to] = [transform.toScreen(dimension.from), transform.toScreen(dimension.to)];
  const tick = TICK_PX * pixelSize;
  const vectorEffect = strokeEffect(surface);
  // The look is spread last, so that witness lines can replace the ink of the group with their
  // own.
  const line = (a: Point, b: Point, look?: SVGAttributes<SVGLineElement>) => (
    <line x1={a.x} y1={a.y} x2={b.x} y2={b.y} vectorEffect={vectorEffect} {...look} />
  );
  // Runs level from the measured point to the dimension line: from 10, 50 to a line at x 80 it
  // ends at 80, 50. Only x is taken from the end.
  const witness = (start: UvPoint | undefined, end: Point) => {
    if (!start) return null;
    const { x, y } = transform.toScreen(start);
    return line({ x, y }, { x: end.x, y }, WITNESS_LINE);
  };
  // The tick reaches to both sides, so 4 pixels make a stroke of 8.
  const endTick = ({ x, y }: Point) => line({ x: x - tick, y }, { x: x + tick, y });
  const { middle, height } = dimensionTextPlace(dimension);
  return (
    <g key={dimension.id} stroke={ink} strokeWidth={shapeStrokeWidth(dimension)} fill="none">
      {witness(dimension.witnessFrom, from)}
      {witness(dimension.witnessTo, to)}
      {line(from, to)}
      {endTick(from)}
      {endTick(to)}
      <SvgText
        {...transform.toScreen(middle)}
        text={dimension.text}
        fontSize={height * transform.scale}
        anchor="middle"
        rotateDeg={-90}
        fill={ink}
      />
    </g>
  );
}

/**
 * Lays a strip 16 pixels wide along the dimension line, which is taken to be vertical: only the x
 * of its first end counts.
 */
function dimensionTarget(dimension: DimensionPrimitive, surface: ShapeSurface) {
  if (!dimension.interactive || !dimension.dimOwner) return null;
  const { transform, context, pixelSize = 1 } = surface;
  const [from, to] = [transform.toScreen(dimension.from), transform.toScreen(dimension.to)];
  // The ends may come in either order: y 120 and 80 give a strip from 80 with height 40. When both
  // are level the height would be 0, so it becomes one pixel.
  return (
    <rect
      key={`${dimension.id}-hit`}
      x={from.x - 8 * pixelSize}
      y={Math.min(from.y, to.y)}
      width={16 * pixelSize}
      height={Math.abs(to.y - from.y) || pixelSize}
      {...faceTarget}
      cursor="ew-resize"
      onPointerDown={(event) => context.onDimPointerDown(dimension, event)}
    />
  );
}

// ── Shared by all shapes ────────────────────────────────────────────────────

function isSelected(primitive: DrawPrimitive, { context }: ShapeSurface): boolean {
  return primitiveState(primitive, context) === "selected";
}

/**
 * Makes the handler for one shape. The context learns which item was pressed and, from the
 * primitive's id, which part of a markup it was.
 */
function pressOn(itemId: Id, primitiveId: string, { context }: ShapeSurface) {
  return (event: ShapePress) =>
    context.onComponentPointerDown(itemId, event, annotationPrimitivePart(primitiveId));
}

// The browser paints no hidden shapes, but these kinds of pointer events reach them too.
const faceTarget = { fill: "transparent", visibility: "hidden", pointerEvents: "fill" } as const;

/** Wide enough to be hit beside an outline of any width. */
function ringTarget(shape: DrawPrimitive, surface: ShapeSurface) {
  return outlineTarget(Math.max(14, shapeStrokeWidth(shape) + 10), surface);
}

/** An invisible band along an outline. */
function outlineTarget(strokeWidth: number, surface: ShapeSurface) {
  // The stroke is transparent and not none, so that its width has an area to hit; the fill is
  // none, so that the inside stays free.
  return {
    fill: "none",
    stroke: "transparent",
    strokeWidth,
    vectorEffect: strokeEffect(surface),
    visibility: "hidden",
    pointerEvents: "stroke",
  } as const;
}

/**
 * With pixelStrokes the browser keeps stroke widths in screen pixels, however the SVG around them
 * is scaled. Targets use this as well, so their bands stay as wide as meant.
 */
function strokeEffect({ pixelStrokes }: ShapeSurface) {
  return pixelStrokes ? "non-scaling-stroke" : undefined;
}

/**
 * Gives SVG attributes for a box in drawing units. The transform it returns is the rotation
 * attribute, not the view transform of the surface.
 */
function screenBox(box: Box & { rotate?: number }, surface: ShapeSurface) {
  const { transform, yDown } = surface;
  // SVG wants the upper left corner. Where v points up, that is the far edge: a box at y 2 with
  // height 3 starts at v 5, but at v 2 when yDown is set.
  const { x, y } = transform.toScreen({ u: box.x, v: yDown ? box.y : box.y + box.h });
  // SVG allows no negative sizes, so a box that was shrunk past nothing ends at 0.
  const width = Math.max(0, box.w * transform.scale);
  const height = Math.max(0, box.h * transform.scale);
  const centre = { x: x + width / 2, y: y + height / 2 };
  return { x, y, width, height, transform: rotation(screenAngle(box.rotate, surface), centre) };
}

function screenEllipse(ellipse: EllipsePrimitive, surface: ShapeSurface) {
  const { x, y, width, height, transform } = screenBox(ellipse, surface);
  // Half a pixel is the smallest radius, so an ellipse without width or height still shows as a
  // dot or a thin line.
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
function screenAngle(degrees = 0, { yDown }: ShapeSurface): number {
  // A turn of 30 becomes -30 where v points up. SVG counts clockwise, and so does a drawing with
  // yDown.
  return yDown ? degrees : -degrees;
}
