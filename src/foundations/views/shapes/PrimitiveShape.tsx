/*
 * Turns one drawing primitive into a React SVG element, either as the user sees it or as an
 * invisible target for the pointer. Boxes, ellipses and lines go to the neighbouring shape
 * modules, while labels, images and dimensions are built here. The surface carries what both
 * passes share: the transform to screen coordinates, the size of a pixel, and the context with the
 * selection and the press handlers. Nothing is kept between calls, so a picture and its target
 * agree only because both compute their place from the same primitive and surface.
 */
import type { ReactElement, SVGAttributes } from "react";
import type {
  DimensionPrimitive,
  DrawPrimitive,
  ImagePrimitive,
  LabelPrimitive,
} from "../../model/drawing/drawPrimitives";
import {
  defaultInkColor,
  dimensionTextPlace,
  highlightColor,
  highlightTextColor,
  labelFontPx,
  labelHitWidth,
  labelWeight,
  shapeStrokeWidth,
} from "../../model/drawing/primitiveStyles";
import { isImageDataUrl } from "../../model/files/bridgeContract";
import type { Point, UvPoint } from "../../model/scene";
import { boxTarget, drawEllipse, drawRect, ellipseTarget } from "./boxShapes";
import { drawPolygon, drawPolyline, polygonTarget, polylineTarget } from "./lineShapes";
import { SvgPicture } from "./SvgPicture";
import { rotation, SvgText } from "./SvgText";
import {
  faceTarget,
  isSelected,
  type ShapeSurface,
  screenAngle,
  screenBox,
  strokeEffect,
} from "./shapeParts";

/** What the user sees, or the invisible pointer targets that lie above all of it. */
export type RenderPass = "visual" | "hits";

/**
 * Null means that the primitive has nothing to show in this pass. The switch has no default: since
 * the return type excludes undefined, the compiler reports a new kind that has no case here.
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
    case "image":
      return isVisual ? drawImage(primitive, surface) : null;
    case "dimension":
      return isVisual ? drawDimension(primitive, surface) : dimensionTarget(primitive, surface);
  }
}

// ── Labels ──────────────────────────────────────────────────────────────────

function drawLabel(label: LabelPrimitive, surface: ShapeSurface): ReactElement {
  const fontSize = fontSizeOn(surface, label);
  const at = labelPoint(label, surface);
  // A label that keeps its colour gives no sign of the selection here.
  const marked = isSelected(label, surface) && !label.keepColorWhenSelected;
  return (
    <SvgText
      key={label.id}
      {...at}
      text={label.text}
      fontSize={fontSize}
      anchor={label.anchor}
      rotateDeg={screenAngle(label.rotate, surface)}
      fill={marked ? highlightTextColor : (label.color ?? defaultInkColor)}
      fontWeight={labelWeight(label).weight}
      italic={label.italic}
      underline={label.underline}
      strike={label.strike}
      outlined={label.outlined}
    />
  );
}

/**
 * With unitText the size comes from the label alone, in the drawing's own units. Otherwise the
 * scale and the pixel size count too, and small text may come out larger than on paper.
 */
function fontSizeOn(
  { transform, unitText, pixelSize }: ShapeSurface,
  label: LabelPrimitive,
): number {
  return unitText ? labelFontPx(label) : labelFontPx(label, transform.scale, pixelSize);
}

/** Where it is larger than on paper, it would cover what it names. */
function labelPoint(label: LabelPrimitive, surface: ShapeSurface): { x: number; y: number } {
  const { at, away, size, heightIn } = label;
  const { transform, unitText } = surface;
  // Text in drawing units cannot outgrow its place, and without a direction there is no side to
  // move to. A height of zero must leave here too, because the next step divides by it.
  if (unitText || !away || !heightIn) return transform.toScreen(at);
  // Half of the excess size, since a centred text grows to both sides. Letters of 4 px where paper
  // would give 2 yield (4 / 2 - 1) / 2 = 0.5, so a width of 10 moves the text 5 units along its
  // direction, and its near edge stays where it was.
  const growth = (fontSizeOn(surface, label) / (heightIn * transform.scale) - 1) / 2;
  // Without a known size the label stays at its point, however much it grows.
  const { w = 0, h = 0 } = size ?? {};
  return transform.toScreen({ u: at.u + away.u * growth * w, v: at.v + away.v * growth * h });
}

/**
 * Without an owner there is nothing that a press could move, so there is no target.
 */
function labelTarget(label: LabelPrimitive, surface: ShapeSurface): ReactElement | null {
  const { owner } = label;
  if (!owner) return null;
  const { transform, context } = surface;
  // The target follows the shifted text, but the press handler gets the label's own point in
  // drawing coordinates.
  const { x, y } = labelPoint(label, surface);
  // Widths and heights are in drawing units until the scale is applied. A label without a size
  // falls back to an estimated width and a height of 3 units.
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
  // The picture and its selection frame share this box, and their group lets presses through to
  // what lies below.
  const box = screenBox(image, surface);
  return (
    <g key={image.id} pointerEvents="none">
      <SvgPicture {...box} href={image.href} preserveAspectRatio="none" />
      {isSelected(image, surface) && (
        <rect
          {...box}
          fill="none"
          stroke={highlightColor}
          strokeWidth={SELECTED_FRAME}
          vectorEffect={strokeEffect(surface)}
        />
      )}
    </g>
  );
}

/** A picture has no outline that could take the colour of the selection. */
const SELECTED_FRAME = 1.2;

/**
 * These attributes override the stroke of the group, so witness lines stay grey and dashed when
 * the dimension is selected.
 */
const WITNESS_LINE = { stroke: "#9ca3af", strokeDasharray: "3,3" };
const TICK_PX = 4;

/**
 * Lines inherit ink and width from the group, so one choice of colour marks the main line and both
 * ticks. The text is filled rather than stroked and needs its own highlight colour.
 */
function drawDimension(dimension: DimensionPrimitive, surface: ShapeSurface): ReactElement {
  const { transform, pixelSize = 1 } = surface;
  const marked = isSelected(dimension, surface);
  const ink = marked ? highlightColor : defaultInkColor;
  const [from, to] = [transform.toScreen(dimension.from), transform.toScreen(dimension.to)];
  // Ticks keep their size on screen: pixelSize converts 4 px into the units of the surface.
  const tick = TICK_PX * pixelSize;
  const vectorEffect = strokeEffect(surface);
  const line = (a: Point, b: Point, look?: SVGAttributes<SVGLineElement>) => (
    <line x1={a.x} y1={a.y} x2={b.x} y2={b.y} vectorEffect={vectorEffect} {...look} />
  );
  // A witness line runs level from its start to the x of the dimension line. It keeps the y of its
  // start, so it meets the end of the dimension only if both lie at the same height.
  const witness = (start: UvPoint | undefined, end: Point) => {
    if (!start) return null;
    const { x, y } = transform.toScreen(start);
    return line({ x, y }, { x: end.x, y }, WITNESS_LINE);
  };
  // The tick reaches out to both sides, so it is 8 px long in all.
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
        upwards
        fill={marked ? highlightTextColor : ink}
      />
    </g>
  );
}

/**
 * Covers a strip of 16 px centred on the x of the first end; the x of the other end is not used,
 * so the strip fits an upright dimension.
 */
function dimensionTarget(dimension: DimensionPrimitive, surface: ShapeSurface) {
  if (!dimension.interactive || !dimension.dimOwner) return null;
  const { transform, context, pixelSize = 1 } = surface;
  // The ends may come in either order, so the strip starts at the smaller y. If both share one y,
  // its height falls back to one pixel, because SVG does not render a rect of height zero.
  const [from, to] = [transform.toScreen(dimension.from), transform.toScreen(dimension.to)];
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
