import type { Id, Point } from "../../../foundations/model/scene";
import { schematicGrid } from "../geometry/jackPositions";
import { type Area, flipArea, TOLERANCE } from "./areas";
import { type Channel, freeChannel, type ObstacleField, pageFields } from "./freeChannels";
import type { CostZone } from "./routingGrid";

/** Gaps between obstacles through which more wires run side by side than there are lanes. */

/** Wires side by side stand at least so far apart. */
export const laneWidth = schematicGrid;

export interface KeyedPath {
  key: Id;
  points: readonly Point[];
}

export interface CrowdedZone {
  key: string;
  zone: CostZone;
  /** Lanes on both borders count. */
  lanes: number;
  /** The most wires that run side by side. */
  depth: number;
  wires: readonly Id[];
}

interface Stretch {
  start: number;
  end: number;
}

/** A run of a wire along a channel. */
interface ChannelRun extends Stretch {
  wire: Id;
}

interface LaneChannel extends Channel {
  runs: ChannelRun[];
}

/** In the plain text order of their keys. */
export function crowdedZones(
  paths: readonly KeyedPath[],
  obstacles: readonly Area[],
): CrowdedZone[] {
  const fields = pageFields(obstacles);
  const upright = laneChannels(paths, fields.upright, true);
  const level = laneChannels(paths, fields.level, false);
  const uprightGaps = [...upright].flatMap(([key, channel]) => crowdedClusters(`v${key}`, channel));
  const levelGaps = [...level].flatMap(([key, channel]) => crowdedClusters(`h${key}`, channel));
  return [...uprightGaps, ...levelGaps.map(turnedBack)].sort((a, b) => (a.key < b.key ? -1 : 1));
}

/** Level runs were looked at as upright ones. */
function turnedBack(gap: CrowdedZone): CrowdedZone {
  return { ...gap, zone: { ...flipArea(gap.zone), vertical: false, cost: gap.zone.cost } };
}

/** Runs by the gap in which they could move; runs beside open space have room. */
function laneChannels(
  paths: readonly KeyedPath[],
  field: ObstacleField,
  upright: boolean,
): Map<string, LaneChannel> {
  const channels = new Map<string, LaneChannel>();
  for (const { key: wire, points } of paths) {
    for (const { at, start, end } of innerRuns(points, upright)) {
      if (end - start < laneWidth - TOLERANCE) continue;
      const { low, high } = freeChannel(field, at, start, end);
      if (!Number.isFinite(low) || !Number.isFinite(high)) continue;
      const key = `${low},${high}`;
      const channel = channels.get(key);
      if (channel) channel.runs.push({ wire, start, end });
      else channels.set(key, { low, high, runs: [{ wire, start, end }] });
    }
  }
  return channels;
}

interface InnerRun extends Stretch {
  /** The x of an upright run, the y of a level one. */
  at: number;
}

/** Without the stubs at both ends, which can't leave their jacks. */
function innerRuns(points: readonly Point[], upright: boolean): InnerRun[] {
  const runs: InnerRun[] = [];
  for (let i = 1; i + 2 < points.length; i++) {
    const p = points[i] as Point;
    const q = points[i + 1] as Point;
    if (Math.abs(upright ? p.x - q.x : p.y - q.y) > TOLERANCE) continue;
    const [at, a, b] = upright ? [p.x, p.y, q.y] : [p.y, p.x, q.x];
    runs.push({ at, start: Math.min(a, b), end: Math.max(a, b) });
  }
  return runs;
}

function crowdedClusters(key: string, { low, high, runs }: LaneChannel): CrowdedZone[] {
  const lanes = Math.floor((high - low) / laneWidth + TOLERANCE) + 1;
  if (runs.length <= lanes) return [];

  const clusters: ChannelRun[][] = [];
  let reached = Number.NEGATIVE_INFINITY;
  for (const run of runs.toSorted((p, q) => p.start - q.start || p.end - q.end)) {
    if (run.start > reached - TOLERANCE) clusters.push([]);
    clusters.at(-1)?.push(run);
    reached = Math.max(reached, run.end);
  }
  return clusters.flatMap((cluster) => {
    const depth = cluster.length > lanes ? maxOverlap(cluster) : 0;
    if (depth <= lanes) return [];
    const y0 = Math.min(...cluster.map(({ start }) => start));
    const y1 = Math.max(...cluster.map(({ end }) => end));
    const zone = { x0: low, y0, x1: high, y1, vertical: true, cost: 0 };
    const wires = [...new Set(cluster.map(({ wire }) => wire))].sort();
    return [{ key: `${key}:${y0},${y1}`, zone, lanes, depth, wires }];
  });
}

/** The most stretches that lie side by side; those that only touch follow each other. */
function maxOverlap(stretches: readonly Stretch[]): number {
  const changes = stretches.flatMap(({ start, end }) => [
    { at: start, step: 1 },
    { at: end, step: -1 },
  ]);
  let most = 0;
  let running = 0;
  for (const { step } of changes.toSorted((p, q) => p.at - q.at || p.step - q.step)) {
    running += step;
    most = Math.max(most, running);
  }
  return most;
}

/** The parts of a route that run along the zone inside of it. */
function stretchesInZone(points: readonly Point[], zone: CostZone): Stretch[] {
  const { x0, y0, x1, y1 } = zone.vertical ? zone : flipArea(zone);
  return innerRuns(points, zone.vertical).flatMap((run) => {
    const start = Math.max(run.start, y0);
    const end = Math.min(run.end, y1);
    const isInside = run.at >= x0 - TOLERANCE && run.at <= x1 + TOLERANCE;
    return isInside && end - start >= laneWidth - TOLERANCE ? [{ start, end }] : [];
  });
}

/** How many wires run side by side in the zone at most. */
export function zoneDepth(paths: readonly KeyedPath[], zone: CostZone): number {
  return maxOverlap(paths.flatMap(({ points }) => stretchesInZone(points, zone)));
}

export function lengthInZone(points: readonly Point[], zone: CostZone): number {
  return stretchesInZone(points, zone).reduce((sum, { start, end }) => sum + end - start, 0);
}

export function usesZone(points: readonly Point[], zone: CostZone): boolean {
  return stretchesInZone(points, zone).length > 0;
}
