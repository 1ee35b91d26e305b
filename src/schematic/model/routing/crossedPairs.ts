import type { Point } from "../../../foundations/model/scene";
import { type Area, holds, TOLERANCE } from "./areas";
import { laneWidth } from "./crowdedGaps";
import { entersObstacle, type ObstacleField } from "./freeChannels";
import { differences, keepByPlace } from "./keptByPlace";
import { sortedAnew } from "./sortedLists";

/**
 * Two wires that cross over to each other's row, as with left and right exchanged: whichever turns
 * first, one of them arrives on a row on which the other still leaves. It goes round by a step.
 *
 *   ──┐ ┌──        ──┐ ┌──
 *     │ │      →     └─┼─┐
 *   ──┴─┴──        ────┘ └──
 */

type Route = readonly Point[];

interface StepSurroundings {
  field: ObstacleField;
  /** Whether the route at this place in the list may change. */
  isMovable: (index: number) => boolean;
}

export function stepRoundCrossedWires(
  routes: readonly Route[],
  { field, isMovable }: StepSurroundings,
): Route[] {
  const stepped = [...routes];
  const latest = ({ route, isFirst }: JackRun) =>
    jackRuns(stepped[route] as Route, route).find((run) => run.isFirst === isFirst);
  const goRound = (run: JackRun, other: JackRun): boolean => {
    const route = isMovable(run.route) ? routeBehind(run, other, { routes: stepped, field }) : null;
    if (route) stepped[run.route] = route;
    return route !== null;
  };
  for (const [first, second] of crossedPairs(routes)) {
    const a = latest(first);
    const b = latest(second);
    // The step of another pair may have parted these too.
    if (!a || !b || !overtake(a, b)) continue;
    if (!goRound(a, b)) goRound(b, a);
  }
  return stepped;
}

/** The level run between a jack and the first bend. */
interface JackRun {
  /** Place in the list of routes. */
  route: number;
  isFirst: boolean;
  jack: Point;
  turn: Point;
}

function crossedPairs(routes: readonly Route[]): [JackRun, JackRun][] {
  const runs = jackRunsByRow(routes);
  const pairs: [JackRun, JackRun][] = [];
  runs.forEach((run, i) => {
    for (let j = i + 1; j < runs.length; j++) {
      const next = runs[j] as JackRun;
      if (next.jack.y - run.jack.y >= laneWidth - TOLERANCE) break;
      if (next.route !== run.route && overtake(run, next)) pairs.push([run, next]);
    }
  });
  return pairs;
}

const jackRunsOf = keepByPlace(jackRuns);
let latestRuns: readonly (readonly JackRun[])[] = [];
let latestByRow: readonly JackRun[] = [];

/** Only the runs of routes that have changed are sorted in anew. */
function jackRunsByRow(routes: readonly Route[]): readonly JackRun[] {
  const runs = jackRunsOf(routes);
  const { gone, come } = differences(latestRuns, runs);
  latestRuns = runs;
  latestByRow = sortedAnew(
    latestByRow,
    { gone: new Set(gone.flat()), come: come.flat() },
    (a, b) => a.jack.y - b.jack.y || a.route - b.route || Number(b.isFirst) - Number(a.isFirst),
  );
  return latestByRow;
}

function jackRuns(route: Route, index: number): JackRun[] {
  const [first, second] = route;
  const [beforeLast, last] = route.slice(-2);
  if (route.length < 4 || !first || !second || !beforeLast || !last) return [];
  const runs = [
    { route: index, isFirst: true, jack: first, turn: second },
    { route: index, isFirst: false, jack: last, turn: beforeLast },
  ];
  return runs.filter(({ jack, turn }) => Math.abs(jack.y - turn.y) <= TOLERANCE);
}

/** Whether runs from opposite sides reach past each other. */
function overtake(a: JackRun, b: JackRun): boolean {
  const left = a.jack.x < b.jack.x ? a : b;
  const right = left === a ? b : a;
  return (
    left.jack.x < right.turn.x - TOLERANCE &&
    left.turn.x < right.jack.x - TOLERANCE &&
    left.turn.x > right.turn.x + TOLERANCE
  );
}

/** The route of a run with a step round the other run; null where there is no room for one. */
function routeBehind(
  run: JackRun,
  other: JackRun,
  { routes, field }: { routes: readonly Route[]; field: ObstacleField },
): Route | null {
  const route = routes[run.route] as Route;
  const others = routes.filter((_, i) => i !== run.route);
  const toJack = run.isFirst ? route.toReversed() : route;
  const stepped = stepBehind(toJack, other.turn.x, (line) => isFree(line, others, field));
  return stepped && run.isFirst ? stepped.reverse() : stepped;
}

/** The route with a step just before its last row, which it then enters behind the other's bend. */
function stepBehind(
  route: Route,
  otherX: number,
  isFreeLine: (line: Area & { jack: Point }) => boolean,
): Point[] | null {
  const [before, turn, jack] = route.slice(-3) as [Point, Point, Point];
  const height = before.y - turn.y;
  if (Math.abs(height) < 2 * laneWidth - TOLERANCE) return null;
  const y = turn.y + Math.sign(height) * laneWidth;
  const side = Math.sign(jack.x - turn.x);
  for (const distance of [2 * laneWidth, laneWidth]) {
    const x = otherX + side * distance;
    if ((jack.x - x) * side < 2 * laneWidth - TOLERANCE) continue;
    const level = { x0: Math.min(turn.x, x), y0: y, x1: Math.max(turn.x, x), y1: y, jack };
    const upright = { x0: x, y0: Math.min(y, jack.y), x1: x, y1: Math.max(y, jack.y), jack };
    if (!isFreeLine(level) || !isFreeLine(upright)) continue;
    return [...route.slice(0, -2), { x: turn.x, y }, { x, y }, { x, y: jack.y }, jack];
  }
  return null;
}

/** Nothing stands in the way of the line, and no wire runs along it. */
function isFree(
  { jack, ...line }: Area & { jack: Point },
  others: readonly Route[],
  field: ObstacleField,
): boolean {
  if (entersObstacle(field, line, (box) => holds(box, jack))) return false;
  const isUpright = line.x0 === line.x1;
  return !others.some((route) =>
    route.some((a, i) => {
      const b = route[i + 1];
      if (!b || Math.abs(isUpright ? a.x - b.x : a.y - b.y) > TOLERANCE) return false;
      const room = laneWidth - TOLERANCE;
      const [roomX, roomY] = isUpright ? [room, -TOLERANCE] : [-TOLERANCE, room];
      return (
        Math.min(a.x, b.x) < line.x1 + roomX &&
        Math.max(a.x, b.x) > line.x0 - roomX &&
        Math.min(a.y, b.y) < line.y1 + roomY &&
        Math.max(a.y, b.y) > line.y0 - roomY
      );
    }),
  );
}
