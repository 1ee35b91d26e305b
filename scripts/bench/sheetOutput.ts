/** How long a set of full sheets takes on its way to a PDF file, in the built program. */
import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { serializeProject } from "../../src/project/model/projectFile";
import { commitScene } from "../../src/store/commit";
import { editorStore } from "../../src/store/editorStore";
import { RunningProgram, temporaryFolder } from "../../tests/fixtures/runningProgram";
import { ensureBuild } from "../setUp.mjs";
import { fullElevation } from "./elevation";
import { designedPage } from "./schematicPage";

const SHEETS = 20;

export const sheetOutputMeasurements = [
  { name: `One sheet of a PDF set of ${SHEETS}`, unit: "ms", run: timeOfOneSheet },
];

/** Each sheet holds a full schematic and a full elevation. */
function fullSheetSet(): string {
  const store = editorStore.getState;
  store().newProject("Hall");
  commitScene(editorStore.setState, store, (scene) => {
    const { components, connections } = fullElevation();
    Object.assign(scene, { components, connections });
    if (scene.schematic) Object.assign(scene.schematic, designedPage(100));
  });
  for (let sheet = 1; sheet <= SHEETS; sheet++) {
    store().addSheetViewport("schematic");
    store().addSheetViewport("elevation");
    if (sheet < SHEETS) store().addSheetPage();
  }
  return serializeProject(store().scene);
}

async function timeOfOneSheet(): Promise<number> {
  await ensureBuild();
  const folder = temporaryFolder();
  const [project, pdf] = [join(folder.path, "Hall.lumo"), join(folder.path, "Hall.pdf")];
  writeFileSync(project, fullSheetSet());
  const program = await RunningProgram.start(join(folder.path, "user-data"), project);
  try {
    program.answers.paths.push(pdf);
    await program.press("Export");
    await program.press("PDF Sheet Set");
    const before = performance.now();
    await program.press("Export");
    while (!existsSync(pdf)) await new Promise((resolve) => setTimeout(resolve, 10));
    return (performance.now() - before) / SHEETS;
  } finally {
    await program.end();
    folder.remove();
  }
}
