import type { Box } from "../geometry/boxes";
import { roundToStep } from "../geometry/gridRounding";
import type { Point } from "../scene";

/** The grid of positions and sizes on paper, in inches. */
export const sheetSnapStep = 0.125;

function snapToStep(value: number): number {
  return roundToStep(value, sheetSnapStep);
}

/** The move that brings an item onto the grid. */
export function snapMoveDelta(from: Point, delta: Point, snaps: boolean): Point {
  if (!snaps) return delta;
  return {
    x: snapToStep(from.x + delta.x) - from.x,
    y: snapToStep(from.y + delta.y) - from.y,
  };
}

/** A resized box with its moved edges on the grid; the others stay, wherever they are. */
export function snapMovedEdges(
  start: Box,
  resized: Box,
  { snaps, minSide }: { snaps: boolean; minSide: number },
): Box {
  if (!snaps) return resized;
  const [x, w] = snapSpan([start.x, start.w], [resized.x, resized.w], minSide);
  const [y, h] = snapSpan([start.y, start.h], [resized.y, resized.h], minSide);
  return { x, y, w, h };
}

type Span = [from: number, length: number];

function snapSpan([startFrom, startLength]: Span, [from, length]: Span, least: number): Span {
  const isMoved = (edge: number, before: number) => Math.abs(edge - before) > 1e-6;
  const lowMoves = isMoved(from, startFrom);
  const low = lowMoves ? snapToStep(from) : from;
  const end = from + length;
  const high = isMoved(end, startFrom + startLength) ? snapToStep(end) : end;
  if (high - low >= least) return [low, high - low];
  return lowMoves ? [high - least, least] : [low, least];
}
