/*
 * Edits a wall and a plan through the store and checks which sides of a cropped frame follow.
 * Before each test a new wall, 2400 long under a ceiling of 240, gets a viewport, and its
 * uncropped frame is kept for the crops. The helpers read the store at each call, so what held
 * before an edit has to be kept first.
 */
import { beforeEach, expect, test } from "vitest";
import type { CropInsets, Id, SheetViewport } from "../../../../foundations/model/scene";
import { editorStore } from "../../../../store/editorStore";
import { viewportFrame } from "../viewportViewModel";

const store = editorStore.getState;
const viewport = () => store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
const frame = () => viewportFrame(store().scene, viewport());

let marker: { tagId: Id; wallElevationId: Id };
/** The viewport as it shows all of the wall, with sides of its own */
let whole: Partial<SheetViewport> & { frameWidth: number };

beforeEach(() => {
  store().newProject("Arena");
  marker = store().placePlanWallTag({
    ...{ planDocumentId: store().scene.planDocuments?.[0]?.id ?? "", viewKind: "elevation" },
    ...{ center: { x: 0, y: 0 }, bearingDeg: 0, width: 2400 },
  });
  store().setActiveWallElevationId(marker.wallElevationId);
  store().setCeiling({ height: 240 });
  store().addSheetViewport("elevation", { documentId: marker.wallElevationId });
  const { frame: paper, contentCenter } = frame();
  whole = { frameWidth: paper.w, frameHeight: paper.h, contentCenter };
});

/**
 * Sides that aren't named get an inset of 0, which leaves them open. The uncropped size and center
 * are set again with each crop.
 */
function crop(insets: Partial<CropInsets>): void {
  const cropInsets = { left: 0, bottom: 0, right: 0, top: 0, ...insets };
  store().updateSheetViewport(viewport().id, { ...whole, cropInsets });
}

test.each(["left", "right"] as const)(
  "a wall without its %s half goes on to show its end and its ceiling when these move away",
  (side) => {
    /** From the left end of the wall, which stays where it is in the room */
    const shown = () => {
      const { minU, maxU, minV, maxV } = frame().printedBounds;
      const { width = 0 } = store().scene.planDocuments?.[0]?.wallTags[0] ?? {};
      // Bounds count from the middle of the wall: with a length of 2400, its left end at -1200
      // becomes 0.
      return [minU + width / 2, maxU + width / 2, minV, maxV].map(Math.round);
    };
    // Half of the added length shifts the center, so one end stays: with 240 more, the marker runs
    // from -120 - 1320 = -1440 to -120 + 1320 = 1200, and 1200 was its end before.
    const build = (height: number, longer: number) => {
      const wall = { center: { x: -longer / 2, y: 0 }, width: 2400 + longer };
      store().setCeiling({ height });
      store().updatePlanWallTag(marker.tagId, wall);
    };
    crop({ [side]: whole.frameWidth / 2 });
    const before = shown();
    const { visible } = frame();
    build(384, 240);
    const [from = 0, to = 0, floor = 0, ceiling = 0] = before;
    expect(shown()).toEqual([from, to + (side === "left" ? 240 : 0), floor, ceiling + 144]);
    // The crop, where the other half goes on, keeps its place on paper.
    expect(frame().visible).toMatchObject({ x: expect.closeTo(visible.x), y: visible.y });
    build(240, 0);
    expect(shown()).toEqual(before);
  },
);

// The raised ceiling reaches the frame only when the updates of the version are accepted: 384 -
// 240 = 144, divided by the scale, in inches of paper.
test("the frame of a half follows the version that it shows, but not who looks around in it", () => {
  crop({ left: whole.frameWidth / 2 });
  const { visible } = frame();
  store().addElevationVersion(marker.wallElevationId);
  store().setCeiling({ height: 384 });
  expect(frame().visible).toEqual(visible);
  store().acceptAllElevationVersionUpdates(marker.wallElevationId);
  const { h } = frame().visible;
  expect(h - visible.h).toBeCloseTo(144 / viewport().scale);
  store().updateSheetViewport(viewport().id, { contentCenter: { u: 300, v: 90 } });
  expect(frame().visible.h).toBe(h);
});

test("a frame stays on its spot of the paper when another wall is chosen for it", () => {
  crop({ left: whole.frameWidth / 2 });
  const { visible } = frame();
  store().setSheetViewportSource(viewport().id, { wallElevationId: store().addWallElevation() });
  expect(frame().visible).toEqual(visible);
});

// The top is cut here, so the higher ceiling lies out of sight. Only the bottom is open, and the
// floor doesn't move.
test("a frame round a part of the wall stays", () => {
  crop({ left: 1, right: 1, top: 1 });
  const detail = frame();
  store().setCeiling({ height: 384 });
  expect(frame()).toEqual(detail);
});

// Three sides are open here, yet nothing follows: plans are exempt from it.
test("a plan without its title block stays when its next revision has larger paper", () => {
  store().applyPlanDrawingScale(96);
  store().updateSheetViewport(viewport().id, { view: "plan" });
  crop({ right: 1 });
  const plan = frame();
  store().setPlanPaper("ARCH-E", "landscape");
  expect(frame()).toEqual(plan);
});
