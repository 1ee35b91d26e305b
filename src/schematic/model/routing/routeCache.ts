import type { Point } from "../../../foundations/model/scene";
import type { Area } from "./areas";
import { isUntouched, type ObstacleState, obstacleState } from "./routeObstacles";
import {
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
  /** The borders of all obstacles; those in the last window count. */
  borders: Float64Array;
  /** The obstacles for which the route was last found to hold; see `obstacleState`. */
  validFor: number;
}

/** By their ends, newest first. */
const knownRoutes = new Map<string, KnownRoute[]>();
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
  const state = obstacleState(obstacles);
  const known = knownEnds(ends);
  // While a wire stays at its place, its route is at hand.
  const isAsUsual = snap && zones.length === 0;
  const { latest } = known;
  if (isAsUsual && latest?.points && latest.cost <= limit && isValid(latest, request, state)) {
    return latest.points;
  }

  const key = isAsUsual ? known.key : routeKey(known.key, request);
  const routes = knownRoutes.get(key) ?? [];
  let route = routes.find(
    (each) => (each.points || limit <= each.limit) && isValid(each, request, state),
  );
  if (!route) {
    const latestCost = routes.find(({ cost }) => Number.isFinite(cost))?.cost;
    const found = searchRoute(request, limit, latestCost);
    const points = samePoints(routes[0]?.points, found.points);
    route = { ...found, points, borders: state.borders, validFor: state.id };
    storeRoute(key, route);
  }
  if (isAsUsual) known.latest = route;
  return route.points && route.cost <= limit ? route.points : null;
}

/** The same list as before where a search changed nothing: all that hangs on the route then holds. */
function samePoints<Points extends readonly Point[] | null>(
  before: Points | undefined,
  points: Points,
): Points {
  const isSame =
    before?.length === points?.length &&
    before?.every(({ x, y }, i) => x === points?.[i]?.x && y === points[i]?.y);
  return before && isSame ? before : points;
}

/** Whether a new search would look at the same windows and find the same there. */
function isValid(route: KnownRoute, request: RouteRequest, state: ObstacleState): boolean {
  if (route.validFor === state.id) return true;
  const window = route.windows.at(-1);
  if (!window) return true;
  // A drag moves one device: most wires only need to know that it is none of those around them.
  const isSeen =
    isUntouched(window, route.validFor, state) || hasSameView(window, state.borders, route.borders);
  if (!isSeen || !(route.isCheapestOfAll || hasSameReach(route, request))) return false;
  route.validFor = state.id;
  return true;
}

/** Whether the same obstacles reach into the window, in the same order. */
function hasSameView(window: Area, borders: Float64Array, others: Float64Array): boolean {
  let i = nextInside(window, borders, 0);
  let j = nextInside(window, others, 0);
  while (i < borders.length && j < others.length) {
    for (let edge = 0; edge < 4; edge++) if (borders[i + edge] !== others[j + edge]) return false;
    i = nextInside(window, borders, i + 4);
    j = nextInside(window, others, j + 4);
  }
  return i >= borders.length && j >= others.length;
}

function nextInside({ x0, y0, x1, y1 }: Area, borders: Float64Array, start: number): number {
  let i = start;
  for (; i < borders.length; i += 4) {
    const reachesAcross = (borders[i] as number) < x1 && (borders[i + 2] as number) > x0;
    if (reachesAcross && (borders[i + 1] as number) < y1 && (borders[i + 3] as number) > y0) break;
  }
  return i;
}

function storeRoute(key: string, route: KnownRoute): void {
  if (storedRoutes >= MOST_STORED_ROUTES) {
    knownRoutes.clear();
    storedRoutes = 0;
  }
  const others = knownRoutes.get(key) ?? [];
  knownRoutes.set(key, [route, ...others].slice(0, MOST_ROUTES_PER_KEY));
  storedRoutes++;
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

const knownEndsByRecord = new WeakMap<RouteEnds, KnownEnds>();

function knownEnds(ends: RouteEnds): KnownEnds {
  let known = knownEndsByRecord.get(ends);
  if (!known) {
    const { from, to, fromSide, toSide, fromStub, toStub } = ends;
    const key = `${from.x},${from.y},${to.x},${to.y},${fromSide},${toSide},${fromStub},${toStub}`;
    known = { key, latest: null };
    knownEndsByRecord.set(ends, known);
  }
  return known;
}
