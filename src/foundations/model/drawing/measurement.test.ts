/*
 * Checks the texts, label places and length edits of measurements on short paths whose results can
 * be worked out by hand. Points are plain u, v pairs in inches, and a label is placed by going
 * from a point to a placement and back.
 */
import { describe, expect, test } from "vitest";
import type { UvPoint } from "../scene";
import {
  labelPlacementForPoint,
  measureLabelFrame,
  measureLabelText,
  setRunLength,
} from "./measurement";

/**
 * Numbers come in pairs, u before v; an odd count would leave the last v undefined behind the
 * cast.
 */
const uv = (...numbers: number[]): UvPoint[] =>
  numbers.flatMap((u, i) => (i % 2 === 0 ? [{ u, v: numbers[i + 1] as number }] : []));

const corner = uv(0, 0, 120, 0, 120, 60);
const square = uv(0, 0, 12, 0, 12, 12, 0, 12);

test.each([
  ["a length in inches", corner, { kind: "length" }, "ftIn", `15'-0"`],
  ["a length in millimetres", corner, { kind: "length" }, "mm", "4572 mm"],
  ["an area with its perimeter", square, { kind: "area" }, "ftIn", `1.00 sq ft\n4'-0" perim.`],
  [
    "own text round the value",
    corner,
    { kind: "length", labelText: "<> clear" },
    "ftIn",
    `15'-0" clear`,
  ],
  ["own text alone", corner, { kind: "length", labelText: "see note" }, "ftIn", "see note"],
  ["blank own text", corner, { kind: "length", labelText: "  " }, "ftIn", `15'-0"`],
] as const)("the label shows %s", (_, points, measure, units, text) => {
  expect(measureLabelText(measure, points, units)).toBe(text);
});

test.each([
  ["to the right", uv(0, 0, 10, 0), 0],
  ["to the left", uv(10, 0, 0, 0), 0],
  ["upwards", uv(0, 0, 0, 10), 90],
  ["downwards", uv(0, 10, 0, 0), 90],
])("the label of a line drawn %s can be read", (_, line, degrees) => {
  const { rotate, center } = measureLabelFrame(line, {}, 2);
  expect(rotate).toBeCloseTo(degrees);
  expect(degrees === 0 ? center.v : -center.u).toBeCloseTo(1.85);
});

test("a label dropped at a point stands there", () => {
  const target = { u: 130, v: 40 };
  const placement = labelPlacementForPoint(corner, target, 6);
  // The nearest foot is (120, 40), 160 of 180 along; the target lies right of that run, so
  // labelOff is negative.
  const { center } = measureLabelFrame(corner, placement, 6);
  expect(center.u).toBeCloseTo(target.u);
  expect(center.v).toBeCloseTo(target.v);
});

describe("typing a length", () => {
  const path = uv(0, 0, 10, 0, 10, 10);

  test("moves the end of the run and carries later points along", () => {
    // The other run keeps its 10, so this one grows from 10 to 20 and both later points move by
    // 10.
    expect(setRunLength(path, 30, 0, "ftIn")).toEqual({ points: uv(0, 0, 20, 0, 20, 10) });
  });

  test.each([
    ["shorter than the other runs", path, 10, `Too short. The other runs already measure 10".`],
    ["zero", path, 0, "The length must be more than zero."],
    ["of a single point", uv(0, 0), 5, "This measurement has no length to change."],
    [
      "of a run without direction",
      uv(0, 0, 0, 0),
      5,
      "That run has no length, so it has no direction to grow along.",
    ],
  ])("refuses a length %s", (_, points, length, error) => {
    expect(setRunLength(points, length, 0, "ftIn")).toEqual({ error });
  });
});
