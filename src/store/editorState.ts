import type { Camera, CameraKey } from "../foundations/model/canvas/camera";
import { isWallView } from "../foundations/model/canvas/viewKinds";
import type { Box } from "../foundations/model/geometry/boxes";
import type { CanvasToolId } from "../foundations/model/markup/annotationTools";
import type {
  Id,
  PdfVector,
  PhysicalView,
  Scene,
  SheetAnnotation,
  UvBounds,
  ViewKind,
} from "../foundations/model/scene";
import type { BackgroundClip } from "../physical/model/pdf/pieceSets";
import type { WallTagSetup } from "../physical/model/wallTags/wallTagCopies";
import type { PlateClip } from "../plates/model/plateClip";
import type { SchematicClip } from "../schematic/model/pages/schematicClip";
import type { ClipBaggage } from "./model/clipboard/clipBaggage";
import type { ModelClip } from "./model/clipboard/modelClip";
import { type ToolFields, toolFields } from "./model/toolUnderWay";

/** The three editors: plates are edited like schematics, all physical views alike. */
export type EditorMode = "schematic" | "sheet" | "model";

/**
 * An order to a canvas to frame something. The canvas that carried it out clears it by its token,
 * so that an order given meanwhile stays.
 */
interface FocusRequest {
  token: number;
}
export interface ViewFocusRequest extends FocusRequest {
  view: PhysicalView;
  u: number;
  v: number;
  fit?: UvBounds & { pad?: number };
}
interface SheetFocusRequest extends FocusRequest {
  pageId: Id;
  viewportId: Id;
}
export interface SchematicFocusRequest extends FocusRequest {
  paneIndex: number;
  documentId: Id;
  deviceId?: Id;
  bounds?: Box;
  pad?: number;
  maxZoom?: number;
}

export type WorkspaceClipboard = (
  | ({ surface: "model" } & ModelClip)
  | ({ surface: "schematic"; baggage: ClipBaggage } & SchematicClip)
  | { surface: "sheet"; annotations: SheetAnnotation[] }
  | ({ surface: "plate"; baggage: ClipBaggage } & PlateClip)
  | { surface: "planBackground"; clip: BackgroundClip }
  | { surface: "planWallTag"; setup: WallTagSetup }
) & {
  /** It was cut out of a drawing in work, and goes to one again. */
  isCutFromWork?: true;
};

/** What the user has under way in the open project. It is gone when another project opens. */
interface ProjectSession extends ToolFields {
  /** The tool in hand, in all panes but the schematic ones: those have tools of their own. */
  tool: CanvasToolId;
  /** This one is in hand in all schematic panes: a wire may begin in one and end in another. */
  isWireToolInHand: boolean;
  /** Oldest first. The entries are the very scenes that the store held. */
  past: Scene[];
  /** The next redo first. */
  future: Scene[];
  /** The scene changes with every move of a drag. */
  isDragging: boolean;

  /** Items of the physical views, several sheet items, or items inside an edited viewport. */
  selectedIds: Id[];
  /** The item last clicked: alignment keeps it in place. */
  selectionReferenceId: Id | null;
  /** A group member selected on its own instead of its whole group. */
  groupSoloId: Id | null;
  selectedViewportId: Id | null;
  selectedSheetTagId: Id | null;
  selectedSheetTableId: Id | null;
  /** The sheet viewport whose items are being shown and hidden one by one. */
  editingViewportId: Id | null;
  selectedSchematicId: Id | null;
  /** Devices and markup */
  selectedSchematicIds: Id[];
  selectedSchematicLinkIds: Id[];
  selectedSchematicPortGroup: { deviceId: Id; key: string } | null;
  schematicClassFilter: Id[] | null;
  selectedPaletteProductId: Id | null;
  selectedPlanWallTagId: Id | null;
  /** The plate item whose properties are shown; `plateSelectedIds` holds all selected ones. */
  plateSelection: { kind: "connection" | "annotation"; id: Id } | null;
  plateSelectedIds: Id[];
  measureSegment: { id: Id; segment: number } | null;
  /** The ids count inside this very vector record, and mean nothing in another. */
  planBackgroundSelection: { vector: PdfVector; ids: number[] } | null;

  /** Follows the scene: the drawing module that is open for editing, and its loose pieces. */
  editingModuleId: Id | null;
  editingModulePieceIds: Id[];

  /** The box that waits for its picture. */
  planBackgroundImageDraft: { x: number; y: number; w: number; h: number } | null;

  /** Where the pointer last was in a physical view: new items land there. */
  viewDropAnchor: { view: PhysicalView; u: number; v: number } | null;
  viewCameras: Record<CameraKey, Camera>;
  viewFocusRequest: ViewFocusRequest | null;
  sheetFocusRequest: SheetFocusRequest | null;
  schematicFocusRequest: SchematicFocusRequest | null;
  /** A refusal, a result or what to do next; the window shows it for a while. */
  userMessage: string | null;
}

export interface EditorState extends ProjectSession {
  scene: Scene;
  /** Counts the projects opened, so that work that waited can tell whether its own is still open. */
  projectsOpened: number;
  projectPath: string | null;
  /** The project was opened from a file or saved to one. */
  fileEstablished: boolean;
  /** Revision of the scene last loaded or saved; -1 when restored work was never saved. */
  cleanRevision: number;
  /** The editor of the active view. */
  editorMode: EditorMode;

  snapEnabled: boolean;
  schematicSnap: boolean;
  workspaceClipboard: WorkspaceClipboard | null;
  /** How often it was pasted: each copy goes a step farther. */
  workspaceClipboardPasteCount: number;
}

export const noSheetItem = {
  selectedViewportId: null,
  selectedSheetTagId: null,
  selectedSheetTableId: null,
} satisfies Partial<ProjectSession>;

/** The selections that end when another editor or page comes to the front. */
export const clearedSelections = {
  selectedIds: [],
  selectedSchematicIds: [],
  selectedSchematicLinkIds: [],
  ...noSheetItem,
  editingViewportId: null,
  selectedSchematicId: null,
  plateSelection: null,
  selectedSchematicPortGroup: null,
} satisfies Partial<ProjectSession>;

/** The same with what the user has begun on the page that was there before. */
export const clearedPage = {
  ...clearedSelections,
  planCalibratePoints: [],
  conduitSource: null,
  stubSource: null,
} satisfies Partial<ProjectSession>;

export const newSession: ProjectSession = {
  ...clearedSelections,
  past: [],
  future: [],
  isDragging: false,
  selectionReferenceId: null,
  groupSoloId: null,
  schematicClassFilter: null,
  selectedPaletteProductId: null,
  selectedPlanWallTagId: null,
  plateSelectedIds: [],
  measureSegment: null,
  planBackgroundSelection: null,
  editingModuleId: null,
  editingModulePieceIds: [],
  tool: "select",
  isWireToolInHand: false,
  ...toolFields(null),
  planBackgroundImageDraft: null,
  viewDropAnchor: null,
  viewCameras: {},
  viewFocusRequest: null,
  sheetFocusRequest: null,
  schematicFocusRequest: null,
  userMessage: null,
};

export function initialEditorState(scene: Scene, revision: number): EditorState {
  return {
    ...newSession,
    scene,
    projectsOpened: 0,
    projectPath: null,
    fileEstablished: false,
    cleanRevision: revision,
    editorMode: editorModeForView(scene.view.active),
    snapEnabled: false,
    schematicSnap: true,
    workspaceClipboard: null,
    workspaceClipboardPasteCount: 0,
  };
}

export function editorModeForView(view: ViewKind): EditorMode {
  if (view === "schematic" || view === "plate") return "schematic";
  return view === "sheet" ? "sheet" : "model";
}

/**
 * The fields that follow from the scene. Whether a drawing module is open stands in the module
 * itself, so that undo, another page and another project can never disagree with it. It freezes its
 * own wall only.
 */
export function moduleEditFields(
  scene: Scene,
): Pick<EditorState, "editingModuleId" | "editingModulePieceIds"> {
  const module = isWallView(scene.view.active)
    ? scene.components.find((component) => component.moduleEditing)
    : undefined;
  return {
    editingModuleId: module?.id ?? null,
    editingModulePieceIds: module?.moduleEditingPieceIds ?? newSession.editingModulePieceIds,
  };
}

/** The token for a request that takes the place of this one. */
export function nextFocusToken(replaced: FocusRequest | null): number {
  return (replaced?.token ?? 0) + 1;
}
