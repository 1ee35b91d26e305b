import { expect, test } from "vitest";
import { labelBoxSize, pointsToModelInches } from "./textSizes";

test("nine points at 1/4 inch to the foot are six inches high, and a short label keeps its room", () => {
  const box = labelBoxSize("I", undefined, pointsToModelInches(48));
  expect(box).toEqual({ w: 9, h: 6 });
});
