import type { Point } from "../../../foundations/model/scene";
import { type Area, TOLERANCE } from "./areas";
import { laneWidth } from "./crowdedGaps";

/** A device, and the rows in which its jacks stand on either side. */
export interface DeviceJacks {
  device: Area;
  left: readonly number[];
  right: readonly number[];
}

/** Those of the devices at which a wire doesn't end. */
export function jacksOfOthers(
  route: readonly Point[],
  devices: readonly DeviceJacks[],
): readonly DeviceJacks[] {
  const ends = [route[0], route.at(-1)];
  return devices.filter(({ device }) => !ends.some((end) => end && isAt(device, end)));
}

/** All but the jacks at which a wire ends */
export function otherJacks(
  route: readonly Point[],
  devices: readonly DeviceJacks[],
): readonly DeviceJacks[] {
  const ends = [route[0], route.at(-1)];
  return devices.map((jacks) => {
    const { device, left, right } = jacks;
    const own = ends.filter((end) => end && isAt(device, end)) as Point[];
    if (own.length === 0) return jacks;
    const without = (rows: readonly number[], side: number) =>
      rows.filter((row) => !own.some(({ x, y }) => isNear(x, side) && isNear(y, row)));
    return { device, left: without(left, device.x0), right: without(right, device.x1) };
  });
}

/**
 * Whether an upright run leads right past a jack: the wire reads as if it ended there.
 *
 *   ───────┐● device │
 *          │└────────┘
 *          └──────────
 */
export function passesJack({ x0: x, y0, y1 }: Area, devices: readonly DeviceJacks[]): boolean {
  const isPassed = (row: number) => row >= y0 - TOLERANCE && row <= y1 + TOLERANCE;
  return devices.some(
    ({ device, left, right }) =>
      (isRightBeside(device.x0 - x) && left.some(isPassed)) ||
      (isRightBeside(x - device.x1) && right.some(isPassed)),
  );
}

function isAt({ x0, y0, x1, y1 }: Area, { x, y }: Point): boolean {
  return x >= x0 - TOLERANCE && x <= x1 + TOLERANCE && y >= y0 && y <= y1;
}

function isNear(a: number, b: number): boolean {
  return Math.abs(a - b) <= TOLERANCE;
}

function isRightBeside(distance: number): boolean {
  return distance > 0 && distance <= laneWidth + TOLERANCE;
}
