/*
 * Runs whole editing sequences against the real editor store and checks the page that results.
 * Each test changes the project through store actions, then reads either the stored scene or the
 * geometry, wire layouts, flags and checks worked out from it. The tests share one store, so the
 * wiring is installed once before them and a new project is opened before each. Expected
 * coordinates, cable ids and messages are exact, so a change in spacing, numbering or wording
 * shows up here.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { jack, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import { allSchematicDevices } from "../../foundations/model/editing/schematicRecords";
import type { DevicePort, Id, Point, SchematicDevice } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { installStoreWiring } from "../../store/storeWiring";
import { allDesignChecks } from "../model/checks/designChecks";
import { checkCounts } from "../model/checks/designIssues";
import { schematicLayoutContext } from "../model/devices/deviceLookups";
import { placeCableLabel } from "../model/drawing/cableLabels";
import { drawnWires } from "../model/drawing/drawnWires";
import { drawnFlags } from "../model/drawing/flags/flagGroups";
import { layoutWires } from "../model/drawing/wireLayout";
import { pageGeometry } from "../model/geometry/pageGeometry";
import {
  dragRouteSegments,
  grabParallelSegments,
  routeSegments,
} from "../model/geometry/routePoints";

/** Whole pieces of work, as a designer does them, from the product to the drawn page. */

const store = editorStore.getState;
const add = (role: string, x = 0, y = 0): Id =>
  store().addSchematicDevice(`legacy:${role}`, { x, y }) ?? "";
/**
 * Asks the store again at each call, because a page held from before an action may not show what
 * the action changed.
 */
const page = () => {
  const { scene } = store();
  if (!scene.schematic) throw new Error("No page is open");
  return scene.schematic;
};

/**
 * Works the drawing out from the current scene, with snapping on. Nothing is kept between calls,
 * so a test has to call it again after an edit.
 */
function drawnPage() {
  const { devices, links } = page();
  const geometry = pageGeometry({ devices, links, ...schematicLayoutContext(store().scene) });
  return { geometry, layouts: layoutWires(geometry, { snap: true }) };
}

/**
 * A wire without a layout gives an empty list, so the comparison fails with a readable difference
 * instead of a thrown error.
 */
function drawnRoute(linkId: Id): Point[] {
  const layout = drawnPage().layouts.find(({ link }) => link.id === linkId);
  return layout ? [...layout.points] : [];
}

const points = (...pairs: [number, number][]): Point[] => pairs.map(([x, y]) => ({ x, y }));

beforeAll(installStoreWiring);
beforeEach(() => store().newProject("Hall"));

test("two products are placed and wired", () => {
  const source = store().addSchematicDevice("legacy:source") ?? "";
  const display = store().addSchematicDevice("legacy:display") ?? "";
  // No position was given, so the store chose the places: same row, the second 175 to the right of
  // the first.
  expect(page().devices.map(({ position }) => position)).toEqual(points([42, 42], [217, 42]));
  expect(store().selectedSchematicIds).toEqual([display]);
  store().linkSchematicDevices(source, display);
  expect(page().links.map(({ cableId }) => cableId)).toEqual(["V-001"]);
  // Two placements and one link make three entries; opening the project leaves none behind.
  expect(store().past).toHaveLength(3);
});

test("a wire goes round a device, then where it is dragged, and follows its ends", () => {
  const port = (id: Id, direction: "in" | "out"): DevicePort => {
    return { id, name: "1", direction, signal: "audio", format: "analog-audio" };
  };
  const box = (id: Id, x: number, ports: DevicePort[]): SchematicDevice => {
    const names = { label: "1", manufacturer: "", partNumber: "1" };
    return { id, productId: "blank", role: "source", ...names, position: { x, y: 0 }, ports };
  };
  const a = box("a", 0, [port("a-1", "out")]);
  // Device c has no jacks. It stands between a and b only to block the straight way from one to
  // the other.
  const scene = sceneWithDevices(a, box("b", 400, [port("b-1", "in")]), box("c", 200, []));
  scene.schematic?.links.push({
    id: "wire",
    from: { deviceId: "a", portId: "a-1" },
    to: { deviceId: "b", portId: "b-1" },
    signal: "audio",
    format: "analog-audio",
    cableId: "A-001",
    renderMode: "line",
  });
  store().loadScene(scene);

  const { geometry, layouts } = drawnPage();
  // The route below counts on this size: a ends at x 98, c covers 200 to 298 and reaches down to y
  // 98, and b starts at 400.
  for (const { w, h } of geometry.blocks.values()) expect([w, h]).toEqual([98, 98]);
  // The wire drops to y 119, which is 21 below the lower edge of c, and climbs again at x 350,
  // between c and b.
  const route = points([98, 63], [147, 63], [147, 119], [350, 119], [350, 63], [400, 63]);
  expect(drawnRoute("wire")).toEqual(route);
  // Corners are rounded by 7: the first run stops at x 140 instead of 147, and the curve ends at y
  // 70.
  expect(drawnWires(geometry, layouts, "center").lines[0]?.path).toBe(
    "M 98 63 L 140 63 Q 147 63 147 70 L 147 112 Q 147 119 154 119 L 343 119 Q 350 119 350 112 L 350 70 Q 350 63 357 63 L 400 63",
  );
  // The label sits in the middle of the longest run, from x 147 to 350 at y 119: (147 + 350) / 2
  // is 248.5, expected as 249.
  expect(placeCableLabel(route, "A-001")).toMatchObject({ x: 249, y: 119, vertical: false });

  const upright = routeSegments(route).find(({ kind }) => kind === "v");
  if (!upright) throw new Error("The route has no upright run");
  // The upright run at x 147 is dropped at 160 but stored at 161, the nearest multiple of 7. The
  // runs beside it stretch to meet it.
  store().setSchematicLinksCustomPoints(
    dragRouteSegments(grabParallelSegments(layouts, upright), 160, true),
  );
  expect(page().links[0]).toMatchObject({ manualLineRoute: true });
  const dragged = points([98, 63], [161, 63], [161, 119], [350, 119], [350, 63], [400, 63]);
  expect(page().links[0]?.customPoints).toEqual(dragged);

  // Only the end at a moves, from y 63 to 49. The corners from (161, 119) onwards stay where the
  // user put them.
  store().moveSchematicDevices(["a"], 0, -14);
  expect(drawnRoute("wire")).toEqual([
    ...points([98, 49], [161, 49], [161, 119]),
    ...dragged.slice(3),
  ]);
});

test("a combined cable is drawn as one flag at each of its devices", () => {
  const [x, d] = [add("switcher", 42, 42), add("display", 217, 42)];
  // The empty defaults only satisfy the type of the destructured arrays; each pair here has both
  // names.
  const pairs = [
    ["p4", "p1"],
    ["p5", "p2"],
    ["p7", "p4"],
  ].map(([from = "", to = ""]) => ({ from: jack(x, from), to: jack(d, to) }));
  store().linkSchematicPortPairs(pairs, { asFlags: true });
  const { geometry, layouts } = drawnPage();
  const flags = drawnFlags(geometry, layouts, "center");
  // Three wires make two flags, one at each device, and each flag holds all three wires.
  expect(flags.map(({ members }) => members.length)).toEqual([3, 3]);
  for (const flag of flags) {
    expect(flag.label).toBe("A");
    expect(flag.pill?.text).toBe("V-001, V-002, C-001");
  }
});

test("a device with more jacks, or with flags, pushes away those below it, on every page", () => {
  const [x, below, d] = [add("switcher", 42, 42), add("dsp", 42, 217), add("display", 420, 42)];
  // The new page becomes the active one, so the impersonation of the switcher and the second "dsp"
  // land there.
  store().addSchematicDocument();
  store().addSchematicDeviceImpersonation(x, { x: 0, y: 0 });
  const other = add("dsp", 0, 175);
  // Looks through the devices of all pages, since the two it asks for stand on different ones.
  const tops = () =>
    [below, other].map(
      (id) => allSchematicDevices(store().scene).find((item) => item.id === id)?.position.y,
    );
  store().addPortType(x, "hdmi", { count: 2 });
  // The taller switcher pushes both down by 21: from 217 to 238 on the first page and from 175 to
  // 196 on the second.
  expect(tops()).toEqual([238, 196]);

  store().setActiveSchematicId(store().scene.schematicDocuments?.[0]?.id ?? "");
  const wire = store().linkSchematicDevices(x, d) ?? "";
  store().setSchematicLinkRenderMode(wire, "tag");
  // The flag of the wire takes 7 more, but only on the page where the wire is drawn; the other
  // device stays at 196.
  expect(tops()).toEqual([245, 196]);
});

test("the design checks follow the drawing, word for word", () => {
  const [s, d] = [add("source", 42, 42), add("display", 217, 42)];
  const issues = () => {
    const { scene } = store();
    return allDesignChecks(
      scene.schematicDocuments ?? [],
      scene.schematicStandards,
      allSchematicDevices(scene),
    );
  };
  expect(issues().map(({ severity, message }) => [severity, message])).toEqual([
    ["warning", "Source (legacy) has no wires."],
    ["warning", "Display (legacy) has no wires."],
  ]);

  const hdmi = store().linkSchematicDevices(s, d) ?? "";
  expect(issues()).toEqual([]);

  // The last argument lets the link through although the two formats don't match, which gives the
  // checks something to report.
  const forced = store().linkSchematicPorts(jack(s, "p3"), jack(d, "p4"), true) ?? "";
  // The first wire already has this cable id, so two wires now share it.
  store().setSchematicLinkCableId(forced, "V-001");
  store().updateFormat("hdmi", { cable: { maxLengthFt: 50 } });
  store().setSchematicLinkLength(hdmi, 75.5);
  expect(issues().map(({ message }) => message)).toEqual([
    "Cable V-001 is used by 2 wires.",
    "Source (legacy) Audio Out → Display (legacy) RS-232: Analog does not meet RS-232.",
    "V-001 runs 75.5 ft, over the 50 ft limit for Video · HDMI.",
  ]);
  // Of the three issues, only two count as errors.
  expect(checkCounts(issues()).errors).toBe(2);
});
