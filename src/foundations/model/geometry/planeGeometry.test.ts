/*
 * Checks the plane helpers on small shapes whose results can be worked out by hand. The cases pin
 * down the shared signs: left of a run, counter-clockwise order and counter-clockwise turns are
 * positive.
 */
import { describe, expect, test } from "vitest";
import type { UvPoint } from "../scene";
import {
  closestPointOnSegment,
  normalizeAngle,
  offsetPolyline,
  perpendicularOffset,
  pointInPolygon,
  polygonCentroid,
  rotatedRectCorners,
  runDirections,
  signedArea,
} from "./planeGeometry";

const points = (...pairs: [number, number][]): UvPoint[] => pairs.map(([u, v]) => ({ u, v }));

function expectPoint(found: UvPoint | undefined, u: number, v: number) {
  expect(found?.u).toBeCloseTo(u, 9);
  expect(found?.v).toBeCloseTo(v, 9);
}

describe("offsetting a polyline to its left", () => {
  test("a right-angled corner keeps its distance to both runs", () => {
    const moved = offsetPolyline(points([0, 0], [10, 0], [10, 10]), 1);
    expect(moved).toHaveLength(3);
    expectPoint(moved[0], 0, 1);
    expectPoint(moved[1], 9, 1);
    expectPoint(moved[2], 9, 10);
  });

  test("a hairpin turns beside its tip, and a spike stays within four times the distance", () => {
    expectPoint(offsetPolyline(points([0, 0], [10, 0], [0, 0]), 1)[1], 10, 1);
    // The tip has an angle of 10 degrees. An exact mitre would reach about 11.5 times the
    // distance; the floor of 0.25 stops it at 4.
    const spike = points([0, 0], [10, 0], [0, 10 * Math.tan(Math.PI / 18)]);
    const tip = offsetPolyline(spike, 1)[1] as UvPoint;
    expect(Math.hypot(tip.u - 10, tip.v)).toBeCloseTo(4, 9);
  });
});

test("a run without a length takes the direction of the run before, else of the one after", () => {
  const right = { u: 1, v: 0 };
  const up = { u: 0, v: 1 };
  // Runs 0 and 2 have no length: the first has only a later run to copy, the other takes the one
  // before it.
  const doubled = points([0, 0], [0, 0], [5, 0], [5, 0], [5, 5]);
  expect(runDirections(doubled)).toEqual([right, right, right, up]);
});

test("positive offsets lie on the left of a run", () => {
  const run = points([0, 0], [0, 10]);
  expect(perpendicularOffset(run, 0, { u: -3, v: 5 })).toBe(3);
  expect(closestPointOnSegment({ u: -3, v: 20 }, ...(run as [UvPoint, UvPoint]))).toEqual(run[1]);
});

test("areas: order, centre and inside of a ring", () => {
  // An L of 6 by 2 plus 2 by 4, so the area is 20 and the centre (36 + 8) / 20 = 2.2 both ways.
  const shape = points([0, 0], [6, 0], [6, 2], [2, 2], [2, 6], [0, 6]);
  expect(signedArea(shape)).toBe(20);
  expect(signedArea(shape.toReversed())).toBe(-20);
  expectPoint(polygonCentroid(shape), 2.2, 2.2);
  // Points in one line enclose no area, so their mean is returned.
  expectPoint(polygonCentroid(points([0, 0], [1, 1], [5, 5])), 2, 2);
  expect(pointInPolygon({ u: 1, v: 5 }, shape)).toBe(true);
  // This point lies in the notch, inside the extent of the L but outside its ring.
  expect(pointInPolygon({ u: 4, v: 4 }, shape)).toBe(false);
});

test("angles and turned rectangles", () => {
  expect([540, -180, -190].map(normalizeAngle)).toEqual([180, 180, 170]);
  const [first] = rotatedRectCorners(0, 0, 4, 2, 90);
  expectPoint(first, 3, -1);
});
