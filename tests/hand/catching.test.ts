/*
 * Draws a target, then a thing whose handle lies at [40, 60], drags the handle near the target and
 * expects it to land there exactly. A row of the table names a function in held, one in targets
 * and the surface both draw on. What a held function returns is the name under which hand.grips
 * finds the handle.
 */
import { expect, test } from "vitest";
import { useHandProgram } from "./everySurface";
import { type Hand, openSurface, type Way } from "./takeSurface";

type BareHand = Pick<Hand, "key" | "click" | "drag">;

const program = useHandProgram();

/** Where the handle is dropped. Each draws something that ends there. */
const target: Way = [110, -70];
const targets = {
  async "a measured length"(hand: BareHand) {
    await hand.key("m");
    for (const x of [-90, 110]) await hand.click([x, -70]);
    await hand.key("Enter");
  },
  async "a line"(hand: BareHand) {
    await hand.key("l");
    await hand.drag([110, -120], [0, 50]);
  },
};

/** Each draws something that has its handle at [40, 60]. */
const held = {
  async "the corner of a box"(hand: BareHand) {
    await hand.key("r");
    // From [-60, 100] by [100, -40] ends at [40, 60]. Since y grows downwards, that is the upper
    // right corner.
    await hand.drag([-60, 100], [100, -40]);
    return "ne";
  },
  async "the end of a line"(hand: BareHand) {
    await hand.key("l");
    await hand.drag([-60, 100], [100, -40]);
    return "vertex-1";
  },
  async "the end of a measurement"(hand: BareHand) {
    await hand.key("m");
    await hand.click([-60, 100]);
    await hand.click([40, 60]);
    await hand.key("Enter");
    return "vertex-1";
  },
  async "the end of a title block's line"(hand: BareHand) {
    await hand.key("l");
    await hand.drag([-60, 100], [100, -40]);
    return "point-1";
  },
};

test.each([
  ["the corner of a box", "a measured length", "plan"],
  ["the corner of a box", "a measured length", "elevation"],
  ["the corner of a box", "a measured length", "section"],
  ["the end of a line", "a measured length", "plan"],
  ["the end of a measurement", "a line", "plan"],
  ["the end of a measurement", "a line", "elevation"],
  ["the end of a measurement", "a line", "section"],
  ["the end of a title block's line", "a line", "title block"],
] as const)(
  "%s is pressed beside its middle, and lies on the end of %s that it catches on the %s",
  async (item, caught, surface) => {
    const hand = await openSurface(program.page, surface);
    await targets[caught](hand);
    const handle = await held[item](hand);
    await hand.key("s");
    // Each held thing begins here, so the click meets it away from the handle.
    await hand.click([-60, 100]);
    if (surface === "title block") {
      await program.page.evaluate(() => window.hand.store().setSnap(true));
    }
    expect(await hand.grips(handle)).toEqual([[40, 60]]);
    // Both the press and the drop miss by some pixels.
    await hand.drag([43, 57], [66, -126]);
    // The pointer stops at [109, -69], and the handle moved by the same way would stop at [106,
    // -66]. Only a catch gives [110, -70].
    expect(await hand.grips(handle)).toEqual([target]);
  },
);
