/*
 * Adds, changes and removes the markup of sheets. Lasting edits end in `commitScene`, directly or
 * through the store's `editSheetItems`. A drag step builds the next scene with
 * `sceneWithSheetEdit` and passes it to `changeSceneLive`, or does nothing when there is no next
 * scene. Patches and moves go by way of `get()` to the actions for all sheet items, so the store
 * has to hold those as well.
 */
import { makeId } from "../../foundations/model/editing/ids";
import { nextTagChars } from "../../foundations/model/markup/annotation";
import { type DrawnMarkup, markupFromDrawing } from "../../foundations/model/markup/drawnMarkup";
import { stretchedPoints } from "../../foundations/model/markup/markupPatches";
import { sheetMarkup } from "../../foundations/model/markup/markupSurfaces";
import type { Id, SheetAnnotation } from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { editSheetItems, removeSheetItems, sceneWithSheetEdit } from "../model/itemEdits";
import { ensureSheetBook } from "../model/sheetBook";
import { activeSheetPage } from "../model/sheetPages";

type MarkupPatch = Partial<Omit<SheetAnnotation, "id">>;

/** Live changes are steps of a drag, which as a whole is one undo step. */
export interface SheetMarkupActions {
  /** Puts markup onto the active sheet page and selects it. */
  addSheetAnnotation(item: DrawnMarkup): Id;
  updateSheetAnnotation(id: Id, patch: MarkupPatch): void;
  updateSheetAnnotations(ids: readonly Id[], patch: MarkupPatch): void;
  /** An item that only gets another size keeps its shape within the new box. */
  updateSheetAnnotationLive(id: Id, patch: MarkupPatch): void;
  moveSheetAnnotation(id: Id, x: number, y: number): void;
  removeSheetAnnotation(id: Id): void;
}

export function createSheetMarkupActions(
  set: SetState,
  get: () => EditorStore,
): SheetMarkupActions {
  return {
    addSheetAnnotation(item) {
      const id = makeId("sheet-ann");
      commitScene(set, get, "front", (scene) => {
        const page = activeSheetPage(ensureSheetBook(scene));
        if (!page) return false;
        // Only tags on this page count, so lettering runs separately on each page.
        const tags = page.annotations.filter(({ annotationType }) => annotationType === "tag");
        const mark = markupFromDrawing(id, item, sheetMarkup);
        if (item.type === "tag")
          mark.tagChars = nextTagChars(tags.map((tag) => tag.tagChars ?? ""));
        // A leader end that came with the drawing is kept.
        if (item.type === "callout") mark.leaderEnd ??= defaultLeaderEnd(mark);
        page.annotations.push(mark);
      });
      get().select(id);
      return id;
    },

    updateSheetAnnotation(id, patch) {
      get().updateSheetAnnotations([id], patch);
    },

    updateSheetAnnotations(ids, patch) {
      // The ids go into one edit and so make one undo step; a call for each id would make several.
      get().editSheetItems({ annotations: { ids, patch } });
    },

    updateSheetAnnotationLive(id, patch) {
      const next = sceneWithSheetEdit(get().scene, (book) =>
        editSheetItems(book, {
          annotations: {
            ids: [id],
            // A function, because the stretched points depend on the present box of the item. The
            // patch is spread last, so points that it brings itself win over the stretched ones.
            patch: (item) => ({ ...stretchedPoints(item, patch), ...patch }),
          },
        }),
      );
      if (next) changeSceneLive(set, get, next);
    },

    moveSheetAnnotation(id, x, y) {
      get().moveSheetItemsLive([{ id, x, y }]);
    },

    removeSheetAnnotation(id) {
      commitScene(set, get, "front", (scene) => removeSheetItems(ensureSheetBook(scene), [id]));
    },
  };
}

/** From the middle of the box, down to the right. */
function defaultLeaderEnd({ w, h }: SheetAnnotation) {
  // A box of 2 by 1 gives u 1 and v -0.8. The minimums serve small or flat boxes: with a height of
  // 0, v is still -0.25, so the leader keeps a visible length. Down is negative, as y points up.
  return { u: Math.max(0.35, 0.5 * w), v: -Math.max(0.25, 0.8 * h) };
}
