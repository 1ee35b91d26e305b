/*
 * Builds a project in the editor's store within the test process, writes it to a file and lets the
 * built program open and export it. The PDF that comes out is read back and checked for page
 * sizes, texts, paths and styles. The store outlives a single test, so a new project is set up
 * before each one. Changes to the store must come before the program is opened, because the
 * program sees only the file.
 */
import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import type { VectorStyle } from "../src/foundations/model/scene";
import { pieceStyleIndex } from "../src/physical/model/pdf/pdfVector";
import { vectorPageUnderlay } from "../src/physical/model/plans/underlays";
import { serializeProject } from "../src/project/model/projectFile";
import { borderColorHex } from "../src/sheets/model/viewports/viewportStyle";
import { editorStore } from "../src/store/editorStore";
import { preparePdfReader, readPdfFile } from "./fixtures/pdfReader";
import { RunningProgram } from "./fixtures/runningProgram";
import { temporaryFolder } from "./fixtures/temporaryFolder";

/** Sheets on their way out of the built program, read back as their receiver reads them. */

const store = editorStore.getState;
let folder: string;
let program: RunningProgram | null = null;
const inFolder = (name: string) => join(folder, name);

beforeAll(preparePdfReader);
beforeEach(() => {
  folder = temporaryFolder();
  store().newProject("Lobby");
  store().updateSheetTitleBlock({ style: "traditional", projectName: "Lobby" });
});
afterEach(async () => {
  await program?.end();
  // Forgotten after its end, so that a later test that fails before its own start doesn't end this
  // program a second time.
  program = null;
});

async function openInProgram(): Promise<RunningProgram> {
  const file = inFolder("Lobby.lumo");
  // The first pane is switched to the sheet before the scene is serialized, so the program opens
  // with the sheet in view.
  store().setPaneView(0, "sheet");
  writeFileSync(file, serializeProject(store().scene));
  program = await RunningProgram.start(inFolder("user-data"), file);
  await expect.poll(() => program?.text()).toMatch(/Lobby\.lumo\s+SAVED/);
  return program;
}

/**
 * The first "Export" opens the menu and the last one confirms the dialog. The sheets are chosen
 * from the outset, so pressing the name of one takes it out of the set. The path must be queued by
 * the caller beforehand.
 */
async function exportSheets(running: RunningProgram, withoutSheet?: string): Promise<void> {
  await running.press("Export");
  await running.press("PDF Sheet Set");
  if (withoutSheet) await running.press(withoutSheet);
  await running.press("Export");
}

test("chosen sheets become a PDF that is true to size, and the project stays as it was", async () => {
  const plate = store().createWallplate(false, "Table plate");
  store().addSheetPage({ title: "Plan" });
  store().addSheetPage();
  const viewport = store().addSheetViewport("plate", { documentId: plate });
  store().updateSheetViewport(viewport, { x: 0.5, y: 0.5, frameWidth: 5, frameHeight: 4 });
  // Made after the viewport was placed, so the viewport is left showing the older version.
  store().addWallplateVersion(plate);
  // The middle sheet is the active one and also the one left out below. The export must not move
  // the user away from it.
  store().setActiveSheetPage(store().scene.sheet?.pages[1]?.id ?? "");
  const running = await openInProgram();
  expect(await running.text()).toContain("2 / 3");

  // Without a chosen file nothing happens, and nothing stands in the way of the next try.
  await exportSheets(running);
  expect(await running.text()).not.toContain("Notice");
  const file = inFolder("Lobby.pdf");
  running.answers.paths.push(file);
  await exportSheets(running, "AV101 · Plan");
  await expect.poll(() => existsSync(file)).toBe(true);
  await expect.poll(() => running.text()).not.toContain("Sheet 2 of 2");

  const pages = await readPdfFile(file);
  // 24 by 18 inches at 72 points to the inch.
  expect(pages.map(({ widthPt, heightPt }) => [widthPt, heightPt])).toEqual([
    [1728, 1296],
    [1728, 1296],
  ]);
  const texts = pages.map((page) => page.texts.join(" "));
  // The sheets keep their own numbers when the middle one is left out: AV102 is not renumbered to
  // AV101.
  expect(texts[0]).toMatch(/Lobby.*AV100|AV100.*Lobby/);
  expect(texts[1]).toMatch(/Lobby.*AV102|AV102.*Lobby/);
  // The frame is 5 by 4 inches large, half an inch from the corner. It shows an old version, but on
  // paper neither its colour nor a note says so.
  expect(texts.join()).not.toMatch(/available|Logo/);
  const { pieces = [], styles = [] } = pages[1]?.vector ?? {};
  // The path has ten units to a point, so half an inch is 0.5 × 72 × 10 = 360. Five inches more
  // give 360 + 3600 = 3960, and four inches 360 + 2880 = 3240. The piece begins with the index of
  // its style, hence the comparison of its end.
  const frame = pieces.find((piece) => piece.endsWith("M360 3240L3960 3240L3960 360L360 360Z"));
  expect(styles[pieceStyleIndex(frame ?? "")]?.stroke).toBe(borderColorHex({}));

  const text = await running.text();
  expect(text).toContain("2 / 3");
  expect(text).toContain("SAVED");
});

test("an architect's fine lines stay fine on paper, and show through a highlight", async () => {
  // Ten units to a point make this page 792 by 612 points, or 11 by 8.5 inches.
  const page = { format: 1, unitsPerPt: 10, pageIndex: 0, width: 7920, height: 6120 } as const;
  const styles: VectorStyle[] = [{ stroke: "#000000" }, { fill: "#ffee00", blend: "multiply" }];
  // The filled rectangle reaches from 400 to 3000 both ways and covers part of the line at x =
  // 500. Without the multiply blend it would hide the line there.
  const pieces = ["0 M500 500L500 5000", "1 M400 400L3000 400L3000 3000L400 3000Z"];
  store().setPlanUnderlay(vectorPageUnderlay({ ...page, styles, pieces }, "Plan.pdf"));
  store().applyPlanDrawingScale(96);
  store().addSheetViewport("plan");
  const running = await openInProgram();
  const file = inFolder("Lobby.pdf");
  running.answers.paths.push(file);
  await exportSheets(running);
  await expect.poll(() => existsSync(file)).toBe(true);

  const looks = (await readPdfFile(file))[0]?.vector.styles;
  // 0.05 mm in points
  expect(looks).toContainEqual(expect.objectContaining({ stroke: "#000000", width: 0.14 }));
  expect(looks).toContainEqual(expect.objectContaining({ fill: "#ffee00", blend: "multiply" }));
});

test("a long set can be cancelled and leaves no file", async () => {
  // Nineteen sheets join the one that a new project has, which makes the 20 in the progress text.
  for (let sheet = 1; sheet < 20; sheet++) store().addSheetPage();
  const running = await openInProgram();
  const file = inFolder("Lobby.pdf");
  running.answers.paths.push(file);
  await exportSheets(running);
  // The cancelling has to happen while sheets are still being made, so the test waits for the
  // progress text first.
  await expect.poll(() => running.text()).toMatch(/Sheet \d+ of 20: AV1/);
  await running.press("Cancel");
  await expect.poll(() => running.text()).not.toContain("of 20: AV1");
  expect(await running.page.evaluate("document.querySelector('[aria-modal]')")).toBeNull();
  // A path had been given, so the missing file is due to the cancelling and not to an unanswered
  // dialog.
  expect(existsSync(file)).toBe(false);
});
