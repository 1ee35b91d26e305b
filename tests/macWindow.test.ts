import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openGuideProgram } from "./guide/openProgram";

/** The window of a Mac as the packaged program has it: without a title bar, moved by the header. */

const MAC =
  "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) Lumora/1.0.0 Chrome/140.0.0.0 Electron/45.0.0 Safari/537.36";

let program: Awaited<ReturnType<typeof openGuideProgram>>;
let page: Page;
beforeAll(async () => {
  program = await openGuideProgram();
  const browser = program.page.context().browser();
  if (!browser) throw new Error("The page has no browser.");
  page = await browser.newPage({ userAgent: MAC, viewport: { width: 1440, height: 900 } });
  await page.goto(program.page.url());
  await page.waitForFunction("window.__lumoraShowHelp");
  await page.evaluate(() => window.guide.openBoardroom());
});
afterAll(() => program?.close());

/**
 * What stands at the places of the header by which the window can be moved. The system knows nothing
 * of layers: of all parts of the page that speak of a place, the last in the page counts.
 */
function movingParts(): Promise<string[]> {
  return page.evaluate(() => {
    const parts = [...document.querySelectorAll("*")].flatMap((element) => {
      const region = getComputedStyle(element).getPropertyValue("-webkit-app-region");
      return region === "none" ? [] : [{ region, box: element.getBoundingClientRect() }];
    });
    const header = document.querySelector("header")?.getBoundingClientRect();
    const found = new Set<string>();
    for (let x = 2; header && x < header.right; x += 4) {
      for (let y = 2; y < header.bottom; y += 4) {
        const last = parts.findLast(
          ({ box }) => x >= box.left && x < box.right && y >= box.top && y < box.bottom,
        );
        if (last?.region !== "drag") continue;
        const control = document.elementFromPoint(x, y)?.closest("button, input, label, a");
        found.add(control ? (control.getAttribute("aria-label") ?? control.tagName) : "the header");
      }
    }
    return [...found];
  });
}

test("the header moves the window, but none of its controls do, and nothing that lies over it", async () => {
  expect(await movingParts()).toEqual(["the header"]);
  await page.getByRole("button", { name: "Signals", exact: true }).first().click();
  expect(await movingParts()).toEqual([]);
});
