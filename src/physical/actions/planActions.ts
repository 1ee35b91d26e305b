/*
 * Holds the store actions for the plans of a project: opening, adding, naming and removing them,
 * their versions, their paper and their drawing scale. Edits go through one helper that finds the
 * plan inside the scene being committed, while merely showing another plan bypasses the history. A
 * change of scale recalculates the background and what belongs to it in one commit, and afterwards
 * the view is framed anew from the committed plan.
 */
import { relabelVersion } from "../../foundations/model/editing/versions";
import { boundsCenter } from "../../foundations/model/geometry/planeGeometry";
import { paperDimensions } from "../../foundations/model/paper/paperSizes";
import { repinViewports } from "../../foundations/model/paper/sheetViewports";
import type {
  Id,
  Orientation,
  PaperSizeId,
  PlanDocument,
  Scene,
  UnderlayTransform,
  UvBounds,
} from "../../foundations/model/scene";
import {
  commitOpenVersion,
  commitScene,
  commitVersions,
  type GetState,
  type SetState,
  updateSceneWithoutHistory,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import type { EditScope } from "../../store/model/editScope";
import {
  activePageOf,
  isPageOfView,
  normalizePanePages,
  showPage,
} from "../../store/model/panePages";
import { resumeFirstScale } from "../model/plans/planBackgrounds";
import { makeRoomOfPage, scaleActivePlan } from "../model/plans/planCalibration";
import {
  activePlanDocument,
  addBlankPlanDocument,
  deletePlanDocument,
  hasPlanItems,
  planDocumentById,
  planVersions,
} from "../model/plans/planDocuments";
import { planSheetFrame } from "../model/plans/planPaper";
import { clampPageIndex, underlayMedia, underlayWorldBounds } from "../model/plans/underlays";
import { scaleTransformAboutCentre } from "../model/plans/underlayTransforms";

/**
 * The actions that take an id work on any plan, open or not. Paper and drawing scale concern the
 * plan that is open.
 */
export interface PlanActions {
  setActivePlanDocumentId(id: Id): void;
  addPlanDocument(name?: string): Id;
  renamePlanDocument(id: Id, name: string): void;
  /** The last plan stays. */
  removePlanDocument(id: Id): void;
  /** Null when there is no such plan. */
  addPlanVersion(planId?: Id): Id | null;
  setPlanVersion(planId: Id, versionId: Id): void;
  renamePlanVersion(planId: Id, versionId: Id, label: string): void;
  removePlanVersion(planId: Id, versionId: Id): void;
  /** Brings the plan at this place in the list to the front. */
  setActivePlanUnderlayPage(index: number): void;
  /** Steps through the plans; after the last one comes the first. */
  cyclePlanUnderlayPage(step: 1 | -1): void;
  /** Only for a plan that lies on paper */
  setPlanPaper(pageSize: PaperSizeId, orientation: Orientation): void;
  /** `scale` is model inches for one inch of paper. A PDF background takes it, a DXF drawing not. */
  applyPlanDrawingScale(scale: number): void;
  /** A PDF background on which nothing stands goes back to the true size of its paper. */
  clearPlanDrawingScale(): void;
}

export function createPlanActions(set: SetState, get: GetState<EditorStore>): PlanActions {
  // Gives false when there is no plan with this id, and also passes on a false from `edit`, by
  // which an edit says that it changed nothing. An edit must change the plan that it is handed,
  // not one read from the store before.
  function editPlan<Made>(
    id: Id | null,
    edit: (plan: PlanDocument, scene: Scene) => Made,
    scope: EditScope = "project",
  ): Made | false {
    return commitScene(set, get, scope, (scene) => {
      const plan = scene.planDocuments?.find((entry) => entry.id === id);
      return plan !== undefined && edit(plan, scene);
    });
  }

  // Asks for the open plan at the time of the call, not when the actions are created.
  const editOpenPlan = <Made>(edit: (plan: PlanDocument, scene: Scene) => Made) =>
    editPlan(activePageOf(get().scene, "plan"), edit, "front");

  /** Shows the whole plan after its size has changed. */
  function frameActivePlan() {
    const plan = activePlanDocument(get().scene);
    const frame = plan && planFrame(plan);
    if (frame) get().requestViewFocus("plan", boundsCenter(frame), frame);
  }

  return {
    // An id that is no plan is ignored. Turning to another plan is no edit, so it adds no undo
    // step and leaves a saved project unchanged.
    setActivePlanDocumentId(id) {
      if (!isPageOfView(get().scene, "plan", id)) return;
      // A length that is being picked lies on the plan that was open until now.
      const fields = { planCalibratePoints: [] };
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "plan", id), fields);
    },

    addPlanDocument(name) {
      set({ planCalibratePoints: [] });
      return commitScene(set, get, "project", (scene) => {
        // Panes that show a plan go on showing it: the new one is active at once.
        normalizePanePages(scene);
        // The new plan must be in the list before it can be shown.
        const id = addBlankPlanDocument(scene, name);
        showPage(scene, "plan", id);
        return id;
      });
    },

    renamePlanDocument(id, name) {
      // A name of nothing but spaces leaves the old one in place.
      const trimmed = name.trim();
      if (!trimmed) return;
      editPlan(id, (plan) => {
        plan.name = trimmed;
      });
    },

    removePlanDocument(id) {
      commitScene(set, get, "project", (scene) => deletePlanDocument(scene, id));
    },

    addPlanVersion(planId) {
      const id = planId ?? activePageOf(get().scene, "plan");
      // Read before the commit, so that the new version follows the one that was open when the
      // action was called.
      const openId = planDocumentById(get("shown").scene, id)?.currentVersionId;
      const add = (plan: PlanDocument) => planVersions.append(plan, openId).id;
      // A missing plan makes the edit false, which becomes the promised null.
      const commit = () => editPlan(id, add) || null;
      return commitVersions(set, get, { drawingId: id ?? "", commit });
    },

    setPlanVersion(planId, versionId) {
      commitOpenVersion(set, get, planVersions, { id: planId, versionId });
    },

    renamePlanVersion(planId, versionId, label) {
      editPlan(planId, (plan) => relabelVersion(plan, versionId, label));
    },

    removePlanVersion(planId, versionId) {
      const remove = (plan: PlanDocument, scene: Scene) => {
        // When the version cannot be dropped, the sheets must not be touched either. Only after
        // the drop does `currentVersionId` name a version that is left, so the viewports are
        // pinned to it afterwards.
        if (!planVersions.drop(plan, versionId)) return false;
        repinViewports(scene, { from: versionId, to: plan.currentVersionId }, (viewport) => {
          // A viewport without a plan of its own shows the active one, so it counts as showing
          // this plan if this is the active one.
          const shown = viewport.planDocumentId ?? activePageOf(scene, "plan");
          return viewport.view === "plan" && shown === planId;
        });
      };
      commitVersions(set, get, { drawingId: planId, commit: () => editPlan(planId, remove) });
    },

    setActivePlanUnderlayPage(index) {
      const plans = get().scene.planDocuments ?? [];
      // An index outside the list is brought to its nearest end: 7 among three plans opens the
      // last.
      const plan = plans[clampPageIndex(index, plans.length)];
      if (plan) get().setActivePlanDocumentId(plan.id);
    },

    cyclePlanUnderlayPage(step) {
      const { scene } = get();
      const plans = scene.planDocuments ?? [];
      const shown = plans.findIndex(({ id }) => id === activePageOf(scene, "plan"));
      // The length is added because the remainder of a negative number is negative. With three
      // plans, one step back from the first is (0 - 1 + 3) % 3 = 2.
      get().setActivePlanUnderlayPage((shown + step + plans.length) % plans.length);
    },

    setPlanPaper(pageSize, orientation) {
      editOpenPlan((plan) => {
        if (!plan.paper) return false;
        const { width, height } = paperDimensions(pageSize, orientation);
        plan.paper = { pageSize, orientation, widthIn: width, heightIn: height };
      });
    },

    applyPlanDrawingScale(scale) {
      // Zero, negative numbers, NaN and infinity are dropped without a message.
      if (!(scale > 0 && Number.isFinite(scale))) return;
      editOpenPlan((plan, scene) => {
        // The first two steps need the plan as it was before this scale, so they must come before
        // `scaleActivePlan` replaces it.
        makeRoomOfPage(scene, plan, scale);
        resumeFirstScale(plan, get());
        scaleActivePlan(scene, { transform: pageAtScale(plan, scale), drawingScale: scale });
      });
      // Read again, since the commit may have changed the plan. The width of the PDF page goes
      // before that of the paper. A line drawing without paper has neither, so the view stays and
      // no message is shown.
      const plan = activePlanDocument(get().scene);
      const paperWidth =
        plan && (underlayMedia(plan.underlay)?.mediaWidthIn ?? plan.paper?.widthIn);
      if (paperWidth) frameActivePlan();
      set({
        userMessage: paperWidth
          ? `Applied drawing scale (1:${scale} on paper width ${paperWidth.toFixed(2)}″).`
          : null,
      });
    },

    clearPlanDrawingScale() {
      // Without a scale there is nothing to undo, so no commit is made; the message appears in
      // either case.
      if (activePlanDocument(get().scene)?.drawingScale) {
        editOpenPlan((plan, scene) => {
          // On paper size, a display would cover a whole page.
          if (!hasPlanItems(plan)) scaleActivePlan(scene, { transform: pageAtScale(plan, 1) });
          delete plan.drawingScale;
        });
        frameActivePlan();
      }
      set({ userMessage: "Drawing scale is not set." });
    },
  };
}

/** The page behind the active plan keeps its middle; a line drawing has no scale on paper. */
function pageAtScale({ underlay }: PlanDocument, scale: number): UnderlayTransform | undefined {
  // Undefined tells the caller that there is no page to resize, as with a line drawing or a
  // picture whose paper width is unknown.
  const media = underlayMedia(underlay);
  if (!media?.mediaWidthIn) return undefined;
  const page = { ...media, mediaWidthIn: media.mediaWidthIn };
  return scaleTransformAboutCentre(media.transform, page, scale);
}

/**
 * Null when a plan has neither paper nor a background with an extent; the view then stays where it
 * is.
 */
function planFrame(plan: PlanDocument): UvBounds | null {
  return plan.paper ? planSheetFrame(plan) : underlayWorldBounds(plan.underlay);
}
