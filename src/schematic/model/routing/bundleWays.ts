import type { Point } from "../../../foundations/model/scene";
import { schematicGrid } from "../geometry/schematicGrid";
import { areaBetween } from "./areas";
import type { NudgedWire, PageSurroundings } from "./nudging/wireNudging";
import { routeWire } from "./routeCache";
import type { CostZone } from "./routingGrid";
import { type RouteEnds, simplifyPolyline } from "./wireRouter";

/** The ways that the wires between two devices could take together. */

export interface BundledWire extends NudgedWire {
  /** The same for all wires from one side of a device to one side of another */
  bundle: string;
  ends: RouteEnds;
}

type Route = readonly Point[];

/** A wire with fewer bends leaves no device on one side that others have on the other. */
export function goesRound(route: Route): boolean {
  return route.length >= 6;
}

/** One route for each: those that some wires take, and what is left when these are barred */
export function waysRound(
  wires: readonly BundledWire[],
  own: readonly Route[],
  { obstacles, snap }: PageSurroundings,
): readonly Route[] {
  const ways = new Map(own.filter(goesRound).map((route) => [wayOf(route), route]));
  const outer = [wires[0], wires.at(-1)] as BundledWire[];
  for (const way of [...ways.values()]) {
    const zones = [zoneAround(way)];
    for (const { ends } of outer) {
      const other = routeWire({ ends, obstacles, snap, zones });
      if (goesRound(other) && !ways.has(wayOf(other))) ways.set(wayOf(other), other);
    }
  }
  return [...ways.values()];
}

/** The corners that wires share on one way: the first and the last stand at their own jacks. */
function wayOf(route: Route): string {
  return route
    .slice(2, -2)
    .map(({ x, y }) => `${x},${y}`)
    .join(" ");
}

const ZONE_DEPTH = 10 * schematicGrid;
const ZONE_COST = 1000;

/** Around the run between its second and its third corner */
function zoneAround(route: Route): CostZone {
  const { x0, y0, x1, y1 } = areaBetween(route[2] as Point, route[3] as Point);
  const vertical = x0 === x1;
  const [dx, dy] = vertical ? [ZONE_DEPTH, 0] : [0, ZONE_DEPTH];
  return { x0: x0 - dx, y0: y0 - dy, x1: x1 + dx, y1: y1 + dy, vertical, cost: ZONE_COST };
}

/** All wires on one way: once but for those that go straight on, and once with these. */
export function routesAlong(
  way: Route,
  wires: readonly BundledWire[],
  own: readonly Route[],
): (readonly Route[])[] {
  const detours = wires.map((wire, i) => {
    const route = own[i] as Route;
    return goesRound(route) ? routeAlong(way, wire) : route;
  });
  return [detours, ...besideEachOther(way, wires)];
}

/**
 * Above or below a device, each on a lane of its own. Those that could go straight on make way for the
 * others too, which would have to cross them.
 */
function besideEachOther(way: Route, wires: readonly BundledWire[]): (readonly Route[])[] {
  const [start, , corner, next] = way as [Point, Point, Point, Point];
  if (way.length !== 6 || corner.y !== next.y) return [];
  const rows = wires.map(({ ends }) => ends.from.y).sort((a, b) => a - b);
  const isBelow = corner.y > start.y;
  const routes = wires.map((wire) => {
    const row = rows.indexOf(wire.ends.from.y);
    const lane = isBelow ? row : row - rows.length + 1;
    return routeAlong(way, wire, 2 * schematicGrid * lane);
  });
  return [routes];
}

/** Between the jacks of another wire, and `aside` lower than the one that leads */
function routeAlong(way: Route, { ends: { from, to } }: BundledWire, aside = 0): Route {
  const [, first, ...rest] = way as [Point, Point, ...Point[]];
  const last = rest.at(-2) as Point;
  const middle = rest.slice(0, -2).map(({ x, y }) => ({ x, y: y + aside }));
  return simplifyPolyline([from, { x: first.x, y: from.y }, ...middle, { x: last.x, y: to.y }, to]);
}
