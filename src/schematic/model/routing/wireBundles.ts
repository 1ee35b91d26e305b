import type { Point } from "../../../foundations/model/scene";
import { schematicGrid } from "../geometry/schematicGrid";
import { areaBetween } from "./areas";
import { pageFields } from "./freeChannels";
import type { NudgedWire, PageSurroundings } from "./nudging/wireNudging";
import { isWayClear } from "./nudging/wireShapes";
import { routeWire } from "./routeCache";
import type { CostZone } from "./routingGrid";
import { type RouteEnds, simplifyPolyline } from "./wireRouter";

/**
 * Several wires from one side of a device to one side of another. Each finds the shortest way for
 * itself: some lead above a device that stands between, others below it or straight on, and they cross
 * where they part and meet again. Such wires all take one way, side by side as at their jacks.
 *
 *   ●──┐ ┌────┐ ┌──●        ●──┐  ▓▓  ┌──●
 *   ●──┼─┘ ▓▓ └─┼──●   →    ●─┐│  ▓▓  │┌─●
 *      └────────┘             │└──────┘│
 *                             └────────┘
 */

export interface BundledWire extends NudgedWire {
  /** The same for all wires from one side of a device to one side of another */
  bundle: string;
  ends: RouteEnds;
}

type Route = readonly Point[];

/** Two or three can be followed with ease where they cross. */
const FEWEST_WIRES = 4;

/** The same lists but for wires that leave their own way. */
export function bundledRoutes(
  wires: readonly BundledWire[],
  routes: readonly Route[],
  page: PageSurroundings,
): readonly Route[] {
  const bundles = new Map<string, number[]>();
  routes.forEach((route, place) => {
    if (passesDevice(route)) bundles.set((wires[place] as BundledWire).bundle, []);
  });
  wires.forEach(({ bundle, fixed }, place) => {
    if (!fixed) bundles.get(bundle)?.push(place);
  });

  const bundled = [...routes];
  for (const places of bundles.values()) {
    if (places.length < FEWEST_WIRES) continue;
    const members = places.map((place) => wires[place] as BundledWire);
    const own = places.map((place) => routes[place] as Route);
    routesTogether(members, own, page).forEach((route, i) => {
      bundled[places[i] as number] = route;
    });
  }
  return bundled;
}

/** The room that each wire has at its jack */
const ROW = 2 * schematicGrid;

/** Out to a level run above or below a device, and back from there to the jack. */
function passesDevice(route: Route): boolean {
  const [start, , corner, next] = route as [Point, Point, Point, Point];
  return route.length === 6 && corner.y === next.y && Math.abs(corner.y - start.y) >= ROW;
}

/** All above or all below the device, by the shortest way that is clear; else each on its own. */
function routesTogether(
  wires: readonly BundledWire[],
  own: readonly Route[],
  page: PageSurroundings,
): readonly Route[] {
  const field = pageFields(page.obstacles).upright;
  const [shortest = own] = waysRound(wires, own, page)
    .map((way) => sideBySide(way, wires))
    .filter((routes) =>
      routes.every((route, i) => isWayClear(route, (wires[i] as BundledWire).reach, field)),
    )
    .sort((a, b) => lengthOf(a) - lengthOf(b));
  return shortest;
}

/** One route for each way: those that some wires take, and what is left when these are barred */
function waysRound(
  wires: readonly BundledWire[],
  own: readonly Route[],
  { obstacles, snap }: PageSurroundings,
): readonly Route[] {
  const ways = new Map(own.filter(passesDevice).map((route) => [route[2]?.y, route]));
  const outer = [wires[0], wires.at(-1)] as BundledWire[];
  const others = [...ways.values()].flatMap((way) =>
    outer.map(({ ends }) => routeWire({ ends, obstacles, snap, zones: [zoneAround(way)] })),
  );
  return [...ways.values(), ...others.filter(passesDevice)];
}

const ZONE_DEPTH = 10 * schematicGrid;
const ZONE_COST = 1000;

/** Around the level run */
function zoneAround(route: Route): CostZone {
  const { x0, y0, x1, y1 } = areaBetween(route[2] as Point, route[3] as Point);
  return { x0, y0: y0 - ZONE_DEPTH, x1, y1: y1 + ZONE_DEPTH, vertical: false, cost: ZONE_COST };
}

/**
 * Each on a lane of its own. Those that could go straight on make way for the others too, which would
 * have to cross them. On the way back to a device behind, their order is reversed.
 */
function sideBySide(way: Route, wires: readonly BundledWire[]): readonly Route[] {
  const [start, first, corner, next, last] = way as [Point, Point, Point, Point, Point];
  const isBelow = corner.y > start.y;
  const goesBack = (next.x - corner.x) * (first.x - start.x) < 0;
  const rows = wires.map(({ ends }) => ends.from.y).sort((a, b) => a - b);
  if (isBelow === goesBack) rows.reverse();
  return wires.map(({ ends: { from, to } }) => {
    const lane = ROW * rows.indexOf(from.y);
    const y = isBelow ? corner.y + lane : corner.y - lane;
    return simplifyPolyline([
      from,
      { x: first.x, y: from.y },
      { x: first.x, y },
      { x: last.x, y },
      { x: last.x, y: to.y },
      to,
    ]);
  });
}

function lengthOf(routes: readonly Route[]): number {
  let length = 0;
  for (const route of routes) {
    route.forEach((b, i) => {
      const a = route[i - 1] ?? b;
      length += Math.abs(b.x - a.x) + Math.abs(b.y - a.y);
    });
  }
  return length;
}
