/*
 * Leads one running program through a long list of states and looks at each with two checks: the
 * rules of axe, and a contrast measurement of its own for text in drawings. Both run inside the
 * page and hand back plain strings, which the test gathers under the name of the state. The states
 * share one page and run in order, so many of them build on what an earlier one selected or drew.
 * Between two of them `closeAll` takes away popups and dialogs and leaves the rest as it is.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { dxfBox, dxfDrawing, dxfLine, dxfText } from "./fixtures/dxfDrawing";
import { openGuideProgram } from "./guide/openProgram";
import type { GuideSubject } from "./guide/page";

/** Every view, dialog and menu of the window, looked through for what keeps people out. */

let program: Awaited<ReturnType<typeof openGuideProgram>>;
beforeAll(async () => {
  program = await openGuideProgram();
});
// If the start failed there is no program, and the question mark keeps a second error from
// covering the first.
afterAll(() => program?.close());

/**
 * Read as text, because it has to run in the page and not in this process. An ES module has no
 * `require` of its own, so one is made to find the package.
 */
const axeSource = readFileSync(
  createRequire(import.meta.url).resolve("axe-core/axe.min.js"),
  "utf8",
);

/** What stands in the way of keyboards, screen readers and weak eyes, with the element at fault. */
async function findings(page: Page): Promise<string[]> {
  // This function runs in the page and sees nothing of this module; it relies on the global `axe`,
  // which the test puts there first.
  return page.evaluate(async () => {
    const { axe } = window as unknown as { axe: typeof import("axe-core") };
    const standards = ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa", "wcag22aa", "best-practice"];
    // Names the one kind of result that is read, which spares axe the full details of the others.
    const { violations } = await axe.run({
      runOnly: standards,
      resultTypes: ["violations"],
    });
    // One line for each element: a rule broken by three elements gives three findings.
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
  });
}

/** What the drawings say too faintly. The rules above read no text of a drawing. */
async function faintTexts(page: Page): Promise<string[]> {
  // For each text, looks up what is drawn at its middle, takes the nearest opaque thing beneath as
  // its ground, and compares the luminance of the two.
  return page.evaluate(() => {
    // One pixel is enough to turn a colour in whatever CSS notation into four numbers: paint it,
    // then read it back.
    const brush = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });
    function rgba(color: string): number[] {
      if (!brush) return [];
      // Without clearing, a translucent colour would mix with the one painted before.
      brush.clearRect(0, 0, 1, 1);
      brush.fillStyle = color;
      brush.fillRect(0, 0, 1, 1);
      return [...brush.getImageData(0, 0, 1, 1).data].map((part) => part / 255);
    }
    function luminance(color: string): number {
      // Undoes the sRGB curve before weighing the channels. A channel of 0.5 becomes about 0.214,
      // and since the weights add up to 1, a grey of that value has the same luminance.
      const [red = 0, green = 0, blue = 0] = rgba(color).map((part) =>
        part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4,
      );
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
    }
    /** Nothing for what lets the ground behind it through. */
    function cover(element: Element): string | null {
      // Shapes are judged by their fill and HTML elements by their background. Other SVG elements,
      // such as groups and texts, cover nothing themselves.
      const style = getComputedStyle(element);
      const isShape = element instanceof SVGGeometryElement;
      if (!isShape && element instanceof SVGElement) return null;
      const color = isShape ? style.fill : style.backgroundColor;
      const gradient = /url\("(#.+)"\)/.exec(color)?.[1];
      // The darkest part of a gradient is its foot.
      const foot = gradient && document.querySelector(gradient)?.lastElementChild;
      if (foot) return getComputedStyle(foot).stopColor;
      // One factor below 1 is enough to rule the element out: a fill opacity of 0.5 gives 0.5, and
      // the search goes on to what lies behind.
      const isOpaque = Number(style.fillOpacity) * Number(style.opacity) * (rgba(color)[3] ?? 0);
      // `none` needs its own test: a canvas ignores a value that is no colour and would paint with
      // the previous one.
      return color !== "none" && isOpaque === 1 ? color : null;
    }

    // `elementsFromPoint` passes over elements that take no pointer events, and the ground of a
    // text may be one of them.
    const everythingAnswers = document.createElement("style");
    everythingAnswers.textContent = "[role=application] * { pointer-events: all !important }";
    document.head.append(everythingAnswers);
    // These colours are compared by luminance, so their notation does not matter. A text of
    // another colour with exactly the same luminance is passed over too.
    const blocked = getComputedStyle(document.documentElement).getPropertyValue("--taken-jack");
    // Meant to stand back: taken jacks, the numbers of rack units, and the people for scale
    const quiet = [blocked, "#6b7280", "#9ca3af"].map(luminance);
    // A text that has spans is left to its innermost spans, as each of them can have its own fill.
    const texts = document.querySelectorAll("[role=application] :is(text, tspan):not(:has(tspan))");
    const faint = [...texts].flatMap((text) => {
      const { x, y, width, height } = text.getBoundingClientRect();
      // The topmost element comes first. For a point outside the window the list is empty, and the
      // text is then skipped because `place` is -1.
      const stack = document.elementsFromPoint(x + width / 2, y + height / 2);
      const place = stack.findIndex((element) => element.closest("text") === text.closest("text"));
      const { fill, stroke } = getComputedStyle(text);
      // Of letters smaller than a few pixels nobody can tell what lies behind.
      if (place < 0 || height < 4 || quiet.includes(luminance(fill))) return [];
      // What lies above the text is left out; of the rest, those that cover nothing drop out.
      const behind = stack.slice(place + 1).flatMap((element) => cover(element) ?? []);
      // An outline touches the letters all round, so it counts as their ground. With no outline
      // and nothing opaque beneath, the ground is white.
      const ground = stroke === "none" ? (behind[0] ?? "white") : stroke;
      // Sorted, so that light text on dark is measured like dark text on light.
      const [dark = 0, light = 0] = [luminance(fill), luminance(ground)].sort((a, b) => a - b);
      // Black on white gives 1.05 / 0.05 = 21. A grey of luminance 0.214 on white gives 1.05 /
      // 0.264, about 3.98, and is reported.
      const contrast = (light + 0.05) / (dark + 0.05);
      return contrast < 4.5 ? `${text.textContent}: ${contrast.toFixed(2)}` : [];
    });
    // Must go before the next state, or elements that normally let the pointer through would catch
    // its clicks.
    everythingAnswers.remove();
    return faint;
  });
}

/** Escape closes what lies in front, but for a few dialogs. */
async function closeAll(page: Page): Promise<void> {
  const open = page.locator('[data-popup], [data-color-popover], [aria-modal="true"]');
  // Counts anew after each round, since dialogs can lie on top of each other. A new dialog has to
  // give way to Escape or to a Cancel button, or this goes on until the test's time is up.
  while ((await open.count()) > 0) {
    await page.keyboard.press("Escape");
    const cancel = page.getByRole("dialog").getByRole("button", { name: "Cancel" });
    if ((await cancel.count()) > 0) await cancel.click();
  }
}

type Hand = ReturnType<typeof handOf>;

/** Uses the window by the names that a screen reader says. */
function handOf(page: Page) {
  // A string must be the whole name, while a pattern may match part of it. Of several matches the
  // first is pressed.
  const press = (name: string | RegExp) =>
    page.getByRole("button", { name, exact: true }).first().click();
  return {
    page,
    press,
    async choose(entry: string, menu?: string) {
      if (menu) await press(menu);
      await page.getByRole("menuitem", { name: entry }).click();
    },
    menuOf: (name: string | RegExp) =>
      page.getByRole("button", { name }).first().click({ button: "right" }),
    type: (field: string, text: string) => page.getByPlaceholder(field).fill(text),
    // The subject is handed over as an argument, because the function runs in the page and cannot
    // reach it otherwise.
    take: (subject: GuideSubject) => page.evaluate((name) => window.guide.take(name), subject),
    /** Of the drawing in front, for what is selected there */
    async menu() {
      // Opens the menu by the keyboard, so the drawing needs the focus first. Waiting for the menu
      // keeps the checks from running too early.
      await page.getByRole("application").first().focus();
      await page.keyboard.press("Shift+F10");
      await page.getByRole("menu").waitFor();
    },
  };
}

/** A strip at the right of the sheet; the import has something to say of each box. */
const titleBlock = dxfDrawing({
  header: [
    [9, "$INSUNITS"],
    [70, 1],
  ],
  entities: [
    dxfBox([0, 0], [35, 23]),
    dxfLine([32, 0], [32, 23]),
    ...["SHEET NO:", "DATE:", "SCALE:"].flatMap((label, box) => [
      dxfLine([32, 2 * box + 2], [35, 2 * box + 2]),
      dxfText(label, [32.1, 2 * box + 1.8], 0.08),
    ]),
  ],
});

/**
 * The order is part of the list: "the menu of a wire" opens the menu for the wire that the entry
 * before it took. An entry that is moved or removed can break those after it.
 */
const states: readonly [name: string, open: (hand: Hand) => Promise<unknown>][] = [
  ["the welcome screen", async () => {}],
  ["a schematic", ({ page }) => page.evaluate(() => window.guide.openBoardroom())],
  ["a wire", ({ take }) => take("wire")],
  ["the menu of a wire", ({ menu }) => menu()],
  ["a wire drawn as a tag", ({ take }) => take("tagged wire")],
  ["a device", ({ take }) => take("device")],
  [
    "an address that another device has",
    ({ page }) => page.getByRole("textbox", { name: "IP Address" }).fill("10.0.4.11"),
  ],
  ["the menu of a device", ({ menu }) => menu()],
  ["new jacks", ({ press }) => press("+ CONNECTION")],
  ["a group of jacks", ({ press }) => press("Expand Audio In")],
  ["a device of the user's own", ({ take }) => take("own device")],
  [
    "a product",
    async ({ press, type }) => {
      await type("Search products…", "nuc");
      await press(/NUC/);
    },
  ],
  ["a search without a result", ({ type }) => type("Search products…", "xyz")],
  [
    "an open folder",
    async ({ press, type }) => {
      await type("Search products…", "");
      await press(/^Sources/);
    },
  ],
  [
    "the move of a folder",
    async ({ menuOf, choose }) => {
      await menuOf(/^Sources/);
      await choose("Move");
    },
  ],
  ["the library's menu", ({ press }) => press("Library")],
  ["the user's inventory", ({ choose }) => choose("User Inventory", "Library")],
  ["the prompt", ({ choose }) => choose("Get AI Prompt", "Library")],
  ["signals", ({ press }) => press("Signals")],
  [
    "connectors",
    async ({ press }) => {
      await press("Signals");
      await press(/^Connectors/);
    },
  ],
  ["design checks", ({ press }) => press(/^Checks/)],
  ["wire types", ({ press }) => press("All wires")],
  ["a new schematic", ({ press }) => press("New schematic")],
  ["a new project", ({ press }) => press("New project")],
  ["a question", ({ press }) => press(/^Delete Version/)],
  ["exports", ({ press }) => press("Export")],
  ["the export of cables", ({ choose }) => choose("Cable schedule CSV", "Export")],
  ["the export of sheets", ({ choose }) => choose("PDF Sheet Set", "Export")],
  ["printing", ({ choose }) => choose("Print", "Export")],
  ["a plan with its background", ({ take }) => take("plan background")],
  ["a plan without one", ({ take }) => take("blank plan")],
  ["a wall tag", ({ take }) => take("wall tag")],
  ["an item of an elevation", ({ take }) => take("wall item")],
  ["the menu of an elevation", ({ menu }) => menu()],
  ["several items", ({ page }) => page.keyboard.press("Control+a")],
  [
    "markup",
    async ({ page, press }) => {
      // Draws a box of 60 by 40 pixels, with steps between so that the page sees a drag and not a
      // jump. The entries about components start from this markup.
      await press(/^Box/);
      await page.mouse.move(700, 300);
      await page.mouse.down();
      await page.mouse.move(760, 340, { steps: 3 });
      await page.mouse.up();
      await press(/^Select/);
    },
  ],
  ["a colour", ({ press }) => press("Fill")],
  [
    "a component made of markup",
    async ({ menu, choose }) => {
      await menu();
      await choose("Create Component");
    },
  ],
  [
    "the end of a component's editing",
    async ({ page, menu, choose, press }) => {
      // The dialog of the entry before was dismissed without creating anything, so this one starts
      // over and goes through to the end.
      await menu();
      await choose("Create Component");
      await page.getByRole("dialog").getByLabel("Name", { exact: true }).fill("Lectern");
      await press("Create");
      await menu();
      await choose("Edit");
      await press("Done");
    },
  ],
  ["a new part", ({ choose }) => choose("New Part", "Library")],
  ["a new folder", ({ choose }) => choose("New folder", "Library")],
  [
    "the link of a device",
    async ({ press, type, menuOf, choose }) => {
      await press("Schematic");
      await type("Search products…", "room pc");
      await menuOf(/^Northside Room PC/);
      await choose("Link");
    },
  ],
  [
    "a device for the library",
    async ({ press, type }) => {
      await type("Search products…", "");
      await press("New device");
      await press("Save to library");
    },
  ],
  [
    "the places in a rack",
    async ({ page, press, choose }) => {
      await press("Elevation");
      await press("Done");
      await press("Update Current Module");
      await page.evaluate(() => window.guide.store().addComponentFromPart("ma-erk-series"));
      await press("Schematic");
      // The device's id is not known here, so it is looked up by its label in the store. If there
      // is none, `null` is passed.
      await page.evaluate(() => {
        const { scene, selectSchematic } = window.guide.store();
        const amplifier = scene.schematic?.devices.find(({ label }) => label === "Amplifier");
        selectSchematic(amplifier?.id ?? null);
      });
      await press("Assign");
      await choose("");
    },
  ],
  ["news", ({ page }) => page.evaluate(() => window.__lumoraShowWhatsNew?.("1.0.0"))],
  ["a section", ({ press }) => press("Section")],
  ["a wall plate", ({ press }) => press("Plates")],
  ["a view on a sheet", ({ take }) => take("wall view")],
  ["the menu of a sheet", ({ menu }) => menu()],
  [
    "a title block with findings",
    async ({ page, press }) => {
      await press(/^Title block/);
      const name = "Office.dxf";
      // The drawing is handed over from memory, so no file has to be written. The dialog comes
      // once the import has read it, hence the wait below.
      const file = { name, mimeType: "image/vnd.dxf", buffer: Buffer.from(titleBlock) };
      await page.locator("#sheet-titleblock-import").setInputFiles(file);
      await page.getByRole("dialog").waitFor();
    },
  ],
  ["a cable schedule", ({ take }) => take("cable schedule")],
  ["a list of addresses", ({ take }) => take("IP list")],
  ["an index of sheets", ({ take }) => take("sheet index")],
  ["three panes", ({ press }) => press("Triple")],
];

// All states share one test and one time limit of three minutes, so a longer list may need more.
test("no view, dialog or menu keeps anybody out", async () => {
  const { page } = program;
  // The script lives as long as the document does: a state that reloaded the page would leave the
  // later checks without `axe`.
  await page.addScriptTag({ content: axeSource });
  // Colours that fade in have no contrast yet.
  await page.emulateMedia({ reducedMotion: "reduce" });
  const hand = handOf(page);
  const found: string[] = [];
  for (const [name, open] of states) {
    await open(hand);
    const all = [...(await findings(page)), ...(await faintTexts(page))];
    for (const finding of all) found.push(`${name}: ${finding}`);
    await closeAll(page);
  }
  // Compared at the very end, so one run shows the findings of all states and not just the first.
  expect(found).toEqual([]);
}, 180_000);
