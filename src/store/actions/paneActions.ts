/*
 * Builds the store actions that arrange panes and choose the view and page in front, along with
 * cameras, focus requests and snap settings. Changes to the scene's `view` run through
 * `changePanes`, which hands a callback a scene with its own copy of `view`, tidies the remembered
 * pages and then either shows the result or also activates the page that the active pane shows.
 * `view.active` and `view.activePaneIndex` have to agree, so the callbacks update them together.
 * Cameras, requests and settings lie beside the scene and are set on the store directly.
 */
import type { Camera, CameraKey } from "../../foundations/model/canvas/camera";
import { isPhysicalView, viewForEditorMode } from "../../foundations/model/canvas/viewKinds";
import {
  fixPanes,
  normalizePaneSplits,
  putViewInPane,
} from "../../foundations/model/canvas/viewState";
import type {
  Id,
  PaneSplits,
  PhysicalView,
  Scene,
  UvPoint,
  ViewKind,
  ViewState,
} from "../../foundations/model/scene";
import { type GetState, type SetState, showScene, updateSceneWithoutHistory } from "../commit";
import {
  clearedPage,
  clearedSelections,
  type EditorMode,
  nextFocusToken,
  type ViewFocusRequest,
} from "../editorState";
import {
  activatePage,
  activePageOf,
  isPageOfView,
  normalizePanePages,
  paneShownPage,
  rememberPanePage,
} from "../model/panePages";
import { cloneSceneKeys } from "../model/sceneClone";
import { notifyPageViewListener } from "../services/delayedSaves";
import { keepSceneRevision } from "../services/sceneRevisions";

/**
 * A `paneIndex` counts from 0 within `view.panes`; an index without a pane is ignored.
 */
export interface PaneActions {
  setActiveView(kind: ViewKind): void;
  setPaneView(paneIndex: number, kind: ViewKind): void;
  setLayout(layout: ViewState["layout"]): void;
  focusPane(paneIndex: number): void;
  setPanePage(paneIndex: number, pageId: Id): void;
  setPaneSplits(splits: PaneSplits): void;
  setEditorMode(mode: EditorMode): void;
  setViewDropAnchor(view: PhysicalView, u: number, v: number): void;
  setViewCamera(key: CameraKey, camera: Camera): void;
  requestViewFocus(view: PhysicalView, middle: UvPoint, fit?: ViewFocusRequest["fit"]): void;
  clearViewFocusRequest(token: number): void;
  clearSheetFocusRequest(token: number): void;
  clearSchematicFocusRequest(token: number): void;
  clearUserMessage(): void;
  setSnap(on: boolean): void;
  setSchematicSnap(on: boolean): void;
}

export function createPaneActions(set: SetState, get: GetState): PaneActions {
  return {
    // Focuses a pane that shows `kind` already, or else replaces the view in the active pane. With
    // [schematic, plan] and pane 0 active, "plan" moves the focus to pane 1, while "sheet" gives
    // [sheet, plan].
    setActiveView(kind) {
      changePanes(set, get, (scene) => {
        const { view } = scene;
        const showing = view.panes.indexOf(kind);
        // `indexOf` finds the first match only. Without the check on `active`, asking for the plan
        // while pane 1 of [plan, plan] has the focus would jump to pane 0.
        if (view.active !== kind && showing >= 0) view.activePaneIndex = showing;
        const paneIndex = view.activePaneIndex ?? 0;
        view.panes[paneIndex] = kind;
        view.active = kind;
        // Callers bring a page to the front first and then its view: it must be the one shown.
        const page = activePageOf(scene, kind);
        if (page) rememberPanePage(scene, paneIndex, { kind, id: page });
      });
    },

    setPaneView(paneIndex, kind) {
      // Writing past the end of `panes` would leave holes in the array.
      if (!hasPane(get().scene, paneIndex)) return;
      changePanes(set, get, ({ view }) => {
        view.panes[paneIndex] = kind;
        // Another pane can change its view without taking the focus; in the active pane, `active`
        // has to follow.
        if (paneIndex === (view.activePaneIndex ?? 0)) view.active = kind;
      });
    },

    setLayout(layout) {
      changePanes(set, get, (scene) => {
        const { view } = scene;
        // Read before `fixPanes` runs, so that the check below can tell whether the same view is
        // still in front.
        const { active } = view;
        view.layout = layout;
        // One pane keeps the view in front, wherever it stood: [schematic, elevation, plan] with
        // the plan active becomes [plan].
        if (layout === "single") Object.assign(view, { panes: [active], activePaneIndex: 0 });
        fixPanes(view);
        // The view in front may stand in another pane now, and must go on showing its page.
        const page = view.active === active && activePageOf(scene, active);
        if (page) rememberPanePage(scene, view.activePaneIndex ?? 0, { kind: active, id: page });
      });
    },

    focusPane(paneIndex) {
      const { view } = get().scene;
      const kind = view.panes[paneIndex];
      if (!kind || (paneIndex === view.activePaneIndex && kind === view.active)) return;
      // Only the focus is set here. If this pane shows another page than the active one of its
      // kind, `changePanes` brings that page to the front.
      changePanes(set, get, (scene) => {
        scene.view.activePaneIndex = paneIndex;
        scene.view.active = kind;
      });
    },

    // The page has to fit the view in that pane, so a plan's id does nothing in a pane with a
    // schematic. In the active pane the page becomes the active one as well; elsewhere it is just
    // remembered for the pane.
    setPanePage(paneIndex, pageId) {
      const { scene } = get();
      const kind = scene.view.panes[paneIndex];
      if (!kind || !isPageOfView(scene, kind, pageId)) return;
      if (paneShownPage(scene, paneIndex, kind) === pageId) return;
      changePanes(set, get, (next) => rememberPanePage(next, paneIndex, { kind, id: pageId }));
    },

    setPaneSplits(splits) {
      changePanes(set, get, ({ view }) => {
        // Merged over the present splits, so a share that the caller leaves out keeps its value.
        view.paneSplits = normalizePaneSplits({ ...view.paneSplits, ...splits });
      });
    },

    setEditorMode(mode) {
      changePanes(set, get, ({ view }) => {
        const physical = isPhysicalView(view.active);
        // Model mode covers the physical views, so one that is in front already stays instead of
        // giving way to the default view of the mode.
        if (mode === "model" && physical) return;
        putViewInPane(view, viewForEditorMode(mode), physical ? view.active : undefined);
      });
      // Stands outside the callback, so it applies even if the view stays as it was.
      set(clearedSelections);
    },

    setViewDropAnchor: (view, u, v) => set({ viewDropAnchor: { view, u, v } }),

    setViewCamera(key, camera) {
      const viewCameras = { ...get().viewCameras, [key]: camera };
      set({ viewCameras });
      // The listener gets the cameras of all keys, not just the one that moved, together with the
      // path of the project they belong to.
      notifyPageViewListener(get().projectPath, viewCameras);
    },

    requestViewFocus(view, { u, v }, fit) {
      const token = nextFocusToken(get().viewFocusRequest);
      set({ viewFocusRequest: { view, u, v, ...(fit && { fit }), token } });
    },
    // The token names the request that was handled. If another one has taken its place in the
    // meantime, the tokens differ and the newer request stays.
    clearViewFocusRequest(token) {
      if (get().viewFocusRequest?.token === token) set({ viewFocusRequest: null });
    },
    clearSheetFocusRequest(token) {
      if (get().sheetFocusRequest?.token === token) set({ sheetFocusRequest: null });
    },
    clearSchematicFocusRequest(token) {
      if (get().schematicFocusRequest?.token === token) set({ schematicFocusRequest: null });
    },

    clearUserMessage: () => set({ userMessage: null }),
    setSnap: (on) => set({ snapEnabled: on }),
    setSchematicSnap: (on) => set({ schematicSnap: on }),
  };
}

/**
 * Rearranges the panes; `change` edits the scene's `view` alone. The drawings stay the same
 * objects, so nothing redraws, unless the active pane now shows a page that has to come to the
 * front first. Looking around is no edit: no undo step, and a saved project stays saved.
 */
function changePanes(set: SetState, get: GetState, change: (scene: Scene) => void): void {
  const before = get().scene;
  // Only `view` is copied. A callback that changed a drawing would change it in `before` as well.
  const next = cloneSceneKeys(before, ["view"]);
  change(next);
  // Has to follow the callback, which may have removed or changed panes, and come before the page
  // of the active pane is read.
  normalizePanePages(next);

  const { view } = next;
  const page = paneShownPage(next, view.activePaneIndex ?? 0, view.active);
  if (!page || page === activePageOf(next, view.active)) {
    // The new scene object takes over the revision of the old one, so `isDirty` answers as it did
    // before.
    keepSceneRevision(before, next);
    showScene(set, get, { scene: next });
  } else {
    const showPage = (scene: Scene) => {
      // The update passes in a scene of its own, so the view prepared above goes in first, and
      // then the page is activated in it.
      scene.view = view;
      activatePage(scene, view.active, page);
    };
    updateSceneWithoutHistory(set, get, showPage, clearedPage);
  }
}

function hasPane(scene: Scene, paneIndex: number): boolean {
  return scene.view.panes[paneIndex] !== undefined;
}
