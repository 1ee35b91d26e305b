/*
 * Checks how points on paper become model inches, then the least label width: 9 × 48 / 72 = 6, and
 * 6 × 1.5 = 9.
 */
import { expect, test } from "vitest";
import { labelTextWidth, pointsToModelInches } from "./textSizes";

test("nine points at 1/4 inch to the foot are six inches high, and a short label keeps its room", () => {
  const h = pointsToModelInches(48)(undefined);
  expect({ w: labelTextWidth("I", h), h }).toEqual({ w: 9, h: 6 });
});
