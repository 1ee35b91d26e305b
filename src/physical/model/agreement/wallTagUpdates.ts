import type { Id, Scene } from "../../../foundations/model/scene";
import { entriesIn, RoomRecords } from "../walls/roomRecords";
import { adoptPose } from "../walls/twinCopies";
import { findWallTag } from "../wallTags/wallTags";
import { PlaceFollowing } from "./placeFollowing";
import { roomEdits } from "./roomEdits";
import { turnAlike } from "./turnedItems";
import { takeOffLostCopies } from "./wallChanges";
import { joinDrawings } from "./whoHangsWhere";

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

/** What an update has brought to plan and elevation, as its user reads it */
export function updateStatusText(scene: Scene, before: Scene, tagId: Id): string {
  const { doc: plan, tag } = findWallTag(scene, tagId) ?? {};
  const count = roomEdits(scene, before)
    .filter(({ drawing: { id } }) => id === plan?.id || id === tag?.wallElevationId)
    .reduce((sum, { added }) => sum + added.length, 0);
  if (count === 0) return "Already up to date";
  return `Added ${count} ${count === 1 ? "item" : "items"}`;
}
