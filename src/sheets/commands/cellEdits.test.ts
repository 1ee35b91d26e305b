/*
 * Types text into table cells by way of `commitInlineEdit` and checks both its answer and what the
 * store holds afterwards. The answer tells whether the text was taken, which is not the same as
 * stored: an empty one may be taken and remove the field. Each test starts with two devices, A and
 * B, joined by one wire.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import { findSchematicDevice } from "../../schematic/model/devices/deviceLookups";
import { editorStore } from "../../store/editorStore";
import { installStoreWiring } from "../../store/storeWiring";
import type { InlineEditTarget } from "../model/tables/tableCells";
import { commitInlineEdit } from "./cellEdits";

const store = editorStore.getState;
const device = (id = "A") => findSchematicDevice(store().scene, id);
const wire = () => store().scene.schematic?.links[0];

type DeviceField = Extract<InlineEditTarget, { kind: "device" }>["field"];
/**
 * `shown` is the text that the cell displayed before the edit, which can differ from what the
 * record holds.
 */
const type = (field: DeviceField, text: string, shown = "") =>
  commitInlineEdit({ kind: "device", deviceId: "A", field }, text, shown);

beforeAll(installStoreWiring);
beforeEach(() => {
  store().loadScene(sceneWithDevices(roleDevice("A", "source"), roleDevice("B", "display")));
  store().linkSchematicPorts(jack("A", "p1"), jack("B", "p1"));
});

test("an id that another device shows is refused, in any case of letters", () => {
  // The space in front is trimmed and the case of letters ignored, so this clashes with the id
  // shown for B.
  expect(type("refId", " tv-1", "SRC-1")).toBe(false);
  expect(store().userMessage).toBe("“tv-1” is already used in this project.");
  expect(device()).not.toHaveProperty("refId");
  expect(type("refId", "SRC-1", "SRC-1**")).toBe(true);
  expect(type("refId", "CAM", "SRC-1")).toBe(true);
  // Emptying the cell removes the field instead of storing an empty string.
  expect(type("refId", "", "CAM")).toBe(true);
  expect(device()).not.toHaveProperty("refId");
  expect(store().past).toHaveLength(3);
});

test("label, manufacturer and part number go together until somebody types a label", () => {
  type("manufacturer", "Acme");
  type("partNumber", "X-1 ");
  expect(device()?.label).toBe("Acme X-1");
  // From here on the label is the user's own, so the new part number below leaves it as it is.
  type("label", "Stage player");
  type("partNumber", "X-2");
  expect(device()).toMatchObject({ label: "Stage player", partNumber: "X-2" });
  // Only spaces count as empty: the label is put together again, now with the part number X-2.
  type("label", "  ");
  expect(device()?.label).toBe("Acme X-2");
});

test("a renamed device keeps the part number that was only read off its name", () => {
  // The part number was taken from the old name, so it has to be stored before that name is gone.
  type("label", "Stage player");
  expect(device()).toMatchObject({ label: "Stage player", partNumber: "Source (legacy)" });
});

test.each([
  ["12.5", true, 12.5],
  ["-3", true, undefined],
  ["long", false, 7],
  ["", true, undefined],
])("a length of %j", (text, taken, lengthFt) => {
  const linkId = wire()?.id ?? "";
  // Starting from 7 tells the outcomes apart: a refused text leaves 7, while an empty or negative
  // one clears the length.
  store().setSchematicLinkLength(linkId, 7);
  expect(commitInlineEdit({ kind: "wire", linkId, field: "lengthFt" }, text, "7")).toBe(taken);
  expect(wire()?.lengthFt).toBe(lengthFt);
});

test("what is gone or has no name is refused", () => {
  const port: InlineEditTarget = { kind: "port", deviceId: "A", portId: "A-p1" };
  expect(commitInlineEdit(port, " ", "HDMI Out")).toBe(false);
  expect(commitInlineEdit({ ...port, portId: "A-p99" }, "Out", "")).toBe(false);
  expect(commitInlineEdit({ kind: "wire", linkId: "gone", field: "tag" }, "A", "")).toBe(false);
  expect(commitInlineEdit({ kind: "schematicPage", documentId: "schem-1" }, "", "")).toBe(false);
  // The same port takes a real name, so the first refusal was due to the blank text and not to the
  // target.
  expect(commitInlineEdit(port, "Main", "HDMI Out")).toBe(true);
  expect(device()?.ports[0]?.name).toBe("Main");
});
