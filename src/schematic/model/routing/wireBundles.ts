import type { Point } from "../../../foundations/model/scene";
import { tanglesIn } from "./bundleTangles";
import { type BundledWire, goesRound, routesAlong, waysRound } from "./bundleWays";
import { pageFields } from "./freeChannels";
import { keepNearRoutes } from "./nearRoutes";
import type { PageSurroundings } from "./nudging/wireNudging";
import { isWayClear } from "./nudging/wireShapes";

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
    if (goesRound(route)) bundles.set((wires[place] as BundledWire).bundle, []);
  });
  wires.forEach(({ bundle, fixed }, place) => {
    if (!fixed) bundles.get(bundle)?.push(place);
  });

  const bundled = [...routes];
  for (const places of bundles.values()) {
    if (places.length < FEWEST_WIRES) continue;
    const members = places.map((place) => wires[place] as BundledWire);
    const own = places.map((place) => routes[place] as Route);
    tidyRoutes(members, own, page).forEach((route, i) => {
      bundled[places[i] as number] = route;
    });
  }
  return bundled;
}

/** Their own ways unless others spare them crossings */
function tidyRoutes(
  wires: readonly BundledWire[],
  own: readonly Route[],
  page: PageSurroundings,
): readonly Route[] {
  if (tanglesOfOwn(wires, own, page) === 0) return own;
  return bestRoutes(wires, [...own, ...waysRound(wires, own, page)], page);
}

const tanglesOfOwn = keepNearRoutes(tanglesIn);

/** Of their own ways, and of those on which all of them could go, the ones that cross least */
const bestRoutes = keepNearRoutes(
  (wires: readonly BundledWire[], routes, page): readonly Route[] => {
    const own = routes.slice(0, wires.length);
    const ways = routes.slice(wires.length);
    let best = { routes: own as readonly Route[], tangles: tanglesIn(wires, own, page), length: 0 };
    for (const together of ways.flatMap((way) => routesAlong(way, wires, own))) {
      if (!areClear(wires, together, page)) continue;
      const tangles = tanglesIn(wires, together, page);
      const length = lengthOf(together);
      const isShorter = best.routes !== own && tangles === best.tangles && length < best.length;
      if (tangles < best.tangles || isShorter) best = { routes: together, tangles, length };
    }
    return best.routes;
  },
);

function areClear(
  wires: readonly BundledWire[],
  routes: readonly Route[],
  { obstacles }: PageSurroundings,
): boolean {
  const field = pageFields(obstacles).upright;
  return routes.every((route, i) => isWayClear(route, (wires[i] as BundledWire).reach, field));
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
