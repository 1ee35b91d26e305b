/*
 * Compares pairs that simple checks get wrong, such as NaN with itself, an empty array with an
 * empty object, and reordered sets.
 */
import { expect, test } from "vitest";
import { deepEqual } from "./stableValue";

test.each([
  [Number.NaN, Number.NaN, true],
  [[], {}, false],
  [{ a: 1, b: [2] }, { b: [2], a: 1 }, true],
  [{ a: undefined }, { b: undefined }, false],
  [[1, 2], [1], false],
  [null, {}, false],
  [new Set(["a", "b"]), new Set(["b", "a"]), true],
  [new Set(["a"]), new Set(["b"]), false],
  [new Set(), {}, false],
])("deepEqual of %j and %j", (a, b, equal) => {
  expect(deepEqual(a, b)).toBe(equal);
});
