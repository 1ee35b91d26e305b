import type { Id, LinkEnd, SchematicLink } from "../../../foundations/model/scene";
import { usedPortKey } from "../devices/deviceCopies";
import type { EndName } from "../wires/wireEnds";

/**
 * What the wires of a page say, wherever its devices stand. While devices are dragged this is the
 * same record, and what follows from it is known already.
 */
export interface PageWiring {
  /** In a fixed order: it settles which of several equal routes a wire takes. */
  deviceIds: readonly Id[];
  /** What the side of a jack depends on, by `usedPortKey`. */
  jackUses: ReadonlyMap<string, JackUse>;
  /**
   * From jack to jack between devices of the page, by their ids: the order of the page's list must
   * not decide where a wire runs.
   */
  wires: readonly JoiningWire[];
}

/** How the first wire at a jack uses it. */
interface JackUse {
  end: EndName;
  /** The first wire that goes on to another end. */
  partner?: { end: EndName; deviceId: Id };
}

interface JoiningWire {
  /** In the list of the page, which has another record of the wire there while its route is moved. */
  index: number;
  /** The devices whose places tell where the wire meets its jacks. */
  deviceIds: readonly Id[];
}

export function pageWiring(
  links: readonly SchematicLink[],
  devicesOfPage: ReadonlyMap<Id, unknown>,
): PageWiring {
  const jackUses = new Map<string, JackUse>();
  const joining: { index: number; link: SchematicLink; uses: JackUse[] }[] = [];
  for (const { link, index } of sortById(
    links.map((link, index) => ({ id: link.id, link, index })),
  )) {
    const { from, to, portable } = link;
    const uses = [noteUse(jackUses, from, { end: "from", partner: to })];
    if (!to) continue;
    uses.push(noteUse(jackUses, to, { end: "to", partner: from }));
    const isOnPage = devicesOfPage.has(from.deviceId) && devicesOfPage.has(to.deviceId);
    if (isOnPage && !portable) joining.push({ index, link, uses });
  }
  const wires = joining.map(({ index, link: { from, to }, uses }) => {
    const deviceIds = to ? [from.deviceId, to.deviceId] : [from.deviceId];
    // A two-way jack turns to the device at the other end of its first wire.
    for (const { partner } of uses) {
      if (partner && !deviceIds.includes(partner.deviceId)) deviceIds.push(partner.deviceId);
    }
    return { index, deviceIds };
  });
  return { deviceIds: [...devicesOfPage.keys()].sort(), jackUses, wires };
}

/** Answers with how the jack is used: as by its first wire. */
function noteUse(
  uses: Map<string, JackUse>,
  { deviceId, portId }: LinkEnd,
  { end, partner }: { end: EndName; partner?: LinkEnd },
): JackUse {
  const key = usedPortKey(deviceId, portId);
  const known = uses.get(key);
  const use = known ?? { end };
  if (!known) uses.set(key, use);
  if (partner) use.partner ??= { end, deviceId: partner.deviceId };
  return use;
}

/** By the plain order of the characters, which is the same in every language. */
function sortById<Item extends { id: Id }>(items: Item[]): Item[] {
  return items.sort((a, b) => (a.id < b.id ? -1 : Number(a.id > b.id)));
}
