/*
 * Checks how wires are grouped and counted by format, and how picking formats switches between a
 * list of ids and null for all.
 */
import { expect, test } from "vitest";
import { defaultStandards } from "./defaultStandards";
import { togglePickedFormats, wireTypeGroups } from "./wireTypes";

/**
 * The unknown formats are given in reverse, so the test shows that they get sorted.
 */
const links = ["hdmi", "hdmi", "old-b", "old-a"].map((format) => ({ format }));
const groups = wireTypeGroups(links, defaultStandards());

test("wires of formats that the standards lack can still be picked", () => {
  expect(groups[0]?.formats.find(({ id }) => id === "hdmi")?.count).toBe(2);
  const last = groups.at(-1);
  expect(last?.name).toBe("Not defined");
  expect(last?.formats.map(({ label }) => label)).toEqual(["old-a", "old-b"]);
});

test("a group is picked whole before it is dropped, and all formats together are no choice", () => {
  const [first] = groups;
  const ids = first?.formats.map(({ id }) => id) ?? [];
  const without = togglePickedFormats(groups, null, ["hdmi"]);
  expect(without).not.toContain("hdmi");
  // Only hdmi is missing from the group, so toggling picks it again, and the full choice turns
  // back into null.
  expect(togglePickedFormats(groups, without, ids)).toBeNull();
  expect(togglePickedFormats(groups, null, ids)).not.toContain(ids[0]);
});
