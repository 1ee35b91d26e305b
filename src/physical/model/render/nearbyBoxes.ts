import { type Box, boxesOverlap } from "../../../foundations/model/geometry/boxes";

/** Inches: the room round one label lies in one stripe or two. */
const STRIPE = 48;
/** A wider box would stand in too many stripes: it is looked at for every zone. */
const MOST_STRIPES = 16;

export interface NearbyBoxes<Placed extends Box = Box> {
  add(box: Placed): void;
  /** The boxes that overlap a zone, in no order. A box may come twice. */
  near(zone: Box): Placed[];
  /** One of the boxes that overlap a zone */
  anyNear(zone: Box): Placed | undefined;
}

/** Sorts boxes into upright stripes, so that not each of them is compared with every zone. */
export function nearbyBoxes<Placed extends Box>(boxes: readonly Placed[]): NearbyBoxes<Placed> {
  const stripes = new Map<number, Placed[]>();
  const wide: Placed[] = [];

  function add(box: Placed): void {
    const { first, last } = stripesOf(box);
    if (last - first >= MOST_STRIPES) {
      wide.push(box);
      return;
    }
    for (let stripe = first; stripe <= last; stripe++) {
      const known = stripes.get(stripe);
      if (known) known.push(box);
      else stripes.set(stripe, [box]);
    }
  }

  function near(zone: Box): Placed[] {
    const { first, last } = stripesOf(zone);
    const isNear = (box: Box) => boxesOverlap(box, zone);
    const found = wide.filter(isNear);
    if (last - first >= MOST_STRIPES) return found.concat(...stripes.values()).filter(isNear);
    for (let stripe = first; stripe <= last; stripe++) {
      for (const box of stripes.get(stripe) ?? []) if (isNear(box)) found.push(box);
    }
    return found;
  }

  function anyNear(zone: Box): Placed | undefined {
    const { first, last } = stripesOf(zone);
    if (last - first >= MOST_STRIPES) return near(zone)[0];
    for (let stripe = first; stripe <= last; stripe++) {
      const found = anyOverlapping(stripes.get(stripe) ?? [], zone);
      if (found) return found;
    }
    return anyOverlapping(wide, zone);
  }

  boxes.forEach(add);
  return { add, near, anyNear };
}

/** Drags look through thousands of boxes with every step: hence the plain loop. */
function anyOverlapping<Placed extends Box>(
  boxes: readonly Placed[],
  zone: Box,
): Placed | undefined {
  for (let i = 0; i < boxes.length; i++) {
    const box = boxes[i];
    if (box && boxesOverlap(box, zone)) return box;
  }
  return undefined;
}

function stripesOf({ x, w }: Box): { first: number; last: number } {
  return { first: Math.floor(x / STRIPE), last: Math.floor((x + w) / STRIPE) };
}
