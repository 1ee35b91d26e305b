import type { RoutingGrid } from "./routingGrid";

interface BendSearch {
  start: number;
  target: number;
  /** Whether the route arrives at its target from the left (1) or from the right (-1). */
  arrival: 1 | -1;
}

/**
 * How many bends a route still needs at least, by point: first for all points while it runs level,
 * then for all while it runs upright. Null when no route leads to the target.
 *
 * Found from the target outward: all points that are seen from it straight against the arrival
 * need none, those seen from there square to it need one, and so on. Points further off than the
 * start are not counted out; they all get the number of the start. The list holds until the next
 * search.
 */
export function bendsToTarget(
  grid: RoutingGrid,
  { start, target, arrival }: BendSearch,
): Uint8Array | null {
  const { xs, ys, blockedAlongX, blockedAlongY } = grid;
  const width = xs.length;
  const pointCount = width * ys.length;
  if (bends.length < 2 * pointCount) {
    bends = new Uint8Array(4 * pointCount);
    queue = new Int32Array(4 * pointCount);
  }
  bends.fill(UNKNOWN, 0, 2 * pointCount);
  let queued = 0;

  // Labels a run up to the next obstacle, or to where another run has passed with fewer bends.
  const label = (state: number, step: number, count: number) => {
    const isLevel = state < pointCount;
    const blocked = isLevel ? blockedAlongX : blockedAlongY;
    const offset = isLevel ? 0 : pointCount;
    let point = state - offset;
    while (true) {
      const edge = step > 0 ? point : point + step;
      // Outside of the grid there is no edge, which counts as blocked.
      if (blocked[edge] !== 0) return;
      point += step;
      if (bends[point + offset] !== UNKNOWN) return;
      bends[point + offset] = count;
      queue[queued++] = point + offset;
    }
  };

  bends[target] = 0;
  queue[queued++] = target;
  label(target, -arrival, 0);
  for (let next = 0; next < queued; next++) {
    if (bends[start] !== UNKNOWN) break;
    const state = queue[next] as number;
    const count = Math.min((bends[state] as number) + 1, UNKNOWN - 1);
    const isLevel = state < pointCount;
    const crossing = isLevel ? state + pointCount : state - pointCount;
    if (bends[crossing] === UNKNOWN) {
      bends[crossing] = count;
      queue[queued++] = crossing;
    }
    const step = isLevel ? width : 1;
    label(crossing, step, count);
    label(crossing, -step, count);
  }

  const most = bends[start] as number;
  if (most === UNKNOWN) return null;
  for (let i = 0; i < 2 * pointCount; i++) if (bends[i] === UNKNOWN) bends[i] = most;
  return bends;
}

const UNKNOWN = 255;

/**
 * Room to work in, kept from search to search: to make new lists would take longer than most
 * searches. Each one overwrites what the last has left, and reads none of it.
 */
let bends = new Uint8Array(0);
let queue = new Int32Array(0);
