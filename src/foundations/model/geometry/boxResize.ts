import type { Point } from "../scene";
import type { Box } from "./boxes";
import { rotateAboutPoint } from "./planeGeometry";

/** The resize handles of a box, as fractions of its size from the top left corner. */
export const boxHandleTable = [
  { id: "nw", x: 0, y: 0 },
  { id: "n", x: 0.5, y: 0 },
  { id: "ne", x: 1, y: 0 },
  { id: "e", x: 1, y: 0.5 },
  { id: "se", x: 1, y: 1 },
  { id: "s", x: 0.5, y: 1 },
  { id: "sw", x: 0, y: 1 },
  { id: "w", x: 0, y: 0.5 },
] as const;

export type BoxHandle = (typeof boxHandleTable)[number]["id"];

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

/** One side of a box, along its axis. */
interface Span {
  start: number;
  length: number;
}

/** Which end of a span a handle moves: -1 its start, 1 its far end, 0 neither. */
type MovedEnd = -1 | 0 | 1;

/** The box after its handle was dragged to a point. */
export function resizeBox(box: Box, handle: BoxHandle, point: Point, options: ResizeOptions): Box {
  if (!Number.isFinite(point.x) || !Number.isFinite(point.y)) return box;
  const minW = Math.max(0, options.minW ?? 0);
  const minH = Math.max(0, options.minH ?? 0);
  const moved = movedEnds(handle, options.yDown ?? false);
  const width: Span = { start: box.x, length: box.w };
  const height: Span = { start: box.y, length: box.h };
  const across = stretch(width, moved.x, { to: point.x, least: minW });
  const up = stretch(height, moved.y, { to: point.y, least: minH });

  const hasProportions = box.w > 1e-9 && box.h > 1e-9;
  const isCorner = moved.x !== 0 && moved.y !== 0;
  const proportional = options.lockAspect || (options.uniform && isCorner);
  if (!hasProportions || !proportional) {
    return { x: across.start, y: up.start, w: across.length, h: up.length };
  }

  const byWidth = across.length / box.w;
  const byHeight = up.length / box.h;
  const widthLeads = moved.y === 0 || (isCorner && Math.abs(byWidth - 1) >= Math.abs(byHeight - 1));
  const factor = Math.max(widthLeads ? byWidth : byHeight, minW / box.w, minH / box.h);
  const [w, h] = [box.w * factor, box.h * factor];
  return { x: startOfLength(width, moved.x, w), y: startOfLength(height, moved.y, h), w, h };
}

function movedEnds(handle: BoxHandle, yDown: boolean): { x: MovedEnd; y: MovedEnd } {
  const [north, south] = yDown ? ([-1, 1] as const) : ([1, -1] as const);
  return {
    x: handle.includes("e") ? 1 : handle.includes("w") ? -1 : 0,
    y: handle.includes("n") ? north : handle.includes("s") ? south : 0,
  };
}

/** Moves one end of a span to a place, keeping a least length; the other end stays. */
function stretch(span: Span, end: MovedEnd, { to, least }: { to: number; least: number }): Span {
  const { start, length } = span;
  if (end === 0) return span;
  if (end === 1) return { start, length: Math.max(to - start, least) };
  const farEnd = start + length;
  const newStart = Math.min(to, farEnd - least);
  return { start: newStart, length: farEnd - newStart };
}

/** Where a span of a new length begins: fixed at the end that stays, or about its middle. */
function startOfLength({ start, length }: Span, end: MovedEnd, newLength: number): number {
  if (end === 1) return start;
  return end === -1 ? start + length - newLength : start + (length - newLength) / 2;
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
