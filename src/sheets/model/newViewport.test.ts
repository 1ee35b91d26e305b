/*
 * Runs new viewports through the real editor store and measures the frames that result. The tests
 * cover the choice of scale, the message when a drawing does not fit, the places given by a click
 * or a drop, and a schematic too wide for a usual fit. Sizes are inches on a landscape sheet of 24
 * by 18, with y up.
 */
import { beforeEach, expect, test } from "vitest";
import type { SheetViewport } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { newSheetViewport } from "./newViewport";
import { viewportFrame } from "./viewports/viewportViewModel";

/**
 * Call this anew for each reading: a state kept from before an edit may not show that edit.
 */
const store = editorStore.getState;

// The store is shared by the tests of this module, so each one starts from a new project and sets
// the paper its numbers rely on.
beforeEach(() => {
  store().newProject("Hall");
  store().setSheetPageSize("ARCH-C");
  store().setSheetOrientation("landscape");
});

const wall = () => store().scene.activeWallElevationId ?? "";
const viewports = () => store().scene.sheet?.pages[0]?.viewports ?? [];
const frameOf = (viewport: SheetViewport) => viewportFrame(store().scene, viewport).frame;

test("a drawing is shown whole at its own scale, however full the sheet is", () => {
  store().setWallElevationDrawingScale(wall(), 12);
  for (let count = 0; count < 4; count++) store().addSheetViewport("elevation");
  for (const viewport of viewports()) {
    expect(viewport).toMatchObject({ scale: 12 });
    expect(viewport).not.toHaveProperty("frameWidth");
    const { x, y, w, h } = frameOf(viewport);
    // The frame must lie on the paper and leave the lowest 1.5 inches free.
    expect([x >= 0, y >= 1.5, x + w <= 24, y + h <= 18]).toEqual(Array(4).fill(true));
  }
  // No message, because the drawing fits at the scale it already has.
  expect(store().userMessage).toBeNull();
});

test("a drawing larger than the sheet is shown whole at the next usual scale, and the user is told", () => {
  store().setWallElevationDrawingScale(wall(), 1);
  const id = store().addSheetViewport("elevation");
  const told = "At 1″ = 1″ (full size) this drawing is larger than the sheet. It is shown at";
  expect(viewports()[0]).toMatchObject({ scale: 12 });
  expect(store().userMessage).toBe(`${told} 1″ = 1′-0″.`);

  // Spoils place, size and scale first, so that the reset has to work out 12 again and bring the
  // right edge back within 24 inches.
  store().updateSheetViewport(id, { x: 20, frameWidth: 3, frameHeight: 2, scale: 48 });
  store().resetSheetViewportLayout(id);
  const { x, w } = frameOf(viewports()[0] as SheetViewport);
  expect(viewports()[0]).toMatchObject({ scale: 12 });
  expect(x + w).toBeLessThanOrEqual(24);
});

test("viewports placed by a click keep clear of a block in the corner; dropped ones stay", () => {
  store().updateSheetTitleBlock({ style: "traditional" });
  store().createWallplate(false);
  for (let count = 0; count < 8; count++) store().addSheetViewport("plate");
  for (const viewport of viewports()) {
    const { x, y, w } = frameOf(viewport);
    // Each frame ends left of the block or starts above it; meeting one of the two is enough.
    expect(x + w <= 20.05 || y >= 1.95).toBe(true);
  }
  const dropped = newSheetViewport(store().scene, "id", { view: "plate", center: { x: 22, y: 1 } });
  // This place lies within the corner that the click placements above had to avoid.
  expect(dropped).toMatchObject({ x: 20.225, y: 0 });
});

test("a large schematic fills the sheet", () => {
  for (const x of [0, 3000]) store().addSchematicDevice("legacy:display", { x, y: 0 });
  const viewport = newSheetViewport(store().scene, "id", { view: "schematic" });
  expect(frameOf(viewport)).toMatchObject({ x: 0.5, w: 23 });
  // The devices stand 3000 units apart, so 23 inches of paper must stand for more than that: a
  // scale above 130.
  expect(viewport.scale * 23).toBeGreaterThan(3000);
});
