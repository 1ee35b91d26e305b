/*
 * Checks which fields remain when the targets of several selected devices or wires are merged, and
 * how differing values are marked.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { mergeSharedFields } from "../../../foundations/model/editing/propertyFields";
import type { SchematicLink } from "../../../foundations/model/scene";
import { schematicDeviceTarget, schematicLinkTarget } from "./schematicFields";

test("several devices share what does not name one of them; a wall plate shares nothing", () => {
  const scene = sceneWithDevices();
  const target = (device: ReturnType<typeof roleDevice>) => schematicDeviceTarget(device, scene);
  const devices = [roleDevice("A", "source"), { ...roleDevice("B", "dsp"), hideUnusedPorts: true }];
  const fields = mergeSharedFields(devices.map(target));
  // Label, ID and IP address drop out because they are flagged as belonging to one item. An unset
  // hideUnusedPorts reads as false and so differs from true, while an unset showIpAddress reads as
  // true on both devices.
  expect(fields.map(({ key, mixed, value }) => [key, mixed, value])).toEqual([
    ["manufacturer", false, ""],
    ["partNumber", true, null],
    ["hideUnusedPorts", true, null],
    ["showIpAddress", false, true],
  ]);
  const plate = { ...roleDevice("P", "source"), wallplateId: "plate" };
  expect(mergeSharedFields([...devices, plate].map(target))).toEqual([]);
});

test("a portable cable has no length, type or route of its own", () => {
  const wire: SchematicLink = {
    ...{ id: "w", from: jack("A", "p1"), to: jack("B", "p1"), renderMode: "line" },
    ...{ signal: "video", format: "hdmi" },
  };
  const scene = sceneWithDevices(roleDevice("A", "source"), roleDevice("B", "display"));
  const sharedFields = (...links: SchematicLink[]) =>
    mergeSharedFields(links.map((link) => schematicLinkTarget(link, scene)));
  // An unset length beside one of 10 doesn't remove the field: what counts is that both wires
  // offer it.
  expect(sharedFields(wire, { ...wire, lengthFt: 10 }).map(({ key }) => key)).toEqual([
    "lengthFt",
    "cableType",
    "renderMode",
    "manualLineRoute",
  ]);
  // One portable cable in the selection is enough to empty the list, since a field must be offered
  // by all items.
  expect(sharedFields(wire, { ...wire, portable: true })).toEqual([]);
});
