import type { Id, Scene } from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState, sceneBeforeChange } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { unlinkLostComponents } from "../../store/model/deleteCascade";
import { showPage } from "../../store/model/panePages";
import { cloneSceneKeys, physicalCloneKeys } from "../../store/model/sceneClone";
import { makeRoomOfPage } from "../model/plans/planCalibration";
import { activePlanDocument, planDocumentById } from "../model/plans/planDocuments";
import { moveItemsToTheirWalls } from "../model/walls/wallChanges";
import {
  assignWallTagElevation,
  deleteWallTag,
  type NewWallTag,
  placeWallTag,
  updateWallTag,
  type WallTagPatch,
} from "../model/walls/wallTagEdits";
import {
  hasNews,
  resyncPlanWallTags,
  syncStatusText,
  syncWallTag,
} from "../model/walls/wallTagSync";
import { findWallTag } from "../model/walls/wallTags";

/** Wall tags on plans, which lead to elevations and tie the items of both together. */
export interface WallTagActions {
  /** Shows the plan alone, with the new tag selected. Fails when plan or elevation don't exist. */
  placePlanWallTag(tag: NewWallTag): { tagId: Id; wallElevationId: Id };
  /** Within a gesture live, else an edit of its own */
  updatePlanWallTag(tagId: Id, patch: WallTagPatch): void;
  /**
   * The end of every gesture: items that now stand in front of a tagged wall enter its elevation,
   * and those that came there from another such wall leave the elevation of that one.
   * While a tag or an item is being dragged, whatever it only passes by stays out.
   */
  settlePlanDrag(): void;
  /** Gives a sentence on what was added. */
  syncPlanWallTagContents(tagId: Id): string;
  /** Ends the selection of background pieces: the delete key takes one or the other. */
  selectPlanWallTag(tagId: Id | null): void;
  /** Without an elevation, or with "__new__", the tag gets a new one. */
  assignPlanWallTagElevation(tagId: Id, elevationId?: Id | null): void;
  removePlanWallTag(tagId: Id, options?: { deleteElevation?: boolean }): void;
}

export function createWallTagActions(set: SetState, get: () => EditorStore): WallTagActions {
  return {
    placePlanWallTag(options) {
      let placed = { tagId: "", wallElevationId: "" };
      commitScene(set, get, (scene) => {
        const plan = planDocumentById(scene, options.planDocumentId);
        if (plan) makeRoomOfPage(scene, plan);
        const { tag, elev } = placeWallTag(scene, options);
        placed = { tagId: tag.id, wallElevationId: elev.id };
        Object.assign(scene.view, {
          layout: "single",
          panes: ["plan"],
          activePaneIndex: 0,
          active: "plan",
        });
        showPage(scene, "plan", tag.planDocumentId);
      });
      get().selectPlanWallTag(placed.tagId);
      return placed;
    },

    updatePlanWallTag(tagId, patch) {
      if (!findWallTag(get().scene, tagId)) return;
      if (sceneBeforeChange()) {
        const next = cloneSceneKeys(get().scene, physicalCloneKeys);
        updateWallTag(next, tagId, patch);
        changeSceneLive(set, get, next);
        return;
      }
      commitScene(set, get, (scene) => {
        if (updateWallTag(scene, tagId, patch)) syncWallTag(scene, tagId, { updatePoses: false });
      });
    },

    settlePlanDrag() {
      const { scene } = get();
      const before = sceneBeforeChange();
      if (!before || before.planDocuments === scene.planDocuments) return;
      const next = cloneSceneKeys(scene, physicalCloneKeys);
      const moved = movedPlanItems(before, next, get().selectedIds);
      const changes = [
        moveItemsToTheirWalls(next, moved),
        ...(next.planDocuments ?? []).map((plan) =>
          resyncPlanWallTags(next, plan, { updatePoses: false }),
        ),
      ];
      if (!changes.includes(true)) return;
      changeSceneLive(set, get, next);
      if (conduitCount(next) < conduitCount(scene)) {
        const userMessage =
          "Conduits that led back to the other wall were deleted. Undo brings them back.";
        set({ userMessage });
      }
    },

    syncPlanWallTagContents(tagId) {
      let status = "";
      commitScene(set, get, (scene) => {
        const result = syncWallTag(scene, tagId);
        status = syncStatusText(result);
        return hasNews(result);
      });
      return status;
    },

    selectPlanWallTag(tagId) {
      set({ selectedPlanWallTagId: tagId, ...(tagId && { planBackgroundSelection: null }) });
    },

    assignPlanWallTagElevation(tagId, elevationId) {
      commitScene(set, get, (scene) => assignWallTagElevation(scene, tagId, elevationId));
    },

    removePlanWallTag(tagId, options) {
      commitScene(set, get, (scene) => {
        if (!findWallTag(scene, tagId)) return false;
        deleteWallTag(scene, tagId, options);
        unlinkLostComponents(scene, get().scene);
      });
      if (get().selectedPlanWallTagId === tagId) set({ selectedPlanWallTagId: null });
    },
  };
}

function conduitCount({ wallElevations = [] }: Scene): number {
  return wallElevations.reduce((count, { connections }) => count + connections.length, 0);
}

/** What the user moved on the plan itself: a tag that carries its items takes them nowhere else. */
function movedPlanItems(before: Scene, now: Scene, selectedIds: readonly Id[]): Id[] {
  if (now.view.active !== "plan") return [];
  const placeIn = (scene: Scene, id: Id) => {
    const item = activePlanDocument(scene)?.components.find((component) => component.id === id);
    return JSON.stringify(item?.placement);
  };
  return selectedIds.filter((id) => placeIn(before, id) !== placeIn(now, id));
}
