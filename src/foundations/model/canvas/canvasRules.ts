import { boxesOverlap } from "../drawing/labelPlacement";
import type { Box } from "../geometry/boxResize";
import type { Point } from "../scene";

/** How far an arrow key moves a selection, in the units of its surface. */
export interface NudgeSteps {
  /** With snapping on. */
  grid: number;
  fine: number;
  /** The step is this much longer with Shift. */
  shiftFactor: number;
}

export const sheetNudgeSteps: NudgeSteps = { grid: 0.125, fine: 0.0625, shiftFactor: 8 };
export const plateNudgeSteps: NudgeSteps = { grid: 0.125, fine: 1 / 32, shiftFactor: 8 };
export const schematicNudgeSteps: NudgeSteps = { grid: 7, fine: 1, shiftFactor: 8 };
/** Inches; Shift moves by a foot. */
export const canvasNudgeSteps: NudgeSteps = { grid: 1, fine: 0.125, shiftFactor: 12 };

export function nudgeStep(steps: NudgeSteps, snaps: boolean, shift: boolean): number {
  return (snaps ? steps.grid : steps.fine) * (shift ? steps.shiftFactor : 1);
}

/** y points up; a surface whose y grows downwards turns it round. */
const arrowVectors: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: 1 },
  ArrowDown: { x: 0, y: -1 },
};

export function arrowKeyVector(key: string): Point | null {
  return arrowVectors[key] ?? null;
}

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
  const hits = leftToRight ? liesInside : boxesOverlap;
  return items.filter((item) => hits(item, box)).map((item) => item.id);
}

function liesInside(item: Box, box: Box): boolean {
  return (
    item.x >= box.x &&
    item.y >= box.y &&
    item.x + item.w <= box.x + box.w &&
    item.y + item.h <= box.y + box.h
  );
}

export const moveCursor = "move";

/** The cursor of a handle that lies in this direction from its box's centre, in screen axes. */
export function resizeCursorForAngle(dx: number, dy: number): string {
  if (dx === 0 && dy === 0) return moveCursor;
  const angle = ((Math.atan2(dy, dx) * 180) / Math.PI + 180) % 180;
  if (angle < 22.5 || angle >= 157.5) return "ew-resize";
  if (angle < 67.5) return "nwse-resize";
  return angle < 112.5 ? "ns-resize" : "nesw-resize";
}

const rotatePicture =
  '<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24">' +
  '<path d="M15.25 6.37A6.5 6.5 0 1 1 8.75 6.37" fill="none" stroke="#111827" stroke-width="2" stroke-linecap="round"/>' +
  '<path d="M6.2 4.6l4.4.2-2 3.8z" fill="#111827"/></svg>';

/** No system brings a cursor for turning. */
export const rotateCursor = `url("data:image/svg+xml,${encodeURIComponent(rotatePicture)}") 12 12, grab`;
