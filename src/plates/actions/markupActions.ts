import { makeId } from "../../foundations/model/editing/ids";
import { reorderItem, type StackMove } from "../../foundations/model/editing/itemGroups";
import type { Box } from "../../foundations/model/geometry/boxResize";
import { newSheetAnnotation } from "../../foundations/model/markup/annotation";
import type { AnnotationType, Id, SheetAnnotation, UvPoint } from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { cloneSceneKeys } from "../../store/model/sceneClone";
import { editPlateItems, type PlateItemsEdit, removePlateItems } from "../model/plateEdits";
import { wallplateById } from "../model/plateVersions";

/** A markup item as it was drawn, in plate pixels. Its box may have been drawn in any direction. */
export interface DrawnPlateMarkup
  extends Box,
    Pick<SheetAnnotation, "points" | "leaderEnd" | "leaderAttach" | "leaderCap"> {
  type: AnnotationType;
}

export interface PlateMarkupActions {
  addWallplateAnnotation(plateId: Id, item: DrawnPlateMarkup): Id;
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
  function patchAnnotations(
    plateId: Id,
    annotations: readonly Id[],
    annotationPatch: PlateItemsEdit["annotationPatch"],
  ): void {
    commitScene(set, get, (scene) =>
      editPlateItems(scene, plateId, { annotations, annotationPatch }),
    );
  }

  return {
    addWallplateAnnotation(plateId, item) {
      const id = makeId("pann");
      commitScene(set, get, (scene) => {
        const plate = wallplateById(scene, plateId);
        if (!plate) return false;
        plate.annotations.push(newMarkup(id, item));
      });
      get().setPlateSelection({ kind: "annotation", id });
      return id;
    },

    updateWallplateAnnotation: (plateId, id, patch) => patchAnnotations(plateId, [id], patch),

    updateWallplateAnnotationLive(plateId, id, patch) {
      const next = cloneSceneKeys(get().scene, ["wallplates"]);
      if (editPlateItems(next, plateId, { annotations: [id], annotationPatch: patch })) {
        changeSceneLive(set, get, next);
      }
    },

    editWallplateAnnotations: patchAnnotations,

    reorderWallplateAnnotation(plateId, id, move) {
      commitScene(set, get, (scene) => {
        const plate = wallplateById(scene, plateId);
        return plate !== undefined && reorderItem(plate.annotations, id, move);
      });
    },

    deleteWallplateAnnotation(plateId, id) {
      commitScene(set, get, (scene) => removePlateItems(scene, plateId, [id]));
    },
  };
}

/** Smaller boxes could not be taken hold of. */
const MIN_SIDE = 4;

function newMarkup(id: Id, { type, x, y, w, h, ...drawn }: DrawnPlateMarkup): SheetAnnotation {
  const box = {
    x: Math.min(x, x + w),
    y: Math.min(y, y + h),
    w: Math.max(MIN_SIDE, Math.abs(w)),
    h: Math.max(MIN_SIDE, Math.abs(h)),
  };
  const { leaderEnd, leaderAttach, leaderCap = type === "callout" ? "arrow" : undefined } = drawn;
  const points = drawn.points ?? (isLine(type) ? levelLine(box) : undefined);
  const props = { points, leaderEnd, leaderAttach, leaderCap };
  const given = Object.fromEntries(Object.entries(props).filter(([, value]) => value));
  return newSheetAnnotation({ id, type, ...box, props: given });
}

function isLine(type: AnnotationType): boolean {
  return type === "line" || type === "arrow";
}

/** Points count from the corner of the box. */
function levelLine({ w, h }: Box): UvPoint[] {
  return [
    { u: 0, v: h / 2 },
    { u: w, v: h / 2 },
  ];
}
