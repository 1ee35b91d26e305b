import type { LinkEnd, Point } from "../../../foundations/model/scene";
import { cableIdRanges } from "../wires/cableNumbers";
import type { CombineRun } from "./combineRuns";
import type { PlacedWire } from "./placedWires";
import { type StraightRun, straightRunsOf } from "./wireCrossings";

/**
 * Which wires carry a cable label. Where several run side by side, one label speaks for all of
 * them, as the same text on every line would hide the lines.
 */

export interface LineWire {
  wire: PlacedWire;
  run?: CombineRun;
  points: readonly Point[];
}

/**
 * The wires that do not show a label of their own: the text that one shows for several wires, or
 * null for none.
 */
export type SharedLabels = ReadonlyMap<PlacedWire, string | null>;

export function sharedLabels(lines: readonly LineWire[]): SharedLabels {
  const twins = groupBy(lines, ({ wire }) => wire.twinKey);
  const labels = new Map<PlacedWire, string | null>();
  for (const { wire } of silentWires(lines, twins)) labels.set(wire, null);
  labelRuns(lines, labels);
  for (const group of twins.values()) if (group.length > 1) labelTwins(group, labels);
  return labels;
}

/** A numbered wire keeps its label; of wires without a number, and of a run, one does. */
function silentWires(
  lines: readonly LineWire[],
  twins: ReadonlyMap<string, readonly LineWire[]>,
): LineWire[] {
  const unnumbered = lines.filter(({ wire, run }) => run || !wire.link.cableId);
  const groups = groupBy(unnumbered, ({ wire, run }) => {
    const { link, toA, twinKey } = wire;
    if (run) return `run:${run.id}`;
    return (twins.get(twinKey)?.length ?? 0) > 1
      ? twinKey
      : `${link.from.deviceId}:${link.format}:${link.signal}:${toA.x}`;
  });
  return [...groups.values()].flatMap((group) => {
    const keeper =
      group.find(({ wire }) => wire.link.labelT !== undefined) ??
      group.find(({ wire, run }) => run?.lead === wire) ??
      middleWire(group);
    return group.filter((line) => line !== keeper);
  });
}

function groupBy<Item>(items: readonly Item[], keyOf: (item: Item) => string): Map<string, Item[]> {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

function fromTopDown(lines: readonly LineWire[]): LineWire[] {
  return lines.toSorted((p, q) => p.wire.fromA.y - q.wire.fromA.y);
}

function middleWire(lines: readonly LineWire[]): LineWire | undefined {
  return fromTopDown(lines)[Math.floor(lines.length / 2)];
}

function cableIdsOf(lines: readonly LineWire[]): string[] {
  return lines.flatMap(({ wire }) => wire.link.cableId?.trim() || []);
}

/** The numbers of all wires of a run, on the one that shows a label. */
function labelRuns(lines: readonly LineWire[], labels: Map<PlacedWire, string | null>): void {
  for (const run of new Set(lines.flatMap((line) => line.run ?? []))) {
    const members = lines.filter((line) => line.run === run);
    const holder = run.members.find((member) => labels.get(member) !== null);
    const ids = cableIdsOf(fromTopDown(members));
    if (holder && ids.length === members.length && ids.length > 1) {
      labels.set(holder, cableIdRanges(ids));
    }
  }
}

// ── Wires on one line ────────────────────────────────────────────────────────

/** Numbered wires that run on one line for a while: one of them shows all numbers. */
function labelTwins(twins: readonly LineWire[], labels: Map<PlacedWire, string | null>): void {
  const numbered = twins.filter(
    ({ wire, run }) =>
      !run && wire.link.cableId?.trim() && !labels.has(wire) && wire.link.labelT === undefined,
  );
  for (const group of groupsOnOneLine(numbered)) {
    if (shareAnEnd(group)) continue;
    const holder = middleWire(group)?.wire;
    const text = cableIdRanges(cableIdsOf(fromTopDown(group)));
    for (const { wire } of group) labels.set(wire, wire === holder ? text : null);
  }
}

/** A wire on a line of its own belongs to no group, and keeps its number. */
function groupsOnOneLine(lines: readonly LineWire[]): LineWire[][] {
  const groups: LineWire[][] = [];
  let rest = lines;
  while (rest.length > 1) {
    const [first, ...others] = rest as [LineWire, ...LineWire[]];
    const beside = others.filter(({ points }) => shareALine(first.points, points));
    if (beside.length > 0) groups.push([first, ...beside]);
    rest = others.filter((line) => !beside.includes(line));
  }
  return groups;
}

function shareAnEnd(lines: readonly LineWire[]): boolean {
  const ends = lines.flatMap(({ wire: { link, fromSide, toSide } }) => [
    endKey(link.from, fromSide),
    endKey(link.to, toSide),
  ]);
  return new Set(ends).size < ends.length;
}

function endKey({ deviceId, portId }: LinkEnd, side: string): string {
  return `${deviceId}:${portId}:${side}`;
}

const SHORTEST_STRETCH = 8;
const SAME_LINE = 2;

function shareALine(a: readonly Point[], b: readonly Point[]): boolean {
  const [runs, others] = [straightRunsOf(a), straightRunsOf(b)];
  return (
    haveCommonStretch(runs.upright, others.upright) || haveCommonStretch(runs.level, others.level)
  );
}

function haveCommonStretch(runs: readonly StraightRun[], others: readonly StraightRun[]): boolean {
  return runs.some(({ at, start, end }) =>
    others.some(
      (other) =>
        Math.abs(at - other.at) <= SAME_LINE &&
        Math.min(end, other.end) - Math.max(start, other.start) > SHORTEST_STRETCH,
    ),
  );
}
