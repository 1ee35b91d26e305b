import { expect, test } from "vitest";
import { clampPlateConnection } from "./connectionPlacement";
import { plateMountingHoles, plateSize, plateTypeLabel, snapToScrewColumn } from "./plateTypes";

test.each([
  ["1-gang", "1-gang", 2.75, 4.5, 2],
  ["6-gang", "6-gang", 11.81, 4.5, 12],
  ["6x12", "6×12", 14, 8, 0],
  ["3-ru", "3 RU", 19, 5.25, 4],
])("%s reads %s and measures %d by %d inches with %d holes", (type, label, w, h, holes) => {
  expect(plateTypeLabel(type)).toBe(label);
  expect(plateSize(type)).toEqual({ w: expect.closeTo(w), h });
  expect(plateMountingHoles(type)).toHaveLength(holes);
});

test.each([
  ["2-gang", 1.3, 1.375],
  ["2-gang", 3.275, 3.187],
  ["2-gang", 2, undefined],
  ["6x6", 1.3, undefined],
])("on a %s plate, x %d snaps to %s", (plateType, x, column) => {
  const snapped = snapToScrewColumn({ plateType }, { x, y: 1 });
  if (column === undefined) expect(snapped).toBeUndefined();
  else expect(snapped).toEqual({ x: expect.closeTo(column), y: 1 });
});

test.each([
  ["rca", undefined, 0.4, 0.4],
  ["decora", undefined, 0.6755, 1.335],
  ["decora", 90, 1.335, 0.6755],
] as const)("a %s turned by %s stops at (%d, %d)", (face, rotation, x, y) => {
  const insert = { face, rotation, x: 0, y: 0 };
  expect(clampPlateConnection({ plateType: "1-gang" }, insert)).toMatchObject({
    x: expect.closeTo(x, 3),
    y: expect.closeTo(y, 3),
  });
});
