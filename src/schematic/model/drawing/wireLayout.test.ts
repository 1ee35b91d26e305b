/*
 * Lays out small pages of two to four devices and checks the routes, labels and flags that come
 * out. Two builders make the devices and links, `pageGeometry` turns them into a page, and
 * `layoutWires` routes it; some tests carry the result on to `drawnWires`, `placedLabels` or
 * `drawnFlags`. The drag tests move devices on one page with `withMovedDevices`, so that records
 * kept from earlier steps take part, and compare the outcome with a page built anew or with
 * modules loaded anew.
 */
import { expect, test, vi } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import type {
  DevicePort,
  Point,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";
import {
  type DeviceBlock,
  type PageGeometry,
  pageGeometry,
  withMovedDevices,
} from "../geometry/pageGeometry";
import { areaBetween, overlaps } from "../routing/areas";
import { drawnWires } from "./drawnWires";
import { drawnFlags } from "./flags/flagGroups";
import { pillArea, placedLabels } from "./labelPlaces";
import { layoutWires, type WireLayout } from "./wireLayout";

/**
 * Ports and links both take these fields, so the two ends of a wire and the wire itself agree.
 */
const audio = { signal: "audio", format: "analog-audio" };

/** A DSP with its jacks on one side, 14 apart. */
function dsp(id: string, x: number, [direction, count]: ["in" | "out", number]): SchematicDevice {
  const ports = Array.from({ length: count }, (_, i): DevicePort => {
    // The port id begins with the device id, because `wire` finds the device by it.
    return { id: `${id}-${i}`, name: `${i}`, direction, ...audio };
  });
  return { ...roleDevice(id, "dsp", { x, y: 0 }), ports };
}

const devices = [dsp("a", 0, ["out", 4]), dsp("b", 400, ["in", 4]), dsp("c", 800, ["in", 4])];

function wire(id: string, [from, to]: [string, string], more?: Partial<SchematicLink>) {
  // Takes the first letter as the device, so device ids here must be one letter long: "a-0" is
  // port "a-0" of device "a".
  const end = (portId: string) => ({ deviceId: portId.slice(0, 1), portId });
  const link: SchematicLink = { id, from: end(from), to: end(to), ...audio, renderMode: "line" };
  // `more` comes last, so a test can turn the line into a flag or drop the far end with `to:
  // undefined`.
  return { ...link, ...more };
}

function layOut(links: SchematicLink[], shown = devices): readonly WireLayout[] {
  return layoutWires(pageGeometry({ devices: shown, links }), { snap: true });
}

/**
 * For each wire: false without a label, the text where its label stands for several wires, and
 * true where it shows just its own.
 */
const labels = (layouts: readonly WireLayout[]) =>
  layouts.map(({ showLabel, combinedLabel }) => showLabel && (combinedLabel ?? true));

test("routes and labels do not depend on the order of devices and wires", () => {
  const links = [
    wire("1", ["a-0", "b-3"]),
    wire("2", ["a-1", "b-0"]),
    wire("3", ["a-2", "c-1"]),
    wire("4", ["a-3", "c-0"]),
  ];
  const layouts = layOut(links);
  // Layouts come back in the order of the page's links, so the ids are reversed here, and the list
  // is turned round again before the points are compared by wire.
  const reversed = layOut(links.toReversed(), devices.toReversed());
  expect(reversed.map(({ link }) => link.id)).toEqual(["4", "3", "2", "1"]);
  expect(reversed.toReversed().map(({ points }) => points)).toEqual(
    layouts.map(({ points }) => points),
  );
});

test("a wire that nothing happened to stays the same record, through drags and edits", () => {
  const links = [wire("1", ["a-0", "b-3"]), wire("2", ["a-1", "c-0"])];
  const page = pageGeometry({ devices, links });
  const [still, moving] = layoutWires(page, { snap: true });
  // Only "c" moves, so wire 1 from "a" to "b" keeps both its ends while wire 2 gets a new one.
  const dragged = withMovedDevices(page, new Map([["c", { dx: 98, dy: 0 }]]));
  const edited = pageGeometry({ devices: dragged.devices, links });
  for (const after of [dragged, edited]) {
    const layouts = layoutWires(after, { snap: true });
    // `toBe` asks for the very same record, not an equal one: views may skip a wire by comparing
    // the record alone. The second page is built from scratch, so the record must outlive its page
    // too.
    expect(layouts[0]).toBe(still);
    expect(layouts[1]?.points).not.toEqual(moving?.points);
  }
});

test("a wire at rest hops over the wire of a dragged device, and its number keeps clear of it", () => {
  const at = (device: SchematicDevice, y: number) => {
    return { ...device, position: { x: device.position.x, y } };
  };
  // The wire at rest runs level from "a" to "b"; "c" stands above it and "d" below, so the wire
  // between those two has to cross it.
  const shown = [
    at(dsp("a", 0, ["out", 1]), 140),
    at(dsp("b", 1200, ["in", 1]), 140),
    dsp("c", 300, ["out", 1]),
    at(dsp("d", 700, ["in", 1]), 700),
  ];
  const links = [
    wire("rest", ["a-0", "b-0"], { cableId: "A-001" }),
    wire("dragged", ["c-0", "d-0"]),
  ];
  const draw = (page: PageGeometry) =>
    drawnWires(page, layoutWires(page, { snap: true }), "center");

  const page = pageGeometry({ devices: shown, links });
  // The steps build on each other through what was kept before. At 2100 "c" stands at 2400 and "d"
  // at 2800, both far beyond "b" at 1200, so there is nothing left to hop over.
  const steps = [0, 35, 70, 105, 140, 2100].map((dx) => {
    const dragged = withMovedDevices(page, new Map(["c", "d"].map((id) => [id, { dx, dy: 0 }])));
    const wires = draw(dragged);
    const { paths, routes } = wires;
    const labels = placedLabels(dragged, wires);
    // A hop depends on another wire than its own, so a path kept from the previous step could be
    // stale; a page built from the moved devices shows what it must be.
    expect(paths).toEqual(draw(pageGeometry({ devices: dragged.devices, links })).paths);
    // The second point is where the dragged wire leaves its first level run, which gives the x of
    // its upright run.
    const crossing = routes.get("line:dragged")?.[1]?.x ?? 0;
    expect(Math.abs((labels[0]?.poses[0]?.x ?? 0) - crossing)).toBeGreaterThan(20);
    return paths.get("line:rest");
  });
  // Had a step reused an earlier path, the set would be smaller than the six steps.
  expect(new Set(steps).size).toBe(steps.length);
});

test("wires of one cable follow its middle one, which shows all numbers", () => {
  const cable = (number: number) => ({ combineId: "cable", cableId: `A-00${number}` });
  const layouts = layOut([
    wire("1", ["a-0", "b-1"], cable(1)),
    wire("2", ["a-1", "b-2"], cable(2)),
    wire("3", ["a-2", "b-3"], cable(3)),
  ]);
  expect(layouts.map(({ combined }) => combined?.leadLinkId)).toEqual(["2", "2", "2"]);
  // The second point is where a wire first turns off; a single x means that all three turn
  // together.
  expect(new Set(layouts.map(({ points }) => points[1]?.x)).size).toBe(1);
  expect(labels(layouts)).toEqual([false, "A-001 thru A-003", false]);
});

test("no wire of a cable runs through a device that its lead goes past, or along another wire", () => {
  // It turns off where the cable would best come together.
  const other = wire("0", ["a-0", "c-0"], { manualLineRoute: true, customMidX: 126 });
  // The cable starts at jack 1, as jack 0 belongs to the wire whose upright run is fixed at x 126.
  const cable = [1, 2, 3, 4].map((i) => wire(`${i}`, [`a-${i}`, `c-${i}`], { combineId: "cable" }));
  const below = { ...dsp("c", 800, ["in", 5]), position: { x: 800, y: 600 } };
  const between = { ...dsp("b", 200, ["in", 1]), position: { x: 200, y: 84 } };
  const devices = [dsp("a", 0, ["out", 5]), between, below];
  const page = pageGeometry({ devices, links: [other, ...cable] });
  const { x, y, w, h } = page.blocks.get("b") as DeviceBlock;
  const device = { x0: x, y0: y, x1: x + w, y1: y + h };
  // Each pair of neighbouring points becomes the area of one run. The first layout is the lone
  // wire, the rest are the cable's, in the order of the links.
  const [ownWay = [], ...inCable] = layoutWires(page, { snap: true }).map(({ points }) =>
    points.slice(1).map((point, i) => areaBetween(points[i] as Point, point)),
  );
  const runs = inCable.flat();
  expect(runs.filter((run) => overlaps(run, device))).toEqual([]);
  // An upright run has an area without width, so equal x0 and x1 pick it out.
  const [upright] = ownWay.filter(({ x0, x1 }) => x0 === x1);
  expect(runs.filter((run) => run.x0 === upright?.x0 && run.x1 === upright.x1)).toEqual([]);
});

test.each([
  { name: "wires without a number", ids: [undefined, undefined], shown: [false, true] },
  { name: "numbered wires apart", ids: ["A-1", "A-2"], shown: [true, true] },
])("$name between the same devices show $shown", ({ ids, shown }) => {
  // The jacks are offset by one, a-0 to b-1 and a-1 to b-2. Without numbers one label does for
  // both wires; with numbers each wire needs its own.
  const links = ids.map((cableId, i) => wire(`${i}`, [`a-${i}`, `b-${i + 1}`], { cableId }));
  expect(labels(layOut(links))).toEqual(shown);
});

test("one number speaks for wires on one line, and not for the one beside them", () => {
  const through = (x: number, cableId: string) => {
    return { manualLineRoute: true, customMidX: x, cableId };
  };
  // The first two upright runs lie on x 210 and overlap, so one label names both; the third stands
  // 35 to the left and keeps its own.
  const layouts = layOut([
    wire("1", ["a-0", "b-3"], through(210, "A-001")),
    wire("2", ["a-1", "b-2"], through(210, "A-002")),
    wire("3", ["a-2", "b-1"], through(175, "A-003")),
  ]);
  expect(labels(layouts)).toEqual([false, "A-001, A-002", true]);
});

test("numbers at the ends of wires that turn off at once stand clear of each other", () => {
  const links = [0, 1, 2, 3].map((i) => {
    const [x, y] = [105 + 7 * i, 49 + 14 * i];
    // For i = 1 the way is (98, 63), (112, 63), (112, 463), (400, 463). The first level runs are
    // only 7, 14, 21 and 28 long, so labels cannot simply line up at the jacks.
    const way = [98, x, x, 400].map((wayX, n) => ({ x: wayX, y: n < 2 ? y : y + 400 }));
    const route = { manualLineRoute: true, customPoints: way, cableId: `A-00${i}` };
    return wire(`${i}`, [`a-${i}`, `b-${i}`], route);
  });
  const below = { ...dsp("b", 400, ["in", 4]), position: { x: 400, y: 400 } };
  const page = pageGeometry({ devices: [dsp("a", 0, ["out", 4]), below], links });
  const layouts = layoutWires(page, { snap: true, labelPlacement: "ends" });
  const placed = placedLabels(page, drawnWires(page, layouts, "ends"));
  const areas = placed.flatMap(({ poses }) => poses.map(pillArea));
  // Four wires with a label at each end. Every area overlaps itself, so finding just itself means
  // that it is clear of the other seven.
  expect(areas).toHaveLength(8);
  for (const area of areas) expect(areas.filter((each) => overlaps(each, area))).toEqual([area]);
});

test("while a device is dragged, numbers keep clear of each other as on a page opened just now", async () => {
  const links = [0, 1, 2, 3].map((i) =>
    wire(`${i}`, [`a-${i}`, `c-${3 - i}`], { cableId: `A-${i}` }),
  );
  const page = pageGeometry({ devices, links });
  // "b" stands between the devices of these wires. The last step goes back from 140 to 7, so
  // places kept from a distant position would show.
  for (const dy of [0, 14, 28, 140, 7]) {
    const dragged = withMovedDevices(page, new Map([["b", { dx: 0, dy }]]));
    const labels = placedLabels(
      dragged,
      drawnWires(dragged, layoutWires(dragged, { snap: true }), "center"),
    );
    // The imports below then load new module instances, with no layouts remembered from earlier
    // steps. The reset must come before them, and in each round.
    vi.resetModules();
    const fresh = await import("./drawnWires");
    const { layoutWires: layOutAnew } = await import("./wireLayout");
    const { placedLabels: placeAnew } = await import("./labelPlaces");
    const expected = placeAnew(
      dragged,
      fresh.drawnWires(dragged, layOutAnew(dragged, { snap: true }), "center"),
    );
    expect(labels.map(({ poses }) => poses)).toEqual(expected.map(({ poses }) => poses));
    const places = labels.flatMap(({ poses }) => poses.map(({ x, y }) => ({ x, y })));
    expect(places).toHaveLength(4);
    for (const [i, one] of places.entries()) {
      for (const other of places.slice(i + 1)) {
        // Being apart in one direction is enough, so the larger of the two distances counts.
        expect(Math.max(Math.abs(one.x - other.x), Math.abs(one.y - other.y))).toBeGreaterThan(12);
      }
    }
  }
});

test("only wires with both devices on the page have a layout; a flag shows the others", () => {
  const flag = { renderMode: "tag", tag: "A" } as const;
  // "z" is not on the page, and the portable cable has no far end, so only the first wire has both
  // its devices here.
  const links = [
    wire("here", ["a-0", "b-0"], flag),
    wire("elsewhere", ["a-1", "z-0"], flag),
    wire("portable", ["a-2", "a-2"], { portable: true, to: undefined }),
  ];
  const page = pageGeometry({ devices, links });
  const layouts = layoutWires(page, { snap: true });
  expect(layouts.map(({ link, mode }) => [link.id, mode])).toEqual([["here", "tag"]]);
  const flags = drawnFlags(page, layouts, "center");
  // The flag of a wire with one device elsewhere is drawn just at the end that is on the page.
  expect(flags.map(({ link, end }) => `${link.id} ${end}`)).toEqual([
    "here from",
    "here to",
    "elsewhere from",
  ]);
});

test("labels at the ends get runs that are long enough for them", () => {
  const cableId = "A-LONG-NUMBER-001";
  const links = [wire("1", ["a-0", "b-3"], { cableId }), wire("2", ["a-1", "b-2"])];
  const page = pageGeometry({ devices, links });
  for (const { points } of layoutWires(page, { snap: true, labelPlacement: "ends" })) {
    const [from, second] = points;
    // This holds for the second wire too, though it has no number: wires side by side take the
    // longest reach among them.
    expect((second?.x ?? 0) - (from?.x ?? 0)).toBeGreaterThan(70);
  }
});

test("a wire makes way for a portable cable", () => {
  const upright = (wires: readonly WireLayout[]) => wires[0]?.points[1]?.x ?? 0;
  const alone = upright(layOut([wire("1", ["a-0", "b-3"])]));
  const { to: _, ...cable } = wire("2", ["a-3", "b-0"]);
  // Puts the loose end of the cable at the x where the wire turned off when it was alone, so that
  // the wire has to choose another place.
  const freeAt = { x: alone, y: 0 };
  const beside = layOut([wire("1", ["a-0", "b-3"]), { ...cable, portable: true, freeAt }]);
  expect(Math.abs(upright(beside) - alone)).toBeGreaterThanOrEqual(7);
});
