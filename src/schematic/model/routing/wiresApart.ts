import { keepValues, oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { Id, Point } from "../../../foundations/model/scene";
import { type Area, areaBetween, extentOf, holds, overlaps } from "./areas";
import { type CrowdedGap, laneWidth } from "./crowdedGaps";
import { gridSearch } from "./gridSearch";
import { type LaidRun, LaidRuns, narrowGaps } from "./nudging/sharedLines";
import { type DeviceJacks, jacksOfOthers, otherJacks, passesJack } from "./passedJacks";
import { bordersOf, wireStub } from "./routeObstacles";
import type { CostZone } from "./routingGrid";
import { simplifyPolyline } from "./wireRouter";

/**
 * Some wires still lie on top of each other when all have taken their lanes: a run at a jack can't
 * leave its row, and a lane may be free along one part of a run only. One of them then goes round
 * the other, if need be past others: a crossing can be read, a wire on top of another can't.
 *
 *   ──┐ ┌──        ──┐ ┌──
 *     │ │      →     └─┼─┐
 *   ──┴─┴──        ────┘ └──
 */
export function partWires(
  wires: readonly { key: Id; fixed: Route | null }[],
  routes: readonly Route[],
  room: PageRoom,
): RoutedPage {
  const isFixed = ({ wire }: LaidRun) => Boolean(wires[wire]?.fixed);
  laid.layAll(wires, routes);
  if (laid.sharing.size === 0) return { paths: routes, crowded: [] };

  const paths = [...routes];
  const { nearObstacles: obstacles } = room;
  const page: SearchedPage = { distance: "near", obstacles, failures: 0 };
  for (let round = 0; round < MOST_ROUNDS; round++) {
    // Hand-made routes stay: the others make way for them.
    const moving = new Set(
      [...laid.sharing].filter((run) => !isFixed(run)).map(({ wire }) => wire),
    );
    for (const wire of [...moving].sort((a, b) => a - b)) {
      paths[wire] = clearOfOthers(wire, paths[wire] as Route, page);
    }
  }
  keepOffJacks(paths, routes, room);
  const crowded = [...laid.sharing].filter((run) => !isFixed(run));
  const keys = wires.map(({ key }) => key);
  return { paths, crowded: narrowGaps(crowded, { laid, keys, obstacles }) };
}

const laid = new LaidRuns();

export interface PageRoom {
  obstacles: readonly Area[];
  /** With less room around them: where a gap is narrow, wires may run closer by. */
  nearObstacles: readonly Area[];
  jacks: readonly DeviceJacks[];
}

/** Close by all devices, or at the usual distance from those at which a wire doesn't end, or from all */
type Distance = "near" | "offOthers" | "offAll";

interface SearchedPage {
  readonly distance: Distance;
  obstacles: readonly Area[];
  /** How many wires have found no other way. */
  failures: number;
}

export interface RoutedPage {
  /** In the order of the wires. */
  paths: readonly Route[];
  /** Gaps that are too narrow for their wires: some lie on top of each other. */
  crowded: readonly CrowdedGap[];
}

type Route = readonly Point[];

const MOST_ROUNDS = 2;
/** Of one wire. */
const MOST_DETOURS = 4;

function clearOfOthers(
  wire: number,
  route: Route,
  page: SearchedPage,
  isInTheWay = ({ shares }: LaidRun) => shares.size > 0,
): Route {
  let path = route;
  for (let detours = 0; detours < MOST_DETOURS; detours++) {
    const run = laid.of(wire).find(isInTheWay);
    const next = run && routeRoundOthers(path, run, page);
    if (!next) break;
    path = next;
    laid.lay(wire, path);
  }
  return path;
}

/**
 * Close by the devices there is nearly always a way round the others. But where it leads past jacks at
 * which the wire doesn't end, it keeps the usual distance if it can: from the devices that it has nothing
 * to do with, and then from its own.
 */
function keepOffJacks(
  paths: Route[],
  routes: readonly Route[],
  { obstacles, nearObstacles, jacks }: PageRoom,
): void {
  const offOthers: SearchedPage = { distance: "offOthers", obstacles, failures: 0 };
  const offAll: SearchedPage = { distance: "offAll", obstacles, failures: 0 };
  paths.forEach((path, wire) => {
    if (path === routes[wire]) return;
    const ends = [path[0], path.at(-1)] as Point[];
    keepOff(paths, wire, {
      jacks: jacksOfOthers(path, jacks),
      page() {
        // Both lists have the same order; labels of flags, at the end, are in the first alone.
        offOthers.obstacles = obstacles.map((box, i) =>
          ends.some((end) => holds(box, end)) ? (nearObstacles[i] ?? box) : box,
        );
        return offOthers;
      },
    });
    keepOff(paths, wire, { jacks: otherJacks(path, jacks), page: () => offAll });
  });
}

/** Leads the wire another way, if it passes one of the jacks and there is a way that passes none. */
function keepOff(
  paths: Route[],
  wire: number,
  { jacks, page }: { jacks: readonly DeviceJacks[]; page: () => SearchedPage },
): void {
  const isMisread = (run: LaidRun) => run.isUpright && passesJack(run, jacks);
  if (!laid.of(wire).some(isMisread)) return;
  const path = paths[wire] as Route;
  const farther = clearOfOthers(wire, path, page(), isMisread);
  const isClear = laid.of(wire).every((run) => run.shares.size === 0 && !isMisread(run));
  if (isClear) paths[wire] = farther;
  else laid.lay(wire, path);
}

// ── Round the others ─────────────────────────────────────────────────────────

/** How far a wire looks for another way: most find one close by. */
const MARGINS = [70, 560];
/** Where so many found none, the page has no room left: to look far for each would take seconds. */
const MOST_FAILURES = 12;
/**
 * A longer way costs more than it helps. To part two wires is worth more than to keep off a jack, and most
 * of all if that is one of another device.
 */
const MOST_EXTRA: Readonly<Record<Distance, number>> = { near: 3000, offOthers: 1200, offAll: 700 };

/** Null where there is no other way for the run. */
function routeRoundOthers(route: Route, run: LaidRun, page: SearchedPage): Route | null {
  const part = partAround(run, route, page);
  const corners = route.slice(part.start, part.end + 1).map((point) => areaBetween(point, point));
  for (const margin of page.failures < MOST_FAILURES ? MARGINS : MARGINS.slice(0, 1)) {
    const window = grown(extentOf(corners), margin, margin);
    const path = routeWithin(window, { wire: run.wire, route, ...part }, page);
    if (path) return path;
  }
  page.failures++;
  return null;
}

/** From the level run before it to the one after it that lie on no other wire. */
function partAround(
  { wire, index, isUpright }: LaidRun,
  route: Route,
  { distance, obstacles }: SearchedPage,
): { start: number; end: number } {
  const runs = laid.of(wire);
  const isShared = (i: number) => (runs[i]?.shares.size ?? 0) > 0;
  // A way that keeps its distance from devices can't begin or end beside one.
  const isClose = (corner: number) =>
    distance !== "near" && obstacles.some((box) => holds(box, route[corner] as Point));
  let first = index - (isUpright ? 1 : 2);
  while (first > 0 && (isShared(first) || isClose(first))) first -= 2;
  let last = index + (isUpright ? 1 : 2);
  while (last < runs.length - 1 && (isShared(last) || isClose(last + 1))) last += 2;
  return { start: Math.max(0, first), end: Math.min(runs.length, last + 1) };
}

const keepPath = keepValues<Route | null>();

function routeWithin(
  window: Area,
  { wire, route, start, end }: { wire: number; route: Route; start: number; end: number },
  { distance, obstacles }: SearchedPage,
): Route | null {
  const runsNearby = laid.runsIn(window, wire);
  const obstaclesNearby = obstacles.filter((box) => overlaps(box, window));
  // It is asked again in the second round, when other wires lie there.
  const key = `${distance} ${start} ${end} ${window.x0} ${runsNearby.length}`;
  return keepPath(laid.of(wire), { key, inputs: [...runsNearby, ...obstaclesNearby] }, () => {
    const [first, second] = route.slice(start) as [Point, Point];
    const [beforeLast, last] = route.slice(end - 1) as [Point, Point];
    const startHeading = second.x > first.x ? 1 : -1;
    const endHeading = last.x > beforeLast.x ? 1 : -1;
    const stub = distance === "offAll" ? wireStub : laneWidth;
    const atStart = start === 0 ? startHeading * stub : 0;
    const atEnd = end === route.length - 1 ? endHeading * stub : 0;
    const from = { x: first.x + atStart, y: first.y };
    const to = { x: last.x - atEnd, y: last.y };
    // Devices that nearly touch leave no way between them, and none leads through them.
    if (obstaclesNearby.some((box) => holds(box, from) || holds(box, to))) return null;
    const limit = Math.abs(from.x - to.x) + Math.abs(from.y - to.y) + MOST_EXTRA[distance];
    const zones = runsNearby.flatMap(zonesAround);
    const borders = bordersOf(obstaclesNearby);
    const search = { from, to, startHeading, endHeading, window, borders, zones, limit } as const;
    const found = gridSearch(search, limit);
    return (
      found && simplifyPolyline([...route.slice(0, start + 1), ...found.path, ...route.slice(end)])
    );
  });
}

/** No way leads along another wire. Close beside one it costs more, and so does each crossing. */
const zonesAround = oncePerRecord((run: LaidRun): CostZone[] => {
  const vertical = run.isUpright;
  const [besideX, besideY] = vertical ? [laneWidth, 0] : [0, laneWidth];
  return [
    // Longer than the run: two corners at one point look like a crossing.
    { ...grown(run, besideY, besideX), vertical, cost: Number.POSITIVE_INFINITY },
    { ...grown(run, besideX, besideY), vertical, cost: 0.25 },
    { ...grown(run, besideX, besideY), vertical: !vertical, cost: 1 },
  ];
});

function grown({ x0, y0, x1, y1 }: Area, dx: number, dy: number): Area {
  return { x0: x0 - dx, y0: y0 - dy, x1: x1 + dx, y1: y1 + dy };
}
