/*
 * Checks reading, writing and converting colours, with the edges where rounding or the number of
 * digits decides.
 */
import { expect, test } from "vitest";
import {
  colorToHex,
  colorWithOpacity,
  hexToRgb,
  hsvToRgb,
  parseColorText,
  parseCssColor,
  parseShapeColor,
  rgbToHex,
  rgbToHsv,
} from "./colors";

// Short hex digits are doubled, so "a" becomes "aa", 170. Half of 255 is 127.5 and rounds to 128,
// and 300 is cut to 255.
test.each([
  ["#abc", [170, 187, 204, 255]],
  ["#abcd", [170, 187, 204, 221]],
  ["rgba(10, 20, 30, 50%)", [10, 20, 30, 128]],
  ["RGB(300,0,0)", [255, 0, 0, 255]],
  [" Transparent ", [0, 0, 0, 0]],
  ["#abcde", null],
  ["red", null],
  ["rgb(1.2.3, 0, 0)", null],
  ["", null],
])("a pasted colour %s", (text, channels) => {
  const rgba = parseCssColor(text);
  expect(rgba && [rgba.r, rgba.g, rgba.b, rgba.a]).toEqual(channels);
});

// Four hex digits are read as a pasted colour but not as a shape's.
test.each([
  ["#F00", "#ff0000", 1],
  ["#11223380", "#112233", 128 / 255],
  ["rgb(1 2 3 / 50%)", "#010203", 0.5],
  ["rgba(1,2,3,0.4)", "#010203", 0.4],
  ["#abcd", null, 0],
  ["none", null, 0],
])("the colour %s of a drawn shape", (text, hex, alpha) => {
  expect(parseShapeColor(text)).toEqual(hex && { hex, alpha });
});

test("typed codes need no #, and a field without opacity drops it", () => {
  expect(parseColorText("ABC")).toEqual({ color: "#aabbcc", alpha: 1 });
  expect(parseColorText("11223380", { opaque: true })).toEqual({ color: "#112233", alpha: 1 });
});

test("written colours show an opacity only when there is one", () => {
  expect(colorToHex("#AABBCC", 0.5)).toBe("#aabbcc80");
  // 0.999 times 255 is 254.745, which rounds to 255 and counts as opaque.
  expect(colorToHex("#AABBCC", 0.999)).toBe("#aabbcc");
  expect(colorWithOpacity("112233", 0.5)).toBe("rgba(17,34,51,0.5)");
  expect(colorWithOpacity("#112233", 0.9995)).toBe("#112233");
});

// Includes greys, where the hue falls back to 0, and #ff00aa, whose negative sextant is turned to
// 320 degrees.
test.each(["#ff0000", "#0a8f4c", "#2563eb", "#ff00aa", "#777777", "#000000", "#fde047"])(
  "%s survives the way through the colour square",
  (hex) => {
    const rgb = hexToRgb(hex);
    expect(rgb && rgbToHex(hsvToRgb(rgbToHsv(rgb)))).toBe(hex);
  },
);
