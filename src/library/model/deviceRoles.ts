import type { ComponentKind, Direction, PortSpec } from "../../foundations/model/scene";
import { defaultFormats } from "../../schematic/model/standards/defaultStandards";

/** One of the fixed kinds of equipment; users pick it under the caption "Icon". */
interface DeviceRole {
  id: string;
  label: string;
  /** Begins the reference ids of such devices: "RX-1". */
  badge: string;
  description: string;
  /** Nominal size of the block on a schematic page */
  width: number;
  height: number;
  /** Kind of the component that stands for such a device on an elevation */
  elevationKind: Extract<ComponentKind, "display" | "touchPanel" | "generic">;
  defaultPorts: PortSpec[];
}

const lan = port("LAN", "bidirectional", "ethernet", "rj45");
const serial = port("RS-232", "bidirectional", "rs232");
const hdmiIn1 = port("HDMI In 1", "in", "hdmi");
const hdmiIn2 = port("HDMI In 2", "in", "hdmi");
const anyIn = port("In", "in", "hdmi");
const anyOut = port("Out", "out", "hdmi");
const poweredLan = port("LAN (PoE)", "bidirectional", "ethernet", "rj45");

// Every listing of all roles follows this order.
const roles: DeviceRole[] = [
  role(
    "display",
    "Display",
    "TV",
    "Flat panel / monitor",
    [168, 98],
    [hdmiIn1, hdmiIn2, lan, serial],
  ),
  role(
    "projector",
    "Projector",
    "PJ",
    "Ceiling / room projector",
    [168, 112],
    [hdmiIn1, hdmiIn2, port("HDBaseT In", "in", "hdbaset"), lan, serial],
  ),
  role(
    "source",
    "Source",
    "SRC",
    "Player, PC, camera, streamer",
    [154, 98],
    [
      port("HDMI Out", "out", "hdmi"),
      port("USB-C", "bidirectional", "usb", "usb-c"),
      port("Audio Out", "out", "analog-audio", "quarter-inch"),
      lan,
    ],
  ),
  role(
    "switcher",
    "Switcher / Matrix",
    "MX",
    "HDMI / presentation switcher",
    [182, 126],
    [
      hdmiIn1,
      hdmiIn2,
      port("HDMI In 3", "in", "hdmi"),
      port("HDMI Out 1", "out", "hdmi"),
      port("HDMI Out 2", "out", "hdmi"),
      lan,
      serial,
    ],
  ),
  role(
    "dsp",
    "DSP",
    "DSP",
    "Audio DSP / conference processor",
    [168, 112],
    [
      port("Dante", "bidirectional", "dante", "rj45"),
      port("Line In 1", "in", "analog-audio", "xlr"),
      port("Line Out 1", "out", "analog-audio", "xlr"),
      lan,
      serial,
    ],
  ),
  role(
    "amplifier",
    "Amplifier",
    "AMP",
    "Power amplifier",
    [154, 98],
    [port("Line In", "in", "analog-audio", "xlr"), port("SPK", "out", "speaker"), lan],
  ),
  role(
    "control",
    "Control Processor",
    "CTRL",
    "AV control system / Core",
    [182, 119],
    [
      lan,
      port("RS-232 1", "bidirectional", "rs232"),
      port("RS-232 2", "bidirectional", "rs232"),
      port("IR 1", "bidirectional", "ir"),
      port("GPIO", "bidirectional", "gpio"),
      port("Relay 1", "bidirectional", "relay"),
    ],
  ),
  role("touchpanel", "Touch Panel", "TP", "Control touch screen", [147, 91], [poweredLan]),
  role(
    "network",
    "Network Switch",
    "SW",
    "Ethernet switch",
    [168, 112],
    [...[1, 2, 3, 4, 5].map((n) => port(`Port ${n}`, "bidirectional", "ethernet", "rj45"))],
  ),
  role(
    "router",
    "Router",
    "RTR",
    "Router / firewall",
    [168, 112],
    [
      port("WAN", "bidirectional", "ethernet", "rj45"),
      port("LAN 1", "bidirectional", "ethernet", "rj45"),
      port("LAN 2", "bidirectional", "ethernet", "rj45"),
      port("AC Power In", "in", "power", "iec-c14"),
    ],
  ),
  role(
    "access-point",
    "Access Point",
    "AP",
    "Wireless access point",
    [140, 91],
    [port("LAN (PoE+)", "bidirectional", "ethernet", "rj45")],
  ),
  role(
    "speaker",
    "Speaker",
    "SPK",
    "Loudspeaker / ceiling speaker",
    [140, 91],
    [port("SPK", "bidirectional", "speaker")],
  ),
  role("receiver", "Receiver", "RX", "Receives any signal", [154, 98], [anyIn, anyOut, lan]),
  role(
    "antenna",
    "Antenna",
    "ANT",
    "Antenna",
    [140, 91],
    [port("RF", "bidirectional", "coax-rf", "bnc")],
  ),
  role(
    "distribution",
    "Distribution",
    "DIST",
    "Distributes any signal",
    [168, 112],
    [anyIn, ...[1, 2, 3, 4].map((n) => port(`Out ${n}`, "out", "hdmi"))],
  ),
  role(
    "splitter-combiner",
    "Splitter / Combiner",
    "SPL",
    "Splits or combines any signal",
    [140, 91],
    ["A", "B", "Common"].map((name) => port(name, "bidirectional", "hdmi")),
  ),
  role("transmitter", "Transmitter", "TX", "Transmits any signal", [154, 98], [anyIn, anyOut, lan]),
  role(
    "transceiver",
    "Transceiver",
    "TxRx",
    "Sends and receives any signal",
    [168, 112],
    [anyIn, anyOut, lan],
  ),
  role("button-panel", "Button Panel", "BP", "Keypad / button panel", [147, 91], [poweredLan]),
];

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
  if (typeof value !== "string") return undefined;
  return deviceRoles.get(roleAliases.get(value) ?? value)?.id;
}

export function roleLabelWithBadge(value: unknown): string {
  const known = deviceRoles.get(normalizeRole(value) ?? "");
  return known ? `${known.label} ${known.badge}` : "";
}

function role(
  id: string,
  label: string,
  badge: string,
  description: string,
  [width, height]: [width: number, height: number],
  defaultPorts: PortSpec[],
): DeviceRole {
  const isScreen = id === "display" || id === "projector";
  const elevationKind = isScreen ? "display" : id === "touchpanel" ? "touchPanel" : "generic";
  return { id, label, badge, description, width, height, elevationKind, defaultPorts };
}

/** The signal is that of the built-in standards, whatever the open project has made of them. */
function port(name: string, direction: Direction, format: string, connector?: string): PortSpec {
  const signal = defaultFormats.find((entry) => entry.id === format)?.signalId ?? "control";
  return connector
    ? { name, direction, signal, format, connector }
    : { name, direction, signal, format };
}
