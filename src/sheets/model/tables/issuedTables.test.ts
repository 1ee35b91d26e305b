import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../../../project/model/projectFile";
import { editorStore } from "../../../store/editorStore";
import { shownCells } from "./tableCells";
import { tableSourceOf } from "./tableContent";
import { sheetTableCsv } from "./tableCsv";
import { layoutSheetTable } from "./tableLayout";
import { resolvedSheetTable } from "./tableSeries";

const store = editorStore.getState;
const page = () => store().scene.sheet?.pages[0];
let device: Id;
let pageId: Id;

/** The list of addresses as paper has it */
function onPaper() {
  const source = tableSourceOf(store().scene);
  const [table] = page()?.tables ?? [];
  if (!table) throw new Error("No table");
  const { rows, width } = layoutSheetTable(resolvedSheetTable(source.sheetPages, table), source);
  return { labels: rows.map((row) => shownCells(row)[1]), width };
}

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
  store().updateSchematicDevice(device, { label: "Main switch in the rack of the hall" });
  store().addSchematicDevice("legacy:network");
  const today = onPaper();
  expect(today.labels).toHaveLength(2);

  openVersion(0);
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
  store().setActiveView("sheet");
  expect(onPaper()).toEqual(issued);
  const [table] = page()?.tables ?? [];
  expect(table && sheetTableCsv(table, tableSourceOf(store().scene))).toContain("Main switch");

  store().updateSheetTable(table?.id ?? "", { title: "Addresses", x: 3 });
  expect(onPaper().labels).toEqual(issued.labels);
  store().updateSheetTable(table?.id ?? "", { ipList: { sort: { column: "label" } } });
  expect(onPaper().labels.sort()).toEqual(today.labels.sort());
  openVersion(-1);
  store().updateSchematicDevice(device, { label: "Other" });
  expect(onPaper().labels).toContain("Other");
  openVersion(0);
  expect(onPaper().labels).not.toContain("Other");
});

test("a look at an older version leaves the one in work as it is, and equal rows are stored once", () => {
  for (let count = 0; count < 3; count++) store().addSheetPageVersion(pageId);
  expect(store().scene.sheet?.keptRows).toHaveLength(1);
  openVersion(0);
  store().updateSchematicDevice(device, { label: "Other" });
  openVersion(-1);
  expect(onPaper().labels).toEqual(["Other"]);
});
