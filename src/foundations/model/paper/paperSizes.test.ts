/*
 * Checks how measured page sides are matched to a paper size and labelled.
 */
import { expect, test } from "vitest";
import { matchPaperSize, paperLabelWithOrientation } from "./paperSizes";

// In the last row 8 misses 8.5 by more than the 0.25 tolerance.
test.each([
  [11, 8.5, "Letter (8.5 × 11″) · landscape"],
  [8.4, 11.2, "Letter (8.5 × 11″) · portrait"],
  [8, 11, "8.00″ × 11.00″"],
])("a page of %f by %f inches is %s", (width, height, label) => {
  expect(paperLabelWithOrientation(width, height)).toBe(label);
});

test("a square page counts as landscape", () => {
  expect(matchPaperSize(24, 24)).toMatchObject({ id: "CUSTOM", orientation: "landscape" });
});
