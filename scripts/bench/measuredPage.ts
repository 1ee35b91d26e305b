/** Opens pages that show a part of the program, and tells how much they work. */
import { join } from "node:path";
import type { CDPSession, Locator, Page } from "playwright-core";
import { type BuiltPage, openBuiltPage } from "../../tests/fixtures/builtPage";

/** The page of a folder beside this file. */
export function openMeasuredPage(folder: string): Promise<BuiltPage> {
  return openBuiltPage(join(import.meta.dirname, folder));
}

/** An empty drawing is quick: so each measurement first sees that what it measures is there. */
export async function expectShown(shapes: Locator, least: number): Promise<void> {
  const count = await shapes.count();
  if (count < least) throw new Error(`Only ${count} of ${least} shapes are shown.`);
}

/** A clock that runs only while the page's main thread works: a busy machine does not change it. */
export async function startClock(page: Page): Promise<CDPSession> {
  const clock = await page.context().newCDPSession(page);
  await clock.send("Performance.enable", { timeDomain: "threadTicks" });
  return clock;
}

/** All work of the page's main thread, or only that of the program's own code. */
export type CountedWork = "TaskDuration" | "ScriptDuration";

/** Milliseconds that the page's main thread has worked so far. */
export async function workSoFar(
  clock: CDPSession,
  counted: CountedWork = "TaskDuration",
): Promise<number> {
  const { metrics } = await clock.send("Performance.getMetrics");
  return (metrics.find(({ name }) => name === counted)?.value ?? Number.NaN) * 1000;
}

const STEPS = 40;
const SETTLING_MS = 1500;

/** The work of one step with all that follows from it: the middle of many steps. */
export async function workOfStep(
  { page, clock }: { page: Page; clock: CDPSession },
  act: (step: number) => Promise<unknown>,
  counted?: CountedWork,
): Promise<number> {
  await act(0);
  await page.waitForTimeout(SETTLING_MS);
  // To ask for a frame, and for the clock, is work too.
  const asking = await medianWork({ page, clock }, async () => {}, counted);
  return (await medianWork({ page, clock }, act, counted)) - asking;
}

async function medianWork(
  { page, clock }: { page: Page; clock: CDPSession },
  act: (step: number) => Promise<unknown>,
  counted?: CountedWork,
): Promise<number> {
  const works: number[] = [];
  for (let step = 1; step <= STEPS; step++) {
    const before = await workSoFar(clock, counted);
    await act(step);
    await page.evaluate(
      () => new Promise((done) => requestAnimationFrame(() => requestIdleCallback(() => done(0)))),
    );
    works.push((await workSoFar(clock, counted)) - before);
  }
  return works.sort((a, b) => a - b)[Math.floor(STEPS / 2)] ?? Number.NaN;
}
