/**
 * How long the window stands still while its project is written, in the built program: the longest
 * time between two frames. A display shows one every 16.7 ms.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { serializeProject } from "../../src/project/model/projectFile";
import { addSchematicPage } from "../../src/schematic/model/pages/schematicPages";
import { createNewScene } from "../../src/store/model/newScene";
import { RunningProgram } from "../../tests/fixtures/runningProgram";
import { ensureBuild } from "../setUp.mjs";
import { designedPage } from "./schematicPage";

export const savingFrameMeasurements = [300, 2000].flatMap((devices) => [
  {
    name: `The longest frame while a recovery copy is written, at ${devices} devices`,
    unit: "ms",
    // Nothing is pressed here: the edit in longestFrame is still unsaved, and the wait ends when
    // the copy appears. The user data folder is new for each run, so no earlier copy can end it.
    run: () =>
      longestFrame(devices, (_program, userData) =>
        until(() => existsSync(join(userData, "Recovery/autosave.json"))),
      ),
  },
  {
    name: "  while the project is saved",
    unit: "ms",
    run: () =>
      longestFrame(devices, async (program) => {
        // The edit must have taken "SAVED" off the window before this, or the wait below would end
        // at once.
        await program.press("Save project");
        await until(async () => (await program.text()).includes("SAVED"));
      }),
  },
]);

function projectOf(devices: number): string {
  const scene = createNewScene("Hall");
  for (let page = 0; page < devices / 100; page++) {
    // Each designed page has the same ids, so they get a prefix: "device-5-in0" becomes
    // "room1-device-5-in0". Replacing them in the JSON text changes devices, ports and the links'
    // references alike.
    const content = JSON.stringify(designedPage(100)).replaceAll(
      /"(device|link)-/g,
      `"room${page}-$1-`,
    );
    Object.assign(addSchematicPage(scene, { name: `Room ${page}` }), JSON.parse(content));
  }
  return serializeProject(scene);
}

async function longestFrame(
  devices: number,
  write: (program: RunningProgram, userData: string) => Promise<void>,
): Promise<number> {
  await ensureBuild();
  const folder = mkdtempSync(join(tmpdir(), "lumora-frames-"));
  const [project, userData] = [join(folder, "Hall.lumo"), join(folder, "user-data")];
  writeFileSync(project, projectOf(devices));
  const program = await RunningProgram.start(userData, project);
  try {
    // Shows that the project is open; the edit that follows then leaves something to write.
    await until(async () => (await program.text()).includes("SAVED"));
    await program.fill("Project name", "Foyer");
    // Lets the work of the edit itself settle before frames are timed.
    await new Promise((resolve) => setTimeout(resolve, 2000));
    // Keeps the widest gap between two frame callbacks on window, where it can be read after the
    // write: gaps of 17, 240 and 16 ms give 240.
    await program.page.evaluate(`(() => {
      let last = performance.now();
      window.longestFrame = 0;
      requestAnimationFrame(function next() {
        const now = performance.now();
        window.longestFrame = Math.max(window.longestFrame, now - last);
        last = now;
        requestAnimationFrame(next);
      });
    })()`);
    await write(program, userData);
    return Number(await program.page.evaluate("window.longestFrame"));
  } finally {
    // The program uses files in this folder, so it ends before the folder is removed.
    await program.end();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

async function until(isDone: () => boolean | Promise<boolean>): Promise<void> {
  // Checks first, then every 50 ms, with no time limit of its own.
  while (!(await isDone())) await new Promise((resolve) => setTimeout(resolve, 50));
}
