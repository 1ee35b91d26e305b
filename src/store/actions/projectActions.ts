import { readCameras } from "../../foundations/model/canvas/camera";
import { fixPanes } from "../../foundations/model/canvas/viewState";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { stepBack, stepForward, type UndoStep } from "../../foundations/model/editing/undoSteps";
import type { Scene } from "../../foundations/model/scene";
import { resetTypingCoalescing } from "../../foundations/services/typingRun";
import { keepLibraryProducts } from "../../library/model/projectProducts";
import { libraryState } from "../../library/services/libraryState";
import { readScene } from "../../project/model/loadedScene";
import { giveFlagLetters } from "../../schematic/model/drawing/flags/flagLetters";
import { updateLinkFormats } from "../../schematic/model/wires/linkFormats";
import { normalizePortDirections } from "../../schematic/model/wires/portUpdates";
import {
  cachedStandardLogo,
  cachedStandardSheetLayout,
  cachedStandardTitleBlockSettings,
} from "../../sheets/services/standardSettings";
import {
  cancelPendingChange,
  commitScene,
  forgetPendingChange,
  mostSteps,
  openPendingChange,
  type SetState,
  settlePendingChange,
  showScene,
} from "../commit";
import { type EditorState, newSession } from "../editorState";
import type { EditorStore } from "../editorStore";
import { clipForOtherProject } from "../model/clipboard/modelClip";
import { sceneInWork, withOpenVersions } from "../model/editScope";
import {
  applyStandardSheetDefaults,
  createNewScene,
  type SheetStandards,
  UNTITLED_PROJECT,
} from "../model/newScene";
import { withPanesOf } from "../model/panePages";
import { storeDrawings } from "../model/storedDrawings";
import { notifyPageViewListener } from "../services/delayedSaves";
import {
  assignSceneRevision,
  isDirty,
  keepSceneRevision,
  sceneAfterStep,
  sceneRevision,
} from "../services/sceneRevisions";

export interface ProjectActions {
  /** Opens a gesture: its live changes become one undo step at `endChange`. */
  beginChange(): void;
  /** Safe to call without a gesture. A gesture that changed nothing leaves no step. */
  endChange(): void;
  /** Escape in the middle of a gesture: what it has changed is taken back and leaves no step. */
  cancelChange(): void;
  /** What `edit` does goes into the last undo step. */
  continueStep<Result>(edit: () => Result): Result;
  undo(): void;
  redo(): void;
  newProject(name?: string): void;
  /** Fails with a sentence for the user, and then leaves the open project as it is. */
  loadScene(scene: Scene, path?: string | null, cameras?: unknown): void;
  applyStandardLogoToFreshProject(): void;
  setProjectPath(path: string | null): void;
  /** `savedRevision` is that of the scene that was written: edits made meanwhile stay unsaved. */
  markDocumentSaved(savedRevision?: number): void;
  setProjectName(name: string): void;
}

/**
 * By what an undone step had led to. Undo and redo show a step where it was done, wherever the user
 * has gone in between.
 */
const stepStarts = new WeakMap<Scene, Scene>();

export function createProjectActions(set: SetState, get: () => EditorStore): ProjectActions {
  function showStep({ present, past, future }: UndoStep<Scene>): void {
    const scene = withPanesOf(get().scene, present);
    keepSceneRevision(present, scene);
    // What was said of the last step is no longer so.
    showScene(set, get, { scene, past, future, userMessage: null });
  }

  return {
    beginChange: () => openPendingChange(set, get),
    endChange: () => settlePendingChange(set, get),
    cancelChange: () => cancelPendingChange(set, get),

    continueStep(edit) {
      const { past } = get();
      const result = edit();
      set({ past });
      return result;
    },

    undo() {
      settlePendingChange(set, get);
      resetTypingCoalescing();
      const later = sceneAfterStep(get().scene);
      const step = stepBack(get(), later);
      if (!step) return;
      stepStarts.set(later, step.present);
      showStep(step);
    },

    redo() {
      settlePendingChange(set, get);
      resetTypingCoalescing();
      const { scene, past, future } = get();
      const [later] = future;
      const earlier = (later && stepStarts.get(later)) ?? scene;
      const step = stepForward({ past, future }, earlier, mostSteps);
      if (step) showStep(step);
    },

    newProject(name) {
      const scene = createNewScene(name?.trim() || UNTITLED_PROJECT);
      openScene(set, get, {
        scene: withSheetStandards(scene, userSheetStandards()),
        projectPath: null,
        fileEstablished: false,
        workspaceClipboard: null,
      });
    },

    loadScene(source, path = null, cameras = {}) {
      const scene = readScene(copyRecords(source));
      keepLibraryProducts(scene, libraryState());
      openScene(set, get, {
        scene: withLinkFormats(scene),
        projectPath: path,
        fileEstablished: true,
        viewCameras: readCameras(cameras),
      });
    },

    applyStandardLogoToFreshProject() {
      const { scene, projectPath, fileEstablished } = get();
      if (projectPath || fileEstablished || isDirty(get()) || !scene.sheet) return;
      const standards = userSheetStandards();
      if (scene.sheet.titleBlock.logoDataUrl) standards.logo = null;
      const next = withSheetStandards(scene, standards);
      set({ scene: next, cleanRevision: assignSceneRevision(next) });
    },

    setProjectPath(path) {
      set({ projectPath: path });
      notifyPageViewListener(path, get().viewCameras);
    },

    markDocumentSaved(savedRevision = sceneRevision(get().scene)) {
      set({ cleanRevision: savedRevision, fileEstablished: true });
    },

    setProjectName(name) {
      commitScene(set, get, "project", (scene) => {
        scene.projectName = name;
        const titleBlock = scene.sheet?.titleBlock;
        if (titleBlock) titleBlock.projectName = name.trim() || "Untitled Project";
      });
    },
  };
}

/** Brings jacks of older projects up to date, but not in older versions. */
function withLinkFormats(loaded: Scene): Scene {
  const scene = copyRecords(loaded);
  const worked = sceneInWork(scene);
  if (!updateLinkFormats(worked)) return loaded;
  storeDrawings(worked);
  return withOpenVersions(worked, scene);
}

/** Puts another project in the place of the open one. What was copied can still be pasted. */
function openScene(
  set: SetState,
  get: () => EditorState,
  { scene, ...fields }: Partial<EditorState> & { scene: Scene },
): void {
  forgetPendingChange();
  fixPanes(scene.view);
  const worked = sceneInWork(scene);
  normalizePortDirections(worked);
  giveFlagLetters(worked);
  storeDrawings(worked);
  const shown = withOpenVersions(worked, scene);
  const { workspaceClipboard: clip } = get();
  showScene(set, get, {
    ...newSession,
    workspaceClipboard:
      clip?.surface === "model" ? { ...clip, ...clipForOtherProject(clip) } : clip,
    scene: shown,
    projectsOpened: get().projectsOpened + 1,
    cleanRevision: assignSceneRevision(shown),
    userMessage: null,
    ...fields,
  });
}

function userSheetStandards(): SheetStandards {
  return {
    layout: cachedStandardSheetLayout(),
    titleBlockSettings: cachedStandardTitleBlockSettings(),
    logo: cachedStandardLogo(),
  };
}

function withSheetStandards(scene: Scene, standards: SheetStandards): Scene {
  if (!scene.sheet) return scene;
  const projectName = scene.projectName || UNTITLED_PROJECT;
  return { ...scene, sheet: applyStandardSheetDefaults(scene.sheet, projectName, standards) };
}
