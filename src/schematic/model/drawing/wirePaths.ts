import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Point } from "../../../foundations/model/scene";
import { oncePerRecord } from "./steadyRecords";

/**
 * Routes as path texts: with round corners, and with a hop where a wire crosses another one.
 *
 *        ╭─╮
 *   ─────╯ ╰─────╮
 *         │      │
 */

export const wireCornerRadius = 7;
const HOP_RADIUS = 6;
/** Of a run, at each end, where it neither crosses nor hops. */
const END_MARGIN = 0.5;

type Route = readonly Point[];

// ── Crossings ────────────────────────────────────────────────────────────────

/** The level and upright runs of one route in their order, or those of many by their place. */
export interface StraightRuns {
  upright: readonly StraightRun[];
  level: readonly StraightRun[];
}

export interface StraightRun {
  route: Route;
  /** The x of an upright run, the y of a level one. */
  at: number;
  start: number;
  end: number;
}

const nothingCrossed: StraightRuns = { upright: [], level: [] };

export function crossedRoutes(routes: readonly Route[]): StraightRuns {
  const upright: StraightRun[] = [];
  const level: StraightRun[] = [];
  for (const route of routes) {
    const runs = straightRunsOf(route);
    upright.push(...runs.upright);
    level.push(...runs.level);
  }
  upright.sort((a, b) => a.at - b.at);
  level.sort((a, b) => a.at - b.at);
  return { upright, level };
}

/** From one drawing to the next. */
interface RouteChange {
  come: readonly Route[];
  gone: readonly Route[];
}

/** The same as `crossedRoutes` of all routes, but only new runs must find their places. */
export function changedRuns(crossed: StraightRuns, { come, gone }: RouteChange): StraightRuns {
  const runsOf = (kind: keyof StraightRuns) => {
    const runs = [...crossed[kind]];
    for (const route of gone) {
      for (const run of straightRunsOf(route)[kind]) runs.splice(runs.indexOf(run), 1);
    }
    for (const route of come) {
      for (const run of straightRunsOf(route)[kind]) runs.splice(firstBeyond(runs, run.at), 0, run);
    }
    return runs;
  };
  return { upright: runsOf("upright"), level: runsOf("level") };
}

/** The routes that hop over a run that has come, or did over one that has gone. */
export function routesWithNewHops(
  { upright, level }: StraightRuns,
  { come, gone }: RouteChange,
): ReadonlySet<Route> {
  const affected = new Set<Route>();
  for (const route of [...come, ...gone]) {
    const runs = straightRunsOf(route);
    for (const run of runs.upright) {
      for (const other of runsAcross(run, level)) {
        if (hopsOver(other, run, true)) affected.add(other.route);
      }
    }
    for (const run of runs.level) {
      for (const other of runsAcross(run, upright)) {
        if (hopsOver(other, run, false)) affected.add(other.route);
      }
    }
  }
  return affected;
}

export const straightRunsOf = oncePerRecord((route: Route): StraightRuns => {
  const upright: StraightRun[] = [];
  const level: StraightRun[] = [];
  for (let i = 1; i < route.length; i++) {
    const a = route[i - 1] as Point;
    const b = route[i] as Point;
    if (isUpright(a, b)) upright.push(straightRun(route, a.x, [a.y, b.y]));
    else if (isLevel(a, b)) level.push(straightRun(route, a.y, [a.x, b.x]));
  }
  return { upright, level };
});

function straightRun(route: Route, at: number, [a, b]: [number, number]): StraightRun {
  return { route, at, start: Math.min(a, b), end: Math.max(a, b) };
}

function isUpright(a: Point, b: Point): boolean {
  return Math.abs(a.x - b.x) < 0.5;
}

function isLevel(a: Point, b: Point): boolean {
  return Math.abs(a.y - b.y) < 0.5;
}

/** Where a run hops over others, along the run: one hop over those at the same place. */
function hopsOf(own: StraightRun, { upright, level }: StraightRuns, isLevelRun: boolean): RunHops {
  const hops: number[] = [];
  for (const other of runsAcross(own, isLevelRun ? upright : level)) {
    if (other.route === own.route || !hopsOver(own, other, isLevelRun)) continue;
    if (hops.at(-1) !== other.at) hops.push(other.at);
  }
  return hops;
}

/**
 * Which of two runs that cross makes the hop. A level wire hops over an upright one; only where it
 * has no room for that does the upright one hop.
 */
function hopsOver(own: StraightRun, other: StraightRun, isLevelRun: boolean): boolean {
  return hopFits(other.at, own) && (isLevelRun || !hopFits(own.at, other));
}

/** `others` run the other way, and stand in the order of their places. */
function runsAcross(own: StraightRun, others: readonly StraightRun[]): StraightRun[] {
  const across: StraightRun[] = [];
  for (let i = firstBeyond(others, own.start + END_MARGIN); i < others.length; i++) {
    const other = others[i] as StraightRun;
    if (other.at >= own.end - END_MARGIN) break;
    if (own.at > other.start + END_MARGIN && own.at < other.end - END_MARGIN) across.push(other);
  }
  return across;
}

function firstBeyond(runs: readonly StraightRun[], value: number): number {
  let low = 0;
  let high = runs.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((runs[middle] as StraightRun).at > value) high = middle;
    else low = middle + 1;
  }
  return low;
}

function hopFits(at: number, { start, end }: { start: number; end: number }): boolean {
  return at - HOP_RADIUS > start + END_MARGIN && at + HOP_RADIUS < end - END_MARGIN;
}

// ── Path text ────────────────────────────────────────────────────────────────

/** `route` is the whole route when only a part of it is drawn: no wire hops over itself. */
export function wirePathData(
  points: readonly Point[],
  crossed: StraightRuns = nothingCrossed,
  route: Route = points,
): string {
  const hops = routeHops(points, crossed, route);
  const latest = latestTexts.get(points);
  if (latest?.hops.every((run, i) => isSameRun(run, hops[i]))) return latest.text;
  const text = pathText(points, hops);
  latestTexts.set(points, { hops, text });
  return text;
}

/** Routes stay the same lists until they change, and so do most of their texts. */
const latestTexts = new WeakMap<readonly Point[], { hops: readonly RunHops[]; text: string }>();

/** The places of the hops along a run. */
type RunHops = readonly number[];

const noHops: RunHops = [];

/** Of each run from point to point. */
function routeHops(points: readonly Point[], crossed: StraightRuns, route: Route): RunHops[] {
  return points.slice(1).map((b, i) => {
    const a = points[i] as Point;
    if (crossed === nothingCrossed) return noHops;
    if (isUpright(a, b)) return hopsOf(straightRun(route, a.x, [a.y, b.y]), crossed, false);
    if (isLevel(a, b)) return hopsOf(straightRun(route, a.y, [a.x, b.x]), crossed, true);
    return noHops;
  });
}

function isSameRun(a: RunHops, b: RunHops | undefined): boolean {
  return a.length === b?.length && a.every((at, i) => at === b[i]);
}

function pathText(points: readonly Point[], hops: readonly RunHops[]): string {
  const [first] = points;
  if (!first || points.length < 2) return "";
  let path = `M ${first.x} ${first.y}`;
  let current = first;
  for (let i = 1; i < points.length; i++) {
    const corner = points[i] as Point;
    const next = points[i + 1];
    const radius = next ? cornerRadius(current, corner, next) : 0;
    const isRound = next && radius > 0.5;
    const end = isRound ? pointToward(corner, current, radius) : corner;
    path += straightPath(current, end, hops[i - 1] ?? noHops);
    current = end;
    if (!isRound) continue;
    current = pointToward(corner, next, radius);
    path += ` Q ${corner.x} ${corner.y} ${current.x} ${current.y}`;
  }
  return path;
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

/** Hops bulge upward on level wires and to the right on upright ones, whichever way they run. */
function straightPath(from: Point, to: Point, hops: RunHops): string {
  if (hops.length === 0) return ` L ${to.x} ${to.y}`;
  const isLevelRun = isLevel(from, to);
  const start = isLevelRun ? from.x : from.y;
  const end = isLevelRun ? to.x : to.y;
  const forward = Math.sign(end - start);
  const pointAt = (place: number) => (isLevelRun ? `${place} ${from.y}` : `${from.x} ${place}`);

  let path = "";
  let drawn = start;
  for (const hop of hops.toSorted((a, b) => forward * (a - b))) {
    const rest = { start: Math.min(drawn, end), end: Math.max(drawn, end) };
    if (!hopFits(hop, rest)) continue;
    drawn = hop + forward * HOP_RADIUS;
    const radii = `${HOP_RADIUS} ${HOP_RADIUS}`;
    const sweep = forward > 0 ? 1 : 0;
    path += ` L ${pointAt(hop - forward * HOP_RADIUS)} A ${radii} 0 0 ${sweep} ${pointAt(drawn)}`;
  }
  return `${path} L ${to.x} ${to.y}`;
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

interface RunOrientation {
  vertical: boolean;
  downward: boolean;
}

/** How the route runs where it comes nearest to the point. */
export function segmentOrientationNear(points: readonly Point[], point: Point): RunOrientation {
  let orientation = { vertical: false, downward: false };
  let shortest = Number.POSITIVE_INFINITY;
  for (let i = 1; i < points.length; i++) {
    const a = points[i - 1] as Point;
    const b = points[i] as Point;
    const away = distanceToRun(point, a, b);
    if (away >= shortest) continue;
    shortest = away;
    orientation = { vertical: isUpright(a, b) && !isLevel(a, b), downward: b.y > a.y };
  }
  return orientation;
}

function distanceToRun(point: Point, a: Point, b: Point): number {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const squaredLength = dx * dx + dy * dy;
  const along = (point.x - a.x) * dx + (point.y - a.y) * dy;
  const share = squaredLength === 0 ? 0 : clamp(along / squaredLength, 0, 1);
  return distance(point, { x: a.x + dx * share, y: a.y + dy * share });
}
