/*
 * Checks that packing and then unpacking gives equal lines.
 */
import { expect, test } from "vitest";
import { packLines, unpackLines } from "./packedLines";

test("lines come out of their package as they went in", async () => {
  const points = [
    { x: 0.1, y: -2 },
    { x: 1e7, y: 3 },
  ];
  // WALLS comes twice, so three lines share two layer names, at places 0, 1, 0.
  const lines = [
    { layer: "WALLS", points },
    { layer: "DOORS", points: [...points, { x: 5, y: 5 }] },
    { layer: "WALLS", points },
  ];
  expect(await unpackLines(packLines(lines))).toEqual(lines);
  expect(await unpackLines(packLines([]))).toEqual([]);
});
