/*
 * Pins the conversions between typed text, scale numbers and labels; a scale is model inches per
 * paper inch, so 1/4 inch to the foot is 12 / 0.25 = 48.
 */
import { expect, test } from "vitest";
import type { ViewKind } from "../scene";
import {
  areaPreservingScale,
  drawingScaleLabel,
  drawingScales,
  paperInchesPerFootText,
  parseScaleText,
  scaleLabel,
} from "./paperScales";

test.each([
  ["1/4", 48],
  [" 3 / 16 ", 64],
  ["3/32", 128],
  ["0.25", 48],
  ["1/4″", 48],
  ["0", null],
  ["1/0", null],
  ["", null],
  ["-1/4", null],
])("typed scale %s is %s", (text, scale) => {
  expect(parseScaleText(text)).toBe(scale);
});

// Scale 100 gives 12 / 100 = 0.12, which no 64th matches, hence decimals; 0.5 gives 24, past the
// 12.5 limit for the per-foot form.
test.each([
  [48, "1/4″ = 1′-0″"],
  [6, "2/1″ = 1′-0″"],
  [100, "0.12″ = 1′-0″"],
  [0.5, "1″ = 0.5″"],
])("scale %f reads %s in menus", (scale, label) => {
  expect(drawingScaleLabel(scale)).toBe(label);
});

test("titles of the preset scales", () => {
  // Cutting at the first inch mark keeps only the paper inches, so scales 1 and 12 both yield "1".
  const titles = drawingScales.map(({ scale }) => scaleLabel(scale, "plan").split('"')[0]);
  const expected = "1 1 3/4 1/2 3/8 1/4 3/16 1/8 3/32 1/16 3/64 1/32 1/64";
  expect(titles.join(" ")).toBe(expected);
  expect(scaleLabel(1, "elevation")).toBe('1" = 1"');
  expect(scaleLabel(48, "plan")).toBe(`1/4" = 1'-0"`);
});

// Only 50 lacks a preset; the rows with 48 fail through the view or the flag alone.
test.each<[number, ViewKind, boolean]>([
  [48, "schematic", false],
  [50, "plan", false],
  [48, "plan", true],
])("scale %f of a %s (set by hand: %s) is not to scale", (scale, view, custom) => {
  expect(scaleLabel(scale, view, custom)).toBe("NTS");
});

test("a frame twice as large shows the same area at half the scale", () => {
  expect(areaPreservingScale(48, { w: 4, h: 3 }, { w: 8, h: 6 })).toBe(24);
});

test.each([
  [48, "1/4"],
  [96, "1/8"],
  [12, "1/1"],
  [1, "12/1"],
  [5, "2.4"],
])("scale %d is %s paper inches per foot", (scale, text) => {
  expect(paperInchesPerFootText(scale)).toBe(text);
});
