import { railSlotStarts } from "../../../foundations/model/geometry/railSlots";
import type { Id } from "../../../foundations/model/scene";
import type { MountedItem } from "./rackOccupancy";
import { clampStartRu, type RackUnits, rackRangesConflict, rackZoneRuCount } from "./rackPositions";

interface RackDrop {
  units: RackUnits;
  /** Where the moved item came from: the others move into the room that it left. */
  originStartRu: number;
}

/**
 * Positions after one item was dropped where it now is. It keeps its place, the others make room:
 *
 *   3 │ c │        │ a │ ◀ dropped
 *   2 │ b │   ▶    │ c │
 *   1 │ a │        │ b │
 */
export function resolvePushes(
  items: readonly MountedItem[],
  movedId: Id,
  { units, originStartRu }: RackDrop,
): MountedItem[] {
  const moved = items.find(({ id }) => id === movedId);
  if (!moved) return [...items];
  const pushDown = originStartRu < moved.startRu;
  const pushed = pushItems(items, movedId, { units, pushDown });
  if (!hasConflicts(pushed)) return pushed;
  // The way to the room that was left may lead past the end of the rack.
  const otherWay = pushItems(items, movedId, { units, pushDown: !pushDown });
  return hasConflicts(otherWay) ? pushed : otherWay;
}

function hasConflicts(items: readonly MountedItem[]): boolean {
  return items.some((item, i) => items.slice(i + 1).some((next) => rackRangesConflict(item, next)));
}

interface PushRules {
  units: RackUnits;
  pushDown: boolean;
}

function pushItems(items: readonly MountedItem[], movedId: Id, rules: PushRules): MountedItem[] {
  const pushed = items.map((item) => ({ ...item }));
  const moved = pushed.find(({ id }) => id === movedId);
  if (!moved) return pushed;
  moved.startRu = startInZone(moved, moved.startRu, rules);

  const others = pushed.filter((item) => item !== moved);
  // In a full rack items can push each other to and fro for ever.
  const mostRounds = pushed.length * rules.units.totalRu + 8;
  for (let round = 0; round < mostRounds; round++) {
    others.sort((a, b) => a.startRu - b.startRu);
    if (!makeRoom(moved, others, rules)) break;
  }
  return pushed;
}

/** One round of pushes, with the others in order from the lowest. False when none was needed. */
function makeRoom(moved: MountedItem, others: readonly MountedItem[], rules: PushRules): boolean {
  let hasChanged = false;
  for (const item of others) {
    if (!rackRangesConflict(item, moved)) continue;
    if (slideAside(moved, others) || pushAway(item, moved, rules)) hasChanged = true;
  }
  for (const [i, lower] of others.entries()) {
    for (const upper of others.slice(i + 1)) {
      if (!rackRangesConflict(lower, upper)) continue;
      const [item, from] = rules.pushDown ? [lower, upper] : [upper, lower];
      if (pushAway(item, from, rules)) hasChanged = true;
    }
  }
  return hasChanged;
}

/** An item narrower than the rack first looks for room beside the others. */
function slideAside(item: MountedItem, others: readonly MountedItem[]): boolean {
  const free = railSlotStarts(item.railSpan).find(
    (railSlot) => !others.some((other) => rackRangesConflict(other, { ...item, railSlot })),
  );
  if (free === undefined) return false;
  item.railSlot = free;
  return true;
}

/** Puts an item right below or above another one. False at the end of the rack. */
function pushAway(item: MountedItem, from: MountedItem, rules: PushRules): boolean {
  const beside = rules.pushDown ? from.startRu - item.ru : from.startRu + from.ru;
  const startRu = startInZone(item, beside, rules);
  if (startRu === item.startRu) return false;
  item.startRu = startRu;
  return true;
}

function startInZone({ ru, srZone }: MountedItem, startRu: number, { units }: PushRules): number {
  return clampStartRu(startRu, ru, rackZoneRuCount(srZone, units));
}
