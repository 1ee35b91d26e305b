/*
 * Checks that a cloud's bumps close round its box, point outwards and turn into arcs.
 */
import { describe, expect, test } from "vitest";
import { cloudBumpArc, cloudBumps } from "./revisionClouds";

describe("a revision cloud", () => {
  // No side goes without a bump, even at zero size. At 0.9 the wanted size is 0.35, and three
  // bumps of 0.3 a side come nearest.
  test.each([
    ["without size", 0, 0, 4],
    ["as small as one bump", 10, 10, 4],
    ["on a sheet", 0.9, 0.9, 12],
  ])("%s has bumps on all sides", (_, w, h, count) => {
    expect(cloudBumps(0, 0, w, h)).toHaveLength(count);
  });

  test("bulges outwards all round, without gaps", () => {
    const bumps = cloudBumps(0, 0, 100, 50);
    for (const [i, { a, b, crown }] of bumps.entries()) {
      const isOutside = crown.u < 0 || crown.u > 100 || crown.v < 0 || crown.v > 50;
      expect(isOutside).toBe(true);
      // The remainder leads from the last bump back to the first, so the ring must close.
      expect(bumps[(i + 1) % bumps.length]?.a).toEqual(b);
      expect(a).not.toEqual(b);
    }
  });

  test("gives counter-clockwise arcs over its crowns", () => {
    const [bottom] = cloudBumps(0, 0, 10, 10);
    // The crown is at 270 degrees, so the arc runs from 180 through 270 and ends at 0.
    expect(bottom && cloudBumpArc(bottom)).toEqual({ cx: 5, cy: 0, r: 5, start: 180, end: 0 });
  });
});
