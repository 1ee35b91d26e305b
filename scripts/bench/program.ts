/**
 * What the hand feels in the whole window, with its panels round full drawings: how much the page
 * works for one step of the mouse or one key. A display shows a frame every 16.7 ms.
 */
import type { CDPSession, Locator, Page } from "playwright-core";
import type { Id } from "../../src/foundations/model/scene";
import {
  type CountedWork,
  expectShown,
  openMeasuredPage,
  startClock,
  workOfStep,
} from "./measuredPage";

interface OpenProgram {
  page: Page;
  clock: CDPSession;
}

/** Pages with a hundred devices and 250 wires each, an elevation and a plan, all of them full. */
function measured(
  name: string,
  run: (program: OpenProgram) => Promise<number>,
  devices = 100,
  devicesOnPage = 100,
) {
  return {
    name,
    unit: "ms",
    async run() {
      const { page, close } = await openMeasuredPage("programPage");
      try {
        const clock = await startClock(page);
        await page.waitForFunction("window.program?.isReady");
        await page.evaluate(
          ([count = 0, onPage]) => window.program.open(count, onPage),
          [devices, devicesOnPage],
        );
        return await run({ page, clock });
      } finally {
        await close();
      }
    },
  };
}

export const programMeasurements = [
  measured("Dragging a device with ten wires by a step, the whole window", (program) =>
    dragDevice(program),
  ),
  measured("  the program's own part of it", (program) => dragDevice(program, "ScriptDuration")),
  measured("  panning its page by a step", (program) => panStep(program, "schematic")),
  measured("Dragging a component of a full elevation by a step", (program) =>
    dragComponent(program),
  ),
  measured("  the program's own part of that", (program) =>
    dragComponent(program, "ScriptDuration"),
  ),
  measured("  panning it by a step", (program) => panStep(program, "elevation")),
  measured("Panning a plan of 200,000 background lines by a step", (program) =>
    panStep(program, "plan"),
  ),
  ...[300, 2000].flatMap((devices) => [
    measured(`Moving one device in a project of ${devices} devices`, editStep, devices),
    measured("  undoing that", undoStep, devices),
    measured("  a letter typed into its name", letterStep, devices),
    measured("  turning back to another page", (program) => pageStep(program, 2), devices),
  ]),
  measured("  turning to a page not seen lately", (program) => pageStep(program, 20), 2000),
  measured("  turning to a page of 1,000 devices", (program) => pageStep(program, 2), 2000, 1000),
  { ...measured("Memory that a day of 2,000 edits leaves behind", dayOfWork, 300), unit: "MB" },
];

/** The drawing's surface, when all of the drawing is shown on it. */
async function showDrawing({ page }: OpenProgram, view: MeasuredView): Promise<Locator> {
  await page.evaluate((kind) => window.program.store().setPaneView(0, kind), view);
  const canvas = page.getByRole("application");
  await page.getByRole("button", { name: /^Frame / }).click();
  await page.waitForTimeout(SETTLING_MS);
  const { shapes, least } = fullViews[view];
  await expectShown(canvas.locator(shapes), least);
  return canvas;
}

/** What tells that a drawing is all there */
const fullViews = {
  schematic: { shapes: "[data-device-id]", least: 100 },
  elevation: { shapes: "svg rect[cursor='pointer']", least: 200 },
  plan: { shapes: "canvas", least: 1 },
};
type MeasuredView = keyof typeof fullViews;

const SETTLING_MS = 1000;

async function panStep(program: OpenProgram, view: MeasuredView): Promise<number> {
  const canvas = await showDrawing(program, view);
  await canvas.hover();
  return workOfStep(program, (step) => program.page.mouse.wheel(0, step % 20 < 10 ? 6 : -6));
}

async function dragDevice(program: OpenProgram, counted?: CountedWork): Promise<number> {
  const canvas = await showDrawing(program, "schematic");
  return dragStep(program, canvas.locator('[data-device-id="device-55"] rect').first(), counted);
}

async function dragComponent(program: OpenProgram, counted?: CountedWork): Promise<number> {
  const canvas = await showDrawing(program, "elevation");
  return dragStep(program, await shapeOf(program, canvas, DISPLAY_WITH_CONDUIT), counted);
}

/** Always the same one: what a step costs depends on what is tied to it and near it. */
const DISPLAY_WITH_CONDUIT = "box-64";

/** The shape by which the mouse takes hold of a component: names may lie over the others. */
async function shapeOf({ page }: OpenProgram, canvas: Locator, id: Id): Promise<Locator> {
  for (const shape of await canvas.locator("svg rect[cursor='pointer']").all()) {
    await shape.click({ force: true });
    const selected = await page.evaluate(() => window.program.store().selectedIds);
    if (selected.includes(id)) return shape;
  }
  throw new Error(`Nothing takes hold of ${id}.`);
}

async function dragStep(
  program: OpenProgram,
  item: Locator,
  counted?: CountedWork,
): Promise<number> {
  const { mouse } = program.page;
  const box = await item.boundingBox();
  if (!box) throw new Error("There is nothing to drag.");
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await mouse.move(x, y);
  await mouse.down();
  // Not by `mouse.move`: at each move with a button down it runs scripts of its own in the page.
  const moveOn = (step: number) =>
    program.clock.send("Input.dispatchMouseEvent", {
      type: "mouseMoved",
      x: x + 8 + 3 * step,
      y: y + 3 * (step % 12),
      button: "left",
      buttons: 1,
    });
  // Whoever draws all day has dragged before: the engine has compiled what a step calls.
  for (let step = 0; step < EARLIER_STEPS; step++) {
    await moveOn(60 + (step % 40));
    await program.page.evaluate(() => new Promise(requestAnimationFrame));
  }
  const work = await workOfStep(program, moveOn, counted);
  await mouse.up();
  return work;
}

const EARLIER_STEPS = 200;

async function editStep(program: OpenProgram): Promise<number> {
  await showDrawing(program, "schematic");
  return workOfStep(program, (step) =>
    program.page.evaluate((dx) => window.program.moveDevice(dx), step % 2 ? 14 : -14),
  );
}

async function undoStep(program: OpenProgram): Promise<number> {
  await showDrawing(program, "schematic");
  await program.page.evaluate(() => window.program.moveDevice(14));
  return workOfStep(program, (step) =>
    program.page.keyboard.press(step % 2 ? "Control+Shift+z" : "Control+z"),
  );
}

async function letterStep(program: OpenProgram): Promise<number> {
  await showDrawing(program, "schematic");
  await program.page.evaluate(() => window.program.selectDevice());
  await program.page.getByLabel("Device ID").focus();
  return workOfStep(program, () => program.page.keyboard.press("a"));
}

/** Turns through so many pages, again and again. */
async function pageStep(program: OpenProgram, pages: number): Promise<number> {
  await showDrawing(program, "schematic");
  return workOfStep(program, (step) =>
    program.page.evaluate((place) => window.program.showPage(place), step % pages),
  );
}

const PROJECTS = 10;
const EDITS = 200;

/** Edits on changing pages and in changing views, in one project after the other. */
async function dayOfWork({ page, clock }: OpenProgram): Promise<number> {
  const work = async () => {
    await page.evaluate(() => window.program.open(300));
    for (let edit = 0; edit < EDITS; edit++) {
      await page.evaluate(async (step) => {
        const { store, showPage, moveDevice } = window.program;
        if (step % 20 === 0) store().setPaneView(0, step % 40 ? "elevation" : "schematic");
        if (step % 10 === 0) showPage((step / 10) % 3);
        moveDevice(step % 2 ? 14 : -14);
        await new Promise((drawn) => requestAnimationFrame(drawn));
      }, edit);
    }
  };
  const megabytes = async () => {
    await page.evaluate(() => window.program.open(300));
    await page.waitForTimeout(SETTLING_MS);
    await clock.send("HeapProfiler.collectGarbage");
    return (await clock.send("Runtime.getHeapUsage")).usedSize / 1e6;
  };
  // What is kept to be quick fills up with the first project.
  await work();
  const before = await megabytes();
  for (let project = 0; project < PROJECTS; project++) await work();
  return (await megabytes()) - before;
}
