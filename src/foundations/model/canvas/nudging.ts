import type { Point } from "../scene";

/** How far an arrow key moves a selection, in the units of its surface. */
interface NudgeSteps {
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
