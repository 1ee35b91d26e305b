import { clamp } from "../../../foundations/model/geometry/clamp";
import type {
  Direction,
  Id,
  PortSpec,
  SchematicDevice,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { type SignalItem, signalOfFormat } from "../standards/signalLookups";

/** What a jack is for, as other rules ask it. */

/** The most jacks that a group can be set to. */
export const maxPortGroupSize = 64;
/** The most jacks that are added at once. */
export const maxPortsPerAdd = 64;

/**
 * The wanted number of jacks in a group, as a number that a group can have. One that has more than the
 * most, as from an older project, loses no others than the user takes away.
 */
export function portGroupSize(count: number, present: number): number {
  return clamp(Math.round(count), 0, Math.max(maxPortGroupSize, present));
}

interface NewPort {
  name: string;
  direction: Direction;
  format: Id;
  connector?: Id;
}

/** A jack with the signal that the standards give its format. */
export function newPort(
  { name, direction, format, connector }: NewPort,
  standards: SchematicStandards,
): PortSpec {
  const signal = signalOfFormat(format, standards);
  return { name, direction, signal, format, ...(connector ? { connector } : {}) };
}

export function isSpeakerPort(port: SignalItem): boolean {
  return port.format === "speaker" || port.signal === "speaker";
}

const ipFormats: readonly Id[] = [
  "ethernet",
  "dante",
  "aes67",
  "avb",
  "ndi",
  "smpte-2110",
  "sdvoe",
  "dm-nvx",
  "ipbaset",
];

export function isNetworkPort(port: SignalItem): boolean {
  return port.signal === "network" || ipFormats.includes(port.format);
}

export function isPowerPort(port: SignalItem): boolean {
  return port.format === "power" || port.signal === "power";
}

/** Whether power runs in the cable. The last word in brackets says it: "LAN (PoE+)" or "LAN (1G, PoE)". */
function isPoePoweredPort({ name }: Pick<PortSpec, "name">): boolean {
  return /\((?:.*,\s*)?poe(?:\+|\+\+|\+\+ 90w)?\)/i.test(name);
}

/** Whether the jack stays visible on a device that hides its unused ones: it feeds the device. */
export function isRequiredPort(
  device: Pick<SchematicDevice, "ports">,
  port: SignalItem & Pick<PortSpec, "name">,
): boolean {
  return isPowerPort(port) || (isPoePoweredPort(port) && !device.ports.some(isPowerPort));
}

/** Ends a "(PoE" that was cut off or typed without its bracket. */
export function closePoeQualifier(name: string): string {
  if (/\(poe(?:\+|\+\+|\+\+ 90w)?\)/i.test(name)) return name;
  const trimmed = name.trimEnd();
  return /\(poe(?:\+|\+\+|\+\+ 90w)?$/i.test(trimmed) ? `${trimmed})` : name;
}

/** Orders connections by kind: analogue audio first, power last. */
export function portOrderRank(port: SignalItem & Pick<PortSpec, "name">): number {
  const signal = port.signal.trim().toLowerCase();
  const formatRank = formatOrderRanks.get(port.format.trim().toLowerCase());
  if (formatRank !== undefined) return formatRank;
  if (signal === "audio" || /\bflex\b/i.test(port.name)) return 0;
  return signalOrderRanks.get(signal) ?? 10;
}

const formatOrderRanks: ReadonlyMap<Id, number> = new Map([
  ["aes3", 2],
  ["spdif", 2],
  ["adat", 2],
  ["madi", 2],
  ["aes50", 2],
  ["ultranet", 2],
  ["blu-link", 2],
  ["ydif", 2],
  ["dsnake", 2],
  ["slink", 2],
  ["dmp-expansion", 2],
  ["dante", 5],
  ["aes67", 6],
  ["avb", 7],
  ["ndi", 8],
  ["smpte-2110", 9],
  ["ethernet", 10],
  ["speaker", 11],
  ["power", 12],
]);

const signalOrderRanks: ReadonlyMap<Id, number> = new Map([
  ["audio", 0],
  ["video", 1],
  ["usb", 3],
  ["control", 4],
  ["network", 10],
  ["speaker", 11],
  ["power", 12],
]);
