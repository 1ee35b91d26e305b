/*
 * Builds the store actions that edit the background under the active plan: replacing, fading,
 * moving, turning and scaling it. Moving, turning and layer visibility work out a patch and hand
 * it to updatePlanUnderlay, which keeps measures, paper and sheet frame in step with the
 * transform. Those edits are committed as scene changes, while fading takes the live path.
 * Calibration runs from start through two points to apply, with the points held in the store
 * rather than in the scene.
 */
import { isMeasureTool } from "../../foundations/model/markup/annotationTools";
import type { PlanDocument, PlanUnderlay, Scene, UvPoint } from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { cloneSceneKeys } from "../../store/model/sceneClone";
import { toolFields } from "../../store/model/toolUnderWay";
import {
  clearActivePlanBackground,
  importPdfPagesAsPlans,
  resumeFirstScale,
  setPlanBackground,
  type UnderlayPatch,
  updateActiveUnderlay,
} from "../model/plans/planBackgrounds";
import { carryMeasuresAlong, scaleActivePlan } from "../model/plans/planCalibration";
import { activePlanDocument } from "../model/plans/planDocuments";
import {
  fitSheetFrame,
  fixedSheetFrame,
  isSideways,
  turnPlanPaper,
  unsetScaleText,
} from "../model/plans/planPaper";
import { underlayHasContent, underlayNativeBounds } from "../model/plans/underlays";
import {
  calibrateUnderlayTransform,
  rotateTransformAbout,
} from "../model/plans/underlayTransforms";

/** The background of the active plan as a whole. Distances are plan inches. */
export interface PlanBackgroundActions {
  /** Null clears the background. */
  setPlanUnderlay(underlay: PlanUnderlay | null): void;
  /** The first page goes under the active plan, each further one becomes a plan. */
  importPlanPdfPages(pages: readonly PlanUnderlay[]): void;
  updatePlanUnderlay(patch: UnderlayPatch): void;
  /** Live */
  fadePlanBackground(opacity: number): void;
  /** Of a DXF drawing */
  setPlanUnderlayLayerHidden(layer: string, hidden: boolean): void;
  startPlanCalibrate(): void;
  cancelPlanCalibrate(): void;
  /** Two points are enough: any further one is ignored. */
  addPlanCalibratePoint(point: UvPoint): void;
  /** Scales the background so that the two points lie this far apart, and ends the calibration. */
  applyPlanCalibrate(length: number): void;
  /** While it is on, a drag on the plan moves the whole background. */
  setPlanBackgroundMoveMode(on: boolean): void;
  movePlanBackground(du: number, dv: number): void;
  /** To an angle, not by one */
  rotatePlanBackground(degrees: number): void;
}

/**
 * Spread into the store by edits that would leave a selected piece or the move mode pointing at an
 * outdated background.
 */
const endedPieceEdit = { planBackgroundSelection: null, planBackgroundMoveMode: false };

export function createPlanBackgroundActions(
  set: SetState,
  get: () => EditorStore,
): PlanBackgroundActions {
  // Reads the store on each call, so a call after a commit sees the committed scene.
  const activePlan = (): PlanDocument | null => activePlanDocument(get().scene);

  function commitBackground(edit: (scene: Scene) => void): void {
    commitScene(set, get, "front", edit);
    // The text depends on the new background, so the plan is looked up after the commit. Without a
    // text the key is left out of the update, and a message already there isn't overwritten here.
    const plan = activePlan();
    const userMessage = plan && unsetScaleText(plan);
    set({ ...endedPieceEdit, ...(userMessage && { userMessage }) });
  }

  return {
    setPlanUnderlay(underlay) {
      commitBackground((scene) => {
        if (underlay) setPlanBackground(scene, underlay);
        else clearActivePlanBackground(scene);
      });
    },

    importPlanPdfPages(pages) {
      // An empty list commits nothing and leaves selection and move mode alone.
      if (pages.length > 0) commitBackground((scene) => importPdfPagesAsPlans(scene, pages));
    },

    updatePlanUnderlay(patch) {
      // Locking ends piece selection and move mode; a patch that unlocks or doesn't mention the
      // lock leaves them as they are.
      if (patch.locked) set(endedPieceEdit);
      commitScene(set, get, "front", (scene) => {
        const plan = activePlanDocument(scene);
        if (!plan) return false;
        // Kept before the update, because the checks below compare old and new. A patch without a
        // transform falls back to this same object, so the identity test further down sees no
        // change.
        const before = plan.underlay.transform;
        const { transform = before, hiddenLayers } = patch;
        // Has to run while the plan still holds the old transform: the new one is passed in beside
        // it.
        carryMeasuresAlong(plan, transform);
        updateActiveUnderlay(scene, patch);
        if (isSideways(transform) !== isSideways(before)) turnPlanPaper(plan);
        // An empty hiddenLayers array is truthy too, so showing the last hidden layer also refits
        // the frame.
        if (transform !== before || hiddenLayers) fitSheetFrame(plan);
      });
    },

    fadePlanBackground(opacity) {
      // The edit goes into a clone of the two keys it touches, and is published if the update
      // reports a change.
      const next = cloneSceneKeys(get().scene, ["planDocuments", "planUnderlay"]);
      if (updateActiveUnderlay(next, { opacity })) changeSceneLive(set, get, next);
    },

    setPlanUnderlayLayerHidden(layer, hidden) {
      const underlay = activePlan()?.underlay;
      if (underlay?.kind !== "dxf") return;
      // Taking the name out first prevents duplicates: hiding "A" in ["A", "B"] gives ["B", "A"].
      const others = (underlay.hiddenLayers ?? []).filter((name) => name !== layer);
      const hiddenLayers = hidden ? [...others, layer] : others;
      get().updatePlanUnderlay({ hiddenLayers });
    },

    startPlanCalibrate() {
      const { tool } = get();
      // A measuring tool stays in hand: the next thing to do with the new scale is to measure.
      const next = isMeasureTool(tool) ? tool : "select";
      set({ tool: next, ...toolFields({ kind: "calibration" }) });
    },

    cancelPlanCalibrate: () => set(toolFields(null)),

    addPlanCalibratePoint({ u, v }) {
      set({ planCalibratePoints: [...get().planCalibratePoints, { u, v }].slice(0, 2) });
    },

    applyPlanCalibrate(length) {
      const [first, second] = get().planCalibratePoints;
      const underlay = activePlan()?.underlay;
      // Written as !(length > 0) so that NaN is refused as well. The calibration then stays under
      // way with its points.
      if (!underlay || !first || !second || !(length > 0)) return;
      const transform = calibrateUnderlayTransform(underlay.transform, [first, second], length);
      commitScene(set, get, "front", (scene) => {
        const plan = activePlanDocument(scene);
        if (!plan || !underlayHasContent(underlay)) return false;
        resumeFirstScale(plan, get());
        scaleActivePlan(scene, { transform });
        fitSheetFrame(plan);
      });
      // Runs even if the callback above returned false, so the calibration ends in either case.
      set({ ...toolFields(null), userMessage: null });
    },

    setPlanBackgroundMoveMode(on) {
      if (!on) set(toolFields(null));
      else {
        const fields = toolFields({ kind: "backgroundMove" });
        set({ tool: "select", planBackgroundSelection: null, ...fields });
      }
    },

    movePlanBackground(du, dv) {
      const plan = activePlan();
      if (!plan || (du === 0 && dv === 0)) return;
      // Scale and rotation are kept; an origin of (10, 4) moved by (2, -1) becomes (12, 3).
      const { originX, originY, ...rest } = plan.underlay.transform;
      const transform = { ...rest, originX: originX + du, originY: originY + dv };
      get().updatePlanUnderlay({ transform, ...pageFrameOf(plan) });
    },

    rotatePlanBackground(degrees) {
      const plan = activePlan();
      // A missing plan makes bounds falsy too, so the check below covers both.
      const bounds = plan && underlayNativeBounds(plan.underlay);
      if (!bounds || !Number.isFinite(degrees)) return;
      const { minX, minY, maxX, maxY, transform } = bounds;
      // Brings the angle into 0 up to 360, as % keeps the sign: -90 becomes 270, and 450 becomes
      // 90.
      const angle = ((degrees % 360) + 360) % 360;
      const turned = rotateTransformAbout(transform, (minX + maxX) / 2, (minY + maxY) / 2, angle);
      get().updatePlanUnderlay({ transform: turned, ...pageFrameOf(plan) });
    },
  };
}

/** The page stays where it is while its background moves or turns under it. */
function pageFrameOf(plan: PlanDocument): Pick<UnderlayPatch, "sheetFrame"> {
  const sheetFrame = fixedSheetFrame(plan);
  // Without a fixed frame the patch gets no sheetFrame key at all, rather than one set to
  // undefined.
  return sheetFrame ? { sheetFrame } : {};
}
