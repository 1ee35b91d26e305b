/**
 * How much the whole window works on the sheets of a usual project: 150 devices, 375 wires and 18
 * sheets, of which one lists all wires in a table.
 */
import type { Page } from "playwright-core";
import { openMeasuredPage, startClock, workOfStep } from "./measuredPage";

const SHEETS = 18;

/** With the table in front. */
function measured(name: string, act: (page: Page, step: number) => Promise<unknown>) {
  return {
    name,
    unit: "ms",
    async run() {
      const { page, close } = await openMeasuredPage("programPage");
      try {
        const clock = await startClock(page);
        await page.waitForFunction("window.program?.isReady");
        await page.evaluate((sheets) => {
          window.program.open(150, 50);
          window.program.addSheets(sheets);
          window.program.store().setPaneView(0, "sheet");
        }, SHEETS);
        return await workOfStep({ page, clock }, (step) => act(page, step));
      } finally {
        await close();
      }
    },
  };
}

export const sheetSetMeasurements = [
  measured("An edit while a table of 375 wires is in front", (page, step) =>
    page.evaluate((dx) => window.program.moveDevice(dx), step % 2 ? 14 : -14),
  ),
  measured("  an edit that the table shows", (page, step) =>
    page.evaluate((length) => {
      const { scene, setSchematicLinkLength } = window.program.store();
      setSchematicLinkLength(scene.schematic?.links[0]?.id ?? "", length);
    }, step),
  ),
  measured("  turning between that sheet and another one", (page, step) =>
    page.evaluate(
      (isAway) => {
        const { scene, setActiveSheetPage } = window.program.store();
        const page = scene.sheet?.pages.at(isAway ? 0 : -1);
        setActiveSheetPage(page?.id ?? "");
      },
      step % 2 === 1,
    ),
  ),
  measured("  turning between the schematic and that sheet", (page, step) =>
    page.evaluate(
      (view) => window.program.store().setPaneView(0, view),
      step % 2 ? ("schematic" as const) : ("sheet" as const),
    ),
  ),
];
