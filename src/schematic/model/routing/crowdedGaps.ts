import type { Id, Point } from "../../../foundations/model/scene";
import { schematicGrid } from "../geometry/jackPositions";
import { type Channel, flipBox, freeChannel, type ObstacleField, pageFields } from "./freeChannels";
import { type CostZone, type Obstacle, TOLERANCE } from "./routingGrid";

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

/** A run of a wire along a channel. */
interface ChannelRun {
  wire: Id;
  a: number;
  b: number;
}

interface LaneChannel extends Channel {
  runs: ChannelRun[];
}

/** In the plain text order of their keys. */
export function crowdedZones(
  paths: readonly KeyedPath[],
  obstacles: readonly Obstacle[],
): CrowdedZone[] {
  const fields = pageFields(obstacles);
  const upright = laneChannels(paths, fields.upright, true);
  const level = laneChannels(paths, fields.level, false);
  return [
    ...[...upright].flatMap(([key, channel]) => crowdedClusters(`v${key}`, channel)),
    ...[...level]
      .flatMap(([key, channel]) => crowdedClusters(`h${key}`, channel))
      .map(({ zone, ...crowded }) => {
        return { ...crowded, zone: { ...flipBox(zone), vertical: false, cost: zone.cost } };
      }),
  ].sort((a, b) => (a.key < b.key ? -1 : 1));
}

/** Runs by the gap in which they could move; runs beside open space have room. */
function laneChannels(
  paths: readonly KeyedPath[],
  field: ObstacleField,
  upright: boolean,
): Map<string, LaneChannel> {
  const channels = new Map<string, LaneChannel>();
  for (const { key: wire, points } of paths) {
    for (const { at, a, b } of innerRuns(points, upright)) {
      if (b - a < laneWidth - TOLERANCE) continue;
      const { low, high } = freeChannel(field, at, a, b);
      if (!Number.isFinite(low) || !Number.isFinite(high)) continue;
      const key = `${low},${high}`;
      const channel = channels.get(key);
      if (channel) channel.runs.push({ wire, a, b });
      else channels.set(key, { low, high, runs: [{ wire, a, b }] });
    }
  }
  return channels;
}

interface InnerRun {
  /** The x of an upright run, the y of a level one. */
  at: number;
  a: number;
  b: number;
}

/** Without the stubs at both ends, which can't leave their jacks. */
function innerRuns(points: readonly Point[], upright: boolean): InnerRun[] {
  const runs: InnerRun[] = [];
  for (let i = 1; i + 2 < points.length; i++) {
    const p = points[i] as Point;
    const q = points[i + 1] as Point;
    if (Math.abs(upright ? p.x - q.x : p.y - q.y) > TOLERANCE) continue;
    const start = upright ? p.y : p.x;
    const end = upright ? q.y : q.x;
    runs.push({ at: upright ? p.x : p.y, a: Math.min(start, end), b: Math.max(start, end) });
  }
  return runs;
}

function crowdedClusters(key: string, { low, high, runs }: LaneChannel): CrowdedZone[] {
  const lanes = Math.floor((high - low) / laneWidth + TOLERANCE) + 1;
  if (runs.length <= lanes) return [];

  const clusters: ChannelRun[][] = [];
  let end = Number.NEGATIVE_INFINITY;
  for (const run of runs.toSorted((p, q) => p.a - q.a || p.b - q.b)) {
    if (run.a > end - TOLERANCE) clusters.push([]);
    clusters.at(-1)?.push(run);
    end = Math.max(end, run.b);
  }
  return clusters.flatMap((cluster) => {
    const depth = cluster.length > lanes ? maxOverlap(cluster) : 0;
    if (depth <= lanes) return [];
    const y0 = Math.min(...cluster.map(({ a }) => a));
    const y1 = Math.max(...cluster.map(({ b }) => b));
    const zone = { x0: low, y0, x1: high, y1, vertical: true, cost: 0 };
    const wires = [...new Set(cluster.map(({ wire }) => wire))].sort();
    return [{ key: `${key}:${y0},${y1}`, zone, lanes, depth, wires }];
  });
}

/** The most stretches that lie side by side; those that only touch follow each other. */
function maxOverlap(stretches: readonly { a: number; b: number }[]): number {
  const changes = stretches.flatMap(({ a, b }) => [
    { at: a, step: 1 },
    { at: b, step: -1 },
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
function stretchesInZone(points: readonly Point[], zone: CostZone): { a: number; b: number }[] {
  const { x0, y0, x1, y1 } = zone.vertical ? zone : flipBox(zone);
  return innerRuns(points, zone.vertical).flatMap((run) => {
    const a = Math.max(run.a, y0);
    const b = Math.min(run.b, y1);
    const isInside = run.at >= x0 - TOLERANCE && run.at <= x1 + TOLERANCE;
    return isInside && b - a >= laneWidth - TOLERANCE ? [{ a, b }] : [];
  });
}

/** How many wires run side by side in the zone at most. */
export function zoneDepth(paths: readonly KeyedPath[], zone: CostZone): number {
  return maxOverlap(paths.flatMap(({ points }) => stretchesInZone(points, zone)));
}

export function lengthInZone(points: readonly Point[], zone: CostZone): number {
  return stretchesInZone(points, zone).reduce((sum, { a, b }) => sum + b - a, 0);
}

export function usesZone(points: readonly Point[], zone: CostZone): boolean {
  return stretchesInZone(points, zone).length > 0;
}
