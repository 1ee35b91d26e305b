/*
 * Checks which entries the menu of wires offers, and which of them are disabled, for wires, cables
 * and a portable cable. Two links are made by the port linking code, and the remaining cases are
 * copies of them with a few fields changed.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { editedSchematicPage } from "../../model/pages/schematicPages";
import { linkPortsById } from "../../model/wires/wireEdits";
import { wireMenuItems } from "./wireMenuItems";

const scene = sceneWithDevices(roleDevice("S", "source"), roleDevice("D", "display"));
for (const [from, to] of [
  ["p1", "p1"],
  ["p4", "p3"],
] as const) {
  linkPortsById(scene, { from: jack("S", from), to: jack("D", to) });
}
/**
 * Has to follow the loop, which adds the links to `scene` in place.
 */
const { links } = editedSchematicPage(scene);
const [video, network] = links as [(typeof links)[0], (typeof links)[0]];
const cable = [
  { ...video, combineId: "cable" },
  { ...network, combineId: "cable" },
];
/**
 * Gets its own id but no `combineId`, so together with the cable it can be combined while the
 * cable can still be split.
 */
const third = { ...video, id: "third" };
const portable = { ...video, id: "portable", to: undefined, portable: true };

/** An entry that can't be used stands in brackets. */
test.each([
  ["one wire", [video], ["Re-wire", "(Combine)"]],
  ["two wires", [video, network], ["Re-wire", "Combine"]],
  ["a cable", cable, ["Re-wire", "Un-combine"]],
  ["a cable and a wire", [...cable, third], ["Re-wire", "Combine", "Un-combine"]],
  ["a portable cable", [portable], ["(Re-wire)", "(Combine)"]],
])("the menu of %s", (_case, pageLinks, labels) => {
  // Every link of the page is selected in each case.
  const linkIds = pageLinks.map(({ id }) => id);
  const items = wireMenuItems({ linkIds, pageLinks, onRewire: () => {} });
  expect(items.map(({ label, disabled }) => (disabled ? `(${label})` : label))).toEqual(labels);
});
