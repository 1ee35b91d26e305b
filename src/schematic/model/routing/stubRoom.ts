import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Point } from "../../../foundations/model/scene";
import { outwardSign } from "../geometry/jackSides";
import { schematicGrid } from "../geometry/schematicGrid";
import type { Side } from "../wires/connectionRules";
import { AreaColumns } from "./areaColumns";
import type { Area } from "./areas";
import type { PageSurroundings } from "./nudging/wireNudging";
import { wireStub } from "./routeObstacles";
import type { BundledWire } from "./wireBundles";

/**
 * Another device may stand right before a jack. A whole stub would end inside of it, and the wire run
 * through to its other side: a shorter one lets it turn between the two.
 *
 *   ┌───────┐ ┌────────┐
 *   │ other │┌● device │
 *   └───────┘│└────────┘
 *      ──────┘
 */
export function withFittingStubs(
  wires: readonly BundledWire[],
  devices: readonly Area[],
): readonly BundledWire[] {
  const inWay = new AreaColumns(devices);
  return wires.map((wire) => {
    const { ends } = wire;
    const fromStub = fittingStub(ends.from, ends.fromSide, inWay);
    const toStub = fittingStub(ends.to, ends.toSide, inWay);
    if (fromStub === ends.fromStub && toStub === ends.toStub) return wire;
    return keepFitted(wire, { key: "stubs", inputs: [fromStub, toStub] }, () => ({
      ...wire,
      ends: { ...ends, fromStub, toStub },
    }));
  });
}

/** The same record while nothing changes: its route is then at hand. */
const keepFitted = keepValues<BundledWire>();

const stubLengths = [wireStub, 3 * schematicGrid, 2 * schematicGrid, schematicGrid];

/** The longest one that is free; a whole one where not even the shortest is. */
function fittingStub({ x, y }: Point, side: Side, inWay: AreaColumns): number {
  const sign = outwardSign(side);
  // The own device keeps other wires one step away.
  const start = x + sign * schematicGrid;
  const isFree = (length: number) => {
    const end = x + sign * length;
    return !inWay.overlap({ x0: Math.min(start, end), y0: y, x1: Math.max(start, end), y1: y });
  };
  return stubLengths.find(isFree) ?? wireStub;
}

/** The obstacles with less room beside the columns of the page in which the two stubs end. */
export function withNarrowGaps(
  { obstacles, nearObstacles }: Pick<PageSurroundings, "obstacles" | "nearObstacles">,
  { from, to }: { from: Point; to: Point },
): readonly Area[] {
  const columns = [from.x, to.x];
  return keepOpened(obstacles, { key: columns.join(), inputs: [nearObstacles] }, () =>
    obstacles.map((box, i) => {
      // Both lists have the same order; labels of flags, at the end, are in the first alone.
      const near = nearObstacles[i] ?? box;
      const isBefore = columns.some((x) => x > box.x0 && x <= near.x0);
      const isBehind = columns.some((x) => x < box.x1 && x >= near.x1);
      if (!isBefore && !isBehind) return box;
      return { ...box, x0: isBefore ? near.x0 : box.x0, x1: isBehind ? near.x1 : box.x1 };
    }),
  );
}

const keepOpened = keepValues<readonly Area[]>();
