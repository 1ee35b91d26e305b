import { describe, expect, test } from "vitest";
import {
  type ArcPoints,
  arcBounds,
  clampCornerRadius,
  cloudBumpArc,
  cloudBumps,
  cornerRadiusRange,
  hitTestAnnotation,
} from "./annotationGeometry";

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

describe("a revision cloud", () => {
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
      expect(bumps[(i + 1) % bumps.length]?.a).toEqual(b);
      expect(a).not.toEqual(b);
    }
  });

  test("gives counter-clockwise arcs over its crowns", () => {
    const [bottom] = cloudBumps(0, 0, 10, 10);
    expect(bottom && cloudBumpArc(bottom)).toEqual({ cx: 5, cy: 0, r: 5, start: 180, end: 0 });
  });
});

describe("a press", () => {
  const points = [
    { u: 0, v: 0 },
    { u: 100, v: 0 },
    { u: 100, v: 100 },
  ];
  const item = { x: 10, y: 10, w: 100, h: 100, points };

  test.each([
    ["on a run of a polyline", "polyline", [60, 14], true],
    ["inside the box of a polyline, far from its runs", "polyline", [40, 80], false],
    ["inside the box of a polygon", "polygon", [40, 80], true],
    ["just outside a polygon", "polygon", [5, 60], true],
    ["away from everything", "polygon", [0, 60], false],
    ["on an arc, outside its three points", "arc", [60, 131], true],
    ["inside an arc", "arc", [60, 60], false],
  ] as const)("%s", (_, annotationType, [u, v], hits) => {
    expect(hitTestAnnotation({ ...item, annotationType }, { u, v })).toBe(hits);
  });
});

test("a corner is never rounder than half the shorter side", () => {
  expect(cornerRadiusRange(4, 2)).toEqual({ max: 1, step: 0.05 });
  expect(clampCornerRadius(5, 4, 2)).toBe(1);
  expect(clampCornerRadius(Number.NaN, 4, 2)).toBe(0);
});
