/*
 * Runs one level wire, ten long, across upright ones and compares where its hops sit, in the order
 * they were found.
 */
import { expect, test } from "vitest";
import type { UvPoint } from "../../../foundations/model/scene";
import { addCrossingHops } from "./wireHops";

const line = (...points: [number, number][]): UvPoint[] => points.map(([u, v]) => ({ u, v }));
const hopsOf = (...lines: UvPoint[][]) =>
  addCrossingHops(lines).map(({ jumps }) => jumps.map(({ u }) => u));

test("only the level wire hops, and keeps a straight run for readers without hops", () => {
  const level = line([0, 5], [10, 5]);
  const [hopped, upright] = addCrossingHops([level, line([4, 0], [4, 10])]);
  expect(hopped).toEqual({
    points: line([0, 5], [3.6, 5], [4.4, 5], [10, 5]),
    jumps: [{ u: 4, v: 5, r: 0.4 }],
  });
  expect(upright?.jumps).toEqual([]);
  // The two extra points go into a copy, so the caller's line keeps its own two.
  expect(level).toHaveLength(2);
});

// The search starts from the far end of the run, hence 6 before 4. A hop at 4.6 takes up 4.2 to 5,
// which leaves 4 without the 0.4 it needs on each side.
test.each([
  [
    "ends that only touch",
    [
      [
        [4, 5],
        [4, 10],
      ],
    ],
    [],
  ],
  [
    "a crossing too near to the end",
    [
      [
        [9.7, 0],
        [9.7, 10],
      ],
    ],
    [],
  ],
  [
    "two crossings too near to each other",
    [
      [
        [4, 0],
        [4, 10],
      ],
      [
        [4.6, 0],
        [4.6, 10],
      ],
    ],
    [4.6],
  ],
  [
    "two crossings with room for both",
    [
      [
        [4, 0],
        [4, 10],
      ],
      [
        [6, 0],
        [6, 10],
      ],
    ],
    [6, 4],
  ],
] as [string, [number, number][][], number[]][])("%s", (_, others, hops) => {
  const uprights = others.map((points) => line(...points));
  expect(hopsOf(line([0, 5], [10, 5]), ...uprights)[0]).toEqual(hops);
  // Drawn backwards, the search meets 4 before 4.6: the place of a hop may differ, but not the
  // count.
  expect(hopsOf(line([10, 5], [0, 5]), ...uprights)[0]).toHaveLength(hops.length);
});
