import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Point } from "../../../foundations/model/scene";
import {
  endMargin,
  hopRadius,
  isLevel,
  isUpright,
  type Route,
  type RunHops,
  routeHops,
  type StraightRuns,
} from "./wireCrossings";

/**
 * Routes as path texts: with round corners, and with a hop where a wire crosses others. Those that
 * stand close together share one.
 *
 *        ╭─╮   ╭───╮
 *   ─────╯ ╰───╯   ╰──╮
 *         │     │ │   │
 */

export const wireCornerRadius = 7;

interface WirePath {
  line: string;
  /** Its hops alone: in a dashed line they would fall apart. */
  hops: string;
}

/** `route` is the whole route when only a part of it is drawn: no wire hops over itself. */
export function wirePath(
  points: readonly Point[],
  crossed: StraightRuns,
  route: Route = points,
): WirePath {
  const hops = routeHops(points, crossed, route);
  const latest = latestPaths.get(points);
  if (latest?.hops.every((run, i) => isSameRun(run, hops[i]))) return latest.path;
  const path = pathOver(points, hops);
  latestPaths.set(points, { hops, path });
  return path;
}

/** Without hops */
export function plainPath(points: readonly Point[]): string {
  return pathOver(points, []).line;
}

/** Routes stay the same lists until they change, and so do most of their paths. */
const latestPaths = new WeakMap<readonly Point[], { hops: readonly RunHops[]; path: WirePath }>();

function isSameRun(a: RunHops, b: RunHops | undefined): boolean {
  return a.length === b?.length && a.every((at, i) => at === b[i]);
}

function pathOver(points: readonly Point[], crossings: readonly RunHops[]): WirePath {
  const [first] = points;
  if (!first || points.length < 2) return { line: "", hops: "" };
  const runs = points.slice(1).map((end, i) => hoppingRun(points[i] as Point, end, crossings[i]));
  let line = `M ${first.x} ${first.y}`;
  let current = first;
  runs.forEach((run, i) => {
    const next = points[i + 2];
    const nextRun = runs[i + 1];
    const corner = points[i + 1] as Point;
    const room = Math.min(run.roomAtEnd, nextRun?.roomAtStart ?? 0);
    const radius = next ? Math.min(room, cornerRadius(current, corner, next)) : 0;
    const isRound = next && radius > 0.5;
    const end = isRound ? pointToward(corner, current, radius) : corner;
    line += `${run.hops.map((hop) => ` L ${hop}`).join("")} L ${end.x} ${end.y}`;
    current = end;
    if (!isRound) return;
    current = pointToward(corner, next, radius);
    line += ` Q ${corner.x} ${corner.y} ${current.x} ${current.y}`;
  });
  return { line, hops: runs.flatMap(({ hops }) => hops.map((hop) => `M ${hop}`)).join(" ") };
}

function cornerRadius(before: Point, corner: Point, after: Point): number {
  const isStraight =
    (isUpright(before, corner) && isUpright(corner, after)) ||
    (isLevel(before, corner) && isLevel(corner, after));
  if (isStraight) return 0;
  const shorter = Math.min(distance(before, corner), distance(corner, after));
  return Math.min(wireCornerRadius, shorter / 2 - 0.5, 0.45 * shorter);
}

function distance(a: Point, b: Point): number {
  return Math.hypot(b.x - a.x, b.y - a.y);
}

function pointToward(from: Point, to: Point, length: number): Point {
  const { x, y } = from;
  // Without a division, whole numbers stay whole.
  if (y === to.y) return { x: x + Math.sign(to.x - x) * length, y };
  if (x === to.x) return { x, y: y + Math.sign(to.y - y) * length };
  const share = length / distance(from, to);
  return { x: x + (to.x - x) * share, y: y + (to.y - y) * share };
}

// ── Hops ─────────────────────────────────────────────────────────────────────

interface HoppingRun {
  /** In the order in which they are drawn, each from the point where it leaves the run. */
  hops: readonly string[];
  /** How far the corners may reach into the run. */
  roomAtStart: number;
  roomAtEnd: number;
}

/** Hops that are no farther from each other than this become one. */
const CLOSE = 2 * hopRadius + 3;

/** Hops bulge upward on level wires and to the right on upright ones, whichever way they run. */
function hoppingRun(from: Point, to: Point, crossings: RunHops = []): HoppingRun {
  const all = Number.POSITIVE_INFINITY;
  if (crossings.length === 0) return { hops: [], roomAtStart: all, roomAtEnd: all };
  const isLevelRun = isLevel(from, to);
  const [start, end] = isLevelRun ? [from.x, to.x] : [from.y, to.y];
  const forward = Math.sign(end - start);
  const places = crossings.toSorted((a, b) => forward * (a - b));
  const [first, last] = [places[0] as number, places.at(-1) as number];
  // Right beside the end of a run there is only room for a narrow one.
  const radius = Math.min(
    hopRadius,
    ...[first - start, end - last].map((room) => Math.abs(room) - endMargin),
  );
  const pointAt = (place: number, height = 0) =>
    isLevelRun ? `${place} ${from.y - height}` : `${from.x + height} ${place}`;
  const arc = `A ${radius} ${radius} 0 0 ${forward > 0 ? 1 : 0}`;

  const hops = groupsOf(places).map(([a, b]) => {
    const over = a === b ? "" : `${arc} ${pointAt(a, radius)} L ${pointAt(b, radius)} `;
    return `${pointAt(a - forward * radius)} ${over}${arc} ${pointAt(b + forward * radius)}`;
  });
  return {
    hops,
    roomAtStart: Math.abs(first - start) - radius,
    roomAtEnd: Math.abs(end - last) - radius,
  };
}

/** The first and the last place of each hop. */
function groupsOf(places: readonly number[]): [number, number][] {
  const groups: [number, number][] = [];
  for (const place of places) {
    const group = groups.at(-1);
    if (group && Math.abs(place - group[1]) <= CLOSE) group[1] = place;
    else groups.push([place, place]);
  }
  return groups;
}

// ── Points along a route ─────────────────────────────────────────────────────

/** The length of the route up to each of its points. */
function lengthsAlong(points: readonly Point[]): number[] {
  let length = 0;
  return points.map((point, i) => {
    const before = points[i - 1];
    if (before) length += distance(before, point);
    return length;
  });
}

/** That far along the route, with the direction there; the last run takes what is left over. */
function placeAlong(
  points: readonly Point[],
  length: number,
): { point: Point; a: Point; b: Point } | null {
  const lengths = lengthsAlong(points);
  const total = lengths.at(-1) ?? 0;
  if (points.length < 2 || total === 0) return null;
  const found = lengths.findIndex(
    (end, i) => i > 0 && end >= length && end > (lengths[i - 1] ?? 0),
  );
  const index = found < 0 ? points.length - 1 : found;
  const a = points[index - 1] as Point;
  const b = points[index] as Point;
  const start = lengths[index - 1] as number;
  const share = (length - start) / ((lengths[index] as number) - start);
  return { point: { x: a.x + (b.x - a.x) * share, y: a.y + (b.y - a.y) * share }, a, b };
}

/** That far from one end, but never past the middle. */
export function pointFromPathEnd(
  points: readonly Point[],
  length: number,
  fromStart: boolean,
): Point | null {
  const route = fromStart ? points : points.toReversed();
  const half = (lengthsAlong(route).at(-1) ?? 0) / 2;
  return placeAlong(route, Math.min(length, half))?.point ?? null;
}

/** At a share of the length, from 0 to 1, with the normal that points up the page. */
export function pointAlongPath(
  points: readonly Point[],
  share: number,
): { point: Point; normal: Point } | null {
  const total = lengthsAlong(points).at(-1) ?? 0;
  const place = placeAlong(points, clamp(share, 0, 1) * total);
  if (!place) return null;
  const { point, a, b } = place;
  const up = b.x > a.x ? -1 : 1;
  const length = up * distance(a, b);
  // Adding 0 turns -0 into a plain 0.
  return { point, normal: { x: (a.y - b.y) / length + 0, y: (b.x - a.x) / length + 0 } };
}

/** Whether the route runs up or down where it comes nearest to the point. */
export function isUprightNear(points: readonly Point[], point: Point): boolean {
  let isUprightThere = false;
  let shortest = Number.POSITIVE_INFINITY;
  for (let i = 1; i < points.length; i++) {
    const a = points[i - 1] as Point;
    const b = points[i] as Point;
    const away = distanceToRun(point, a, b);
    if (away >= shortest) continue;
    shortest = away;
    isUprightThere = isUpright(a, b) && !isLevel(a, b);
  }
  return isUprightThere;
}

function distanceToRun(point: Point, a: Point, b: Point): number {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const squaredLength = dx * dx + dy * dy;
  const along = (point.x - a.x) * dx + (point.y - a.y) * dy;
  const share = squaredLength === 0 ? 0 : clamp(along / squaredLength, 0, 1);
  return distance(point, { x: a.x + dx * share, y: a.y + dy * share });
}
