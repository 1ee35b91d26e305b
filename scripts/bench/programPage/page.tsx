/** The program's own window with a project of full drawings, for `program.ts` to measure. */
import "../../../src/foundations/views/look.css";
import { createRoot } from "react-dom/client";
import type { Id, PdfVector } from "../../../src/foundations/model/scene";
import { vectorPageUnderlay } from "../../../src/physical/model/plans/underlays";
import { addSchematicPage } from "../../../src/schematic/model/pages/schematicPages";
import { openProgram } from "../../../src/shell/program";
import { markProjectShown } from "../../../src/shell/services/shellState";
import { AppRoot } from "../../../src/shell/views/AppRoot";
import { commitScene } from "../../../src/store/commit";
import { editorStore } from "../../../src/store/editorStore";
import { fullElevation } from "../elevation";
import { designedPage } from "../schematicPage";

export interface MeasuredProgram {
  /** A new project with this many devices on pages of a hundred, a full elevation and a full plan. */
  open(deviceCount: number, devicesOnPage?: number): void;
  /** Sheets with all drawings of the project, and at last one with all its wires in a table. */
  addSheets(count: number): void;
  /** The program has loaded. */
  isReady: boolean;
  selectDevice(): void;
  /** Moves a device on the page in front: one edit. */
  moveDevice(dx: number): void;
  /** Shows the first schematic page or the second. */
  showPage(place: number): void;
  store: typeof editorStore.getState;
}

declare global {
  interface Window {
    program: MeasuredProgram;
  }
}

const store = editorStore.getState;

window.program = {
  open(deviceCount, devicesOnPage = 100) {
    store().newProject("Hall");
    store().importPlanPdfPages([vectorPageUnderlay(pageOfLines(), "Ground floor.pdf")]);
    commitScene(editorStore.setState, store, "front", (scene) => {
      const { components, connections } = fullElevation();
      Object.assign(scene, { components, connections });
      if (scene.schematic) Object.assign(scene.schematic, pageOfDevices(0, devicesOnPage));
      for (let page = 1; page < deviceCount / devicesOnPage; page++) {
        const content = pageOfDevices(page, devicesOnPage);
        Object.assign(addSchematicPage(scene, { name: `Room ${page}` }), content);
      }
    });
    markProjectShown();
  },
  addSheets(count) {
    const views = ["schematic", "elevation", "plan"] as const;
    for (let sheet = 1; sheet < count; sheet++) {
      store().addSheetViewport(views[sheet % views.length] ?? "plan");
      store().addSheetPage();
    }
    const table = store().addSheetTable({ x: 1, y: 16 });
    store().updateSheetTable(table, { type: "cableSchedule" });
    store().addSheetTableInstance(table);
    store().selectSheetItems([]);
  },
  isReady: false,
  selectDevice: () => store().selectSchematic(deviceInFront()),
  moveDevice: (dx) => store().moveSchematicDevices([deviceInFront()], dx, 0),
  showPage(place) {
    store().setActiveSchematicId(store().scene.schematicDocuments?.[place]?.id ?? "");
  },
  store,
};

/** One in the middle of its page, with ten wires */
function deviceInFront(): Id {
  const devices = store().scene.schematic?.devices ?? [];
  const device = devices[Math.floor(0.55 * devices.length)];
  if (!device) throw new Error("The page has no such device.");
  return device.id;
}

/** With ids of its own: a device is the same on all pages that have it. */
function pageOfDevices(page: number, deviceCount: number) {
  const { devices, links } = designedPage(deviceCount);
  if (page === 0) return { devices, links };
  const text = JSON.stringify({ devices, links });
  return JSON.parse(text.replaceAll(/"(device|link)-/g, `"room${page}-$1-`));
}

const LINES = 200_000;

/** A plan of 36 by 24 inches as an import leaves it, full of short lines. */
function pageOfLines(): PdfVector {
  const pieces = Array.from({ length: LINES / 10 }, (_, piece) => {
    const lines = Array.from({ length: 10 }, (_, line) => {
      const i = 10 * piece + line;
      const [x, y] = [1000 + (i % 500) * 47, 1000 + Math.floor(i / 500) * 37];
      return `M${x} ${y}L${x + ((i * 37) % 150) - 73} ${y + ((i * 53) % 130) - 64}`;
    });
    return `0 ${lines.join("")}`;
  });
  return {
    format: 1,
    unitsPerPt: 10,
    pageIndex: 0,
    width: 25_920,
    height: 17_280,
    styles: [{ stroke: "#333333", width: 3 }],
    pieces,
  };
}

const container = document.getElementById("root");
if (container) {
  const program = await openProgram();
  createRoot(container).render(<AppRoot program={program} />);
  window.program.isReady = true;
}
