import type { CableLabelPlacement, Point } from "../../../foundations/model/scene";
import type { PageGeometry } from "../geometry/pageGeometry";
import { type DrawnFlag, drawnFlags } from "./flagGroups";
import type { WireLayout } from "./wireLayout";
import { crossedRoutes, type StraightRuns } from "./wirePaths";
import { wirePathItems, wirePathMap } from "./wirePieces";

/** Everything that a drawing of a page needs to draw its wires. */
export interface DrawnWires {
  routed: readonly WireLayout[];
  placement: CableLabelPlacement;
  flags: readonly DrawnFlag[];
  /** Both by the ids of `pieceIds.ts`. */
  routes: ReadonlyMap<string, readonly Point[]>;
  paths: ReadonlyMap<string, string>;
  /** The runs of all routes, for lines that are still being drawn: they hop over them. */
  crossed: StraightRuns;
}

export function drawnWires(
  page: PageGeometry,
  routed: readonly WireLayout[],
  placement: CableLabelPlacement,
): DrawnWires {
  const flags = drawnFlags(page, routed, placement);
  const items = wirePathItems(page, routed, flags);
  const crossed = crossedRoutes(items.map(({ points }) => points));
  return {
    routed,
    placement,
    flags,
    routes: new Map(items.map(({ id, points }) => [id, points])),
    paths: wirePathMap(items, crossed),
    crossed,
  };
}
