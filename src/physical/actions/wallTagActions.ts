/*
 * Builds the store's actions for wall tags, which wrap the edits of the model in commits and then
 * settle what lies outside the scene: the selection and the message to the user. An edit goes
 * through `commitScene` with the scope "project" or "front", and its callback works on the scene
 * it is given. While a gesture is open, an update goes into the live scene instead, and the
 * gesture makes the undo step. Messages come from comparing the scene of before with that of
 * after, so the former has to be read ahead of the commit.
 */
import type { Id } from "../../foundations/model/scene";
import {
  changeSceneLive,
  commitScene,
  type GetState,
  type SetState,
  sceneBeforeChange,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { showPage } from "../../store/model/panePages";
import { cloneSceneParts } from "../../store/model/sceneClone";
import { updateByWallTag, updateStatusText } from "../model/agreement/wallTagUpdates";
import { lostConduitsMessage } from "../model/components/lostConduits";
import { makeRoomOfPage } from "../model/plans/planCalibration";
import { planDocumentById } from "../model/plans/planDocuments";
import {
  assignWallTagElevation,
  deleteWallTag,
  emptiedWallText,
  type NewWallTag,
  placeWallTag,
  sharedItemsText,
  updateWallTag,
  type WallTagPatch,
} from "../model/wallTags/wallTagEdits";
import { findWallTag } from "../model/wallTags/wallTags";

/** Wall tags on plans, which lead to elevations and tie the items of both together. */
export interface WallTagActions {
  /** Shows the plan alone, with the new tag selected. Fails when plan or elevation don't exist. */
  placePlanWallTag(tag: NewWallTag): { tagId: Id; wallElevationId: Id };
  /** Within a gesture live, else an edit of its own */
  updatePlanWallTag(tagId: Id, patch: WallTagPatch): void;
  /** Gives a sentence on what was added. */
  syncPlanWallTagContents(tagId: Id): string;
  /** Ends the selection of background pieces: the delete key takes one or the other. */
  selectPlanWallTag(tagId: Id | null): void;
  /** Without an elevation, or with "__new__", the tag gets a new one. */
  assignPlanWallTagElevation(tagId: Id, elevationId?: Id | null): void;
  /**
   * With `deleteElevation` the edit is committed for the whole project, without it just for the
   * front.
   */
  removePlanWallTag(tagId: Id, options?: { deleteElevation?: boolean }): void;
}

export function createWallTagActions(set: SetState, get: GetState<EditorStore>): WallTagActions {
  return {
    placePlanWallTag(options) {
      const placed = commitScene(set, get, "project", (scene) => {
        const plan = planDocumentById(scene, options.planDocumentId);
        // The page is made ready before the tag is put on it. An unknown plan skips this, and the
        // placing then fails.
        if (plan) makeRoomOfPage(scene, plan);
        const { tag, elev } = placeWallTag(scene, options);
        // With a single pane left, the active index has to be 0, or it could point past the end of
        // the list.
        Object.assign(scene.view, {
          layout: "single",
          panes: ["plan"],
          activePaneIndex: 0,
          active: "plan",
        });
        showPage(scene, "plan", tag.planDocumentId);
        return { tagId: tag.id, wallElevationId: elev.id };
      });
      // Both calls need the tag to be in the store, so they come after the commit.
      get().openVersionWith(options.planDocumentId, placed.tagId);
      get().selectPlanWallTag(placed.tagId);
      return placed;
    },

    updatePlanWallTag(tagId, patch) {
      // An unknown tag ends here, before a live change or a commit is made.
      if (!findWallTag(get().scene, tagId)) return;
      if (sceneBeforeChange()) {
        // `updateWallTag` writes into the scene it gets, so a live step works on a copy in which
        // the parts of this tag are cloned.
        const next = cloneSceneParts(get().scene, { wallTags: [tagId] });
        updateWallTag(next, tagId, patch);
        changeSceneLive(set, get, next);
      } else {
        commitScene(set, get, "front", (scene) => updateWallTag(scene, tagId, patch));
      }
    },

    syncPlanWallTagContents(tagId) {
      // Read with the same scope as the scene after the commit, so that the two can be compared.
      const { scene: before } = get("project");
      commitScene(set, get, "project", (scene) => updateByWallTag(scene, tagId));
      return updateStatusText(get("project").scene, before, tagId);
    },

    selectPlanWallTag(tagId) {
      // Spreading null adds nothing: ending the tag's selection leaves that of the background as
      // it is.
      set({ selectedPlanWallTagId: tagId, ...(tagId && { planBackgroundSelection: null }) });
    },

    assignPlanWallTagElevation(tagId, elevationId) {
      const { scene: before } = get("project");
      commitScene(set, get, "project", (scene) =>
        assignWallTagElevation(scene, tagId, elevationId),
      );
      const { scene: after } = get("project");
      // One message at most, the first that applies: lost conduits come before an emptied wall,
      // and that before shared items. If there is none, an earlier message stays.
      const userMessage =
        lostConduitsMessage(before, after) ??
        emptiedWallText(before, after, tagId) ??
        sharedItemsText(before, after, tagId);
      if (userMessage) set({ userMessage });
    },

    removePlanWallTag(tagId, options) {
      const { scene: before } = get();
      const scope = options?.deleteElevation ? "project" : "front";
      commitScene(set, get, scope, (scene) => {
        if (!findWallTag(scene, tagId)) return false;
        deleteWallTag(scene, tagId, options);
      });
      const userMessage = lostConduitsMessage(before, get().scene);
      if (userMessage) set({ userMessage });
      // Another tag's selection is kept. This one's must go, or its id would lead to nothing.
      if (get().selectedPlanWallTagId === tagId) set({ selectedPlanWallTagId: null });
    },
  };
}
