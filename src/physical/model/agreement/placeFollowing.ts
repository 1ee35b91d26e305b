import type { SceneComponent, Vec3 } from "../../../foundations/model/scene";
import { shiftComponent } from "../components/moveComponents";
import { scaleVec3, subtractVec3 } from "../solver/boxGeometry";
import type { Entry, RoomRecords, Twin } from "../walls/roomRecords";
import { elevationToPlan, planToElevation } from "../wallTags/wallTagGeometry";

/** An item whose place holds: its spot on the plan, its height, or both. */
export interface Truth extends Entry {
  spot: boolean;
  height: boolean;
  /** Missing: it stands there already. */
  center?: Vec3;
  /** Only the marker of one plan sees it there: others have it where it was. */
  isOwnView?: boolean;
}

/** Inches: nothing that the user moves goes less far. */
export const SAME_PLACE = 0.001;

/** What an item that has gone so far has to say; null for one that stayed. */
export function truthOfMove({ drawing, item }: Entry, by: Vec3): Truth | null {
  const spot = Math.hypot(by.x, by.y) > SAME_PLACE;
  const height = Math.abs(by.z) > SAME_PLACE;
  return spot || height ? { drawing, item, spot, height } : null;
}

/** Brings the places of items to all other drawings. What is given first holds. */
export class PlaceFollowing {
  private readonly spots: Following;
  private readonly heights: Following;

  constructor(room: RoomRecords) {
    this.spots = new Following(room, (former, { x, y }) => ({ x, y, z: former.z }));
    this.heights = new Following(room, (former, { z }) => ({ ...former, z }));
  }

  follow(truths: readonly Truth[]): void {
    this.spots.follow(truths.filter(({ spot }) => spot));
    // People stand on the floor, unless a drawing has put them onto something.
    this.heights.follow(truths.filter(({ height, item }) => height && item.kind !== "person"));
  }
}

/** Each record is placed once. */
class Following {
  private readonly settled = new Set<SceneComponent>();
  private carried = new Map<SceneComponent, Entry>();

  constructor(
    private readonly room: RoomRecords,
    /** What of a new place counts */
    private readonly takeOver: (former: Vec3, center: Vec3) => Vec3,
  ) {}

  follow(given: (Entry & Pick<Truth, "center" | "isOwnView">)[]): void {
    const held: typeof given = [];
    for (const truth of given) {
      if (this.settled.has(truth.item)) continue;
      this.settled.add(truth.item);
      held.push(truth);
    }
    for (const truth of held) {
      if (truth.center) this.move(truth, truth.center);
    }
    // The list grows from drawing to drawing.
    const truths: Entry[] = held.filter(({ isOwnView }) => !isOwnView);
    for (const truth of truths) {
      for (const twin of this.room.twinsOf(truth)) {
        if (this.settled.has(twin.item)) continue;
        this.settled.add(twin.item);
        const isMoved = this.move(twin, this.placeOfTwin(twin, truth));
        if (isMoved || this.carried.has(twin.item)) truths.push(twin);
      }
    }
    const carried = [...this.carried.values()];
    this.carried = new Map();
    if (carried.length > 0) this.follow(carried);
  }

  private placeOfTwin(twin: Twin, truth: Entry): Vec3 {
    const { tie, drawing } = twin;
    const told = this.room.centerOf(truth);
    if (drawing === tie.plan) return { ...elevationToPlan(tie.tag, told), z: told.z };
    const seen = { ...planToElevation(tie.tag, told), z: told.z };
    // A box can be moved along its wall, but not out of it.
    return this.room.isSetIntoWall(twin) ? { ...seen, y: this.room.centerOf(twin).y } : seen;
  }

  /** False when the item stands there already. */
  private move(entry: Entry, center: Vec3): boolean {
    const former = this.room.centerOf(entry);
    const place = this.takeOver(former, center);
    const by = subtractVec3(place, former);
    if (!truthOfMove(entry, by)) return false;
    this.room.moveTo(entry, place);
    this.carryAlong(entry, by);
    return true;
  }

  /** What hangs on a moved item goes with it, but for what has its place already. */
  private carryAlong(moved: Entry, by: Vec3): void {
    for (const item of this.room.hangingOn(moved)) {
      const isSettled = this.settled.has(item);
      if (item.placement.type === "relative") {
        if (isSettled) shiftComponent(item, scaleVec3(by, -1));
      } else if (!isSettled) shiftComponent(item, by);
      if (isSettled || this.carried.has(item)) continue;
      const follower = { drawing: moved.drawing, item };
      this.carried.set(item, follower);
      this.carryAlong(follower, by);
    }
  }
}
