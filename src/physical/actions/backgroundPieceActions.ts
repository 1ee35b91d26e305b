/*
 * Selects and edits single pieces of the vector page that lies behind the active plan. Each edit
 * builds a new page record with the helpers of the pdf model and passes it to commitPage, which
 * stores it as one undo step and ties the selection to that record. The actions share
 * selectedPieces, which ignores a selection made on any other record. Copies, drawn marks and
 * pictures all go through addPieces, which selects what it has added. Edits that would change
 * nothing return early, so they leave no undo step.
 */
import { isImageDataUrl } from "../../foundations/model/files/bridgeContract";
import type { Box } from "../../foundations/model/geometry/boxes";
import type { Similarity } from "../../foundations/model/geometry/paths";
import type { PdfVector, SceneComponent } from "../../foundations/model/scene";
import { pointsPerInch } from "../../foundations/model/text/textSizes";
import { commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { backgroundMarkPieces } from "../model/pdf/markPieces";
import type { PieceSet } from "../model/pdf/pdfVector";
import {
  appendPieces,
  deletePieces,
  editTextPiece,
  type PieceLook,
  planDeltaToUnderlay,
  restylePieces,
  transformPieces,
  translatePieces,
} from "../model/pdf/pieceEdits";
import {
  backgroundClipOf,
  backgroundPasteCentre,
  imagePieceSet,
  placeBackgroundClip,
  sortedIds,
} from "../model/pdf/pieceSets";
import { updateActiveUnderlay } from "../model/plans/planBackgrounds";
import { activePlanDocument } from "../model/plans/planDocuments";
import {
  drawsIntoPlanBackground,
  isVectorUnderlay,
  type VectorUnderlay,
} from "../model/plans/underlays";

/**
 * Edits the pieces of the active plan's vector background. The selection belongs to one very page
 * record: after an undo, or on another plan, it counts as empty.
 */
export interface BackgroundPieceActions {
  /**
   * Null clears the selection. Ids are places in the list of pieces of the current page.
   */
  selectPlanBackgroundPieces(ids: readonly number[] | null, mode?: PieceSelectionMode): void;
  /** By plan inches */
  movePlanBackgroundPieces(du: number, dv: number): void;
  /** In units of the page */
  transformPlanBackgroundPieces(map: Similarity): void;
  restylePlanBackgroundPieces(look: PieceLook): void;
  /** False when nothing was deleted. */
  deletePlanBackgroundPieces(): boolean;
  /** False when nothing was selected; else the copies are. */
  duplicatePlanBackgroundPieces(): boolean;
  /** False when the text stays as it was. The width is that of the new text, in units. */
  editPlanBackgroundText(id: number, text: string, width: number): boolean;
  /** Puts markup into the background, in the box as drawn; false when it must be an item. */
  drawIntoPlanBackground(markup: SceneComponent, frame: Box): boolean;
  /** Puts a picture into the box that waits for one. */
  placePlanBackgroundImage(dataUrl: string, aspect: number): boolean;
  cancelPlanBackgroundImage(): void;
}

type PieceSelectionMode = "replace" | "add" | "toggle";

/**
 * Spread into the store whenever pieces get selected, so that items and background pieces are not
 * selected at the same time.
 */
const noOtherSelection = {
  selectedIds: [],
  selectionReferenceId: null,
  selectedPlanWallTagId: null,
};

export function createBackgroundPieceActions(
  set: SetState,
  get: () => EditorStore,
): BackgroundPieceActions {
  // Null when the active plan has no background or one that is not a vector page.
  function activeBackground(): VectorUnderlay | null {
    const underlay = activePlanDocument(get().scene)?.underlay;
    return isVectorUnderlay(underlay) ? underlay : null;
  }

  function selectedPieces(): { underlay: VectorUnderlay; ids: number[] } | null {
    const underlay = activeBackground();
    const selection = get().planBackgroundSelection;
    // Compares by identity, not by content: after an undo or a change of plan the page is another
    // object, and the old ids could point at other pieces.
    if (!underlay || !selection || selection.vector !== underlay.pdfVector) return null;
    return { underlay, ids: selection.ids };
  }

  /** One undo step to a new page record, on which these pieces are selected. */
  function commitPage(pdfVector: PdfVector, ids: number[] | null): void {
    // The same object goes into the scene and into the selection. A copy in either place would
    // make selectedPieces treat the selection as void.
    commitScene(set, get, "front", (scene) => updateActiveUnderlay(scene, { pdfVector }));
    set({ planBackgroundSelection: ids && { vector: pdfVector, ids } });
  }

  function addPieces({ pdfVector }: VectorUnderlay, pieces: PieceSet): boolean {
    const { vector, ids } = appendPieces(pdfVector, pieces);
    // Without this an empty set of pieces would still cost an undo step.
    if (ids.length === 0) return false;
    commitPage(vector, ids);
    // The new pieces take over the selection, so items on the plan lose theirs.
    set(noOtherSelection);
    return true;
  }

  return {
    selectPlanBackgroundPieces(ids, mode = "replace") {
      const vector = activeBackground()?.pdfVector;
      if (!vector || !ids) {
        set({ planBackgroundSelection: null });
        return;
      }
      // Adding and toggling start from the valid selection; one from an older page record counts
      // as empty here.
      const chosen = combineIds(selectedPieces()?.ids ?? [], ids, mode);
      // Sorts the ids, drops doubles and leaves out places beyond the page: with three pieces, -1
      // and 999 leave nothing.
      const next = sortedIds(chosen, vector.pieces.length);
      const isEmpty = next.length === 0;
      // An empty result clears only the background selection; selected items keep theirs.
      set({
        planBackgroundSelection: isEmpty ? null : { vector, ids: next },
        ...(!isEmpty && noOtherSelection),
      });
    },

    movePlanBackgroundPieces(du, dv) {
      const selected = selectedPieces();
      // A drag that ends where it began leaves no undo step.
      if (!selected || (du === 0 && dv === 0)) return;
      const { underlay, ids } = selected;
      // The pieces are stored in page units, so the offset has to be converted first: with 720
      // units to a plan inch, a move by 1 becomes 720.
      const offset = planDeltaToUnderlay(underlay.transform, du, dv);
      commitPage(translatePieces(underlay.pdfVector, ids, offset), ids);
    },

    transformPlanBackgroundPieces(map) {
      const selected = selectedPieces();
      if (!selected || selected.underlay.locked || !changesAnything(map)) return;
      commitPage(transformPieces(selected.underlay.pdfVector, selected.ids, map), selected.ids);
    },

    restylePlanBackgroundPieces(look) {
      const selected = selectedPieces();
      if (!selected) return;
      commitPage(restylePieces(selected.underlay.pdfVector, selected.ids, look), selected.ids);
    },

    deletePlanBackgroundPieces() {
      const selected = selectedPieces();
      if (!selected || selected.underlay.locked) return false;
      // The ids are places in the list, which shift when pieces go, so no selection is carried
      // over.
      commitPage(deletePieces(selected.underlay.pdfVector, selected.ids), null);
      return true;
    },

    duplicatePlanBackgroundPieces() {
      const selected = selectedPieces();
      const isOnPlan = get().scene.view.active === "plan";
      if (!selected || selected.underlay.locked || !isOnPlan) return false;
      const { pdfVector, transform } = selected.underlay;
      const clip = backgroundClipOf(pdfVector, selected.ids, transform);
      if (!clip) return false;
      const target = { transform, unitsPerPt: pdfVector.unitsPerPt };
      // The copies land beside the originals: a line from 0 0 to 720 0 on a page with 720 units to
      // the inch is repeated from 120 -120 to 840 -120.
      const centre = backgroundPasteCentre(clip, target, 1);
      return addPieces(selected.underlay, placeBackgroundClip(clip, target, centre));
    },

    editPlanBackgroundText(id, text, width) {
      const underlay = activeBackground();
      if (!underlay || underlay.locked) return false;
      const next = editTextPiece(underlay.pdfVector, id, { text, width });
      // An unchanged record means that there was nothing to edit, so no undo step is made.
      if (next === underlay.pdfVector) return false;
      // Has to be read before the commit, which replaces the page the selection belongs to.
      // Editing piece 2 keeps a selection of [0, 2], but turns [0] into [2].
      const ids = selectedPieces()?.ids;
      commitPage(next, ids?.includes(id) ? ids : [id]);
      return true;
    },

    drawIntoPlanBackground({ annotation, textSize }, frame) {
      const underlay = activeBackground();
      // A hidden background takes no marks either; the false tells the caller to keep the markup
      // as an item of its own.
      if (!underlay || underlay.locked || !underlay.visible || !annotation) return false;
      const { annotationType, createdInView } = annotation;
      const isForPlan = createdInView === "plan";
      if (!isForPlan || !drawsIntoPlanBackground(annotationType, annotation)) return false;

      const { transform, pdfVector } = underlay;
      // Texts get their size on the paper of the background, whatever the scale of the plan.
      const textScale = transform.scale * pdfVector.unitsPerPt * pointsPerInch;
      const mark = { mark: annotation, frame: uprightBox(frame), textSize, textScale };
      return addPieces(underlay, backgroundMarkPieces(mark, transform));
    },

    placePlanBackgroundImage(dataUrl, aspect) {
      const draft = get().planBackgroundImageDraft;
      // Cleared before any check, so a refused picture also ends the waiting for one.
      set({ planBackgroundImageDraft: null });
      const underlay = activeBackground();
      if (!draft || !underlay || underlay.locked || !underlay.visible) return false;
      if (!isImageDataUrl(dataUrl)) return false;
      // Zero, a negative number, NaN or infinity would spoil the division below, so such a picture
      // is treated as square.
      const ratio = Number.isFinite(aspect) && aspect > 0 ? aspect : 1;
      // The largest size of this ratio that fits the box. In a box of 4 by 4 a ratio of 2 gives 4
      // by 2, and a ratio of 0.5 gives 2 by 4.
      const w = Math.min(draft.w, draft.h * ratio);
      const h = w / ratio;
      const box = { x: draft.x + (draft.w - w) / 2, y: draft.y + (draft.h - h) / 2, w, h };
      return addPieces(underlay, imagePieceSet(dataUrl, box, underlay.transform));
    },

    cancelPlanBackgroundImage() {
      // Leaves the store alone when no box is waiting, so its listeners are not woken for nothing.
      if (get().planBackgroundImageDraft) set({ planBackgroundImageDraft: null });
    },
  };
}

/** A box may have been drawn from any of its corners. */
function uprightBox({ x, y, w, h }: Box): Box {
  // An x of 3 with a width of -1 becomes an x of 2 with a width of 1; the height works the same
  // way.
  return { x: Math.min(x, x + w), y: Math.min(y, y + h), w: Math.abs(w), h: Math.abs(h) };
}

/**
 * May return doubles and ids in any order; the caller has them sorted and checked against the
 * page.
 */
function combineIds(
  current: readonly number[],
  given: readonly number[],
  mode: PieceSelectionMode,
): number[] {
  if (mode === "replace") return [...given];
  if (mode === "add") return [...current, ...given];
  const next = new Set(current);
  // `delete` tells whether the id was there, so one pass both removes and adds. The inner set
  // makes a double id count once; otherwise [1, 1] would toggle twice and change nothing.
  for (const id of new Set(given)) if (!next.delete(id)) next.add(id);
  return [...next];
}

/**
 * Turns away maps that hold NaN or infinity, maps with a and b both 0, and those that leave
 * everything in place.
 */
function changesAnything({ a, b, tx, ty }: Similarity): boolean {
  const isSound = [a, b, tx, ty].every(Number.isFinite) && Math.hypot(a, b) > 0;
  // Rounding rarely gives exactly 1 and 0, hence the small tolerances; without them a drag back to
  // its start would still cost an undo step.
  const stays = Math.abs(a - 1) < 1e-9 && Math.abs(b) < 1e-9;
  return isSound && !(stays && Math.abs(tx) < 1e-6 && Math.abs(ty) < 1e-6);
}
