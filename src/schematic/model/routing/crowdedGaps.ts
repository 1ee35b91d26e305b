import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { Id, Point } from "../../../foundations/model/scene";
import { schematicGrid } from "../geometry/schematicGrid";
import { type Area, flipArea, meetsAny, TOLERANCE } from "./areas";
import {
  type ChangedField,
  changesIn,
  freeChannel,
  type ObstacleField,
  pageFields,
  type Room,
  type UprightLine,
} from "./freeChannels";
import { keepPerItem, type PageMemory } from "./pageMemory";
import type { CostZone } from "./routingGrid";

/** Gaps between obstacles through which more wires run side by side than there are lanes. */

/** Wires side by side stand at least so far apart. */
export const laneWidth = schematicGrid;

export interface RoutedWire {
  readonly wire: { readonly key: Id };
  readonly points: readonly Point[];
}

export interface CrowdedGap {
  key: string;
  lanes: number;
  /** The most wires that run side by side. */
  depth: number;
  wires: readonly Id[];
  /** Where a flag finds no room: its wire. */
  flagOf?: Id;
}

export interface CrowdedZone extends CrowdedGap {
  zone: CostZone;
}

/** A part of an upright run. */
interface Stretch {
  y0: number;
  y1: number;
}

interface WireRun extends UprightLine {
  wire: Id;
  /** The free page beside the run, as it was found last. */
  channel: Area | null;
}

/** Runs between the same two borders. */
interface LaneChannel extends Room {
  runs: WireRun[];
  crowded: readonly CrowdedZone[];
}

/** In the plain text order of their keys. */
export function crowdedZones(
  routes: readonly RoutedWire[],
  { nearObstacles, memory }: { nearObstacles: readonly Area[]; memory: PageMemory },
): CrowdedZone[] {
  const fields = pageFields(nearObstacles);
  const uprightGaps = memory.part(crowdedUpright)(routes, fields.upright);
  const levelGaps = memory.part(crowdedLevel)(routes, fields.level);
  if (uprightGaps.length + levelGaps.length === 0) return [];
  return [...uprightGaps, ...levelGaps.map(turnedBack)].sort((a, b) => (a.key < b.key ? -1 : 1));
}

/** Level runs were looked at as upright ones. */
function turnedBack(gap: CrowdedZone): CrowdedZone {
  const { x0, y0, x1, y1 } = flipArea(gap.zone);
  return { ...gap, zone: { x0, y0, x1, y1, vertical: false, cost: gap.zone.cost } };
}

/** Remembers the channels of its page: a drag changes the runs in a few of them. */
function crowdedGapsAlong(direction: "v" | "h") {
  const runsOf = keepPerItem((route: RoutedWire) => runsOfWire(route, direction === "v"));
  let latestField = pageFields([]).upright;
  let latestChannels: LaneChannels = new Map();
  return (routes: readonly RoutedWire[], field: ObstacleField): CrowdedZone[] => {
    const channels = laneChannels(runsOf(routes), changesIn(field, latestField));
    const all = [...channels.values()].flat();
    for (const channel of all) {
      const known = latestChannels.get(channel.low)?.find(({ high }) => high === channel.high);
      const isAsBefore = known && hasSameFields(known.runs, channel.runs);
      channel.crowded = isAsBefore ? known.crowded : crowdedClusters(direction, channel);
    }
    latestChannels = channels;
    latestField = field;
    return all.flatMap(({ crowded }) => crowded);
  };
}

const crowdedUpright = () => crowdedGapsAlong("v");
const crowdedLevel = () => crowdedGapsAlong("h");

function runsOfWire({ wire, points }: RoutedWire, upright: boolean): WireRun[] {
  return innerRuns(points, upright)
    .filter(({ y0, y1 }) => y1 - y0 >= laneWidth - TOLERANCE)
    .map(({ x, y0, y1 }) => ({ wire: wire.key, x, y0, y1, channel: null }));
}

/** By their lower border: to write keys of text would take longer than all the rest. */
type LaneChannels = Map<number, LaneChannel[]>;

/** Runs by the gap in which they could move; runs beside open space have room. */
function laneChannels(
  runsOfWires: readonly (readonly WireRun[])[],
  { field, moves }: ChangedField,
): LaneChannels {
  const channels: LaneChannels = new Map();
  for (const runs of runsOfWires) {
    for (const run of runs) {
      if (!run.channel || meetsAny(moves, run.channel)) run.channel = freeChannel(field, run);
      const { x0: low, x1: high } = run.channel;
      if (!Number.isFinite(low) || !Number.isFinite(high)) continue;
      const besideLow = channels.get(low);
      const channel = besideLow?.find((each) => each.high === high);
      if (channel) channel.runs.push(run);
      else if (besideLow) besideLow.push({ low, high, runs: [run], crowded: [] });
      else channels.set(low, [{ low, high, runs: [run], crowded: [] }]);
    }
  }
  return channels;
}

/** Without the stubs at both ends, which can't leave their jacks. */
function innerRuns(points: readonly Point[], upright: boolean): UprightLine[] {
  const runs: UprightLine[] = [];
  for (let i = 1; i + 2 < points.length; i++) {
    const p = points[i] as Point;
    const q = points[i + 1] as Point;
    if (Math.abs(upright ? p.x - q.x : p.y - q.y) > TOLERANCE) continue;
    const [x, a, b] = upright ? [p.x, p.y, q.y] : [p.y, p.x, q.x];
    runs.push({ x, y0: Math.min(a, b), y1: Math.max(a, b) });
  }
  return runs;
}

function crowdedClusters(direction: "v" | "h", { low, high, runs }: LaneChannel): CrowdedZone[] {
  // Those on both borders count.
  const lanes = Math.floor((high - low) / laneWidth + TOLERANCE) + 1;
  if (runs.length <= lanes) return [];

  const clusters: WireRun[][] = [];
  let reached = Number.NEGATIVE_INFINITY;
  for (const run of runs.toSorted((p, q) => p.y0 - q.y0 || p.y1 - q.y1)) {
    if (run.y0 > reached - TOLERANCE) clusters.push([]);
    clusters.at(-1)?.push(run);
    reached = Math.max(reached, run.y1);
  }
  return clusters.flatMap((cluster) => {
    const depth = cluster.length > lanes ? maxOverlap(cluster) : 0;
    if (depth <= lanes) return [];
    const y0 = Math.min(...cluster.map((run) => run.y0));
    const y1 = Math.max(...cluster.map((run) => run.y1));
    const zone = { x0: low, y0, x1: high, y1, vertical: true, cost: 0 };
    const wires = [...new Set(cluster.map(({ wire }) => wire))].sort();
    return [{ key: `${direction}${low},${high}:${y0},${y1}`, zone, lanes, depth, wires }];
  });
}

/** The most stretches that lie side by side; those that only touch follow each other. */
function maxOverlap(stretches: readonly Stretch[]): number {
  const changes = stretches.flatMap(({ y0, y1 }) => [
    { at: y0, step: 1 },
    { at: y1, step: -1 },
  ]);
  let most = 0;
  let running = 0;
  for (const { step } of changes.toSorted((p, q) => p.at - q.at || p.step - q.step)) {
    running += step;
    most = Math.max(most, running);
  }
  return most;
}

type RoutePoints = Pick<RoutedWire, "points">;

/** The parts of routes that run along the zone inside of it: asked for all of them at each gap. */
function stretchesInZone(routes: readonly RoutePoints[], zone: CostZone): Stretch[] {
  const { vertical, x0, y0, x1, y1 } = zone;
  const [left, right, top, bottom] = vertical ? [x0, x1, y0, y1] : [y0, y1, x0, x1];
  const stretches: Stretch[] = [];
  for (const { points } of routes) {
    // Without the stubs at both ends.
    for (let i = 1; i + 2 < points.length; i++) {
      const p = points[i] as Point;
      const q = points[i + 1] as Point;
      const x = vertical ? p.x : p.y;
      if (x < left - TOLERANCE || x > right + TOLERANCE) continue;
      if (Math.abs(x - (vertical ? q.x : q.y)) > TOLERANCE) continue;
      const [a, b] = vertical ? [p.y, q.y] : [p.x, q.x];
      const start = Math.max(Math.min(a, b), top);
      const end = Math.min(Math.max(a, b), bottom);
      if (end - start >= laneWidth - TOLERANCE) stretches.push({ y0: start, y1: end });
    }
  }
  return stretches;
}

/** How many wires run side by side in the zone at most. */
export function zoneDepth(routes: readonly RoutePoints[], zone: CostZone): number {
  return maxOverlap(stretchesInZone(routes, zone));
}

export function lengthInZone(points: readonly Point[], zone: CostZone): number {
  return stretchesInZone([{ points }], zone).reduce((sum, { y0, y1 }) => sum + y1 - y0, 0);
}
