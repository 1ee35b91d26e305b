/*
 * Store actions for the markup on a wall plate. Finished changes go through commitScene with the
 * "front" scope, and their edits give false when there is nothing to change. The steps of a drag
 * take another way: they edit a partial clone of the scene and pass it to changeSceneLive. Both
 * ways use editPlateItems for patches, so a patch means the same during a drag and after it.
 */
import { makeId } from "../../foundations/model/editing/ids";
import { reorderItems, type StackMove } from "../../foundations/model/editing/itemGroups";
import { type DrawnMarkup, markupFromDrawing } from "../../foundations/model/markup/drawnMarkup";
import { plateMarkup } from "../../foundations/model/markup/markupSurfaces";
import type { Id, SheetAnnotation } from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import {
  editPlateItems,
  type PlateItemsEdit,
  removePlateItems,
} from "../../store/model/plateEdits";
import { cloneSceneKeys } from "../../store/model/sceneClone";
import { wallplateById } from "../model/plateVersions";

export interface PlateMarkupActions {
  /** The item is in plate pixels. Gives its id. */
  addWallplateAnnotation(plateId: Id, item: DrawnMarkup): Id;
  updateWallplateAnnotation(plateId: Id, id: Id, patch: Partial<SheetAnnotation>): void;
  /** One move of a drag, which as a whole is one undo step. */
  updateWallplateAnnotationLive(plateId: Id, id: Id, patch: Partial<SheetAnnotation>): void;
  editWallplateAnnotations(
    plateId: Id,
    ids: readonly Id[],
    patch: PlateItemsEdit["annotationPatch"],
  ): void;
  reorderWallplateAnnotation(plateId: Id, id: Id, move: StackMove): void;
  deleteWallplateAnnotation(plateId: Id, id: Id): void;
}

export function createPlateMarkupActions(
  set: SetState,
  get: () => EditorStore,
): PlateMarkupActions {
  // Serves the action for one item and the one for many; a single id is wrapped in a list.
  function patchAnnotations(
    plateId: Id,
    annotations: readonly Id[],
    annotationPatch: PlateItemsEdit["annotationPatch"],
  ): void {
    commitScene(set, get, "front", (scene) =>
      editPlateItems(scene, plateId, { annotations, annotationPatch }),
    );
  }

  return {
    addWallplateAnnotation(plateId, item) {
      const id = makeId("pann");
      commitScene(set, get, "front", (scene) => {
        const plate = wallplateById(scene, plateId);
        if (!plate) return false;
        // Turns the drawn item into a stored one and evens out its size: a rectangle drawn
        // leftwards from x 100 with a width of -30 is kept as x 70 with a width of 30.
        plate.annotations.push(markupFromDrawing(id, item, plateMarkup));
      });
      get().setPlateSelection({ kind: "annotation", id });
      return id;
    },

    updateWallplateAnnotation: (plateId, id, patch) => patchAnnotations(plateId, [id], patch),

    updateWallplateAnnotationLive(plateId, id, patch) {
      // Only the wall plates are cloned, so the edit below must not touch any other part of the
      // scene.
      const next = cloneSceneKeys(get().scene, ["wallplates"]);
      // A patch that changes nothing does not reach the store.
      if (editPlateItems(next, plateId, { annotations: [id], annotationPatch: patch })) {
        changeSceneLive(set, get, next);
      }
    },

    editWallplateAnnotations: patchAnnotations,

    reorderWallplateAnnotation(plateId, id, move) {
      commitScene(set, get, "front", (scene) => {
        const plate = wallplateById(scene, plateId);
        // A plate that is not found gives false, the same answer as a reorder without effect.
        return plate !== undefined && reorderItems(plate.annotations, [id], move);
      });
    },

    deleteWallplateAnnotation(plateId, id) {
      commitScene(set, get, "front", (scene) => removePlateItems(scene, plateId, [id]));
    },
  };
}
