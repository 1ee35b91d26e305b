/*
 * Drives the sheet item actions through the shared editor store and checks the scene that comes
 * out, with the selection and the undo history beside it. Each test starts from a new project with
 * the sheet shown in pane 0, as the store itself outlives the tests. `store`, `pages` and `tables`
 * read afresh at every call, so what a test keeps in a constant is the state before the next
 * action. Where `past` is compared by identity, the point is that a refused action adds no undo
 * step.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../store/editorStore";
import { tableSourceOf } from "../model/tables/tableContent";
import { sheetTableSize } from "../model/tables/tableLayout";
import { resolvedSheetTable } from "../model/tables/tableSeries";

const store = editorStore.getState;
const pages = () => store().scene.sheet?.pages ?? [];
/**
 * In page order: a table on the second page comes after all those on the first, whichever was made
 * first.
 */
const tables = () => pages().flatMap((page) => page.tables);

beforeEach(() => {
  store().newProject("Hall");
  store().setPaneView(0, "sheet");
});

test("every new number is free among viewports and tags", () => {
  // Viewports and tags draw on one row of numbers. The three tags take 1 to 3, the viewport 4, and
  // the last tag 5.
  for (const x of [1, 2, 3]) store().addSheetTag({ x, y: 1 });
  store().addSheetViewport("plan");
  const tag = store().addSheetTag({ x: 4, y: 1 });
  expect(pages()[0]?.tags.map((item) => item.tag)).toEqual(["1", "2", "3", "5"]);
  expect(pages()[0]?.viewports[0]?.tag).toBe("4");
  expect(store().sheetSelectionIds()).toEqual([tag]);
});

test("a table that runs on over other places shows each row once, under one title", () => {
  const [first] = pages();
  for (const title of ["Plan", "Riser", "Rack", "Plates"]) store().addSheetPage({ title });
  // Adding a page also shows it, so without this step the table would land on the last page.
  // `first` was taken before the others came.
  store().setActiveSheetPage(first?.id ?? "");
  const table = store().addSheetTable({ x: 2, y: 3 });
  const second = store().addSheetTableInstance(table) ?? "";
  const third = store().addSheetTableInstance(table, pages()[1]?.id);

  expect(tables().map(({ id }) => id)).toEqual([table, second, third]);
  expect(store()).toMatchObject({ selectedSheetTableId: third });
  expect(store().scene.sheet?.activePageId).toBe(pages()[1]?.id);
  const slices = () => tables().map((entry) => resolvedSheetTable(pages(), entry).slice);
  // The index has five rows, one for each page. The first split leaves three and passes on two,
  // the second divides those two. A count of null runs to the end, so rows added later show up in
  // the last table.
  expect(slices()).toEqual([
    { start: 0, count: 3 },
    { start: 3, count: 1 },
    { start: 4, count: null },
  ]);

  // The title is shared by the series, while x belongs to the one table.
  store().updateSheetTable(second, { title: "Drawings", x: 9 });
  expect(tables().map(({ title, x }) => [title, x])).toEqual([
    ["Drawings", 2],
    ["Drawings", 9],
    ["Drawings", 2],
  ]);
  // The change goes in through the first table and reaches all three. The title "Drawings" goes
  // with the old type, as the patch brings none.
  store().updateSheetTable(table, { type: "ipList" });
  expect(tables().map(({ type, title }) => [type, title])).toEqual(
    Array(3).fill(["ipList", undefined]),
  );

  // With the middle table gone, the next one starts at row 3, so the row that it held is still
  // shown.
  store().removeSheetTable(second);
  expect(slices()).toEqual([
    { start: 0, count: 3 },
    { start: 3, count: null },
  ]);
  const { past } = store();
  expect(store().addSheetTableInstance("gone")).toBeNull();
  expect(store().past).toBe(past);
});

test("a split table keeps its top, and goes on a little to the right and down, or on another sheet", () => {
  for (let n = 0; n < 40; n++) store().addSchematicDevice("legacy:network");
  const id = store().addSheetTable({ x: 1, y: 5 });
  store().updateSheetTable(id, { type: "ipList" });
  // A table's y is its lower edge, so its height has to be added to get the top.
  const corners = () => {
    const source = tableSourceOf(store().scene);
    return tables().map((table) => [table.x, table.y + sheetTableSize(table, source).height]);
  };
  const [[, top = 0] = []] = corners();
  store().addSheetTableInstance(id);
  store().addSheetPage();
  store().addSheetTableInstance(id, pages()[1]?.id);
  // On the same sheet the new part lies half an inch to the right and half an inch down. On
  // another sheet nothing is in its way, and it takes the corner of the first.
  const places = [
    [1, top],
    [1.5, top - 0.5],
    [1, top],
  ];
  expect(corners()).toEqual(places.map((place) => place.map((side) => expect.closeTo(side))));
});

test("a table that grows keeps its top edge on the paper", () => {
  const id = store().addSheetTable({ x: 1, y: 12 });
  const top = () => {
    const [table] = tables();
    return table && table.y + sheetTableSize(table, tableSourceOf(store().scene)).height;
  };
  const before = top();
  // The table is still a sheet index here, so the devices count for its height only once the type
  // changes to the list.
  for (let n = 1; n < 9; n++) store().addSchematicDevice("legacy:network");
  store().updateSheetTable(id, { type: "ipList" });
  expect(tables()[0]?.y).toBeLessThan(12);
  expect(top()).toBeCloseTo(before ?? 0);

  const [listed] = tables();
  // No table action runs here, yet the table moves down for its new row. One undo takes back the
  // device and the move together.
  store().addSchematicDevice("legacy:network");
  expect(tables()[0]?.y).toBeLessThan(listed?.y ?? 0);
  expect(top()).toBeCloseTo(before ?? 0);
  store().undo();
  expect(tables()[0]).toEqual(listed);
});

test("markup drawn to the left gets a proper box, and stretches with it", () => {
  // The line runs from x 5 to x 3. Its box starts at the smaller x and has a positive width.
  const id = store().addSheetAnnotation({ type: "line", x: 5, y: 1, w: -2, h: 0 });
  expect(pages()[0]?.annotations[0]).toMatchObject({ x: 3, w: 2 });
  store().updateSheetAnnotationLive(id, { w: 4 });
  // Points are measured from the corner of the box, so the far one follows the new width although
  // the patch names only `w`.
  expect(pages()[0]?.annotations[0]?.points?.map(({ u }) => u)).toEqual([0, 4]);
});

test("what a viewport shows of an item follows the drawing again, field by field", () => {
  const id = store().addSheetViewport("elevation");
  const overrides = () => pages()[0]?.viewports[0]?.displayOverrides;
  store().setViewportDisplayOverrides(id, ["a", "b"], { show: false, showLabel: false });
  // An undefined value clears one field and leaves the rest of the entry. When the last field of
  // the last entry goes, the whole record goes too.
  store().setViewportDisplayOverride(id, "a", { show: undefined });
  expect(overrides()).toEqual({ a: { showLabel: false }, b: { show: false, showLabel: false } });
  store().resetViewportDisplayOverride(id, "b");
  store().setViewportDisplayOverride(id, "a", { showLabel: undefined });
  expect(overrides()).toBeUndefined();
});

test("the edit of what a viewport shows ends when the viewport goes", () => {
  const id = store().addSheetViewport("elevation");
  store().addSheetPage();
  const tag = store().addSheetTag({ x: 1, y: 1 });
  store().enterViewportVisibilityEdit(id);
  // The page removed is the one with the viewport, not the one on show. The tag on the other page
  // must then be selectable.
  store().removeSheetPage(pages()[0]?.id ?? "");
  store().selectSheetItems([tag]);
  expect(store().selectedSheetTagId).toBe(tag);

  store().undo();
  store().enterViewportVisibilityEdit(id);
  // The removal is undone already, so these three steps take back the tag, the second page and
  // then the viewport being edited.
  for (let step = 0; step < 3; step++) store().undo();
  expect(store().editingViewportId).toBeNull();
});

test("a viewport can follow a wall tag, but only on elevations and sections", () => {
  const plan = store().addSheetViewport("plan");
  const { past } = store();
  const wallElevationId = store().scene.activeWallElevationId ?? "";
  expect(store().setSheetViewportSource(plan, { wallElevationId })).toBe(false);
  expect(store().past).toBe(past);
});
