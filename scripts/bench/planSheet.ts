/**
 * Whether the picture follows the hand while a sheet is zoomed that shows an architect's heavy plan:
 * the longest time that the page works at one stretch. The screen has a frame every 16.7 ms.
 */
import type { Page } from "playwright-core";
import { expectShown, openMeasuredPage } from "./measuredPage";

const ZOOM_STEPS = 30;
const HALT_MS = 400;
const ROUNDS = 5;
const SETTLING_MS = 4000;

const longestFrame = (where: "plan" | number) => async () => {
  const { page, close } = await openMeasuredPage("planSheetPage");
  try {
    await page.evaluate((place) => window.showPlan(place), where);
    await page.waitForTimeout(SETTLING_MS);
    await expectShown(page.locator("canvas"), where === "plan" ? 1 : where);
    await page.mouse.move(600, 400);
    await page.keyboard.down("Control");
    const longest: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await page.waitForTimeout(SETTLING_MS);
      longest.push(await longestTask(page, () => zoomInAndOut(page)));
    }
    return longest.sort((a, b) => a - b)[ROUNDS >> 1] ?? Number.NaN;
  } finally {
    await close();
  }
};

/** With a halt after each way, in which the program begins to draw sharply */
async function zoomInAndOut(page: Page): Promise<void> {
  for (const way of [-20, 20]) {
    for (let step = 0; step < ZOOM_STEPS; step++) await page.mouse.wheel(0, way);
    await page.waitForTimeout(HALT_MS);
  }
}

/** In milliseconds of the page's own work: a busy machine does not change them. */
async function longestTask(page: Page, act: () => Promise<void>): Promise<number> {
  const browser = page.context().browser();
  await browser?.startTracing(page, { categories: ["disabled-by-default-devtools.timeline"] });
  await act();
  const trace = JSON.parse(String(await browser?.stopTracing()));
  const events = trace.traceEvents as { name: string; tdur?: number }[];
  const tasks = events.filter(({ name }) => name === "RunTask");
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}

export const planSheetMeasurements = [
  {
    name: "The longest frame while zooming a sheet with three heavy plans",
    unit: "ms",
    run: longestFrame(3),
  },
  { name: "  a sheet with one of them", unit: "ms", run: longestFrame(1) },
  { name: "  an empty sheet", unit: "ms", run: longestFrame(0) },
  { name: "  the plan itself", unit: "ms", run: longestFrame("plan") },
];
