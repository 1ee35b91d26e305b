import type { Point } from "../../../foundations/model/scene";
import { type Area, areaBetween, TOLERANCE } from "./areas";
import { type GridContent, lowerBound, type RoutingGrid, routingGrid } from "./routingGrid";
import { SearchHeap } from "./searchHeap";

/**
 * The cheapest path on the routing grid. A bend costs as much as 42 units of length: a wire makes
 * a detour of that length to save one.
 */
export const bendCost = 42;

/**
 * Costs are counted in ten-millionths of a unit, of which one is added for each unit of length and
 * of distance from the line of the target. So all sums are whole numbers, and ways of equal cost
 * compare as equal however many grid lines cross them: no wire jumps because a far device moved.
 */
const SCALE = 1e7;
const BEND = bendCost * SCALE;
/** Devices that stand off the grid bring rounding errors. */
const COST_TOLERANCE = 0.01;

interface GridSearch extends GridContent {
  /** Routes leave and arrive level: 1 to the right, -1 to the left. */
  startHeading: 1 | -1;
  endHeading: 1 | -1;
  /** Dearer paths are not looked for. */
  limit: number;
}

interface FoundPath {
  /** All grid points on the way, also those where it goes straight on. */
  path: Point[];
  cost: number;
}

/**
 * A path that costs no more than `likelyCost` lies close around its ends, so that a small part of
 * the grid is enough to find it. The answer is the same for every guess.
 */
export function gridSearch(
  search: GridSearch,
  likelyCost = simplestCost(search),
): FoundPath | null {
  const limit = Math.min(search.limit, likelyCost);
  const found = cheapestPath(search, limit);
  return found || limit >= search.limit ? found : cheapestPath(search, search.limit);
}

/** Of a path with two bends between ends with nothing in their way, as most wires have it. */
function simplestCost({ from, to }: GridSearch): number {
  const dx = Math.abs(from.x - to.x);
  const dy = Math.abs(from.y - to.y);
  return dx + dy + 2 * bendCost + (2 * dx * dy) / SCALE;
}

/** Null when no route leads to the target within the limit. */
function cheapestPath(search: GridSearch, limit: number): FoundPath | null {
  const reach = reachOf(search, limit);
  if (!reach) return null;
  const grid = routingGrid(search, reach);
  const start = pointIndex(grid, search.from);
  const target = pointIndex(grid, search.to);
  // No route leads back along its own stubs.
  grid.blockedAlongX[search.startHeading > 0 ? start - 1 : start] = 1;
  grid.blockedAlongX[search.endHeading > 0 ? target : target - 1] = 1;
  const bends = bendsToTarget(grid, target);
  if (bends[2 * start] === UNREACHED) return null;
  const goal = cheapestGoal({ grid, bends, start, target }, limit * SCALE);
  return goal && { path: pathTo(grid, goal.state), cost: goal.cost / SCALE };
}

const UNREACHED = 0xffff;

/** How many bends a route still makes at least, by state: found from the target outward, run by run. */
function bendsToTarget(grid: RoutingGrid, target: number): Uint16Array {
  const { xs, ys, blockedAlongX, blockedAlongY } = grid;
  const bends = new Uint16Array(2 * xs.length * ys.length).fill(UNREACHED);
  const reached: number[] = [];
  const addRun = (from: number, count: number) => {
    const isUpright = from & 1;
    const [width, blocked] = isUpright ? [xs.length, blockedAlongY] : [1, blockedAlongX];
    bends[from] = count;
    reached.push(from);
    for (const step of [width, -width]) {
      for (let state = from; blocked[(state >> 1) + Math.min(step, 0)] === 0; ) {
        state += 2 * step;
        if (bends[state] !== UNREACHED) break;
        bends[state] = count;
        reached.push(state);
      }
    }
  };
  addRun(2 * target, 0);
  for (const state of reached) {
    const turned = state ^ 1;
    if (bends[turned] === UNREACHED) addRun(turned, (bends[state] as number) + 1);
  }
  return bends;
}

/**
 * The part of the window that a path can touch without costing more than the limit. Null when even
 * the shortest one costs more.
 */
function reachOf({ from, to, window }: GridSearch, limit: number): Area | null {
  const span = areaBetween(from, to);
  const slack = limit - (span.x1 - span.x0) - (span.y1 - span.y0);
  if (slack < -2 * TOLERANCE) return null;
  // Whoever leaves the span has to come back, and begins and ends level.
  const aside = Math.max(0, slack - 2 * bendCost) / 2 + TOLERANCE;
  const above = Math.max(0, slack - 4 * bendCost) / 2 + TOLERANCE;
  return {
    x0: Math.max(window.x0, span.x0 - aside),
    y0: Math.max(window.y0, span.y0 - above),
    x1: Math.min(window.x1, span.x1 + aside),
    y1: Math.min(window.y1, span.y1 + above),
  };
}

function pointIndex({ xs, ys }: RoutingGrid, { x, y }: Point): number {
  return lowerBound(ys, y) * xs.length + lowerBound(xs, x);
}

/** A state is a point of the grid and whether the route arrives there level (0) or upright (1). */
interface SearchRun {
  grid: RoutingGrid;
  /** See `bendsToTarget`. */
  bends: Uint16Array;
  start: number;
  target: number;
}

interface Goal {
  state: number;
  cost: number;
}

/**
 * Room to work in, kept from search to search: to make new lists would take longer than most
 * searches. Each one overwrites what the last has left, and reads none of it.
 */
let costs = new Float64Array(0);
let parents = new Int32Array(0);
const open = new SearchHeap();

function beginAt(firstState: number, pointCount: number): void {
  if (costs.length < 2 * pointCount) {
    costs = new Float64Array(4 * pointCount);
    parents = new Int32Array(4 * pointCount);
  }
  costs.fill(Number.POSITIVE_INFINITY, 0, 2 * pointCount);
  costs[firstState] = 0;
  parents[firstState] = -1;
  open.clear();
  open.push(firstState, 0, 0);
}

/** One long loop: it runs some hundred thousand times for a page, and calls would slow it down. */
function cheapestGoal({ grid, bends, start, target }: SearchRun, limit: number): Goal | null {
  const { xs, ys, blockedAlongX, blockedAlongY, extraAlongX, extraAlongY } = grid;
  const width = xs.length;
  const pointCount = width * ys.length;
  const targetX = xs[target % width] as number;
  const targetY = ys[(target / width) | 0] as number;

  beginAt(2 * start, pointCount);

  let goal = -1;
  let goalCost = Number.POSITIVE_INFINITY;
  while (open.leastPriority < goalCost) {
    const entry = open.pop();
    if (entry < 0) break;
    const state = open.stateOf(entry);
    const cost = open.costOf(entry);
    const isOutdated = cost > (costs[state] as number) + COST_TOLERANCE;
    if (isOutdated) continue;

    const point = state >> 1;
    const isUpright = state & 1;
    // Arrived; a wire that comes from above or below bends once more, into its stub.
    if (point === target) {
      const total = isUpright ? cost + BEND : cost;
      if (total < goalCost) {
        goal = state;
        goalCost = total;
      }
      continue;
    }

    const cameFrom = (parents[state] as number) >> 1;
    const row = (point / width) | 0;
    const x = xs[point - row * width] as number;
    const y = ys[row] as number;
    // To the right, to the left, down and up.
    for (let next = 0; next < 4; next++) {
      const isLevel = next < 2;
      const step = (isLevel ? 1 : width) * (next & 1 ? -1 : 1);
      const edge = step > 0 ? point : point + step;
      // Outside of the grid there is no edge, which counts as blocked.
      if ((isLevel ? blockedAlongX : blockedAlongY)[edge] !== 0) continue;

      const nextPoint = point + step;
      if (nextPoint === cameFrom) continue;
      const nextRow = isLevel ? row : row + (next & 1 ? -1 : 1);
      const nextX = xs[nextPoint - nextRow * width] as number;
      const nextY = ys[nextRow] as number;
      const length = Math.abs(nextX - x) + Math.abs(nextY - y);
      const fromTargetLine = Math.abs(isLevel ? y - targetY : x - targetX);
      const extra = (isLevel ? extraAlongX : extraAlongY)?.[edge] ?? 0;
      const nextCost =
        cost +
        length * (1 + extra) * SCALE +
        (isLevel === (isUpright === 0) ? 0 : BEND) +
        fromTargetLine * length;
      const nextState = 2 * nextPoint + (isLevel ? 0 : 1);
      if (nextCost >= (costs[nextState] as number) - COST_TOLERANCE) continue;

      const dx = Math.abs(nextX - targetX);
      const dy = Math.abs(nextY - targetY);
      const straight = nextCost + (dx + dy) * SCALE;
      if (straight + (bends[nextState] as number) * BEND > limit + COST_TOLERANCE) continue;

      costs[nextState] = nextCost;
      parents[nextState] = state;
      open.push(nextState, nextCost, dx > 0 && dy > 0 ? straight + BEND : straight);
    }
  }
  return goal < 0 ? null : { state: goal, cost: goalCost };
}

function pathTo({ xs, ys }: RoutingGrid, goal: number): Point[] {
  const path: Point[] = [];
  for (let state = goal; state >= 0; state = parents[state] as number) {
    const point = state >> 1;
    const row = Math.floor(point / xs.length);
    path.push({ x: xs[point - row * xs.length] as number, y: ys[row] as number });
  }
  return path.reverse();
}
