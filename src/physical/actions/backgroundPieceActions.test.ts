/*
 * Runs the background piece actions on the real editor store, with a small vector page as the
 * background of the plan. The tests read the page and the selection back after each action and
 * compare pieces as their stored strings. The page has 720 units to an inch, 10 per point, which
 * is how plan inches turn into the expected numbers. Undo steps are counted against the length of
 * `past`.
 */
import { beforeEach, expect, test } from "vitest";
import type { PdfVector } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { createNewScene } from "../../store/model/newScene";
import { activePlanDocument } from "../model/plans/planDocuments";
import { vectorPageUnderlay } from "../model/plans/underlays";

const store = () => editorStore.getState();
/**
 * Reads the page anew on each call, because an edit puts a new record in its place.
 */
const page = () => {
  const underlay = activePlanDocument(store().scene)?.underlay;
  if (underlay?.kind !== "pdfVector" || !underlay.pdfVector) throw new Error("No background.");
  return underlay.pdfVector;
};
const selectedIds = () => store().planBackgroundSelection?.ids;

/**
 * Two lines and a text at places 0 to 2, so the first piece that is added gets id 3.
 */
const drawing: PdfVector = {
  format: 1,
  unitsPerPt: 10,
  pageIndex: 0,
  width: 7200,
  height: 7200,
  styles: [{ stroke: "#000000", width: 1 }],
  pieces: ["0 M0 0L720 0", "0 M0 720L720 720", "0 T 0 0 100 0 200 Room"],
};

beforeEach(() => {
  store().loadScene(createNewScene());
  store().setActiveView("plan");
  store().setPlanUnderlay(vectorPageUnderlay(drawing, "Plan.pdf"));
  // Deleting, copying, drawing and placing pictures all refuse a locked background.
  store().updatePlanUnderlay({ locked: false });
});

test("pieces are selected, added and toggled; places without a piece do not count", () => {
  // The double 2 is dropped and the ids come back in ascending order.
  store().selectPlanBackgroundPieces([2, 1, 2]);
  expect(selectedIds()).toEqual([1, 2]);
  // From [1, 2], toggling takes 1 out and adds 0.
  store().selectPlanBackgroundPieces([1, 0], "toggle");
  expect(selectedIds()).toEqual([0, 2]);
  store().selectPlanBackgroundPieces([-1, 999]);
  expect(store().planBackgroundSelection).toBeNull();
});

test("a move in plan inches is one undo step, after which the old selection is void", () => {
  store().selectPlanBackgroundPieces([0]);
  // Counted here because the setup may have left steps of its own.
  const steps = store().past.length;
  store().movePlanBackgroundPieces(1, 0);
  expect(page().pieces[0]).toBe("0 M720 0L1440 0");
  expect(selectedIds()).toEqual([0]);
  expect(store().past).toHaveLength(steps + 1);

  // Undo brings back the earlier page record, which the selection was not made on, so the second
  // move finds nothing selected and changes nothing.
  store().undo();
  store().movePlanBackgroundPieces(1, 0);
  expect(page().pieces).toEqual(drawing.pieces);
});

test("a locked background keeps its pieces", () => {
  store().updatePlanUnderlay({ locked: true });
  // Locking stops edits but not selecting.
  store().selectPlanBackgroundPieces([0]);
  expect(store().deletePlanBackgroundPieces()).toBe(false);
  expect(store().editPlanBackgroundText(2, "Hall", 200)).toBe(false);
  expect(selectedIds()).toEqual([0]);
});

test("copies land a step to the lower right and are selected", () => {
  store().selectPlanBackgroundPieces([0]);
  expect(store().duplicatePlanBackgroundPieces()).toBe(true);
  expect(page().pieces[3]).toBe("0 M120 -120L840 -120");
  expect(selectedIds()).toEqual([3]);
});

test("a wide picture is centred in its box; a refused one leaves no undo step", () => {
  const placeInBox = (dataUrl: string) => {
    // An attempt uses up the waiting box even when it is refused, so each one sets a new box.
    editorStore.setState({ planBackgroundImageDraft: { x: 0, y: 0, w: 4, h: 4 } });
    return store().placePlanBackgroundImage(dataUrl, 2);
  };
  const steps = store().past.length;
  expect(placeInBox("https://example.com/a.png")).toBe(false);
  expect(store().past).toHaveLength(steps);
  expect(placeInBox("data:image/png;base64,AA")).toBe(true);
  // A picture twice as wide as high fills the 4 inches across and is 2 high, which leaves 1 inch
  // above and below: 720, 2880 and 1440 units.
  expect(page().pieces[3]).toMatch(/^\d I 0 720 2880 1440 0 img/);
  expect(store().planBackgroundImageDraft).toBeNull();
});

test("what is drawn on an open background becomes part of it, a tag does not", () => {
  // The negative width means the box was drawn from right to left; it covers x from 2 to 3, which
  // is 1440 to 2160 units.
  const box = { view: "plan", x: 3, y: 2, w: -1, h: 1 } as const;
  expect(store().addWorkspaceAnnotation({ ...box, type: "rect" })).toBeNull();
  expect(page().pieces[3]).toMatch(/^\d M1440 1440L2160 1440L2160 2160L1440 2160Z$/);
  expect(store().addWorkspaceAnnotation({ ...box, type: "tag" })).not.toBeNull();
  expect(page().pieces).toHaveLength(4);
});
