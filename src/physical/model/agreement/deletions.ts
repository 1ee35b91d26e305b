import type { ComponentLink, Id, SceneComponent } from "../../../foundations/model/scene";
import { takeOutComponents } from "../components/takeOutComponents";
import { drawingsOf, type Entry, RoomRecords } from "../walls/roomRecords";
import { isTagCopy } from "../walls/twinCopies";
import type { EditedRoom } from "./markerChanges";
import { type DrawingEdit, roomEdits } from "./roomEdits";

/**
 * What was deleted from one drawing goes from all others. An item that another drawing has got
 * instead was only moved, and what went with its wall tag was not tied to anything any more. Gives
 * what the drawings lack now, although the thing is still there.
 */
export function deleteEverywhere({ room, former: before }: EditedRoom): SceneComponent[] {
  const edits = roomEdits(room.scene, before.scene);
  const lost = edits.flatMap((edit) =>
    edit.lost.map((item) => ({ drawing: edit.before, item, isLeftOut: isLeftOut(edit, item) })),
  );
  if (lost.length === 0) return [];

  const moved = new Set(edits.flatMap(({ added }) => added.map(({ id }) => id)));
  const ties = room.ties.map(({ tag }) => `${tag.id} ${tag.wallElevationId}`);
  const former = new RoomRecords(before.scene, (tag) =>
    ties.includes(`${tag.id} ${tag.wallElevationId}`),
  );
  // Where the markers of two equal rooms come together, one copy takes the place of the other.
  const isReplaced = (entry: Entry) =>
    former.twinsOf(entry).some(({ tie, item: { id } }) => {
      const now = room.tieOf(tie.tag.id);
      const item = now && room.find(now.wall, id);
      return !!item && room.twinBy(now, { drawing: now.wall, item }) !== undefined;
    });
  const deleted = new Map<Id, Set<Id>>();
  for (const { isLeftOut, ...entry } of lost) {
    const records = former.equipment(entry);
    if (isLeftOut || isReplaced(entry) || records.some(({ item }) => moved.has(item.id))) continue;
    for (const record of records) {
      const { drawing, item } = record;
      // Who deletes a rack on a plan, which shows it closed, means all that is in it.
      const inside = former.hangingOn(record).filter(({ rackMount }) => rackMount);
      const ids = [item, ...(drawing === entry.drawing ? [] : inside)].map(({ id }) => id);
      deleted.set(drawing.id, new Set([...(deleted.get(drawing.id) ?? []), ...ids]));
    }
  }
  for (const drawing of drawingsOf(room.scene)) {
    const ids = deleted.get(drawing.id);
    if (ids) takeOutComponents(drawing, ids);
  }
  // A cut item may come back under its id: it is none of those that its marker knew.
  for (const { tag, plan } of room.ties) {
    const isThere = (link: ComponentLink) => room.find(plan, link.planComponentId);
    tag.componentLinks = tag.componentLinks?.filter(isThere);
  }
  // What no marker has tied to it, such as what one has left, stays.
  const others = lost.flatMap((entry) => former.everywhere(entry));
  return others.flatMap(({ item }) => room.entriesOf(item.id).map((entry) => entry.item));
}

/** Another version of the drawing is in work now, and has no copy of what others still show. */
function isLeftOut({ drawing, before }: DrawingEdit, { id }: SceneComponent): boolean {
  const isOtherVersion = drawing.currentVersionId !== before.currentVersionId;
  return isOtherVersion && isTagCopy(id);
}
