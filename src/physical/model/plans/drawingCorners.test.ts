/*
 * Takes corners from walls crowded by a hatch and one stray, then looks for them in the bare
 * walls, which must match at ratio 1, and in walls with x and y swapped, which must match at no
 * ratio.
 */
import { expect, test } from "vitest";
import { findRevisionUnit, spreadCorners } from "./drawingCorners";

const line = (...ends: [x: number, y: number][]) => ({
  layer: "",
  points: ends.map(([x, y]) => ({ x, y })),
});

test("a storey is known again without the hatch of one room and the strays that were on it", () => {
  const walls = Array.from({ length: 150 }, (_, i) =>
    line([i * 400, (i % 7) * 3000], [i * 400 + 250, (i % 5) * 2500]),
  );
  // These 6000 ends outnumber the 300 of the walls, so an even pick by count alone would yield
  // mostly hatch.
  const hatch = Array.from({ length: 3000 }, (_, i) =>
    line([900 + i / 7, 900], [900 + i / 7, 1400]),
  );
  const corners = spreadCorners([...hatch, ...walls, line([0, 0], [1e11, 1e11])]);
  expect(findRevisionUnit(corners, 1 / 25.4, walls)).toBe(1);
  const turned = walls.map(({ points }) =>
    line(...points.map(({ x, y }): [number, number] => [y, x])),
  );
  expect(findRevisionUnit(corners, 1 / 25.4, turned)).toBeUndefined();
});
