/*
 * Builds a sheet page with two versions, takes the mark of whole drawings from their viewports as
 * if an earlier release had saved them, and loads that. The version in work must grow and take its
 * cloud along, the older one must stay, and a second load must change nothing.
 */
import { expect, test } from "vitest";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { editorStore } from "../../../store/editorStore";
import { withWholeDrawings } from "./framesOfBefore";
import { viewportFrame } from "./viewportViewModel";

const store = editorStore.getState;

test("sheets of earlier releases show all of their plans from now on, and markup stays on them", () => {
  store().newProject("Hall");
  store().applyPlanDrawingScale(12);
  store().setPaneView(0, "plan");
  // The device at -200 makes the drawing reach far out to the left.
  for (const x of [-200, 12]) {
    const display = store().addComponentFromPartAt("generic-65", { view: "plan", u: 12, v: 9 });
    store().updatePlacement(display ?? "", { type: "absolute", pos: { x, y: 9, z: 0 } });
  }
  store().addSheetViewport("plan");
  store().addSheetAnnotation({ type: "cloud", x: 10, y: 8, w: 1, h: 1 });
  store().addSheetPageVersion(store().scene.sheet?.pages[0]?.id ?? "");
  // The fields are deleted from a copy, not from the records in the store.
  const scene = copyRecords(store().scene);
  const versions = scene.sheet?.pages[0]?.versions ?? [];
  for (const viewport of versions.flatMap(({ viewports }) => viewports))
    delete viewport.wholeDrawing;

  const loaded = withWholeDrawings(scene);
  const [older, inWork] = (loaded.sheet?.pages[0]?.versions ?? []).map((version) => {
    const [viewport] = version.viewports;
    const frame = viewport && viewportFrame(loaded, viewport).visible;
    return { width: frame?.w ?? 0, markAt: version.annotations[0]?.x ?? 0 };
  });
  // The frame grows on the left, so the cloud at 10 moves by all of the growth.
  const growth = (inWork?.width ?? 0) - (older?.width ?? 0);
  expect(growth).toBeGreaterThan(1);
  expect(older?.markAt).toBe(10);
  expect(inWork?.markAt).toBeCloseTo(10 + growth);
  expect(withWholeDrawings(loaded)).toEqual(loaded);
});
