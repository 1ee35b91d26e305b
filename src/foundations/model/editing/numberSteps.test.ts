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
  expect(stepValue(0.1, 0.2, 1, range)).toBe(0.3);
  expect(stepValue(100, 1, 1, range)).toBe(100);
  expect(stepValue(0.5, 1, -1, range)).toBe(0);
});

test.each([
  ["  ", false, null],
  ["abc", false, "invalid"],
  ["1e999", false, "invalid"],
  ["250", false, 100],
  ["25.4 mm", true, 1],
  ["25.4 mm", false, "invalid"],
  ["5'-4\"", true, 64],
  ["5 1/2", true, 5.5],
  ["3'x", true, "invalid"],
])("typed %j (inches: %s) reads as %j", (text, parseFeet, value) => {
  expect(parseStepperText(text, { ...range, parseFeet })).toBe(value);
});
