/**
 * What a full drawing costs the page when it is drawn, panned and edited. Counted is the time that
 * the page works, without its waits for the next display frame, of which there is one every 16.7 ms.
 */
import type { CDPSession, Page } from "playwright-core";
import { openGallery } from "../../tests/gallery/openGallery";

const RUNS = 7;
const STEPS = 20;

interface SurfaceTimes {
  drawing: number;
  panStep: number;
  zoomStep: number;
  dragStep: number;
}

let times: Promise<SurfaceTimes> | null = null;

/** Measured together, on one page, when the first of them is asked for. */
function surfaceTimes(): Promise<SurfaceTimes> {
  times ??= measureSurface();
  return times;
}

export const drawingSurfaceMeasurements = [
  {
    name: "Drawing 2,000 shapes",
    unit: "ms",
    run: async () => (await surfaceTimes()).drawing,
  },
  { name: "  panning them by a step", unit: "ms", run: async () => (await surfaceTimes()).panStep },
  {
    name: "  zooming them by a step",
    unit: "ms",
    run: async () => (await surfaceTimes()).zoomStep,
  },
  {
    name: "  dragging one of them by a step",
    unit: "ms",
    run: async () => (await surfaceTimes()).dragStep,
  },
];

async function measureSurface(): Promise<SurfaceTimes> {
  const { page, close } = await openGallery("?shapes=2000");
  try {
    const canvas = page.locator('[data-surface="elevation"]').getByRole("application");
    await canvas.scrollIntoViewIfNeeded();
    const area = await canvas.boundingBox();
    const item = await canvas.locator("svg rect").first().boundingBox();
    if (!area || !item) throw new Error("The surface shows nothing.");

    const { mouse, keyboard } = page;
    const clock = await page.context().newCDPSession(page);
    await clock.send("Performance.enable");
    const drag = async (x: number, y: number, button: "left" | "middle") => {
      await mouse.move(x, y);
      await mouse.down({ button });
      const work = await pageWork(page, clock, async () => {
        for (let step = 1; step <= STEPS; step++) await mouse.move(x + step, y - step);
      });
      await mouse.up({ button });
      return work / STEPS;
    };
    return {
      drawing: await median(async () => {
        await mouse.move(area.x + 2, area.y + 2);
        await mouse.down();
        await mouse.move(area.x + area.width - 2, area.y + area.height - 2);
        await mouse.up();
        await keyboard.press("Delete");
        return pageWork(page, clock, () => keyboard.press("Control+z"));
      }),
      dragStep: await median(async () => {
        const work = await drag(item.x + item.width / 2, item.y + item.height / 2, "left");
        await keyboard.press("Control+z");
        return work;
      }),
      panStep: await median(() => drag(area.x + 400, area.y + 260, "middle")),
      zoomStep: await median(async () => {
        await keyboard.down("Control");
        const work = await pageWork(page, clock, async () => {
          for (let step = 0; step < STEPS; step++) await mouse.wheel(0, step % 2 ? 10 : -10);
        });
        await keyboard.up("Control");
        return work / STEPS;
      }),
    };
  } finally {
    await close();
  }
}

/** Milliseconds that the page's main thread worked until everything was drawn. */
async function pageWork(
  page: Page,
  clock: CDPSession,
  act: () => Promise<unknown>,
): Promise<number> {
  const workSoFar = async () => {
    const { metrics } = await clock.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN;
  };
  const before = await workSoFar();
  await act();
  await page.evaluate(
    () => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))),
  );
  return ((await workSoFar()) - before) * 1000;
}

/** The middle of several runs, after one that warms up. */
async function median(run: () => Promise<number>): Promise<number> {
  await run();
  const results: number[] = [];
  while (results.length < RUNS) results.push(await run());
  return results.sort((a, b) => a - b)[Math.floor(RUNS / 2)] ?? Number.NaN;
}
