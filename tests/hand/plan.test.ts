import { describe, expect, test } from "vitest";
import { tryHand, useHandProgram } from "./everySurface";
import { openSurface } from "./takeSurface";

const program = useHandProgram();
describe("on the plan", () => tryHand(program, "plan"));

test("on a large plan, a press beside a thing smaller than its name drags the thing", async () => {
  const { page } = program;
  const hand = await openSurface(page, "plan");
  await page.evaluate(() => window.hand.store().applyPlanDrawingScale(192));
  await hand.moveTo([0, 0]);
  await page.evaluate(() => window.hand.place());
  for (const beside of [-5, 5]) {
    await hand.drag([0, beside], [40, 0]);
    const [thing] = await hand.items();
    expect(thing?.at[0]).toBeCloseTo(40);
    await hand.key("Control+z");
  }
});
