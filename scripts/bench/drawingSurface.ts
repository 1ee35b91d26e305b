/**
 * How fast a full drawing is drawn, and how fast it follows the hand: the time from one event of
 * the pointer until the page has painted the frame that shows it. There is one every 16.7 ms.
 */
import type { CDPSession, Page } from "playwright-core";
import type { Scene } from "../../src/foundations/model/scene";
import { newAnnotationComponent } from "../../src/physical/model/components/drawingModules";
import { createNewScene } from "../../src/store/model/newScene";
import { openHandProgram, openSurface } from "../../tests/hand/takeSurface";
import { expectShown } from "./measuredPage";

const SHAPES = 2000;
const RUNS = 7;
const STEPS = 40;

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
  const { page, close } = await openHandProgram();
  try {
    const { canvas } = await openSurface(page, "elevation");
    await page.evaluate((scene) => window.hand.store().loadScene(scene), wallOfShapes(SHAPES));
    const shapes = canvas.locator("svg rect, svg text");
    await shapes.nth(SHAPES - 1).waitFor({ state: "attached" });
    const area = await canvas.boundingBox();
    const item = await canvas.locator("svg rect[cursor]").first().boundingBox();
    if (!area || !item) throw new Error("The surface shows nothing.");

    const { mouse, keyboard } = page;
    const clock = await page.context().newCDPSession(page);
    await clock.send("Performance.enable");
    const drag = async (x: number, y: number, button: "left" | "middle") => {
      await mouse.move(x, y);
      await mouse.down({ button });
      // Beyond the slip of a click, where a drag begins.
      await mouse.move(x + 8, y);
      const time = await medianStep(page, (step) => mouse.move(x + 8 + step, y - step));
      await mouse.up({ button });
      return time;
    };
    const edits = () => page.evaluate(() => window.hand.store().past.length);
    const dragItem = async ({ x, y, width, height }: typeof item) => {
      const before = await edits();
      const time = await drag(x + width / 2, y + height / 2, "left");
      if ((await edits()) !== before + 1) throw new Error("The item was not dragged.");
      return time;
    };
    const zoom = async () => {
      await keyboard.down("Control");
      const time = await medianStep(page, (step) => mouse.wheel(0, step % 2 ? 10 : -10));
      await keyboard.up("Control");
      return time;
    };
    return {
      drawing: await median(async () => {
        await mouse.move(area.x + 2, area.y + 2);
        await mouse.down();
        await mouse.move(area.x + area.width - 2, area.y + area.height - 2);
        await mouse.up();
        await keyboard.press("Delete");
        await shapes.nth(SHAPES / 10).waitFor({ state: "detached" });
        const work = await pageWork(page, clock, () => keyboard.press("Control+z"));
        await expectShown(shapes, SHAPES);
        return work;
      }),
      dragStep: await dragItem(item),
      panStep: await drag(area.x + 400, area.y + 260, "middle"),
      zoomStep: await zoom(),
    };
  } finally {
    await close();
  }
}

/** An elevation with boxes and texts in rows: a box is one shape, a text two. */
function wallOfShapes(count: number): Scene {
  const columns = Math.ceil(Math.sqrt(count));
  const components = Array.from({ length: (count * 2) / 3 }, (_, index) =>
    newAnnotationComponent({
      id: `item-${index}`,
      type: index % 2 ? "text" : "rect",
      view: "elevation",
      center: { x: 6 * (index % columns), y: 0, z: 6 * Math.floor(index / columns) },
      size: { w: 4, h: 4 },
    }),
  );
  const scene = createNewScene();
  const [wall] = scene.wallElevations ?? [];
  if (!wall) throw new Error("A new project has no wall.");
  const view = { layout: "single", active: "elevation", panes: ["elevation"] } as const;
  return {
    ...scene,
    view: { ...view, panes: ["elevation"] },
    components,
    wallElevations: [{ ...wall, components }],
  };
}

/** From an event of the user until the page has painted what it changed */
export async function medianStep(
  page: Page,
  act: (step: number) => Promise<unknown>,
): Promise<number> {
  const times: number[] = [];
  for (let step = 1; step <= STEPS; step++) {
    await page.evaluate(watchNextFrame);
    await act(step);
    times.push(await page.evaluate<number>("painted"));
  }
  return middleOf(times);
}

/**
 * Makes the promise `painted` of the milliseconds between the next event and the end of the frame
 * that shows what it changed. A message sent within a frame arrives when that frame is painted.
 */
const watchNextFrame = `{
  let start = 0;
  const begin = () => { start ||= performance.now(); };
  for (const type of ["pointermove", "wheel", "keydown"]) {
    addEventListener(type, begin, { capture: true, once: true });
  }
  window.painted = new Promise((done) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => done(performance.now() - start);
    new MutationObserver((_, observer) => {
      if (!start) return;
      observer.disconnect();
      requestAnimationFrame(() => port2.postMessage(null));
    }).observe(document.body, { subtree: true, childList: true, attributes: true });
  });
  0;
}`;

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
  return middleOf(results);
}

function middleOf(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}
