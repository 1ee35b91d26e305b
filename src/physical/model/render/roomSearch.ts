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

/** What items have to keep clear of, besides each other */
export interface RoomToSearch {
  /** One list for each thing that is in the way */
  obstacles: readonly (readonly Box[])[];
  /** Only new items look for room: what has it stays there until the drag is over. */
  isDragging?: boolean;
}

/** With more of them it is quicker to look for room again than to look at each. */
const MOST_CHANGES = 200;

/**
 * Finds room for one item after another: earlier ones choose first. All keep clear of each other and
 * of the obstacles.
 *
 * One step of a drag changes little, and leaves most items where they are. `findRoom` adds what it
 * finds to the boxes that are taken.
 */
export function findRooms<Item extends PlacedItem, Found extends FoundRoom>(
  items: readonly Item[],
  { obstacles, isDragging }: RoomToSearch,
  findRoom: FindRoom<Item, Found>,
): Found[] {
  const found: Found[] = [];
  const layout: RoomLayout = { items, obstacles, found };
  const last = lastLayoutOf(items);
  if (isDragging && last.layout)
    return roomsInDrag(items, { obstacles, before: last.layout }, findRoom);
  const before = isComparable(last.layout, layout) ? last.layout : undefined;
  last.layout = layout;

  const changes = before ? changesSince(before, layout) : { gone: [], come: [] };

  let taken: NearbyBoxes<TakenBox> | undefined;
  for (const [i, item] of items.entries()) {
    // The same kind of items always comes with the same search.
    const former = before?.items[i] === item ? (before.found[i] as Found | undefined) : undefined;
    if (former && !isDisturbed(former, changes)) {
      found.push(former);
      for (const box of former.boxes) taken?.add(box);
      continue;
    }
    taken ??= nearbyTaken(layout);
    const known = before?.found[i]?.blockers.filter((box) => !includesBox(changes.gone, box));
    const room = findRoom(item, taken, blockerFinder(taken, known));
    const isSame = former && isSameRoom(former.boxes, room.boxes);
    if (!isSame) {
      changes.gone.push(...(before?.found[i]?.boxes ?? []));
      changes.come.push(...room.boxes);
    }
    found.push(isSame ? { ...room, shapes: former.shapes } : room);
  }
  return found;
}

/** The layout before the drag stays the last one, with which that after it is compared. */
function roomsInDrag<Item extends PlacedItem, Found extends FoundRoom>(
  items: readonly Item[],
  { obstacles, before }: { obstacles: RoomToSearch["obstacles"]; before: RoomLayout },
  findRoom: FindRoom<Item, Found>,
): Found[] {
  const kept = new Map<PlacedItem, Found>();
  before.items.forEach((item, i) => {
    kept.set(item, before.found[i] as Found);
  });
  const found = items.flatMap((item) => kept.get(item) ?? []);
  if (found.length === items.length) return found;
  const taken = nearbyTaken({ items, obstacles, found });
  return items.map((item) => kept.get(item) ?? findRoom(item, taken, blockerFinder(taken)));
}

/** `blockerOf` gives it one of the boxes that overlap a zone. */
type FindRoom<Item, Found> = (
  item: Item,
  taken: NearbyBoxes<TakenBox>,
  blockerOf: FindBlocker,
) => Found;

export type FindBlocker = (zone: Box) => Box | undefined;

/**
 * What is in the way of one place often is in that of the next one too, and what was there the last
 * time mostly still is: only where none of that is does it look through everything.
 */
function blockerFinder(taken: NearbyBoxes, known: Box[] = []): FindBlocker {
  let last = 0;
  return (zone) => {
    for (let i = 0; i < known.length; i++) {
      const at = (last + i) % known.length;
      const box = known[at];
      if (!box || !boxesOverlap(box, zone)) continue;
      last = at;
      return box;
    }
    const found = taken.anyNear(zone);
    if (found) known.push(found);
    return found;
  };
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

function nearbyTaken({ items, obstacles, found }: RoomLayout): NearbyBoxes<TakenBox> {
  const taken = nearbyBoxes<TakenBox>([]);
  for (const item of items) for (const box of item.taken) taken.add(box);
  for (const boxes of obstacles) for (const box of boxes) taken.add(box);
  for (const { boxes } of found) for (const box of boxes) taken.add(box);
  return taken;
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
