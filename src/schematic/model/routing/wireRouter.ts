import type { Point } from "../../../foundations/model/scene";
import { outwardSign } from "../geometry/jackSides";
import { gridFloor, schematicGrid, snapValue } from "../geometry/schematicGrid";
import type { Side } from "../wires/connectionRules";
import { type Area, areaBetween, holds, TOLERANCE } from "./areas";
import { bendCost, gridSearch } from "./gridSearch";
import { type Borders, bordersOf, wireStub } from "./routeObstacles";
import { type CostZone, withoutStubRoom } from "./routingGrid";

/**
 * The route of one wire: a short level stub out of each jack, and the cheapest way between the
 * tips of the stubs that runs through no device and no label.
 *
 *   ┌────────┐ stub
 *   │ device ●─────┐
 *   └────────┘     │         stub ┌────────┐
 *                  └──────────────● device │
 *                                 └────────┘
 */

export interface RouteEnds {
  from: Point;
  to: Point;
  fromSide: Side;
  toSide: Side;
  fromStub: number;
  toStub: number;
}

export interface Surroundings {
  obstacles: readonly Area[];
  snap: boolean;
}

export interface RouteRequest extends Surroundings {
  ends: RouteEnds;
  zones?: readonly CostZone[];
  /** Of the route, if there is a good guess: it makes no difference to the answer. */
  likelyCost?: number;
}

/** A route, and what its search had to look at. */
export interface FoundRoute {
  /** Null when every route costs more than the limit. */
  points: readonly Point[] | null;
  cost: number;
  limit: number;
  windows: readonly SearchWindow[];
  /** Set where no way outside of the first window can be cheaper, whatever stands there. */
  isCheapestOfAll: boolean;
}

/** The part of the page that a search looks at. */
interface SearchWindow extends Area {
  /** Whether it held everything: only then did the search see all ways. */
  isWhole: boolean;
}

/**
 * `latestCost` is what the route between these ends cost before, if there was one. It tells where
 * to look first and makes no difference to the answer.
 */
export function searchRoute(request: RouteRequest, limit: number, latestCost = 0): FoundRoute {
  const { ends, obstacles, snap, zones = [] } = request;
  const tips = stubTips(ends, snap);
  if (isStraightWayFree(ends, tips, obstacles)) return straightRoute(ends, limit);

  const borders = bordersOf(obstacles);
  const startHeading = outwardSign(ends.fromSide);
  const endHeading = ends.toSide === "right" ? -1 : 1;
  const windows: SearchWindow[] = [];
  let likelyCost = latestCost || undefined;
  /** The dearest route that one of the windows passed over could have confirmed. */
  let mostConfirmable = 0;
  for (const window of growingWindows(tips, borders, snap)) {
    windows.push(window);
    const cheapestOutside = shortestDetour(window, tips);
    // A route as dear as the latest one would have to be confirmed in a larger window.
    if (!window.isWhole && cheapestOutside < Math.min(latestCost, limit)) {
      mostConfirmable = cheapestOutside;
      continue;
    }
    const found = gridSearch(
      { from: tips.from, to: tips.to, startHeading, endHeading, window, borders, zones, limit },
      likelyCost,
    );
    const isCheapest = found !== null && found.cost <= cheapestOutside + TOLERANCE;
    const isAccepted = found !== null && (window.isWhole || isCheapest);
    // There is none in here, and whatever leads further costs too much.
    if (!found && cheapestOutside > limit) break;
    // Only a route that the smaller windows could not have confirmed shows that they don't count.
    const isSure =
      mostConfirmable === 0 || (isAccepted && found.cost > mostConfirmable + 2 * TOLERANCE);
    if (!isSure) return searchRoute(request, limit);
    if (isAccepted) {
      const points = simplifyPolyline([ends.from, ...found.path, ends.to]);
      const isCheapestOfAll = isCheapest && windows.length === 1;
      return { points, cost: found.cost, limit, windows, isCheapestOfAll };
    }
    if (cheapestOutside > limit) break;
    likelyCost = found?.cost;
  }

  // Walled in: a line through the obstacles shows at least what is wired to what.
  const points = limit < Number.POSITIVE_INFINITY ? null : routeThroughAll(ends, tips, snap);
  return { points, cost: Number.POSITIVE_INFINITY, limit, windows, isCheapestOfAll: false };
}

// ── Stubs ────────────────────────────────────────────────────────────────────

/** Where the stubs end and the search begins. */
interface Tips {
  from: Point;
  to: Point;
}

export function stubTips(ends: RouteEnds, snap: boolean): Tips {
  const { from, to, fromSide, toSide } = ends;
  const { fromStub, toStub } = fittedStubs(ends, snap);
  return {
    from: { x: from.x + outwardSign(fromSide) * fromStub, y: from.y },
    to: { x: to.x + outwardSign(toSide) * toStub, y: to.y },
  };
}

/** The length of both stubs together. */
export function stubLength(ends: RouteEnds, snap: boolean): number {
  const { fromStub, toStub } = fittedStubs(ends, snap);
  return fromStub + toStub;
}

/** The lengths of both stubs: jacks that face each other closely share the gap. */
function fittedStubs(ends: RouteEnds, snap: boolean): { fromStub: number; toStub: number } {
  const { from, to, fromStub, toStub } = ends;
  const gap = Math.abs(to.x - from.x);
  if (!faceEachOther(ends) || fromStub + toStub <= gap) return { fromStub, toStub };
  const longest = snap ? Math.max(schematicGrid, gridFloor(gap / 2)) : Math.max(1, gap / 2);
  return { fromStub: Math.min(fromStub, longest), toStub: Math.min(toStub, longest) };
}

function faceEachOther({ from, to, fromSide, toSide }: RouteEnds): boolean {
  return fromSide !== toSide && (to.x - from.x) * outwardSign(fromSide) > 0;
}

/** A device that stands so close that it covers the tip of a stub can't be gone round. */
function holdsTip(box: Area, { from, to }: Tips): boolean {
  return holds(box, from) || holds(box, to);
}

// ── Straight across ──────────────────────────────────────────────────────────

function isStraightWayFree(ends: RouteEnds, tips: Tips, obstacles: readonly Area[]): boolean {
  const { from, to } = ends;
  if (Math.abs(from.y - to.y) > TOLERANCE || !faceEachOther(ends)) return false;
  const { x0, x1, y0: y } = areaBetween(from, to);
  const inLine = obstacles.filter((box) => box.y0 < y - TOLERANCE && box.y1 > y + TOLERANCE);
  return !inLine.some((each) => {
    const box = withoutStubRoom(each, [tips.from, tips.to]);
    const stub = box === each ? wireStub : schematicGrid;
    return box && box.x0 < x1 - stub - TOLERANCE && box.x1 > x0 + stub + TOLERANCE;
  });
}

function straightRoute({ from, to }: RouteEnds, limit: number): FoundRoute {
  const { x0, y0, x1, y1 } = areaBetween(from, to);
  // A line has no inside that an obstacle could reach into, so its window is a little higher.
  const window = { x0, y0: y0 - 1, x1, y1: y1 + 1, isWhole: false };
  return { points: [from, to], cost: x1 - x0, limit, windows: [window], isCheapestOfAll: true };
}

// ── Windows ──────────────────────────────────────────────────────────────────

const FIRST_WINDOW_MARGIN = 140;
const WINDOW_GROWTH = 4;
const WHOLE_WINDOW_MARGIN = 14;
/** The last of them is larger than any page: only damaged positions get there. */
const MOST_WINDOWS = 12;

/**
 * Most routes stay near the straight way between their ends, so the search begins there. The last
 * window holds everything.
 */
function* growingWindows(tips: Tips, borders: Borders, snap: boolean): Generator<SearchWindow> {
  const { from, to } = tips;
  const isPlaced = [from.x, from.y, to.x, to.y].every(Number.isFinite);
  let margin = FIRST_WINDOW_MARGIN;
  for (let count = 0; isPlaced && count < MOST_WINDOWS; count++) {
    const window = windowAround(tips, margin, snap);
    // Named one by one, as windows are read often; see `cachedRoute`.
    const { x0, y0, x1, y1 } = window;
    const isWhole = coversAll(window, borders, tips);
    yield { x0, y0, x1, y1, isWhole };
    if (isWhole) return;
    margin *= WINDOW_GROWTH;
  }
}

function windowAround({ from, to }: Tips, margin: number, snap: boolean): Area {
  const { x0, y0, x1, y1 } = areaBetween(from, to);
  const step = snap ? schematicGrid : 0;
  return {
    x0: floorTo(step, x0 - margin),
    y0: floorTo(step, y0 - margin),
    x1: ceilTo(step, x1 + margin),
    y1: ceilTo(step, y1 + margin),
  };
}

function floorTo(step: number, value: number): number {
  return step === 0 ? value : Math.floor(value / step) * step;
}

function ceilTo(step: number, value: number): number {
  return step === 0 ? value : Math.ceil(value / step) * step;
}

/** Whether a window holds everything that a route has to go round. */
function coversAll(window: Area, borders: Borders, tips: Tips): boolean {
  const left = window.x0 + WHOLE_WINDOW_MARGIN;
  const top = window.y0 + WHOLE_WINDOW_MARGIN;
  const right = window.x1 - WHOLE_WINDOW_MARGIN;
  const bottom = window.y1 - WHOLE_WINDOW_MARGIN;
  for (let i = 0; i < borders.length; i += 4) {
    const x0 = borders[i] as number;
    const y0 = borders[i + 1] as number;
    const x1 = borders[i + 2] as number;
    const y1 = borders[i + 3] as number;
    if (x0 >= left && y0 >= top && x1 <= right && y1 <= bottom) continue;
    if (!holdsTip({ x0, y0, x1, y1 }, tips)) return false;
  }
  return true;
}

/** Whether the windows of a search still hold, or still lack, everything that is in the way. */
export function hasSameReach(
  { windows }: FoundRoute,
  { ends, obstacles, snap }: RouteRequest,
): boolean {
  const tips = stubTips(ends, snap);
  const borders = bordersOf(obstacles);
  return windows.every((window) => window.isWhole === coversAll(window, borders, tips));
}

/**
 * The length of the shortest way that touches the border of the window. A cheaper one inside is
 * the cheapest of all.
 *
 *   ┌──┌────────┐──┐
 *   │  │        │  │
 *   │ from      │  │
 *   │           to │
 *   └──────────────┘
 */
function shortestDetour({ x0, y0, x1, y1 }: Area, { from, to }: Tips): number {
  const dx = Math.abs(from.x - to.x);
  const dy = Math.abs(from.y - to.y);
  return Math.min(
    from.x - x0 + (to.x - x0) + dy,
    x1 - from.x + (x1 - to.x) + dy,
    from.y - y0 + (to.y - y0) + dx,
    y1 - from.y + (y1 - to.y) + dx,
  );
}

/** What a way that enters an area costs at least. */
export function costThrough({ x0, y0, x1, y1 }: Area, ends: RouteEnds, snap: boolean): number {
  const { from, to } = stubTips(ends, snap);
  const span = areaBetween(from, to);
  const aside = Math.max(0, x0 - span.x1, span.x0 - x1);
  const above = Math.max(0, y0 - span.y1, span.y0 - y1);
  // Whoever leaves the span has to come back, and begins and ends level.
  const bends = above > 0 ? 4 : aside > 0 ? 2 : 0;
  return span.x1 - span.x0 + span.y1 - span.y0 + 2 * (aside + above) + bends * bendCost;
}

// ── Lines ────────────────────────────────────────────────────────────────────

/** Whatever stands there. */
export function directRoute(ends: RouteEnds, snap: boolean): Point[] {
  return routeThroughAll(ends, stubTips(ends, snap), snap);
}

function routeThroughAll({ from, to }: RouteEnds, tips: Tips, snap: boolean): Point[] {
  const x = snapValue((tips.from.x + tips.to.x) / 2, snap);
  const bends = [
    { x, y: tips.from.y },
    { x, y: tips.to.y },
  ];
  return simplifyPolyline([from, tips.from, ...bends, tips.to, to]);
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
