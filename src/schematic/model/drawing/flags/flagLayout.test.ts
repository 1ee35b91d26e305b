import { expect, test } from "vitest";
import { roleDevice } from "../../../../../tests/fixtures/schematicPage";
import type { Point, SchematicDevice } from "../../../../foundations/model/scene";
import { pageGeometry } from "../../geometry/pageGeometry";
import { overlaps } from "../../routing/areas";
import { placedWires } from "../placedWires";
import { hopRadius } from "../wireCrossings";
import { drawnFlags, flagTrunk } from "./flagGroups";
import {
  flagArea,
  flagGeometry,
  flagHitBox,
  flagLayout,
  flagStubRoute,
  flagTurnRange,
} from "./flagLayout";

const anchor = { x: 100, y: 50 };
const flag = { anchor, side: "right", label: "A" } as const;
const emptyPage = pageGeometry({ devices: [], links: [] });

test("a flag stands straight out of its jack, far enough for its cable label", () => {
  // Without a label the stub has its shortest length, 21, so it ends at 100 + 21 = 121.
  expect(flagGeometry(flag, emptyPage).stubPoints).toEqual([anchor, { x: 121, y: 50 }]);
  // The label needs more than the minimum, so the stub grows to 49 and the label sits halfway
  // along it, at 100 + 49 / 2 = 124.5.
  const { stubPoints, pill } = flagGeometry({ ...flag, cableText: "A-002" }, emptyPage);
  expect(stubPoints).toEqual([anchor, { x: 149, y: 50 }]);
  expect(pill).toMatchObject({ x: 124.5, y: 50 });
});

// A height difference of up to 0.5 counts as level, so the first stub ends at y 50 and not 50.3. A
// `turnX` of 999 is clamped to the flag's x, 150, where the last two points coincide and merge
// into one.
test.each([
  { name: "straight", to: { x: 150, y: 50.3 }, way: "100,50 150,50" },
  {
    name: "with one bend of the user's",
    to: { x: 150, y: 90 },
    turnX: 120,
    way: "100,50 120,50 120,90 150,90",
  },
  {
    name: "with a bend no further than the flag",
    to: { x: 150, y: 90 },
    turnX: 999,
    way: "100,50 150,50 150,90",
  },
  {
    name: "round the device in between",
    to: { x: 400, y: 50 },
    device: 200,
    way: /^100,50 .* 400,50$/,
  },
])("the stub of a moved flag runs $name", ({ to, turnX, device, way }) => {
  const devices = device ? [roleDevice("d", "dsp", { x: device, y: 0 })] : [];
  const page = pageGeometry({ devices, links: [] });
  const route = flagStubRoute({ anchor, flagPoint: to, side: "right", turnX }, page);
  const text = route.map(({ x, y }: Point) => `${x},${y}`).join(" ");
  // The way round a device is the router's choice, so that case fixes only both ends and asks for
  // more than three points, which a straight run wouldn't have.
  if (typeof way === "string") expect(text).toBe(way);
  else {
    expect(text).toMatch(way);
    expect(route.length).toBeGreaterThan(3);
  }
});

test("a flag that stands beside its own jack has no bend to drag", () => {
  // The first possible turn is one grid step out of the jack, at 107. A flag at 104 lies short of
  // it, which leaves no range; one at 150 allows 107 to 150.
  expect(flagTurnRange(anchor, { x: 104, y: 90 }, "right")).toBeNull();
  expect(flagTurnRange(anchor, { x: 150, y: 90 }, "right")).toEqual({ min: 107, max: 150 });
});

test.each([
  { name: "a device", devices: [row("a", 0), row("b", 168)] },
  { name: "the flag of another one", devices: [row("a", 0), row("c", 224)] },
  { name: "a device at the foot of the paper", devices: [row("a", 0), row("b", 140)], y: 1600 },
])("a flag that $name would cover stands where it can be read", ({ devices, y = 0 }) => {
  // Cases without a `y` stay at the top of the page; only the last one moves its devices down to
  // 1600.
  for (const { position } of devices) position.y = y;
  const end = (deviceId: string) => ({ deviceId, portId: "1" });
  const wire = { signal: "audio", format: "analog-audio", renderMode: "tag" } as const;
  // Device "c" exists only in the second case, so the second wire matters only there.
  const links = [
    { ...wire, id: "1", from: end("a"), to: end("elsewhere"), cableId: "A-001" },
    { ...wire, id: "2", from: end("elsewhere"), to: end("c"), cableId: "A-002" },
  ];
  const page = pageGeometry({ devices, links });
  const flags = drawnFlags(page, [], "center");
  const bodies = flags.map(({ layout }) => flagArea(layout));
  const blocks = [...page.blocks.values()].map(({ x, y, w, h }) => {
    return { x0: x, y0: y, x1: x + w, y1: y + h };
  });
  const all = [...bodies, ...blocks];
  // Without any flags the loop below would pass without checking anything.
  expect(bodies.length).toBeGreaterThan(0);
  for (const body of bodies) {
    // A body overlaps itself, so it must be the one and only match: another flag or a device block
    // would add a second entry.
    expect(all.filter((area) => overlaps(area, body))).toEqual([body]);
    expect(body.y1).toBeLessThan(page.paper.y1);
  }
});

test("combined flags between two near devices don't run along each other's wires", () => {
  const names = ["1", "2", "3"];
  const wire = { signal: "audio", format: "analog-audio", renderMode: "tag" } as const;
  const links = names.flatMap((portId) => [
    {
      ...{ ...wire, id: `out ${portId}`, combineId: "out", cableId: `A-00${portId}` },
      ...{ from: { deviceId: "a", portId }, to: { deviceId: "elsewhere", portId } },
    },
    {
      ...{ ...wire, id: `in ${portId}`, combineId: "in", cableId: `A-10${portId}` },
      ...{ from: { deviceId: "elsewhere", portId }, to: { deviceId: "b", portId } },
    },
  ]);
  const page = pageGeometry({ devices: [row("a", 0, names), row("b", 154, names)], links });
  const uprights = drawnFlags(page, [], "center").map((flag) => {
    const lines = [flag.stubPoints, ...flag.members.map(({ branch }) => branch)];
    // Stub and branches count alike, since a wire of the other flag running along any of them
    // would look joined to it.
    return new Set(lines.flatMap((line) => uprightPlaces(line)));
  });
  // Three wires share each `combineId`, so six links make two flags.
  expect(uprights).toHaveLength(2);
  const [out, into] = uprights as [Set<number>, Set<number>];
  expect([...out].filter((x) => into.has(x))).toEqual([]);
});

test("a flag that finds no room beside its jack doesn't stand in line with another one", () => {
  const names = ["1", "2", "3", "4"];
  const links = names.map((portId) => ({
    ...{ id: portId, signal: "audio", format: "analog-audio", renderMode: "tag" as const },
    ...{ from: { deviceId: "elsewhere", portId }, to: { deviceId: "b", portId } },
    cableId: `A-00${portId}`,
  }));
  const page = pageGeometry({ devices: [row("a", 0, names), row("b", 168, names)], links });
  const flags = drawnFlags(page, [], "center");
  expect(flags).toHaveLength(4);
  for (const flag of flags) {
    const { y0, y1 } = flagArea(flag.layout);
    // A body is 16 high, so a flag at y 50 spans 42 to 58: a foreign jack at 56 would seem to be
    // its own, while one at exactly 58 passes.
    const inLine = flags.filter(({ anchor: { y } }) => y0 < y && y < y1);
    expect(inLine.filter((other) => other !== flag)).toEqual([]);
  }
});

test("each of two combined flags whose jacks lie among each other has an upright line of its own", () => {
  const names = ["1", "2", "3", "4"];
  // Jacks 1 and 3 go to one flag, 2 and 4 to the other, so their spans interleave.
  const links = names.map((portId, i) => ({
    ...{ id: portId, signal: "audio", format: "analog-audio", renderMode: "tag" as const },
    combineId: i % 2 === 0 ? "odd" : "even",
    ...{ from: { deviceId: "a", portId }, to: { deviceId: "elsewhere", portId } },
  }));
  const page = pageGeometry({ devices: [row("a", 0, names)], links });
  const uprights = drawnFlags(page, [], "center").map(({ members }) => [
    ...new Set(members.flatMap(({ branch }) => uprightPlaces(branch))),
  ]);
  // One distinct x per flag means that all its bent branches meet on a single upright.
  expect(uprights.map(({ length }) => length)).toEqual([1, 1]);
  expect(uprights[0]).not.toEqual(uprights[1]);
});

test.each([
  ["two combined flags", { "2": "even", "4": "even" }],
  ["a combined flag and one of a single wire", { "4": "odd" }],
])(
  "%s whose jacks lie among each other hop over each other",
  (_, cables: Record<string, string>) => {
    const links = ["1", "2", "3", "4"].map((portId) => ({
      ...{ id: portId, signal: "audio", format: "analog-audio", renderMode: "tag" as const },
      ...{
        cableId: `A-00${portId}`,
        combineId: cables[portId] ?? (portId === "2" ? undefined : "odd"),
      },
      ...{ from: { deviceId: "a", portId }, to: { deviceId: "elsewhere", portId } },
    }));
    const page = pageGeometry({ devices: [row("a", 0, ["1", "2", "3", "4"])], links });
    const flags = drawnFlags(page, [], "center");
    expect(flags).toHaveLength(2);
    // The 0 stands in for a flag without upright branches, such as one of a single wire; otherwise
    // `Math.max` would return -Infinity.
    const [first = 0, second = 0] = flags.map(({ members }) =>
      Math.max(...members.flatMap(({ branch }) => uprightPlaces(branch)), 0),
    );
    // The upright standing farther out is the one that the other flag's level wires have to cross,
    // so the other flag is the crossed one.
    const crossed = Math.max(first, second) === first ? flags[1] : flags[0];
    const x = Math.max(first, second);
    // A hop needs room on both sides, and must not lie under the label.
    const lines = crossed?.members.map(({ branch }) => branch.at(-1)?.x ?? 0) ?? [];
    // The crossed branches must run on past the upright by more than the hop's radius, or the hop
    // would not fit before their end.
    expect(Math.min(...lines)).toBeGreaterThan(x + hopRadius);
  },
);

test("the flags of a wall plate leave the wire between them its way out", () => {
  const names = ["1", "2", "3", "4", "5"];
  const plate = { ...row("a", 0, names), wallplateId: "plate" };
  // Only the middle wire is drawn as a line; the other four become flags around it.
  const links = names.map((portId) => ({
    ...{ id: portId, signal: "audio", format: "analog-audio", cableId: `A-00${portId}` },
    from: { deviceId: "a", portId },
    ...(portId === "3"
      ? { renderMode: "line" as const, to: { deviceId: "b", portId: "1" } }
      : { renderMode: "tag" as const, to: { deviceId: "elsewhere", portId } }),
  }));
  const page = pageGeometry({ devices: [plate, row("b", 600)], links });
  const bodies = drawnFlags(page, [], "center").map(({ layout }) => flagArea(layout));
  expect(bodies).toHaveLength(4);
  const y = placedWires(page)[0]?.fromA.y ?? 0;
  // No body may span the height at which the wire leaves its jack; touching that height with an
  // edge is allowed.
  expect(bodies.filter(({ y0, y1 }) => y0 < y && y < y1)).toEqual([]);
});

/**
 * Gives the x of each run that goes straight up or down, compared exactly: 100,50 120,50 120,90
 * 150,90 yields [120]. Level runs, repeated points and the last point yield nothing.
 */
function uprightPlaces(line: readonly Point[]): number[] {
  return line.flatMap(({ x, y }, i) => {
    const next = line[i + 1];
    return next && next.x === x && next.y !== y ? [x] : [];
  });
}

/**
 * Device "a" gets outputs and any other id gets inputs. This must stay a hoisted function
 * declaration, because the `test.each` tables above call it while the module loads.
 */
function row(id: string, x: number, names = ["1"]): SchematicDevice {
  const direction = id === "a" ? "out" : "in";
  const port = { signal: "audio", format: "analog-audio", direction } as const;
  const ports = names.map((name) => ({ ...port, id: name, name }));
  return { ...roleDevice(id, "dsp", { x, y: 0 }), ports };
}

test("the branches of a combined flag meet at the height of its middle wire", () => {
  const pins = [0, 14, 28, 42].map((y) => ({ x: y === 14 ? 5 : 0, y }));
  const trunk = flagTrunk(pins, "right");
  expect(trunk.anchor).toEqual({ x: 19, y: 14 });
  // With four pins the second one counts as the middle. Its branch is already at the meeting
  // height, so two points suffice, while the others need a bend.
  expect(trunk.branches.map((branch) => branch.length)).toEqual([3, 2, 3, 3]);
});

test("the zone that keeps a flag's button open is as large on screen at every zoom", () => {
  const layout = flagLayout(flag);
  // The zone reaches 28 + 4 = 32 screen pixels below the flag. That is 32 page units at zoom 1 but
  // 16 at zoom 2, so a point 20 below falls outside; zoom 0 is treated as 1.
  const below = { x: layout.jumpX, y: layout.jumpY + 20 };
  expect(flagHitBox(below, layout, 1)).toBe(true);
  expect(flagHitBox(below, layout, 2)).toBe(false);
  expect(flagHitBox(below, layout, 0)).toBe(true);
});
