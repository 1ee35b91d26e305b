/*
 * Runs the common tests on the plan, then two for equipment that a large drawing scale makes tiny
 * on the screen. Both place a thing under the pointer, drag it from several spots beside its
 * middle, and undo each drag so that the next starts from the same place.
 */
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

test("a wall display too thin to be hit is dragged, and not the room drawn round it", async () => {
  const { page } = program;
  const hand = await openSurface(page, "plan");
  await page.evaluate(() => window.hand.store().applyPlanDrawingScale(48));
  await hand.key("r");
  await hand.drag([-150, -100], [300, 200]);
  await hand.key("s");
  // The room's upper wall runs along y = -100 and the display is put 2 pixels below it, so the
  // presses fall on or near both.
  await hand.moveTo([0, -98]);
  await page.evaluate(() => window.hand.place("generic-65"));
  const placed = await hand.items();
  for (const beside of [-104, -101, -98, -95, -92]) {
    await hand.click([0, 0]);
    await hand.click([10, beside], { button: "right" });
    await hand.key("Escape");
    // The right click selects the display alone, and closing its menu leaves that so.
    expect((await hand.items()).map(({ isSelected }) => isSelected)).toEqual([false, true]);
    await hand.drag([10, beside], [60, 0]);
    const [room, display] = await hand.items();
    expect(room?.at).toEqual(placed[0]?.at);
    expect(display?.at[0]).toBeCloseTo(60);
    await hand.key("Control+z");
  }
  // Away from all equipment, a press on its wall still means the room.
  await hand.drag([100, -100], [0, 40]);
  expect((await hand.items())[0]?.at[1]).toBeCloseTo(40);
});
