/*
 * Checks the measures of plates and the placing of inserts, in inches, against worked numbers.
 * Sums of decimal lengths are compared with a tolerance.
 */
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
  expect(plateMountingHoles({ plateType: type, connections: [] })).toHaveLength(holes);
});

test("a gang that an upright Decora opening fills has its screws further apart", () => {
  const connections = [
    { face: "decora", x: 1.375, y: 2.25 },
    { face: "decora", x: 3.187, y: 2.25, rotation: 90 as const },
    { face: "decora", x: 4.999, y: 2 },
  ];
  // The columns stand at 1.375, 3.187 and 4.999. Only the first opening widens its screws: the
  // second is turned by 90 degrees, and the third stands 0.25 above the middle at 2.25, beyond the
  // play of 1/16.
  const holes = plateMountingHoles({ plateType: "3-gang", connections });
  // Holes come in pairs, the upper one first, so each column starts at an even index.
  const spacings = [0, 2, 4].map((i) => (holes[i + 1]?.y ?? 0) - (holes[i]?.y ?? 0));
  expect(spacings).toEqual([3.812, 3.281, 3.281].map((spacing) => expect.closeTo(spacing)));
});

test.each([
  ["2-gang", "hdmi", 1.3, { x: 1.375, y: 2.2 }],
  ["2-gang", "decora", 3.275, { x: 3.187, y: 2.25 }],
  ["2-gang", "hdmi", 2, null],
  ["6x6", "hdmi", 1.3, null],
])("on a %s plate, the %s at %d snaps to %j", (plateType, face, x, place) => {
  const snapped = snapToScrewColumn({ plateType }, { face, x, y: 2.2 });
  expect(snapped ?? null).toEqual(place && { x: expect.closeTo(place.x), y: place.y });
});

test.each([
  ["rca", undefined, 0.4, 0.4],
  ["decora", undefined, 0.6755, 1.335],
  ["decora", 90, 1.335, 0.6755],
] as const)("a %s turned by %s stops at (%d, %d)", (face, rotation, x, y) => {
  // From the corner the insert is pushed in by half its size, so a quarter turn swaps the two
  // limits.
  const insert = { face, rotation, x: 0, y: 0 };
  expect(clampPlateConnection({ plateType: "1-gang" }, insert)).toMatchObject({
    x: expect.closeTo(x, 3),
    y: expect.closeTo(y, 3),
  });
});
