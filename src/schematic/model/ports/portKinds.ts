import type {
  DevicePort,
  Direction,
  Id,
  PortSpec,
  SchematicDevice,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import type { SignalItem } from "../standards/signalLookups";
import { signalOfFormat } from "../standards/signalLookups";

/** What a jack is for, as other rules ask it, and how new jacks are named. */

/** The most jacks that a group can be set to. */
export const maxPortGroupSize = 64;
/** The most jacks that are added at once. */
export const maxPortsPerAdd = 64;

export interface NewPort {
  name: string;
  direction: Direction;
  format: Id;
  connector?: Id;
}

/** A jack with the signal that the standards give its format. */
export function newPort(
  { name, direction, format, connector }: NewPort,
  standards?: SchematicStandards,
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

/** "LAN (PoE+)" or "LAN (1G, PoE)": the last word in brackets says that the jack takes power. */
export function isPoePoweredPort(port: Pick<PortSpec, "name">): boolean {
  return /\((?:.*,\s*)?poe(?:\+|\+\+|\+\+ 90w)?\)/i.test(port.name);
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

export interface LinkEndPorts {
  from?: DevicePort;
  to?: DevicePort;
}

/** The jacks at the ends of a wire; one is missing where its device, its jack or the end is. */
export function linkEndPorts(
  link: SchematicLink,
  findDevice: (id: Id) => SchematicDevice | undefined,
): LinkEndPorts {
  const portAt = (end: SchematicLink["to"]) =>
    end && findDevice(end.deviceId)?.ports.find((port) => port.id === end.portId);
  return { from: portAt(link.from), to: link.portable ? undefined : portAt(link.to) };
}

/** Names that count on: "HDMI In 1", "HDMI In 2", or "Input A", "Input B". */
export interface PortNameSeries {
  kind: "numeric" | "alphabetic";
  prefix: string;
  /** The number, or the letter's place in the alphabet from 0, of the name that comes next. */
  next: number;
  upper: boolean;
}

/** The series that all of the names belong to, if there is one. */
export function portNameSeries(names: readonly string[]): PortNameSeries | undefined {
  const suffixes = names.map(parsePortNameSuffix);
  const [first] = suffixes;
  if (!first) return undefined;
  const members = suffixes.filter(
    (suffix): suffix is PortNameSuffix =>
      suffix?.kind === first.kind && suffix.prefix === first.prefix,
  );
  if (members.length < names.length) return undefined;
  return {
    kind: first.kind,
    prefix: first.prefix,
    next: Math.max(...members.map((suffix) => suffix.value)) + 1,
    upper: members.every((suffix) => suffix.upper),
  };
}

interface PortNameSuffix {
  kind: PortNameSeries["kind"];
  prefix: string;
  value: number;
  upper: boolean;
}

function parsePortNameSuffix(name: string): PortNameSuffix | undefined {
  const [, prefix = "", suffix = ""] = /^(.*\S)\s+(\d+|[a-z])$/i.exec(name) ?? [];
  if (!suffix) return undefined;
  if (/\d/.test(suffix)) return { kind: "numeric", prefix, value: Number(suffix), upper: false };
  const capital = suffix.toUpperCase();
  const value = capital.charCodeAt(0) - codeOfA;
  return { kind: "alphabetic", prefix, value, upper: suffix === capital };
}

const codeOfA = "A".charCodeAt(0);

/** The name that stands `offset` places after the next one; nothing after "Z". */
export function nameInSeries(series: PortNameSeries, offset: number): string | undefined {
  const value = series.next + offset;
  if (series.kind === "numeric") return `${series.prefix} ${value}`;
  if (value > 25) return undefined;
  const letter = String.fromCharCode(codeOfA + value);
  return `${series.prefix} ${series.upper ? letter : letter.toLowerCase()}`;
}

/** "LAN" for the only jack of a kind, but "HDMI In 1": inputs and outputs tend to get company. */
export function defaultSeriesName(base: string, number: number, count: number): string {
  return count <= 1 && !/in|out|port/i.test(base) ? base : `${base} ${number}`;
}

/** Names for a group of `count` jacks: the first ones stay, the new ones continue their series. */
export function portNamesForCount(names: readonly string[], count: number, base: string): string[] {
  const size = portGroupSize(count);
  const result = names.slice(0, size);
  const kept = result.length;
  const series = portNameSeries(result);
  while (result.length < size) {
    result.push(
      (series && nameInSeries(series, result.length - kept)) ??
        defaultSeriesName(base, result.length + 1, size),
    );
  }
  return result;
}

/** The wanted number of jacks in a group, as a number that a group can have. */
export function portGroupSize(count: number): number {
  return Math.min(maxPortGroupSize, Math.max(0, Math.round(count)));
}
