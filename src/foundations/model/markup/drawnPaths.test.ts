/*
 * Checks the geometry behind drawing with the pointer, mostly as tables of named cases: finishing
 * a path, telling double clicks, boxing lines and callouts, and finding where a leader leaves its
 * box.
 */
import { expect, test } from "vitest";
import type { UvPoint } from "../scene";
import {
  boxFromDrag,
  boxFromPoints,
  calloutBoxFromClicks,
  clampToRectEdge,
  finishDrawPath,
  resolveClickCount,
} from "./drawnPaths";

/**
 * Takes u and v in turn, so the count must be even: the cast would hide a missing last v.
 */
const uv = (...numbers: number[]): UvPoint[] =>
  numbers.flatMap((u, i) => (i % 2 === 0 ? [{ u, v: numbers[i + 1] as number }] : []));

test.each<[string, UvPoint[], boolean, UvPoint[] | null]>([
  ["one point is no path", uv(0, 0), false, null],
  ["two points make no closed shape", uv(0, 0, 5, 0), true, null],
  [
    "a closed shape ends where it began",
    uv(0, 0, 10, 0, 10, 10),
    true,
    uv(0, 0, 10, 0, 10, 10, 0, 0),
  ],
  [
    "a last corner beside the first was meant to be it",
    uv(0, 0, 10, 0, 10, 10, 0.6, 0.4),
    true,
    uv(0, 0, 10, 0, 10, 10, 0, 0),
  ],
])("%s", (_, path, close, points) => {
  expect(finishDrawPath(path, { tolerance: 1, close })).toEqual(points);
});

// The reported count is 0, so only time and distance decide. The limit of 400 ms is included,
// which makes 401 the first pause that is too long.
test.each([
  ["soon and near", { at: 300, u: 1, v: 0 }, 2],
  ["too late", { at: 401, u: 0, v: 0 }, 1],
  ["too far away", { at: 100, u: 9, v: 0 }, 1],
  ["before the first, after the clock was set back", { at: -5, u: 0, v: 0 }, 1],
])("a second click %s", (_, click, count) => {
  expect(resolveClickCount(0, click, { last: { at: 0, u: 0, v: 0 }, tolerance: 2 })).toBe(count);
});

// The level line has no height, so its box gets the least side, 0.25. The points still run from 8
// to 0.
test("a line keeps its direction, whichever way it was drawn", () => {
  const line = boxFromDrag("line", { u: 10, v: 5 }, { u: 2, v: 5 });
  expect(line).toEqual({ x: 2, y: 5, w: 8, h: 0.25, points: uv(8, 0, 0, 0) });
  expect(boxFromPoints(uv(1, 1))).toBeNull();
});

// The box is 4 by 1. Left of the tip it ends at the click: -9 - 4 = -13, and 1 - 0.5 centres it
// upright.
test.each([
  ["right of the tip", [9, 1], [9, 0.5]],
  ["left of the tip", [-9, 1], [-13, 0.5]],
  ["above the tip", [1, 9], [-1, 9]],
  ["below the tip", [1, -9], [-1, -10]],
])("the box of a callout lies %s, beyond the second click", (_, [u, v], [x, y]) => {
  const corner = { u: u as number, v: v as number };
  expect(calloutBoxFromClicks({ u: 0, v: 0 }, corner, { w: 4, h: 1 })).toMatchObject({ x, y });
});

// In the middle, the edges at v 0 and v 2 are equally near, and the one at v 0 wins.
test.each([
  ["outside", [9, -3], [4, 0]],
  ["inside, near the top", [2, 1.8], [2, 2]],
  ["in the middle", [2, 1], [2, 0]],
  ["inside, near the left", [0.5, 1], [0, 1]],
])("a leader leaves the outline of its box: pointer %s", (_, [u, v], [edgeU, edgeV]) => {
  const edge = clampToRectEdge({ u: u as number, v: v as number }, { x: 0, y: 0, w: 4, h: 2 });
  expect(edge).toEqual({ u: edgeU, v: edgeV });
});
