import type { Point } from "../../../../foundations/model/scene";
import { type Area, areaBetween, extentOf, holds, meetsAny, TOLERANCE } from "../areas";
import { type ChangedField, entersObstacle, type ObstacleField } from "../freeChannels";
import { type Coordinates, pointsOf, signOf } from "./routeRuns";

/** A route before and after its runs have moved. */
interface MovedRoute {
  /** Its first and its last run stay so long where there is room. */
  wire: { reach: number };
  route: Coordinates;
  moved: Coordinates;
  clear: ClearRoute | null;
}

/** A moved route that was in order, and where. */
export interface ClearRoute {
  moved: Coordinates;
  extent: Area;
}

/** No run may turn round or vanish, and none may enter an obstacle on its way. */
export function keepsShape(change: MovedRoute, { field, moves }: ChangedField): boolean {
  const { route, moved, clear } = change;
  if (clear?.moved === moved && !meetsAny(moves, clear.extent)) return true;
  change.clear = null;
  if (moved !== route && !hasSameTurns(route, moved)) return false;
  const points = pointsOf(moved);
  if (!isWayClear(points, change.wire.reach, field)) return false;
  change.clear = { moved, extent: extentOf(points.map((point) => areaBetween(point, point))) };
  return true;
}

function hasSameTurns(before: Coordinates, after: Coordinates): boolean {
  for (let i = 2; i < after.length; i++) {
    const step = (after[i] as number) - (after[i - 2] as number);
    const oldStep = (before[i] as number) - (before[i - 2] as number);
    if (signOf(step) !== signOf(oldStep)) return false;
  }
  return true;
}

/** Stubs don't count, nor do devices so close that they cover the end of one. */
export function isWayClear(points: readonly Point[], reach: number, field: ObstacleField): boolean {
  const way = [...points];
  const [from, afterFrom] = way;
  const [beforeTo, to] = way.slice(-2);
  if (!from || !afterFrom || !beforeTo || !to) return true;
  const start = stubEnd(from, afterFrom, reach);
  const end = stubEnd(to, beforeTo, reach);
  way[0] = start;
  way[way.length - 1] = end;
  const coversAnEnd = (box: Area) => holds(box, start) || holds(box, end);
  return way.every((point, i) => {
    const run = areaBetween(way[i - 1] ?? point, point);
    const hasLength = run.x1 - run.x0 + run.y1 - run.y0 > TOLERANCE;
    return !hasLength || !entersObstacle(field, run, coversAnEnd);
  });
}

/** So far along the run from its jack, or at its other end. */
function stubEnd(jack: Point, turn: Point, length: number): Point {
  const run = Math.abs(turn.x - jack.x) + Math.abs(turn.y - jack.y);
  if (run <= length) return turn;
  const share = length / run;
  return { x: jack.x + (turn.x - jack.x) * share, y: jack.y + (turn.y - jack.y) * share };
}
