import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../store/editorStore";
import { newSheetViewport } from "./newViewport";
import { viewportFrameSize } from "./viewports/viewportContent";

const store = editorStore.getState;

beforeEach(() => {
  store().newProject("Hall");
  store().setSheetPageSize("ARCH-C");
  store().setSheetOrientation("landscape");
  // Much larger than the paper.
  store().setWallElevationDrawingScale(store().scene.activeWallElevationId ?? "", 1);
});

test("large drawings take half of the paper above the title block, side by side, then where they cover least", () => {
  for (let count = 0; count < 3; count++) store().addSheetViewport("elevation");
  const places = store().scene.sheet?.pages[0]?.viewports.map(({ x, y, frameWidth, frameHeight }) =>
    [x, y, frameWidth, frameHeight].map((length) => Number(length?.toFixed(6))),
  );
  expect(places).toEqual([
    [0.5, 2.75, 10.8, 8.525],
    [11.55, 2.75, 10.8, 8.525],
    [12.7, 8.975, 10.8, 8.525],
  ]);
});

test("a drawing dropped near the edge stays on the paper", () => {
  const dropped = newSheetViewport(store().scene, "id", {
    view: "elevation",
    center: { x: 1, y: 1 },
  });
  expect(dropped).toMatchObject({ x: 0, y: 0 });
});

test("a large schematic is shown whole", () => {
  for (const x of [0, 3000]) store().addSchematicDevice("legacy:display", { x, y: 0 });
  const viewport = newSheetViewport(store().scene, "id", { view: "schematic" });
  const { width } = viewportFrameSize(store().scene, viewport);
  expect(width).toBeCloseTo(10.8);
  expect(viewport.scale * width).toBeGreaterThan(3000);
});
