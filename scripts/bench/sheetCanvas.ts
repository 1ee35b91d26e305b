/** How much a sheet with six full drawings works while it is panned, and after an edit in them. */
import type { CDPSession, Page } from "playwright-core";
import { openMeasuredPage, workSoFar } from "./measuredPage";

const STEPS = 40;
const SETTLING_MS = 1500;

interface SheetTimes {
  panStep: number;
  dragStep: number;
  edit: number;
}

let times: Promise<SheetTimes> | null = null;

/** Measured together, on one page, when the first of them is asked for. */
function sheetTimes(): Promise<SheetTimes> {
  times ??= measureSheet();
  return times;
}

export const sheetCanvasMeasurements = [
  {
    name: "Panning a sheet with six full drawings by a step",
    unit: "ms",
    run: async () => (await sheetTimes()).panStep,
  },
  {
    name: "  dragging one of its viewports by a step",
    unit: "ms",
    run: async () => (await sheetTimes()).dragStep,
  },
  {
    name: "One edit in a drawing that is shown on ten sheets",
    unit: "ms",
    run: async () => (await sheetTimes()).edit,
  },
];

async function measureSheet(): Promise<SheetTimes> {
  const { page, close } = await openMeasuredPage("sheetCanvasPage");
  try {
    const clock = await page.context().newCDPSession(page);
    await clock.send("Performance.enable", { timeDomain: "threadTicks" });
    const { mouse } = page;
    await mouse.move(400, 400);
    const panStep = await workOfStep(page, clock, (step) =>
      mouse.wheel(0, step % 20 < 10 ? 6 : -6),
    );
    await mouse.down();
    const dragStep = await workOfStep(page, clock, (step) => mouse.move(410 + step, 410 + step));
    await mouse.up();
    const edit = await workOfStep(page, clock, () =>
      page.evaluate(() => window.measuredSheet.editElevation()),
    );
    return { panStep, dragStep, edit };
  } finally {
    await close();
  }
}

/** Milliseconds of the page's main thread, each step with all that follows from it. */
async function workOfStep(
  page: Page,
  clock: CDPSession,
  act: (step: number) => Promise<unknown>,
): Promise<number> {
  const drawn = () =>
    page.evaluate(
      () => new Promise((done) => requestAnimationFrame(() => requestIdleCallback(() => done(0)))),
    );
  await act(0);
  await page.waitForTimeout(SETTLING_MS);
  const before = await workSoFar(clock);
  for (let step = 1; step <= STEPS; step++) {
    await act(step);
    await drawn();
  }
  return ((await workSoFar(clock)) - before) / STEPS;
}
