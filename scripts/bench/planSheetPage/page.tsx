/** Shows a heavy plan by itself or on a sheet, for `planSheet.ts` to measure. */
import "../../../src/foundations/views/look.css";
import { createRoot } from "react-dom/client";
import type { PdfVector } from "../../../src/foundations/model/scene";
import { vectorPageUnderlay } from "../../../src/physical/model/plans/underlays";
import { PhysicalViewCanvas } from "../../../src/physical/views/canvas/PhysicalViewCanvas";
import { SheetCanvas } from "../../../src/sheets/views/canvas/SheetCanvas";
import { editorStore } from "../../../src/store/editorStore";

declare global {
  interface Window {
    /** The plan itself, or a sheet with so many views of it */
    showPlan(where: "plan" | number): void;
  }
}

const LINES = 200_000;
/** Model inches for one inch of its paper: on a sheet it is as large as it was drawn. */
const PLAN_SCALE = 96;

/** A page of 36 by 24 inches, full of short lines */
function pageOfLines(): PdfVector {
  const pieces = Array.from({ length: LINES }, (_, i) => {
    const [x, y] = [1000 + (i % 500) * 47, 1000 + Math.floor(i / 500) * 37];
    const [dx, dy] = [((i * 37) % 151) - 73, ((i * 53) % 131) - 64];
    return `0 M${x} ${y}L${x + dx} ${y + dy}`;
  });
  const size = { unitsPerPt: 10, width: 25920, height: 17280 };
  return { format: 1, pageIndex: 0, ...size, styles: [{ stroke: "#000000", width: 0.3 }], pieces };
}

const store = editorStore.getState;
const container = document.getElementById("root");
const root = container && createRoot(container);

window.showPlan = (where) => {
  store().newProject("Hall");
  const page = vectorPageUnderlay(pageOfLines(), "Plan.pdf");
  const scale = PLAN_SCALE * page.transform.scale;
  store().setPlanUnderlay({ ...page, transform: { ...page.transform, scale } });
  const pane = { paneIndex: 0, cameraKey: null, isActive: true } as const;
  if (where === "plan") {
    const pageId = store().scene.activePlanDocumentId ?? null;
    root?.render(<PhysicalViewCanvas {...pane} view="plan" pageId={pageId} />);
    return;
  }
  for (let view = 0; view < where; view++) {
    store().addSheetViewport("plan", { center: { x: 6 + 6 * view, y: 5 + 4 * view } });
  }
  store().selectSheetItems([]);
  const pageId = store().scene.sheet?.activePageId ?? null;
  root?.render(<SheetCanvas {...pane} view="sheet" pageId={pageId} />);
};
