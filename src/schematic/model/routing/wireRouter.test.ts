/*
 * Checks routes by their exact corners, their number of points or the identity of the returned
 * array. Small helpers build the ends and boxes. Requests go through the route cache, so one test
 * can ask again with altered obstacles and see whether an answer was kept.
 */
import { expect, test } from "vitest";
import type { Area } from "./areas";
import { cachedRoute, routeWire } from "./routeCache";
import type { RouteEnds, RouteRequest } from "./wireRouter";

const ends = (
  [x0, y0]: [number, number],
  [x1, y1]: [number, number],
  more?: Partial<RouteEnds>,
): RouteEnds => ({
  from: { x: x0, y: y0 },
  to: { x: x1, y: y1 },
  fromSide: "right",
  toSide: "left",
  fromStub: 28,
  toStub: 28,
  ...more,
});

const box = (x0: number, y0: number, x1: number, y1: number): Area => ({ x0, y0, x1, y1 });

function route(wire: RouteEnds, ...obstacles: Area[]): [number, number][] {
  return routeWire({ ends: wire, obstacles, snap: true }).map(({ x, y }) => [x, y]);
}

// In the gap of 30, two stubs of 28 don't fit, so each gets at most half, rounded down to the
// grid: the turn at 16 lies 14 before the end. Round the device, the border at 35 is nearer than
// the one at -70.
test.each([
  { name: "straight across", wire: ends([0, 0], [200, 0]), way: "0,0 200,0" },
  {
    name: "through a gap that is too narrow for both stubs",
    wire: ends([0, 0], [30, 70]),
    way: "0,0 16,0 16,70 30,70",
  },
  {
    name: "between its devices when the jacks face away from each other",
    wire: ends([0, 0], [-140, 70]),
    devices: [box(-126, -42, 28, 21), box(-168, 35, -14, 133)],
    way: "0,0 28,0 28,35 -168,35 -168,70 -140,70",
  },
  {
    name: "round a device, on the shorter side and along its border",
    wire: ends([0, 0], [300, 0]),
    devices: [box(100, -70, 200, 35)],
    way: "0,0 100,0 100,35 272,35 272,0 300,0",
  },
])("a wire runs $name", ({ wire, devices = [], way }) => {
  expect(route(wire, ...devices).join(" ")).toBe(way);
});

test("a known route holds until something stands in its way or makes way", () => {
  const wire = ends([0, 7], [300, 77]);
  const far = box(5000, 5000, 5100, 5100);
  const before = routeWire({ ends: wire, obstacles: [far], snap: true });
  const farther = { ...far, x1: 6000 };
  expect(routeWire({ ends: wire, obstacles: [farther], snap: true })).toBe(before);
  // The box covers neither stub tip, at 28 and 272, so the wire has to pass beyond 400 or -400.
  const blocked = route(wire, far, box(35, -400, 265, 400));
  expect(blocked.some(([, y]) => Math.abs(y) >= 400)).toBe(true);
  expect(routeWire({ ends: wire, obstacles: [far], snap: true })).toBe(before);
});

test("a limit refuses dearer routes, and a higher one is searched anew", () => {
  const request: RouteRequest = {
    ends: ends([0, 14], [300, 14]),
    obstacles: [box(100, -70, 200, 84)],
    snap: true,
  };
  // Tip to tip is 244, and going down to 84 and back adds 140: 384 exceeds the limit before bends
  // count.
  expect(cachedRoute(request, 300)).toBeNull();
  expect(cachedRoute(request, 600)).toHaveLength(6);
});

test.each([
  { cost: 0.1, length: 4 },
  { cost: 1000, length: 6 },
])("a wire leaves a gap of cost $cost only when the way round is cheaper", ({ cost, length }) => {
  const obstacles = [box(50, -300, 150, -14), box(50, 14, 150, 300)];
  // The zone fills the gap exactly. Through it the tips are 294 apart, round the border at 300 it
  // is 614.
  const zone = { ...box(50, -14, 150, 14), vertical: false, cost };
  const wire = ends([0, 0], [210, 140]);
  expect(routeWire({ ends: wire, obstacles, snap: true, zones: [zone] })).toHaveLength(length);
});

test("a walled-in jack and a damaged position still get a line, and soon", () => {
  const walls = [
    box(-70, -70, 70, -35),
    box(-70, 35, 70, 70),
    box(35, -70, 70, 70),
    box(-70, -70, -35, 70),
  ];
  expect(route(ends([0, 0], [700, 0]), ...walls).at(-1)).toEqual([700, 0]);
  // NaN yields no search window, so the direct line is drawn at once.
  const damaged = ends([0, 0], [Number.NaN, 0]);
  expect(routeWire({ ends: damaged, obstacles: walls, snap: true }).length).toBeGreaterThan(1);
});
