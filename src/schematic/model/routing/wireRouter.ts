import type { Point } from "../../../foundations/model/scene";
import { schematicGrid, snapValue } from "../geometry/jackPositions";
import type { Side } from "../wires/connectionRules";
import { gridSearch } from "./gridSearch";
import { isSameBox, obstacleState, wireStub } from "./routeObstacles";
import { type CostZone, type Obstacle, overlaps, TOLERANCE } from "./routingGrid";

/**
 * The route of one wire: a short level stub out of each jack, and the cheapest way between the
 * tips of the stubs that runs through no device and no label.
 */

export interface RouteEnds {
  from: Point;
  to: Point;
  fromSide: Side;
  toSide: Side;
  fromStub: number;
  toStub: number;
}

// ── Stubs ────────────────────────────────────────────────────────────────────

function heading(side: Side): 1 | -1 {
  return side === "right" ? 1 : -1;
}

function faceEachOther({ from, to, fromSide, toSide }: RouteEnds): boolean {
  return fromSide !== toSide && (to.x - from.x) * heading(fromSide) > 0;
}

/** The lengths of both stubs: jacks that face each other closely share the gap. */
function fittedStubs(ends: RouteEnds, snap: boolean): { fromStub: number; toStub: number } {
  const { from, to, fromStub, toStub } = ends;
  const gap = Math.abs(to.x - from.x);
  if (!faceEachOther(ends) || fromStub + toStub <= gap) return { fromStub, toStub };
  const longest = snap
    ? Math.max(schematicGrid, Math.floor(gap / 2 / schematicGrid) * schematicGrid)
    : Math.max(1, gap / 2);
  return { fromStub: Math.min(fromStub, longest), toStub: Math.min(toStub, longest) };
}

export function stubTips(ends: RouteEnds, snap: boolean): { fromTip: Point; toTip: Point } {
  const { from, to, fromSide, toSide } = ends;
  const { fromStub, toStub } = fittedStubs(ends, snap);
  return {
    fromTip: { x: from.x + heading(fromSide) * fromStub, y: from.y },
    toTip: { x: to.x + heading(toSide) * toStub, y: to.y },
  };
}

/** The length of both stubs together. */
export function stubLength(ends: RouteEnds, snap: boolean): number {
  const { fromStub, toStub } = fittedStubs(ends, snap);
  return fromStub + toStub;
}

// ── Search ───────────────────────────────────────────────────────────────────

/** A route with all that it depended on. */
interface FoundRoute {
  /** Null when every route costs more than the limit. */
  points: readonly Point[] | null;
  cost: number;
  limit: number;
  windows: readonly SearchWindow[];
  /** Set where no way outside of the first window can be cheaper, whatever stands there. */
  isCheapestOfAll: boolean;
  /** The borders of all obstacles in the last window. */
  seen: readonly number[];
  /** The obstacles for which the route was last found to hold; see `obstacleState`. */
  validFor: number;
}

interface SearchWindow extends Obstacle {
  /** Whether it held everything: only then did the search see all ways. */
  isWhole: boolean;
}

export interface RouteRequest {
  ends: RouteEnds;
  obstacles: readonly Obstacle[];
  snap: boolean;
  zones?: readonly CostZone[];
}

const FIRST_WINDOW_MARGIN = 140;
const WINDOW_GROWTH = 4;
const WHOLE_WINDOW_MARGIN = 14;
/** The last of them is larger than any page: only damaged positions get there. */
const MOST_WINDOWS = 12;

function searchRoute(request: RouteRequest, limit: number): FoundRoute {
  const { ends, obstacles, snap, zones = [] } = request;
  const { from, to } = ends;
  if (isStraightWayFree(ends, obstacles, snap)) {
    const window = { ...spanOf(from, to), isWhole: false };
    window.y0 -= 1;
    window.y1 += 1;
    const cost = Math.abs(to.x - from.x);
    const points = [from, to];
    return foundRoute(obstacles, { points, cost, limit, windows: [window], isCheapestOfAll: true });
  }

  const { fromTip, toTip } = stubTips(ends, snap);
  const windows: SearchWindow[] = [];
  const tips = { from: fromTip, to: toTip };
  const isPlaced = [from.x, from.y, to.x, to.y].every(Number.isFinite);
  if (isPlaced) {
    const blocking = obstacles.filter((box) => !holdsTip(box, tips));
    let margin = FIRST_WINDOW_MARGIN;
    while (windows.length < MOST_WINDOWS) {
      const window = searchWindow(tips, margin, snap);
      const isWhole = coversAll(window, blocking);
      windows.push({ ...window, isWhole });
      const found = gridSearch({
        ...tips,
        startHeading: heading(ends.fromSide),
        endHeading: ends.toSide === "right" ? -1 : 1,
        window,
        obstacles: blocking,
        zones,
        limit,
      });
      const cheapestOutside = detourBound(window, tips);
      const isCheapest = found !== null && found.cost <= cheapestOutside + TOLERANCE;
      if (found && (isWhole || isCheapest)) {
        const points = simplifyPolyline([from, ...found.path, to]);
        const isCheapestOfAll = isCheapest && windows.length === 1;
        return foundRoute(obstacles, { points, cost: found.cost, limit, windows, isCheapestOfAll });
      }
      if (isWhole || cheapestOutside > limit) break;
      margin *= WINDOW_GROWTH;
    }
  }

  // Walled in: a line through the obstacles shows at least what is wired to what.
  const points = limit < Number.POSITIVE_INFINITY ? null : dogLeg(ends, { fromTip, toTip }, snap);
  const cost = Number.POSITIVE_INFINITY;
  return foundRoute(obstacles, { points, cost, limit, windows, isCheapestOfAll: false });
}

function foundRoute(
  obstacles: readonly Obstacle[],
  route: Omit<FoundRoute, "seen" | "validFor">,
): FoundRoute {
  const window = route.windows.at(-1);
  const seen = window ? bordersIn(window, obstacles) : [];
  return { ...route, seen, validFor: obstacleState(obstacles).id };
}

interface Tips {
  from: Point;
  to: Point;
}

function isStraightWayFree(
  ends: RouteEnds,
  obstacles: readonly Obstacle[],
  snap: boolean,
): boolean {
  const { from, to } = ends;
  if (Math.abs(from.y - to.y) > TOLERANCE || !faceEachOther(ends)) return false;
  const { fromTip, toTip } = stubTips(ends, snap);
  const { x0, x1, y0: y } = spanOf(from, to);
  return !obstacles.some(
    (box) =>
      box.y0 < y - TOLERANCE &&
      box.y1 > y + TOLERANCE &&
      box.x0 < x1 - wireStub &&
      box.x1 > x0 + wireStub &&
      !holdsTip(box, { from: fromTip, to: toTip }),
  );
}

/** A device that stands so close that it covers the tip of a stub can't be gone round. */
function holdsTip(box: Obstacle, { from, to }: Tips): boolean {
  return holds(box, from) || holds(box, to);
}

export function holds(box: Obstacle, { x, y }: Point): boolean {
  return (
    x > box.x0 + TOLERANCE &&
    x < box.x1 - TOLERANCE &&
    y > box.y0 + TOLERANCE &&
    y < box.y1 - TOLERANCE
  );
}

function spanOf(a: Point, b: Point): Obstacle {
  return {
    x0: Math.min(a.x, b.x),
    y0: Math.min(a.y, b.y),
    x1: Math.max(a.x, b.x),
    y1: Math.max(a.y, b.y),
  };
}

function searchWindow({ from, to }: Tips, margin: number, snap: boolean): Obstacle {
  const { x0, y0, x1, y1 } = spanOf(from, to);
  const floor = (value: number) =>
    snap ? Math.floor(value / schematicGrid) * schematicGrid : value;
  const ceil = (value: number) => (snap ? Math.ceil(value / schematicGrid) * schematicGrid : value);
  return {
    x0: floor(x0 - margin),
    y0: floor(y0 - margin),
    x1: ceil(x1 + margin),
    y1: ceil(y1 + margin),
  };
}

function coversAll(window: Obstacle, blocking: readonly Obstacle[]): boolean {
  return blocking.every(
    (box) =>
      box.x0 >= window.x0 + WHOLE_WINDOW_MARGIN &&
      box.y0 >= window.y0 + WHOLE_WINDOW_MARGIN &&
      box.x1 <= window.x1 - WHOLE_WINDOW_MARGIN &&
      box.y1 <= window.y1 - WHOLE_WINDOW_MARGIN,
  );
}

/** The length of the shortest way that leaves the window: a cheaper one inside is the best of all. */
function detourBound({ x0, y0, x1, y1 }: Obstacle, { from, to }: Tips): number {
  const dx = Math.abs(from.x - to.x);
  const dy = Math.abs(from.y - to.y);
  return Math.min(
    from.x - x0 + (to.x - x0) + dy,
    x1 - from.x + (x1 - to.x) + dy,
    from.y - y0 + (to.y - y0) + dx,
    y1 - from.y + (y1 - to.y) + dx,
  );
}

function dogLeg(
  { from, to }: RouteEnds,
  { fromTip, toTip }: { fromTip: Point; toTip: Point },
  snap: boolean,
): Point[] {
  const x = snapValue((fromTip.x + toTip.x) / 2, snap);
  return simplifyPolyline([from, fromTip, { x, y: fromTip.y }, { x, y: toTip.y }, toTip, to]);
}

/** Drops repeated points, and those where the line does not turn aside. */
export function simplifyPolyline(points: readonly Point[]): Point[] {
  const kept: Point[] = [];
  for (const point of points) {
    const last = kept.at(-1);
    if (last && isSame(last.x, point.x) && isSame(last.y, point.y)) continue;
    while (kept.length > 1 && isInLine(kept.at(-2) as Point, kept.at(-1) as Point, point)) {
      kept.pop();
    }
    kept.push(point);
  }
  return kept;
}

function isInLine(a: Point, b: Point, c: Point): boolean {
  return (isSame(a.x, b.x) && isSame(b.x, c.x)) || (isSame(a.y, b.y) && isSame(b.y, c.y));
}

function isSame(a: number, b: number): boolean {
  return Math.abs(a - b) <= TOLERANCE;
}

// ── Cache ────────────────────────────────────────────────────────────────────

/**
 * Routes by their ends, newest first. A page is routed anew on every change, but most of its wires
 * find the same obstacles on their way as before.
 */
const knownRoutes = new Map<string, FoundRoute[]>();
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
    route = searchRoute(request, limit);
    storeRoute(key, route);
  }
  return route.points && route.cost <= limit ? route.points : null;
}

/** A route for which a new search would look at the same windows and find the same there. */
function findValidRoute(
  routes: readonly FoundRoute[],
  request: RouteRequest,
  limit: number,
): FoundRoute | undefined {
  const { obstacles } = request;
  const { id, before, moved } = obstacleState(obstacles);
  let view: { window: Obstacle; seen: readonly number[] } | null = null;
  for (const route of routes) {
    if (!route.points && limit > route.limit) continue;
    if (route.validFor === id) return route;
    const window = route.windows.at(-1);
    if (!window) return route;

    // A drag moves one device: most wires only need to know that it is none of those around them.
    const isUntouched = route.validFor === before && !moved.some((box) => overlaps(box, window));
    if (!isUntouched) {
      if (!view || !isSameBox(view.window, window)) {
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
function bordersIn(window: Obstacle, obstacles: readonly Obstacle[]): number[] {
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

/** Whether the same windows as before hold everything that is in the way. */
function hasSameReach(route: FoundRoute, { ends, obstacles, snap }: RouteRequest): boolean {
  const { fromTip, toTip } = stubTips(ends, snap);
  const blocking = obstacles.filter((box) => !holdsTip(box, { from: fromTip, to: toTip }));
  return route.windows.every((window) => window.isWhole === coversAll(window, blocking));
}

function storeRoute(key: string, route: FoundRoute): void {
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
