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

/** The lowest free place, from left to right. On a full page it covers as little as it can. */
export function nextViewportSlot(search: Omit<SlotSearch, "roomBelow">): Point {
  const { x, y } = bestSlot({ ...search, roomBelow: TAG_ROOM });
  return { x, y };
}

/** The same, but null where it would cover something, or stand at the very edge of its area. */
export function freeSlot(search: SlotSearch): Point | null {
  const { areas, size } = search;
  const large = areas.filter(
    (area) =>
      size.width + 2 * SLOT_MARGIN <= area[2] - area[0] &&
      size.height <= highestInSlot(area, search) + ROUNDING,
  );
  if (large.length === 0) return null;
  const { x, y, covered } = bestSlot({ ...search, areas: large });
  return covered > 0 ? null : { x, y };
}

/** The height of what just finds room in the empty area. */
export function highestInSlot(
  [, bottom, , top]: Rect4,
  { roomBelow }: Pick<SlotSearch, "roomBelow">,
): number {
  return top - bottom - SLOT_MARGIN - roomBelow;
}

export function freeViewportSlot(search: Omit<SlotSearch, "roomBelow">): Point | null {
  return freeSlot({ ...search, roomBelow: TAG_ROOM });
}

function bestSlot({ areas, size, taken, roomBelow }: SlotSearch): Point & { covered: number } {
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
  return places.reduce((best, place) => (place.covered < best.covered ? place : best));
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
