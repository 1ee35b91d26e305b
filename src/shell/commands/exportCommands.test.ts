// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { DrawingBridge } from "../../foundations/model/files/bridgeContract";
import { downloadTextFile } from "../../foundations/services/pageFiles";
import { exportTableCsv } from "../../sheets/commands/tableExport";
import { readScheduleOptions } from "../../sheets/model/schedule/scheduleColumns";
import { tableSourceOf } from "../../sheets/model/tables/tableContent";
import { layoutSheetTable } from "../../sheets/model/tables/tableLayout";
import { resolvedSheetTable } from "../../sheets/model/tables/tableSeries";
import { editorStore } from "../../store/editorStore";
import { setShellState, shellState } from "../services/shellState";
import { exportCableScheduleCsv, exportIpListCsv, exportPlanDxf } from "./exportCommands";

// Vitest hoists this above the imports, so the export code gets the mock as well. No file is
// written; name and text are read from the arguments of the call.
vi.mock("../../foundations/services/pageFiles", () => ({ downloadTextFile: vi.fn() }));

const store = editorStore.getState;
const pages = () => store().scene.sheet?.pages ?? [];
const tables = () => pages().flatMap((page) => page.tables);
/**
 * Name and lines of the latest download. Before the first one `lastCall` is undefined, and the two
 * empty strings stand in: the name is "" and there is a single empty line.
 */
const written = () => {
  const [name, text] = vi.mocked(downloadTextFile).mock.lastCall ?? ["", ""];
  return { name, lines: text.split("\n") };
};

beforeEach(() => {
  // The mock is shared by the tests of this file, so calls of an earlier test would otherwise make
  // `not.toHaveBeenCalled` fail.
  vi.mocked(downloadTextFile).mockClear();
  store().newProject("Hall / West 2");
  // Without a shown project, `exportPlanDxf` and `exportIpListCsv` return at once and write
  // nothing.
  setShellState({ projectShown: true });
});

test("a table in several places has one file, and its copy is a table of its own", () => {
  for (const title of ["Plan", "Riser", "Rack", "Plates"]) store().addSheetPage({ title });
  store().setActiveSheetPage(pages()[0]?.id ?? "");
  const first = store().addSheetTable({ x: 2, y: 3 });
  store().addSheetTableInstance(first);
  const third = store().addSheetTableInstance(first, pages()[1]?.id);
  // One string per table, made of the last character of the first cell in each row: rows AV100,
  // AV101 and AV102 give "012". This works as long as the numbers differ in their last digit.
  const shownNumbers = () =>
    tables().map((table) => {
      const resolved = resolvedSheetTable(pages(), table);
      const { rows } = layoutSheetTable(resolved, tableSourceOf(store().scene));
      return rows.map(({ cells }) => cells[0]?.slice(-1)).join("");
    });
  // Five sheets, the first one and the four added, run on through three tables: three rows, then
  // one, then one.
  expect(shownNumbers()).toEqual(["012", "3", "4"]);

  const table = tables().find(({ id }) => id === third);
  // Exports from the third table, which shows row 4 alone. The file must still hold the whole
  // list.
  expect(table && exportTableCsv(table)).toBe(true);
  const { name, lines } = written();
  expect(name).toBe("Hall_West_2-sheet-index.csv");
  expect(lines.slice(0, 2)).toEqual([
    "drawingNumber,drawingDescription,sheetId",
    `AV100,,${pages()[0]?.id}`,
  ]);
  // The header, five sheets, and the empty string that `split` leaves after the last line break.
  expect(lines).toHaveLength(1 + 5 + 1);

  store().duplicateSheetPage();
  // A sixth sheet adds row 5. The last table of the series grows from "4" to "45", while the copy
  // stands outside the series and lists all six. Sorting keeps the check free of the page order.
  expect(shownNumbers().sort()).toEqual(["012", "012345", "3", "45"]);
});

test("the address list of the project has every column; without devices the user is told", () => {
  exportIpListCsv();
  expect(store().userMessage).toBe("No devices with a network jack to export yet.");
  expect(downloadTextFile).not.toHaveBeenCalled();

  // The loaded scene replaces the project with its name, so the file no longer starts with
  // "Hall_West_2".
  store().loadScene(sceneWithDevices(roleDevice("S", "switcher")), null, {});
  exportIpListCsv();
  expect(written().name).toBe("Untitled_project-ip-list.csv");
  expect(written().lines[0]).toBe(
    "deviceRefId,label,manufacturer,partNumber,ipAddress,page,deviceId",
  );
});

test("a schedule without rows says whether there are no wires, or none that match", () => {
  expect(exportCableScheduleCsv(readScheduleOptions({}))).toBe("No schematic wires to export yet.");
  const scene = sceneWithDevices(roleDevice("S", "switcher"));
  const from = { deviceId: "S", portId: "S-p4" };
  const look = { signal: "video", format: "hdmi", renderMode: "line" } as const;
  // A portable wire with one end only. It counts as a wire, so the first message no longer
  // applies, but `includePortable: false` filters it out and leaves the schedule empty.
  scene.schematic?.links.push({ id: "L", from, portable: true, ...look });
  store().loadScene(scene, null, {});
  expect(exportCableScheduleCsv(readScheduleOptions({ includePortable: false }))).toBe(
    "No cables match this cable schedule.",
  );
  // Null means that the file was written: the default options let the portable wire through.
  expect(exportCableScheduleCsv(readScheduleOptions({}))).toBeNull();
});

test("the file of a plan shows its wall markers", async () => {
  store().placePlanWallTag({
    ...{ planDocumentId: store().scene.planDocuments?.[0]?.id ?? "", viewKind: "elevation" },
    ...{ center: { x: 60, y: 0 }, bearingDeg: 0, width: 120, labelTop: "Stage" },
  });
  await exportPlanDxf();
  // In DXF a value has a line to itself, so the label must match a whole line, not a part of one.
  expect(written().lines).toContain("Stage");
});

test("who exports a drawing in an older version hears of it", async () => {
  // The version is remembered before a second one is added. Going back to it below makes the
  // opened version the older one.
  const { id = "", currentVersionId = "" } = store().scene.planDocuments?.[0] ?? {};
  store().addPlanVersion(id);
  store().setPlanVersion(id, currentVersionId);
  // Behind another drawing, the one in work is written.
  await exportPlanDxf();
  expect(shellState().notice).toBeNull();
  // With the plan in front, the opened version is the one that goes out, and the notice must
  // follow.
  store().setActiveView("plan");
  await exportPlanDxf();
  expect(shellState().notice?.message).toBe("What went out is an older version of Plan 1.");
});

test("a drawing that can't be written says why", async () => {
  const exportDxf = vi.fn(async () => {
    return { ok: false, canceled: false, path: null, error: "The disk is full." };
  });
  // With this bridge the export takes the desktop way through `saveDxfFile`. The cast is needed
  // because only two members of the bridge are given.
  window.ondrel = { isDesktop: true, exportDxf } as unknown as DrawingBridge;
  // Runs when an expectation fails, too. A bridge left behind would send the exports of later
  // tests the desktop way.
  onTestFinished(() => {
    delete window.ondrel;
  });
  await exportPlanDxf();
  expect(exportDxf).toHaveBeenCalledWith({
    title: "Export DXF Plan",
    defaultPath: "Hall_West_2-Plan_1-plan.dxf",
    content: expect.stringContaining("SECTION"),
  });
  expect(shellState().notice).toEqual({ message: "The disk is full." });
});
