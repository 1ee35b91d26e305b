import type { Point } from "../scene";

/** The nearest multiple of the step, halves up; without a step above 0, the value itself. */
export function roundToStep(value: number, step = 0): number {
  if (!(step > 0) || !Number.isFinite(value)) return value;
  // Adding 0 turns the -0 of small negative values into a plain 0.
  return Math.round(value / step) * step + 0;
}

export function makeGridSnapper(step: number): (point: Point) => Point {
  return ({ x, y }) => ({ x: roundToStep(x, step), y: roundToStep(y, step) });
}
