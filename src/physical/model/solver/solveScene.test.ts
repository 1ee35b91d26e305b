/*
 * Feeds small hand-built scenes to `solveScene` and checks the box centres, connection paths, end
 * offsets and error messages that come back. `box` and `conduit` build the input, `triples`
 * flattens a path for comparison, and the tests on shared lines measure the distance or overlap
 * between whole paths. Lengths are inches: x runs along the wall, y out of it and z up, so wall
 * tests read x and z, while plan tests pass `isPlan` and read x and y. Several tests solve
 * repeatedly with the same connection objects, because the solver keeps solutions by object
 * identity and a kept one must equal a fresh one.
 */
import { describe, expect, test } from "vitest";
import type { SceneComponent, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import { rackParts } from "../../../library/model/parts/rackCatalogue";
import { solveScene } from "./solveScene";

/**
 * `pos` is the centre of the box, not a corner: size 4 high at z 10 spans z 8 to 12. `more` is
 * spread last, so it can replace the kind or the whole placement, as `hung` does.
 */
function box(id: string, [x, y, z]: Triple, [w, d, h]: Triple, more = {}): SceneComponent {
  const placement = { type: "absolute", pos: { x, y, z } } as const;
  return { id, kind: "generic", size: { w, d, h }, placement, ...more };
}

/**
 * Holds either x, y, z or width, depth, height. Depth comes before height so that each size stands
 * at the index of its own axis.
 */
type Triple = [number, number, number];
const triples = (path: readonly Vec3[] = []) => path.map(({ x, y, z }): Triple => [x, y, z]);

/**
 * Ends are written as "component.anchor", so an id must not contain a dot. Without `to` the
 * connection has no such key at all, which is what makes the solver treat it as a stub.
 */
function conduit(id: string, from: string, to?: string, more = {}): SceneConnection {
  const end = (text: string) => {
    const [component = "", anchor] = text.split(".");
    return { component, anchor } as SceneConnection["from"];
  };
  return { id, kind: "conduit", from: end(from), ...(to && { to: end(to) }), ...more };
}

describe("placements", () => {
  // Stands the box on top of `ref`, shifted by 1 in x and lifted by 2. Its centre is therefore 2 +
  // 3 = 5 above the top of `ref`, half its own height being 3.
  const hung = (id: string, ref: string) =>
    box(id, [0, 0, 0], [4, 2, 6], {
      placement: {
        ...{ type: "relative", ref, refAnchor: "top", selfAnchor: "bottom" },
        offset: { x: 1, y: 0, z: 2 },
      },
    });

  test("a chain hangs together whatever the order of its members", () => {
    const { boxes, errors } = solveScene({
      components: [hung("c", "b"), hung("b", "a"), box("a", [10, 5, 3], [4, 2, 6])],
      connections: [],
    });
    // The top of a is at z 6, so b has its centre at 6 + 5 = 11 and its top at 14, and c has its
    // centre at 19. Each link adds 1 to x: 10, 11, 12.
    expect(boxes.get("c")?.center).toEqual({ x: 12, y: 5, z: 19 });
    expect(errors).toEqual([]);
  });

  test("a broken chain still places everything, and says once what is wrong", () => {
    const { components, errors } = solveScene({
      components: [hung("a", "b"), hung("b", "a"), hung("c", "gone")],
      connections: [conduit("x", "a.top", "gone.top")],
    });
    expect(components).toHaveLength(3);
    // With its reference missing, c is placed as if it hung from the origin: only its offset and
    // half its height remain, x 1 and z 2 + 3.
    expect(components[2]?.box.center).toEqual({ x: 1, y: 0, z: 5 });
    // The cycle of a and b gives a single message, naming a. Placement errors come first, because
    // the solver resolves all placements before it looks at connections.
    expect(errors).toEqual([
      "Cyclic placement involving: a",
      "Component c references missing gone",
      "Connection x references a missing component",
    ]);
  });
});

describe("conduits", () => {
  // A depth of 3.9 centred on y -1.95 puts the box inside the wall, from y -3.9 to its face at 0.
  // The top of `lower` is at z 22.5 and the bottom of `upper` at 85.5, the two ends of the
  // straight run.
  const lower = box("lower", [0, -1.95, 18], [14.25, 3.9, 9]);
  const upper = box("upper", [0, -1.95, 90], [14.25, 3.9, 9]);
  const gang = box("gang", [0, -1.25, 54], [4, 2.5, 4]);
  // Builds a new connection on each call, so its result can't come from a solution kept for an
  // earlier one. The components passed must include `lower` and `upper`, or there is no path.
  const pathAmong = (...components: SceneComponent[]) =>
    solveScene({ components, connections: [conduit("c", "lower.top", "upper.bottom")] })
      .connections[0]?.path;

  test("one runs straight, and round a box that comes into its way", () => {
    expect(triples(pathAmong(lower, upper))).toEqual([
      [0, -1.95, 22.5],
      [0, -1.95, 85.5],
    ]);
    // The detour keeps 2 inches clear. `gang` starts at z 52 and reaches to x -2, so the path
    // turns at z 50 and passes at x -4. It returns to the middle at 83.5, 2 short of its end.
    expect(triples(pathAmong(lower, upper, gang))).toEqual([
      [0, -1.95, 22.5],
      [0, -1.95, 50],
      [-4, -1.95, 50],
      [-4, -1.95, 83.5],
      [0, -1.95, 83.5],
      [0, -1.95, 85.5],
    ]);
  });

  test("after its boxes have changed places, it goes round them", () => {
    const { connections } = solveScene({
      components: [lower, upper],
      connections: [conduit("c", "upper.top", "lower.bottom")],
    });
    // Now the conduit leaves upwards from the higher box and enters the lower one from beneath. It
    // goes 2 out to z 96.5, passes both boxes at 7.125 + 2 = 9.125 from their middle, and turns at
    // 13.5 - 2 = 11.5.
    expect(triples(connections[0]?.path).map(([x, , z]) => [x, z])).toEqual([
      [0, 94.5],
      [0, 96.5],
      [-9.125, 96.5],
      [-9.125, 11.5],
      [0, 11.5],
      [0, 13.5],
    ]);
  });

  test("a box far in front of the wall is in nobody's way", () => {
    // Spans y 7 to 17, while the conduit runs at y -1.95. In the elevation the shelf covers the
    // path, but in depth it doesn't touch it; two points mean a straight run.
    const shelf = box("shelf", [0, 12, 54], [20, 10, 4]);
    expect(pathAmong(lower, upper, shelf)).toHaveLength(2);
  });

  test("among many boxes the path keeps clear of them all", () => {
    // Six columns by four rows, 12 apart, which leaves gaps of 8 inches between boxes 4 wide.
    const wall = Array.from({ length: 24 }, (_, i) =>
      box(`box-${i}`, [((i % 6) - 2.5) * 12, -1.25, 36 + Math.floor(i / 6) * 12], [4, 2.5, 4]),
    );
    const off = box("upper", [17, -1.95, 90], [14.25, 3.9, 9]);
    const path = pathAmong(lower, off, ...wall) ?? [];
    expect(path.length).toBeGreaterThan(2);
    const hits = path.slice(1).flatMap((to, i) => {
      const from = path[i] ?? to;
      // Compares the extent of a run with a square round the box centre. Half a box is 2, so 3.25
      // asks for 1.25 inches of clearance; a run exactly on that edge is no hit.
      const isNear = (axis: "x" | "z", at: number, half: number) =>
        Math.max(from[axis], to[axis]) > at - half && Math.min(from[axis], to[axis]) < at + half;
      return wall.filter(({ placement }) => {
        const pos = placement.type === "absolute" && placement.pos;
        return pos && isNear("x", pos.x, 3.25) && isNear("z", pos.z, 3.25);
      });
    });
    expect(hits).toEqual([]);
  });

  test("while a box is dragged past, each step finds what a first look at the drawing would", () => {
    // Made once, outside the loop: the solver sees the same object at each step, as during a drag,
    // while `pathAmong` gives it a new one to compare with.
    const dragged = conduit("c", "lower.top", "upper.bottom");
    const others = [box("level", [60, -1.25, 60], [4, 2.5, 4]), gang];
    for (let x = -40; x <= 40; x += 2) {
      // Climbs as it moves, from z 40 at x -40 to z 60 at x 40, so it crosses the conduit's line
      // near `gang` and approaches it from changing heights.
      const moved = box("moved", [x, -1.25, 50 + x / 4], [9, 2.5, 7]);
      const components = [lower, upper, moved, ...others];
      const path = solveScene({ components, connections: [dragged] }).connections[0]?.path;
      expect(path).toEqual(pathAmong(...components));
    }
  });

  test("so it does where conduits beside each other make room for the box", () => {
    const connections = [1, 2, 3, 4, 5, 6].map((i) => conduit(`c${i}`, "lower.back", "upper.back"));
    const pathsOf = (scene: Parameters<typeof solveScene>[0]) =>
      solveScene(scene).connections.map(({ path }) => path);
    const steps = Array.from({ length: 34 }, (_, step) => {
      const moved = box("moved", [40 - step, -1.95, 54], [9, 3.9, 7]);
      const scene = { components: [lower, upper, moved], connections };
      const paths = pathsOf(scene);
      // The clone has new connection objects, so nothing kept by identity applies to it. Both
      // results must agree at each position of the box.
      expect(paths).toEqual(pathsOf(structuredClone(scene)));
      return JSON.stringify(paths);
    });
    // Guards the comparison above: if the box never disturbed the conduits, all steps would give
    // the same paths and their equality would say little.
    expect(new Set(steps).size).toBeGreaterThan(5);
  });

  test("one that was shut in goes round as soon as a box makes room", () => {
    const connections = [conduit("c", "lower.top", "upper.bottom")];
    const post = (id: string, x: number) => box(id, [x, -1.25, 54], [4, 2.5, 70]);
    // Reaches from x -20 to 20, and the posts at -24 and 24 start 2 inches beyond it. They stand
    // from z 19 to 89, past both ends of the conduit.
    const shelf = box("shelf", [0, -1.25, 54], [40, 2.5, 4]);
    const bendsWithPostAt = (x: number) => {
      const components = [lower, upper, shelf, post("left", -24), post("right", x)];
      return (solveScene({ components, connections }).connections[0]?.path.length ?? 0) - 2;
    };
    // Shut in, the conduit falls back to a straight line through the shelf, without bends. With
    // the right post at 60 it goes round in four. The third step closes the gap again, so the
    // earlier detour must not survive.
    expect([24, 60, 24].map(bendsWithPostAt)).toEqual([0, 4, 0]);
  });

  test("those that share a face fan out towards their targets; a moved end stays put", () => {
    const targets = [10, -10, 0].map((x) => box(`t${x}`, [x, 0, 60], [2, 2, 2]));
    const { connections } = solveScene({
      components: [box("source", [0, 0, 10], [20, 4, 4]), ...targets],
      connections: [
        conduit("right", "source.top", "t10.bottom"),
        conduit("left", "source.top", "t-10.bottom"),
        conduit("middle", "source.top", "t0.bottom", { fromOffset: 7 }),
      ],
    });
    // Slots are 2.5 apart and go by the position of the target, not by the order of the list: -2.5
    // for x -10, 0 for x 0, 2.5 for x 10. The middle one gives up its 0 for the 7 it asks for, and
    // the others keep theirs.
    expect(connections.map(({ from }) => from.offset)).toEqual([2.5, -2.5, 7]);
  });

  test("however far an end is moved, it stays on its side", () => {
    const { connections } = solveScene({
      components: [lower, upper],
      connections: [conduit("c", "lower.top", "upper.bottom", { fromOffset: 50 })],
    });
    // The asked offset of 50 is cut to half an inch from the corner: 7.125 - 0.5 = 6.625.
    expect(connections[0]?.path[0]?.x).toBe(14.25 / 2 - 0.5);
  });

  test("a stub that has its side for itself runs straight to where it was drawn", () => {
    const stub = conduit("stub", "lower.top", undefined, { toPoint: { x: 3, y: -1.95, z: 70 } });
    const solved = (connections: SceneConnection[]) =>
      solveScene({ components: [lower, upper], connections }).connections.map(({ from }) => from);
    expect(solved([stub])).toMatchObject([{ offset: 3 }]);
    const beside = conduit("c", "lower.top", "upper.bottom");
    // Sharing the side, the two lie 2.5 apart round its middle. The stub gets the right-hand place
    // because it aims at x 3 and the conduit at x 0.
    expect(solved([stub, beside])).toMatchObject([{ offset: 1.25 }, { offset: -1.25 }]);
  });

  /** The inches of the drawing that a path covers */
  function inchesOf(path: Vec3[], up: "y" | "z"): Set<string> {
    // Takes one sample per whole inch of each run and rounds it, so two conduits in the same inch
    // yield the same key. A run of 3.5 inches gives samples at 0, 1 and 2; one of no length gives
    // none, which also avoids dividing by zero.
    const inches = path.slice(1).flatMap((to, i) => {
      const from = path[i] ?? to;
      const length = Math.abs(to.x - from.x) + Math.abs(to[up] - from[up]);
      return Array.from({ length: Math.floor(length) }, (_, n) => {
        const at = (axis: "x" | "y" | "z") => from[axis] + ((to[axis] - from[axis]) * n) / length;
        return `${Math.round(at("x"))} ${Math.round(at(up))}`;
      });
    });
    return new Set(inches);
  }

  test.each([
    ["a wall", "z", ["top", "bottom"]],
    ["a plan", "y", ["front", "back"]],
  ] as const)("on %s, conduits into one box run beside each other", (_, up, [out, into]) => {
    // Puts the height on z for the wall and on y for the plan, so one layout serves both views.
    const at = (x: number, height: number): Triple =>
      up === "z" ? [x, 0, height] : [x, height, 0];
    const sources = [-50, -30, -12, 14, 34, 56].map((x) => box(`s${x}`, at(x, 20), [4, 4, 4]));
    const { connections } = solveScene(
      {
        components: [box("junction", at(0, 80), [14, 12, 12]), ...sources],
        connections: sources.map(({ id }) => conduit(id, `${id}.${out}`, `junction.${into}`)),
      },
      { isPlan: up === "y" },
    );
    const covered = connections.map(({ path }) => inchesOf(path, up));
    for (const [i, inches] of covered.entries()) {
      // `toSpliced` returns a copy, so `covered` stays whole for the next conduit.
      const others = new Set(covered.toSpliced(i, 1).flatMap((other) => [...other]));
      expect([...inches].filter((inch) => others.has(inch))).toEqual([]);
    }
  });

  /** Between two runs that pass each other, away from the sides on which their conduits end */
  function leastDistance(paths: readonly Vec3[][]): number {
    const runs = paths.flatMap((path, conduit) =>
      path.slice(2, -1).flatMap((to, i) => {
        const from = path[i + 1] ?? to;
        const isUpright = Math.abs(to.y - from.y) > Math.abs(to.x - from.x);
        const [across, along] = isUpright ? (["x", "y"] as const) : (["y", "x"] as const);
        const [low = 0, high = 0] = [from[along], to[along]].sort((a, b) => a - b);
        return { conduit, isUpright, at: to[across], low, high };
      }),
    );
    const distances = runs.flatMap((a) =>
      runs
        .filter((b) => b.conduit > a.conduit && b.isUpright === a.isUpright)
        .filter((b) => Math.min(a.high, b.high) - Math.max(a.low, b.low) > 1)
        .map((b) => Math.abs(a.at - b.at)),
    );
    return Math.min(...distances);
  }

  // The spacing is the larger of 2.5 inches and 0.03 inch on paper. At scale 48 the paper asks for
  // only 1.44, so 2.5 holds; at 192 it asks for 5.76.
  test.each([
    ["1/4", 48, 2.5],
    ["1/16", 192, 5.76],
  ])("twenty conduits past one column have lines of their own at %s inch", (_, scale, apart) => {
    const displays = Array.from({ length: 20 }, (_, i) =>
      box(`tv${i}`, [(i - 9.5) * 60, 0, 60], [57, 4, 33]),
    );
    const { connections } = solveScene(
      {
        components: [
          box("rack", [0, 700, 40], [60, 27, 80]),
          box("column", [0, 500, 60], [400, 30, 120]),
          ...displays,
        ],
        connections: displays.map(({ id }) => conduit(id, `${id}.front`, "rack.back")),
      },
      { isPlan: true, scale },
    );
    expect(leastDistance(connections.map(({ path }) => path))).toBeGreaterThan(apart - 0.01);
  });

  test("through a gap of one foot, sixteen conduits run close together, but none on another", () => {
    const displays = Array.from({ length: 16 }, (_, i) =>
      box(`tv${i}`, [(i - 7.5) * 60, 0, 60], [50, 4, 30]),
    );
    // The blocks leave x -6 to 6 open. Sixteen conduits at 2.5 would need 15 × 2.5 = 37.5 inches,
    // so the solver has to narrow their spacing, by 0.6 up to three times: 1.5, 0.9, 0.54.
    const { connections } = solveScene(
      {
        components: [
          box("rack", [0, 300, 40], [23, 27, 80]),
          box("left", [-306, 150, 60], [600, 100, 120]),
          box("right", [306, 150, 60], [600, 100, 120]),
          ...displays,
        ],
        connections: displays.map(({ id }) => conduit(id, `${id}.front`, "rack.back")),
      },
      { isPlan: true },
    );
    expect(leastDistance(connections.map(({ path }) => path))).toBeGreaterThan(0.2);
  });

  // The conduit runs at z 40. A box 4 high centred at 77 has its underside 35 inches above it and
  // still counts as an obstacle; at 79 the distance is 37 and it doesn't.
  test.each([
    ["a box", 40, [30, 4, 4], {}, true],
    ["a box that stands turned", 40, [4, 30, 4], { rotationDeg: 90 }, true],
    ["a box nearly 3 ft above them", 77, [30, 4, 4], {}, true],
    ["one that hangs higher", 79, [30, 4, 4], {}, false],
    ["a note", 40, [30, 4, 4], { kind: "annotation" }, false],
  ] as const)(
    "on a plan conduits go round what is in their way: %s",
    (_, z, size, props, isRound) => {
      const { connections } = solveScene(
        {
          components: [
            box("a", [0, 0, 40], [6, 6, 6]),
            box("b", [0, 80, 40], [6, 6, 6]),
            box("between", [0, 40, z], [...size], props),
          ],
          connections: [conduit("run", "a.front", "b.back")],
        },
        { isPlan: true },
      );
      // Half the width of the obstacle is 15, so a path that passes it on either side must get
      // farther than that from x 0.
      const widest = Math.max(...(connections[0]?.path ?? []).map(({ x }) => Math.abs(x)));
      expect(widest > 15).toBe(isRound);
    },
  );

  test("on a plan a conduit leaves its box under the display, and goes round the next one", () => {
    const inWall = (id: string, x: number) => box(id, [x, -2, 60], [14, 4, 14]);
    const display = box("display", [0, 1.5, 60], [57, 3, 33]);
    const { connections } = solveScene(
      {
        components: [inWall("box", 0), display, inWall("next", 60), inWall("last", 120)],
        connections: [conduit("run", "box.right", "last.left")],
      },
      { isPlan: true },
    );
    const bends = connections[0]?.path.slice(1, -1).map(({ x, y }) => [x, y]);
    // Leaves the box at x 7 and turns 2 inches out, at 9. It then runs at y -6, 2 behind the backs
    // of the boxes at -4, and turns in at 111, 2 before the side of the last one at 113.
    expect(bends).toEqual([
      [9, -2],
      [9, -6],
      [111, -6],
      [111, -2],
    ]);
  });

  test("conduits from one turned side don't cross on a plan", () => {
    const targets = [-80, 0, 80].map((x) => box(`at${x}`, [x, -100, 40], [6, 6, 6]));
    const { connections } = solveScene(
      {
        components: [box("a", [0, 0, 40], [12, 4, 4], { rotationDeg: 180 }), ...targets],
        connections: targets.map(({ id }) => conduit(id, "a.front", `${id}.front`)),
      },
      { isPlan: true },
    );
    const starts = connections.map(({ path }) => path[0]?.x ?? Number.NaN);
    // A half turn mirrors offsets along the side. The targets are listed from left to right, so
    // the starts must also ascend; if the turn were ignored, they would descend and the conduits
    // would cross.
    expect(starts).toEqual(starts.toSorted((a, b) => a - b));
  });

  // Without a length a stub is 12 long: from the top at z 12 to 24. The centre has no face to
  // leave by, so it goes up, from 10 to 22. A `toPoint` is met exactly.
  test.each([
    ["top", {}, [0, 0, 24]],
    ["center", {}, [0, 0, 22]],
    ["right", { stubLength: 5 }, [7, 0, 10]],
    ["top", { toPoint: { x: 9, y: 0, z: 30 } }, [9, 0, 30]],
  ])("a stub from %s with %o ends at %o", (anchor, more, end) => {
    const { connections } = solveScene({
      components: [box("a", [0, 0, 10], [4, 4, 4])],
      connections: [conduit("stub", `a.${anchor}`, undefined, more)],
    });
    expect(triples(connections[0]?.path).at(-1)).toEqual(end);
  });

  test("turned components send their conduits the way they face", () => {
    const turned = box("a", [0, 0, 10], [4, 2, 4], { rotationDeg: 90 });
    const { connections } = solveScene({
      components: [turned],
      connections: [conduit("stub", "a.right", undefined, { stubLength: 6 })],
    });
    const end = connections[0]?.path.at(-1);
    // A quarter turn brings the right side from x 2 to y 2, and the stub adds 6. Rounding removes
    // the tiny remainders of the rotation; a missing end becomes 9, which matches neither value.
    expect([end?.x, end?.y].map((value) => Math.round((value ?? 9) * 1e6) / 1e6)).toEqual([0, 8]);
  });
});

describe("power in racks", () => {
  const part = rackParts.find(({ id }) => id === "ma-bgr-2527");
  // Stands on the floor, with its sides at x -11.5 and 11.5 and its top at z 47.875. The lanes and
  // ends expected below are counted from these.
  const rack = box("rack", [0, 13.5, 23.9375], [23, 27, 47.875], {
    kind: "rack",
    rackSeries: part?.rackSeries,
  });
  const item = (id: string, z: number) =>
    box(id, [0, 20, z], [19, 10, 1.75], {
      kind: "rackItem",
      rackMount: { rackId: "rack", startRu: 1, railSlot: 0, railSpan: 12 },
    });
  const at = (x: number, z: number) => ({ type: "absolute", pos: { x, y: 20, z } }) as const;
  const outlet = (id: string, z: number) =>
    box(id, [40, -1.25, z], [2.25, 2.5, 4], { kind: "outlet" });
  const wire = (id: string, from: string, to: string) =>
    conduit(id, `${from}.right`, `${to}.left`, { kind: "power", routeHint: "rackPower" });

  test("each circuit has its own lane beside the rack, in front of its rails", () => {
    const { connections } = solveScene({
      components: [rack, item("a", 10), item("b", 20), outlet("o1", 18), outlet("o2", 40)],
      connections: [wire("one", "a", "o1"), wire("two", "b", "o2"), wire("branch", "a", "b")],
    });
    const [one, two, branch] = connections.map(({ path }) => triples(path));
    // Starts half an inch outside the rack and takes the lane at x 14, 2.5 from its side. At the
    // outlet's height it runs to 1.5 before the outlet's left side at 38.875, and only then goes
    // back to the wall.
    expect(one).toEqual([
      [12, 25.38, 10],
      [14, 25.38, 10],
      [14, 25.38, 18],
      [37.375, 25.38, 18],
      [38.875, -1.25, 18],
    ]);
    // The second lane lies 4 beyond the first, at x 18.
    expect(two?.[1]?.[0]).toBe(18);
    // Both circuits end at b: one a bit above the other.
    expect(two?.[0]?.[2]).toBe(20.3);
    // The path begins at b, though the wire is drawn from a. It shares the lane at 14 with wire
    // one, which also ends at a, and meets b at 19.7, 0.6 below wire two.
    expect(branch).toEqual([
      [12, 25.38, 19.7],
      [14, 25.38, 19.7],
      [14, 25.38, 10],
      [12, 25.38, 10],
    ]);
  });

  test("of three outlets in a row, each has its wire over those before it", () => {
    const row = [40, 44, 48].map((x, i) =>
      box(`o${i}`, [x, -1.25, 18], [2.25, 2.5, 4], { kind: "outlet" }),
    );
    const { connections } = solveScene({
      components: [rack, item("a", 10), ...row],
      connections: row.map(({ id }) => wire(id, "a", id)),
    });
    const highest = connections.map(({ path }) => Math.max(...path.map(({ z }) => z)));
    // The outlets reach up to z 20. The first wire arrives level at 18; the second passes over at
    // 23 and the third 1.5 above that, so they don't lie on each other.
    expect(highest).toEqual([18, 23, 24.5]);
    // Comes down at x 45.375, in the gap between the second outlet, which ends at 45.125, and the
    // third, which starts at 46.875.
    expect(connections[2]?.path.at(-2)).toMatchObject({ x: 48 - 1.125 - 1.5, z: 18 });
  });

  test("a wire to equipment whose rack is gone ends at the equipment", () => {
    const loose = { ...item("b", 18), placement: at(60, 18), rackMount: undefined };
    const { connections } = solveScene({
      components: [rack, item("a", 10), loose],
      connections: [wire("w", "a", "b")],
    });
    expect(connections[0]?.path.at(-1)).toMatchObject({ x: 60 - 9.5, z: 18 });
  });

  // At x 60 the wire ends half an inch before the left side of the other rack, 48.5. At 23 the
  // racks touch at 11.5 and leave no lane between them, so it uses the outer sides: x -14 and 34.5
  // + 0.5 = 35.
  test.each([
    ["with room between them", 60, [48, 18], [14, 10]],
    ["side by side, over their tops", 23, [35, 18], [-14, 10]],
  ])("a wire to another rack ends there: %s", (_, x, end, lane) => {
    const mount = { rackId: "other", startRu: 1, railSlot: 0, railSpan: 12 };
    const { connections } = solveScene({
      components: [
        rack,
        { ...rack, id: "other", placement: at(x, 23.9375) },
        item("a", 10),
        { ...item("b", 18), placement: at(x, 18), rackMount: mount },
      ],
      connections: [wire("w", "a", "b")],
    });
    const path = connections[0]?.path.map((point) => [point.x, point.z]) ?? [];
    expect(path[0]).toEqual(end);
    expect(path).toContainEqual(lane);
    // No run passes behind a rack.
    const isHidden = (px = 0, pz = 0) =>
      pz < 47.8 && [0, x].some((center) => Math.abs(px - center) < 11.5);
    expect(path.some(([px, pz]) => isHidden(px, pz))).toBe(false);
  });
});
