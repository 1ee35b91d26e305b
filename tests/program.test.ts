/*
 * Drives the built program through its visible words: tests press buttons by name, fill fields and
 * poll the page's text until the expected state appears. Paths for the file dialogs are queued in
 * `answers.paths` before the press that needs them, and questions put to the user can be read from
 * `asked`. Each test gets a fresh folder, and the programs it starts share the `user-data` inside
 * it. That shared folder is what lets a later start find the recovery copy or the window of an
 * earlier one.
 */
import { copyFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { PDFDocument } from "pdf-lib";
import { afterEach, beforeEach, expect, test } from "vitest";
import { RunningProgram } from "./fixtures/runningProgram";
import { temporaryFolder } from "./fixtures/temporaryFolder";

/** The journeys of a first day, in the built program. */

let folder: string;
/**
 * Holds also those programs that a test has already quit, so ending one must be harmless when it
 * has ended before.
 */
let running: RunningProgram[] = [];

beforeEach(() => {
  folder = temporaryFolder();
});
afterEach(async () => {
  await Promise.all(running.map((program) => program.end()));
  running = [];
});

const inFolder = (name: string) => join(folder, name);

async function start(...argv: string[]): Promise<RunningProgram> {
  const program = await RunningProgram.start(inFolder("user-data"), ...argv);
  running.push(program);
  return program;
}

/**
 * Leaves a project that has been edited and has no file yet, so the first save asks for a path.
 */
async function startNamedProject(name: string): Promise<RunningProgram> {
  const program = await start();
  await program.press("New project");
  await program.press("Start");
  await program.fill("Project name", name);
  return program;
}

test("a project is made, saved, closed and opened again", async () => {
  const file = inFolder("Hall.lumo");
  const program = await startNamedProject("Hall");
  await expect.poll(() => program.text()).toContain("EDITED");

  program.answers.paths.push(file);
  await program.press("Save project");
  await expect.poll(() => program.text()).toContain("SAVED");
  const lines = readFileSync(file, "utf8").split("\n");
  expect(lines.slice(0, 3)).toEqual(["{", '  "format": "kestrin",', '  "version": 16,']);

  program.shell.life.quit();
  // Quitting is not awaited by the call, so the end is polled. Nothing may have been asked on the
  // way, because the project was saved.
  await expect.poll(() => program.ended).toBe(true);
  expect(program.asked).toEqual([]);

  const again = await start(file);
  await expect.poll(() => again.text()).toMatch(/Hall\.lumo\s+SAVED/);
});

test("an old project is saved beside itself, silently and with a backup", async () => {
  const program = await startNamedProject("Old");
  program.answers.paths.push(inFolder("made.lumo"));
  await program.press("Save project");
  await expect.poll(() => program.text()).toContain("SAVED");
  // The copy has today's content under the other extension, so it is the name `.krn` that makes
  // this project an old one here.
  copyFileSync(inFolder("made.lumo"), inFolder("Old.krn"));
  const oldText = readFileSync(inFolder("Old.krn"), "utf8");

  program.answers.paths.push(inFolder("Old.krn"));
  await program.press("Open project");
  await expect.poll(() => program.text()).toMatch(/Old\.krn\s+SAVED/);
  await program.fill("Project name", "Hall");
  // No path is queued for this save: the program has to choose `Old.lumo` by itself and leave
  // `Old.krn` as it is. As no `Old.lumo` existed, there is nothing to back up yet.
  await program.press("Save project");
  await expect.poll(() => program.text()).toMatch(/Old\.lumo\s+SAVED/);
  expect(readFileSync(inFolder("Old.krn"), "utf8")).toBe(oldText);
  expect(existsSync(inFolder("Old.lumo.bak"))).toBe(false);

  const firstSaved = readFileSync(inFolder("Old.lumo"), "utf8");
  await program.fill("Project name", "Hall 2");
  await program.press("Save project");
  // The second save replaces an existing file, whose former content must now be in the backup,
  // byte for byte as `firstSaved` has it.
  await expect.poll(() => existsSync(inFolder("Old.lumo.bak"))).toBe(true);
  await expect.poll(() => program.text()).toContain("SAVED");
  expect(readFileSync(inFolder("Old.lumo.bak"), "utf8")).toBe(firstSaved);

  // Here the page asks for a path that no dialog has given out. The answer must be a refusal, and
  // no file may appear.
  const answer = program.page.evaluate(
    `ondrel.saveProject({ path: ${JSON.stringify(inFolder("Other.lumo"))}, content: "x" })`,
  );
  expect(await answer).toMatchObject({ ok: false, code: "not-allowed" });
  expect(existsSync(inFolder("Other.lumo"))).toBe(false);
});

test("unsaved work comes back after the page has crashed", async () => {
  const program = await startNamedProject("Hall");
  const copy = inFolder("user-data/Recovery/autosave.json");
  // The page sends its last state when it goes away; a crash leaves it no time, so it is written now.
  await program.page.evaluate("dispatchEvent(new Event('pagehide'))");
  await expect.poll(() => existsSync(copy)).toBe(true);

  // Loading this address kills the page, so the load may fail, and its error is dropped. Reading
  // the text can fail as well until a new page stands there; the empty string keeps the poll
  // going.
  program.page.load("chrome://crash").catch(() => {});
  await expect.poll(() => program.text().catch(() => "")).toContain("Restore unsaved work?");
  // Without the keyboard, only the mouse could answer.
  await expect.poll(() => program.page.evaluate("document.hasFocus()")).toBe(true);
  // Closing while the question is open must not throw the work away.
  program.shell.life.quit();
  await expect.poll(() => program.ended).toBe(true);
  expect(existsSync(copy)).toBe(true);

  // A new start on the same `user-data` finds the copy that outlived both the crash and the
  // quitting.
  const again = await start();
  await again.press("Restore");
  await expect.poll(() => again.text()).toContain("EDITED");
  expect(
    await again.page.evaluate("document.querySelector('[aria-label=\"Project name\"]').value"),
  ).toBe("Hall");
});

test("without a folder of its own, the program starts all the same and says what it can't keep", async () => {
  // A file with the folder's name stands in the way, so the folder can't be made.
  writeFileSync(inFolder("user-data"), "a file where the folder should be");
  const program = await startNamedProject("Hall");
  expect(program.asked).toEqual(["Lumora can't keep its settings and copies of unsaved work."]);
  // The page says the same of the user's library.
  await program.press("OK");
  program.answers.paths.push(inFolder("Hall.lumo"));
  await program.press("Save project");
  await expect.poll(() => program.text()).toContain("SAVED");
});

test("a long project opens though the user's disk takes no file", async () => {
  const program = await startNamedProject("Hall");
  program.answers.paths.push(inFolder("Hall.lumo"));
  await program.press("Save project");
  await expect.poll(() => program.text()).toContain("SAVED");
  const text = readFileSync(inFolder("Hall.lumo"), "utf8");
  // Spaces after the JSON make the file long without changing the project. With a file in place of
  // the `Transfers` folder, nothing can be put down there, and the project has to reach the page
  // in another way.
  writeFileSync(inFolder("Long.lumo"), text + " ".repeat(300_000));
  writeFileSync(inFolder("user-data/Transfers"), "a file where the folder should be");
  program.answers.paths.push(inFolder("Long.lumo"));
  await program.press("Open project");
  await expect.poll(() => program.text()).toMatch(/Long\.lumo\s+SAVED/);
});

test("the system's wish to end the program finds the last edit kept", async () => {
  const program = await startNamedProject("Edited");
  // Nobody answers the question about unsaved work.
  Object.assign(program.shell.dialogs, { message: () => new Promise(() => {}) });
  program.shell.life.quit();
  const copy = inFolder("user-data/Recovery/autosave.json");
  // While the copy is missing, the polled value is `false`, which fails the check and leads to
  // another try instead of a read error.
  await expect.poll(() => existsSync(copy) && readFileSync(copy, "utf8")).toContain("Edited");
});

test("a start removes whole projects that a killed copy left on their way to its page", async () => {
  const left = inFolder("user-data/Transfers/left");
  mkdirSync(dirname(left), { recursive: true });
  writeFileSync(left, "{}");
  await start();
  // Checked without polling: the leftovers have to be gone by the time the start is complete.
  expect(existsSync(left)).toBe(false);
});

test("a second launch hands its project to the running window, after the save question", async () => {
  const program = await startNamedProject("Hall");
  program.answers.paths.push(inFolder("Other.lumo"));
  await program.press("Save project");
  await expect.poll(() => program.text()).toContain("SAVED");
  await program.press("New project");
  await program.press("Start");
  await program.fill("Project name", "Unsaved");

  // The second program uses the same `user-data`, finds the first one running and ends by itself.
  // Its project then arrives in the first window, where "Unsaved" still has to be dealt with
  // before `Other.lumo` can open.
  const second = await start(inFolder("Other.lumo"));
  await expect.poll(() => second.ended).toBe(true);
  await program.press("Don't Save");
  await expect.poll(() => program.text()).toMatch(/Other\.lumo\s+SAVED/);
});

test("an architect's PDF and DXF become backgrounds, read on threads of the desktop's page", async () => {
  const program = await startNamedProject("Hall");
  await program.press("Plan");
  const pdf = await PDFDocument.create();
  // A PDF point is 1/72 inch, so 720 by 360 points must be shown as 10 by 5 inches.
  pdf.addPage([720, 360]).drawLine({ start: { x: 9, y: 9 }, end: { x: 700, y: 9 } });
  // DXF text is pairs of a code and a value on lines of their own. Codes 10 and 20 give the start
  // of the line, 0,0, and codes 11 and 21 its end, 90,9.
  const line = "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n90\n21\n9\n0\nENDSEC\n0\nEOF";
  await program.choosePageFile("floor.pdf", await pdf.save());
  await expect.poll(() => program.text()).toMatch(/PDF size\s+10\.00″ × 5\.00″/);
  await program.press("Remove background");
  await program.choosePageFile("floor.dxf", new TextEncoder().encode(line));
  await expect.poll(() => program.text()).toContain("Edit DXF");
});
