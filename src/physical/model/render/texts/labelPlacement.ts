import { keepValues, oncePerRecord } from "../../../../foundations/model/editing/keptValues";
import { type Box, boxBetween, boxCentre } from "../../../../foundations/model/geometry/boxes";
import type { TextHeightOf } from "../../../../foundations/model/text/textSizes";
import { type LabelPlace, LabelSearch, type PushingPlace } from "./labelSearch";
import type { WaitingLabel } from "./labelSpots";
import { crossingCosts } from "./labelSurroundings";
import {
  type Obstacle,
  type ObstacleKind,
  type PlacedText,
  type Segment,
  type TextPlace,
  TextRoom,
} from "./textRoom";
import { drawnLabel, labelSize } from "./viewLabels";

type PlacedLabel = LabelPlace & TextPlace;

/**
 * Finds room for one label after another: the nearest spot that is free, unless its leader would
 * cross too much. Where leaders still cross or are long, labels make room for each other.
 */
export function placeLabels(
  labels: readonly WaitingLabel[],
  things: TextRoom,
  heightOf: TextHeightOf,
): PlacedText[] {
  const searches = new LabelSearches(things, heightOf);
  const placed = searches.room.place(labels, (label) => searches.placed(label));
  const settled = things.isDragging ? placed : new LabelExchange(placed, searches).settled();
  return settled.map(drawnAt);
}

/** So many free spots are compared for a label, and so few where there is no room for all of them. */
const MOST_COMPARED = 100;
const FEW_COMPARED = 10;
/** There is none if the leaders of more labels than that cross other texts. */
const MOST_LOST = 10;

class LabelSearches {
  /** Of the labels alone: things stay, labels come and go. */
  readonly room: TextRoom;
  private readonly searches = new Map<WaitingLabel, LabelSearch>();
  private lost = 0;

  constructor(
    private readonly things: TextRoom,
    private readonly heightOf: TextHeightOf,
  ) {
    this.room = new TextRoom([], things.isDragging);
  }

  of(label: WaitingLabel): LabelSearch {
    const known = this.searches.get(label);
    if (known) return known;
    const room = { things: this.things.taken(), labels: this.room.taken() };
    const search = new LabelSearch(label, labelSize(label.spec, this.heightOf), room);
    this.searches.set(label, search);
    return search;
  }

  placed(label: WaitingLabel): PlacedLabel {
    const place = this.nearest(label, Infinity) ?? this.of(label).usual();
    if (place.cost >= crossingCosts.text) this.lost += 1;
    return standing(place);
  }

  nearest(label: WaitingLabel, cost: number): LabelPlace | undefined {
    const compared = this.lost > MOST_LOST ? FEW_COMPARED : MOST_COMPARED;
    // The next step of a drag follows at once: any free spot will do.
    return this.of(label).nearest({ cost, compared: this.things.isDragging ? 1 : compared });
  }
}

/** Most labels come and go several times before they stay: only then they are drawn. */
function standing(place: LabelPlace): PlacedLabel {
  const { label, frame, leader } = place;
  // Records with the same fields, in the same order, are compared much faster.
  const taken = (kind: ObstacleKind, { x, y, w, h }: Box, ends?: Segment): Obstacle => {
    return { kind, x, y, w, h, ends, of: label };
  };
  const text = taken("text", frame);
  const line = leader && taken("leader", boxBetween(...leader), leader);
  return { ...place, taken: line ? [text, line] : [text] };
}

const keepDrawn = keepValues<PlacedText>();

/**
 * A label keeps its shapes for as long as it stands where it stood. In a drag most places are the very
 * same ones.
 */
const drawnAt = oncePerRecord(({ label, frame, leader }: LabelPlace): PlacedText => {
  const inputs = [frame.x, frame.y, frame.h, leader !== undefined];
  return keepDrawn(label, { key: "", inputs }, () => {
    const target = leader ? leader[1] : null;
    const look = { at: boxCentre(frame), size: frame, target, box: label.names.box };
    return drawnLabel(label.spec, look, label.idPrefix);
  });
});

// ── Labels that make room for each other ─────────────────────────────────────
// All costs are heights of text: of leaders, and of what they cross.

/** Shorter leaders that cross nothing stay as they are. */
const WORTH_EXCHANGING = 8;
const LEAST_GAIN = 0.01;
/** A drawing without room for its texts has no better order either. */
const MOST_TRIES = 44;
const MOST_FAILED = 20;
/** A leader is at most so much shorter than its label is away. */
const LEADER_SLACK = 1;

/**
 * A label with a leader that is long, or crosses a text or another leader, takes a better place, also
 * where others stand, and these look for room again. All of that costs less each time: so it comes to
 * an end. The worst ones come first.
 */
class LabelExchange {
  private readonly places: Map<object, PlacedLabel>;

  constructor(
    placed: readonly PlacedLabel[],
    private readonly searches: LabelSearches,
  ) {
    this.places = new Map(placed.map((place) => [place.label, place]));
  }

  settled(): PlacedLabel[] {
    let [tries, failed] = [0, 0];
    for (let isSettled = false; !isSettled; ) {
      isSettled = true;
      for (const label of this.worstFirst()) {
        if (tries >= MOST_TRIES || failed >= MOST_FAILED) return [...this.places.values()];
        const place = this.places.get(label) as PlacedLabel;
        const cost = this.costOf(place);
        if (cost < WORTH_EXCHANGING) continue;
        tries += 1;
        failed += 1;
        const better = this.searches.of(label).pushing(cost);
        if (better.some((found) => this.gainsBy(place, found))) [isSettled, failed] = [false, 0];
      }
    }
    return [...this.places.values()];
  }

  private worstFirst(): WaitingLabel[] {
    const costs = [...this.places.values()].map((place) => ({ place, cost: this.costOf(place) }));
    return costs
      .filter(({ cost }) => cost >= WORTH_EXCHANGING)
      .sort((a, b) => b.cost - a.cost)
      .map(({ place }) => place.label);
  }

  /** Labels stay where they were if not all of them find room, or together they stand no better. */
  private gainsBy(label: PlacedLabel, { place, pushed }: PushingPlace): boolean {
    const { places, searches } = this;
    const before = [label, ...[...pushed].map((other) => places.get(other) as PlacedLabel)];
    const most = this.sumOfCosts(before) - LEAST_GAIN;
    for (const text of before) searches.room.lift(text);
    const after = [searches.room.take(standing(place))];
    for (const { label: other } of before.slice(1)) {
      const left = most - this.sumOfCosts(after);
      const found = left > 0 && searches.nearest(other, left + LEADER_SLACK);
      if (!found) break;
      after.push(searches.room.take(standing(found)));
    }
    const isBetter = after.length === before.length && this.sumOfCosts(after) < most;
    if (isBetter) {
      for (const text of after) {
        searches.room.settle(text.label, text);
        places.set(text.label, text);
      }
    } else {
      for (const text of after) searches.room.lift(text);
      for (const text of before) searches.room.take(text);
    }
    return isBetter;
  }

  private sumOfCosts(labels: readonly LabelPlace[]): number {
    return labels.reduce((sum, place) => sum + this.costOf(place), 0);
  }

  private costOf(place: LabelPlace): number {
    return this.searches.of(place.label).leaderCost(place);
  }
}
