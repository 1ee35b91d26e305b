import type { ViewTransform } from "../canvas/camera";
import type { Box } from "../geometry/boxes";
import type { CloudArc, LineJump } from "../geometry/paths";
import type { Annotation, Id, UvPoint } from "../scene";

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

/** This also tells markup from equipment that is drawn out of it. */
export function fileLayerOf({ layer, fileLayer = layer }: DrawPrimitive): DrawLayer {
  return fileLayer;
}

interface PrimitiveBase {
  /** Unique within one list. */
  id: string;
  layer: DrawLayer;
  /** In a DXF file, if it is another one: what is drawn out of markup is no markup there. */
  fileLayer?: DrawLayer;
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
}

interface BoxedPrimitive extends PrimitiveBase, Box {
  /** Degrees about the centre of the box, counter-clockwise where v points up. */
  rotate?: number;
}

interface ClosedShape extends BoxedPrimitive {
  /** Presses inside reach what lies beneath; only the outline is a target. */
  passThroughFill?: boolean;
  /** The box of a text, which a markup tool may open instead of drawing over it. */
  opensText?: boolean;
}

export interface RectPrimitive extends ClosedShape {
  kind: "rect";
  cornerRadius?: number;
  /** Draws a second outline this far inside. */
  inset?: number;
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
  /** The way from what it names, 1 or -1 along an axis: it grows there when it would be too small. */
  away?: UvPoint;
  /** Box that takes a press, in the view's unit. */
  size?: { w?: number; h?: number };
  fontWeight?: number;
  italic?: boolean;
  underline?: boolean;
  strike?: boolean;
  keepColorWhenSelected?: boolean;
  /** White round its letters, so that no line of the drawing under it strikes them through. */
  outlined?: boolean;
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
  /** The text stands at the other side of the line than it would. */
  hasTextAcross?: boolean;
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
      return [primitive.componentId];
  }
}
