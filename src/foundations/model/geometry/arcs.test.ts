/*
 * Checks the extent of arcs, the distance to them and their path text, on half circles and on an
 * almost straight arc.
 */
import { expect, test } from "vitest";
import { type ArcPoints, arcBounds, distanceToArc } from "./arcs";
import { arcPath } from "./paths";

const halfCircle = (v: number): ArcPoints => [
  { u: 1, v: 0 },
  { u: -1, v: 0 },
  { u: 0, v },
];

test.each([
  ["above", 1, { minV: 0, maxV: 1 }],
  ["below", -1, { minV: -1, maxV: 0 }],
])("the extent of an arc includes its crown %s", (_, through, bounds) => {
  const { minV, maxV } = arcBounds(halfCircle(through));
  expect(minV).toBeCloseTo(bounds.minV);
  expect(maxV).toBeCloseTo(bounds.maxV);
});

test("a nearly straight arc is no longer than its ends are apart, and can be hit", () => {
  // The third point is only about 0.004 off the chord. That still gives a circle, but a huge one,
  // on which the angles of all three points nearly coincide.
  const arc: ArcPoints = [
    { u: 0, v: 0 },
    { u: 93.168, v: -2.174 },
    { u: 53.416, v: -1.242 },
  ];
  const { minU, maxU } = arcBounds(arc);
  expect(maxU - minU).toBeCloseTo(93.168);
  expect(distanceToArc({ u: 20, v: -0.466 }, arc)).toBeLessThan(0.01);
  expect(arcPath({ x: 0, y: 0 }, { x: 300, y: 7 }, { x: 172, y: 4 })).toContain(" 0 0 1 300 7");
});
