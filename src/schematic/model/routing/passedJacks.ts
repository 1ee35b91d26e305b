import type { Point } from "../../../foundations/model/scene";
import { type Area, areaBetween, TOLERANCE } from "./areas";
import { laneWidth } from "./crowdedGaps";

/** A device, and the rows in which its jacks stand on either side. */
export interface DeviceJacks {
  device: Area;
  left: number[];
  right: number[];
}

/**
 * Whether a wire runs right past a jack of a device that it has nothing to do with: it reads as if it
 * ended there.
 *
 *   ───────┐● device │
 *          │└────────┘
 *          └──────────
 */
export function passesJack(route: readonly Point[], devices: readonly DeviceJacks[]): boolean {
  const ends = [route[0], route.at(-1)];
  const others = devices.filter(({ device }) => !ends.some((end) => end && isAt(device, end)));
  return route.slice(1).some((b, i) => {
    const { x0: x, x1, y0, y1 } = areaBetween(route[i] as Point, b);
    if (x1 - x > TOLERANCE) return false;
    const isPassed = (row: number) => row >= y0 - TOLERANCE && row <= y1 + TOLERANCE;
    return others.some(
      ({ device, left, right }) =>
        (isRightBeside(device.x0 - x) && left.some(isPassed)) ||
        (isRightBeside(x - device.x1) && right.some(isPassed)),
    );
  });
}

function isAt({ x0, y0, x1, y1 }: Area, { x, y }: Point): boolean {
  return x >= x0 - TOLERANCE && x <= x1 + TOLERANCE && y >= y0 && y <= y1;
}

function isRightBeside(distance: number): boolean {
  return distance > 0 && distance <= laneWidth + TOLERANCE;
}
