/*
 * Checks how jacks are named, grouped, ordered, and offered as choices, using one shared set of
 * default standards. Most cases build jacks with the small port helper and compare group keys or
 * names as plain text. Tables of cases cover the naming of new jacks and the replacement of a
 * group in a stored order.
 */
import { expect, test } from "vitest";
import type { Direction } from "../../../foundations/model/scene";
import { defaultStandards } from "../standards/defaultStandards";
import {
  effectivePortGroupOrder,
  moveInOrder,
  orderPortsByGroups,
  parsePortGroupKey,
  portGroupKey,
  replaceGroupInOrder,
} from "./portGroups";
import { closePoeQualifier, isRequiredPort, newPort } from "./portKinds";
import { addableConnectorGroups, connectorChoiceGroups, defaultPortKitOfSignal } from "./portKits";
import { portNamesForCount } from "./portNames";

const standards = defaultStandards();
/**
 * The name defaults to the format, which is why "sdi" and "usb" appear as names in the expected
 * orders below.
 */
const port = (format: string, direction: Direction, name = format) =>
  newPort({ name, format, direction }, standards);

// The number is the total wanted, not how many to add. After "Out Y" and "Out Z" numbering goes on
// by position, with 3 and 4. Likewise "Left" and "Out 7" lead to "Out 3", not "Out 8".
test.each([
  ["a series goes on", ["HDMI In 1", "HDMI In 2"], 4, "HDMI In", "HDMI In 3, HDMI In 4"],
  ["letters go on", ["Out a", "Out b"], 5, "Out", "Out c, Out d, Out e"],
  ["letters run out", ["Out Y", "Out Z"], 4, "Out", "Out 3, Out 4"],
  ["a single name starts one", ["Line In"], 3, "Line In", "Line In 2, Line In 3"],
  ["mixed names start anew", ["Left", "Out 7"], 3, "Out", "Out 3"],
  ["the only one of its kind", [], 1, "LAN", "LAN"],
  ["the first of several to come", [], 1, "HDMI In", "HDMI In 1"],
])("names of new jacks: %s", (_case, names, count, base, added) => {
  // The result starts with the existing names, so they are cut off before comparing.
  expect(portNamesForCount(names, count, base).slice(names.length).join(", ")).toBe(added);
});

test("a jack that shows the direction of its wire stays in its group", () => {
  const lan = { ...port("ethernet", "out"), facesPeer: true as const };
  expect(portGroupKey(lan)).toBe("ethernet::::bidirectional");
  expect(parsePortGroupKey("hdmi::::out")).toEqual({ format: "hdmi", direction: "out" });
  // A key without further parts falls back to direction "in".
  expect(parsePortGroupKey("hdmi")).toEqual({ format: "hdmi", direction: "in" });
});

test("groups show in the stored order, new ones behind, and lost ones not at all", () => {
  const ports = [
    port("hdmi", "in", "1"),
    port("sdi", "in"),
    port("hdmi", "in", "2"),
    port("usb", "in"),
  ];
  // No jack has the vga group, so it drops out; hdmi and usb follow in the order of their first
  // jacks.
  const order = effectivePortGroupOrder(ports, ["vga::::in", "sdi::::in"]);
  expect(order).toEqual(["sdi::::in", "hdmi::::in", "usb::::in"]);
  expect(orderPortsByGroups(ports, order).map(({ name }) => name)).toEqual([
    "sdi",
    "1",
    "2",
    "usb",
  ]);
  // The target 99 is clamped to 2, the last index of three groups.
  expect(moveInOrder(order, "sdi::::in", 99)).toEqual(["hdmi::::in", "usb::::in", "sdi::::in"]);
});

// The list of jacks is the state after the change. Where it still holds an x jack, the old group
// keeps its place and y goes behind it.
test.each([
  ["takes the place of the old one", ["a", "x::::in", "b"], [], ["a", "y::::in", "b"]],
  [
    "stands behind it while it lasts",
    ["x::::in", "b"],
    [port("x", "in")],
    ["x::::in", "y::::in", "b"],
  ],
  ["swallows it", ["x::::in", "y::::in"], [], ["y::::in"]],
  ["comes last when the old one had no place", ["a"], [], ["a", "y::::in"]],
])("a group that became another one %s", (_how, order, ports, expected) => {
  expect(replaceGroupInOrder(order, { ports, from: "x::::in", to: "y::::in" })).toEqual(expected);
});

test("a jack that powers its device is always shown", () => {
  const poe = port("ethernet", "bidirectional", "LAN (1G, PoE++ 90W)");
  const mains = port("power", "in");
  const withPorts = (...ports: object[]) => ({ ports }) as Parameters<typeof isRequiredPort>[0];
  expect(isRequiredPort(withPorts(poe), poe)).toBe(true);
  // With a mains jack beside it, the PoE jack is no longer the required one.
  expect(isRequiredPort(withPorts(poe, mains), poe)).toBe(false);
  expect(isRequiredPort(withPorts(poe, mains), mains)).toBe(true);
  const feeding = port("ethernet", "bidirectional", "PoE out");
  expect(isRequiredPort(withPorts(feeding), feeding)).toBe(false);
  expect(closePoeQualifier("Port 1 (PoE+ ")).toBe("Port 1 (PoE+)");
  // A bracket that is already closed must not get a second one.
  expect(closePoeQualifier("Port 1 (PoE+)")).toBe("Port 1 (PoE+)");
});

test("choices of format and connector for new jacks", () => {
  expect(defaultPortKitOfSignal("speaker", standards)).toEqual({
    signal: "speaker",
    format: "speaker",
    connector: "phoenix",
  });
  // An unknown signal keeps its id and gets an empty format and no connector.
  expect(defaultPortKitOfSignal("lost", standards)).toEqual({ signal: "lost", format: "" });

  const labels = (formatId: string) =>
    connectorChoiceGroups(formatId, standards).map(({ label }) => label);
  expect(labels("hdmi").slice(0, 2)).toEqual(["For HDMI", "Network"]);
  expect(labels("other")[0]).toBe("Network");
  const hdmi = standards.formats[0];
  const addable = hdmi ? addableConnectorGroups(hdmi, standards, "hdmi") : [];
  expect(addable).toEqual([]);
});
