/*
 * Runs the common tests on the plate, then draws a box beside it, with its middle at [0, -260],
 * and drags it by a spot inside it.
 */
import { describe, expect, test } from "vitest";
import { tryHand, useHandProgram } from "./everySurface";
import { openSurface } from "./takeSurface";

const program = useHandProgram();
describe("on the plate", () => tryHand(program, "plate"));

test("what is drawn beside a plate can be held there", async () => {
  const hand = await openSurface(program.page, "plate");
  await hand.key("r");
  await hand.drag([-30, -280], [60, 40]);
  await hand.key("s");
  await hand.drag([-15, -270], [80, 0]);
  const [box] = await hand.items();
  expect(box?.at[0]).toBeCloseTo(80);
});
