import type { ViewTransform } from "../canvas/camera";
import type { Box } from "../geometry/boxResize";
import type { CloudArc, LineJump } from "../geometry/paths";
import { rotateAboutPoint } from "../geometry/planeGeometry";
import type { Annotation, Id, UvPoint } from "../scene";
import { widestLineWidth } from "../text/drawingFont";
import { splitTextLines } from "../text/textRules";
import { defaultLabelHeight } from "../text/textSizes";

/**
 * Every view turns what it shows into a flat list of these shapes. The screen, the PDF and the
 * DXF output read the same list with the same defaults.
 *
 * Points are in the view's own unit with v up, unless the surface counts y downwards. Stroke
 * widths and dashes are screen pixels and never grow with the zoom.
 */
export type DrawPrimitive =
  | RectPrimitive
  | EllipsePrimitive
  | PolylinePrimitive
  | PolygonPrimitive
  | LabelPrimitive
  | ImagePrimitive
  | DimensionPrimitive;

export type DrawLayer =
  | "ANNOTATION"
  | "TEXT"
  | "DIMENSION"
  | "WALL"
  | "RACK"
  | "BOXES"
  | "REFERENCE"
  | "POWER"
  | "MOUNT"
  | "CONDUIT"
  | "TOUCHPANEL"
  | "SECTION"
  | "DISPLAY"
  | "BACKBOX"
  | "AV";

export type LineStyle = NonNullable<Annotation["strokeStyle"]>;

/** Whom a label or line belongs to; the key tells several labels of one owner apart. */
export interface PrimitiveOwner {
  kind: "component" | "conduit";
  id: Id;
  labelKey?: string;
}

interface PrimitiveBase {
  /** Unique within one list. */
  id: string;
  layer: DrawLayer;
  style?: LineStyle;
  stroke?: string;
  strokeWidth?: number;
  strokeOpacity?: number;
  fill?: string;
  fillOpacity?: number;
  /** The item the shape belongs to: colours it when selected, and is selected by a press. */
  componentId?: Id;
  /** An item whose selection colours the shape. */
  highlightId?: Id;
  /** Only a target for the pointer, never seen. */
  hitOnly?: boolean;
  owner?: PrimitiveOwner;
  interactive?: boolean;
  /** While a markup tool is in hand its inside is no target, so that things are drawn in it. */
  drawnInside?: boolean;
}

interface BoxedPrimitive extends PrimitiveBase, Box {
  /** Degrees about the centre of the box, counter-clockwise where v points up. */
  rotate?: number;
}

interface ClosedShape extends BoxedPrimitive {
  /** Presses inside reach what lies beneath; only the outline is a target. */
  passThroughFill?: boolean;
}

export interface RectPrimitive extends ClosedShape {
  kind: "rect";
  cornerRadius?: number;
  /** Draws a second outline this far inside. */
  inset?: number;
  keepColorWhenSelected?: boolean;
  /** A hidden rect that only counts for the extent of the drawing. */
  boundsOnly?: boolean;
}

export interface EllipsePrimitive extends ClosedShape {
  kind: "ellipse";
}

export interface ImagePrimitive extends BoxedPrimitive {
  kind: "image";
  href: string;
}

/** An end of a routed connection: the axis along which it can be dragged, and how far it is. */
export interface ConnectionEnd {
  axis: "x" | "y" | "z";
  offset: number;
}

export interface PolylinePrimitive extends PrimitiveBase {
  kind: "polyline";
  points: UvPoint[];
  /** The first three points are start, end and a point between them on one circular arc. */
  arc?: boolean;
  lineJumps?: LineJump[];
  connectionId?: Id;
  ends?: { from?: ConnectionEnd; to?: ConnectionEnd; toStub?: boolean };
}

export interface PolygonPrimitive extends PrimitiveBase {
  kind: "polygon";
  points: UvPoint[];
  /** Arcs of a revision cloud, drawn in place of the straight sides. */
  bumps?: CloudArc[];
}

export interface LabelPrimitive extends PrimitiveBase {
  kind: "label";
  text: string;
  /** The middle of the block of lines; `anchor` says which end of the lines stands there. */
  at: UvPoint;
  anchor: "start" | "middle" | "end";
  rotate?: number;
  color?: string;
  /** Text height in the view's unit. */
  heightIn?: number;
  minFontPx?: number;
  /** Box that takes a press, in the view's unit. */
  size?: { w?: number; h?: number };
  fontWeight?: number;
  italic?: boolean;
  underline?: boolean;
  strike?: boolean;
  keepColorWhenSelected?: boolean;
}

export interface DimensionPrimitive extends PrimitiveBase {
  kind: "dimension";
  orientation: "vertical";
  from: UvPoint;
  to: UvPoint;
  text: string;
  /** Where the level witness lines begin that run to the dimension line. */
  witnessFrom?: UvPoint;
  witnessTo?: UvPoint;
  dimOwner?: {
    kind: "component" | "ceiling";
    id: Id;
    /** Under which the owner keeps how far the line was dragged; several owners may use one name. */
    line: string;
  };
  /** How far the line stands from its usual place beside its owner. */
  offsetU?: number;
  /** Text height in the view's unit. */
  heightIn?: number;
  /** The middle of the text, where that isn't the middle of the line. */
  textV?: number;
}

/** What a surface gives the renderer: its selection, and what a press on a shape does. */
export interface PrimitiveContext<Press = unknown> {
  selectedSet: ReadonlySet<Id>;
  /** Item at which a connection being drawn starts. */
  pendingConnectId: Id | null;
  powerWireSourceId: Id | null;
  onComponentPointerDown: (id: Id, event: Press, part?: PrimitivePart) => void;
  onConduitPointerDown: (connectionId: Id, event: Press) => void;
  onLabelPointerDown: (owner: PrimitiveOwner, at: UvPoint, event: Press) => void;
  onDimPointerDown: (dimension: DimensionPrimitive, event: Press) => void;
}

/** The context of surfaces that only show: nothing is selected, presses do nothing. */
export const inertPrimitiveContext: PrimitiveContext = {
  selectedSet: new Set(),
  pendingConnectId: null,
  powerWireSourceId: null,
  onComponentPointerDown: () => {},
  onConduitPointerDown: () => {},
  onLabelPointerDown: () => {},
  onDimPointerDown: () => {},
};

/** For surfaces whose drawing units are pixels with y down. */
export const identityViewTransform: ViewTransform = {
  scale: 1,
  offsetX: 0,
  offsetY: 0,
  toScreen: ({ u, v }) => ({ x: u, y: v }),
  toWorld: (x, y) => ({ u: x, v: y }),
  toWorldDelta: (dx, dy) => ({ u: dx, v: dy }),
};

/** How a surface wants its shapes drawn; everything off is a surface in inches with v up. */
export interface PrimitiveRenderOptions {
  /** v points down. */
  yDown?: boolean;
  /** Outlines keep their width when the whole surface is scaled. */
  pixelStrokes?: boolean;
  /** Text heights already count the surface's own units. */
  unitText?: boolean;
}

/** Schematic pages and wall plates: drawn in pixels with y down, then scaled as a whole. */
export const pixelSurfaceOptions: PrimitiveRenderOptions = {
  yDown: true,
  pixelStrokes: true,
  unitText: true,
};

// ── What a shape tells about the press on it ────────────────────────────────

export type PrimitivePart = "box" | "dimLine" | "leader";

const PART_PREFIXES: [prefix: string, part: PrimitivePart][] = [
  ["ann-callout-box-", "box"],
  ["ann-measure-line-", "dimLine"],
  ["ann-measure-end-", "dimLine"],
  ["ann-callout-lead-", "leader"],
  ["ann-callout-cap-", "leader"],
];

/** The part of a callout or measurement that a shape shows, read from the shape's id. */
export function annotationPrimitivePart(primitiveId: string): PrimitivePart | undefined {
  if (!primitiveId.startsWith("ann-")) return undefined;
  return PART_PREFIXES.find(([prefix]) => primitiveId.startsWith(prefix))?.[1];
}

/**
 * What the surface's state does to a shape: selected with its item, or waiting as the start of
 * a connection that is being drawn.
 */
type PrimitiveState = "idle" | "selected" | "pending";

export function primitiveState(
  primitive: DrawPrimitive,
  { selectedSet, pendingConnectId, powerWireSourceId }: PrimitiveContext<never>,
): PrimitiveState {
  if (itemIdsOf(primitive).some((id) => id !== undefined && selectedSet.has(id))) return "selected";
  const { kind, componentId } = primitive;
  const isPending =
    kind === "rect" &&
    componentId !== undefined &&
    (componentId === pendingConnectId || componentId === powerWireSourceId);
  return isPending ? "pending" : "idle";
}

/** The items whose selection colours a shape. */
function itemIdsOf(primitive: DrawPrimitive): (Id | undefined)[] {
  switch (primitive.kind) {
    case "rect":
    case "ellipse":
      return [primitive.componentId, primitive.highlightId];
    case "polyline":
      return [primitive.connectionId, primitive.owner?.id, primitive.highlightId];
    case "polygon":
      return [primitive.highlightId];
    case "label":
      return [primitive.owner?.id];
    case "dimension":
      return primitive.dimOwner?.kind === "component" ? [primitive.dimOwner.id] : [];
    case "image":
      return [];
  }
}

// ── Style rules ─────────────────────────────────────────────────────────────

/** Selection, on every drawing surface. */
export const highlightColor = "#f59e0b";
export const pendingConnectionColor = "#10b981";
export const defaultInkColor = "#111827";

const DASHES: Partial<Record<LineStyle, string>> = {
  dashed: "7,4",
  thinDashed: "3,3",
  centerline: "22,6,5,6",
};

export function dashArrayForStyle(style: LineStyle | undefined): string | undefined {
  return style && DASHES[style];
}

export function strokeForStyle(style: LineStyle | undefined, color: string): string {
  return style === "none" ? "none" : color;
}

export function shapeStrokeWidth(primitive: DrawPrimitive): number {
  switch (primitive.kind) {
    case "label":
    case "dimension":
    case "image":
      return 1;
    case "rect":
    case "ellipse":
      return primitive.strokeWidth ?? 1.6;
    case "polygon":
      return primitive.strokeWidth ?? 1.2;
    case "polyline":
      return primitive.strokeWidth ?? defaultLineWidth(primitive);
  }
}

function defaultLineWidth(line: PolylinePrimitive): number {
  if (line.id === "floor-line") return 3;
  return line.layer === "CONDUIT" ? 1 : 1.3;
}

/** Screen pixels to points, for stroke widths and dashes in vector output. */
export const pxToPt = 0.75;

/** A whole number as text; never "-0". */
export function roundedNumberText(n: number): string {
  return String(Math.round(n) || 0);
}

// ── Text ────────────────────────────────────────────────────────────────────

const SMALLEST_FONT_PX = 4;
/** Pixels per inch at which a label without a zoom is drawn. */
const UNZOOMED_SCALE = 8;

/**
 * Font size on the surface. Without a zoom the label's height already counts surface units;
 * `pixelSize` is the size of a screen pixel there, so that text stays readable on screen.
 */
export function labelFontPx(label: LabelPrimitive, zoom?: number, pixelSize = 1): number {
  if (zoom === undefined) return label.heightIn ?? defaultLabelHeight * UNZOOMED_SCALE;
  const smallest = (label.minFontPx ?? SMALLEST_FONT_PX) * pixelSize;
  return Math.max(smallest, (label.heightIn ?? defaultLabelHeight) * zoom);
}

export function labelHitWidth(label: LabelPrimitive): number {
  const weight = label.owner?.kind === "conduit" ? 600 : 400;
  return widestLineWidth(splitTextLines(label.text), label.heightIn ?? defaultLabelHeight, weight);
}

/** Shares of the text height: from a dimension line to its text, and room at the line's other side */
const DIMENSION_TEXT_GAP = 0.3;
const DIMENSION_MARGIN = 0.4;

/**
 * The text of a dimension reads upwards at the left of its line. One that is longer than the line
 * begins at the line's foot, so that it never runs below the floor.
 */
export function dimensionTextPlace({ from, to, text, heightIn, textV }: DimensionPrimitive): {
  middle: UvPoint;
  height: number;
  /** Along the line */
  length: number;
} {
  const height = heightIn ?? defaultLabelHeight;
  const length = widestLineWidth([text], height);
  const lowest = Math.min(from.v, to.v) + (length + height) / 2;
  const middle = {
    u: from.u - (DIMENSION_TEXT_GAP + 0.5) * height,
    v: textV ?? Math.max((from.v + to.v) / 2, lowest),
  };
  return { middle, height, length };
}

/** The room that a dimension takes with its text. */
export function dimensionBox(dimension: DimensionPrimitive): Box {
  const { from, to } = dimension;
  const { middle, height, length } = dimensionTextPlace(dimension);
  const x = middle.u - (0.5 + DIMENSION_MARGIN) * height;
  const y = Math.min(from.v, to.v);
  const textTop = middle.v + length / 2;
  return {
    x,
    y,
    w: from.u + DIMENSION_MARGIN * height - x,
    h: Math.max(from.v, to.v, textTop) - y,
  };
}

// ── Turning finished shapes ─────────────────────────────────────────────────

/** Turns the shapes of a list in place about a point, counter-clockwise where v points up. */
export function rotatePrimitives(
  list: readonly DrawPrimitive[],
  cu: number,
  cv: number,
  degrees: number,
): void {
  if (Math.abs(degrees) < 1e-9) return;
  const turned = (p: UvPoint) => rotateAboutPoint(p.u, p.v, cu, cv, degrees);
  for (const primitive of list) {
    switch (primitive.kind) {
      case "rect":
      case "ellipse":
      case "image": {
        const { x, y, w, h } = primitive;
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
    }
  }
}
