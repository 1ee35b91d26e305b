/*
 * Runs marquees over two devices joined by two wires that are combined into one cable, and
 * compares the kind and the ids of what is hit. The wires are combined before the geometry and the
 * drawing are made from the page.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { marqueeFromDrag } from "../../../foundations/model/canvas/marquee";
import { drawnWires } from "../drawing/drawnWires";
import { layoutWires } from "../drawing/wireLayout";
import { pageGeometry } from "../geometry/pageGeometry";
import { editedSchematicPage } from "../pages/schematicPages";
import { combineLinks } from "../wires/combineGroups";
import { linkPortsById } from "../wires/wireEdits";
import { itemsInMarquee } from "./marqueeHits";

const scene = sceneWithDevices(
  roleDevice("S", "source"),
  roleDevice("D", "display", { x: 400, y: 0 }),
);
linkPortsById(scene, { from: jack("S", "p1"), to: jack("D", "p1") });
linkPortsById(scene, { from: jack("S", "p4"), to: jack("D", "p3") });
const page = editedSchematicPage(scene);
const [video = "", network = ""] = page.links.map(({ id }) => id);
combineLinks(page.links, [video, network], "cable");
const geometry = pageGeometry(page);
const wires = drawnWires(geometry, layoutWires(geometry, { snap: true }), "center");

// The last two cases draw the same box, x from 250 to 300 and y from 40 to 60, in opposite
// directions: leftward a touch selects both wires of the cable, rightward nothing lies inside.
test.each([
  ["to the right: what lies inside", [-20, -20, 450, 300], "items", ["S"]],
  ["to the left: what it touches", [450, 300, -20, -20], "items", ["S", "D"]],
  ["devices go before wires", [250, 300, 100, -20], "items", ["S"]],
  ["a wire brings its whole cable", [300, 60, 250, 40], "links", [video, network]],
  ["to the right, a wire must lie inside", [250, 40, 300, 60], "links", []],
] as const)("a marquee %s", (_case, [x0, y0, x1, y1], kind, ids) => {
  // No jacks are picked in these cases, so none need to be taken.
  const targets = { page, geometry, wires, takenPorts: new Map() };
  expect(itemsInMarquee(marqueeFromDrag(x0, y0, x1, y1), targets)).toEqual({ kind, ids });
});
