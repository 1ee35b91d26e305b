import type { Scene } from "../../../foundations/model/scene";
import { planDocumentById } from "../plans/planDocuments";
import { type Entry, RoomRecords } from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { PlaceFollowing } from "./placeFollowing";
import { movedItems, roomEdits } from "./roomEdits";

/**
 * Who corrects the scale of a plan has put nothing elsewhere in the room: each thing stays on its walls. Only the
 * elevations still have to learn how far along them it is. False for every other edit.
 */
export function followCorrectedScale(scene: Scene, before: Scene): boolean {
  const isCorrected = scene.planDocuments?.some(({ id, currentVersionId, underlay }) => {
    const was = planDocumentById(before, id);
    const isSameVersion = was?.currentVersionId === currentVersionId;
    return isSameVersion && was.underlay.transform.scale !== underlay.transform.scale;
  });
  if (!isCorrected) return false;
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const moved = roomEdits(scene, before).flatMap((edit) => movedItems(edit, room, former));
  const isCopy = ({ item }: Entry) => isPlanCopy(item.id);
  const following = new PlaceFollowing(room);
  // Equal rooms have a thing where it was put into one of them.
  following.follow(moved.filter((entry) => !isCopy(entry)));
  following.follow(moved.filter(isCopy));
  return true;
}
