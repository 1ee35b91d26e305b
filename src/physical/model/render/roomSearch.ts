import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { type Box, boxesOverlap } from "../../../foundations/model/geometry/boxes";
import { type NearbyBoxes, nearbyBoxes } from "./nearbyBoxes";

/** Something that goes wherever there is room for it, or for its labels */
export interface PlacedItem {
  /** What all others keep clear of */
  taken: readonly Box[];
}

export interface TakenBox extends Box {
  /** Leaders of others should not run through it. */
  isText?: true;
}

export interface FoundRoom {
  shapes: readonly DrawPrimitive[];
  /** The room that they take */
  boxes: readonly TakenBox[];
  /** Where something new would be in their way */
  free: readonly Box[];
  /** What kept them from better places */
  blockers: readonly Box[];
}

/** With more of them it is quicker to look for room again than to look at each. */
const MOST_CHANGES = 200;

/**
 * Finds room for one item after another: earlier ones choose first. All keep clear of each other and
 * of the obstacles: one list for each other thing that is in the way.
 *
 * One step of a drag changes little, and leaves most items where they are. `findRoom` adds what it
 * finds to the boxes that are taken.
 */
export function findRooms<Item extends PlacedItem>(
  items: readonly Item[],
  obstacles: readonly (readonly Box[])[],
  findRoom: (item: Item, taken: NearbyBoxes<TakenBox>) => FoundRoom,
): FoundRoom[] {
  const found: FoundRoom[] = [];
  const layout: RoomLayout = { items, obstacles, found };
  const last = lastLayoutOf(items);
  const before = isComparable(last.layout, layout) ? last.layout : undefined;
  last.layout = layout;

  const changes = before ? changesSince(before, layout) : { gone: [], come: [] };

  let taken: NearbyBoxes<TakenBox> | undefined;
  for (const [i, item] of items.entries()) {
    const former = before?.items[i] === item ? before.found[i] : undefined;
    if (former && !isDisturbed(former, changes)) {
      found.push(former);
      for (const box of former.boxes) taken?.add(box);
      continue;
    }
    taken ??= nearbyBoxes(takenBoxes(layout));
    const room = findRoom(item, taken);
    const isSame = former && isSameRoom(former.boxes, room.boxes);
    if (!isSame) {
      changes.gone.push(...(before?.found[i]?.boxes ?? []));
      changes.come.push(...room.boxes);
    }
    found.push(isSame ? { ...room, shapes: former.shapes } : room);
  }
  return found;
}

// ── What has changed since the last time ─────────────────────────────────────

interface RoomLayout {
  items: readonly PlacedItem[];
  obstacles: readonly (readonly Box[])[];
  /** For each item, as far as it is found */
  found: FoundRoom[];
}

interface LastLayout {
  layout?: RoomLayout;
}

const lastLayouts = new WeakMap<PlacedItem, LastLayout>();

/** All items of a drawing share one record: a step of a drag has only its new ones to add. */
function lastLayoutOf(items: readonly PlacedItem[]): LastLayout {
  const known = items.find((item) => lastLayouts.has(item));
  const last = (known && lastLayouts.get(known)) ?? {};
  for (const item of items) if (!lastLayouts.has(item)) lastLayouts.set(item, last);
  return last;
}

/** With more or fewer things in it, a layout says nothing about each of them. */
function isComparable(before: RoomLayout | undefined, now: RoomLayout): before is RoomLayout {
  return (
    before?.items.length === now.items.length && before.obstacles.length === now.obstacles.length
  );
}

function takenBoxes({ items, obstacles, found }: RoomLayout): TakenBox[] {
  const ofFound = found.flatMap(({ boxes }) => boxes);
  return [...items.flatMap(({ taken }) => taken), ...obstacles.flat(), ...ofFound];
}

/** Boxes that are no longer where they were, and those that were not there before */
interface RoomChanges {
  gone: Box[];
  come: Box[];
}

function changesSince(before: RoomLayout, now: RoomLayout): RoomChanges {
  const changes: RoomChanges = { gone: [], come: [] };
  const compare = (former: readonly Box[], boxes: readonly Box[]) => {
    if (isSameRoom(former, boxes)) return;
    changes.gone.push(...former.filter((box) => !includesBox(boxes, box)));
    changes.come.push(...boxes.filter((box) => !includesBox(former, box)));
  };
  now.items.forEach(({ taken }, i) => {
    compare(before.items[i]?.taken ?? [], taken);
  });
  now.obstacles.forEach((boxes, i) => {
    compare(before.obstacles[i] ?? [], boxes);
  });
  return changes;
}

/** Whether something might find a better place now, or may no longer stay where it is. */
function isDisturbed({ free, blockers }: FoundRoom, { gone, come }: RoomChanges): boolean {
  return (
    gone.length > MOST_CHANGES ||
    blockers.some((blocker) => includesBox(gone, blocker)) ||
    free.some((place) => come.some((box) => boxesOverlap(box, place)))
  );
}

function isSameRoom(a: readonly Box[], b: readonly Box[]): boolean {
  if (a === b) return true;
  return a.length === b.length && a.every((box, i) => isSameBox(box, b[i] ?? box));
}

function includesBox(boxes: readonly Box[], wanted: Box): boolean {
  return boxes.some((box) => isSameBox(box, wanted));
}

function isSameBox(a: Box, b: Box): boolean {
  return a === b || (a.x === b.x && a.y === b.y && a.w === b.w && a.h === b.h);
}
