/*
 * Runs viewport changes through the real editor store: a project is built, a viewport placed and
 * patched, and its frame worked out again from the stored scene. One test drags the drawing far
 * out of its frame and measures the overlap that is left. The other compares the frame and its
 * printed bounds before and after a change of scale.
 */
import { expect, test } from "vitest";
import { boundsBox, commonBox } from "../../../foundations/model/geometry/boxes";
import type { SheetViewport } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { fitSheetPage } from "../paperCanvas";
import { viewportScale } from "./viewportContent";
import {
  insideViewPatch,
  keptInSight,
  panInsideView,
  viewportFrame,
  viewportViewModel,
  withFrameAtScale,
} from "./viewportViewModel";

test("no turn of the wheel moves a drawing out of its frame", () => {
  const store = editorStore.getState;
  store().newProject("Hall");
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 0, v: 60 });
  const id = store().addSheetViewport("elevation");
  const sheet = fitSheetPage({ width: 24, height: 18 }, { width: 2400, height: 1800 });
  const shown = () => {
    const [viewport] = store().scene.sheet?.pages[0]?.viewports ?? [];
    if (!viewport) throw new Error("No viewport");
    return viewportViewModel(store().scene, viewport, sheet);
  };

  // The second drag starts where the first was stopped, so it has to cross the whole drawing to
  // reach the opposite corner.
  for (const away of [3000, -9000]) {
    const model = shown();
    const view = { scale: viewportScale(model.viewport), contentCenter: model.contentCenter };
    const moved = panInsideView(view, { x: away, y: away }, sheet.sheetPxPerInch);
    store().updateSheetViewport(id, insideViewPatch(model, keptInSight(moved, model)));
    const { content, printedBounds } = shown();
    const drawing = boundsBox(content.bounds);
    const seen = commonBox(drawing, boundsBox(printedBounds));
    // A quarter of the smaller of drawing and frame stays in sight, here of the drawing. With both
    // 40 wide, the centre may go 40 / 2 - 40 / 4 = 10 past the edge, which leaves 10.
    expect(seen?.w).toBeCloseTo(drawing.w / 4);
    expect(seen?.h).toBeCloseTo(drawing.h / 4);
  }
});

const sides = { frameWidth: 5, frameHeight: 4 };
const cropInsets = { left: 3, right: 0.5, top: 0, bottom: 2 };

test.each<[string, Partial<SheetViewport>]>([
  ["a whole drawing", {}],
  ["a part of one", { ...sides, contentCenter: { u: 20, v: 40 } }],
  ["a cropped one", { ...sides, cropInsets }],
])("the frame of %s keeps its lower left corner and what it shows at another scale", (_, patch) => {
  const store = editorStore.getState;
  store().newProject("Hall");
  const id = store().addSheetViewport("elevation");
  store().updateSheetViewport(id, { x: 2, y: 3, ...patch });
  const viewport = store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
  const growth = viewport.scale / 12;
  const frameOf = (shown: SheetViewport) => {
    const { visible, printedBounds } = viewportFrame(store().scene, shown);
    return [...Object.values(visible), ...Object.values(printedBounds)];
  };
  // Relies on the box listing x, y, w, h first; the bounds after them are in units of the drawing
  // and must not change.
  const [x = 0, y = 0, w = 0, h = 0, ...shown] = frameOf(viewport);
  // For the cropped frame, a growth of 2 would move x from 2 to 2 + 3 * (1 - 2) = -1 and the left
  // inset from 3 to 6: the visible edge stays at 5.
  const scaled = frameOf({ ...viewport, ...withFrameAtScale(viewport, { scale: 12 }) });
  const expected = [x, y, w * growth, h * growth, ...shown];
  expect(scaled).toEqual(expected.map((side) => expect.closeTo(side)));
});
