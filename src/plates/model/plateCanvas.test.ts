/*
 * Checks how a dragged insert snaps and how a plate is scaled to its pane.
 */
import { expect, test } from "vitest";
import { plateFitScale, snappedPlateMove } from "./plateCanvas";

test.each([
  ["2-gang", true, false, 3.187, 2.375],
  ["2-gang", true, true, 3.187, 2.25],
  ["6x6", true, false, 3.25, 2.375],
  ["6x6", false, false, 3.275, 2.35],
] as const)("on %s, snapping %s and Shift %s, an insert lands at (%d, %d)", (...row) => {
  const [plateType, snaps, shift, x, y] = row;
  // Unsnapped, the insert would reach (3.275, 2.35). The grid gives (3.25, 2.375); the 2-gang
  // plate then pulls x to 3.187. Shift holds y at 2.25.
  const from = { x: 1.375, y: 2.25 };
  const move = { from, face: "hdmi", dx: 1.9, dy: 0.1 };
  const travel = snappedPlateMove({ plateType }, move, { snaps, shift });
  expect([from.x + travel.dx, from.y + travel.dy]).toEqual([expect.closeTo(x), expect.closeTo(y)]);
});

test("a plate fits its pane, but never becomes too small to work on", () => {
  const fit = (width: number, height: number, plateType: string) =>
    plateFitScale({ width, height }, { plateType });
  expect(fit(600, 400, "1-gang")).toBeCloseTo(0.652, 3);
  // Exactly the lower limit, as clamping returns the bound itself.
  expect(fit(500, 400, "1-ru")).toBe(0.35);
});
