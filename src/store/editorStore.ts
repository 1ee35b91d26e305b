/*
 * Builds the one store that holds the editors' state and their actions, and lets components read
 * it through hooks. On loading, a new scene gets its revision and becomes the first state, and the
 * actions of the slices are spread over it. Every slice writes with the same `set`, but reads
 * either with the plain `get` or with one wrapped by `inWork`. Under test, a subscriber freezes
 * each scene that comes in and throws when its drawings have drifted apart. `useEditor` selects
 * from the whole state, `useSceneInWork` from the scene as `sceneInWork` gives it.
 */
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import type { Scene } from "../foundations/model/scene";
import {
  type BackgroundPieceActions,
  createBackgroundPieceActions,
} from "../physical/actions/backgroundPieceActions";
import {
  type ComponentActions,
  createComponentActions,
} from "../physical/actions/componentActions";
import {
  type ConnectionActions,
  createConnectionActions,
} from "../physical/actions/connectionActions";
import {
  createElevationActions,
  type ElevationActions,
} from "../physical/actions/elevationActions";
import { createMarkupActions, type MarkupActions } from "../physical/actions/markupActions";
import { createModuleActions, type ModuleActions } from "../physical/actions/moduleActions";
import { createPartActions, type PartActions } from "../physical/actions/partActions";
import { createPlanActions, type PlanActions } from "../physical/actions/planActions";
import {
  createPlanBackgroundActions,
  type PlanBackgroundActions,
} from "../physical/actions/planBackgroundActions";
import { createRackActions, type RackActions } from "../physical/actions/rackActions";
import { createWallTagActions, type WallTagActions } from "../physical/actions/wallTagActions";
import {
  createPlateConnectionActions,
  type PlateConnectionActions,
} from "../plates/actions/connectionActions";
import { createPlateMarkupActions, type PlateMarkupActions } from "../plates/actions/markupActions";
import { createPlateActions, type PlateActions } from "../plates/actions/plateActions";
import { createDeviceActions, type DeviceActions } from "../schematic/actions/deviceActions";
import {
  createDeviceRackActions,
  type DeviceRackActions,
} from "../schematic/actions/deviceRackActions";
import {
  createSchematicMarkupActions,
  type SchematicMarkupActions,
} from "../schematic/actions/markupActions";
import {
  createSchematicPageActions,
  type SchematicPageActions,
} from "../schematic/actions/pageActions";
import {
  createPortGroupActions,
  type PortGroupActions,
} from "../schematic/actions/portGroupActions";
import {
  createSchematicSelectionActions,
  type SchematicSelectionActions,
} from "../schematic/actions/selectionActions";
import {
  createStandardsActions,
  type StandardsActions,
} from "../schematic/actions/standardsActions";
import { createWireActions, type WireActions } from "../schematic/actions/wireActions";
import {
  createWireRouteActions,
  type WireRouteActions,
} from "../schematic/actions/wireRouteActions";
import { createSheetItemActions, type SheetItemActions } from "../sheets/actions/itemActions";
import { createSheetMarkupActions, type SheetMarkupActions } from "../sheets/actions/markupActions";
import { createSheetPageActions, type SheetPageActions } from "../sheets/actions/pageActions";
import {
  createSheetSelectionActions,
  type SheetSelectionActions,
} from "../sheets/actions/selectionActions";
import {
  createVersionUpdateActions,
  type VersionUpdateActions,
} from "../sheets/actions/versionUpdateActions";
import { createViewportActions, type ViewportActions } from "../sheets/actions/viewportActions";
import { type ArrangeActions, createArrangeActions } from "./actions/arrangeActions";
import { type ClipboardActions, createClipboardActions } from "./actions/clipboardActions";
import {
  type CrossPlacementActions,
  createCrossPlacementActions,
} from "./actions/crossPlacementActions";
import { createDeletionActions, type DeletionActions } from "./actions/deletionActions";
import { createOpenDrawingActions, type OpenDrawingActions } from "./actions/openDrawingActions";
import { createPaneActions, type PaneActions } from "./actions/paneActions";
import { createProductActions, type ProductActions } from "./actions/productActions";
import { createProjectActions, type ProjectActions } from "./actions/projectActions";
import { createSelectionActions, type SelectionActions } from "./actions/selectionActions";
import { createToolActions, type ToolActions } from "./actions/toolActions";
import { inWork } from "./commit";
import { type EditorState, initialEditorState } from "./editorState";
import { sceneInWork } from "./model/editScope";
import { createNewScene } from "./model/newScene";
import { freezeScene } from "./model/sceneClone";
import { driftedDrawings } from "./model/storedDrawings";
import { assignSceneRevision } from "./services/sceneRevisions";

/**
 * A new slice has to be entered twice: here and in the object that the store returns. If it is
 * missing there, that object no longer fits this type and does not compile. If it is missing here,
 * its actions exist at run time but no caller can see them by type.
 */
export type EditorStore = EditorState &
  ProjectActions &
  PaneActions &
  SelectionActions &
  ToolActions &
  OpenDrawingActions &
  DeletionActions &
  CrossPlacementActions &
  ClipboardActions &
  ArrangeActions &
  SchematicPageActions &
  SchematicSelectionActions &
  DeviceActions &
  DeviceRackActions &
  SchematicMarkupActions &
  ProductActions &
  StandardsActions &
  PortGroupActions &
  WireActions &
  WireRouteActions &
  ElevationActions &
  PlanActions &
  ModuleActions &
  MarkupActions &
  WallTagActions &
  PlanBackgroundActions &
  BackgroundPieceActions &
  PartActions &
  ConnectionActions &
  ComponentActions &
  RackActions &
  PlateActions &
  PlateConnectionActions &
  PlateMarkupActions &
  SheetPageActions &
  ViewportActions &
  VersionUpdateActions &
  SheetItemActions &
  SheetMarkupActions &
  SheetSelectionActions;

/**
 * Kept in a constant because the same object is needed in three places: as the scene of the first
 * state, for its revision, and for freezing under test. A second call would make another scene,
 * and the revision would be that of a scene which the store does not hold.
 */
const initialScene = createNewScene();

/**
 * The open project with everything that the editors know about it. Every action stands in the
 * slice of its domain; they reach each other through the store.
 */
export const editorStore = createStore<EditorStore>()((set, get) => {
  // Slices given `edited` read through `inWork`; those given `get` read the state just as it is
  // held. Cross placement alone has a reader of its own, with the scope "project". While this
  // function runs the store has no state yet, so `get` gives undefined: a slice may read only
  // inside its actions, not while it is being created.
  const edited = inWork(get);
  // The order counts where names collide: a later spread replaces an earlier key without any
  // error. The initial state comes first, so an action named like a field of the state would take
  // its place, and two slices must not use the same name for different actions.
  return {
    ...initialEditorState(initialScene, assignSceneRevision(initialScene)),
    ...createProjectActions(set, get),
    ...createPaneActions(set, get),
    ...createSelectionActions(set, get),
    ...createToolActions(set, get),
    ...createOpenDrawingActions(set, get),
    ...createDeletionActions(set, edited),
    ...createCrossPlacementActions(set, inWork(get, "project")),
    ...createClipboardActions(set, edited),
    ...createArrangeActions(set, edited),
    ...createSchematicPageActions(set, edited),
    ...createSchematicSelectionActions(set, get),
    ...createDeviceActions(set, edited),
    ...createDeviceRackActions(set, edited),
    ...createSchematicMarkupActions(set, edited),
    ...createProductActions(set, edited),
    ...createStandardsActions(set, edited),
    ...createPortGroupActions(set, edited),
    ...createWireActions(set, edited),
    ...createWireRouteActions(set, edited),
    ...createElevationActions(set, edited),
    ...createPlanActions(set, edited),
    ...createModuleActions(set, edited),
    ...createMarkupActions(set, edited),
    ...createWallTagActions(set, edited),
    ...createPlanBackgroundActions(set, edited),
    ...createBackgroundPieceActions(set, edited),
    ...createPartActions(set, edited),
    ...createConnectionActions(set, edited),
    ...createComponentActions(set, edited),
    ...createRackActions(set, edited),
    ...createPlateActions(set, edited),
    ...createPlateConnectionActions(set, edited),
    ...createPlateMarkupActions(set, edited),
    ...createSheetPageActions(set, edited),
    ...createViewportActions(set, edited),
    ...createVersionUpdateActions(set, edited),
    ...createSheetItemActions(set, edited),
    ...createSheetMarkupActions(set, edited),
    ...createSheetSelectionActions(set, get),
  };
});

// `env` comes from the bundler. Where there is none, the optional access makes the condition false
// instead of throwing while the module loads.
if (import.meta.env?.MODE === "test") {
  // Subscribers hear of changes only, not of the state that the store starts with, so the first
  // scene has to be frozen by hand.
  freezeScene(initialScene);
  // Runs synchronously within `set`, so an error thrown here comes out of the very action that
  // caused it. By then the new state is already in the store: the throw reports the drift but does
  // not undo it.
  editorStore.subscribe(({ scene }, { scene: before }) => {
    freezeScene(scene);
    // Compared by identity: a change of something else, such as the selection, keeps the scene
    // object and skips the search through the drawings.
    const drifted = scene === before ? [] : driftedDrawings(scene);
    if (drifted.length > 0) throw new Error(`Not the same everywhere: ${drifted.join(", ")}`);
  });
}

/** Redraws the component when the selected value changes, so select no more than it draws. */
export function useEditor<T>(select: (state: EditorStore) => T): T {
  // Values are compared by identity. `(state) => state.scene.components` stays equal until that
  // list is replaced, while a `select` that builds a new array or object on each call never gives
  // an equal value, even when its contents are the same.
  return useStore(editorStore, select);
}

/**
 * The same for what other drawings tell: each in its last version, whichever is open behind the one
 * in front.
 */
export function useSceneInWork<T>(select: (scene: Scene) => T): T {
  // `sceneInWork` runs again for each change of the store, before `select`. Only what `select`
  // returns is compared, so pick a part that keeps its identity rather than putting together a new
  // one.
  return useStore(editorStore, ({ scene }) => select(sceneInWork(scene, "front")));
}
