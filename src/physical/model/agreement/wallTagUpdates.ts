import type { Id, Scene } from "../../../foundations/model/scene";
import { entriesIn, isOnPlan, RoomRecords } from "../walls/roomRecords";
import { adoptPose } from "../walls/twinCopies";
import { joinDrawings } from "./joinedDrawings";
import { PlaceFollowing } from "./placeFollowing";
import { roomEdits } from "./roomEdits";
import { turnAlike } from "./turnedItems";
import { takeOffLostCopies } from "./wallChanges";

/**
 * Brings both drawings of a wall tag up to date, also where a file of before has them apart. The
 * places of the wall hold. Changes the scene; false for an unknown tag.
 */
export function updateByWallTag(scene: Scene, tagId: Id): boolean {
  const room = new RoomRecords(scene);
  const tie = room.tieOf(tagId);
  if (!tie) return false;
  takeOffLostCopies(room, tie);
  const truths = tie.wall.components.flatMap((item) => {
    const onWall = { drawing: tie.wall, item };
    const plan = room.twinBy(tie, onWall);
    if (!plan) return [];
    adoptPose(plan, item);
    return { ...onWall, spot: true, height: true };
  });
  new PlaceFollowing(room).follow(truths);
  const nothing = { items: [], placed: new Set<never>() };
  joinDrawings(room, nothing, (other) => (other === tie ? "updated" : undefined));
  turnAlike(room, entriesIn(tie.plan));
  return true;
}

/** What an update has done, as its user reads it */
export function updateStatusText(scene: Scene, before: Scene): string {
  const edits = roomEdits(scene, before);
  const added = edits.reduce((count, edit) => count + edit.added.length, 0);
  const onPlans = edits.filter(isOnPlan);
  const updated = onPlans.reduce(
    (count, { edited, lost }) => count + edited.length + lost.length,
    0,
  );
  if (added + updated === 0) return "Already up to date";
  const [verb, count] = added > 0 ? ["Added", added] : ["Updated", updated];
  return `${verb} ${count} ${count === 1 ? "item" : "items"}`;
}
