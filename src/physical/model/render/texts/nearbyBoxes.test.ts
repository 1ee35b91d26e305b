import { expect, test } from "vitest";
import { type Box, boxesOverlap } from "../../../../foundations/model/geometry/boxes";
import { segmentCrossesBox } from "../../../../foundations/model/geometry/planeGeometry";
import type { UvPoint } from "../../../../foundations/model/scene";
import { nearbyBoxes } from "./nearbyBoxes";

const boxes = [
  { x: -60, y: 0, w: 20, h: 4 },
  { x: 40, y: 0, w: 16, h: 4 },
  { x: 40, y: 50, w: 16, h: 4 },
  { x: -5000, y: 2, w: 10_000, h: 1 },
  { x: 700, y: 0, w: 4, h: 4 },
];

test.each([
  ["across two cells", { x: 44, y: 1, w: 8, h: 8 }],
  ["left of the origin", { x: -50, y: 1, w: 8, h: 8 }],
  ["as wide as the drawing", { x: -9000, y: 0, w: 20_000, h: 10 }],
  ["beside everything", { x: 300, y: 30, w: 8, h: 8 }],
])("finds all boxes that overlap a zone %s", (_, zone) => {
  const gone = { x: 44, y: 1, w: 20, h: 60 };
  const { add, remove, find } = nearbyBoxes([...boxes.slice(1), gone]);
  for (const box of boxes.slice(0, 1)) add(box);
  remove(gone);
  const found = new Set<Box>();
  find(zone, (box) => {
    found.add(box);
    return false;
  });
  expect(found).toEqual(new Set(boxes.filter((box) => boxesOverlap(box, zone))));
});

test("finds what a line crosses, also where the grid's columns meet", () => {
  const columnEdges = [-96, 0, 96, 192, 288].map((x) => ({ x, y: -200, w: 0, h: 400 }));
  const level = { x: -300, y: 20, w: 900, h: 0 };
  const all = [...boxes, ...columnEdges, level];
  const { findAlong } = nearbyBoxes(all);
  for (let i = 0; i < 200; i++) {
    const end = (n: number): UvPoint => ({
      u: ((37 * n * i) % 700) - 120,
      v: ((53 * n * i) % 90) - 20.5,
    });
    const line: [UvPoint, UvPoint] = [end(1), end(3)];
    const found = new Set<Box>();
    findAlong(line, (box) => {
      found.add(box);
      return false;
    });
    const crossed = all.filter((box) => segmentCrossesBox(line, box));
    expect(crossed.filter((box) => !found.has(box))).toEqual([]);
  }
});
