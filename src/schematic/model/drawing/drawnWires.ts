import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { CableLabelPlacement, Point } from "../../../foundations/model/scene";
import type { PageGeometry } from "../geometry/pageGeometry";
import type { PageWiring } from "../geometry/pageWiring";
import { type DrawnFlag, drawnFlags } from "./flags/flagGroups";
import { keepWhileEqual } from "./steadyRecords";
import type { StraightRuns } from "./wireCrossings";
import type { WireLayout } from "./wireLayout";
import {
  type DrawnLine,
  type DrawnPieces,
  drawnPieces,
  redrawnPieces,
  wirePathItems,
} from "./wirePieces";

/**
 * Everything that a drawing of a page needs to draw its wires, but for their labels, which only some
 * drawings show: see `placedLabels`. While devices are dragged, this
 * record, each of its lists and maps, and all that they hold stay the same until they change.
 */
export interface DrawnWires {
  routed: readonly WireLayout[];
  /** Those of `routed` that are drawn as lines. */
  lines: readonly DrawnLine[];
  placement: CableLabelPlacement;
  flags: readonly DrawnFlag[];
  /** Both by the ids of `pieceIds.ts`. */
  routes: ReadonlyMap<string, readonly Point[]>;
  paths: ReadonlyMap<string, string>;
  /** The runs of all routes, for lines that are still being drawn: they hop over them. */
  crossed: StraightRuns;
}

/** While a device is dragged, most lines still run and hop as they did in the latest drawing. */
const latestPieces = new WeakMap<PageWiring, DrawnPieces>();

export function drawnWires(
  page: PageGeometry,
  routed: readonly WireLayout[],
  placement: CableLabelPlacement,
): DrawnWires {
  const flags = drawnFlags(page, routed, placement);
  const items = wirePathItems(page, routed, flags);
  const latest = latestPieces.get(page.wiring);
  const pieces = latest ? redrawnPieces(latest, items) : drawnPieces(items);
  latestPieces.set(page.wiring, pieces);
  const { lines, routes, paths, crossed } = pieces;
  return steadyDrawing(page.wiring, {
    ...{ routed, lines, placement, flags },
    ...{ routes, paths, crossed },
  });
}

const steadyDrawing = keepWhileEqual<DrawnWires>(hasSameFields);
