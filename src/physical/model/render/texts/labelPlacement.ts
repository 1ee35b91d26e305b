import { keepValues } from "../../../../foundations/model/editing/keptValues";
import { boxCentre } from "../../../../foundations/model/geometry/boxes";
import { distance } from "../../../../foundations/model/geometry/planeGeometry";
import type { TextHeightOf } from "../../../../foundations/model/text/textSizes";
import {
  crossingCost,
  crossingCosts,
  freePlace,
  isFree,
  type LabelPlace,
  placeAt,
  type WaitingLabel,
} from "./labelSpots";
import type { PlacedText, TakenRoom, TextRoom } from "./textRoom";
import { drawnLabel, type LabelSize, labelSize } from "./viewLabels";

type PlacedLabel = LabelPlace & PlacedText;

/**
 * Finds room for one label after another: the nearest spot that is free, unless its leader would
 * cross too much. Where leaders still cross or are long, labels make room for each other.
 */
export function placeLabels(
  labels: readonly WaitingLabel[],
  room: TextRoom,
  heightOf: TextHeightOf,
): PlacedText[] {
  const look = (label: WaitingLabel) =>
    drawnAt(nearestPlace(label, labelSize(label.spec, heightOf), room));
  const placed = room.place(labels, look);
  return room.isDragging ? placed : new LabelExchange(placed, room, look).settled();
}

/** So many free spots are compared, if one of them has a leader that crosses no other. */
const ENOUGH_COMPARED = 60;

function nearestPlace(label: WaitingLabel, size: LabelSize, room: TextRoom): LabelPlace {
  const taken = room.taken();
  let compared = 0;
  let usual: LabelPlace | undefined;
  let best: LabelPlace | undefined;
  let least = Infinity;
  for (const spot of label.spots(size)) {
    // The next step of a drag follows at once: any free spot will do.
    const isEnough =
      room.isDragging || (compared >= ENOUGH_COMPARED && least < crossingCosts.leader);
    if (spot.away >= least || (best && isEnough)) break;
    usual ??= placeAt(label, spot, size);
    const place = freePlace({ label, size, taken }, spot);
    if (!place) continue;
    compared += 1;
    const cost = spot.away + crossingCost(place, { taken });
    if (cost < least) [best, least] = [place, cost];
  }
  const found = best ?? usual;
  if (!found) throw new Error(`No spot for the label of ${label.spec.id}`);
  return found;
}

const keepDrawn = keepValues<PlacedLabel>();

/** A label keeps its shapes for as long as it stands where it stood. */
function drawnAt(place: LabelPlace): PlacedLabel {
  const { label, frame, leader } = place;
  const inputs = [frame.x, frame.y, frame.h, leader !== undefined];
  return keepDrawn(label, { key: "", inputs }, () => {
    const target = leader ? leader[1] : null;
    const look = { at: boxCentre(frame), size: frame, target, box: label.names.box };
    const { shapes, taken } = drawnLabel(label.spec, look, label.idPrefix);
    return { ...place, shapes, taken: taken.map((obstacle) => ({ ...obstacle, of: label })) };
  });
}

// ── Labels that make room for each other ─────────────────────────────────────
// All costs are heights of text: of leaders, and of what they cross.

/** Shorter leaders that cross nothing stay as they are. */
const WORTH_EXCHANGING = 8;
const LEAST_GAIN = 0.01;
/** A drawing without room for its texts has no better order either. */
const MOST_TRIES = 40;

const PUSH_COST = 2;
const MOST_PUSHED = 3;
const FARTHEST = 20;

interface PushingPlace extends LabelPlace {
  pushed: ReadonlySet<object>;
  cost: number;
}

/**
 * A label with a leader that is long, or crosses a text or another leader, takes a better place, also
 * where others stand, and these look for room again. All of that costs less each time: so it comes to
 * an end.
 */
class LabelExchange {
  private readonly places: Map<object, PlacedLabel>;

  constructor(
    placed: readonly PlacedLabel[],
    private readonly room: TextRoom,
    private readonly look: (label: WaitingLabel) => PlacedLabel,
  ) {
    this.places = new Map(placed.map((place) => [place.label, place]));
  }

  settled(): PlacedLabel[] {
    let tries = 0;
    for (let isSettled = false; !isSettled; ) {
      isSettled = true;
      for (const label of this.places.keys()) {
        const place = this.places.get(label) as PlacedLabel;
        const cost = leaderCost(place, this.room.taken());
        if (cost < WORTH_EXCHANGING || ++tries > MOST_TRIES) continue;
        const better = pushingPlaces(place, cost, this.room.taken());
        if (better.some((found) => this.gainsBy(place, found))) isSettled = false;
      }
    }
    return [...this.places.values()];
  }

  /** Labels stay where they were if not all of them find room, or together they stand no better. */
  private gainsBy(place: PlacedLabel, { pushed, ...found }: PushingPlace): boolean {
    const { room, places } = this;
    const before = [place, ...[...pushed].map((label) => places.get(label) as PlacedLabel)];
    const cost = this.costOf(before);
    for (const text of before) room.lift(text);
    const after = [room.take(drawnAt(found))];
    for (const { label } of before.slice(1)) after.push(room.take(this.look(label)));

    const areFree = after.every((text) => isFree(text, room.taken()));
    if (areFree && this.costOf(after) < cost - LEAST_GAIN) {
      for (const text of after) {
        room.settle(text.label, text);
        places.set(text.label, text);
      }
      return true;
    }
    for (const text of after) room.lift(text);
    for (const text of before) room.take(text);
    return false;
  }

  private costOf(labels: readonly PlacedLabel[]): number {
    return labels.reduce((sum, place) => sum + leaderCost(place, this.room.taken()), 0);
  }
}

/** The best places for a label if others make room */
function pushingPlaces(
  { label, frame: size }: PlacedLabel,
  costNow: number,
  taken: TakenRoom,
): PushingPlace[] {
  const found: PushingPlace[] = [];
  for (const spot of label.spots(size)) {
    if (spot.away >= Math.min(costNow, FARTHEST)) break;
    const pushed = new Set<object>();
    const place = freePlace({ label, size, taken, pushed }, spot);
    if (!place) continue;
    const cost = spot.away + crossingCost(place, { taken, pushed }) + PUSH_COST * pushed.size;
    if (pushed.size <= MOST_PUSHED && cost < costNow) found.push({ ...place, pushed, cost });
  }
  const most = costNow < crossingCosts.leader ? 4 : 32;
  return found.sort((a, b) => a.cost - b.cost).slice(0, most);
}

function leaderCost(place: PlacedLabel, taken: TakenRoom): number {
  const length = place.leader ? distance(...place.leader) / place.frame.h : 0;
  return length + crossingCost(place, { taken });
}
