import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import type { Scene, SceneComponent } from "../../../foundations/model/scene";
import { takeOutComponents } from "../components/takeOutComponents";
import {
  type Drawing,
  drawingsOf,
  type Entry,
  entriesIn,
  isOnPlan,
  type RoomRecords,
} from "../walls/roomRecords";
import {
  adoptOriginal,
  isCopyOf,
  isElevationCopy,
  isTagCopy,
  sourceIdsOf,
} from "../walls/twinCopies";
import { takeTagOffPlan } from "../wallTags/wallTagEdits";
import { link } from "../wallTags/wallTags";
import type { EditedRoom } from "./markerChanges";
import { PlaceFollowing } from "./placeFollowing";
import { type DrawingEdit, roomEdits } from "./roomEdits";

/**
 * Work goes on from an older version of a drawing, or the last one was deleted: what the room has
 * become since is fitted to what that shows. All functions change the scene.
 */

/** Markers that were cut out since and stand on another plan stay there. */
export function leaveMovedTags({ planDocuments = [] }: Scene, before: Scene): void {
  const versions = new Map(before.planDocuments?.map((plan) => [plan.id, plan.currentVersionId]));
  for (const plan of planDocuments) {
    if (versions.get(plan.id) === plan.currentVersionId) continue;
    const others = planDocuments.filter((other) => other !== plan);
    const elsewhere = new Set(others.flatMap(({ wallTags }) => wallTags.map(({ id }) => id)));
    const moved = plan.wallTags.filter(({ id }) => elsewhere.has(id));
    for (const tag of moved) takeTagOffPlan(plan, tag);
  }
}

/** All other drawings follow. */
export function goOnFromOlderVersions(edited: EditedRoom): void {
  const { room } = edited;
  // Before anything is taken for deleted or new
  fitToRoom(edited);
  const older = olderVersions(edited);
  for (const { drawing, before: former } of older) keepLinks(room, drawing, former);
  for (const { drawing, before: former } of older) {
    const entries = entriesIn(drawing);
    for (const entry of entries) {
      const was = former.components.find(({ id }) => id === entry.item.id);
      // Where the user has placed it since holds for its former record, too.
      if (was?.planComponentId) entry.item.planComponentId = was.planComponentId;
      for (const { item } of room.thing(entry).slice(1)) {
        const hasOwnName = was !== undefined && item.label !== was.label;
        adoptOriginal(item, entry.item, { hasOwnName });
      }
    }
    new PlaceFollowing(room).follow(
      entries.map((entry) => ({ ...entry, spot: true, height: true })),
    );
  }
}

/** The drawings that have another version in work now */
function olderVersions({ room, former: known }: EditedRoom): DrawingEdit[] {
  return roomEdits(room.scene, known.scene).filter(
    ({ drawing, before: former }) => drawing.currentVersionId !== former.currentVersionId,
  );
}

/**
 * What hangs on another wall by now, or stands on another plan, stays there. What plans have put
 * onto this wall since comes along: all that ties these plans to each other is its record here.
 */
function fitToRoom(edited: EditedRoom): void {
  const { room, former: known } = edited;
  for (const { drawing, before: former, added, lost } of olderVersions(edited)) {
    // What was made for a wall is there again itself.
    const isBack = ({ item }: Entry) => sourceIdsOf(item.id).some((id) => room.find(drawing, id));
    const isFromPlan = (item: SceneComponent) =>
      isElevationCopy(item.id) &&
      known.twinsOf({ drawing: former, item }).some((twin) => !isBack(twin));
    for (const item of lost.filter(isFromPlan)) {
      const pos = { ...known.centerOf({ drawing: former, item }) };
      drawing.components.push({ ...copyRecords(item), placement: { type: "absolute", pos } });
    }
    const others = drawingsOf(room.scene).filter(
      (other) => other !== drawing && isOnPlan({ drawing: other }) === isOnPlan({ drawing }),
    );
    // What was cut out of a plan and pasted onto a wall is there under the id of its copy.
    const elsewhere = others.flatMap(({ components }) => components.map(({ id }) => id));
    const moved = added.filter(
      ({ id }) => !isTagCopy(id) && elsewhere.some((other) => other === id || isCopyOf(other, id)),
    );
    if (moved.length > 0) takeOutComponents(drawing, new Set(moved.map(({ id }) => id)));
  }
}

/** What has come to a wall since goes on to be one thing with its record there. */
function keepLinks(room: RoomRecords, plan: Drawing, before: Drawing): void {
  const former = new Map("wallTags" in before ? before.wallTags.map((tag) => [tag.id, tag]) : []);
  for (const tie of room.ties) {
    const { tag, wall } = tie;
    const was = former.get(tag.id);
    if (tie.plan !== plan || was?.wallElevationId !== wall.id) continue;
    for (const { elevComponentId, planComponentId } of was.componentLinks ?? []) {
      const item = room.find(plan, planComponentId);
      const elev = room.find(wall, elevComponentId);
      if (!item || !elev) continue;
      const ends = [
        { drawing: plan, item },
        { drawing: wall, item: elev },
      ];
      if (!ends.some((end) => room.twinBy(tie, end))) link(tag, elev.id, item.id);
    }
  }
}
