/*
 * Checks cable schedules from their stored settings to row ids, cells, edit targets and CSV text.
 * hall() builds a small scene of two pages, tableSourceOf turns it into what a schedule reads, and
 * the tests compare what comes out. Tests that change a scene build their own, since the source
 * made once below is shared by the others.
 */
import { expect, test } from "vitest";
import type {
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { newSchematicPage } from "../../../schematic/model/pages/schematicPages";
import { newPort } from "../../../signals/model/ports/portKinds";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { createNewScene } from "../../../store/model/newScene";
import { defaultSheetBook } from "../sheetBook";
import {
  type TableSettings,
  type TableSource,
  tableContent,
  tableSourceOf,
} from "../tables/tableContent";
import { sheetTableCsv } from "../tables/tableCsv";
import { buildCableSchedule } from "./buildSchedule";
import { readScheduleOptions, type ScheduleOptions } from "./scheduleColumns";

function device(id: string, label: string): SchematicDevice {
  // The port id follows from the device id, so that wire() can name a jack from the device alone:
  // D1 has the port D1-p.
  const hdmi = newPort({ name: "Link", format: "hdmi", direction: "out" }, builtInStandards);
  const port = { id: `${id}-p`, ...hdmi };
  return { id, productId: "custom", role: "dsp", label, position: { x: 0, y: 0 }, ports: [port] };
}

function wire(id: string, from: string, to: string, fields: Partial<SchematicLink> = {}) {
  const end = (deviceId: string) => ({ deviceId, portId: `${deviceId}-p` });
  const line = { id, signal: "video", format: "hdmi", renderMode: "line" } as const;
  // An empty "to" spreads as nothing, so the wire has no far end at all. The fields come last and
  // can replace what stands before them.
  return { ...line, from: end(from), ...(to && { to: end(to) }), ...fields };
}

/** One wire with a number, one with a flag, a portable cable, and one that both pages show */
function hall(): Scene {
  const both = wire("L4", "D1", "D3", { tag: "W10" });
  const page = (id: string, content: Partial<SchematicDocument>): SchematicDocument => ({
    ...newSchematicPage(id),
    id,
    ...content,
  });
  const main = page("Main", {
    devices: [device("D1", "Amp, left"), device("D2", 'DSP "A"'), device("D3", "Mic")],
    links: [
      wire("L1", "D1", "D2", { cableId: "A-10", lengthFt: 12.5 }),
      wire("L2", "D2", "D3", { cableId: "A-2", lengthFt: 30, tag: "W9" }),
      wire("L3", "D3", "", { portable: true }),
      both,
    ],
  });
  // Rack shows L4 but has no devices: D1 and D3 are found on Main. The open schematic and the
  // first document are one object, so a change to the links of one shows in both.
  const schematicDocuments = [main, page("Rack", { links: [both] })];
  return { ...createNewScene("Hall"), schematicDocuments, schematic: main };
}

const source = tableSourceOf(hall());
const listed = (options: Partial<ScheduleOptions>, from: TableSource = source) =>
  buildCableSchedule(readScheduleOptions(options), from).map(({ id }) => id);

test("the file of a schedule holds the chosen columns, with texts as they are", () => {
  // The columns are out of order and one is unknown. The file puts them in their own order, drops
  // "bogus" and adds linkId. A-2 comes before A-10 because numbers are compared as numbers, and
  // wires without one follow.
  const columns = ["tag", "toDevice", "cableId", "bogus", "fromDevice", "lengthFt"];
  expect(sheetTableCsv({ type: "cableSchedule", cableSchedule: { columns } }, source)).toBe(
    `cableId,fromDevice,toDevice,lengthFt,tag,linkId
A-2,"DSP ""A""",Mic,30,W9,L2
A-10,"Amp, left","DSP ""A""",12.5,,L1
,"Amp, left",Mic,,W10,L4
,Mic,Free,,,L3
`,
  );
});

// Unless a case says otherwise, rows are sorted by cableId. Turning the order round swaps W10 and
// W9 but leaves the blank tags of L1 and L3 at the end. An empty list of formats lists nothing,
// unlike null, which stands for all.
test.each<[string, Partial<ScheduleOptions>, string[]]>([
  ["flags count on from W9 to W10", { sortBy: "tag" }, ["L2", "L4", "L1", "L3"]],
  [
    "wires without a flag stay last",
    { sortBy: "tag", sortDescending: true },
    ["L4", "L2", "L1", "L3"],
  ],
  ["a free end is no destination", { toDeviceIds: ["D3"] }, ["L2", "L4"]],
  ["only wires with a far end", { includePortable: false }, ["L2", "L1", "L4"]],
  ["only one page", { schematicDocumentIds: ["Rack"] }, ["L4"]],
  ["no wire type at all", { formats: [] }, []],
])("%s", (_, options, ids) => {
  expect(listed(options)).toEqual(ids);
});

test("a combined cable stays together, where the first of its wires sorts", () => {
  const scene = hall();
  const links = scene.schematic?.links ?? [];
  // L3 has no number and would sort last by itself. Sharing a combineId with L2 brings it up
  // behind A-2, ahead of A-10.
  for (const link of links) if (["L2", "L3"].includes(link.id)) link.combineId = "cable";
  const from = tableSourceOf(scene);
  expect(listed({ keepCombinedTogether: true }, from)).toEqual(["L2", "L3", "L1", "L4"]);

  const rack = scene.schematicDocuments?.[1];
  // A-1 would be the first number of all, but grouping puts the wires of Main ahead of it. L4
  // stands on both pages and is listed with Main.
  rack?.links.push(wire("L0", "D1", "D2", { cableId: "A-1" }));
  const grouped = { keepCombinedTogether: true, groupByPage: true };
  expect(listed(grouped, tableSourceOf(scene))).toEqual(["L2", "L3", "L1", "L4", "L0"]);
});

test("a project in millimetres counts cables in metres, its file in feet", () => {
  const scene = hall();
  scene.sheet = {
    ...defaultSheetBook("Hall"),
    titleBlock: { ...defaultSheetBook("Hall").titleBlock, units: "mm" },
  };
  const table: TableSettings = {
    type: "cableSchedule",
    cableSchedule: { columns: ["cableId", "lengthFt"] },
  };
  const metric = tableSourceOf(scene);
  const { columns, rows } = tableContent(table, metric);
  expect(columns[1]?.header).toEqual(["Length (m)"]);
  // 30 ft are 9.144 m and 12.5 ft are 3.81 m, each shown with one decimal. Wires without a length
  // stay blank instead of showing 0.
  expect(rows.map(({ cells }) => cells[1])).toEqual(["9.1", "3.8", "", ""]);
  expect(tableContent(table, source).columns[1]?.header).toEqual(["Length (ft)"]);
  expect(sheetTableCsv(table, metric)).toBe(sheetTableCsv(table, source));
});

test("two devices of one id are told apart by their pages, on paper and in files", () => {
  const scene = hall();
  const studio = scene.schematicDocuments?.[1];
  // Device numbers start again on each page, so D4 on Rack becomes DSP-1 just as D1 on Main does.
  studio?.devices.push(device("D4", "Amp"), device("D5", "Spare"));
  studio?.links.push(wire("L5", "D4", "D5", { cableId: "A-20" }), wire("L6", "D4", "D3"));
  const shownIds = (options: Partial<ScheduleOptions>) => {
    const cableSchedule = { columns: ["fromRefId"], ...options };
    const { rows } = tableContent({ type: "cableSchedule", cableSchedule }, tableSourceOf(scene));
    // Pairs the text shown on paper with the plain cell, by row id. Only the shown text gets the
    // page name; the cell keeps the bare DSP-1.
    return Object.fromEntries(rows.map(({ id, cells, shown }) => [id, [shown?.[0], cells[0]]]));
  };
  const apart = { L1: ["DSP-1 (Main)", "DSP-1"], L5: ["DSP-1 (Rack)", "DSP-1"] };
  expect(shownIds({})).toMatchObject(apart);
  const file: TableSettings = {
    type: "cableSchedule",
    cableSchedule: { columns: ["fromRefId"] },
  };
  expect(sheetTableCsv(file, tableSourceOf(scene))).toContain("DSP-1 (Rack),L5\n");
  // The other one is in no row, and the wire leads to its page.
  expect(shownIds({ toDeviceIds: ["D3"], fromDeviceIds: ["D4"] })).toEqual({ L6: apart.L5 });
});

test("a cell edits what its text comes from, and only where that is one thing", () => {
  const table = (fields: string[]) =>
    tableContent({ type: "cableSchedule", cableSchedule: { columns: fields } }, source);
  const { columns, rows } = table(["page", "cableId", "toDevice", "tag", "connector", "toPort"]);
  const cells = (id: string) => {
    const row = rows.find((entry) => entry.id === id);
    // Edits stand at the same index as their columns. A missing row would also read as null
    // throughout, which is why the row of L3 is expected to have a page target.
    return Object.fromEntries(columns.map((column, i) => [column.id, row?.edits[i] ?? null]));
  };
  // The page column was asked for first but stands last, as in the full list of columns. L4 is on
  // two pages, so its page cell has no single name to edit.
  expect(rows.find(({ id }) => id === "L4")?.cells.at(-1)).toBe("Main; Rack");
  expect(cells("L4")).toMatchObject({
    page: null,
    connector: null,
    cableId: { kind: "wire", linkId: "L4", field: "cableId" },
    tag: { kind: "wire", linkId: "L4", field: "tag" },
    toPort: { kind: "port", deviceId: "D3", portId: "D3-p" },
  });
  // L1 has no tag, and a tag can be edited only where there is one.
  expect(cells("L1")).toMatchObject({ page: { documentId: "Main" }, tag: null });
  // L3 is portable, which locks its number, and has no far end, which leaves no device or port to
  // edit.
  expect(cells("L3")).toEqual({
    cableId: null,
    connector: null,
    toDevice: null,
    toPort: null,
    tag: null,
    page: { kind: "schematicPage", documentId: "Main" },
  });
});

test("a schedule is kept until something that it lists has changed", () => {
  const scene = hall();
  const schedule = (of: Scene) => tableContent({ type: "cableSchedule" }, tableSourceOf(of));
  const before = schedule(scene);
  // toBe asks for the very same object, although the scene and its source are new ones.
  expect(schedule({ ...scene, projectName: "Other" })).toBe(before);

  const [main, rack] = scene.schematicDocuments ?? [];
  const renamed = main?.devices.map((item) => ({ ...item, label: `New ${item.label}` }));
  // The page is replaced both as the open schematic and in the list, as hall() has one page in
  // both places. Its links are untouched, so the new label alone must renew the table.
  const page = { ...main, devices: renamed } as SchematicDocument;
  const after = schedule({ ...scene, schematic: page, schematicDocuments: [page, rack ?? page] });
  expect(after.rows[0]?.cells).toContain("New Mic");
});

// The last case has the right shape but wrong values: an unknown sort column, formats that are no
// list, and a choice of columns with nothing but the page, which tells of no cable.
test.each([[null], ["text"], [{ sortBy: "bogus", formats: "hdmi", columns: ["page"] }]])(
  "damaged settings count as not set: %j",
  (stored) => {
    expect(readScheduleOptions(stored)).toEqual(readScheduleOptions({}));
  },
);
