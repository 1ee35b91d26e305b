/** Shows a sheet with six full drawings, for `sheetCanvas.ts` to measure. */
import "../../../src/foundations/views/look.css";
import { createRoot } from "react-dom/client";
import { SheetCanvas } from "../../../src/sheets/views/canvas/SheetCanvas";
import { commitScene } from "../../../src/store/commit";
import { editorStore } from "../../../src/store/editorStore";
import { fullElevation } from "../elevation";
import { designedPage } from "../schematicPage";

export interface MeasuredSheet {
  /** Moves an item of the elevation, which is shown on ten sheets. */
  editElevation(): void;
}

declare global {
  interface Window {
    measuredSheet: MeasuredSheet;
  }
}

const SHEETS = 10;

/**
 * Kept as a function and called anew for each use, so that a step sees the state the step before
 * it left behind.
 */
const store = editorStore.getState;
store().newProject("Hall");
commitScene(editorStore.setState, store, "front", (scene) => {
  const { components, connections } = fullElevation();
  Object.assign(scene, { components, connections });
  if (scene.schematic) Object.assign(scene.schematic, designedPage(100));
});
// The elevation goes onto the sheet in front before the next page is added. Nine passes so fill
// nine sheets, and the tenth gets the six drawings below.
for (let sheet = 1; sheet < SHEETS; sheet++) {
  store().addSheetViewport("elevation");
  store().addSheetPage();
}
for (let row = 0; row < 3; row++) {
  // Rows lie at y = 4, 9 and 14, with the elevation at x = 6 and the schematic at x = 17.
  const y = 4 + 5 * row;
  store().addSheetViewport("elevation", { center: { x: 6, y } });
  store().addSheetViewport("schematic", { center: { x: 17, y } });
}
store().selectSheetItems([]);

window.measuredSheet = {
  editElevation() {
    const { scene } = store();
    store().dragByMany(["box-105"], { view: "elevation", du: 1, dv: 0 });
    store().endChange();
    // The scene was taken before the drag, and a real move replaces its `components`. The same
    // object means that nothing changed, and a time for that would mislead.
    if (store().scene.components === scene.components) throw new Error("Nothing was moved.");
  },
};

const container = document.getElementById("root");
if (container) {
  const pane = { paneIndex: 0, view: "sheet", cameraKey: null, isActive: true } as const;
  const pageId = store().scene.sheet?.activePageId ?? null;
  createRoot(container).render(<SheetCanvas {...pane} pageId={pageId} />);
}
