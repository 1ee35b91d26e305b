import { expect, test } from "vitest";
import { boundsBox, commonBox } from "../../../foundations/model/geometry/boxes";
import { editorStore } from "../../../store/editorStore";
import { fitSheetPage } from "../paperCanvas";
import { viewportScale } from "./viewportContent";
import {
  insideViewPatch,
  keptInSight,
  panInsideView,
  viewportViewModel,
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

  for (const away of [3000, -9000]) {
    const model = shown();
    const view = { scale: viewportScale(model.viewport), contentCenter: model.contentCenter };
    const moved = panInsideView(view, { x: away, y: away }, sheet.sheetPxPerInch);
    store().updateSheetViewport(id, insideViewPatch(model, keptInSight(moved, model)));
    const { content, printedBounds } = shown();
    const drawing = boundsBox(content.bounds);
    const seen = commonBox(drawing, boundsBox(printedBounds));
    expect(seen?.w).toBeCloseTo(drawing.w / 4);
    expect(seen?.h).toBeCloseTo(drawing.h / 4);
  }
});
