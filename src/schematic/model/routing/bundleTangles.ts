import type { Point } from "../../../foundations/model/scene";
import { type Area, areaBetween } from "./areas";
import { LaidRuns } from "./nudging/sharedLines";
import { apartAlone, type NudgedWire, type PageSurroundings } from "./nudging/wireNudging";

type Route = readonly Point[];

/**
 * How often wires cross or lie on top of each other once they are set apart, as if no others were on
 * the page
 */
export function tanglesIn(
  wires: readonly NudgedWire[],
  routes: readonly Route[],
  page: PageSurroundings,
): number {
  const apart = apartAlone(
    wires.map((wire, i) => ({ wire, points: routes[i] as Route })),
    page,
  );
  const laid = new LaidRuns();
  laid.layAll(wires, apart);
  return laid.sharing.size + crossingsOf(apart);
}

function crossingsOf(routes: readonly Route[]): number {
  const runs = routes.flatMap(runsOf);
  const upright = runs.filter(({ x0, x1 }) => x0 === x1);
  const level = runs.filter(({ y0, y1 }) => y0 === y1);
  return level.reduce((sum, { x0, x1, y0: y }) => {
    const crossed = upright.filter((run) => run.x0 > x0 && run.x0 < x1 && run.y0 < y && run.y1 > y);
    return sum + crossed.length;
  }, 0);
}

function runsOf(route: Route): Area[] {
  return route.slice(1).map((b, i) => areaBetween(route[i] as Point, b));
}
