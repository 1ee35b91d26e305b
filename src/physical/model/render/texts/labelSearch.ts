import { type Box, boxCentre } from "../../../../foundations/model/geometry/boxes";
import { distance } from "../../../../foundations/model/geometry/planeGeometry";
import type { LabelFrame, WaitingLabel } from "./labelSpots";
import { crossingCosts, type LabelRoom, LabelSurroundings } from "./labelSurroundings";
import { OpenSpots } from "./openSpots";
import type { Segment } from "./textRoom";
import { type LabelSize, labelLeaderPoints } from "./viewLabels";

export interface LabelPlace {
  label: WaitingLabel;
  frame: Box & LabelSize;
  leader?: Segment;
  /** How far away it is, and what its leader crosses: in heights of its text */
  cost: number;
}

export interface PushingPlace {
  place: LabelPlace;
  /** The labels that make room for it */
  pushed: ReadonlySet<object>;
}

/** So many free spots are compared, if one of them has a leader that crosses no other. */
const ENOUGH_COMPARED = 25;

/** In heights of its text: whoever has a place looks no farther for a better one. */
const FARTHEST = 20;

const PUSH_COST = 2;
const MOST_PUSHED = 3;

/** Looks for the best places of one label, again and again while others move. */
export class LabelSearch {
  private readonly surroundings: LabelSurroundings;
  private readonly spots: OpenSpots;
  /** Thousands of places are looked at: one record serves for all of them. */
  private readonly frame: LabelFrame;

  constructor(
    private readonly label: WaitingLabel,
    size: LabelSize,
    room: LabelRoom,
  ) {
    const { w, h, textHeight } = size;
    this.frame = { x: 0, y: 0, w, h, textHeight, away: 0, slideU: 0, slideV: 0, doubt: 0 };
    this.surroundings = new LabelSurroundings(label, size, room);
    this.spots = new OpenSpots(label, size, this.surroundings);
  }

  /** The best free place that costs less than that, of so many free ones */
  nearest(most: { cost: number; compared: number }): LabelPlace | undefined {
    const { frame, spots, surroundings } = this;
    let best: LabelPlace | undefined;
    let least = most.cost;
    let compared = 0;
    for (let i = 0; spots.put(frame, i, best ? Math.min(least, FARTHEST) : least); i++) {
      if (!this.findsRoom(frame)) continue;
      const leader = this.leaderFrom(frame);
      const own = frame.away + frame.doubt;
      const cost = own + surroundings.crossingCost(leader, least - own);
      if (cost < least) {
        best = this.placeAt(frame, leader, cost);
        least = cost;
      }
      compared += 1;
      const isEnough = compared >= ENOUGH_COMPARED && least < crossingCosts.leader;
      if (best && (isEnough || compared >= most.compared)) break;
    }
    return best;
  }

  /** Where it stands if there is no room */
  usual(): LabelPlace {
    const frame = { ...this.frame, ...this.spots.usual };
    return this.placeAt(frame, this.leaderFrom(frame), Infinity);
  }

  /** The best places if others make room, of those that cost less than the one that it has */
  pushing(costNow: number): PushingPlace[] {
    const { frame, spots, surroundings } = this;
    const found: PushingPlace[] = [];
    for (let i = 0; spots.put(frame, i, Math.min(costNow, FARTHEST)); i++) {
      const leader = this.leaderFrom(frame);
      const pushed = surroundings.labelsToPush(frame, leader, MOST_PUSHED);
      if (pushed.size > MOST_PUSHED) continue;
      const own = frame.away + frame.doubt + PUSH_COST * pushed.size;
      const cost = own + surroundings.thingCost(leader, costNow - own);
      if (cost < costNow) found.push({ place: this.placeAt(frame, leader, cost), pushed });
    }
    const most = costNow < crossingCosts.leader ? 4 : 8;
    return found.sort((a, b) => a.place.cost - b.place.cost).slice(0, most);
  }

  /** What its leader costs where it stands now */
  leaderCost({ leader, frame }: LabelPlace): number {
    if (!leader) return 0;
    const length = distance(...leader) / frame.textHeight;
    return length + this.surroundings.doubtAt(frame) + this.surroundings.crossingCost(leader);
  }

  /** Past other labels it may slide on. */
  private findsRoom(frame: LabelFrame): boolean {
    const { surroundings } = this;
    let other = surroundings.labelAt(frame);
    while (other) {
      if (!surroundings.slidesPast(frame, other)) return false;
      other = surroundings.labelAt(frame) ?? surroundings.thingAt(frame);
    }
    return true;
  }

  private leaderFrom(frame: LabelFrame): Segment | undefined {
    if (frame.away === 0) return undefined;
    const at = boxCentre(frame);
    return labelLeaderPoints(at, frame, this.label.leaderTarget(at, frame));
  }

  private placeAt(
    { x, y, w, h, textHeight }: LabelFrame,
    leader: Segment | undefined,
    cost: number,
  ): LabelPlace {
    return { label: this.label, frame: { x, y, w, h, textHeight }, leader, cost };
  }
}
