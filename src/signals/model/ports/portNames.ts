import { portGroupSize } from "./portKinds";

/** Names for a group of `count` jacks: the first ones stay, the new ones continue their series. */
export function portNamesForCount(names: readonly string[], count: number, base: string): string[] {
  const size = portGroupSize(count, names.length);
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

/** Whether all of them belong to one series */
export function namesCountOn(names: readonly string[]): boolean {
  return portNameSeries(names) !== undefined;
}

/** Names that count on: "HDMI In 1", "HDMI In 2", or "Input A", "Input B". */
interface PortNameSeries {
  kind: "numeric" | "alphabetic";
  prefix: string;
  /** The number, or the letter's place in the alphabet from 0, of the name that comes next. */
  next: number;
  upper: boolean;
}

/** The series that all of the names belong to, if there is one. */
function portNameSeries(names: readonly string[]): PortNameSeries | undefined {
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
function nameInSeries(series: PortNameSeries, offset: number): string | undefined {
  const value = series.next + offset;
  if (series.kind === "numeric") return `${series.prefix} ${value}`;
  if (value > 25) return undefined;
  const letter = String.fromCharCode(codeOfA + value);
  return `${series.prefix} ${series.upper ? letter : letter.toLowerCase()}`;
}

/** "LAN" for the only jack of a kind, but "HDMI In 1": inputs and outputs tend to get company. */
function defaultSeriesName(base: string, number: number, count: number): string {
  return count <= 1 && !/in|out|port/i.test(base) ? base : `${base} ${number}`;
}
