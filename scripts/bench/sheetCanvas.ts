/** How much a sheet with six full drawings works while it is panned, and after an edit in them. */
import { expectShown, openMeasuredPage, startClock, workOfStep } from "./measuredPage";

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
    const program = { page, clock: await startClock(page) };
    const { mouse } = page;
    // Names on the sheet's three elevations, and devices on its three schematics
    await expectShown(page.getByText(/^Box \d+$/), 3 * 200);
    await expectShown(page.locator("[data-device-id]"), 3 * 100);
    await mouse.move(400, 400);
    const panStep = await workOfStep(program, (step) => mouse.wheel(0, step % 20 < 10 ? 6 : -6));
    await mouse.down();
    const dragStep = await workOfStep(program, (step) => mouse.move(410 + step, 410 + step));
    await mouse.up();
    const edit = await workOfStep(program, () =>
      page.evaluate(() => window.measuredSheet.editElevation()),
    );
    return { panStep, dragStep, edit };
  } finally {
    await close();
  }
}
