import type { Point } from "../../../foundations/model/scene";
import { schematicGrid, snapValue } from "../geometry/jackPositions";
import { outwardSign } from "../geometry/jackSides";
import type { Side } from "../wires/connectionRules";
import { gridSearch } from "./gridSearch";
import { wireStub } from "./routeObstacles";
import { type CostZone, type Obstacle, TOLERANCE } from "./routingGrid";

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

function faceEachOther({ from, to, fromSide, toSide }: RouteEnds): boolean {
  return fromSide !== toSide && (to.x - from.x) * outwardSign(fromSide) > 0;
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
    fromTip: { x: from.x + outwardSign(fromSide) * fromStub, y: from.y },
    toTip: { x: to.x + outwardSign(toSide) * toStub, y: to.y },
  };
}

/** The length of both stubs together. */
export function stubLength(ends: RouteEnds, snap: boolean): number {
  const { fromStub, toStub } = fittedStubs(ends, snap);
  return fromStub + toStub;
}

// ── Search ───────────────────────────────────────────────────────────────────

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

interface SearchWindow extends Obstacle {
  /** Whether it held everything: only then did the search see all ways. */
  isWhole: boolean;
}

export interface Surroundings {
  obstacles: readonly Obstacle[];
  snap: boolean;
}

export interface RouteRequest extends Surroundings {
  ends: RouteEnds;
  zones?: readonly CostZone[];
}

const FIRST_WINDOW_MARGIN = 140;
const WINDOW_GROWTH = 4;
const WHOLE_WINDOW_MARGIN = 14;
/** The last of them is larger than any page: only damaged positions get there. */
const MOST_WINDOWS = 12;

export function searchRoute(request: RouteRequest, limit: number): FoundRoute {
  const { ends, obstacles, snap, zones = [] } = request;
  const { from, to } = ends;
  if (isStraightWayFree(ends, obstacles, snap)) {
    const window = { ...spanOf(from, to), isWhole: false };
    window.y0 -= 1;
    window.y1 += 1;
    const cost = Math.abs(to.x - from.x);
    const points = [from, to];
    return { points, cost, limit, windows: [window], isCheapestOfAll: true };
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
        startHeading: outwardSign(ends.fromSide),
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
        return { points, cost: found.cost, limit, windows, isCheapestOfAll };
      }
      if (isWhole || cheapestOutside > limit) break;
      margin *= WINDOW_GROWTH;
    }
  }

  // Walled in: a line through the obstacles shows at least what is wired to what.
  const points = limit < Number.POSITIVE_INFINITY ? null : dogLeg(ends, { fromTip, toTip }, snap);
  const cost = Number.POSITIVE_INFINITY;
  return { points, cost, limit, windows, isCheapestOfAll: false };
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

/** Whether the windows of a search still hold, or still lack, everything that is in the way. */
export function hasSameReach(
  { windows }: FoundRoute,
  { ends, obstacles, snap }: RouteRequest,
): boolean {
  const { fromTip, toTip } = stubTips(ends, snap);
  const blocking = obstacles.filter((box) => !holdsTip(box, { from: fromTip, to: toTip }));
  return windows.every((window) => window.isWhole === coversAll(window, blocking));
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
