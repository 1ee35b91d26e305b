/*
 * Asks freeDevicePlace where a new device should go on a page with two devices and a wire between
 * them, with and without a shown area. A second test takes the place it gets for a wall plate and
 * lays out the page with it, to see what the name covers.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { boxesOverlap } from "../../../foundations/model/geometry/boxes";
import type { Point } from "../../../foundations/model/scene";
import { editedSchematicPage } from "../pages/schematicPages";
import { freeDevicePlace } from "./freePlaces";
import { pageGeometry } from "./pageGeometry";

const view = (x: number, y: number, w = 700, h = 490) => ({ x, y, w, h });

// Each row gives the position asked for, the area in view (null for none) and the place expected.
// Places are on the grid of 7, hence 301 for 300. The view at 1400, 1001 has its middle at 1750,
// 1246, and the corner lands 56 to the left of it and 63 above. The view from -650, -440 reaches
// only to 50, 50, and the last one ends at 140, above the place at 168.
test.each([
  ["its usual place", { x: 42, y: 300 }, null, { x: 42, y: 301 }],
  ["the nearest place where a device stands there", { x: 0, y: 0 }, null, { x: 0, y: 168 }],
  ["a place below a wire that runs there", { x: 350, y: 35 }, null, { x: 350, y: 63 }],
  ["the middle of what is shown", { x: 42, y: 300 }, view(1400, 1001), { x: 1694, y: 1183 }],
  ["the room that is left in sight", { x: 0, y: 0 }, view(0, 0, 700, 200), { x: 182, y: 63 }],
  ["the paper before what lies beside it", { x: 0, y: 0 }, view(-700, 0, 1050), { x: 0, y: 168 }],
  [
    "the paper too where little of it is in sight",
    { x: 0, y: 0 },
    view(-650, -440),
    { x: 0, y: 168 },
  ],
  ["a place out of sight without one", { x: 0, y: 0 }, view(0, 0, 200, 140), { x: 0, y: 168 }],
])("a new device takes %s", (_, position: Point, shown, place) => {
  const scene = sceneWithDevices(
    roleDevice("S", "source"),
    roleDevice("D", "display", { x: 700, y: 0 }),
  );
  const page = editedSchematicPage(scene);
  const wire = { signal: "video", format: "hdmi", renderMode: "line" } as const;
  page.links.push({ ...wire, id: "w", from: jack("S", "p1"), to: jack("D", "p1") });
  expect(freeDevicePlace(scene, page, roleDevice("N", "source", position), shown)).toEqual(place);
});

test("the name of a new plate covers no jack of its neighbour", () => {
  const scene = sceneWithDevices(roleDevice("S", "source", { x: 175, y: 0 }));
  const page = editedSchematicPage(scene);
  const plate = { ...roleDevice("P", "source", { x: 0, y: 49 }), wallplateId: "p" };
  // A name is centred over its plate and may be wider than it, so this one reaches out towards the
  // neighbour at 175.
  const named = { ...plate, ports: [], label: "Lecturer's desk, connections for guests" };
  const place = freeDevicePlace(scene, page, named);
  // The page itself never gets the plate, so the last call below meets the same neighbour and
  // nothing else.
  const { blocks } = pageGeometry({
    devices: [...page.devices, { ...named, position: place }],
    links: [],
  });
  const [device, placed] = ["S", "P"].map((id) => blocks.get(id));
  // A missing block or label would give undefined or null, which is not false, so the test cannot
  // pass without comparing two boxes.
  expect(device && placed?.label && boxesOverlap(placed.label, device)).toBe(false);
  // With a short name the same plate keeps 0, 49, which is on the grid already.
  expect(freeDevicePlace(scene, page, { ...named, label: "Desk" })).toEqual(named.position);
});
