import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { Point } from "../../../foundations/model/scene";
import { type Area, isSameRoute, overlaps, TOLERANCE } from "./areas";
import { type Borders, bordersOf, movedSince } from "./routeObstacles";
import {
  costThrough,
  type FoundRoute,
  hasSameReach,
  type RouteEnds,
  type RouteRequest,
  searchRoute,
} from "./wireRouter";

/**
 * Routes that were searched before. A page is routed anew with every change, but most of its wires
 * find the same obstacles on their way.
 *
 * They are kept by the places they join and not by a record: wires under the hand and stubs of flags
 * are new records with every step of a drag, and undo brings old places back. No answer depends on
 * what is kept: a route only serves again where a new search would find the very same one.
 */

interface KnownRoute extends FoundRoute {
  /** The obstacles among which it was last found to hold. */
  foundAmong: Borders;
}

/** By their ends, newest first; those that were asked for last stand at the end. */
const knownRoutes = new Map<string, readonly KnownRoute[]>();
let storedRoutes = 0;
const MOST_STORED_ROUTES = 20_000;
const MOST_ROUTES_PER_KEY = 16;

/** Always answers a route, if need be one through the obstacles. */
export function routeWire(request: RouteRequest): readonly Point[] {
  return cachedRoute(request, Number.POSITIVE_INFINITY) ?? [request.ends.from, request.ends.to];
}

/** Null when every route costs more than the limit. The points are shared: change a copy. */
export function cachedRoute(request: RouteRequest, limit: number): readonly Point[] | null {
  const { ends, obstacles, snap, zones = [] } = request;
  const borders = bordersOf(obstacles);
  const known = knownEnds(ends);
  // While a wire stays at its place, its route is at hand.
  const isAsUsual = snap && zones.length === 0;
  const { latest } = known;
  if (isAsUsual && latest?.points && latest.cost <= limit && isValid(latest, request, borders)) {
    return latest.points;
  }

  const key = isAsUsual ? known.key : routeKey(known.key, request);
  let routes: readonly KnownRoute[] = knownRoutes.get(key) ?? [];
  // Where nothing was found, that only tells of routes within the limit of that search.
  let route = routes.find(
    (each) => (each.points || limit <= each.limit) && isValid(each, request, borders),
  );
  if (!route) {
    const latestCost = routes.find(({ cost }) => Number.isFinite(cost))?.cost ?? request.likelyCost;
    const found = searchRoute(request, limit, latestCost);
    const { cost, windows, isCheapestOfAll } = found;
    const points = samePoints(routes, found.points);
    // Named one by one: what is added to a spread record makes it several times as slow to read.
    route = { points, cost, limit, windows, isCheapestOfAll, foundAmong: borders };
    routes = [route, ...routes].slice(0, MOST_ROUTES_PER_KEY);
  }
  keepRoutes(key, routes);
  if (isAsUsual) known.latest = route;
  return route.points && route.cost <= limit ? route.points : null;
}

/** The same list as before where a search changed nothing: all that hangs on the route then holds. */
function samePoints(
  routes: readonly KnownRoute[],
  points: readonly Point[] | null,
): readonly Point[] | null {
  const known = routes.find((route) => points && route.points && isSameRoute(route.points, points));
  return known?.points ?? points;
}

/** Whether a new search would look at the same windows and find the same there. */
function isValid(route: KnownRoute, request: RouteRequest, borders: Borders): boolean {
  if (route.foundAmong === borders) return true;
  const window = route.windows.at(-1);
  if (!window) return true;
  const isExact = areWhole(route.foundAmong) && areWhole(borders);
  // A drag moves one device: most wires only need to know that it is none of those around them.
  for (const box of movedSince(route.foundAmong, borders)) {
    if (overlaps(box, window) && !(isExact && isTooFar(box, route, request))) return false;
  }
  if (!route.isCheapestOfAll && !hasSameReach(route, request)) return false;
  // The next question is then only what has moved since this one.
  route.foundAmong = borders;
  return true;
}

/** Off the grid, rounding errors choose between equal ways, and these hang on far devices too. */
const areWhole = oncePerRecord((borders: Borders) => borders.every(Number.isInteger));

/** Whether each way that leads there costs more than the route, or than the limit of its search. */
function isTooFar(
  box: Area,
  { points, cost, limit }: KnownRoute,
  { ends, snap }: RouteRequest,
): boolean {
  return costThrough(box, ends, snap) > (points ? cost : limit) + TOLERANCE;
}

function keepRoutes(key: string, routes: readonly KnownRoute[]): void {
  storedRoutes += routes.length - (knownRoutes.get(key)?.length ?? 0);
  knownRoutes.delete(key);
  knownRoutes.set(key, routes);
  for (const [oldest, { length }] of knownRoutes) {
    if (storedRoutes <= MOST_STORED_ROUTES) break;
    knownRoutes.delete(oldest);
    storedRoutes -= length;
  }
}

function routeKey(key: string, { snap, zones = [] }: RouteRequest): string {
  const costs = zones.map(
    ({ x0, y0, x1, y1, vertical, cost }) => `,${x0},${y0},${x1},${y1},${vertical},${cost}`,
  );
  return `${key},${snap}${costs.join("")}`;
}

interface KnownEnds {
  key: string;
  /** The route that they had last, with snapping on and no zones. */
  latest: KnownRoute | null;
}

/** Most wires ask again with the same record, and so need not write their key anew. */
const knownEnds = oncePerRecord((ends: RouteEnds): KnownEnds => {
  const { from, to, fromSide, toSide, fromStub, toStub } = ends;
  const key = `${from.x},${from.y},${to.x},${to.y},${fromSide},${toSide},${fromStub},${toStub}`;
  return { key, latest: null };
});
