/*
 * Pins down how template texts are sized, broken and anchored, using real font measurements
 * instead of fixed widths. Values go through fitFieldText, which tries smaller sizes before it
 * cuts; fixed texts go through layoutTemplateText, which either shrinks or wraps. The value cases
 * share one base box and override only what they are about.
 */
import { expect, test } from "vitest";
import { capHeightRatio, textWidth } from "../../foundations/model/text/drawingFont";
import { firstBaselineY, fitFieldText, layoutTemplateText, type ValueBox } from "./templateText";

/** Room for one line of twelve points */
const box: ValueBox = {
  width: 2,
  height: 0.2,
  capHeight: (12 / 72) * capHeightRatio,
  maxLines: 1,
  smallest: 6 / 72,
  font: 400,
};

const long = "Boardroom elevations and sections";

// "AV" with `smallest: 1` starts at the floor, because the floor is the lesser of written and
// smallest size; the shrinking loop never runs and 12 / 72 stays. With `height: 0.01` no size in
// the loop is low enough, and the last try at 6 / 72 no longer looks at the height, so nothing is
// cut.
test.each<[string, string, Partial<ValueBox>, Partial<ReturnType<typeof fitFieldText>>]>([
  ["that fits keeps its size", "Boardroom", {}, { lines: ["Boardroom"], size: 12 / 72 }],
  ["of blanks shows nothing", "  ", {}, { lines: [], overflow: false }],
  ["shrinks until it fits", long, {}, { lines: [long], overflow: false }],
  [
    "wraps where its box has lines",
    long,
    { maxLines: 2, height: 1 },
    { lines: ["Boardroom elevations and", "sections"], size: 12 / 72 },
  ],
  [
    "too long at the smallest size is cut",
    `${long} of all walls and the ceiling`,
    {},
    { overflow: true, size: 6 / 72 },
  ],
  ["never grows", "AV", { smallest: 1 }, { lines: ["AV"], size: 12 / 72 }],
  [
    "too high at the smallest size stands over its box",
    "AV",
    { height: 0.01 },
    { lines: ["AV"], size: 6 / 72, overflow: false },
  ],
])("a value %s", (_, text, changes, expected) => {
  const fitted = fitFieldText(text, { ...box, ...changes });
  expect(fitted).toMatchObject(expected);
  for (const line of fitted.lines) {
    // The tolerance equals the slack that fitFieldText allows itself when it compares widths.
    expect(textWidth(line, fitted.size)).toBeLessThanOrEqual((changes.width ?? box.width) + 1e-6);
  }
});

test("what is left of a cut value fills the last line", () => {
  const { lines } = fitFieldText(`${long} of all walls, the ceiling, the floor and the doors`, {
    ...box,
    width: 1,
    maxLines: 2,
  });
  expect(lines).toHaveLength(2);
  // The words left over are joined again before they are cut to the width, so the last line holds
  // text before its ellipsis.
  expect(lines[1]).toMatch(/^\w.*…$/);
  // One word on several lines: every piece shows that it goes on.
  const word = fitFieldText("Dampfschifffahrtsgesellschaft", { ...box, width: 1, maxLines: 3 });
  expect(word.overflow).toBe(true);
  // Both pieces fit in the three lines allowed, so nothing is left for a third. It still counts as
  // overflow, since the unbroken word is too wide even at the smallest size.
  expect(word.lines).toHaveLength(2);
  expect(word.lines[0]).toMatch(/…$/);
});

test("a fixed text shrinks to its width, or wraps and keeps its size", () => {
  const text = { text: "DRAWN BY\n\nLK", x: 0, y: 0, height: 0.1, boldParagraphs: [0] };
  const written = layoutTemplateText(text);
  expect(written.rows).toEqual(["DRAWN BY", "", "LK"]);
  expect(written.bold).toEqual([true, false, false]);
  const width = textWidth("DRAWN BY", written.size, 700);
  // Half the width allowed gives a factor of 0.5. The width above is measured at weight 700
  // because paragraph 0 is bold.
  expect(layoutTemplateText({ ...text, maxWidth: width / 2 }).size).toBeCloseTo(written.size / 2);
  // With a `wrapWidth`, the far too small `maxWidth` of 0.1 is ignored. The blank paragraph skips
  // wrapping and keeps its row.
  const wrapped = layoutTemplateText({ ...text, maxWidth: 0.1, wrapWidth: 0.8 * width });
  expect(wrapped.size).toBe(written.size);
  expect(wrapped.rows).toEqual(["DRAWN", "BY", "", "LK"]);
});

// Cap 1 and two pitches of 2 make a block 5 high. Centred on y = 5 it runs from 7.5 down to 2.5,
// which puts the first baseline at 6.5.
test.each([
  ["baseline", 5],
  ["top", 4],
  ["middle", 5 + (1 + 4) / 2 - 1],
  ["bottom", 9],
] as const)("three lines anchored at their %s", (vAlign, y) => {
  expect(firstBaselineY(vAlign, 5, { cap: 1, pitch: 2, lineCount: 3 })).toBe(y);
});
