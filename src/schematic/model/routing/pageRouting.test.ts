/*
 * Small pages of devices and wires are routed through `routePageWires`, and the tests look at the
 * coordinates that come back or at properties of the routes, such as crossings and shared lengths.
 * One table calls `partWires` directly with finished routes. Another feeds a row of scenes to one
 * loaded module and compares each result with that of a module loaded afresh, so the order of its
 * scenes matters. The builders near the top make devices 100 wide, with wires from x 100 unless a
 * test moves them. The helpers at the end split routes into runs and measure how these meet.
 */
import { expect, test, vi } from "vitest";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Point, SchematicLink } from "../../../foundations/model/scene";
import { mostFollowedWires, type PageWire, routePageWires } from "./pageRouting";
import { partWires } from "./wiresApart";

const device = (x: number, y: number, h: number) => ({ x, y, w: 100, h, label: null });

/**
 * Rows are 14 apart and the first lies 7 below the top; a rest shorter than 14 gets none. A height
 * of 98 or of 100 gives seven rows, from 7 to 91, and 70 gives five, from 7 to 63.
 */
const jacksOf = ({ x, y, w, h }: Box) => {
  const rows = Array.from({ length: Math.floor(h / 14) }, (_, i) => y + 7 + 14 * i);
  return { device: { x0: x, y0: y, x1: x + w, y1: y + h }, left: rows, right: rows };
};

/** From the right side of one device at x 0 to the left side of another. */
function wire(
  id: string,
  [fromY, toX, toY]: [number, number, number],
  link?: Partial<SchematicLink>,
): PageWire {
  // As `twinKey` is the id, no two wires with different ids share one unless a test overwrites it.
  return {
    wire: {
      link: { id, ...link },
      fromA: { x: 100, y: fromY },
      toA: { x: toX, y: toY },
      fromSide: "right",
      toSide: "left",
      twinKey: id,
    },
  };
}

/**
 * The second point ends the first level run, so its x is that of the first upright run.
 */
const uprightXs = (paths: readonly (readonly Point[])[]) => paths.map((path) => path[1]?.x);

test("wires side by side stand apart from the middle of their gap on, and do not cross", () => {
  const boxes = [device(0, 0, 100), device(352, 200, 100)];
  // The gap from 100 to 352 has its middle at 226, and the first lane stands at 224, the nearest
  // multiple of 7. The others follow 14 apart. Were the highest wire at 224 and the next one at
  // 238, its upright run from 35 to 235 would cut the other's level run at 49.
  const down = [0, 1, 2].map((i) => wire(`w${i}`, [35 + 14 * i, 352, 235 + 14 * i]));
  // The lowest wire turns down first, the highest last.
  expect(uprightXs(routePageWires(down, { boxes, snap: true }).paths)).toEqual([252, 238, 224]);
});

test("some wires leave a crowded gap for another one", () => {
  // Between the walls, the upper gap has three lanes and the lower one plenty.
  const walls = [device(300, -1000, 986), device(300, 14, 200), device(300, 314, 1000)];
  // The walls leave openings from -14 to 14 and from 214 to 314. The upper one is 28 high, so
  // lanes at -7, 0 and 7 keep 7 from either wall, and two of the five wires have to go below.
  const boxes = [device(0, 35, 98), ...walls, device(700, 35, 98)];
  const wires = [0, 1, 2, 3, 4].map((i) => wire(`w${i}`, [49 + 14 * i, 700, 49 + 14 * i]));
  const { paths, crowded } = routePageWires(wires, { boxes, snap: true });
  // The third point ends the first upright run, so its y is the level on which the wire goes
  // through an opening.
  const levels = paths.map((path) => path[2]?.y ?? 0);
  expect(levels.filter((y) => y < 14).toSorted((a, b) => a - b)).toEqual([-7, 0, 7]);
  expect(levels.filter((y) => y > 214)).toHaveLength(2);
  expect(crowded).toEqual([]);
});

test("where nobody can follow the wires any more, they run straight across at once", () => {
  const boxes = [device(0, 0, 400), device(300, 0, 400), device(700, 0, 400)];
  // One wire more than the limit is enough. All have the same ends, and a set with the single
  // value 399 shows that they were not set apart: it is the multiple of 7 nearest to the middle
  // between 100 and 700.
  const wires = Array.from({ length: mostFollowedWires + 1 }, (_, i) =>
    wire(`w${i}`, [49, 700, 63]),
  );
  const { paths } = routePageWires(wires, { boxes, snap: true });
  // Through the device between them.
  expect(new Set(uprightXs(paths))).toEqual(new Set([399]));
});

test("where a gap is narrow, wires come closer to the devices", () => {
  // The gap is 56 wide. Three lanes 14 apart take 28 of it, and the last one, at 147, stands only
  // 9 from the device at 156.
  const boxes = [device(0, 0, 400), device(156, 0, 400)];
  const wires = [0, 1, 2].map((i) => wire(`w${i}`, [49 + 14 * i, 156, 249 + 14 * i]));
  const { paths, crowded } = routePageWires(wires, { boxes, snap: true });
  expect(uprightXs(paths)).toEqual([147, 133, 119]);
  expect(crowded).toEqual([]);
});

test.each([14, 21, 28, 35])(
  "a wire finds its way to a jack %i behind a column of devices",
  (gap) => {
    // The three devices touch, from -98 to 196, so there is no way between them: the wire has to
    // go round the column and come back to its jack in the space of width `gap` behind it.
    const column = [-98, 0, 98].map((y) => device(300, y, 98));
    const boxes = [device(0, 0, 98), ...column, device(400 + gap, 0, 98)];
    const { paths } = routePageWires([wire("w", [49, 400 + gap, 49])], { boxes, snap: true });
    // The comparisons are strict: a run along a border, or on the joint between two devices, does
    // not count as going through.
    const through = runsOf(paths[0] ?? []).filter(([a, b]) =>
      column.some(
        ({ x, y, w, h }) =>
          Math.min(a.x, b.x) < x + w &&
          Math.max(a.x, b.x) > x &&
          Math.min(a.y, b.y) < y + h &&
          Math.max(a.y, b.y) > y,
      ),
    );
    expect(through).toEqual([]);
  },
);

test.each([
  ["keeps the usual distance from the jacks of others", 105, 518],
  ["may come closer to a device where that has no jacks", 21, 539],
])("a wire that goes round other wires %s", (_, row, x) => {
  const other = { ...device(546, 0, 210), label: { x: 546, y: 210, w: 100, h: 14 } };
  // Only the row of the left jack differs between the two cases. With it at 105 the wire turns at
  // 518, which is 28 from the device at 546; with it at 21 it may come as close as 7, at 539.
  const jacks = [{ ...jacksOf(other), left: [row] }];
  const boxes = [other, device(546, 427, 210), device(546, 847, 210)];
  const wires = [wire("a", [91, 980, 217]), wire("b", [476, 980, 231]), wire("c", [854, 980, 245])];
  const { paths } = routePageWires(wires, { boxes, jacks, snap: true });
  expect(uprightXs(paths)).toEqual([x, 504, 518]);
});

test("a wire that goes round another one keeps the usual distance from its own devices", () => {
  const boxes = [device(0, 0, 70), device(240, -84, 168)];
  // The wires swap rows, 7 and 63, so one has to go round the other. Both upright runs of the
  // first stay 28 from a device: 128 is 100 + 28, and 212 is 240 - 28.
  const wires = [wire("a", [7, 240, 63]), wire("b", [63, 240, 7])];
  const { paths } = routePageWires(wires, { boxes, jacks: boxes.map(jacksOf), snap: true });
  expect(paths[0]?.map(({ x }) => x)).toEqual([100, 128, 128, 212, 212, 240]);
});

test("a gap that stays too narrow is reported with its wires", () => {
  // The gap is 33 wide: three lanes 14 apart take 28, five would take 56. The devices are so tall
  // that a way round them would be thousands long.
  const boxes = [device(0, -5000, 10_000), device(133, -5000, 10_000)];
  const wires = [0, 1, 2, 3, 4].map((i) => wire(`w${i}`, [49 + 14 * i, 133, 249 + 14 * i]));
  const { crowded } = routePageWires(wires, { boxes, snap: true });
  expect(crowded).toMatchObject([{ lanes: 3, depth: 5, wires: ["w0", "w1", "w2", "w3", "w4"] }]);
});

test("a wire that has to cross the stub of a flag leaves its label free", () => {
  const boxes = [device(0, 0, 300), device(198, 0, 300)];
  const label = { x0: 156, y0: 143.5, x1: 191, y1: 156.5 };
  const flag = {
    id: "flag",
    body: { x0: 121, y0: 142, x1: 149, y1: 158 },
    labels: [label],
    lines: [
      [
        { x: 198, y: 150 },
        { x: 149, y: 150 },
      ],
    ],
  };
  // From row 49 to row 249 the wire has to pass the stub at 150 somewhere. The label covers x 156
  // to 191 there, and its borders count as free.
  const wires = [wire("w", [49, 198, 249])];
  const { paths } = routePageWires(wires, { boxes, flags: [flag], snap: true });
  const [x = 0] = uprightXs(paths);
  expect(x <= label.x0 || x >= label.x1).toBe(true);
});

test("a hand-made route keeps its place, and the others keep clear of it", () => {
  const boxes = [device(0, 0, 100), device(352, 200, 100)];
  const by = (x: number): Partial<SchematicLink> => ({ manualLineRoute: true, customMidX: x });
  const route = (link: Partial<SchematicLink>) =>
    uprightXs(
      routePageWires([wire("a", [35, 352, 235]), wire("b", [49, 352, 249], link)], {
        boxes,
        snap: true,
      }).paths,
    );
  const automatic = route({});
  expect(automatic).toEqual([238, 224]);
  // 224 is where the wire would run anyway, so nothing changes. At 238 it takes the lane of the
  // other, which moves on to 252 and not to 224, where the two would cross.
  expect(route(by(224))).toEqual(automatic);
  expect(route(by(238))).toEqual([252, 238]);
});

test("a wire leaves its hand-made route while that would run through its own device", () => {
  const customPoints = [
    { x: 100, y: 35 },
    { x: 200, y: 35 },
    { x: 200, y: 235 },
    { x: 352, y: 235 },
  ];
  const routeFrom = (x: number) => {
    const own = wire("a", [35, 352, 235], { manualLineRoute: true, customPoints });
    // The jack moves with the device while `customPoints` stay as they are. With the device at
    // 700, a way from its right side at 800 back to x 200 would lead through it.
    own.wire.fromA = { x: x + 100, y: 35 };
    const boxes = [device(x, 0, 100), device(352, 200, 100)];
    return routePageWires([own], { boxes, snap: true }).paths[0];
  };
  expect(routeFrom(0)).toEqual(customPoints);
  // Its jack is on the right.
  expect(routeFrom(700)?.[1]?.x).toBeGreaterThan(800);
});

test("a wire turns off its row before another one arrives there", () => {
  const boxes = [device(0, 0, 100), device(0, 250, 100), device(352, 0, 600)];
  // The first wire comes up to row 49 and follows it to the right from 238 on; the second starts
  // on that row and turns down at 224. Turning later than 238 would put both on one line.
  const wires = [wire("arriving", [299, 352, 49]), wire("leaving", [49, 352, 499])];
  expect(uprightXs(routePageWires(wires, { boxes, snap: true }).paths)).toEqual([238, 224]);
});

test.each<[string, { boxes: ReturnType<typeof device>[]; wires: PageWire[] }]>([
  [
    "two change their rows",
    {
      boxes: [device(0, 0, 100), device(352, 0, 100)],
      wires: [wire("a", [35, 352, 49]), wire("b", [49, 352, 35])],
    },
  ],
  [
    "a straight wire takes the nearest lane beside a device",
    {
      boxes: [device(0, 0, 300), device(300, 0, 154), device(300, 300, 100), device(700, 0, 300)],
      wires: [
        wire("a", [105, 700, 91]),
        wire("b", [119, 700, 105]),
        wire("straight", [168, 700, 168]),
      ],
    },
  ],
])("no wire runs on top of another when %s", (_, { boxes, wires }) => {
  const { paths } = routePageWires(wires, { boxes, snap: true });
  // Each pair is measured once, as a route is compared only with those after it.
  const shared = paths.map((path, i) =>
    paths.slice(i + 1).reduce((length, other) => length + sharedLength(path, other), 0),
  );
  expect(shared).toEqual(paths.map(() => 0));
});

test.each([
  { name: "past a device above", target: { x: 400, y: 0 }, others: [device(200, -50, 100)] },
  {
    name: "round a device in the middle",
    target: { x: 400, y: 28 },
    others: [device(200, 21, 84)],
  },
  { name: "back to a device behind", target: { x: -400, y: 182 }, others: [] },
])("eight wires between two devices run $name without crossing", ({ target, others }) => {
  const boxes = [device(0, 0, 140), device(target.x, target.y, 140), ...others];
  const wires = [0, 1, 2, 3, 4, 5, 6, 7].map((i) => {
    const row = 21 + 14 * i;
    const own = wire(`w${i}`, [row, target.x, target.y + row]);
    // Here all eight share one `twinKey`, unlike the wires of the other tests.
    return { ...own, wire: { ...own.wire, twinKey: "a->b" } };
  });
  const { paths } = routePageWires(wires, { boxes, snap: true });
  // Both orders of a pair have to be tried, because `doCross` only finds level runs of its first
  // route that cut upright runs of the second. Comparing a route with itself does no harm: its
  // neighbouring runs merely touch.
  expect(paths.flatMap((path) => paths.filter((other) => doCross(path, other)))).toEqual([]);
});

test.each([
  ["where another one does", 70],
  ["on the row of another one that turns off a lane later", 77],
])("no wire turns %s", (_, turnOff) => {
  const route = (...points: (readonly [number, number])[]) => points.map(([x, y]) => ({ x, y }));
  // With 70 both routes have a corner at (70, 70). With 77 the second runs on along row 70 from 70
  // to 77, on top of the first.
  const routes = [
    route([0, 0], [70, 0], [70, 70], [140, 70]),
    route([0, 70], [turnOff, 70], [turnOff, 140], [140, 140]),
  ];
  const wires = ["a", "b"].map((key) => ({ key, fixed: null }));
  const emptyPage = { obstacles: [], nearObstacles: [], jacks: [] };
  const [a = [], b = []] = partWires(wires, routes, emptyPage).paths;
  expect(a.filter(({ x, y }) => b.some((point) => point.x === x && point.y === y))).toEqual([]);
  expect(sharedLength(a, b)).toBe(0);
});

type RoutedScene = { boxes: ReturnType<typeof device>[]; wires: PageWire[] };

// The table is built while the module loads, before the lines of the scene builders below are
// reached. They have to stay function declarations, which are hoisted; as constants they could not
// be called yet.
test.each<[string, RoutedScene[]]>([
  [
    "while a device is dragged through a gap full of wires, where one goes round it and comes back",
    dragThroughGap(),
  ],
  ["while a device is dragged across a page on which all wires share a few gaps", dragAcrossPage()],
  ["while a device is dragged far from a wire whose ends stand off the grid", dragOffGrid()],
  ["when wires come and go", comeAndGo()],
])("%s, all run as on a page opened just now", async (_, scenes) => {
  const results: unknown[] = [];
  const expected: unknown[] = [];
  for (const { boxes, wires } of scenes) {
    const page = { boxes, jacks: boxes.map(jacksOf), snap: true };
    results.push(routePageWires(wires, page));
    // The next import then evaluates the module anew, with nothing remembered. The
    // `routePageWires` imported at the top stays the first instance and carries its memory from
    // scene to scene.
    vi.resetModules();
    const fresh = await import("./pageRouting");
    expected.push(fresh.routePageWires(wires, page));
  }
  expect(results).toEqual(expected);
});

function dragThroughGap(): RoutedScene[] {
  const boxes = [device(0, 0, 200), device(350, 0, 200), device(700, 0, 200)];
  const wires = [
    ...[0, 1, 2, 3].map((i) => wire(`a${i}`, [49 + 14 * i, 350, 119 - 14 * i])),
    ...[0, 1, 2].map((i) => wire(`far${i}`, [133 + 14 * i, 700, 63 + 28 * i])),
  ];
  // The device ends where it began, so the last scene has to give the first drawing again after
  // all the changes between.
  return [-400, -70, 0, 70, -400].map((y) => {
    const dragged = wire("dragged", [y + 35, 700, 161]);
    dragged.wire.fromA = { x: 275, y: y + 35 };
    return { boxes: [...boxes, device(175, y, 70)], wires: [...wires, dragged] };
  });
}

/** Above and below its devices the wire is as long: rounding errors choose. */
function dragOffGrid(): RoutedScene[] {
  // The wire goes from row 245.3 to row 210.3 round both devices, which together reach from 175.3
  // to 280.3. Above them it climbs 70 and comes down 35, below them it is 35 and 70: 105 either
  // way.
  const boxes = [device(560.4, 210.3, 70), device(493.6, 175.3, 70)];
  const back = wire("back", [245.3, 493.6, 210.3]);
  back.wire.fromA = { x: 660.4, y: 245.3 };
  const places = [device(282.4, 35.3, 70), device(212.4, 105.3, 70)];
  return places.map((place) => ({ boxes: [...boxes, place], wires: [back] }));
}

/** On a page where wires share their lines and go round each other. */
function comeAndGo(): RoutedScene[] {
  const [{ boxes, wires }] = dragAcrossPage() as [RoutedScene];
  const without = (...places: number[]) => wires.filter((_, i) => !places.includes(i));
  // Wires leave, come back while another one leaves, and at last all stand in reverse order: what
  // is remembered has to follow the wire, not its place in the list.
  return [wires, without(0), without(0, 5), without(3), wires, wires.toReversed()].map((left) => ({
    boxes,
    wires: left,
  }));
}

function dragAcrossPage(): RoutedScene[] {
  const places = [0, 1, 2, 3, 4, 5, 6, 7, 8];
  const lefts = places.map((i) => 252 * (i % 3));
  const tops = places.map((i) => 140 * Math.floor(i / 3) + 7 * (i % 4));
  const boxes = places.map((i) => device(lefts[i] ?? 0, tops[i] ?? 0, 98));
  const between = (id: string, from: Point, to: Point): PageWire => ({
    wire: { link: { id }, fromA: from, toA: to, fromSide: "right", toSide: "left", twinKey: id },
  });
  const wires = Array.from({ length: 12 }, (_, i) => {
    // The two are never the same device: `i` and `7 * i + 5` have no common remainder by 9. The
    // last three wires join the same devices as the first three, on other rows.
    const [from, to] = [i % 9, (7 * i + 5) % 9];
    const start = { x: (lefts[from] ?? 0) + 100, y: (tops[from] ?? 0) + 14 * (i % 5) + 21 };
    const end = { x: lefts[to] ?? 0, y: (tops[to] ?? 0) + 14 * (i % 6) + 14 };
    return between(`w${i}`, start, end);
  });
  return [0, 1, 2, 3].map((step) => {
    const [x, y] = [49 * step, 35 * step - 28];
    // Only the start moves with the device; the end stays in the middle of the left side of the
    // device at (252, 140).
    const dragged = between("dragged", { x: x + 100, y: y + 35 }, { x: 252, y: 189 });
    return { boxes: [...boxes, device(x, y, 70)], wires: [...wires, dragged] };
  });
}

/** How far two routes run on the same line. */
function sharedLength(a: readonly Point[], b: readonly Point[]): number {
  let length = 0;
  for (const [p, q] of runsOf(a)) {
    for (const [r, s] of runsOf(b)) {
      // Coordinates are compared exactly, so lines that differ by a rounding error count as apart.
      const isLevel = p.y === q.y && r.y === s.y && p.y === r.y;
      const isUpright = p.x === q.x && r.x === s.x && p.x === r.x;
      if (isLevel) length += overlap([p.x, q.x], [r.x, s.x]);
      if (isUpright) length += overlap([p.y, q.y], [r.y, s.y]);
    }
  }
  return length;
}

function doCross(a: readonly Point[], b: readonly Point[]): boolean {
  // The product is negative only when the value lies strictly between the two: 50 between 0 and
  // 100 gives 50 * -50. At an end it is 0, so runs that only touch do not cross. For an upright
  // run of `a`, p.x equals q.x and the product is a square, so it never counts.
  const isBetween = (value: number, p: number, q: number) => (value - p) * (value - q) < 0;
  return runsOf(a).some(([p, q]) =>
    runsOf(b).some(([r, s]) => isBetween(r.x, p.x, q.x) && isBetween(p.y, r.y, s.y)),
  );
}

const runsOf = (route: readonly Point[]) =>
  route.slice(1).map((q, i) => [route[i] as Point, q] as const);

/**
 * The ends may come in either order: [100, 0] and [60, 200] share 100 - 60 = 40. Ranges that lie
 * apart would give a negative length, hence the 0.
 */
const overlap = (a: number[], b: number[]) =>
  Math.max(0, Math.min(Math.max(...a), Math.max(...b)) - Math.max(Math.min(...a), Math.min(...b)));
