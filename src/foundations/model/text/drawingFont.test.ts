/*
 * Checks how drawing text is measured, cut and wrapped, and that the CSS font agrees with the face
 * used for measuring. Several width limits are themselves built with `textWidth`, so those cases
 * test the fitting rules and not particular glyph widths.
 */
import { expect, test } from "vitest";
import {
  drawingFontCss,
  glyphTableKey,
  parseDrawingFontId,
  type TextWeight,
  textWidth,
  truncateToWidth,
  wrapText,
} from "./drawingFont";

/**
 * Measuring at this size gives widths in font units. They are whole numbers but for "Ж", where 0.6
 * * 2048 is 1228.8; hence the comparison by closeness.
 */
const em = 2048;

test.each([
  ["0", 1011],
  ["é", 960],
  ["Ж", 0.6 * em],
  ["中", em],
  ["a\u0301", 981],
  ["😀", em],
  ["", 0],
])("%s is %f units wide", (text, units) => {
  expect(textWidth(text, em)).toBeCloseTo(units, 6);
});

// An italic of weight 500 is measured with 400i, though an upright 450 already goes to 500.
test.each<[TextWeight, string]>([
  ["bold", "700"],
  [450, "500"],
  [650, "700"],
  [300, "400"],
  [900, "700"],
  [{ weight: 500, italic: true }, "400i"],
  [{ weight: 600, italic: true }, "700i"],
])("weight %j is measured with face %s", (weight, key) => {
  expect(glyphTableKey(weight)).toBe(key);
});

test("the font text names the face that is measured", () => {
  const boldItalic = { weight: 700, italic: true };
  expect(drawingFontCss(16, boldItalic)).toBe("italic 700 16px 'Roboto Condensed', sans-serif");
  expect(parseDrawingFontId("drawing:700i")).toEqual(boldItalic);
  expect(parseDrawingFontId("drawing:70")).toBeNull();
});

test("a cut text fits, keeps at least one letter and never ends in a blank", () => {
  const width = textWidth("Stage ", 10) + textWidth("…", 10);
  expect(truncateToWidth("Stage left", width, { size: 10 })).toBe("Stage…");
  expect(truncateToWidth("Stage  ", 100, { size: 10 })).toBe("Stage  ");
  expect(truncateToWidth("Stage", 0.1, { size: 10 })).toBe("S…");
  // A narrow cell less its padding has a width below zero: an empty one still shows nothing.
  expect(truncateToWidth("", -2, { size: 10 })).toBe("");
});

test("wrapping keeps paragraphs, joins words while they fit and breaks the ones that never do", () => {
  const width = textWidth("one two", 10);
  expect(wrapText("one two three\r\n\r\nfour", width, { size: 10 })).toEqual([
    "one two",
    "three",
    "",
    "four",
  ]);
  // The limit counts lines over all paragraphs, and "four" is dropped without an ellipsis.
  expect(wrapText("one two three\nfour", width, { size: 10, maxLines: 2 })).toEqual([
    "one two",
    "three",
  ]);
  const fourDigits = textWidth("0000", 10);
  expect(wrapText("a 0000000 b", fourDigits, { size: 10 })).toEqual(["a", "0000", "000", "b"]);
  // Two digits leave room for the ellipsis and the other three follow on the next line, so none of
  // the five is lost.
  expect(wrapText("00000", fourDigits, { size: 10, longWords: "ellipsis" })).toEqual([
    "00…",
    "000",
  ]);
});

test("a box without any width still ends the wrapping, one letter a line", () => {
  // A line takes one letter even when it doesn't fit; a line that took none would bring the
  // wrapping no nearer to its end.
  expect(wrapText("ab", -5, { size: 10 })).toEqual(["a", "b"]);
});

test("neither a pasted address nor a pasted book stops the program", () => {
  // 100,000 digits at 20 a line make 5,000 lines.
  expect(wrapText("0".repeat(100_000), textWidth("0".repeat(20), 10), { size: 10 })).toHaveLength(
    5000,
  );
  expect(wrapText("cable ".repeat(100_000), 1e9, { size: 10 })).toHaveLength(1);
});
