/*
 * Checks how slots are clamped, turned into bit masks and found again from a horizontal position.
 */
import { expect, test } from "vitest";
import { clampRailSlot, nearestRailSlot, railSlotCenterX, railSlotMask } from "./railSlots";

test("a slot moves left until its span fits", () => {
  expect([clampRailSlot(7.8, 6), clampRailSlot(-2, 3), clampRailSlot(undefined, 4)]).toEqual([
    6, 0, 0,
  ]);
  // Four slots can't begin at 11, so they move to 8 and fill bits 8 to 11.
  expect(railSlotMask(11, 4)).toBe(0b111100000000);
});

test("two halves stand side by side, a third in the middle touches both", () => {
  const [left, right, middle] = [railSlotMask(0, 6), railSlotMask(6, 6), railSlotMask(4, 4)];
  expect(left & right).toBe(0);
  expect([left & middle, right & middle]).not.toContain(0);
  // An unknown span counts as full width.
  expect(railSlotMask(0, 5) & railSlotMask(9, 3)).not.toBe(0);
});

test("a dragged quarter snaps to the nearest place, the left one in the middle between two", () => {
  // The opening is 24 wide, so each slot takes 2. At 112 the centres of starts 3 and 6, 109 and
  // 115, are equally near.
  const opening = { left: 100, right: 124 };
  expect(nearestRailSlot(opening, 112, 3)).toBe(3);
  expect(nearestRailSlot(opening, 112.1, 3)).toBe(6);
  expect(railSlotCenterX(opening, 3, 3)).toBe(109);
});
