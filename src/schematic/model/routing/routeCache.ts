import type { Point } from "../../../foundations/model/scene";
import { type Area, isSameArea, overlaps } from "./areas";
import { obstacleState } from "./routeObstacles";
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
  /** The borders of all obstacles in the last window. */
  seen: readonly number[];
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
  const key = routeKey(request);
  let route = findValidRoute(knownRoutes.get(key) ?? [], request, limit);
  if (!route) {
    const found = searchRoute(request, limit);
    const window = found.windows.at(-1);
    const seen = window ? bordersIn(window, request.obstacles) : [];
    route = { ...found, seen, validFor: obstacleState(request.obstacles).id };
    storeRoute(key, route);
  }
  return route.points && route.cost <= limit ? route.points : null;
}

/** A route for which a new search would look at the same windows and find the same there. */
function findValidRoute(
  routes: readonly KnownRoute[],
  request: RouteRequest,
  limit: number,
): KnownRoute | undefined {
  const { obstacles } = request;
  const { id, before, moved } = obstacleState(obstacles);
  let view: { window: Area; seen: readonly number[] } | null = null;
  for (const route of routes) {
    if (!route.points && limit > route.limit) continue;
    if (route.validFor === id) return route;
    const window = route.windows.at(-1);
    if (!window) return route;

    // A drag moves one device: most wires only need to know that it is none of those around them.
    const isUntouched = route.validFor === before && !moved.some((box) => overlaps(box, window));
    if (!isUntouched) {
      if (!view || !isSameArea(view.window, window)) {
        view = { window, seen: bordersIn(window, obstacles) };
      }
      if (!isSameList(view.seen, route.seen)) continue;
    }
    if (!route.isCheapestOfAll && !hasSameReach(route, request)) continue;
    route.validFor = id;
    return route;
  }
  return undefined;
}

/** The borders of all obstacles that reach into the window. */
function bordersIn(window: Area, obstacles: readonly Area[]): number[] {
  const borders: number[] = [];
  for (const box of obstacles) {
    if (overlaps(box, window)) borders.push(box.x0, box.y0, box.x1, box.y1);
  }
  return borders;
}

function isSameList(a: readonly number[], b: readonly number[]): boolean {
  if (a.length !== b.length) return false;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) return false;
  return true;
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

function routeKey({ ends, snap, zones = [] }: RouteRequest): string {
  let key = keysOfEnds.get(ends);
  if (!key) {
    const { from, to, fromSide, toSide, fromStub, toStub } = ends;
    key = `${from.x},${from.y},${to.x},${to.y},${fromSide},${toSide},${fromStub},${toStub}`;
    keysOfEnds.set(ends, key);
  }
  if (snap && zones.length === 0) return key;
  const costs = zones.map(
    ({ x0, y0, x1, y1, vertical, cost }) => `,${x0},${y0},${x1},${y1},${vertical},${cost}`,
  );
  return `${key},${snap}${costs.join("")}`;
}

const keysOfEnds = new WeakMap<RouteEnds, string>();
