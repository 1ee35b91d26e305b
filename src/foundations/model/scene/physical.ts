import type { Annotation, AnnotationModulePiece } from "./annotations";
import type {
  ColorHex,
  Id,
  Orientation,
  PaperSizeId,
  Point,
  Size,
  UvBounds,
  UvPoint,
  Vec3,
} from "./values";
import type { PhysicalView } from "./views";

export type AnchorName =
  | "center"
  | "top"
  | "bottom"
  | "left"
  | "right"
  | "front"
  | "back"
  | "topFront"
  | "topBack"
  | "bottomFront"
  | "bottomBack";
export type Placement =
  /** Centre of the box */
  | { type: "absolute"; pos: Vec3 }
  | { type: "relative"; ref: Id; refAnchor: AnchorName; selfAnchor: AnchorName; offset: Vec3 };
export type ComponentKind =
  | "display"
  | "mount"
  | "backbox"
  | "gang"
  | "outlet"
  | "junction"
  | "ceiling"
  | "touchPanel"
  | "rack"
  | "rackItem"
  | "person"
  | "generic"
  | "annotation";
export type RackZone = "base" | "center" | "top";
export interface RackMount {
  rackId: Id;
  startRu: number;
  railSlot: number;
  railSpan: number;
  srZone?: RackZone;
}
export type PerView<T> = Partial<Record<PhysicalView, T>>;
export interface SceneComponent {
  id: Id;
  kind: ComponentKind;
  size: Size;
  placement: Placement;
  label?: string;
  make?: string;
  model?: string;
  partId?: Id;
  role?: string;
  layer?: string;
  rotationDeg?: number;
  /** On a wall: turned against it by a quarter, so that its front looks to this end of the wall */
  sideways?: "left" | "right";
  mounting?: "surface" | "recessed";
  portrait?: boolean;
  hasPower?: boolean;
  textSize?: number;
  showOnPlan?: boolean;
  showOnElevation?: boolean;
  showOnSection?: boolean;
  showLabel?: boolean;
  showCenterDim?: boolean;
  showBottomDim?: boolean;
  showRackHeightDim?: boolean;
  labelOffset?: PerView<UvPoint>;
  outletLabelOffset?: PerView<UvPoint>;
  dimOffset?: PerView<Record<string, number>>;
  ruCount?: number;
  rackSeries?: string;
  rackMount?: RackMount;
  labelLines?: string[];
  /** Only for kind "annotation". */
  annotation?: Annotation;
  moduleId?: Id;
  moduleView?: "elevation" | "section";
  modulePieces?: AnnotationModulePiece[];
  moduleEditing?: boolean;
  /** The pieces on the drawing while the module is being edited. */
  moduleEditingPieceIds?: Id[];
  figureType?: "filled" | "silhouette" | "outline";
  figureFill?: ColorHex;
  figureFillOpacity?: number;
  figureStroke?: ColorHex;
  figureStrokeOpacity?: number;
  /** Its counterpart on a plan */
  planComponentId?: Id;
  groupId?: Id;
}
export interface SceneConnection {
  id: Id;
  kind: "conduit" | "power";
  from: { component: Id; anchor: AnchorName };
  /** Missing on a stub. */
  to?: { component: Id; anchor: AnchorName };
  toPoint?: Vec3;
  stubLength?: number;
  routeHint?: "auto" | "behindWall" | "rackPower";
  powerSourceId?: Id;
  fromOffset?: number;
  toOffset?: number;
  tradeSize?: number;
  label?: string;
  labelOffset?: PerView<UvPoint>;
  textSize?: number;
}
export interface Wall {
  type: "stud" | "cmu";
}
export interface SectionCut {
  enabled: boolean;
  x?: number;
  width?: number;
}
export interface Ceiling {
  height: number;
  showDim?: boolean;
  dimOffset?: PerView<Record<string, number>>;
}

export interface ElevationContent {
  wall?: Wall;
  cut?: SectionCut;
  ceiling?: Ceiling;
  components: SceneComponent[];
  connections: SceneConnection[];
}
export interface ElevationVersion extends ElevationContent {
  id: Id;
  label: string;
  createdAt: number;
  drawingScale?: number;
}
export interface WallElevation extends ElevationContent {
  id: Id;
  name: string;
  tag: string;
  drawingScale?: number;
  /** The markers of its wall in places that have none any more */
  formerMarkers?: WallTag[];
  versions: ElevationVersion[];
  currentVersionId: Id;
}

export interface ComponentLink {
  elevComponentId: Id;
  planComponentId: Id;
}
export interface WallTag {
  id: Id;
  planDocumentId: Id;
  wallElevationId: Id;
  pinnedVersionId?: Id;
  viewKind: "elevation" | "section";
  center: Point;
  bearingDeg: number;
  width: number;
  depth?: number;
  bubbleOffset?: Point;
  labelTop?: string;
  labelBottom?: string;
  /** It named this sheet, whose number was emptied, and names it again when it gets another. */
  unnumberedSheetId?: Id;
  label?: string;
  labelTextSize?: number;
  moveItemsWithTag?: boolean;
  /** On other plans, the wall has gone this way already, with all that hangs there. */
  wayToGo?: Point & { turnDeg: number };
  viewRotationDeg?: number;
  componentLinks?: ComponentLink[];
}
export interface UnderlayTransform {
  scale: number;
  rotationDeg: number;
  originX: number;
  originY: number;
}
export interface RasterPage {
  pageIndex: number;
  imageDataUrl: string;
  imageWidth: number;
  imageHeight: number;
  mediaWidthIn?: number;
  mediaHeightIn?: number;
  transform: UnderlayTransform;
}
/** Lines without a cap or join of their own have round ones. */
export interface VectorStyle {
  stroke?: ColorHex;
  width?: number;
  cap?: "butt" | "square";
  join?: "miter" | "bevel";
  dash?: number[];
  fill?: ColorHex;
  evenOdd?: true;
  strokeOpacity?: number;
  fillOpacity?: number;
  /** How the colours mix with what lies below; without it, they cover it. */
  blend?: VectorBlend;
  font?: string;
  /** Between the letters of a text, as a share of its size */
  spacing?: number;
}
export type VectorBlend =
  | ("multiply" | "screen" | "overlay" | "darken" | "lighten" | "color-dodge" | "color-burn")
  | ("hard-light" | "soft-light" | "difference" | "exclusion")
  | ("hue" | "saturation" | "color" | "luminosity");
/** A value: never changed in place, and shared by identity between all copies of a scene. */
export interface PdfVector {
  format: 1;
  unitsPerPt: number;
  pageIndex: number;
  width: number;
  height: number;
  styles: VectorStyle[];
  pieces: string[];
  fonts?: Record<string, string>;
  images?: Record<string, string>;
}
interface UnderlayBase {
  transform: UnderlayTransform;
  opacity: number;
  visible: boolean;
  locked: boolean;
  sourceName?: string;
  grayscale?: boolean;
  sheetFrame?: UvBounds;
  /** Of a new background whose scale nobody has set yet, by what stood on its plan when it came */
  unsetScale?: "underRoom" | "onEmptyPlan";
}
export interface DxfUnderlay extends UnderlayBase {
  kind: "dxf";
  vectors: { layer: string; points: Point[] }[];
  hiddenLayers?: string[];
  /** Of a blank plan: the background that was removed. The next one takes the same place. */
  removed?: RemovedBackground;
}
/** A page leaves its empty paper, in inches; a drawing the part of its coordinates that it took. */
export type RemovedBackground =
  | { kind: "page"; maxX: number; maxY: number }
  | { kind: "drawing"; box?: Record<"minX" | "minY" | "maxX" | "maxY", number> };
/** The image fields mirror the active page. */
export interface RasterUnderlay extends UnderlayBase {
  kind: "raster";
  pages?: RasterPage[];
  activePage?: number;
  scanned?: boolean;
  imageDataUrl?: string;
  imageWidth?: number;
  imageHeight?: number;
  pageIndex?: number;
}
export interface PdfUnderlay extends UnderlayBase {
  kind: "pdfVector";
  pdfVector?: PdfVector;
  pageIndex?: number;
}
export type PlanUnderlay = DxfUnderlay | RasterUnderlay | PdfUnderlay;
export interface PlanPaper {
  pageSize: PaperSizeId | "CUSTOM";
  orientation: Orientation;
  widthIn: number;
  heightIn: number;
}
/** The copy of an item that another version of its elevation holds, with its place in the list. */
export interface WaitingComponent {
  at: number;
  component: SceneComponent;
}
interface PlanContent {
  underlay: PlanUnderlay;
  components: SceneComponent[];
  connections: SceneConnection[];
  wallTags: WallTag[];
  waitingComponents?: WaitingComponent[];
  paper?: PlanPaper;
  drawingScale?: number;
}
interface PlanVersion extends PlanContent {
  id: Id;
  label: string;
  createdAt: number;
}
export interface PlanDocument extends PlanContent {
  id: Id;
  name: string;
  versions: PlanVersion[];
  currentVersionId: Id;
}
