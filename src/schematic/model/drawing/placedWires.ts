/*
 * Gives each wire of a page its two anchors, sides and ports, and hands back earlier records
 * wherever it can. Two memories do this in turn. The first, kept per wiring, reuses a wire whose
 * link and blocks are still the same objects as on the page last seen. What fails there is worked
 * out anew, and the second memory, kept per link, still answers with the old record if the result
 * is equal.
 */
import type { Id, Point, SchematicLink } from "../../../foundations/model/scene";
import { placedEnd } from "../geometry/jackSides";
import type { DeviceBlock, PageGeometry } from "../geometry/pageGeometry";
import type { PageWiring } from "../geometry/pageWiring";
import type { WireEnds } from "../routing/pageRouting";
import { type LinkEndPorts, linkEndPorts } from "../wires/wireEnds";
import { keepWhileEqual } from "./steadyRecords";

/** A wire with both its devices on the page. */
export interface PlacedWire extends WireEnds {
  link: SchematicLink & { to: NonNullable<SchematicLink["to"]> };
  endPorts: LinkEndPorts;
}

/** While a device is dragged, the wires of all others stay at their places. */
const latestPlaces = new WeakMap<
  PageWiring,
  { page: PageGeometry; wires: readonly PlacedWire[] }
>();

/** In the order of `PageWiring.wires`. */
export function placedWires(page: PageGeometry): readonly PlacedWire[] {
  const { wiring, links, blocks } = page;
  const latest = latestPlaces.get(wiring);
  const wires = wiring.wires.map(({ index, deviceIds }, i) => {
    const link = links[index] as PlacedWire["link"];
    // Compared by identity: a link or block changed in place, not replaced, would keep its
    // outdated wire.
    const stays =
      link === latest?.page.links[index] &&
      deviceIds.every((id) => blocks.get(id) === latest.page.blocks.get(id));
    // An equal index finds the same wire, as both lists follow the order of one wiring record.
    return (stays && latest.wires[i]) || placedWire(link, page);
  });
  latestPlaces.set(wiring, { page, wires });
  return wires;
}

function placedWire(link: PlacedWire["link"], page: PageGeometry): PlacedWire {
  const { from, to } = link;
  const deviceOf = (id: Id) => (page.blocks.get(id) as DeviceBlock).device;
  const start = placedEnd(deviceOf(from.deviceId), from, page);
  const end = placedEnd(deviceOf(to.deviceId), to, page);
  // The link is the owner, so the comparison need not look at it: a new link record has no earlier
  // wire to fall back on.
  return steadyWire(link, {
    link,
    endPorts: linkEndPorts(link, deviceOf),
    twinKey: `${from.deviceId}->${to.deviceId}:${link.format}:${link.signal}`,
    fromA: start.anchor,
    toA: end.anchor,
    fromSide: start.side,
    toSide: end.side,
  });
}

/** After an edit, the wires that it left alone stand as before. */
const steadyWire = keepWhileEqual<PlacedWire>(
  (a, b) =>
    isSamePoint(a.fromA, b.fromA) &&
    isSamePoint(a.toA, b.toA) &&
    a.fromSide === b.fromSide &&
    a.toSide === b.toSide &&
    a.endPorts.from === b.endPorts.from &&
    a.endPorts.to === b.endPorts.to &&
    a.twinKey === b.twinKey,
);

function isSamePoint(a: Point, b: Point): boolean {
  return a.x === b.x && a.y === b.y;
}
