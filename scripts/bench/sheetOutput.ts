/** How long a set of full sheets takes on its way to a PDF file, in the built program. */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { PDFDocument } from "pdf-lib";
import { serializeProject } from "../../src/project/model/projectFile";
import { schematicVersions } from "../../src/schematic/model/pages/schematicPages";
import { commitScene } from "../../src/store/commit";
import { editorStore } from "../../src/store/editorStore";
import { RunningProgram } from "../../tests/fixtures/runningProgram";
import { ensureBuild } from "../setUp.mjs";
import { fullElevation } from "./elevation";
import { designedPage } from "./schematicPage";

const SHEETS = 20;

export const sheetOutputMeasurements = [
  { name: `One sheet of a PDF set of ${SHEETS}`, unit: "ms", run: timeOfOneSheet },
];

/** Each sheet holds a full schematic and a full elevation. */
function fullSheetSet(): string {
  // The store is filled in this process; the measured program gets the result as a project file.
  const store = editorStore.getState;
  store().newProject("Hall");
  commitScene(editorStore.setState, store, "front", (scene) => {
    const { components, connections } = fullElevation();
    Object.assign(scene, { components, connections });
    if (!scene.schematic) return;
    Object.assign(scene.schematic, designedPage(100));
    // The file brings what the page's version holds.
    schematicVersions.store(scene.schematic);
  });
  // A page is added after each sheet but the last. With 20 passes that makes 19 new pages, and one
  // more would trip the page count at the end.
  for (let sheet = 1; sheet <= SHEETS; sheet++) {
    store().addSheetViewport("schematic");
    store().addSheetViewport("elevation");
    if (sheet < SHEETS) store().addSheetPage();
  }
  return serializeProject(store().scene);
}

async function timeOfOneSheet(): Promise<number> {
  // The build, the project file and the start of the program all come before the clock starts, so
  // none of them is in the result.
  await ensureBuild();
  const folder = mkdtempSync(join(tmpdir(), "lumora-output-"));
  const [project, pdf] = [join(folder, "Hall.lumo"), join(folder, "Hall.pdf")];
  writeFileSync(project, fullSheetSet());
  const program = await RunningProgram.start(join(folder, "user-data"), project);
  try {
    // The wait below looks for the PDF under this very path, so it is handed over before the
    // export begins.
    program.answers.paths.push(pdf);
    await program.press("Export");
    await program.press("PDF Sheet Set");
    // The clock starts with the menus already passed: it takes in the last press and the wait for
    // the file.
    const before = performance.now();
    await program.press("Export");
    // Looks every 10 ms, so the end may be noticed that much late: about 0.5 ms for each of 20
    // sheets.
    while (!existsSync(pdf)) await new Promise((resolve) => setTimeout(resolve, 10));
    const time = (performance.now() - before) / SHEETS;
    // Read after the time was taken, so that parsing the PDF does not count.
    const pages = (await PDFDocument.load(readFileSync(pdf))).getPageCount();
    if (pages !== SHEETS) throw new Error(`The set has ${pages} sheets.`);
    return time;
  } finally {
    // The program's user data lies in this folder, so it has to end before the folder goes. Both
    // happen after a failure too.
    await program.end();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
