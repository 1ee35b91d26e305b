/*
 * Runs the route helpers on small hand-made routes and compares exact results. Runs found by
 * routeSegments feed the drag test, which ends in whole routes again, and the marquee test sets a
 * mere crossing against lying wholly inside.
 */
import { expect, test } from "vitest";
import type { Point } from "../../../foundations/model/scene";
import {
  adjustManualRoute,
  dragRouteSegments,
  grabParallelSegments,
  polylineHitsRect,
  polylineInsideRect,
  type RouteSegment,
  routeSegments,
  simplifyRoutePoints,
} from "./routePoints";

const points = (...pairs: [number, number][]): Point[] => pairs.map(([x, y]) => ({ x, y }));

test("simplifying drops points inside of runs but keeps where the route turns back", () => {
  // (10, 0) lies between 0 and 30 and goes. (30, 0) lies outside the stretch from 0 to 20, so the
  // route turns back there and the point stays.
  const route = points([0, 0], [10, 0], [30, 0], [20, 0], [20, 40]);
  expect(simplifyRoutePoints(route)).toEqual(points([0, 0], [30, 0], [20, 0], [20, 40]));
});

test.each([
  { name: "a level line", old: points([0, 0], [90, 0]), new: points([0, 0], [90, 0], [90, 40]) },
  {
    name: "an upright line",
    old: points([90, 0], [90, 9]),
    new: points([0, 0], [0, 40], [90, 40]),
  },
  {
    name: "a route with bends",
    old: points([0, 7], [30, 7], [30, 20], [60, 20], [60, 33], [90, 33]),
    new: points([0, 0], [30, 0], [30, 20], [60, 20], [60, 40], [90, 40]),
  },
])("$name drawn by hand stays square when its ends move", (route) => {
  // A line of two points has no corner to stretch, so its old direction places the new one: at
  // (90, 0) if it was level, at (0, 40) if upright.
  expect(adjustManualRoute({ x: 0, y: 0 }, { x: 90, y: 40 }, route.old)).toEqual(route.new);
});

test("selected wires move the run beside the grabbed one by the same snapped distance", () => {
  const wire = (id: string, x: number) => ({
    link: { id },
    points: points([0, 0], [x, 0], [x, 70], [200, 70]),
  });
  const wires = [
    wire("a", 70),
    wire("b", 84),
    { link: { id: "straight" }, points: points([0, 9], [9, 9]) },
  ];
  const grabbed = routeSegments(wires[0]?.points ?? []).find(({ kind }) => kind === "v");
  // Pointer 100 snaps to 98, which is 28 from the grabbed run at 70, so the run at 84 goes to 112.
  // The straight wire has nothing but a pin stub and drops out.
  const moved = dragRouteSegments(grabParallelSegments(wires, grabbed as RouteSegment), 100, true);
  expect(moved.map(({ id, points: route }) => [id, route[1]?.x])).toEqual([
    ["a", 98],
    ["b", 112],
  ]);
});

test("the runs at the jacks can't be dragged", () => {
  const stubs = routeSegments(points([0, 0], [30, 0], [30, 20], [60, 20]));
  expect(stubs.map(({ isPinStub }) => isPinStub)).toEqual([true, false, true]);
});

test("a marquee meets a route that only runs through it", () => {
  const box = { x: 10, y: 10, w: 20, h: 20 };
  const route = points([0, 20], [50, 20]);
  expect(polylineHitsRect(route, box)).toBe(true);
  expect(polylineInsideRect(route, box)).toBe(false);
  // The legs run along x = 0 and y = 50, both outside the 10 to 30 of the box, though the route
  // bends around it.
  expect(polylineHitsRect(points([0, 0], [0, 50], [50, 50]), box)).toBe(false);
  expect(polylineInsideRect(points([10, 10], [30, 30]), box)).toBe(true);
});
