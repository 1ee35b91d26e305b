/*
 * Creates, patches, moves and resizes annotations on a schematic page, along two routes. Adding
 * and general edits go through `commitScene`, whose callback edits the scene it is handed. Drag
 * steps go through `changeLive`, which reads the current scene from the store, builds a new page
 * around one replaced annotation and passes it to `changeSceneLive`. Each live step therefore
 * starts from the result of the step before, not from the start of the drag.
 */
import { makeId } from "../../foundations/model/editing/ids";
import type { Box } from "../../foundations/model/geometry/boxes";
import { type DrawnMarkup, markupFromDrawing } from "../../foundations/model/markup/drawnMarkup";
import { pinnedLeader } from "../../foundations/model/markup/drawnPaths";
import { stretchedPoints } from "../../foundations/model/markup/markupPatches";
import { schematicMarkup } from "../../foundations/model/markup/markupSurfaces";
import type { Id, SheetAnnotation } from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import {
  editedSchematicPage,
  patchSchematicPage,
  withSchematicPage,
} from "../model/pages/schematicPages";
import { editMarkup, type MarkupEdit } from "../model/pages/selectionEdits";

type MarkupPatch = Partial<SheetAnnotation>;

/** Markup of the active page. Live changes are steps of a drag, which as a whole is one undo step. */
export interface SchematicMarkupActions {
  addSchematicAnnotation(item: DrawnMarkup): Id;
  /** An item that only gets another size keeps its shape within the new box. */
  updateSchematicAnnotation(id: Id, patch: MarkupPatch): void;
  updateSchematicAnnotationLive(id: Id, patch: MarkupPatch): void;
  moveSchematicAnnotation(id: Id, x: number, y: number): void;
  /** A callout goes on pointing at the same place. */
  resizeSchematicAnnotation(id: Id, box: Box): void;
  editSchematicAnnotations(ids: readonly Id[], patch: MarkupEdit): void;
}

export function createSchematicMarkupActions(
  set: SetState,
  get: () => EditorStore,
): SchematicMarkupActions {
  function changeLive(id: Id, patchFor: (item: SheetAnnotation) => MarkupPatch): void {
    const { scene } = get();
    const page = scene.schematic;
    const item = page?.annotations.find((annotation) => annotation.id === id);
    if (!page || !item) return;
    const patch = patchFor(item);
    const keys = Object.keys(patch) as (keyof MarkupPatch)[];
    // Compares by identity, so an empty patch or unchanged numbers stop here, while a newly built
    // `points` array counts as a change even with equal contents.
    if (keys.every((key) => patch[key] === item[key])) return;
    const annotations = page.annotations.map((annotation) =>
      annotation === item ? { ...item, ...patch } : annotation,
    );
    changeSceneLive(set, get, withSchematicPage(scene, patchSchematicPage(page, { annotations })));
  }

  return {
    addSchematicAnnotation(item) {
      const id = makeId("mann");
      commitScene(set, get, "front", (scene) => {
        editedSchematicPage(scene).annotations.push(markupFromDrawing(id, item, schematicMarkup));
      });
      get().selectSchematic(id);
      return id;
    },

    updateSchematicAnnotation(id, patch) {
      // A patch that brings its own `points` is applied as it is; stretching them to the new size
      // as well would overwrite them.
      const resizes = !patch.points && (patch.w !== undefined || patch.h !== undefined);
      get().editSchematicAnnotations([id], (item) =>
        resizes ? { ...patch, ...stretchedPoints(item, patch) } : patch,
      );
    },

    updateSchematicAnnotationLive(id, patch) {
      changeLive(id, () => patch);
    },

    moveSchematicAnnotation(id, x, y) {
      changeLive(id, () => ({ x, y }));
    },

    resizeSchematicAnnotation(id, { x, y, ...size }) {
      const { leastResized } = schematicMarkup;
      // Only the size is raised to the minimum, `x` and `y` stay as given, so a box that is too
      // small grows right and down from its corner.
      const w = Math.max(leastResized.w, size.w);
      const h = Math.max(leastResized.h, size.h);
      changeLive(id, (item) => {
        // How far the middle of the box shifts: from x 0, w 100 to x 0, w 140 it goes from 50 to
        // 70, so `du` is 20. A resize about the middle gives 0 for both and leaves the leader out.
        const du = x + w / 2 - (item.x + item.w / 2);
        const dv = y + h / 2 - (item.y + item.h / 2);
        return {
          ...{ x, y, w, h },
          ...stretchedPoints(item, { w, h }),
          ...((du !== 0 || dv !== 0) && pinnedLeader(item, { du, dv }, false)),
        };
      });
    },

    editSchematicAnnotations(ids, patch) {
      commitScene(set, get, "front", (scene) => editMarkup(scene, ids, patch));
    },
  };
}
