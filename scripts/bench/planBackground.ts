/**
 * What a plan costs whose background is a PDF page of 200,000 lines: importing it, beside the time in
 * which the PDF library hands out the operations of that page, and panning over it.
 */
import { PDFDocument, PDFName } from "pdf-lib";
import { expectShown, openMeasuredPage, startClock, workSoFar } from "./measuredPage";
import type { MeasuredPage } from "./planBackgroundPage/page";

const LINES = 200_000;
const RUNS = 5;
const PAN_STEPS = 40;
const SETTLING_MS = 1500;

interface BackgroundTimes {
  operations: number;
  import: number;
  panStep: number;
  closePanStep: number;
}

/**
 * Holds the promise and not its result, so that a second caller shares the run even while it is
 * under way. A failed run is kept too: all four measurements then fail with the same error.
 */
let times: Promise<BackgroundTimes> | null = null;

/** Measured together, on one page, when the first of them is asked for. */
function backgroundTimes(): Promise<BackgroundTimes> {
  times ??= measureBackground();
  return times;
}

export const planBackgroundMeasurements = [
  {
    name: "Importing a PDF page of 200,000 lines",
    unit: "ms",
    run: async () => (await backgroundTimes()).import,
  },
  {
    name: "  the PDF library alone, handing out its operations",
    unit: "ms",
    run: async () => (await backgroundTimes()).operations,
  },
  {
    name: "  panning over it by a step, the whole page in view",
    unit: "ms",
    run: async () => (await backgroundTimes()).panStep,
  },
  {
    name: "  panning over it by a step, close up",
    unit: "ms",
    run: async () => (await backgroundTimes()).closePanStep,
  },
];

async function measureBackground(): Promise<BackgroundTimes> {
  const { page, close } = await openMeasuredPage("planBackgroundPage");
  try {
    const clock = await startClock(page);
    // Spread into a plain array of numbers, which is what the page's function takes and turns back
    // into bytes.
    const content = [...(await pageOfLines())];
    // A handle, because the object has to stay in the page: it remembers the imported plan that
    // `draw` shows later.
    const measured = await page.evaluateHandle((bytes) => window.measuredPage(bytes), content);
    const median = async (name: "readOperations" | "importPage") => {
      const runs: number[] = [];
      // Runs once more than `RUNS`, because the first run is dropped below as a warm-up.
      for (let run = 0; run <= RUNS; run++) {
        runs.push(await measured.evaluate((pdf: MeasuredPage, method) => pdf[method](), name));
      }
      return middleOf(runs.slice(1));
    };
    // Gives the mean of 40 steps, not a median: the work is read once before and once after them
    // all.
    const pan = async (pixelsPerInch: number) => {
      const draw = (step: number) =>
        measured.evaluate(
          async (pdf: MeasuredPage, [at, scale]) => {
            pdf.draw(-6 * at, 4 * at, scale);
            // The timeout set within the frame callback fires after that callback has ended, so
            // steps do not pile up in one frame.
            await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
          },
          [step, pixelsPerInch] as const,
        );
      await draw(0);
      await page.waitForTimeout(SETTLING_MS);
      await expectShown(page.locator("canvas"), 1);
      const before = await workSoFar(clock);
      for (let step = 1; step <= PAN_STEPS; step++) await draw(step);
      return ((await workSoFar(clock)) - before) / PAN_STEPS;
    };
    // The order matters: the awaits run from top to bottom, and `draw` throws until `importPage`
    // has stored a plan.
    return {
      operations: await median("readOperations"),
      import: await median("importPage"),
      panStep: await pan(34),
      closePanStep: await pan(300),
    };
  } finally {
    await close();
  }
}

function middleOf(runs: readonly number[]): number {
  // Sorts a copy, so the caller's list keeps its order. Of five runs it takes the third.
  return runs.toSorted((a, b) => a - b)[Math.floor(runs.length / 2)] ?? Number.NaN;
}

/** A plan of 36 by 24 inches, full of short lines of which no two continue each other. */
async function pageOfLines(): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  // In points, 72 to the inch.
  const { node } = pdf.addPage([2592, 1728]);
  const lines = Array.from({ length: LINES }, (_, i) => {
    // 500 starts in a row and 400 rows, from 100 to about 2445 across and 1576 up, so all lines
    // stay on the page.
    const [x, y] = [100 + (i % 500) * 4.7, 100 + Math.floor(i / 500) * 3.7];
    const [dx, dy] = [((i * 37) % 15) - 7.3, ((i * 53) % 13) - 6.4];
    return `${x.toFixed(2)} ${y.toFixed(2)} m ${(x + dx).toFixed(2)} ${(y + dy).toFixed(2)} l S`;
  });
  const content = pdf.context.flateStream(`0.3 w\n${lines.join("\n")}`);
  // A PDF stream has to be an indirect object, so it is registered and the page gets the
  // reference.
  node.set(PDFName.of("Contents"), pdf.context.register(content));
  return pdf.save();
}
