/*
 * Builds rows for a network device shown twice, one shown once and one without an address, and
 * checks their order, cells and edit targets. Column choices are then toggled without a scene.
 */
import { expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { newDeviceCopy } from "../../../schematic/model/devices/deviceCopies";
import { newSchematicPage } from "../../../schematic/model/pages/schematicPages";
import { toggleIpListColumn } from "./ipList";
import { tableContent, tableSourceOf } from "./tableContent";

test("every device with a network jack is listed once, with all pages that show it", () => {
  const [one, two] = [roleDevice("one", "switcher"), roleDevice("two", "switcher")];
  Object.assign(one, { ipAddress: " 10.0.0.10 ", label: "Front" });
  Object.assign(two, { ipAddress: "10.0.0.9", label: "Back" });
  const without = { ...roleDevice("three", "switcher"), label: "Spare" };
  const scene = sceneWithDevices(one, without, two, roleDevice("mic", "speaker"));
  const rack = { ...newSchematicPage("Rack"), id: "rack" };
  // A copy on a second page must add that page to the row of its master, not a row of its own.
  rack.devices.push(newDeviceCopy(one, "copy", { x: 0, y: 0 }));
  scene.schematicDocuments?.push(rack);

  const columns = ["page", "ipAddress", "label"];
  const list = (descending?: true) =>
    tableContent(
      { type: "ipList", ipList: { columns, sort: { column: "ipAddress", descending } } },
      tableSourceOf(scene),
    ).rows;
  const [back, front, spare] = list();
  expect(back?.cells).toEqual(["Back", "10.0.0.9", "Schematic 1"]);
  expect(front?.cells).toEqual(["Front", "10.0.0.10", "Schematic 1; Rack"]);
  expect(front?.edits).toEqual([
    { kind: "device", deviceId: "one", field: "label" },
    { kind: "device", deviceId: "one", field: "ipAddress" },
    null,
  ]);
  expect(spare?.cells[1]).toBe("");
  // Descending turns only the filled addresses round: the empty one stays last.
  expect(list(true).map(({ id }) => id)).toEqual(["one", "two", "three"]);
});

test("the last column can't be taken away, and the usual ones are not stored", () => {
  const all = toggleIpListColumn({}, "page");
  expect(all).toHaveLength(6);
  // Without the page, the five defaults are left, so nothing is stored.
  expect(toggleIpListColumn({ columns: all }, "page")).toBeUndefined();
  expect(toggleIpListColumn({ columns: ["label"] }, "label")).toEqual(["label"]);
});
