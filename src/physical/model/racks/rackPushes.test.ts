/*
 * Throws seeded random drops at `resolvePushes` and checks rules that must hold for any result,
 * instead of fixed layouts. A rack is filled at random, some items are shifted by one common
 * travel, and the outcome is checked for bounds, overlaps and order. Refusals are compared with a
 * simple packing that works for full-width items only.
 */
import { expect, test } from "vitest";
import { seededNumbers } from "../../../../tests/fixtures/seededNumbers";
import { railSlotStarts } from "../../../foundations/model/geometry/railSlots";
import type { MountedItem } from "./rackOccupancy";
import { rackRangesConflict } from "./rackPositions";
import { resolvePushes } from "./rackPushes";

test("random drops leave no overlap and no changed order, and are refused only without room", () => {
  const pick = pickerFrom(1);
  for (let count = 0; count < 5000; count++) {
    const totalRu = pick(4, 45);
    // About one run in three mixes widths; the others use full width, where a refusal can be
    // verified.
    const widths = pick(0, 2) === 0 ? [12, 6, 4, 3] : [12];
    const before = filledRack(totalRu, { widths, pick });
    const moved = before.filter(() => pick(0, before.length) < 2);
    // The travel may carry items out of the rack, which has to end in a refusal.
    const travel = pick(-totalRu, totalRu);
    const dropped = before.map((item) =>
      moved.includes(item) ? { ...item, startRu: item.startRu + travel } : item,
    );
    const ids = moved.map(({ id }) => id);
    const after = resolvePushes(dropped, ids, { units: { totalRu }, pushDown: travel > 0 });

    const [held, others] = [true, false].map((isMoved) =>
      dropped.filter(({ id }) => ids.includes(id) === isMoved),
    ) as [MountedItem[], MountedItem[]];
    if (!after) {
      if (widths.length === 1) expect(hasRoom(totalRu, held, others)).toBe(false);
      continue;
    }
    const startOf = new Map(after.map(({ id, startRu }) => [id, startRu]));
    expect(startOf.size).toBe(before.length);
    // Dropped items stay exactly where they were put; only the others may give way.
    expect(held.map(({ id }) => startOf.get(id))).toEqual(held.map(({ startRu }) => startRu));
    for (const [i, a] of after.entries()) {
      expect(a.startRu >= 1 && a.startRu + a.ru - 1 <= totalRu).toBe(true);
      expect(after.slice(i + 1).some((b) => rackRangesConflict(a, b))).toBe(false);
    }
    for (const a of others) {
      for (const b of others) {
        // Order counts only for pairs that would collide in the same row. Two halves in different
        // slots may pass each other.
        const isAbove =
          a.startRu > b.startRu && rackRangesConflict({ ...a, startRu: b.startRu }, b);
        if (isAbove) expect(startOf.get(a.id)).toBeGreaterThan(startOf.get(b.id) ?? 0);
      }
    }
  }
});

type Pick = (from: number, to: number) => number;

function pickerFrom(seed: number): Pick {
  const next = seededNumbers(seed);
  return (from, to) => from + next(to - from + 1);
}

function filledRack(totalRu: number, { widths, pick }: { widths: number[]; pick: Pick }) {
  const items: MountedItem[] = [];
  for (let tries = 0; tries < totalRu; tries++) {
    const railSpan = widths[pick(0, widths.length - 1)] ?? 12;
    const slots = railSlotStarts(railSpan);
    const item = {
      ...{ id: `${tries}`, railSpan, railSlot: slots[pick(0, slots.length - 1)] ?? 0 },
      ...{ ru: pick(1, 4), startRu: pick(1, totalRu) },
    };
    // An item of 4 units at 43 would end at 46, so a rack of 45 skips it. Skipped tries leave
    // gaps.
    const isInside = item.startRu + item.ru - 1 <= totalRu;
    if (isInside && !items.some((other) => rackRangesConflict(item, other))) items.push(item);
  }
  return items;
}

/** Full width only: packed from the bottom, in their order and round the dropped ones */
function hasRoom(totalRu: number, held: MountedItem[], others: MountedItem[]): boolean {
  if (held.some(({ startRu, ru }) => startRu < 1 || startRu + ru - 1 > totalRu)) return false;
  let next = 1;
  for (const item of others.toSorted((a, b) => a.startRu - b.startRu)) {
    // With units 3 and 4 held, a 2-unit item takes 1 and 2, and the next one moves on to 5.
    while (held.some((other) => rackRangesConflict({ ...item, startRu: next }, other))) next += 1;
    next += item.ru;
  }
  return next - 1 <= totalRu;
}
