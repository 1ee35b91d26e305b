/*
 * Checks that the drag direction decides between containment and overlap.
 */
import { expect, test } from "vitest";
import { marqueeFromDrag, marqueeHits } from "./marquee";

test("a marquee to the right takes what it holds, one to the left what it touches", () => {
  const items = [
    { id: "inside", x: 0, y: 0, w: 10, h: 10 },
    { id: "crossing", x: 5, y: 5, w: 10, h: 10 },
    { id: "beside", x: 10, y: 0, w: 5, h: 5 },
  ];
  expect(marqueeHits(items, marqueeFromDrag(0, 0, 10, 10))).toEqual(["inside"]);
  // Swapped corners normalise to the same box, so only the direction can change the result.
  expect(marqueeHits(items, marqueeFromDrag(10, 10, 0, 0))).toEqual(["inside", "crossing"]);
});
