/*
 * Checks the look-ups of formats, signal classes, connectors and cable types, mostly against the
 * built-in standards. Expected ids, colours and counts therefore come from those lists and change
 * with them. The cable cases swap in a single made-up format, so that its three cable fields can
 * be told apart. Unknown ids are tried throughout, since a look-up must answer for them too.
 */
import { describe, expect, test } from "vitest";
import type { SignalFormat } from "../../../foundations/model/scene";
import {
  connectorLabelOf,
  connectorMatchesSearch,
  defaultCableType,
  findConnectorByName,
  linkCableType,
  moveFormatConnector,
  withFormatConnector,
} from "./connectorLookups";
import { defaultConnectors, defaultStandards } from "./defaultStandards";
import {
  formatById,
  formatLabel,
  formatsCompatible,
  lineStyleOf,
  signalDashArray,
  signalFormatLabel,
} from "./signalLookups";

const standards = defaultStandards();

// Blank is refused before the ids are compared, so it does not even meet itself. Two equal unknown
// ids do meet, without any look-up in the standards.
test.each([
  ["sdi", "12g-sdi", true],
  ["aes67", "dante", true],
  // Both meet Ethernet, but not each other.
  ["ndi", "dante", false],
  ["ethernet", "dante", true],
  ["blank", "blank", false],
  ["unheard-of", "unheard-of", true],
])("whether %s meets %s", (a, b, expected) => {
  expect(formatsCompatible(a, b, standards)).toBe(expected);
});

test("captions of signals, formats and jacks, known or not", () => {
  expect(signalFormatLabel({ signal: "video", format: "hdmi" }, standards)).toBe("Video · HDMI");
  expect(signalFormatLabel({ signal: "usb", format: "usb" }, standards)).toBe("USB");
  // An unknown format is shown by its id in capitals.
  expect([formatLabel("blank", standards), formatLabel("x9", standards)]).toEqual(["Blank", "X9"]);
  const other = { connector: "other", connectorLabel: "  " };
  expect(connectorLabelOf(other, standards)).toBe("Other");
  expect(connectorLabelOf({ ...other, connectorLabel: " Stage pin " }, standards)).toBe(
    "Stage pin",
  );
});

test("a format's own look goes before that of its class, and its class before the wire's", () => {
  // The item says video, but the class is taken from the format, so the stale signal has no effect
  // on the look.
  expect(lineStyleOf({ signal: "video", format: "dante" }, standards)).toEqual({
    color: "#6c3483",
    lineStyle: "solid",
    lineWeight: 1,
    labelPrefix: "DA",
  });
  expect(lineStyleOf({ signal: "x", format: "x" }, standards).color).toBe("#5a6a85");
  // The stroke of 0.5 is raised to 0.75 before scaling: 4 × 0.75 = 3 and 2.5 × 0.75 = 1.875.
  expect(signalDashArray("dashed", 0.5)).toEqual([3, 1.875]);
  expect(signalDashArray("solid", 2)).toBeUndefined();
});

test.each([
  ["Euroblock", "phoenix"],
  ["DP", "displayport"],
  ["RJ-45", "rj45"],
  ["SFP+", "sfp-plus"],
  ["- -", undefined],
])("the connector called %s is %s", (name, id) => {
  expect(findConnectorByName(name, standards)?.id).toBe(id);
});

test("the search finds a connector by part of any of its names", () => {
  const found = (query: string) =>
    defaultConnectors.filter((entry) => connectorMatchesSearch(entry, query)).map(({ id }) => id);
  expect(found("XLR-3")).toEqual(["xlr-3-female", "xlr-3-male"]);
  // An empty query does not narrow the search, so this number moves when built-in connectors are
  // added or removed.
  expect(found("")).toHaveLength(70);
});

describe("the connectors of a format", () => {
  const ipbaset = formatById("ipbaset", standards) as SignalFormat;
  // This order differs from that of the standards' list, which marks it as arranged by the user.
  const arranged = { ...ipbaset, connectors: ["rj45", "bnc", "ethercon"] };

  test("keep the order of the list until the user arranges them", () => {
    const withBnc = { ...ipbaset, connectors: withFormatConnector(ipbaset, "bnc", standards) };
    // The sfp lands before the bnc added earlier, as in the standards' list; in the arranged
    // format below it goes to the end instead.
    expect(withFormatConnector(withBnc, "sfp", standards)).toEqual([
      "rj45",
      "ethercon",
      "sfp",
      "bnc",
    ]);
    expect(withFormatConnector(arranged, "sfp", standards)).toEqual([
      "rj45",
      "bnc",
      "ethercon",
      "sfp",
    ]);
  });

  // The first connector is the default, so it can neither be moved nor displaced: ethercon dropped
  // on rj45 comes second. A refused move leaves the order as it was.
  test.each([
    ["down, behind the target", "bnc", "ethercon", ["rj45", "ethercon", "bnc"]],
    ["up, before it", "ethercon", "bnc", ["rj45", "ethercon", "bnc"]],
    ["onto the default one, which stays first", "ethercon", "rj45", ["rj45", "ethercon", "bnc"]],
    ["but not the default one", "rj45", "bnc", arranged.connectors],
    ["nor onto a stranger", "bnc", "vga", arranged.connectors],
  ])("move %s", (_how, moved, before, expected) => {
    expect(moveFormatConnector(arranged, moved, before)).toEqual(expected);
  });
});

// Fibre or copper is chosen only when the ends agree on it. A mixed pair, or two sfp ends that
// settle neither, gets the part number, and an end without a connector does not count against the
// other.
test.each([
  [["lc-fiber", "sfp"], "OM4"],
  [["rj45", undefined], "Cat6"],
  [["lc-fiber", "rj45"], "Part 7"],
  [["sfp", "sfp"], "Part 7"],
])("a wire between %o needs the cable %s", (connectors, expected) => {
  const cable = { partNumber: "Part 7", copperType: " Cat6 ", fiberType: "OM4" };
  const own = { ...standards, formats: [{ id: "net", label: "Net", signalId: "network", cable }] };
  const ports = connectors.map((connector) => ({ connector }));
  expect(defaultCableType("net", ports, own)).toBe(expected);
  // The wire's own cable type wins over whatever its connectors suggest, and is trimmed.
  expect(linkCableType({ format: "net", cableType: " Mine " }, ports, own)).toBe("Mine");
});

test("a fibre run of a format without cable types is just fibre", () => {
  expect(defaultCableType("ethernet", [{ connector: "st-fiber" }], standards)).toBe("Fiber");
});
