/*
 * Defines the fixed table of equipment roles and the lookups built on it. While the module loads,
 * the helpers role and port turn compact rows into full records, and the finished list then feeds
 * a map by id and a list sorted by label. Role ids that come from outside pass through
 * normalizeRole, which swaps old ids for present ones and rejects unknown ones; the label lookup
 * relies on it. The jack constants must stand before the list that uses them, while the two
 * helpers may stand at the end because function declarations are hoisted.
 */
import type { ComponentKind, Direction, PortSpec } from "../../foundations/model/scene";
import { defaultFormats } from "../../signals/model/standards/defaultStandards";

/** One of the fixed kinds of equipment; users pick it under the caption "Icon". */
interface DeviceRole {
  /**
   * Devices refer to their role by this id, so a changed id needs an entry in roleAliases, or
   * stored devices no longer find their role.
   */
  id: string;
  /**
   * Also decides the place in deviceRolesByLabel, so a new wording can move the entry in pickers.
   */
  label: string;
  /** Begins the reference ids of such devices: "RX-1". */
  badge: string;
  description: string;
  /** Nominal size of the block on a schematic page */
  width: number;
  height: number;
  /** Kind of the component that stands for such a device on an elevation */
  elevationKind: Extract<ComponentKind, "display" | "touchPanel" | "generic">;
  /**
   * Some of these specs are the same objects in several roles, so copy one before changing it; an
   * edit in place would reach the other roles too.
   */
  defaultPorts: PortSpec[];
}

/**
 * One object shared by many roles, from display to transceiver: a change here changes the jacks of
 * them all.
 */
const lan = port("LAN", "bidirectional", "ethernet", "rj45");
/**
 * No connector is given, so the spec has no connector key at all.
 */
const serial = port("RS-232", "bidirectional", "rs232");
/**
 * Display, projector and switcher share the first two HDMI inputs; the switcher adds its third in
 * its own row.
 */
const hdmiIn1 = port("HDMI In 1", "in", "hdmi");
const hdmiIn2 = port("HDMI In 2", "in", "hdmi");
/**
 * The name is neutral because these roles carry any signal, yet the jack needs some format to
 * start with, and that is HDMI.
 */
const anyIn = port("In", "in", "hdmi");
const anyOut = port("Out", "out", "hdmi");
/**
 * Differs from the plain LAN jack in its name only: format and connector are the same, so code
 * that must know about the power finds it nowhere else in the spec.
 */
const poweredLan = port("LAN (PoE)", "bidirectional", "ethernet", "rj45");

// Every listing of all roles follows this order.
const roles: DeviceRole[] = [
  role({
    id: "display",
    label: "Display",
    badge: "TV",
    description: "Flat panel / monitor",
    size: [168, 98],
    defaultPorts: [hdmiIn1, hdmiIn2, lan, serial],
  }),
  role({
    id: "projector",
    label: "Projector",
    badge: "PJ",
    description: "Ceiling / room projector",
    size: [168, 112],
    defaultPorts: [hdmiIn1, hdmiIn2, port("HDBaseT In", "in", "hdbaset"), lan, serial],
  }),
  role({
    id: "source",
    label: "Source",
    badge: "SRC",
    description: "Player, PC, camera, streamer",
    size: [154, 98],
    defaultPorts: [
      port("HDMI Out", "out", "hdmi"),
      port("USB-C", "bidirectional", "usb", "usb-c"),
      port("Audio Out", "out", "analog-audio", "quarter-inch"),
      lan,
    ],
  }),
  role({
    id: "switcher",
    label: "Switcher / Matrix",
    badge: "MX",
    description: "HDMI / presentation switcher",
    size: [182, 126],
    defaultPorts: [
      hdmiIn1,
      hdmiIn2,
      port("HDMI In 3", "in", "hdmi"),
      port("HDMI Out 1", "out", "hdmi"),
      port("HDMI Out 2", "out", "hdmi"),
      lan,
      serial,
    ],
  }),
  role({
    id: "dsp",
    label: "DSP",
    badge: "DSP",
    description: "Audio DSP / conference processor",
    size: [168, 112],
    defaultPorts: [
      port("Dante", "bidirectional", "dante", "rj45"),
      port("Line In 1", "in", "analog-audio", "xlr"),
      port("Line Out 1", "out", "analog-audio", "xlr"),
      lan,
      serial,
    ],
  }),
  role({
    id: "amplifier",
    label: "Amplifier",
    badge: "AMP",
    description: "Power amplifier",
    size: [154, 98],
    defaultPorts: [
      port("Line In", "in", "analog-audio", "xlr"),
      port("SPK", "out", "speaker"),
      lan,
    ],
  }),
  role({
    id: "control",
    label: "Control Processor",
    badge: "CTRL",
    description: "AV control system / Core",
    size: [182, 119],
    defaultPorts: [
      lan,
      port("RS-232 1", "bidirectional", "rs232"),
      port("RS-232 2", "bidirectional", "rs232"),
      port("IR 1", "bidirectional", "ir"),
      port("GPIO", "bidirectional", "gpio"),
      port("Relay 1", "bidirectional", "relay"),
    ],
  }),
  role({
    id: "touchpanel",
    label: "Touch Panel",
    badge: "TP",
    description: "Control touch screen",
    size: [147, 91],
    defaultPorts: [poweredLan],
  }),
  role({
    id: "network",
    label: "Network Switch",
    badge: "SW",
    description: "Ethernet switch",
    size: [168, 112],
    defaultPorts: [
      ...[1, 2, 3, 4, 5].map((n) => port(`Port ${n}`, "bidirectional", "ethernet", "rj45")),
    ],
  }),
  role({
    id: "router",
    label: "Router",
    badge: "RTR",
    description: "Router / firewall",
    size: [168, 112],
    defaultPorts: [
      port("WAN", "bidirectional", "ethernet", "rj45"),
      port("LAN 1", "bidirectional", "ethernet", "rj45"),
      port("LAN 2", "bidirectional", "ethernet", "rj45"),
      port("AC Power In", "in", "power", "iec-c14"),
    ],
  }),
  role({
    id: "access-point",
    label: "Access Point",
    badge: "AP",
    description: "Wireless access point",
    size: [140, 91],
    defaultPorts: [port("LAN (PoE+)", "bidirectional", "ethernet", "rj45")],
  }),
  role({
    id: "speaker",
    label: "Speaker",
    badge: "SPK",
    description: "Loudspeaker / ceiling speaker",
    size: [140, 91],
    defaultPorts: [port("SPK", "bidirectional", "speaker")],
  }),
  role({
    id: "receiver",
    label: "Receiver",
    badge: "RX",
    description: "Receives any signal",
    size: [154, 98],
    defaultPorts: [anyIn, anyOut, lan],
  }),
  role({
    id: "antenna",
    label: "Antenna",
    badge: "ANT",
    description: "Antenna",
    size: [140, 91],
    defaultPorts: [port("RF", "bidirectional", "coax-rf", "bnc")],
  }),
  role({
    id: "distribution",
    label: "Distribution",
    badge: "DIST",
    description: "Distributes any signal",
    size: [168, 112],
    defaultPorts: [anyIn, ...[1, 2, 3, 4].map((n) => port(`Out ${n}`, "out", "hdmi"))],
  }),
  role({
    id: "splitter-combiner",
    label: "Splitter / Combiner",
    badge: "SPL",
    description: "Splits or combines any signal",
    size: [140, 91],
    defaultPorts: ["A", "B", "Common"].map((name) => port(name, "bidirectional", "hdmi")),
  }),
  role({
    id: "transmitter",
    label: "Transmitter",
    badge: "TX",
    description: "Transmits any signal",
    size: [154, 98],
    defaultPorts: [anyIn, anyOut, lan],
  }),
  role({
    id: "transceiver",
    label: "Transceiver",
    badge: "TxRx",
    description: "Sends and receives any signal",
    size: [168, 112],
    defaultPorts: [anyIn, anyOut, lan],
  }),
  role({
    id: "button-panel",
    label: "Button Panel",
    badge: "BP",
    description: "Keypad / button panel",
    size: [147, 91],
    defaultPorts: [poweredLan],
  }),
];

/**
 * Keeps the order of the list, since a Map iterates in the order of insertion. Ids must be unique:
 * of two entries with the same id, the later one would replace the earlier here, while
 * deviceRolesByLabel would still show both.
 */
export const deviceRoles: ReadonlyMap<string, DeviceRole> = new Map(
  roles.map((entry) => [entry.id, entry]),
);

/** The order of every picker. */
export const deviceRolesByLabel: readonly DeviceRole[] = roles.toSorted((a, b) =>
  a.label.localeCompare(b.label),
);

/** Ids that older projects and library files may still hold */
const roleAliases = new Map([
  ["wireless-microphone-receiver", "receiver"],
  ["antenna-distribution", "distribution"],
  ["antenna-splitter-combiner", "splitter-combiner"],
]);

/** The present id of a stored role; nothing for anything that is none. */
export function normalizeRole(value: unknown): string | undefined {
  // Stored data may hold anything, so the type is checked before the lookup.
  if (typeof value !== "string") return undefined;
  // The alias is applied once and the result must be a known role: "antenna-distribution" becomes
  // "distribution", "display" stays as it is, and "Display" gives undefined because the match is
  // exact. An alias that leads to another alias would therefore find nothing.
  return deviceRoles.get(roleAliases.get(value) ?? value)?.id;
}

/**
 * Old ids get a label as well: "antenna-splitter-combiner" gives "Splitter / Combiner SPL".
 * Anything that is no role gives an empty text instead of an error, so callers need not check
 * first.
 */
export function roleLabelWithBadge(value: unknown): string {
  const known = deviceRoles.get(normalizeRole(value) ?? "");
  return known ? `${known.label} ${known.badge}` : "";
}

/**
 * The short form in which the list is written. The omitted fields are those that role() works out,
 * so a row cannot set an elevation kind that contradicts its id.
 */
interface RoleRow extends Omit<DeviceRole, "width" | "height" | "elevationKind"> {
  /**
   * Width comes first: [168, 98] is 168 wide and 98 high. Swapped numbers would still compile.
   */
  size: [width: number, height: number];
}

/**
 * Taking size out of the row here keeps it out of the finished record, which has width and height
 * instead.
 */
function role({ size: [width, height], ...row }: RoleRow): DeviceRole {
  // A projector counts as a screen too, so both ids lead to the "display" kind.
  const isScreen = row.id === "display" || row.id === "projector";
  // Only the exact id "touchpanel" gives "touchPanel"; a button panel has the same block size and
  // jack but stays "generic", as does each new role until it is named here.
  const elevationKind = isScreen ? "display" : row.id === "touchpanel" ? "touchPanel" : "generic";
  return { ...row, width, height, elevationKind };
}

/** The signal is that of the built-in standards, whatever the open project has made of them. */
function port(name: string, direction: Direction, format: string, connector?: string): PortSpec {
  // A format that the built-in standards do not list falls back to the signal "control" without
  // any error, so a misspelt format id shows up only as a jack with the wrong signal.
  const signal = defaultFormats.find((entry) => entry.id === format)?.signalId ?? "control";
  // Without a connector the key is left out rather than set to undefined, so the two forms differ
  // for code that lists or compares keys.
  return connector
    ? { name, direction, signal, format, connector }
    : { name, direction, signal, format };
}
