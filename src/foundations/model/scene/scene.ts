import type { SheetAnnotation } from "./annotations";
import type {
  Ceiling,
  PlanDocument,
  PlanUnderlay,
  SceneComponent,
  SceneConnection,
  SectionCut,
  Wall,
  WallElevation,
} from "./physical";
import type { Product, SchematicDocument, SchematicStandards } from "./schematic";
import type { SheetBook } from "./sheets";
import type { Id } from "./values";
import type { ViewState } from "./views";

export interface WallplateConnection {
  id: Id;
  name: string;
  signal: string;
  format: string;
  face: string;
  shell?: "black";
  rotation?: 90 | 180 | 270;
  nameSide?: "top" | "right" | "left";
  nameSize?: number;
  groupId?: Id;
  /** Plate inches, y down. */
  x: number;
  y: number;
}
export interface WallplateContent {
  plateType: string;
  connections: WallplateConnection[];
  annotations: SheetAnnotation[];
  connectorOrder?: Id[];
}
export interface WallplateVersion extends WallplateContent {
  id: Id;
  label?: string;
  createdAt?: number;
}
export interface Wallplate extends WallplateContent {
  id: Id;
  name: string;
  versions: WallplateVersion[];
  currentVersionId: Id;
}

/**
 * The open project. It is a graph, not a tree: a page and its current version share their lists,
 * and the active page of a kind is also reachable from the root. Copies must keep this sharing.
 * The keys stand in the order of a new scene.
 */
export interface Scene {
  projectName?: string;
  view: ViewState;
  /** The very records of the active wall elevation. */
  wall?: Wall;
  cut?: SectionCut;
  ceiling?: Ceiling;
  sheet?: SheetBook;
  /** The very lists of the active wall elevation. */
  components: SceneComponent[];
  connections: SceneConnection[];
  /** The very record of the active page in `schematicDocuments`. */
  schematic?: SchematicDocument;
  schematicDocuments?: SchematicDocument[];
  activeSchematicId?: Id | null;
  schematicStandards: SchematicStandards;
  wallplates?: Wallplate[];
  activeWallplateId?: Id | null;
  productOverrides?: Record<Id, Product>;
  /** The very underlay of the active plan, for older readers. */
  planUnderlay?: PlanUnderlay;
  planDocuments?: PlanDocument[];
  activePlanDocumentId?: Id | null;
  wallElevations?: WallElevation[];
  activeWallElevationId?: Id | null;
}
/** What a project file holds under `scene`: never in the store. */
export interface SavedScene extends Scene {
  planPdfFonts?: Record<string, string>;
  planPdfImages?: Record<string, string>;
}
