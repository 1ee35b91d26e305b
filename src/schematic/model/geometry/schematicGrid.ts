import { roundToStep } from "../../../foundations/model/geometry/gridRounding";
import type { Point } from "../../../foundations/model/scene";

/** Devices, jacks and wires stand on this grid. */
export const schematicGrid = 7;

export function snapValue(value: number, snap = true): number {
  return snap ? roundToStep(value, schematicGrid) : value;
}

export function gridSnap(point: Point, snap = true): Point {
  return { x: snapValue(point.x, snap), y: snapValue(point.y, snap) };
}

/** Places off the grid bring rounding errors: one that nearly stands on a line stands on it. */
const TOLERANCE = 1e-6;

export function gridCeil(value: number, snap = true): number {
  if (!snap || !Number.isFinite(value)) return value;
  const snapped = snapValue(value);
  return snapped < value - TOLERANCE ? snapped + schematicGrid : snapped;
}

export function gridFloor(value: number, snap = true): number {
  if (!snap || !Number.isFinite(value)) return value;
  const snapped = snapValue(value);
  return snapped > value + TOLERANCE ? snapped - schematicGrid : snapped;
}
