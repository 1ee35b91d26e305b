import type { Id } from "../../../foundations/model/scene";
import { endsOn } from "../components/takeOutComponents";
import { type Entry, type RoomRecords, tagsOf } from "../walls/roomRecords";
import { link } from "../wallTags/wallTags";
import { moveItems } from "./wallChanges";

/**
 * In a corner, both walls have a record of a thing, but only one has what hangs on it, as the amplifiers in its rack.
 * When the thing leaves that wall, they go to the other one, with the conduits between them:
 *
 *   elevation A   ▤ rack ◀── amplifiers        elevation B   ▤ rack
 *                               └───────────────────────────▶
 */
export function handOver(room: RoomRecords, record: Entry, heir: Entry): void {
  const [from, to] = [record.drawing, heir.drawing];
  const known = new Set(room.withHanging(record).map(({ item }) => item.id));
  const conduits = from.connections.filter((one) => endsOn(one).every((id) => known.has(id)));
  const ids = new Set([...known].filter((id) => id !== record.item.id));
  moveItems(from, to, ids);
  const idThere = (id: Id) => (id === record.item.id ? heir.item.id : id);
  for (const item of to.components.filter(({ id }) => ids.has(id))) {
    const { placement, rackMount } = item;
    if (placement.type === "relative") {
      item.placement = { ...placement, ref: idThere(placement.ref) };
    }
    if (rackMount) item.rackMount = { ...rackMount, rackId: idThere(rackMount.rackId) };
  }
  for (const conduit of conduits) {
    const { powerSourceId } = conduit;
    if (powerSourceId) conduit.powerSourceId = idThere(powerSourceId);
    conduit.from = { ...conduit.from, component: idThere(conduit.from.component) };
    if (conduit.to) conduit.to = { ...conduit.to, component: idThere(conduit.to.component) };
  }
  to.connections.push(...conduits);

  for (const tie of room.ties.filter(({ wall }) => wall === from)) {
    const target = room.ties.find(({ plan, wall }) => plan === tie.plan && wall === to);
    const links = tie.tag.componentLinks?.filter((one) => ids.has(one.elevComponentId)) ?? [];
    for (const tag of tagsOf(tie)) {
      tag.componentLinks = tag.componentLinks?.filter((one) => !ids.has(one.elevComponentId));
    }
    if (!target) continue;
    for (const one of links) link(target.tag, one.elevComponentId, one.planComponentId);
  }
}
