/*
 * Drags a marquee over a plan where a loudspeaker stands on a line of the background, and checks
 * which of the two is selected at the release. The background pieces are handed in through the
 * `piecesIn` callback, so the two rows differ only in what that callback returns: piece 0, or
 * nothing.
 */
import { expect, test } from "vitest";
import type { PdfVector } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { vectorPageUnderlay } from "../../model/plans/underlays";
import { renderPlanDocument } from "../../model/render/renderScene";
import { marqueeDrag } from "./marqueeDrag";
import type { CanvasPage } from "./useCanvasPage";

const store = editorStore.getState;

test.each([
  { edited: "the drawing", pieces: [], selected: 1 },
  { edited: "its background", pieces: [0], selected: 0 },
])("a frame around a loudspeaker on its seat takes what belongs to $edited", (row) => {
  store().newProject();
  store().setActiveView("plan");
  const seat: PdfVector = {
    ...{ format: 1, unitsPerPt: 10, pageIndex: 0, width: 7200, height: 7200 },
    ...{ styles: [{ stroke: "#000000" }], pieces: ["0 M0 0L720 0"] },
  };
  store().setPlanUnderlay({ ...vectorPageUnderlay(seat, "Plan.pdf"), locked: false });
  store().addComponentFromPartAt("generic-65", { view: "plan", u: 0, v: 0 });
  // The selection starts empty, so the counts at the end come from the frame alone.
  store().select(null);
  const [plan] = store().scene.planDocuments ?? [];
  if (!plan) throw new Error("No plan");
  const page: CanvasPage = {
    ...{ ...plan, ...renderPlanDocument(plan, plan.currentVersionId) },
    ...{ plan, textScale: 24, units: "ftIn", wallWidth: 0 },
  };

  const press = { at: { u: -100, v: -100 }, isAdditive: false };
  const frame = marqueeDrag(page, press, () => row.pieces);
  // `end` selects nothing unless a `move` came first. This frame surrounds 0, 0, where the
  // loudspeaker was placed.
  frame.move({ at: { u: 100, v: 100 }, scale: 1, shift: false, alt: false });
  frame.end?.();
  expect(store().selectedIds).toHaveLength(row.selected);
  expect(store().planBackgroundSelection?.ids ?? []).toEqual(row.pieces);
});
