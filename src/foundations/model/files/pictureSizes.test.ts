/*
 * Checks the scaling by numbers: 2048 / 4000 is 0.512, which takes 3000 to 1536.
 */
import { expect, test } from "vitest";
import { fitPictureSize } from "./pictureSizes";

test("pictures shrink to their longest side and never vanish", () => {
  expect(fitPictureSize(4000, 3000, 2048)).toEqual({ width: 2048, height: 1536 });
  // 1 × 0.01 rounds to 0, so the minimum of 1 applies.
  expect(fitPictureSize(10_000, 1, 100)).toEqual({ width: 100, height: 1 });
});
