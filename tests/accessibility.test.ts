import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openGuideProgram } from "./guide/openProgram";
import type { GuideSubject } from "./guide/page";

/** Every view, dialog and menu of the window, looked through for what keeps people out. */

let program: Awaited<ReturnType<typeof openGuideProgram>>;
beforeAll(async () => {
  program = await openGuideProgram();
});
afterAll(() => program?.close());

const axeSource = readFileSync(
  createRequire(import.meta.url).resolve("axe-core/axe.min.js"),
  "utf8",
);

/** What stands in the way of keyboards, screen readers and weak eyes, with the element at fault. */
async function findings(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    const { axe } = window as unknown as { axe: typeof import("axe-core") };
    const standards = ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa", "wcag22aa", "best-practice"];
    const { violations } = await axe.run({
      runOnly: standards,
      resultTypes: ["violations"],
    });
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
  });
}

/** Escape closes what lies in front; a menu lies over the dialog that opened it. */
async function closeAll(page: Page): Promise<void> {
  const open = page.locator('[data-popup], [aria-modal="true"]');
  while ((await open.count()) > 0) await page.keyboard.press("Escape");
}

type Hand = ReturnType<typeof handOf>;

/** Uses the window by the names that a screen reader says. */
function handOf(page: Page) {
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true }).first();
  return {
    page,
    press: (name: string | RegExp) => button(name).click(),
    choose: (name: string) => page.getByRole("menuitem", { name }).first().click(),
    menuOf: (name: string | RegExp) => button(name).click({ button: "right" }),
    take: (subject: GuideSubject) => page.evaluate((name) => window.guide.take(name), subject),
    async view(name: string) {
      await page.getByRole("button", { name, exact: true }).first().click();
    },
    /** The menu of the drawing in front */
    async drawingMenu() {
      await page.keyboard.press("Shift+F10");
      await page.getByRole("menu").waitFor();
    },
  };
}

const states: readonly [name: string, open: (hand: Hand) => Promise<unknown>][] = [
  ["the welcome screen", async () => {}],
  ["a schematic", ({ page }) => page.evaluate(() => window.guide.openBoardroom())],
  ["a wire", ({ take }) => take("wire")],
  ["the menu of a wire", ({ drawingMenu }) => drawingMenu()],
  ["a wire drawn as a tag", ({ take }) => take("tagged wire")],
  ["a device", ({ take }) => take("device")],
  ["the menu of a device", ({ drawingMenu }) => drawingMenu()],
  ["a device of the user's own", ({ take }) => take("own device")],
  ["new jacks", ({ press }) => press("+ Add")],
  ["a folder of the library", ({ press }) => press(/^Sources/)],
  ["the menu of a folder", ({ menuOf }) => menuOf(/^Sources/)],
  [
    "a product",
    async ({ page, press }) => {
      await page.getByPlaceholder("Search products…").fill("nuc");
      await press(/NUC/);
    },
  ],
  [
    "a search without a result",
    ({ page }) => page.getByPlaceholder("Search products…").fill("xyz"),
  ],
  [
    "the library's menu",
    async ({ page, press }) => {
      await page.getByPlaceholder("Search products…").fill("");
      await press("Library");
    },
  ],
  ["the user's inventory", ({ choose }) => choose("User Inventory")],
  [
    "the prompt",
    async ({ press, choose }) => {
      await press("Library");
      await choose("Get AI Prompt");
    },
  ],
  ["signals", ({ press }) => press("Signals")],
  ["connectors", ({ press }) => press("Connectors")],
  ["design checks", ({ press }) => press(/^Checks/)],
  ["wire types", ({ press }) => press("All wires")],
  ["the name of a new schematic", ({ press }) => press("New schematic")],
  ["the name of a new project", ({ press }) => press("New project")],
  ["the exports", ({ press }) => press("Export")],
  ["the export of cables", ({ choose }) => choose("Cable schedule CSV")],
  [
    "the export of sheets",
    async ({ press, choose }) => {
      await press("Export");
      await choose("PDF Sheet Set");
    },
  ],
  [
    "printing",
    async ({ press, choose }) => {
      await press("Export");
      await choose("Print");
    },
  ],
  ["a plan with its background", ({ take }) => take("plan background")],
  ["a plan without one", ({ take }) => take("blank plan")],
  ["a wall tag", ({ take }) => take("wall tag")],
  ["an item of an elevation", ({ take }) => take("wall item")],
  ["the menu of an elevation", ({ drawingMenu }) => drawingMenu()],
  [
    "a new part",
    async ({ press, choose }) => {
      await press("Library");
      await choose("New Part");
    },
  ],
  [
    "a new folder",
    async ({ press, choose }) => {
      await press("Library");
      await choose("New folder");
    },
  ],
  ["a section", ({ press }) => press("Section")],
  ["a wall plate", ({ press }) => press("Plates")],
  ["a view on a sheet", ({ take }) => take("wall view")],
  ["the menu of a sheet", ({ drawingMenu }) => drawingMenu()],
  ["a cable schedule", ({ take }) => take("cable schedule")],
  ["a list of addresses", ({ take }) => take("IP list")],
  ["an index of sheets", ({ take }) => take("sheet index")],
  ["three panes", ({ press }) => press("Triple")],
];

test("no view, dialog or menu keeps anybody out", async () => {
  const { page } = program;
  page.setDefaultTimeout(3000);
  await page.addScriptTag({ content: axeSource });
  // Colours that fade in have no contrast yet.
  await page.emulateMedia({ reducedMotion: "reduce" });
  const hand = handOf(page);
  const found: string[] = [];
  for (const [name, open] of states) {
    try {
      await open(hand);
    } catch (error) {
      found.push(`${name}: ${String(error).slice(0, 500)}`);
      await page.screenshot({ path: `/tmp/hands/t-${name}.png` });
    }
    for (const finding of await findings(page)) found.push(`${name}: ${finding}`);
    await closeAll(page);
  }
  expect(found).toEqual([]);
}, 180_000);
