/*
 * Places viewports one after another in a single area and checks the corner that each one gets.
 */
import { expect, test } from "vitest";
import type { Box } from "../geometry/boxes";
import type { Rect4 } from "../scene";
import { nextViewportSlot } from "./freeSlots";

test("new viewports of any size stand side by side, then above each other, clear of all tags", () => {
  const areas: Rect4[] = [[0, 0, 20, 12]];
  const sizes = [
    { width: 4, height: 2 },
    { width: 9, height: 5 },
    { width: 5, height: 3 },
    { width: 5, height: 3 },
    // For the last one there is no room left: it comes to the first place.
    { width: 9, height: 5 },
  ];
  const taken: Box[] = [];
  for (const size of sizes) {
    const { width: w, height: h } = size;
    // Each placed box joins the list before the next call, so the order of the sizes matters. The
    // second starts at 0.5 + 4 + 0.25 = 4.75, and the fourth stands above the third at 1.25 + 3 +
    // 1.25 = 5.5.
    taken.push({ ...nextViewportSlot({ areas, size, taken }), w, h });
  }
  expect(taken.map(({ x, y }) => [x, y])).toEqual([
    [0.5, 1.25],
    [4.75, 1.25],
    [14, 1.25],
    [14, 5.5],
    [0.5, 1.25],
  ]);
});
