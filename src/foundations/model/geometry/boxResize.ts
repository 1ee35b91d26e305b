import type { Point } from "../scene";
import { rotateAboutPoint } from "./planeGeometry";

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

export type BoxHandle = "nw" | "n" | "ne" | "e" | "se" | "s" | "sw" | "w";

export interface ResizeOptions {
  minW?: number;
  minH?: number;
  /** The top edge of the box is `y`, not `y + h`. */
  yDown?: boolean;
  /** Keeps the proportions at corners only (Shift). */
  uniform?: boolean;
  /** Keeps the proportions at every handle (the item's own setting). */
  lockAspect?: boolean;
}

/** Which edges a handle moves: -1 the one at x or y, 1 the far one, 0 neither. */
interface MovedEdges {
  u: -1 | 0 | 1;
  v: -1 | 0 | 1;
}

/** The box after its handle was dragged to a point. */
export function resizeBox(box: Box, handle: BoxHandle, point: Point, options: ResizeOptions): Box {
  if (!Number.isFinite(point.x) || !Number.isFinite(point.y)) return box;
  const minW = Math.max(0, options.minW ?? 0);
  const minH = Math.max(0, options.minH ?? 0);
  const edges = movedEdges(handle, options.yDown ?? false);
  const across = stretch(box.x, box.w, edges.u, point.x, minW);
  const up = stretch(box.y, box.h, edges.v, point.y, minH);

  const hasProportions = box.w > 1e-9 && box.h > 1e-9;
  const isCorner = edges.u !== 0 && edges.v !== 0;
  const proportional = options.lockAspect || (options.uniform && isCorner);
  if (!hasProportions || !proportional) {
    return { x: across.start, y: up.start, w: across.length, h: up.length };
  }

  const byWidth = across.length / box.w;
  const byHeight = up.length / box.h;
  const widthLeads = edges.v === 0 || (isCorner && Math.abs(byWidth - 1) >= Math.abs(byHeight - 1));
  const factor = Math.max(widthLeads ? byWidth : byHeight, minW / box.w, minH / box.h);
  const [w, h] = [box.w * factor, box.h * factor];
  return { x: anchored(box.x, box.w, edges.u, w), y: anchored(box.y, box.h, edges.v, h), w, h };
}

function movedEdges(handle: BoxHandle, yDown: boolean): MovedEdges {
  const north = yDown ? -1 : 1;
  return {
    u: handle.includes("e") ? 1 : handle.includes("w") ? -1 : 0,
    v: handle.includes("n") ? north : handle.includes("s") ? (-north as -1 | 1) : 0,
  };
}

/** Moves one edge of a span to a place, keeping a least length; the other edge stays. */
function stretch(
  start: number,
  length: number,
  edge: -1 | 0 | 1,
  to: number,
  least: number,
): { start: number; length: number } {
  if (edge === 0) return { start, length };
  const end = start + length;
  if (edge === 1) return { start, length: Math.max(to - start, least) };
  const moved = Math.min(to, end - least);
  return { start: moved, length: end - moved };
}

/** Where a span of a new length begins: fixed at the edge that stays, or about its middle. */
function anchored(start: number, length: number, edge: -1 | 0 | 1, newLength: number): number {
  if (edge === 1) return start;
  return edge === -1 ? start + length - newLength : start + (length - newLength) / 2;
}

/** Another size for a box whose middle stays where it is. */
export function resizeAboutMiddle({ x, y, w, h }: Box, size: Pick<Box, "w" | "h">): Box {
  return { ...size, x: x + (w - size.w) / 2, y: y + (h - size.h) / 2 };
}

/**
 * Resizes a box that stands turned about its centre. The point comes in the box's own, unturned
 * frame. Moving the item's centre by the returned offset keeps the opposite handle in place.
 */
export function resizeRotatedBox(
  box: Box,
  handle: BoxHandle,
  point: Point,
  { angleDeg, ...options }: ResizeOptions & { angleDeg: number },
): { box: Box; centerDu: number; centerDv: number } {
  const resized = resizeBox(box, handle, point, options);
  const du = resized.x + resized.w / 2 - (box.x + box.w / 2);
  const dv = resized.y + resized.h / 2 - (box.y + box.h / 2);
  const moved = rotateAboutPoint(du, dv, 0, 0, angleDeg);
  return { box: resized, centerDu: moved.u, centerDv: moved.v };
}
