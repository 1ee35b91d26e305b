import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { Point } from "../../../foundations/model/scene";
import type { Area } from "../routing/areas";

/** Where wires cross, and which of them hops over the other. */

/** As wide as it can be where wires run side by side on the grid. */
export const hopRadius = 4;
/** Of a run, at each end, where it neither crosses nor hops. */
export const endMargin = 0.5;

export type Route = readonly Point[];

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

export function isUpright(a: Point, b: Point): boolean {
  return Math.abs(a.x - b.x) < 0.5;
}

export function isLevel(a: Point, b: Point): boolean {
  return Math.abs(a.y - b.y) < 0.5;
}

/** The places along a run where it hops over others. */
export type RunHops = readonly number[];

const noHops: RunHops = [];

/** Of each run from point to point; `route` is the whole route, as no wire hops over itself. */
export function routeHops(
  points: readonly Point[],
  crossed: StraightRuns,
  route: Route,
): RunHops[] {
  return points.slice(1).map((b, i) => {
    const a = points[i] as Point;
    if (isUpright(a, b)) return hopsOf(straightRun(route, a.x, [a.y, b.y]), crossed, false);
    if (isLevel(a, b)) return hopsOf(straightRun(route, a.y, [a.x, b.x]), crossed, true);
    return noHops;
  });
}

function hopsOf(own: StraightRun, { upright, level }: StraightRuns, isLevelRun: boolean): RunHops {
  const hops: number[] = [];
  for (const other of runsAcross(own, isLevelRun ? upright : level)) {
    if (other.route === own.route || !hopsOver(own, other, isLevelRun)) continue;
    if (hops.at(-1) !== other.at) hops.push(other.at);
  }
  return hops;
}

/** A level wire hops over an upright one, unless only the upright one has room for that. */
function hopsOver(own: StraightRun, other: StraightRun, isLevelRun: boolean): boolean {
  const [level, upright] = isLevelRun ? [own, other] : [other, own];
  const levelHops = hopFits(upright.at, level) || !hopFits(level.at, upright);
  return levelHops === isLevelRun;
}

/** Whether other routes cross the given one there, or hop over it. */
export function isCrossedIn(
  { x0, y0, x1, y1 }: Area,
  route: Route,
  { upright, level }: StraightRuns,
): boolean {
  const isLevelRun = x1 - x0 > y1 - y0;
  const [others, start, end, low, high] = isLevelRun
    ? [upright, x0, x1, y0, y1]
    : [level, y0, y1, x0, x1];
  for (let i = firstBeyond(others, start - hopRadius); i < others.length; i++) {
    const other = others[i] as StraightRun;
    if (other.at >= end + hopRadius) return false;
    if (other.route !== route && other.start < high && other.end > low) return true;
  }
  return false;
}

/** `others` run the other way, and stand in the order of their places. */
function runsAcross(own: StraightRun, others: readonly StraightRun[]): StraightRun[] {
  const across: StraightRun[] = [];
  for (let i = firstBeyond(others, own.start + endMargin); i < others.length; i++) {
    const other = others[i] as StraightRun;
    if (other.at >= own.end - endMargin) break;
    if (own.at > other.start + endMargin && own.at < other.end - endMargin) across.push(other);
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
  return at - hopRadius > start + endMargin && at + hopRadius < end - endMargin;
}
