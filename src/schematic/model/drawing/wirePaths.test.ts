import { expect, test } from "vitest";
import type { Point } from "../../../foundations/model/scene";
import { placeCableLabel } from "./cableLabels";
import { crossedRoutes, pointAlongPath, pointFromPathEnd, wirePathData } from "./wirePaths";
import { drawnPieces } from "./wirePieces";

const points = (...pairs: [number, number][]): Point[] => pairs.map(([x, y]) => ({ x, y }));
const level = points([0, 50], [100, 50]);

test.each([
  {
    name: "The level wire hops over an upright one",
    drawn: level,
    crossed: points([40, 0], [40, 100]),
    path: "M 0 50 L 34 50 A 6 6 0 0 1 46 50 L 100 50",
  },
  {
    name: "It bulges upward when it runs to the left too",
    drawn: points([100, 50], [0, 50]),
    crossed: points([40, 0], [40, 100]),
    path: "M 100 50 L 46 50 A 6 6 0 0 0 34 50 L 0 50",
  },
  {
    name: "It can't hop right beside its end",
    drawn: level,
    crossed: points([6, 0], [6, 100]),
    path: "M 0 50 L 100 50",
  },
  {
    name: "Then the upright one does",
    drawn: points([6, 0], [6, 100]),
    crossed: level,
    path: "M 6 0 L 6 44 A 6 6 0 0 1 6 56 L 6 100",
  },
  {
    name: "Corners of short runs are less round",
    drawn: points([0, 0], [10, 0], [10, 40]),
    crossed: level,
    path: "M 0 0 L 5.5 0 Q 10 0 10 4.5 L 10 40",
  },
])("$name", ({ drawn, crossed, path }) => {
  expect(wirePathData(drawn, crossedRoutes([drawn, crossed]))).toBe(path);
});

test("a wire loses its hop when the other one moves away", () => {
  const other = points([40, 0], [40, 100]);
  expect(wirePathData(level, crossedRoutes([level, other]))).toContain("A");
  expect(wirePathData(level, crossedRoutes([level, points([140, 0], [140, 100])]))).not.toContain(
    "A",
  );
});

test("places along a route are measured from both ends, but never past its middle", () => {
  const route = points([0, 0], [30, 0], [30, 20]);
  expect(pointFromPathEnd(route, 10, false)).toEqual({ x: 30, y: 10 });
  expect(pointFromPathEnd(route, 999, true)).toEqual({ x: 25, y: 0 });
  expect(pointAlongPath(route, 0.5)).toEqual({ point: { x: 25, y: 0 }, normal: { x: 0, y: -1 } });
  expect(pointAlongPath(points([5, 5], [5, 5]), 0.5)).toBeNull();
});

test.each([
  { name: "in the middle of the wire", route: points([0, 0], [100, 0]), at: [50, 0] },
  {
    name: "on the longest run when it does not fit there",
    route: points([0, 0], [50, 0], [50, 20], [90, 20]),
    at: [25, 0],
  },
  {
    name: "away from the corner",
    route: points([0, 0], [60, 0], [60, 80]),
    at: [60, 21],
  },
])("a label stands $name", ({ route, at }) => {
  // "V" is as narrow as labels get: 26 wide, with 8 to spare on each side.
  const pose = placeCableLabel(route, "V");
  expect([pose?.x, pose?.y]).toEqual(at);
});

test("a portable cable ends in a wave, and hops over the other wires before it", () => {
  const cable = points([0, 50], [100, 50]);
  const { paths } = drawnPieces([
    { id: "portable:a", points: cable, portable: true },
    { id: "line:b", points: points([40, 0], [40, 100]) },
  ]);
  expect(paths.get("portable:a")).toMatch(
    /^M 0 50 L 34 50 A 6 6 0 0 1 46 50 L 72 50( L \S+ \S+){24}$/,
  );
  expect(paths.get("portable:a")).toMatch(/ L 100 50$/);
});
