/*
 * Checks the text rules for sorting table columns, making slugs, splitting lines and writing CSV,
 * each by plain input and expected output.
 */
import { expect, test } from "vitest";
import { compareTextEmptyLast, csvText, slugText, splitTextLines } from "./textRules";

test("columns sort by number and name, with empty cells last in both directions", () => {
  const cells = ["Out 10", "", "out 2", undefined, "Äther", "Bus"];
  // toSorted puts undefined last without calling the comparator, and the filter then drops both
  // empty cells, so the direct calls below have to prove where empties go.
  const sorted = (descending: boolean) =>
    cells.toSorted((a, b) => compareTextEmptyLast(a, b, descending)).filter(Boolean);
  expect(sorted(false)).toEqual(["Äther", "Bus", "out 2", "Out 10"]);
  expect(sorted(true)).toEqual(["Out 10", "out 2", "Bus", "Äther"]);
  for (const descending of [false, true]) {
    expect(compareTextEmptyLast("", "x", descending)).toBeGreaterThan(0);
    expect(compareTextEmptyLast("x", undefined, descending)).toBeLessThan(0);
  }
});

test.each([
  ["What's new?", "what-s-new"],
  ["2.11.7", "2-11-7"],
  ["--- Übung ", "bung"],
  ["?!", ""],
])("%s has the slug %s", (text, slug) => {
  // "Ü" is outside a-z, so it joins the hyphens before it in one run, which is trimmed off the
  // front.
  expect(slugText(text)).toBe(slug);
});

test("lines of every system, and cells that would break a CSV file", () => {
  expect(splitTextLines("a\r\nb\rc\nd")).toEqual(["a", "b", "c", "d"]);
  expect(
    csvText([
      ["Rack, left", 'a "b"'],
      ["x\ny", "plain"],
    ]),
  ).toBe('"Rack, left","a ""b"""\n"x\ny",plain\n');
});

// The apostrophe goes in before the quoting: "-2+3,1" is no finite number and gets one, then its
// comma brings the quotes. "-12.5" is a number and stays.
test.each([
  ["=HYPERLINK(A1)", "'=HYPERLINK(A1)"],
  ["@SUM(A1)", "'@SUM(A1)"],
  ["-2+3,1", `"'-2+3,1"`],
  ["+49 30 1234", "'+49 30 1234"],
  ["-12.5", "-12.5"],
  ["-", "-"],
  ["AV-1", "AV-1"],
  [";=cmd|' /C calc'!A0;", ";'=cmd|' /C calc'!A0;"],
  ["Amp\t@SUM(A1);-5", "Amp\t'@SUM(A1);-5"],
  ['a;"=A1"\n+A1', `"a;""'=A1""\n'+A1"`],
])("a spreadsheet shows %s and runs nothing", (text, written) => {
  expect(csvText([[text]])).toBe(`${written}\n`);
});
