import type { LinkEnd, Point } from "../../../foundations/model/scene";
import { cableIdRanges } from "../wires/cableNumbers";
import type { CombineRun, PlacedWire } from "./combineRuns";
import { type StraightRun, straightRunsOf } from "./wirePaths";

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
  const group = twins.filter(
    ({ wire }) => labels.get(wire) !== null && wire.link.labelT === undefined,
  );
  const canBeJoined = group.length > 1 && group.every(({ run, wire }) => !run && wire.link.cableId);
  if (!canBeJoined || !runOnOneLine(group) || shareAnEnd(group)) return;
  const ids = cableIdsOf(fromTopDown(group));
  if (ids.length < group.length) return;
  const holder = middleWire(group)?.wire;
  for (const { wire } of group) labels.set(wire, wire === holder ? cableIdRanges(ids) : null);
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

const SHORTEST_RUN = 12;
const SHORTEST_STRETCH = 8;
const FARTHEST_BESIDE = 80;
const SAME_LINE = 2;

/** By the route of the first wire: most routes stay the same from one drawing to the next. */
const knownTwins = new WeakMap<
  readonly Point[],
  { routes: readonly (readonly Point[])[]; answer: boolean }
>();

function runOnOneLine(lines: readonly LineWire[]): boolean {
  const routes = lines.map(({ points }) => points);
  const [first = []] = routes;
  const known = knownTwins.get(first);
  if (
    known?.routes.length === routes.length &&
    routes.every((route, i) => route === known.routes[i])
  ) {
    return known.answer;
  }
  const answer = shareALine(routes);
  knownTwins.set(first, { routes, answer });
  return answer;
}

function shareALine(routes: readonly (readonly Point[])[]): boolean {
  const runs = routes.map(straightRunsOf);
  const upright = sharedStretch(runs.map((run) => run.upright.filter(isLong)));
  const level = sharedStretch(runs.map((run) => run.level.filter(isLong)));
  const shared = (upright?.length ?? 0) >= (level?.length ?? 0) ? upright : level;
  return shared?.isOneLine ?? false;
}

function isLong({ start, end }: StraightRun): boolean {
  return end - start > SHORTEST_RUN;
}

/** The longest stretch along which a run of each wire lies beside one of the first wire. */
function sharedStretch([first = [], ...others]: readonly StraightRun[][]): {
  length: number;
  isOneLine: boolean;
} | null {
  let best: StraightRun[] = [];
  let longest = SHORTEST_STRETCH;
  for (const run of first) {
    const picks = [run, ...others.flatMap((runs) => mostBeside(run, runs) ?? [])];
    const start = Math.max(...picks.map((pick) => pick.start));
    const end = Math.min(...picks.map((pick) => pick.end));
    if (picks.length <= others.length || end - start <= longest) continue;
    best = picks;
    longest = end - start;
  }
  if (best.length === 0) return null;
  const places = best.map(({ at }) => at).toSorted((a, b) => a - b);
  const isOneLine = places.some(
    (at, i) => at - (places[i - 1] ?? Number.NEGATIVE_INFINITY) <= SAME_LINE,
  );
  return { length: longest, isOneLine };
}

function mostBeside(run: StraightRun, runs: readonly StraightRun[]): StraightRun | undefined {
  let most: StraightRun | undefined;
  let longest = 0;
  for (const other of runs) {
    const overlap = Math.min(run.end, other.end) - Math.max(run.start, other.start);
    if (Math.abs(run.at - other.at) > FARTHEST_BESIDE || overlap <= longest) continue;
    most = other;
    longest = overlap;
  }
  return most;
}
