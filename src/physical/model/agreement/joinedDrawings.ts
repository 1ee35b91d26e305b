import type { SceneComponent } from "../../../foundations/model/scene";
import type { Entry, RoomRecords, Tie } from "../walls/roomRecords";
import { nearestWall } from "../walls/wallOwners";
import type { MarkerChange } from "./markerChanges";
import { PlaceFollowing } from "./placeFollowing";
import { type Arrival, joinPlan, joinWall } from "./wallMembers";

export interface ArrivedItems {
  /** All that may be missing somewhere */
  items: Iterable<SceneComponent>;
  /** What was put where it is */
  placed: ReadonlySet<SceneComponent>;
}

/** One that is only updated finds what it lacks, and changes nothing on its plan. */
type TieChange = MarkerChange["now"] | "updated" | undefined;

/** These come to a plan with all that hangs on their wall. */
const bringsItems: readonly TieChange[] = ["new", "again", "pasted", "amongRooms", "updated"];

/**
 * Makes the records that are missing. A new one on a wall may be missing on another plan, and what
 * was turned to its wall may stand before a second one by now.
 */
export function joinDrawings(
  room: RoomRecords,
  { items: arrived, placed }: ArrivedItems,
  changeOf: (tie: Tie) => TieChange,
): void {
  let items = new Set(arrived);
  let isFirst = true;
  while (isFirst || items.size > 0) {
    const joined: Entry[] = [];
    const join = (tie: Tie, add: typeof joinWall, isHere = (_item: SceneComponent) => true) => {
      const change = (isFirst && changeOf(tie)) || "stayed";
      const isNew = change === "new" || change === "again";
      const arrival: Arrival = {
        precedence: isNew || change === "updated" ? "wall" : "plan",
        hangs: (item) => isNew || placed.has(item),
        isPlaced: (item) => !isNew && placed.has(item),
      };
      // What its plan lacks before a marker, somebody may have taken to another wall.
      const isChanged = add === joinPlan ? bringsItems.includes(change) : change !== "stayed";
      const truths = (add === joinPlan ? tie.wall : tie.plan).components
        .filter((item) => (isChanged || items.has(item)) && isHere(item))
        .flatMap((item) => add(room, tie, item, arrival));
      new PlaceFollowing(room).follow(truths);
      joined.push(...truths.flatMap((truth) => [truth, ...room.twinsOf(truth)]));
    };
    for (const tie of room.ties) {
      join(tie, joinPlan);
      join(tie, joinWall, (item) => nearestWall(room, { drawing: tie.plan, item }) === tie);
    }
    // Others that see a thing show it as it hangs on the nearest.
    for (const tie of room.ties) join(tie, joinWall);
    items = new Set(joined.map(({ item }) => item));
    isFirst = false;
  }
}
