import { clamp } from "../../../foundations/model/geometry/clamp";
import { railSlotStarts } from "../../../foundations/model/geometry/railSlots";
import type { Id } from "../../../foundations/model/scene";
import type { MountedItem } from "./rackOccupancy";
import { type RackUnits, rackRangesConflict, rackZoneRuCount, zoneTopStart } from "./rackPositions";

interface RackDrop {
  units: RackUnits;
  /** The others rather move into the room below, which the moved items have left. */
  pushDown: boolean;
}

/**
 * Where the items of a rack stand after some of them were dropped where they now are. These keep
 * their places, the others make room in their order, and go no further than they must:
 *
 *   3 │ c │        │ a │ ◀ dropped
 *   2 │ b │   ▶    │ c │
 *   1 │ a │        │ b │
 *
 * Null when they can't.
 */
export function resolvePushes(
  items: readonly MountedItem[],
  movedIds: readonly Id[],
  { units, pushDown }: RackDrop,
): MountedItem[] | null {
  const moved = items.filter(({ id }) => movedIds.includes(id));
  const others = items.filter(({ id }) => !movedIds.includes(id));
  const standsInZone = ({ startRu, ru, srZone }: MountedItem) =>
    startRu >= 1 && startRu + ru - 1 <= rackZoneRuCount(srZone, units);
  if (!moved.every(standsInZone)) return null;
  if (moved.some((item, i) => isInTheWay(item, moved.slice(i + 1)))) return null;
  if (others.every((item) => standsInZone(item) && !isInTheWay(item, moved))) return [...items];
  const [item] = moved;
  const aside = moved.length === 1 && item ? slideAside(item, others) : undefined;
  if (aside) return [aside, ...others];

  const fromBottom = others.sort((a, b) => a.startRu - b.startRu);
  const fromTop = fromBottom.toReversed();
  const [first, last, step] = pushDown ? [fromBottom, fromTop, 1] : [fromTop, fromBottom, -1];
  // Packed at the end that they are pushed to, they show how far each can give way at most.
  const end = pushDown ? 1 : units.totalRu;
  const packed = lineUp(first, moved, { units, step, startOf: () => end });
  if (!packed) return null;
  const limits = new Map(packed.map(({ id, startRu }) => [id, startRu]));
  const startOf = ({ id, startRu }: MountedItem) =>
    (pushDown ? Math.max : Math.min)(startRu, limits.get(id) ?? startRu);
  const pushed = lineUp(last, moved, { units, step: -step, startOf });
  return pushed && [...moved, ...pushed];
}

function isInTheWay(item: MountedItem, others: readonly MountedItem[]): boolean {
  return others.some((other) => rackRangesConflict(item, other));
}

/** An item narrower than the rack first looks for room beside the others. */
function slideAside(item: MountedItem, others: readonly MountedItem[]): MountedItem | undefined {
  return [item.railSlot, ...railSlotStarts(item.railSpan)]
    .map((railSlot) => ({ ...item, railSlot }))
    .find((candidate) => !isInTheWay(candidate, others));
}

interface LineUp {
  units: RackUnits;
  /** Up or down */
  step: number;
  /** Where an item begins to look for its place */
  startOf: (item: MountedItem) => number;
}

/** Places items one after the other, clear of the moved ones. Null when one leaves the rack. */
function lineUp(
  items: readonly MountedItem[],
  moved: readonly MountedItem[],
  { units, step, startOf }: LineUp,
): MountedItem[] | null {
  const placed: MountedItem[] = [];
  for (const item of items) {
    const topStart = zoneTopStart(item.ru, rackZoneRuCount(item.srZone, units));
    const next = { ...item, startRu: clamp(startOf(item), 1, topStart) };
    const queue = placed.filter((_, i) => isQueuedBehind(item, items[i]));
    const hasReached = (other: MountedItem) =>
      step > 0 ? next.startRu < other.startRu + other.ru : next.startRu + next.ru > other.startRu;
    while (isInTheWay(next, moved) || queue.some(hasReached)) {
      next.startRu += step;
      if (next.startRu < 1 || next.startRu > topStart) return null;
    }
    placed.push(next);
  }
  return placed;
}

/** What stands side by side needn't wait for each other, nor what lay over another one before. */
function isQueuedBehind(item: MountedItem, first: MountedItem | undefined): boolean {
  if (!first || rackRangesConflict(item, first)) return false;
  return rackRangesConflict({ ...item, startRu: first.startRu }, first);
}
