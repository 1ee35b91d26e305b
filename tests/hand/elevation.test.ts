/*
 * Runs the common tests on the elevation, then lays a display over a drawn box and drags it by its
 * face.
 */
import { describe, expect, test } from "vitest";
import { tryHand, useHandProgram } from "./everySurface";
import { openSurface } from "./takeSurface";

const program = useHandProgram();
describe("on the elevation", () => tryHand(program, "elevation"));

test("a display is dragged by its face, and not the wall drawn behind it", async () => {
  const hand = await openSurface(program.page, "elevation");
  await hand.key("r");
  await hand.drag([-250, -200], [500, 400]);
  await hand.key("s");
  // The display is put under the pointer, so the pointer goes to the middle of the box first.
  await hand.moveTo([0, 0]);
  await program.page.evaluate(() => window.hand.place("generic-65"));
  await hand.click([-300, -250]);
  await hand.drag([20, 40], [60, 0]);
  const [wall, display] = await hand.items();
  expect([wall?.at[0], display?.at[0]]).toEqual([expect.closeTo(0), expect.closeTo(60)]);
});
