import { type Box, boxAround } from "../../../foundations/model/geometry/boxes";
import type { CableLabelPlacement, Id, Point } from "../../../foundations/model/scene";
import type { DesignCheckIssue, PortRef } from "../checks/designIssues";
import { type DrawnWires, drawnWires } from "../drawing/drawnWires";
import { type DrawnFlag, flagGroupHasLink } from "../drawing/flags/flagGroups";
import { linkIdOfElementId } from "../drawing/pieceIds";
import { layoutWires } from "../drawing/wireLayout";
import type { PageGeometry } from "../geometry/pageGeometry";

/** What the editor brings into view and selects: wires, or else devices, some with marked jacks. */
export interface RevealTarget {
  /** Missing for the page that is shown. */
  documentId?: Id;
  deviceIds: readonly Id[];
  linkIds: readonly Id[];
  ports?: readonly PortRef[];
}

/** Wires go before devices; jacks alone stand for their devices. */
export function normalizeRevealTarget(
  target: RevealTarget | DesignCheckIssue,
): Required<Omit<RevealTarget, "documentId">> & Pick<RevealTarget, "documentId"> {
  const { documentId, linkIds, deviceIds, ports = [] } = target;
  if (linkIds.length > 0) return { documentId, linkIds, deviceIds: [], ports };
  const named = deviceIds.length > 0 ? deviceIds : ports.map(({ deviceId }) => deviceId);
  return { documentId, linkIds: [], deviceIds: [...new Set(named)], ports };
}

/** Whether the page lacks something of the target, as a filtered page may. */
export function revealTargetMissing(
  page: { devices: readonly { id: Id }[]; links: readonly { id: Id }[] },
  { deviceIds, linkIds, ports = [] }: RevealTarget,
): boolean {
  const devices = new Set(page.devices.map(({ id }) => id));
  const links = new Set(page.links.map(({ id }) => id));
  return (
    linkIds.some((id) => !links.has(id)) ||
    deviceIds.some((id) => !devices.has(id)) ||
    ports.some(({ deviceId }) => !devices.has(deviceId))
  );
}

/** The box to frame; null when nothing of the target stands on the page. */
export function revealBounds(
  page: PageGeometry,
  target: RevealTarget,
  {
    snap = true,
    labelPlacement = "center",
  }: { snap?: boolean; labelPlacement?: CableLabelPlacement } = {},
): Box | null {
  if (target.linkIds.length === 0) {
    const { deviceIds, ports = [] } = target;
    return devicesBounds(page, [...deviceIds, ...ports.map(({ deviceId }) => deviceId)]);
  }
  const ids = new Set(target.linkIds);
  const wires = drawnWires(page, layoutWires(page, { snap, labelPlacement }), labelPlacement);
  const links = page.links.filter(({ id }) => ids.has(id));
  const ends = links.flatMap(({ from, to }) => (to ? [from.deviceId, to.deviceId] : from.deviceId));
  return boxRound([
    ...[...wires.routes].flatMap(([id, route]) =>
      ids.has(linkIdOfElementId(id) ?? "") ? pointsBounds(route) : [],
    ),
    ...wires.flags.filter((flag) => flagGroupHasLink(flag, ids)).map(flagBounds),
    devicesBounds(page, ends),
  ]);
}

export function devicesBounds(page: PageGeometry, ids: Iterable<Id>): Box | null {
  return boxRound([...ids].map((id) => page.blocks.get(id)));
}

/** Wires run round the outermost devices, and flags stand beside them. */
export function allWiresBounds({ routes, flags }: DrawnWires): Box | null {
  return boxRound([...[...routes.values()].map(pointsBounds), ...flags.map(flagBounds)]);
}

/** The body of a flag, its stub and all its jacks. */
function flagBounds({ layout, anchor, members, stubPoints }: DrawnFlag): Box | null {
  return pointsBounds([...layout.points, anchor, ...stubPoints, ...members.map(({ pin }) => pin)]);
}

function pointsBounds(points: readonly Point[]): Box | null {
  return boxRound(points.map(({ x, y }) => ({ x, y, w: 0, h: 0 })));
}

/** Null where there is nothing. */
export function boxRound(boxes: readonly (Box | null | undefined)[]): Box | null {
  const found = boxes.flatMap((box) => box ?? []);
  return found.length > 0 ? boxAround(found) : null;
}
