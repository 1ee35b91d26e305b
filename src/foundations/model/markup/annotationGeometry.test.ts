/*
 * Checks the limits of corner rounding: a 4 by 2 box allows 1, and NaN counts as 0.
 */
import { expect, test } from "vitest";
import { clampCornerRadius, cornerRadiusRange } from "./annotationGeometry";

test("a corner is never rounder than half the shorter side", () => {
  expect(cornerRadiusRange(4, 2)).toEqual({ max: 1, step: 0.05 });
  expect(clampCornerRadius(5, 4, 2)).toBe(1);
  expect(clampCornerRadius(Number.NaN, 4, 2)).toBe(0);
});
