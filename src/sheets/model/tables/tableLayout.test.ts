/*
 * Checks the sizes, columns and rows of laid-out tables, with an index of sheets as their content.
 * `indexOverPlaces` builds the sheets and a series of tables on the first one. Tests of a series
 * resolve its places against those sheets, while the others lay out a single table directly,
 * without a slice.
 */
import { expect, test } from "vitest";
import type { SheetPage, SheetTable } from "../../../foundations/model/scene";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { createSheetPage } from "../sheetPages";
import type { TableSource } from "./tableContent";
import { layoutSheetTable, sheetTableSize } from "./tableLayout";
import { resolvedSheetTable } from "./tableSeries";

/** An index of the sheets, with one table for each number of rows */
function indexOverPlaces(titles: string[], places: (number | undefined)[]) {
  const sheetPages: SheetPage[] = titles.map((title, i) => createSheetPage(`AV${i}`, [], title));
  const tables = places.map((rows, i): SheetTable => {
    // A place without a number stores no `rows` at all, and so takes what the places before it
    // left.
    const instance = { seriesId: "series", number: i + 1, ...(rows && { rows }) };
    return { id: `table${i}`, x: 0, y: 0, scale: 0.9, instance };
  });
  sheetPages[0]?.tables.push(...tables);
  const standards = builtInStandards;
  return { tables, source: { sheetPages, schematicPages: [], standards } satisfies TableSource };
}

test("a table that runs over several places is as high as its rows, and equally wide", () => {
  const titles = ["", "Plan", "Riser", "Rack", "A very long name of a plate that widens all"];
  const { tables, source } = indexOverPlaces(titles, [3, 1, undefined]);
  const sizes = tables.map((table) => sheetTableSize(table, source));
  expect(sizes.map(({ height }) => height)).toEqual(
    [1.059375, 0.684375, 0.684375].map((inches) => expect.closeTo(inches, 9)),
  );
  // The long name is only in the last place, yet widens all three, as widths are measured over the
  // rows of the whole table.
  expect(new Set(sizes.map(({ width }) => width)).size).toBe(1);
  const layouts = tables.map((table) =>
    layoutSheetTable(resolvedSheetTable(source.sheetPages, table), source),
  );
  expect(layouts.map(({ rows }) => rows.map(({ cells }) => cells[0]))).toEqual([
    ["AV0", "AV1", "AV2"],
    ["AV3"],
    ["AV4"],
  ]);
});

test("a place behind the last row is a title and a header", () => {
  // The first place has room for 20 rows and takes the only one, so none is left for the second.
  const { tables, source } = indexOverPlaces(["Plan"], [20, undefined]);
  const [, second] = tables.map((table) => sheetTableSize(table, source).height * 96);
  expect(second).toBeCloseTo(0.9 * (15 + 6 + 32));
});

test("a title that is wider than the columns widens the last one", () => {
  const { source } = indexOverPlaces(["Plan"], []);
  const layout = (title: string) =>
    layoutSheetTable({ table: { id: "t", x: 0, y: 0, title } }, source);
  const plain = layout("");
  const wide = layout("All drawings of the house, its yard and the buildings round it");
  expect(wide.width).toBeGreaterThan(plain.width);
  expect(wide.columns[0]).toEqual(plain.columns[0]);
  // The last column takes up the whole difference, so both widths still add up to that of the
  // table.
  expect(wide.columns[1]?.width).toBeCloseTo(wide.width - (plain.columns[0]?.width ?? 0));
});

// Zero and NaN fall back to 1, while other scales are held between 0.2 and 16.
test.each([
  [0, 1],
  [Number.NaN, 1],
  [0.1, 0.2],
  [20, 16],
])("a stored scale of %d counts as %d", (stored, used) => {
  const { source } = indexOverPlaces(["Plan"], []);
  const layout = layoutSheetTable({ table: { id: "t", x: 0, y: 0, scale: stored } }, source);
  // The font has 10 pixels at scale 1 and zoom 1, so it shows which scale was used.
  expect(layout.font).toBe(10 * used);
  expect(layout.stroke).toBeGreaterThanOrEqual(1);
});
