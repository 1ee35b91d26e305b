import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import type { SceneComponent } from "../../../foundations/model/scene";
import { componentsInUse } from "../components/takeOutComponents";
import { hangsOnWalls } from "../walls/hangingPlaces";
import { isElevationCopy } from "../walls/twinCopies";
import type { EditedRoom } from "./markerChanges";
import { type Entry, entriesIn, isOnPlan, isOtherPlace, type Tie } from "./roomRecords";
import { takeOffWall } from "./wallChanges";
import { isAtHome, isBeforeWall } from "./wallMembers";

/**
 * Each wall that sees a thing has a record of it, as in a corner. What no plan shows before the wall any more goes
 * from there:
 *
 *                         another wall shows it    no other does
 *   the thing was moved   goes                     stays: in the middle of the room, it is still of that wall
 *   a marker was          goes, if loose           stays, but for guests
 */
export function leaveWalls(edited: EditedRoom, moved: readonly Entry[]): void {
  const { room } = edited;
  // The elevation on which something is moved keeps it, wherever it stands.
  const keeps = moved.find((entry) => !isOnPlan(entry))?.drawing;
  const unseen = room.ties.flatMap((tie) => (tie.wall === keeps ? [] : unseenItems(edited, tie)));
  // A copied room that is pulled to its place leaves nothing at the walls that it was pasted over.
  const isRoom = moved.length > 1 && unseen.some((one) => one.isGuest && hangsOnWalls(one.item));
  for (const one of unseen) {
    if (letsGo(edited, one) || (isRoom && one.isGuest)) takeOffWall(room, one.tie, one.elev);
  }
}

interface UnseenItem extends Entry {
  tie: Tie;
  elev: SceneComponent;
  /** By itself, and not with its marker */
  isMoved: boolean;
  /** The wall has it from this plan alone, and nothing was added to it there. */
  isLoose: boolean;
  /** The same, and it only stood before the wall: the marker passed it by. */
  isGuest: boolean;
}

function unseenItems({ room, former, markers }: EditedRoom, tie: Tie): UnseenItem[] {
  const { now, was } = markers.get(tie) ?? {};
  const used = componentsInUse(tie.wall);
  const isShared = room.ties.some((other) => isOtherPlace(tie, other));
  return entriesIn(tie.plan).flatMap((entry) => {
    const elev = room.twinBy(tie, entry);
    const twins = elev ? room.twinsOf({ drawing: tie.wall, item: elev }) : [];
    if (!elev || twins.some((twin) => isBeforeWall(twin.tie, twin.item))) return [];
    const before = was && former.find(was.plan, entry.item.id);
    const isElsewhere = !!before && !isSameTree(before.placement, entry.item.placement);
    const isLoose = isElevationCopy(elev.id) && !isShared && !used.has(elev.id);
    const isPassed = !!before && isBeforeWall(was, before) && !isAtHome(former, was, before);
    const isMoved = isElsewhere && now === "stayed";
    return { ...entry, tie, elev, isMoved, isLoose, isGuest: isLoose && isPassed };
  });
}

function letsGo({ room, markers }: EditedRoom, one: UnseenItem): boolean {
  const { tie, item, isMoved, isLoose, isGuest } = one;
  const others = room
    .twinsOf(one)
    .filter((other) => other.drawing !== tie.wall && isBeforeWall(other.tie, item));
  if (isMoved) return others.length > 0;
  if (!isLoose) return false;
  if (markers.get(tie)?.now !== "stayed") return isGuest || others.length > 0;
  // A new marker takes no rack out of its row.
  return hangsOnWalls(item) && others.some((other) => markers.get(other.tie)?.now !== "stayed");
}
