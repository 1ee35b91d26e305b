/*
 * Checks the extent of 200,000 flat boxes: the rightmost one starts at 699 and ends at 702.
 */
import { expect, test } from "vitest";
import { boxAround } from "./boxes";

test("a box goes around all lines of an architect's plan", () => {
  const lines = Array.from({ length: 200_000 }, (_, i) => ({
    x: i % 700,
    y: -i / 1000,
    w: 3,
    h: 0,
  }));
  expect(boxAround(lines)).toEqual({ x: 0, y: -199.999, w: 702, h: 199.999 });
});
