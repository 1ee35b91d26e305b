/*
 * Runs the viewport drags against the real editor store and compares frames before and after. Each
 * test starts a new project, since the store is shared, then places a viewport, builds a drag from
 * it and calls move as the canvas would. Viewports and frames are read through small functions,
 * because a value fetched before a move would not show its effect.
 */
import { expect, test } from "vitest";
import type { SheetViewport } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { sceneInWork } from "../../../store/model/editScope";
import { viewportFrame } from "../../model/viewports/viewportViewModel";
import { viewportCropDrag, viewportResizeDrag } from "./sheetDrags";

/**
 * The getter itself, not a state: call it anew after each change.
 */
const store = editorStore.getState;

// Both presses are at (0, 0), so the pointer's place is also its travel.
test.each([
  ["its corner", (viewport: SheetViewport) => viewportResizeDrag(viewport, "ne", { u: 0, v: 0 })],
  ["its edge", (viewport: SheetViewport) => viewportCropDrag(viewport, "right", { u: 0, v: 0 })],
])(
  "a frame dragged at %s keeps its place while an older plan is open behind the sheet",
  (_, drag) => {
    store().newProject("Hall");
    const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
    const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 240 };
    const marker = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
    store().addSheetViewport("elevation", { documentId: marker.wallElevationId });
    // Noted before a version is added, so that the plan can be set back to it below.
    const first = store().scene.planDocuments?.[0]?.currentVersionId ?? "";
    store().addPlanVersion(planDocumentId);
    // Widens the tag from 240 to 360 between adding the version and going back to the first, so
    // the versions can differ in what the frame shows.
    store().updatePlanWallTag(marker.tagId, { center: { x: 60, y: 0 }, width: 360 });
    store().setPlanVersion(planDocumentId, first);
    store().setActiveView("sheet");

    const viewport = () => store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
    const frame = () => viewportFrame(sceneInWork(store().scene), viewport()).visible;
    const before = frame();
    const pointer = { at: { u: -0.25, v: 0 }, shift: false, scale: 96 };
    drag(viewport()).move(pointer as Parameters<ReturnType<typeof drag>["move"]>[0]);
    store().endChange();
    expect(frame().x).toBeCloseTo(before.x);
    // Leaves room for the quarter inch of the drag itself, but not for a jump to another width.
    expect(Math.abs(frame().w - before.w)).toBeLessThan(0.5);
  },
);

test("a frame that is cropped at one side still shows the text below its drawing", () => {
  store().newProject("Hall");
  store().setActiveView("elevation");
  store().addComponentFromPart("samsung-qb65c");
  store().addSheetViewport("elevation", { documentId: store().scene.wallElevations?.[0]?.id });
  const viewport = () => store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
  store().updateSheetViewport(viewport().id, { scale: 96 });
  const frame = () => viewportFrame(store().scene, viewport());
  const before = frame();
  // Without text below the drawing, the check of y and h would prove little.
  expect(before.drop).toBeGreaterThan(0);
  viewportCropDrag(viewport(), "left", { u: 0, v: 0 }).move({
    ...{ at: { u: 0.25, v: 0 }, shift: false, scale: 96 },
  } as Parameters<ReturnType<typeof viewportCropDrag>["move"]>[0]);
  store().endChange();
  // The left edge moves in by 0.25 and the right one stays: x 2 and w 6 would become 2.25 and
  // 5.75.
  const { x, y, w, h } = before.visible;
  expect(frame().visible).toMatchObject({ x: x + 0.25, y, w: expect.closeTo(w - 0.25), h });
});

test("a frame that is dragged back to its former size is true to scale again", () => {
  store().newProject("Hall");
  store().addSheetViewport("plan");
  const viewport = () => store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
  const { scale } = viewport();
  // One drag serves both moves. Travel counts from the press, not from the last move, so u = 0
  // means the starting size again.
  const drag = viewportResizeDrag(viewport(), "ne", { u: 0, v: 0 });
  for (const [u, isCustom] of [
    [1, true],
    [0, undefined],
  ] as const) {
    drag.move({ at: { u, v: 0 }, shift: false, scale: 96 } as Parameters<typeof drag.move>[0]);
    expect(viewport().scaleCustom).toBe(isCustom);
  }
  expect(viewport().scale).toBeCloseTo(scale);
});
