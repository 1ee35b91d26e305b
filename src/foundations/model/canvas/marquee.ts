import { type Box, boxesOverlap, isInsideBox } from "../geometry/boxes";

export interface Marquee {
  box: Box;
  /** Dragged to the right: only what lies wholly inside is hit. */
  leftToRight: boolean;
}

export function marqueeFromDrag(x0: number, y0: number, x1: number, y1: number): Marquee {
  return {
    box: { x: Math.min(x0, x1), y: Math.min(y0, y1), w: Math.abs(x1 - x0), h: Math.abs(y1 - y0) },
    leftToRight: x1 >= x0,
  };
}

const CLICK_SIZE_PX = 4;

/** A drag so small that the user meant a click. */
export function isClickSizedBox(box: Box, zoom: number): boolean {
  return box.w * zoom < CLICK_SIZE_PX && box.h * zoom < CLICK_SIZE_PX;
}

export function marqueeHits<Item extends Box & { id: string }>(
  items: readonly Item[],
  { box, leftToRight }: Marquee,
): string[] {
  const hits = leftToRight ? isInsideBox : boxesOverlap;
  return items.filter((item) => hits(item, box)).map((item) => item.id);
}
