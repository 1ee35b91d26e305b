/*
 * Checks the drawing of single routes as SVG path text, character by character, and the places
 * measured along them. `crossedRoutes` gathers the runs of all wires, and `wirePath` turns one
 * route into a line with its hops and rounded corners. Further tests cover points at a distance
 * along a route, where a label stands, and the pieces that `drawnPieces` makes of wires and
 * portable cables.
 */
import { expect, test } from "vitest";
import type { Point } from "../../../foundations/model/scene";
import { placeCableLabel } from "./cableLabels";
import { crossedRoutes } from "./wireCrossings";
import { pointAlongPath, pointFromPathEnd, wirePath } from "./wirePaths";
import { drawnPieces } from "./wirePieces";

const points = (...pairs: [number, number][]): Point[] => pairs.map(([x, y]) => ({ x, y }));
const level = points([0, 50], [100, 50]);

const upright = (x: number, y0 = 0, y1 = 100) => points([x, y0], [x, y1]);

// A hop reaches 4 to each side, so one at 40 spans 36 to 44. Wires at 35, 42 and 49 are less than
// 8 apart and share one hop from 31 to 53. At 4 the hop would begin at 0, inside the end margin of
// 0.5, so the upright wire hops if it has the room; if it starts at 47 it has none, and the level
// hop shrinks to a radius of 3.5.
test.each([
  {
    name: "a level wire hops over an upright one",
    drawn: level,
    others: [upright(40)],
    path: "M 0 50 L 36 50 A 4 4 0 0 1 44 50 L 100 50",
  },
  {
    name: "it bulges upward when it runs to the left too",
    drawn: points([100, 50], [0, 50]),
    others: [upright(40)],
    path: "M 100 50 L 44 50 A 4 4 0 0 0 36 50 L 0 50",
  },
  {
    name: "one hop leads over several wires side by side",
    drawn: level,
    others: [upright(35), upright(42), upright(49), upright(70)],
    path: "M 0 50 L 31 50 A 4 4 0 0 1 35 46 L 49 46 A 4 4 0 0 1 53 50 L 66 50 A 4 4 0 0 1 74 50 L 100 50",
  },
  {
    name: "right beside its end, the upright one hops",
    drawn: level,
    others: [upright(4)],
    path: "M 0 50 L 100 50",
  },
  {
    name: "the upright one then does",
    drawn: upright(4),
    others: [level],
    path: "M 4 0 L 4 46 A 4 4 0 0 1 4 54 L 4 100",
  },
  {
    name: "where neither has the room, the level one makes a narrow hop",
    drawn: level,
    others: [upright(4, 47)],
    path: "M 0 50 L 0.5 50 A 3.5 3.5 0 0 1 7.5 50 L 100 50",
  },
  {
    name: "a corner is less round where a hop needs the room",
    drawn: points([0, 50], [50, 50], [50, 90]),
    others: [upright(43)],
    path: "M 0 50 L 39 50 A 4 4 0 0 1 47 50 L 47 50 Q 50 50 50 53 L 50 90",
  },
  {
    name: "corners of short runs are less round",
    drawn: points([0, 0], [10, 0], [10, 40]),
    others: [level],
    path: "M 0 0 L 5.5 0 Q 10 0 10 4.5 L 10 40",
  },
])("$name", ({ drawn, others, path }) => {
  // The drawn route is among the crossed ones, as on a page; its own runs are told apart by being
  // the same record.
  expect(wirePath(drawn, crossedRoutes([drawn, ...others])).line).toBe(path);
});

test("a wire loses its hop when the other one moves away", () => {
  expect(wirePath(level, crossedRoutes([level, upright(40)])).hops).toBe(
    "M 36 50 A 4 4 0 0 1 44 50",
  );
  // At 140 the upright wire is past the end of the level one at 100, so no hop is left.
  expect(wirePath(level, crossedRoutes([level, upright(140)])).hops).toBe("");
});

test("places along a route are measured from both ends, but never past its middle", () => {
  const route = points([0, 0], [30, 0], [30, 20]);
  // The route is 50 long. 10 from the far end is (30, 10), while 999 is cut to half the length,
  // 25. A route without length has no direction, hence null.
  expect(pointFromPathEnd(route, 10, false)).toEqual({ x: 30, y: 10 });
  expect(pointFromPathEnd(route, 999, true)).toEqual({ x: 25, y: 0 });
  expect(pointAlongPath(route, 0.5)).toEqual({ point: { x: 25, y: 0 }, normal: { x: 0, y: -1 } });
  expect(pointAlongPath(points([5, 5], [5, 5]), 0.5)).toBeNull();
});

// In the second case the middle, 55 along, falls on an upright run of 20, too short for the 42
// that the label needs. In the third it is 10 below the corner, and the label moves on to 21, half
// its width plus 8.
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
  // The hop at 40 comes first; the wave takes the last 28 in 24 short lines, whose exact points
  // are left open here.
  expect(paths.get("portable:a")).toMatch(
    /^M 0 50 L 36 50 A 4 4 0 0 1 44 50 L 72 50( L \S+ \S+){24}$/,
  );
  expect(paths.get("portable:a")).toMatch(/ L 100 50$/);
});
