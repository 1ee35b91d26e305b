import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import {
  createElevationActions,
  type ElevationActions,
} from "../physical/actions/elevationActions";
import { createPlanActions, type PlanActions } from "../physical/actions/planActions";
import {
  createSchematicPageActions,
  type SchematicPageActions,
} from "../schematic/actions/pageActions";
import { createSheetPageActions, type SheetPageActions } from "../sheets/actions/pageActions";
import { createPaneActions, type PaneActions } from "./actions/paneActions";
import { createProjectActions, type ProjectActions } from "./actions/projectActions";
import { createSelectionActions, type SelectionActions } from "./actions/selectionActions";
import { assignSceneRevision } from "./commit";
import { type EditorState, initialEditorState } from "./editorState";
import { createNewScene } from "./model/newScene";
import { freezeScene } from "./model/sceneClone";

export type EditorStore = EditorState &
  ProjectActions &
  PaneActions &
  SelectionActions &
  SchematicPageActions &
  ElevationActions &
  PlanActions &
  SheetPageActions;

const initialScene = createNewScene();

/**
 * The open project with everything that the editors know about it. Every action stands in the
 * slice of its domain; they reach each other through the store.
 */
export const editorStore = createStore<EditorStore>()((set, get) => ({
  ...initialEditorState(initialScene, assignSceneRevision(initialScene)),
  ...createProjectActions(set, get),
  ...createPaneActions(set, get),
  ...createSelectionActions(set),
  ...createSchematicPageActions(set, get),
  ...createElevationActions(set, get),
  ...createPlanActions(set, get),
  ...createSheetPageActions(set, get),
}));

if (import.meta.env?.MODE === "test") {
  freezeScene(initialScene);
  editorStore.subscribe(({ scene }) => freezeScene(scene));
}

/** Redraws the component when the selected value changes, so select no more than it draws. */
export function useEditor<T>(select: (state: EditorStore) => T): T {
  return useStore(editorStore, select);
}
