import type { Box } from "../geometry/boxes";
import { clamp } from "../geometry/clamp";
import type { Point, Rect4 } from "../scene";
import type { FrameSize } from "./viewports";

/** From the edges of the area, and between things side by side */
const SLOT_MARGIN = 0.5;
export const slotGap = 0.25;
/** Under every frame hangs its tag. */
const TAG_ROOM = 1.25;
/** Frames that keep exactly their distance do not touch. */
const ROUNDING = 1e-9;

interface SlotSearch {
  /** The parts of the page where it may stand */
  areas: readonly Rect4[];
  size: FrameSize;
  /** What stands on the page */
  taken: readonly Box[];
  /** Kept free below each thing */
  roomBelow: number;
}

export function nextViewportSlot(search: Omit<SlotSearch, "roomBelow">): Point {
  return nextFreeSlot({ ...search, roomBelow: TAG_ROOM });
}

/** The lowest free place, from left to right. On a full page it covers as little as it can. */
export function nextFreeSlot({ areas, size, taken, roomBelow }: SlotSearch): Point {
  const { width: w, height: h } = size;
  const covered = ({ x, y }: Point) =>
    taken.reduce((sum, box) => {
      const across = Math.min(x + w, box.x + box.w) - Math.max(x, box.x) + slotGap;
      const up = Math.min(y + h, box.y + box.h) - Math.max(y, box.y) + roomBelow;
      return across > ROUNDING && up > ROUNDING ? sum + across * up : sum;
    }, 0);
  const large = areas.filter(
    ([left, bottom, right, top]) => w <= right - left && h <= top - bottom,
  );
  const places = (large.length > 0 ? large : areas).flatMap(([left, bottom, right, top]) => {
    const columns = startsInside(
      [left, right - w],
      SLOT_MARGIN,
      taken.map((box) => box.x + box.w + slotGap),
    );
    const rows = startsInside(
      [bottom, top - h],
      roomBelow,
      taken.map((box) => box.y + box.h + roomBelow),
    );
    return rows.flatMap((y) => columns.map((x) => ({ x, y, covered: covered({ x, y }) })));
  });
  const { x, y } = places.reduce((best, place) => (place.covered < best.covered ? place : best));
  return { x, y };
}

/** In order, at least one. What nearly fills its area has less of a margin. */
function startsInside(
  [from, to]: readonly [number, number],
  margin: number,
  starts: readonly number[],
): number[] {
  const first = clamp(from + margin, from, to);
  const last = to - SLOT_MARGIN;
  const inside = [...starts, last].filter((start) => start > first && start <= last);
  return [first, ...inside.sort((a, b) => a - b)];
}
