/*
 * Checks both directions between model inches and text: numbers are formatted and compared as
 * exact strings, and typed text is parsed back, with null standing for input that has to be
 * refused. The cases share no state, so rows can be added in any order.
 */
import { expect, test } from "vitest";
import {
  formatArea,
  formatLength,
  formatWholeInches,
  parseInchField,
  parseLength,
} from "./lengths";

// Rounding to eighths comes before the split into feet: 11.95 gives 95.6, so 96 eighths, which is
// a full foot. 0.0624 stays just below half an eighth and reads as zero.
test.each([
  [0, `0"`],
  [0.0624, `0"`],
  [0.0625, `1/8"`],
  [6.25, `6 1/4"`],
  [11.95, `1'-0"`],
  [12.5, `1'-0 1/2"`],
  [150, `12'-6"`],
  [-3.25, `-3 1/4"`],
  [-0.01, `0"`],
])("%f inches read %s", (inches, text) => {
  expect(formatLength(inches, "ftIn")).toBe(text);
});

test("lengths and areas in millimetres and square metres", () => {
  expect(formatLength(150, "mm")).toBe("3810 mm");
  expect(formatArea(1550, "mm")).toBe("1.00 m²");
  expect(formatArea(144, "ftIn")).toBe("1.00 sq ft");
});

test.each([
  [0, `0"`],
  [11.6, `1'-0"`],
  [150, `12'-6"`],
  [-30, `-2'-6"`],
])("height %f reads %s", (inches, text) => {
  expect(formatWholeInches(inches)).toBe(text);
});

test.each([
  [`12'-6"`, 150],
  ["12’-6”", 150],
  ["12′ 6″", 150],
  ["8’-4½”", 100.5],
  ["⅜”", 0.375],
  ["12'6", 150],
  ["12 Feet 6 inches", 150],
  ["12.5'", 150],
  ["1' - 6\"", 18],
  ["6''", 6],
  [`6 1/2"`, 6.5],
  [`6-1/2"`, 6.5],
  [`11/2"`, 5.5],
  [`.5"`, 0.5],
  [`12'-6 1/2"`, 150.5],
  ["12' 1/2", 144.5],
  ["381 cm", 150],
  ["3.81m", 150],
  ["12.5", 150],
  ["0", 0],
  ["", null],
  ["1/2", null],
  ["6 1/2", null],
  ["-5", null],
  [`-1/2"`, null],
  [`12'"`, null],
  [`1/0"`, null],
  ["1,27 m", 50],
  ["1,270 m", null],
])("typed length %s gives %s inches", (text, inches) => {
  const parsed = parseLength(text, "ftIn");
  if (inches === null) expect(parsed).toBeNull();
  else expect(parsed).toBeCloseTo(inches, 9);
});

test("a bare number means millimetres in a metric project, marked inches stay inches", () => {
  expect(parseLength("3810", "mm")).toBeCloseTo(150, 9);
  expect(parseLength('6"', "mm")).toBe(6);
  // The minus is taken off before parsing and applied to the result: 2540 / 25.4 is 100, hence
  // -100.
  expect(parseInchField("-2540", "mm")).toBe(-100);
  expect(parseInchField(`8'-4"`, "mm")).toBe(100);
});

test.each([
  ["-5", -5],
  [`-2'-3"`, -27],
  ["- 3 1/2", -3.5],
  [`--2'`, null],
  ["57.25", 57.25],
  [`6 1/2"`, 6.5],
  ["1.27 m", 50],
  ["- 254 mm", -10],
  // Half of such a text would be another length.
  ["1,250 mm", null],
  ["57,5", 57.5],
  ["5 x 3", null],
])("a field in inches reads %s as %s", (text, inches) => {
  // A number alone is first tried with an inch mark, otherwise 57.25 would count as feet and give
  // 687. "1.27 m" fails with that mark and is read on the second try.
  expect(parseInchField(text)).toBe(inches);
});
