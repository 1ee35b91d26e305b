/** How much the whole window works on the sheets of a project. */
import type { CDPSession, Page } from "playwright-core";
import { expectShown, openMeasuredPage, startClock, workOfStep, workSoFar } from "./measuredPage";

interface OpenSheets {
  page: Page;
  clock: CDPSession;
}

interface Project {
  devices: number;
  devicesOnPage: number;
  /** The last one lists all wires in a table, and is in front. */
  sheets: number;
}

/**
 * Opens a page of its own for each call, brings the project onto its sheets, and hands page and
 * clock to `run`. The page is closed even if `run` throws.
 */
async function onSheets(
  project: Project,
  run: (sheets: OpenSheets) => Promise<number>,
): Promise<number> {
  const { page, close } = await openMeasuredPage("programPage");
  try {
    const clock = await startClock(page);
    // The calls below need `window.program`, which the page's own script sets.
    await page.waitForFunction("window.program?.isReady");
    // This function runs inside the browser and cannot see variables of this module, so the
    // numbers travel as its argument.
    await page.evaluate(({ devices, devicesOnPage, sheets }) => {
      window.program.store().setPaneView(0, "sheet");
      window.program.open(devices, devicesOnPage);
      window.program.addSheets(sheets);
      window.program.store().setPaneView(0, "sheet");
    }, project);
    // Measuring starts once the table stands on the screen; otherwise its first drawing could fall
    // into the first step.
    await expectShown(page.getByText("CABLE SCHEDULE"), 1);
    return await run({ page, clock });
  } finally {
    await close();
  }
}

/** With 375 wires */
const usualProject: Project = { devices: 150, devicesOnPage: 30, sheets: 18 };

/**
 * Nothing is opened until `run` is called. `act` gets the count of the step, from which the steps
 * below derive a change that differs from the one before.
 */
function step(name: string, act: (page: Page, step: number) => Promise<unknown>) {
  const run = () =>
    onSheets(usualProject, ({ page, clock }) =>
      workOfStep({ page, clock }, (count) => act(page, count)),
    );
  return { name, unit: "ms", run };
}

export const sheetSetMeasurements = [
  step("An edit while a table of 375 wires is in front", (page, count) =>
    page.evaluate((dx) => window.program.moveDevice(dx), count % 2 ? 14 : -14),
  ),
  step("  an edit that the table shows", (page, count) =>
    page.evaluate((length) => {
      const { scene, setSchematicLinkLength } = window.program.store();
      setSchematicLinkLength(scene.schematic?.links[0]?.id ?? "", length);
    }, count),
  ),
  step("  turning between that sheet and another one", (page, count) =>
    page.evaluate(
      (place) => {
        // An odd count gives place -1, the last sheet, which holds the table; an even one gives 0,
        // the first sheet. Counts 3 and 4 thus turn to the table and away again.
        const { scene, setActiveSheetPage } = window.program.store();
        setActiveSheetPage(scene.sheet?.pages.at(place)?.id ?? "");
      },
      -(count % 2),
    ),
  ),
  step("  turning between the schematic and that sheet", (page, count) =>
    page.evaluate(
      (view) => window.program.store().setPaneView(0, view),
      count % 2 ? ("schematic" as const) : ("sheet" as const),
    ),
  ),
  {
    name: "A schematic of 10,000 wires comes onto a sheet",
    unit: "ms",
    run: () => onSheets({ devices: 4000, devicesOnPage: 4000, sheets: 1 }, placeSchematic),
  },
];

/**
 * Takes the work as the difference of two readings, so that opening 4,000 devices beforehand is
 * left out.
 */
async function placeSchematic({ page, clock }: OpenSheets): Promise<number> {
  const before = await workSoFar(clock);
  await page.evaluate(async () => {
    window.program.store().addSheetViewport("schematic");
    // The promise settles in the idle time after the next frame, so that the drawing which the new
    // viewport causes is part of the work.
    await new Promise((done) => requestAnimationFrame(() => requestIdleCallback(done)));
  });
  // Read before the check below, whose search for the text would otherwise add to the result.
  const work = (await workSoFar(clock)) - before;
  await expectShown(page.getByText("SIGNAL FLOW DIAGRAM"), 1);
  return work;
}
