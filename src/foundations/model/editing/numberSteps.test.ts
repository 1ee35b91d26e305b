/*
 * Pins down how steps are rounded and typed text is read. Blank text gives null, unreadable text
 * "invalid", and a number outside the range the nearer limit.
 */
import { expect, test } from "vitest";
import { parseStepperText, stepDecimals, stepValue } from "./numberSteps";

const range = { min: 0, max: 100 };

test.each([
  [0.25, 2],
  [1, 0],
  [1e-7, 7],
  [0, 0],
])("a step of %d needs %d decimals", (step, decimals) => {
  expect(stepDecimals(step)).toBe(decimals);
});

test("steps leave no crumbs of binary fractions and stay in the range", () => {
  // Plain addition gives 0.30000000000000004, which toBe would reject.
  expect(stepValue(0.1, 0.2, 1, range)).toBe(0.3);
  expect(stepValue(100, 1, 1, range)).toBe(100);
  expect(stepValue(0.5, 1, -1, range)).toBe(0);
});

test.each([
  ["  ", undefined, null],
  ["abc", undefined, "invalid"],
  ["1e999", undefined, "invalid"],
  ["250", undefined, 100],
  ["-3", undefined, 0],
  ["25.4 mm", "ftIn", 1],
  ["25.4 mm", undefined, "invalid"],
  ["5'-4\"", "ftIn", 64],
  ["5 1/2", "ftIn", 5.5],
  ["3'x", "ftIn", "invalid"],
  ["254", "mm", 10],
  ["2,54 m", "mm", 100],
] as const)("typed %j (inches in %s) reads as %j", (text, inches, value) => {
  // Results are in inches: 5'-4" is 5 × 12 + 4 = 64, and 2,54 m is 2540 / 25.4 = 100.
  expect(parseStepperText(text, { ...range, inches })).toBe(value);
});

test.each([
  ["25", "m", 25],
  ["25m", "m", 25],
  ["25 m", "m", 25],
  ["82'", "m", 24.99],
  ["25 m", "ft", 82.02],
  ["82", "ft", 82],
  ["-3", "ft", 0],
  ["far", "ft", "invalid"],
] as const)("typed %j in a field of %s reads as %j", (text, unit, value) => {
  // A foot is 0.3048 m, so 82' is 24.9936 m, rounded to 24.99.
  expect(parseStepperText(text, { ...range, unit })).toBe(value);
});
