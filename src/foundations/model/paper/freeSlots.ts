import { type Box, boxesOverlap, growBox } from "../geometry/boxes";
import { clamp } from "../geometry/clamp";
import type { Point, Rect4 } from "../scene";
import type { FrameSize } from "./viewports";

/** From the edges of the area, and between things side by side */
const SLOT_MARGIN = 0.5;
const SLOT_GAP = 0.25;
/** Under every frame hangs its tag. */
const TAG_ROOM = 1.25;
/** Frames that keep exactly their distance do not touch. */
const ROUNDING = 1e-9;

interface SlotSearch {
  /** The parts of the page where a frame may stand */
  areas: readonly Rect4[];
  size: FrameSize;
  /** What stands on the page, with the tags under the frames */
  taken: readonly Box[];
}

/** The first place beside or above what stands on the page that covers none of it; else the first of all. */
export function nextViewportSlot({ areas, size, taken }: SlotSearch): Point {
  const { width: w, height: h } = size;
  const large = areas.filter(
    ([left, bottom, right, top]) => w <= right - left && h <= top - bottom,
  );
  const places = (large.length > 0 ? large : areas).flatMap(([left, bottom, right, top]) => {
    const columns = startsInside(
      [left, right - w],
      SLOT_MARGIN,
      taken.map((box) => box.x + box.w + SLOT_GAP),
    );
    const rows = startsInside(
      [bottom, top - h],
      TAG_ROOM,
      taken.map((box) => box.y + box.h + TAG_ROOM),
    );
    return rows.flatMap((y) => columns.map((x) => ({ x, y })));
  });
  const isFree = ({ x, y }: Point) => {
    const room = { x, y: y - TAG_ROOM, w: w + SLOT_GAP, h: TAG_ROOM + h + SLOT_GAP };
    return !taken.some((box) => boxesOverlap(growBox(room, -ROUNDING), box));
  };
  const [first = { x: 0, y: 0 }] = places;
  return places.find(isFree) ?? first;
}

/** In order, at least one. What nearly fills its area has less of a margin. */
function startsInside(
  [from, to]: readonly [number, number],
  margin: number,
  starts: readonly number[],
): number[] {
  const first = clamp(from + margin, from, to);
  const inside = starts.filter((start) => start > first && start <= to - SLOT_MARGIN);
  return [first, ...inside.sort((a, b) => a - b)];
}
