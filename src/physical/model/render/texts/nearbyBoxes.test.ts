/*
 * Checks that the grid search of NearbyBoxes finds the same boxes as comparing every box with the
 * zone.
 */
import { expect, test } from "vitest";
import { type Box, boxesOverlap } from "../../../../foundations/model/geometry/boxes";
import { NearbyBoxes } from "./nearbyBoxes";

/**
 * The fourth box is wider than 32 cells of 64, or 2048, so it is kept outside the grid.
 */
const boxes = [
  { x: -60, y: 0, w: 20, h: 4 },
  { x: 40, y: 0, w: 16, h: 4 },
  { x: 40, y: 50, w: 16, h: 4 },
  { x: -5000, y: 2, w: 10_000, h: 1 },
  { x: 700, y: 0, w: 4, h: 4 },
];

test.each([
  ["across two cells", { x: 44, y: 1, w: 30, h: 8 }],
  ["left of the origin", { x: -50, y: 1, w: 8, h: 8 }],
  ["as wide as the drawing", { x: -9000, y: 0, w: 20_000, h: 10 }],
  ["beside everything", { x: 300, y: 30, w: 8, h: 8 }],
])("finds all boxes that overlap a zone %s", (_, zone) => {
  const nearby = new NearbyBoxes<Box>();
  for (const box of boxes) nearby.add(box);
  // A set, since a box that spans several cells can be met more than once.
  const found = new Set<Box>();
  nearby.some(zone, (box) => {
    found.add(box);
    return false;
  });
  expect(found).toEqual(new Set(boxes.filter((box) => boxesOverlap(box, zone))));
});
