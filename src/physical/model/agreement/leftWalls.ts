import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import type { SceneComponent } from "../../../foundations/model/scene";
import { componentsInUse } from "../components/takeOutComponents";
import { hangsOnWalls, isTurnedTo } from "../walls/hangingPlaces";
import {
  type Entry,
  entriesIn,
  isOnPlan,
  isOtherPlace,
  type Tie,
  type Twin,
} from "../walls/roomRecords";
import { isElevationCopy } from "../walls/twinCopies";
import { isAtHome, isBeforeWall } from "../walls/wallOwners";
import { handOver } from "./handedOver";
import type { EditedRoom } from "./markerChanges";
import type { MovedTogether } from "./movedTogether";
import { takeOffWall } from "./wallChanges";

/**
 * Each wall that sees a thing has a record of it, as in a corner. What no plan shows before the wall any more goes
 * from there:
 *
 *                         another wall shows it    no other does
 *   the thing was moved   goes                     stays: in the middle of the room, it is still of that wall
 *   a marker was          goes, if loose           stays, unless the marker only passed it by
 */
export function leaveWalls(
  edited: EditedRoom,
  moved: readonly Entry[],
  { keeping }: MovedTogether,
): void {
  const { room } = edited;
  // The elevation on which something is moved keeps it, wherever it stands.
  const keeps = moved.find((entry) => !isOnPlan(entry))?.drawing;
  const ties = room.ties.filter(({ wall }) => wall !== keeps && !keeping.has(wall));
  const unseen = ties.flatMap((tie) => unseenItems(edited, tie));
  // A copied room that is pulled to its place leaves nothing at the walls that it was pasted over.
  const isLost = (one: UnseenItem) => one.fate === "guest" && room.twinsOf(one).length === 1;
  const isRoom = moved.length > 1 && unseen.some((one) => isLost(one) && hangsOnWalls(one.item));
  for (const { tie, elev, fate, ...onPlan } of unseen) {
    if (fate === "stays" || (fate === "guest" && !isRoom)) continue;
    const heir = room.twinsOf(onPlan).find((twin) => isBeforeWall(twin.tie, onPlan.item));
    if (heir) handOver(room, { drawing: tie.wall, item: elev }, heir);
    takeOffWall(room, tie, elev);
  }
}

interface UnseenItem extends Entry {
  tie: Tie;
  elev: SceneComponent;
  /** A guest neither hung nor stood at the wall. It stays, unless the room goes to which it belongs. */
  fate: "goes" | "stays" | "guest";
}

function unseenItems(edited: EditedRoom, tie: Tie): UnseenItem[] {
  const { room } = edited;
  return entriesIn(tie.plan).flatMap((entry) => {
    const elev = room.twinBy(tie, entry);
    const twins = elev ? room.twinsOf({ drawing: tie.wall, item: elev }) : [];
    if (!elev || twins.some(isSeen)) return [];
    return { ...entry, tie, elev, fate: fateOf(edited, { tie, entry, elev }) };
  });
}

const isSeen = ({ tie, item }: Twin) => isBeforeWall(tie, item);

function fateOf(
  { room, former, markers }: EditedRoom,
  { tie, entry, elev }: { tie: Tie; entry: Entry; elev: SceneComponent },
): UnseenItem["fate"] {
  const { item } = entry;
  const { now, was } = markers.get(tie) ?? {};
  const before = was && former.find(was.plan, item.id);
  // A wall that was moved on another plan may still be before it on this one.
  const isThere = (other: Twin) =>
    isBeforeWall(other.tie, item) &&
    room.twinsOf(other).every((twin) => twin.drawing === tie.plan || isSeen(twin));
  const others = room
    .twinsOf(entry)
    .filter((other) => other.drawing !== tie.wall && isThere(other));
  const isMoved = before && !isSameTree(before.placement, item.placement);
  if (now === "stayed" && isMoved && others.length > 0) return "goes";

  // No marker takes off what was drawn on the wall, what something was added to there, or what equal rooms share.
  const isShared = room.ties.some((other) => isOtherPlace(tie, other));
  const isLoose = isElevationCopy(elev.id) && !componentsInUse(tie.wall).has(elev.id) && !isShared;
  if (!isLoose) return "stays";
  const wasSeen = !was || (!!before && isBeforeWall(was, before));
  const isGuest = wasSeen && !!before && !isAtHome(former, was, before);
  if (now !== "stayed") {
    // A display on its arm is still that of its wall.
    const isPassed = isGuest && !(hangsOnWalls(item) && isTurnedTo(was.tag, before));
    return isPassed || (wasSeen && others.length > 0) ? "goes" : "stays";
  }
  // A new marker takes no rack out of its row.
  const isTaken = others.some((other) => markers.get(other.tie)?.now !== "stayed");
  if (isTaken && hangsOnWalls(item)) return "goes";
  return isGuest ? "guest" : "stays";
}
