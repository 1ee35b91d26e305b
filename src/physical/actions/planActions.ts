import { repinViewports } from "../../foundations/model/paper/viewports";
import type { Id, PlanDocument, Scene } from "../../foundations/model/scene";
import {
  commitScene,
  type GetState,
  type SetState,
  updateSceneWithoutHistory,
} from "../../store/commit";
import {
  activePageOf,
  isPageOfView,
  normalizePanePages,
  showPage,
} from "../../store/model/panePages";
import {
  addBlankPlanDocument,
  appendPlanVersion,
  deletePlanDocument,
  dropPlanVersion,
  relabelPlanVersion,
  switchPlanVersion,
  syncActivePlanUnderlay,
} from "../model/plans/planDocuments";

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
}

// biome-ignore lint/suspicious/noConfusingVoidType: as `SceneEdit`
type PlanEdit = (plan: PlanDocument, scene: Scene) => void | boolean;

export function createPlanActions(set: SetState, get: GetState): PlanActions {
  function editPlan(id: Id | null, edit: PlanEdit) {
    commitScene(set, get, (scene) => {
      const plan = scene.planDocuments?.find((entry) => entry.id === id);
      if (!plan || edit(plan, scene) === false) return false;
      syncActivePlanUnderlay(scene);
    });
  }

  return {
    setActivePlanDocumentId(id) {
      if (!isPageOfView(get().scene, "plan", id)) return;
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "plan", id));
    },

    addPlanDocument(name) {
      let id = "";
      commitScene(set, get, (scene) => {
        // Panes that show a plan go on showing it: the new one is active at once.
        normalizePanePages(scene);
        id = addBlankPlanDocument(scene, name);
        showPage(scene, "plan", id);
      });
      return id;
    },

    renamePlanDocument(id, name) {
      const trimmed = name.trim();
      if (!trimmed) return;
      editPlan(id, (plan) => {
        plan.name = trimmed;
      });
    },

    removePlanDocument(id) {
      commitScene(set, get, (scene) => deletePlanDocument(scene, id));
    },

    addPlanVersion(planId) {
      let versionId: Id | null = null;
      editPlan(planId ?? activePageOf(get().scene, "plan"), (plan) => {
        versionId = appendPlanVersion(plan).id;
      });
      return versionId;
    },

    setPlanVersion(planId, versionId) {
      editPlan(planId, (plan) => switchPlanVersion(plan, versionId));
    },

    renamePlanVersion(planId, versionId, label) {
      editPlan(planId, (plan) => relabelPlanVersion(plan, versionId, label));
    },

    removePlanVersion(planId, versionId) {
      editPlan(planId, (plan, scene) => {
        if (!dropPlanVersion(plan, versionId)) return false;
        repinViewports(scene, { from: versionId, to: plan.currentVersionId }, (viewport) => {
          const shown = viewport.planDocumentId ?? activePageOf(scene, "plan");
          return viewport.view === "plan" && shown === planId;
        });
      });
    },
  };
}
