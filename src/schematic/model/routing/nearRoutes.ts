/*
 * Remembers one answer per first wire. A call runs the search again only if its inputs differ or
 * an obstacle has moved within the extent around the routes. The search is given just the
 * obstacles overlapping that extent, which is why moves farther off leave the answer valid.
 */
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { Point } from "../../../foundations/model/scene";
import { schematicGrid } from "../geometry/schematicGrid";
import { type Area, areaBetween, extentOf, grownBy, overlaps } from "./areas";
import type { PageSurroundings } from "./nudging/wireNudging";
import { type Borders, bordersOf, movedSince } from "./routeObstacles";

type Route = readonly Point[];

/** What was found, and among what. */
interface Kept<Answer> {
  answer: Answer;
  inputs: readonly unknown[];
  extent: Area;
  foundAmong: readonly [Borders, Borders];
}

/**
 * Questions about a few routes and the devices around them: the answer holds until one of these
 * moves, and so is at hand while another part of the page is dragged.
 */
export function keepNearRoutes<Wire extends object, Answer>(
  find: (wires: readonly Wire[], routes: readonly Route[], around: PageSurroundings) => Answer,
) {
  const keptByWire = new WeakMap<Wire, Kept<Answer>>();
  return (wires: readonly Wire[], routes: readonly Route[], page: PageSurroundings): Answer => {
    // The list must not be empty: a WeakMap refuses undefined as a key, so `set` below would
    // throw. Lists that begin with the same wire replace each other's answer.
    const [first] = wires as [Wire];
    const inputs = [page.snap, ...wires, ...routes];
    const foundAmong = [bordersOf(page.obstacles), bordersOf(page.nearObstacles)] as const;
    const kept = keptByWire.get(first);
    if (kept && hasSameFields(kept.inputs, inputs) && !hasMoved(kept, foundAmong)) {
      // Moves outside the extent are settled here, so the next call compares with these borders
      // instead of older ones.
      kept.foundAmong = foundAmong;
      return kept.answer;
    }
    const extent = extentAround(routes);
    const isNear = (box: Area) => overlaps(box, extent);
    const answer = find(wires, routes, {
      ...page,
      obstacles: page.obstacles.filter(isNear),
      nearObstacles: page.nearObstacles.filter(isNear),
    });
    keptByWire.set(first, { answer, inputs, extent, foundAmong });
    return answer;
  };
}

function hasMoved<Answer>(
  { extent, foundAmong }: Kept<Answer>,
  now: readonly [Borders, Borders],
): boolean {
  // Compares like with like: index 0 holds the obstacles, index 1 the near ones.
  return foundAmong.some((borders, i) =>
    movedSince(borders, now[i] as Borders).some((box) => overlaps(box, extent)),
  );
}

const SURROUNDINGS = 20 * schematicGrid;

function extentAround(routes: readonly Route[]): Area {
  // Each point counts as an area without size, so bends widen the extent too.
  return grownBy(SURROUNDINGS, extentOf(routes.flat().map((point) => areaBetween(point, point))));
}
