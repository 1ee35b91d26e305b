import type { Box } from "../../foundations/model/geometry/boxes";
import { type BoxHandle, resizeBox } from "../../foundations/model/geometry/boxResize";
import { snapMovedEdges } from "../../foundations/model/paper/paperGrid";
import { areaPreservingScale } from "../../foundations/model/paper/paperScales";
import type { CropEdge } from "../../foundations/model/paper/viewports";
import type { Point } from "../../foundations/model/scene";
import { clampTableScale } from "./tables/tableSeries";

/** Frames that are resized by their corners, in inches of paper with y up. */

export type FrameCorner = Extract<BoxHandle, "nw" | "ne" | "se" | "sw">;

interface CornerDrag {
  corner: FrameCorner;
  /** The frame when the drag began. */
  start: Box;
  /** Travel of the pointer since then. */
  travel: Point;
  /** Shift keeps the proportions, and lets go of the grid. */
  shift: boolean;
  snaps: boolean;
}

const MIN_VIEWPORT_SIDE = 0.5;

export function resizeFrame({ corner, start, travel, shift }: Omit<CornerDrag, "snaps">): Box {
  const point = {
    x: (corner.includes("e") ? start.x + start.w : start.x) + travel.x,
    y: (corner.includes("n") ? start.y + start.h : start.y) + travel.y,
  };
  const limits = { minW: MIN_VIEWPORT_SIDE, minH: MIN_VIEWPORT_SIDE };
  return resizeBox(start, corner, point, { ...limits, uniform: shift });
}

// ── Viewports ────────────────────────────────────────────────────────────────

interface ResizedViewport {
  x: number;
  y: number;
  frameWidth: number;
  frameHeight: number;
  scale: number;
}

/**
 * A frame of another size goes on showing the same part of its drawing, at another scale. One that
 * is as wide as its wall tag only gets higher, and shows more.
 */
export function resizeViewportFrame(
  drag: CornerDrag,
  { scale, followsTag }: { scale: number; followsTag: boolean },
): ResizedViewport {
  const { start, snaps, shift } = drag;
  const frame = snapMovedEdges(start, resizeFrame(drag), {
    snaps: snaps && !shift,
    minSide: MIN_VIEWPORT_SIDE,
  });
  const { x, y, w, h } = frame;
  if (followsTag) return { x: start.x, y, frameWidth: start.w, frameHeight: h, scale };
  const newScale = areaPreservingScale(scale, start, frame);
  return { x, y, frameWidth: w, frameHeight: h, scale: newScale };
}

/** Which edges of a viewport can be cropped by hand. */
export function croppableEdges(followsTag: boolean): readonly CropEdge[] {
  return followsTag ? ["top", "bottom"] : ["left", "right", "top", "bottom"];
}

// ── Tables ───────────────────────────────────────────────────────────────────

const MIN_TABLE_SIDE = 0.25;

/**
 * A table is made larger by larger texts, so it keeps its proportions. The corner opposite to the
 * dragged one stays.
 */
export function resizeTable(
  { corner, start, travel, shift, snaps }: CornerDrag,
  scale: number,
): Point & { scale: number } {
  const isEast = corner.includes("e");
  const isNorth = corner.includes("n");
  const place = (newScale: number) => {
    const factor = newScale / Math.max(scale, 1e-6);
    const [w, h] = [start.w * factor, start.h * factor];
    return {
      x: isEast ? start.x : start.x + start.w - w,
      y: isNorth ? start.y : start.y + start.h - h,
      w,
      h,
    };
  };

  // The diagonal follows the pointer.
  const across = start.w + (isEast ? travel.x : -travel.x);
  const up = start.h + (isNorth ? travel.y : -travel.y);
  const diagonal = Math.hypot(start.w, start.h) || 1;
  const wanted = clampTableScale((scale * Math.hypot(across, up)) / diagonal);
  if (!snaps || shift) {
    const { x, y } = place(wanted);
    return { x, y, scale: wanted };
  }

  const snapped = snapMovedEdges(start, place(wanted), { snaps: true, minSide: MIN_TABLE_SIDE });
  const byWidth = (scale * snapped.w) / Math.max(start.w, 1e-6);
  const byHeight = (scale * snapped.h) / Math.max(start.h, 1e-6);
  const widthLeads = Math.abs(byWidth - scale) >= Math.abs(byHeight - scale);
  const newScale = clampTableScale(widthLeads ? byWidth : byHeight);
  const { x, y } = place(newScale);
  return { x, y, scale: newScale };
}
