import type { CableLabelPlacement, Id, Point } from "../../../foundations/model/scene";
import type { PageGeometry } from "../geometry/pageGeometry";
import type { EndName } from "../wires/wireEnds";
import { type FlagGroup, flagGroups } from "./flagGroups";
import type { WireLayout } from "./wireLayout";
import { wirePathItems, wirePathMap } from "./wirePieces";

/** Everything that a drawing of a page needs to draw its wires. */
export interface DrawnWires {
  routed: readonly WireLayout[];
  placement: CableLabelPlacement;
  flags: readonly FlagGroup[];
  /** By the ids of `WirePathItem`. */
  routes: ReadonlyMap<string, readonly Point[]>;
  paths: ReadonlyMap<string, string>;
}

export function drawnWires(
  page: PageGeometry,
  routed: readonly WireLayout[],
  placement: CableLabelPlacement,
): DrawnWires {
  const flags = flagGroups(page, routed, placement);
  const items = wirePathItems({ page, routed, placement, flags });
  return {
    routed,
    placement,
    flags,
    routes: new Map(items.map(({ id, points }) => [id, points])),
    paths: wirePathMap(items),
  };
}

export function lineId(linkId: Id): string {
  return `line:${linkId}`;
}

export function stubId({ link, end }: { link: { id: Id }; end: EndName }): string {
  return `stub:${link.id}:${end}`;
}

export function branchId({ link, end }: { link: { id: Id }; end: EndName }): string {
  return `branch:${link.id}:${end}`;
}

export function portableId(linkId: Id): string {
  return `portable:${linkId}`;
}
