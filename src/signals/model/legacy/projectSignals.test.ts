/*
 * Checks the migration of old signal data from the single jack up to a whole project. The first
 * groups feed small records to the jack, name and plate functions and compare the format,
 * connector and signal that come out. The last test runs a scene with devices, wires, plates and
 * standards through migrateProjectSignals, because some answers depend on several parts at once,
 * such as the jack at the other end of a wire. It then reads the result from the same objects it
 * passed in.
 */
import { describe, expect, test } from "vitest";
import { defaultStandards } from "../standards/defaultStandards";
import { appendNameQualifier, migratePlateConnection, migratePort } from "./legacyPorts";
import { migrateProjectSignals } from "./projectSignals";
import { formatsOfLegacySignal } from "./signalTables";

/**
 * Shared by the jack, plate and filter cases; the project test makes a set of its own.
 */
const standards = defaultStandards();

describe("a jack of an old project", () => {
  // The expected text is format, connector and signal, with "-" for no connector. "LAN" alone
  // gives ethernet on rj45, but only as a guess, so the family "Dante" replaces the format and the
  // connector stays. "NVX" may replace ethernet without a compatibility check. "Stage pin" matches
  // nothing known, so the connector becomes "other".
  test.each([
    ["by its connector", { connector: "trs", family: "mic" }, "analog-audio quarter-inch audio"],
    ["by its family, which says more", { connector: "LAN", family: "Dante" }, "dante rj45 audio"],
    ["by its format in capitals", { connector: "HDMI", family: "video" }, "hdmi hdmi video"],
    [
      "by a connector of today",
      { connector: "Euroblock", family: "speaker" },
      "speaker phoenix speaker",
    ],
    ["by the first format of its class", { connector: "", family: "control" }, "rs232 - control"],
    [
      "by the family in its older field",
      { signal: "rs485", connector: "dsub-9" },
      "rs485 dsub-9 control",
    ],
    [
      "as a serial jack without wire",
      { connector: "dsub-9", family: "control" },
      "rs232 dsub-9 control",
    ],
    [
      "as a cable, not a connector",
      { connector: "Cat 6A", family: "network" },
      "ethernet rj45 network",
    ],
    [
      "by a caption that names a connector",
      { connector: "audio", connectorLabel: "RCA" },
      "analog-audio rca audio",
    ],
    [
      "by a caption that names a format",
      { connector: "lan", connectorLabel: "NVX" },
      "dm-nvx rj45 video",
    ],
    [
      "as a jack that the list lacks",
      { connector: "power", connectorLabel: "Stage pin" },
      "power other power",
    ],
    ["with nothing at all", {}, "other - control"],
  ])("is read %s", (_how, legacy, expected) => {
    // The spread comes last, so a case could override the common name and direction.
    const { port } = migratePort({ name: "Jack", direction: "in", ...legacy }, standards);
    expect(`${port.format} ${port.connector ?? "-"} ${port.signal}`).toBe(expected);
  });

  // A remark goes in front of what the brackets already hold. Voltages are compared as whole
  // numbers: "24 V input" already says "24V DC", while 112 is not 12 and the remark is added.
  test.each([
    ["LAN (PoE)", "1G", "LAN (1G, PoE)"],
    ["DC In", "12V", "DC In (12V)"],
    ["12V DC In", "12 V DC", "12V DC In"],
    ["24 V input", "24V DC", "24 V input"],
    ["112 V input", "12V DC", "112 V input (12V DC)"],
    ["Power (Aux)", "24V DC", "Power (24V DC, Aux)"],
  ])("called %s with the remark %s is called %s", (name, remark, expected) => {
    expect(appendNameQualifier(name, remark)).toBe(expected);
    const old = { name, connector: "power", connectorLabel: remark };
    // The same remark again as an old caption: it must be taken for a remark on the jack, not for
    // the name of an unknown connector.
    expect(migratePort(old, standards).port.name).toBe(expected);
  });
});

// Expected are face, format and signal. A bnc face goes by its role, a stored "dante" overrides
// the ethernet that ethercon implies, decora loses both values, and a record without a face counts
// as blank.
test.each([
  [{ face: "xlr" }, ["xlr-3-female", "analog-audio", "audio"]],
  [{ face: "bnc", bncRole: "sync", signal: "video" }, ["bnc", "sync", "control"]],
  [{ face: "ethercon", signal: "dante" }, ["ethercon", "dante", "audio"]],
  [{ face: "dsub-9" }, ["dsub-9", "gpio", "control"]],
  [{ face: "decora", signal: "control" }, ["decora", "", ""]],
  [{}, ["blank", "blank", "control"]],
])("the plate connector %o is migrated", (connection: Record<string, unknown>, expected) => {
  // The peer format "gpio" is passed every time, but only the dsub face makes use of it. The
  // record is changed in place, so the checks read it directly.
  migratePlateConnection(connection, standards, "gpio");
  expect([connection.face, connection.format, connection.signal]).toEqual(expected);
  expect(connection).not.toHaveProperty("bncRole");
});

test("a filter for audio leaves out what was a class of its own", () => {
  // Dante belongs to the audio class today, yet an old audio filter did not cover it and must not
  // start to.
  expect(formatsOfLegacySignal("audio", standards)).toEqual(["analog-audio", "coax-rf"]);
});

test("a whole project speaks of formats afterwards", () => {
  // Extra fields such as the plate id or the group order go beside the ports. The number 7 among
  // the devices, the text among the documents and the null override are there to show that
  // malformed entries do not stop the migration.
  const device = (id: string, ports: object[], fields = {}) => ({ id, ports, ...fields });
  const page = {
    devices: [
      device(
        "a",
        [
          { id: "a-1", name: "Serial", direction: "out", family: "control", connector: "dsub-9" },
          {
            id: "a-2",
            name: "Net",
            direction: "bidirectional",
            family: "network",
            connector: "Cat6",
          },
          { id: "a-3", name: "Chat", direction: "in", family: "intercom", connector: "party" },
        ],
        { portGroupOrder: ["party::in", "gone::in", "dsub-9::out"] },
      ),
      device("b", [
        { id: "b-1", name: "Bus", direction: "in", family: "rs485", connector: "phoenix" },
        { id: "b-2", name: "Fibre", direction: "in", family: "network", connectorLabel: "LC" },
      ]),
      device("p", [{ id: "p-wp-c1", family: "mic", connector: "xlr", connectorLabel: "x" }], {
        wallplateId: "plate",
      }),
      7,
    ],
    links: [
      { id: "w1", family: "control", connector: "dsub-9", from: end("a-1"), to: end("b-1") },
      { id: "w2", family: "network", connector: "lan", from: end("a-2"), to: end("b-2") },
    ],
  };
  const scene: Record<string, unknown> = {
    schematicStandards: {
      signalClasses: [
        { id: "audio", name: "Sound", color: "#112233" },
        { id: "dante", color: "#445566", lineStyle: "dotted" },
        { id: "intercom", name: "Intercom", connectionId: "xlr" },
      ],
      connectors: [
        { id: "party", label: "Party line", signalClassId: "mic", compatibleWith: ["xlr"] },
      ],
    },
    schematicDocuments: [page, "rubble"],
    wallplates: [{ id: "plate", connections: [{ id: "c1", face: "speakon" }], versions: 3 }],
    productOverrides: { x: { ports: [{ id: "p1", connector: "nl4" }] }, y: null },
    sheet: { tables: [{ signalClasses: ["network"] }, { signalClasses: null }] },
  };
  migrateProjectSignals(scene, defaultStandards());

  const [a, b, plate] = page.devices as { ports: { format: string; connector?: string }[] }[];
  // The serial jack alone would be read as rs232; the rs485 jack at the other end of w1 decides.
  // "party" is found because the project's own connector has become a format.
  expect(a?.ports.map(({ format }) => format)).toEqual(["rs485", "ethernet", "party"]);
  // Group keys now hold format, connector and direction. "party" has no connector, hence the empty
  // middle, and "gone", which matches no jack, drops out.
  expect(a).toMatchObject({ portGroupOrder: ["party::::in", "rs485::dsub-9::out"] });
  expect(b?.ports[1]).toMatchObject({ format: "ethernet", connector: "lc-fiber" });
  // The jack belongs to connection c1 of the plate, so the face "speakon" decides and its own mic
  // and xlr are overruled.
  expect(plate?.ports[0]).toMatchObject({ format: "speaker", connector: "nl4", signal: "speaker" });
  // The wires lose family and connector. w1 has rs485 at both ends and gets no cable type.
  expect(page.links).toEqual([
    { id: "w1", signal: "control", format: "rs485", from: end("a-1"), to: end("b-1") },
    // Copper at one end, fibre at the other: the grade is not implied by the format.
    {
      id: "w2",
      signal: "network",
      format: "ethernet",
      cableType: "Cat6",
      from: end("a-2"),
      to: end("b-2"),
    },
  ]);
  // One old class spreads to the formats it covered, and a null filter stays null under the new
  // field name.
  expect(scene.sheet).toEqual({
    tables: [{ formats: ["ethernet", "sdvoe", "dm-nvx", "ipbaset"] }, { formats: null }],
  });
  // The objectContaining entries check only the fields named. The party entry is compared whole:
  // its class "mic" became audio, and it got no connector fields. Ethernet has taken "Cat6" from
  // the one jack that named a cable.
  expect(scene.schematicStandards).toMatchObject({
    signalClasses: expect.arrayContaining([
      expect.objectContaining({ id: "audio", name: "Sound", color: "#112233", labelPrefix: "A" }),
      expect.objectContaining({ id: "intercom", color: "#5a6a85" }),
    ]),
    formats: expect.arrayContaining([
      expect.objectContaining({ id: "dante", color: "#445566", lineStyle: "dotted" }),
      expect.objectContaining({ id: "ethernet", cable: { copperType: "Cat6" } }),
      expect.objectContaining({ id: "intercom", compatibleWith: ["analog-audio"] }),
      { id: "party", label: "Party line", signalId: "audio", compatibleWith: ["analog-audio"] },
    ]),
  });
});

/**
 * The device id is the first letter of the port id, "a-1" giving device "a", so devices in this
 * test need ids of one letter.
 */
function end(portId: string) {
  return { deviceId: portId.slice(0, 1), portId };
}
