/*
 * Drives the real editor store to check what tables show on sheet versions that were left: the
 * rows of that time, not those of today. Every test starts from a new project with one network
 * device and one IP list on its first sheet. Adding a version leaves the current one, and
 * `openVersion` goes back to it, so each test compares what was read before with what is read
 * after the schematic has changed. The tables are read through the same layout and CSV functions
 * that take any table source.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../../../project/model/projectFile";
import { editorStore } from "../../../store/editorStore";
import { shownCells } from "./tableCells";
import { tableSourceOf } from "./tableContent";
import { sheetTableCsv } from "./tableCsv";
import { layoutSheetTable, sheetTableSize } from "./tableLayout";
import { resolvedSheetTable } from "./tableSeries";

/**
 * Kept as a function: each call reads the current state, where a stored result would go stale
 * after the next change.
 */
const store = editorStore.getState;
const page = () => store().scene.sheet?.pages[0];
let device: Id;
let pageId: Id;

/** The list of addresses as paper has it */
function onPaper() {
  // Read anew on each call, so that it tells what the scene holds now. Cell 1 is the label, the
  // second of the default columns.
  const source = tableSourceOf(store().scene);
  const [table] = page()?.tables ?? [];
  if (!table) throw new Error("No table");
  const { rows, width } = layoutSheetTable(resolvedSheetTable(source.sheetPages, table), source);
  return { labels: rows.map((row) => shownCells(row)[1]), width };
}

/**
 * Versions are counted from the oldest: 0 is the one that was left first, -1 the newest.
 */
const openVersion = (place: number) =>
  store().setSheetPageVersion(pageId, page()?.versions.at(place)?.id ?? "");

beforeEach(() => {
  store().newProject("Hall");
  pageId = page()?.id ?? "";
  device = store().addSchematicDevice("legacy:network") ?? "";
  store().updateSchematicDevice(device, { label: "Switch" });
  const table = store().addSheetTable({ x: 2, y: 5 });
  store().updateSheetTable(table, { type: "ipList" });
});

test("a table on a sheet version that was left shows what went out, until it is edited itself", () => {
  const issued = onPaper();
  store().addSheetPageVersion(pageId);
  // The long label would also widen its column, which is why the width is compared along with the
  // rows.
  store().updateSchematicDevice(device, { label: "Main switch in the rack of the hall" });
  store().addSchematicDevice("legacy:network");
  const today = onPaper();
  expect(today.labels).toHaveLength(2);

  openVersion(0);
  // Saved and read again, to prove that the kept rows are part of the project file and not just of
  // the store's memory.
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
  store().setActiveView("sheet");
  expect(onPaper()).toEqual(issued);
  const [table] = page()?.tables ?? [];
  // Title and place say nothing about which rows there are, so they leave the kept ones alone; the
  // change of `ipList` further down brings in those of today.
  store().updateSheetTable(table?.id ?? "", { title: "Addresses", x: 3 });
  expect(onPaper().labels).toEqual(issued.labels);
  store().updateSheetTable(table?.id ?? "", { ipList: { sort: { column: "label" } } });
  expect(onPaper().labels.sort()).toEqual(today.labels.sort());
  // The newest version follows the schematic. The older one, left again after its edit, holds the
  // rows from before this rename.
  openVersion(-1);
  store().updateSchematicDevice(device, { label: "Other" });
  expect(onPaper().labels).toContain("Other");
  openVersion(0);
  expect(onPaper().labels).not.toContain("Other");
});

test("a table keeps its top when work goes on from a sheet that went out", () => {
  const top = () => {
    const [table] = page()?.tables ?? [];
    const source = tableSourceOf(store().scene);
    // Paper has y up and a table's `y` is its lower edge, so the top is y plus height. For the top
    // to stay when one row becomes four, `y` has to go down.
    return table && table.y + sheetTableSize(table, source).height;
  };
  const issued = top();
  store().addSheetPageVersion(pageId);
  for (let i = 0; i < 3; i++) store().addSchematicDevice("legacy:network");
  openVersion(0);
  expect(top()).toBeCloseTo(issued ?? 0);
  // A version begun from the older one lists today's devices again: the first and the three added
  // since.
  store().addSheetPageVersion(pageId);
  expect(onPaper().labels).toHaveLength(4);
  expect(top()).toBeCloseTo(issued ?? 0);
});

test("each place of a table that went out exports all rows that it had then", () => {
  store().updateSheetTitleBlock({ units: "mm" });
  const other = store().addSchematicDevice("legacy:network") ?? "";
  // The end of a link at the first port of a device.
  const jackOf = (id: Id) => {
    const found = store().scene.schematic?.devices.find((item) => item.id === id);
    return { deviceId: id, portId: found?.ports?.[0]?.id ?? "" };
  };
  const wire = store().linkSchematicPorts(jackOf(device), jackOf(other)) ?? "";
  store().editSchematicSelection({ links: { ids: [wire], patch: { lengthFt: 100 } } });
  const [list] = page()?.tables ?? [];
  store().updateSheetTable(store().addSheetTable({ x: 9, y: 5 }), { type: "cableSchedule" });
  // A second place of the same list, which comes third among the tables. Its file must hold all
  // rows, not only the share that it shows.
  store().addSheetTableInstance(list?.id ?? "", pageId);
  const files = () => {
    const source = tableSourceOf(store().scene);
    return page()?.tables.map((table) => {
      return sheetTableCsv(resolvedSheetTable(source.sheetPages, table).table, source);
    });
  };
  const [addresses, cables = ""] = files() ?? [];
  store().addSheetPageVersion(pageId);
  // From here on the schematic differs from what went out, so files made from today's devices
  // would not match.
  store().updateSchematicDevice(device, { label: "Main switch" });
  store().removeSchematicDevice(other);
  openVersion(0);
  // The paper tells lengths in metres.
  const inMetres = cables.replace("lengthFt", "lengthM").replace(",100,", ",30.5,");
  // 100 ft are 30.48 m, rounded to 30.5; apart from the unit, the cable file must be the same as
  // before.
  expect(files()).toEqual([addresses, inMetres, addresses]);
});

test("a look at an older version leaves the one in work as it is, and equal rows are stored once", () => {
  for (let count = 0; count < 3; count++) store().addSheetPageVersion(pageId);
  // Three versions were left with the same rows, which are stored a single time.
  expect(store().scene.sheet?.keptRows).toHaveLength(1);
  openVersion(0);
  // Changed while the older version is open, the device must still show its new label in the
  // newest one.
  store().updateSchematicDevice(device, { label: "Other" });
  openVersion(-1);
  expect(onPaper().labels).toEqual(["Other"]);
});

test("splitting a table that went out divides the rows that it had then, and changes no other one", () => {
  for (const label of ["Amplifier", "Mixer", "Player"]) {
    const id = store().addSchematicDevice("legacy:network") ?? "";
    store().updateSchematicDevice(id, { label });
  }
  // Set up just like the first list, so both have equal rows; work on that one must not reach this
  // one.
  const other = store().addSheetTable({ x: 9, y: 5 });
  store().updateSheetTable(other, { type: "ipList" });
  const labelsOf = (id: Id) => {
    const source = tableSourceOf(store().scene);
    const table = page()?.tables.find((entry) => entry.id === id);
    if (!table) throw new Error("No table");
    const { rows } = layoutSheetTable(resolvedSheetTable(source.sheetPages, table), source);
    return rows.map((row) => shownCells(row)[1]);
  };
  // Four rows: the switch of the setup and the three devices added above.
  const issued = labelsOf(other);
  store().addSheetPageVersion(pageId);
  // A fifth device, which the version that was left must not take in.
  store().addSchematicDevice("legacy:network");
  store().addSheetPage();
  const elsewhere = store().scene.sheet?.pages[1]?.id;
  store().setActiveSheetPage(pageId);
  store().setActiveView("sheet");
  openVersion(0);
  const [list] = page()?.tables ?? [];
  const parts = [list?.id ?? ""];
  for (const pageOfPart of [pageId, elsewhere]) {
    parts.push(store().addSheetTableInstance(list?.id ?? "", pageOfPart) ?? "");
  }
  expect(parts.map(labelsOf)).toEqual([issued.slice(0, 2), [issued[2]], [issued[3]]]);
  expect(labelsOf(other)).toEqual(issued);

  // Edited itself, it has a place for each row of today.
  store().updateSheetTable(list?.id ?? "", { ipList: { sort: { column: "label" } } });
  expect(parts.flatMap(labelsOf)).toHaveLength(issued.length + 1);
  expect(labelsOf(other)).toEqual(issued);
});
