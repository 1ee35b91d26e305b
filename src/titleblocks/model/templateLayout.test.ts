/*
 * Lays exampleTemplate out on several paper sizes and checks where things land, then tests the
 * revision grid and the values that fill the fields. Expected heights are measured down from the
 * top of the sheet, while templates are drawn with y up, hence terms such as 24 - 0.98 for a
 * baseline 0.98 inches above the lower edge. The layout helper supplies paper, values and page by
 * default, so a test passes just what it varies.
 */
import { expect, test } from "vitest";
import type { SheetPage, SheetViewport, TitleBlockTemplate } from "../../foundations/model/scene";
import { exampleTemplate } from "./exampleTemplate";
import { revisionGridLines } from "./revisionGrid";
import { layoutTitleBlockTemplate } from "./templateLayout";
import { defaultTitleBlock } from "./titleBlockDefaults";
import { titleBlockValues } from "./titleBlockValues";

/**
 * Oldest first, the order in which the layout expects revisions: it takes the rows it needs from
 * the end of the list.
 */
const letters = ["A", "B", "C", "D", "E"];
const page = {
  sheetNumber: "AV101",
  title: "Boardroom",
  viewports: [],
  revisions: letters.map((rev) => ({ id: rev, rev, date: "", description: "" })),
} as unknown as SheetPage;

/**
 * Passing undefined for the size selects the paper that the template was drawn for.
 */
function layout(
  template: TitleBlockTemplate = exampleTemplate,
  size = template.designPaper,
  values = titleBlockValues({ ...defaultTitleBlock("Hall"), template }, page),
) {
  const laidOut = layoutTitleBlockTemplate(template, size, values);
  // Matches a whole line of text exactly, and gives undefined for one that isn't drawn.
  return { ...laidOut, find: (text: string) => laidOut.texts.find((line) => line.text === text) };
}

test("on the paper that it was drawn for, everything stands where it was drawn", () => {
  const { scale, border, region, lines, find, overflow } = layout();
  expect(scale).toBe(1);
  expect(border).toEqual({ x: 0.5, y: 0.5, width: 35, height: 23, lineWidth: 0.04 });
  expect(region).toEqual({ x: 32.5, y: 0.5, width: 3, height: 23 });
  expect(lines[1]?.points).toEqual([
    [32.5, 23.5],
    [32.5, 0.5],
  ]);
  expect(find("DRAWN BY:")).toMatchObject({ x: 32.58, y: 24 - 0.98, anchor: "start", weight: 400 });
  expect(find("AV101")).toMatchObject({ x: 34.75, anchor: "middle", weight: 700 });
  expect(overflow).toEqual([]);
});

test("on other paper the strip keeps its shape and its edge", () => {
  const wide = layout(exampleTemplate, { width: 48, height: 36 });
  // 36 / 24 would be 1.5, but a template is never enlarged. The strip stays 3 inches wide and ends
  // 0.5 from the right edge, so it begins at 48 - 0.5 - 3 = 44.5.
  expect(wide.scale).toBe(1);
  expect(wide.region).toEqual({ x: 44.5, y: 0.5, width: 3, height: 35 });
  expect(wide.find("DRAWN BY:")).toMatchObject({ x: 44.58, y: 36 - 0.98 });

  const small = layout(exampleTemplate, { width: 17, height: 11 });
  // 11 / 24 is about 0.46, which is raised to the least scale of 0.6. The margin becomes 0.5 * 0.6
  // = 0.3 and the strip 3 * 0.6 = 1.8 wide.
  expect(small.scale).toBe(0.6);
  expect(small.border?.x).toBe(0.3);
  expect(small.region.width).toBeCloseTo(1.8);
});

test("marks beside the border stay with the lines inside that they go with", () => {
  const line = (...points: [number, number][]) => ({ points });
  // One line lies outside the border and one inside, and they meet at [18, 23.5]. That point is
  // the first of one and the last of the other.
  const marks = [line([18, 23.5], [18, 24]), line([18, 20], [18, 23.5])];
  const { lines } = layout({ ...exampleTemplate, lines: marks }, { width: 48, height: 36 });
  expect(lines[0]?.points[0]).toEqual(lines[1]?.points[1]);
});

test("the newest revisions fill the table, the oldest of them at the header", () => {
  const { find } = layout();
  const heights = letters.map((rev) => find(rev)?.y ?? 0);
  // “A” has no row, so find gives undefined and the fallback 0 stands in for its height.
  expect(heights[0]).toBe(0);
  // Rows are 0.3 inches apart, so the distance to the header times 10 is 3 for each row. Rounding
  // before the division removes floating-point noise.
  const rowsAboveHeader = heights
    .slice(1)
    .map((y) => Math.round((find("REV")?.y ?? 0) * 10 - y * 10) / 3);
  expect(rowsAboveHeader).toEqual([1, 2, 3, 4]);
});

test("a table without a weight draws a thin grid round every row and column", () => {
  const table = {
    header: [1, 2],
    rowHeight: 1,
    rows: 2,
    direction: "down",
    height: 0.1,
    columns: [
      { bind: "rev", x0: 0, x1: 1 },
      { bind: "date", x0: 1, x1: 3 },
    ],
  } satisfies TitleBlockTemplate["revisionTable"];
  const ends = revisionGridLines(table).map(([from, to]) => [...from, ...to].join(" "));
  // Rows hang below the header at 1, so their bottoms are 0 and -1. The edge at x = 1 belongs to
  // both columns but is drawn once.
  expect(ends).toEqual([
    "0 -1 3 -1",
    "0 0 3 0",
    "0 1 3 1",
    "0 2 3 2",
    "0 -1 0 2",
    "1 -1 1 2",
    "3 -1 3 2",
  ]);
});

test("a value that doesn't fit is cut and named", () => {
  const title = "Elevations of all walls ".repeat(12);
  const { overflow } = layout(
    exampleTemplate,
    undefined,
    titleBlockValues(defaultTitleBlock("Hall"), { ...page, title }),
  );
  // The list holds ids of fields, not their bindings, and the other values still fit.
  expect(overflow).toEqual(["sheet-title"]);
});

// Views of different kinds count as one scale if their numbers agree: at 48, a foot takes 12 / 48
// = 1/4 inch.
test.each<[string, Partial<SheetViewport>[], string]>([
  ["no drawing", [], ""],
  [
    "one scale",
    [
      { scale: 48, view: "plan" },
      { scale: 48, view: "elevation" },
    ],
    `1/4" = 1'-0"`,
  ],
  [
    "two scales",
    [
      { scale: 48, view: "plan" },
      { scale: 24, view: "plan" },
    ],
    "As noted",
  ],
  ["a drawing that was resized", [{ scale: 0.5, view: "plate", scaleCustom: true }], "NTS"],
])("the scale of a sheet with %s", (_, viewports, text) => {
  const sheet = { ...page, viewports: viewports as SheetViewport[] };
  expect(titleBlockValues(defaultTitleBlock("Hall"), sheet).value("sheet.scale")).toBe(text);
});

test("a custom value is that of the sheet where its first field says so", () => {
  const [field] = exampleTemplate.fields;
  if (!field) throw new Error("The example has fields.");
  const bound = { ...field, bind: "custom.room" };
  // Both fields share one binding, and only the first says “sheet”; the second has no scope, which
  // alone would mean the project.
  const template = { ...exampleTemplate, fields: [{ ...bound, scope: "sheet" as const }, bound] };
  const customValues = { room: "every room", job: "114" };
  const titleBlock = { ...defaultTitleBlock("Hall"), template, customValues };
  const values = titleBlockValues(titleBlock, { ...page, customValues: { room: "2.14" } });
  // “job” has no field in the template, so it falls back to the project's value.
  expect([values.value("custom.room"), values.value("custom.job")]).toEqual(["2.14", "114"]);
});
