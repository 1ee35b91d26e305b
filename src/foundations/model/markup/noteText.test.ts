/*
 * Pins down how note text is wrapped, placed and fitted, with numbers that follow from the
 * paddings and the line pitch. Most cases vary one shared note and read the layout's lines, anchor
 * or frame. Others hold the layout against the editor's padding, or the fitted height against the
 * check that it fits.
 */
import { describe, expect, test } from "vitest";
import {
  fitTextHeight,
  layoutNoteText,
  noteBoxSize,
  textBoxTopPadding,
  textFitsBox,
} from "./noteText";

const note = {
  annotationType: "text",
  text: "one\ntwo",
  x: 0,
  y: 0,
  w: 100,
  h: 60,
  textSize: 10,
  textScale: 72,
} as const;

describe("text in a box", () => {
  test.each([
    ["top", false, true],
    ["top", true, false],
    ["bottom", false, false],
    ["bottom", true, true],
  ] as const)("%s, with y down: %s", (textVAlign, yDown, isAtLargerV) => {
    const { at } = layoutNoteText({ ...note, textVAlign, yDown });
    expect(at.v > 30).toBe(isAtLargerV);
  });

  test.each([
    ["left", "start", 6],
    ["center", "middle", 50],
    ["right", "end", 94],
  ] as const)("%s", (textAlign, anchor, u) => {
    // The side padding is the larger of 0.35 × 10 and 0.06 × 100, hence 6 and 94.
    expect(layoutNoteText({ ...note, textAlign })).toMatchObject({ anchor, at: { u } });
  });

  test("stands where the in-place editor shows it", () => {
    const padY = 4.8;
    const editor = { fontPx: 10, padY, vAlign: "bottom" } as const;
    // The editor gives the middle of the first line, the layout that of the whole block, which is
    // half a pitch lower for two lines. Both come to 38.7.
    const firstLineMiddle = textBoxTopPadding(2, 60, editor) + 11.5 / 2;
    const { at } = layoutNoteText({ ...note, textVAlign: "bottom", yDown: true });
    expect(at.v - 11.5 / 2).toBeCloseTo(firstLineMiddle);
  });

  test.each([
    ["left", 0],
    ["center", 0.5],
    ["right", 1],
  ] as const)("a word too long for a box stays whole: %s", (textAlign, shareAtLeft) => {
    const narrow = { ...note, text: "NORTHWIND hall", w: 20, textAlign };
    const { lines, frame } = layoutNoteText(narrow);
    expect(lines).toEqual(["NORTHWIND", "hall"]);
    expect(frame.w).toBeGreaterThan(40);
    expect(frame.x).toBeCloseTo(-shareAtLeft * (frame.w - 20));
    // Beyond 36 characters a word no longer widens the lines, so the frame keeps the width of the
    // box.
    expect(layoutNoteText({ ...narrow, text: "x".repeat(80) }).frame.w).toBe(20);
    expect(layoutNoteText({ ...narrow, h: 100, textAutoSize: true }).lines[0]).toBe("NORTHWIND");
  });

  test("an empty box shows what it waits for", () => {
    expect(layoutNoteText({ ...note, text: " " }).lines).toEqual(["Text"]);
    expect(layoutNoteText({ ...note, annotationType: "callout", text: "" }).lines).toEqual([
      "NOTE",
    ]);
  });
});

test("long general notes keep every line, and are fitted with all of them", () => {
  const text = Array.from({ length: 120 }, (_, i) => `${i + 1}. Verify on site`).join("\n");
  const sheetNote = { ...note, text, w: 400, h: 600 };
  expect(layoutNoteText(sheetNote).lines).toHaveLength(120);
  const { lines, height } = layoutNoteText({ ...sheetNote, textAutoSize: true });
  // Without fitting, the lines may run out of the box; with it, the height must shrink until all
  // 120 have room.
  expect(lines.length * height * 1.15).toBeLessThan(600);
});

test("the editor starts three lines low enough to end at the foot of the box", () => {
  const bottom = { fontPx: 10, padY: 2, vAlign: "bottom" } as const;
  // The pitch is 11.5, so the first middle is at 60 - 2 - 5 - 23 = 30, and half a pitch less gives
  // 24.25.
  expect(textBoxTopPadding(3, 60, bottom)).toBeCloseTo(24.25);
});

test("fitted text fills its box without leaving it", () => {
  const height = fitTextHeight("A longer note that wraps", { w: 100, h: 40 });
  expect(textFitsBox("A longer note that wraps", { w: 100, h: 40 }, { height })).toBe(true);
  // The search halves its range 16 times, so its result is close enough to the limit for 2% more
  // to fail.
  expect(
    textFitsBox("A longer note that wraps", { w: 100, h: 40 }, { height: height * 1.02 }),
  ).toBe(false);
});

test("a new note box holds its text on the grid", () => {
  const { w, h } = noteBoxSize("NOTE", 0.125, 0.05);
  expect(w).toBeCloseTo(0.4);
  // The height needs 0.125 + 0.5 × 0.125 = 0.1875, which the grid rounds up to 0.2.
  expect(h).toBeCloseTo(0.2);
});
