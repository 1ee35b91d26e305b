import { type ReactNode, startTransition, useEffect, useLayoutEffect, useState } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { ElementSize } from "../../../foundations/views/canvas/useElementSize";

/** A page with more devices is never drawn as a whole: that would silence the window for seconds. */
export const mostDrawnDevices = 300;

interface PageInSightProps {
  /** From `areaInSight`. */
  inSight: Box;
  isLarge: boolean;
  /** Draws what reaches into the area, and the whole page without one. */
  children: (area: Box | null) => ReactNode;
}

/**
 * Draws first what is in sight of the page. The rest follows while the user looks at that; on a very
 * full page, only as it comes into sight.
 */
export function PageInSight({ inSight, isLarge, children }: PageInSightProps) {
  // In its first pass the pane still has the camera of the page before.
  const [hasCamera, setHasCamera] = useState(false);
  const [isSeen, setIsSeen] = useState(false);
  useLayoutEffect(() => setHasCamera(true), []);
  useEffect(() => startTransition(() => setIsSeen(true)), []);
  return hasCamera && children(isSeen && !isLarge ? null : inSight);
}

/** In pixels of the screen. Whoever pans past one has the next few devices drawn. */
const TILE = 128;
/** In units of the page: names of devices that are out of sight may reach as far into it. */
const LEAST_TILE = 256;

/** In units of the page: the tiles in sight, and those round them. Small moves stay within them. */
export function areaInSight(
  { offsetX, offsetY, scale }: ViewTransform,
  { width, height }: ElementSize,
): Box {
  const tile = Math.max(LEAST_TILE, TILE / 2 ** Math.ceil(Math.log2(scale)));
  const tiles = (offset: number, length: number) => {
    const first = Math.floor(-offset / scale / tile) - 1;
    const last = Math.ceil((length - offset) / scale / tile) + 1;
    return { start: first * tile, length: (last - first) * tile };
  };
  const [across, down] = [tiles(offsetX, width), tiles(offsetY, height)];
  return { x: across.start, y: down.start, w: across.length, h: down.length };
}
