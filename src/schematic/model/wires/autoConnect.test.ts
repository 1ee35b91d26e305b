/*
 * Checks which wire `connectCandidate` picks for what the user points at, and which sentence
 * `connectRefusal` gives when there is none. `ask` turns short texts such as "S-p1" into a
 * request, `wired` builds the context with the wires that are drawn already, and `joined` shortens
 * the answer to two port ids. The devices are shared between the tests, so a test that needs
 * another position or a bridged pair spreads a copy and leaves the shared one as it is.
 */
import { describe, expect, test } from "vitest";
import { jack, roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { newDeviceCopy } from "../devices/deviceCopies";
import { type ConnectOptions, type ConnectRequest, connectCandidate } from "./autoConnect";
import { connectRefusal } from "./connectRefusals";
import type { JackPick } from "./wireEnds";

const source = { ...roleDevice("S", "source"), label: "Player" };
/**
 * A second player has a free output when that of S is taken, and output against output gives the
 * refusal about signal direction.
 */
const twin = { ...roleDevice("T", "source"), label: "Twin" };
const matrix = { ...roleDevice("M", "switcher"), label: "Matrix" };
const display = { ...roleDevice("D", "display"), label: "Screen" };
const output = { direction: "out", signal: "speaker", format: "speaker" } as const;
const amplifier: SchematicDevice = {
  ...roleDevice("A", "amplifier"),
  label: "Amp",
  ports: [
    { ...output, id: "A-out1", name: "SPK 1" },
    { ...output, id: "A-out2", name: "SPK 2" },
  ],
};
const speakers = ["X", "Y"].map((id) => ({ ...roleDevice(id, "speaker"), label: id }));
/**
 * Its one jack works in both directions and has a left and a right side, each of which takes a
 * wire.
 */
const plate: SchematicDevice = {
  ...roleDevice("P", "source"),
  label: "Plate",
  wallplateId: "plate-1",
  ports: [
    { id: "P-wp-1", name: "HDMI", direction: "bidirectional", signal: "video", format: "hdmi" },
  ],
};
const devices = [source, twin, matrix, display, amplifier, plate, ...speakers];

/**
 * Ids follow the order of the pairs, from "w0" on, and `excludeLinkId` below relies on that. Each
 * wire gets the same HDMI video fields, even between network jacks or loudspeakers.
 */
function wired(...pairs: [JackPick, JackPick][]) {
  const wire = { signal: "video", format: "hdmi", renderMode: "line" } as const;
  const allLinks = pairs.map(
    ([from, to], i): SchematicLink => ({ ...wire, id: `w${i}`, from, to }),
  );
  return { allDevices: devices, allLinks, standards: builtInStandards };
}

/** "S-p1" is that jack, "S" only the device. */
function ask(from: string, to: string): ConnectRequest {
  // What stands before the first hyphen is the device, so "P-wp-1" finds P. The cast hides a
  // failed search: an unknown device would break at `.ports` below.
  const [fromDev, toDev] = [from, to].map((text) =>
    devices.find(({ id }) => id === text.split("-")[0]),
  ) as [SchematicDevice, SchematicDevice];
  // The whole text must equal a port id. "S" matches none and so stands for the device alone, and
  // a mistyped jack would do the same.
  const fromPort = fromDev.ports.find(({ id }) => id === from);
  const toPort = toDev.ports.find(({ id }) => id === to);
  // This case has to come first: with two jacks named, the next line would match as well and lose
  // the second one.
  if (fromPort && toPort) return { kind: "explicit", fromDev, fromPort, toDev, toPort };
  if (fromPort) return { kind: "fromPort", fromDev, fromPort, toDev };
  if (toPort) return { kind: "toPort", fromDev, toDev, toPort };
  return { kind: "devices", fromDev, toDev };
}

/**
 * Gives undefined when no wire can be drawn, and otherwise the sending jack before the taking one.
 */
function joined(from: string, to: string, context = wired(), options?: ConnectOptions) {
  const wire = connectCandidate(ask(from, to), context, options);
  return wire && `${wire.fromPort.id} ${wire.toPort.id}`;
}

describe("the wire that is meant", () => {
  const oneWire = wired([jack("S", "p1"), jack("D", "p1")]);

  // The order of clicks doesn't show in the result: "D" to "S" is turned round, because the wire
  // has to start at the output.
  test.each([
    ["two devices", "S", "D", "S-p1 D-p1"],
    ["drawn from the target", "D", "S", "S-p1 D-p1"],
    ["a jack and a device", "S-p1", "D", "S-p1 D-p1"],
    ["a device and a jack", "S", "D-p2", "S-p1 D-p2"],
    ["two jacks", "D-p2", "S-p1", "S-p1 D-p2"],
    ["a wall plate", "P", "D", "P-wp-1 D-p1"],
  ])("%s", (_, from, to, wire) => {
    expect(joined(from, to)).toBe(wire);
  });

  test("taken jacks are passed over", () => {
    expect(joined("T", "D", oneWire)).toBe("T-p1 D-p2");
    expect(joined("P-wp-1", "D", oneWire)).toBe("P-wp-1 D-p2");
    // Wire w0 holds S-p1, so this request succeeds only because the ends of the wire being moved
    // don't count as taken.
    expect(joined("S-p1", "D-p2", oneWire, { excludeLinkId: "w0" })).toBe("S-p1 D-p2");
  });

  test.each([
    ["network", jack("M", "p6"), jack("D", "p3")],
    ["control", jack("M", "p7"), jack("D", "p4")],
  ])("beside a %s cable the picture is still to come", (_, from, to) => {
    // The cable that is there blocks only its own two jacks for a second wire between these
    // devices, so the first HDMI output and input are still on offer.
    expect(joined("M", "D", wired([from, to]))).toBe("M-p4 D-p1");
  });

  test.each([
    ["S", "D", "D-p1"],
    ["S-p3", "D-p4", "D-p4"],
  ])(
    "by force jacks that fit still come first, and every wire is marked: %s to %s",
    (from, to, id) => {
      // The mark follows from the option and not from the jacks, so S to D carries it too,
      // although HDMI fits there.
      const wire = connectCandidate(ask(from, to), wired(), { force: true });
      expect(wire).toMatchObject({ toPort: { id }, forced: true });
    },
  );

  test("a jack of a wall plate is free until both sides are taken", () => {
    const oneSide = wired([jack("P", "wp-1", "left"), jack("D", "p1")]);
    // The plate was clicked first but ends up as the taking end, since the player sends. That is
    // why the free side shows in `toSide`.
    expect(connectCandidate(ask("P", "S"), oneSide)).toMatchObject({ toSide: "right" });
    // The screen has its wire from this jack.
    expect(connectCandidate(ask("P", "D"), oneSide)).toBeUndefined();
    const bothSides = wired(
      [jack("P", "wp-1", "left"), jack("D", "p1")],
      [jack("P", "wp-1", "right"), jack("S", "p1")],
    );
    expect(connectCandidate(ask("P", "D"), bothSides)).toBeUndefined();
  });

  test.each([
    [-400, "left"],
    [400, "right"],
  ])("a wire leaves a wall plate towards the other device: %d", (x, side) => {
    const request = {
      kind: "devices",
      fromDev: plate,
      toDev: { ...display, position: { x, y: 0 } },
    };
    // The cast is needed because `kind` widens to a plain string in the object above.
    expect(connectCandidate(request as ConnectRequest, wired())).toMatchObject({ fromSide: side });
  });

  test("a wire of an old project stands on the left of a wall plate", () => {
    // A wire end without a side counts as left, so the next wire has to go to the right.
    const next = connectCandidate(ask("P", "D"), wired([jack("P", "wp-1"), jack("S", "p1")]));
    expect(next).toMatchObject({ fromSide: "right" });
  });

  test("one side of a wall plate is taken on all drawings of the plate", () => {
    const copy = newDeviceCopy(plate, "Q", { x: 0, y: 0 });
    const drawn = wired([jack("P", "wp-1", "right"), jack("S", "p1")]);
    // The copy must be among the devices, because wires between two devices are looked up over all
    // drawings with the same master.
    const context = { ...drawn, allDevices: [...devices, copy] };
    const request = { kind: "devices", fromDev: copy, toDev: display } as const;
    expect(connectCandidate(request, context)).toMatchObject({ fromSide: "left" });
  });

  test("speakers are chained; a bridged pair takes one wire only", () => {
    const first = wired([jack("A", "out1"), jack("X", "p1")]);
    // X-p1 has a wire from the amplifier already. Between two speaker jacks that doesn't matter,
    // so the chain can go on from it.
    expect(joined("X", "Y", first)).toBe("X-p1 Y-p1");
    expect(joined("A-out1", "Y", first)).toBe("A-out1 Y-p1");

    const request = ask("A-out2", "Y") as Extract<ConnectRequest, { kind: "fromPort" }>;
    // The copy keeps the id and the ports of the amplifier, so wires to "A" still belong to it.
    const fromDev: SchematicDevice = {
      ...amplifier,
      bridgedSpeakerPairs: [["A-out1", "A-out2"]],
    };
    expect(connectCandidate({ ...request, fromDev }, wired())).toBeDefined();
    // The wire is at A-out1, yet A-out2 is refused: bridged outputs are checked before the rule
    // that lets speaker jacks take several wires.
    expect(connectCandidate({ ...request, fromDev }, first)).toBeUndefined();
  });
});

// Each row holds the two picks, the wires drawn before, and the sentence. The sentence names the
// device whose jacks are full: with both screen inputs taken and the plate free it is Screen
// alone, and with the player's output taken too it is both.
test.each<[string, string, [JackPick, JackPick][], string]>([
  ["S-p1", "T-p1", [], "Those pins are not compatible (wrong signal direction)."],
  ["S-p1", "D-p3", [], "Those pins are not compatible (HDMI vs Ethernet)."],
  [
    "S-p1",
    "D-p1",
    [[jack("S", "p1"), jack("D", "p1")]],
    "HDMI Out on Player and HDMI In 1 on Screen are already connected.",
  ],
  ["S-p1", "D", [[jack("S", "p1"), jack("D", "p1")]], "HDMI Out on Player is already connected."],
  ["S-p1", "A", [], "No HDMI port on Amp that can accept this connection."],
  ["A", "D-p1", [], "No HDMI port on Amp that can make this connection."],
  [
    "S",
    "D-p2",
    [[jack("S", "p1"), jack("D", "p1")]],
    "All HDMI ports on Player are already connected.",
  ],
  ["S", "X", [], "No compatible ports between Player and X."],
  [
    "M",
    "D",
    [
      [jack("M", "p4"), jack("P", "wp-1", "left")],
      [jack("M", "p5"), jack("P", "wp-1", "right")],
    ],
    "No free compatible ports left between Matrix and Screen.",
  ],
  [
    "P",
    "D",
    [
      [jack("S", "p1"), jack("D", "p1")],
      [jack("S", "p1"), jack("D", "p2")],
    ],
    "All HDMI ports on Screen are already connected.",
  ],
  [
    "S",
    "D",
    [
      [jack("S", "p1"), jack("P", "wp-1")],
      [jack("M", "p4"), jack("D", "p1")],
      [jack("M", "p5"), jack("D", "p2")],
    ],
    "All HDMI ports on Player and Screen are already connected.",
  ],
])("%s to %s is refused: %#", (from, to, wires, sentence) => {
  const context = wired(...wires);
  const request = ask(from, to);
  // A refusal has a meaning only where the same request finds no wire, so this is checked first.
  expect(connectCandidate(request, context)).toBeUndefined();
  expect(connectRefusal(request, context)).toBe(sentence);
});

test("by force only taken jacks are in the way", () => {
  const context = wired([jack("X", "p1"), jack("Y", "p1")]);
  const refusal = (from: string, to: string) =>
    connectRefusal(ask(from, to), context, { force: true });
  // Without force, S to X fails for want of compatible ports. Here any jack would do, so the
  // sentence speaks of all ports and names no format.
  expect(refusal("S", "X")).toBe("All ports on X are already connected.");
  expect(refusal("S-p1", "X")).toBe("All ports on X are already connected.");
  expect(refusal("X-p1", "Y-p1")).toBe("SPK on X and SPK on Y are already connected.");
});
