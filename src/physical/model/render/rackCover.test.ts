/*
 * Draws small scenes of racks, wall boxes and panels through the whole renderer, then reads the
 * ids, styles and order of the shapes. What comes later in the list lies over what comes before
 * it, so the order is what most of these checks are about.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { PhysicalView, SceneComponent } from "../../../foundations/model/scene";
import { renderSceneView } from "./renderScene";

/**
 * Half the height as z stands the rack on z 0: 25 units give a height of 51.75 and a z of 25.875.
 * Half the depth as y puts its back at y 0.
 */
const rackAt = (id: string, x: number, ruCount = 25): SceneComponent => ({
  id,
  kind: "rack",
  label: id,
  rackSeries: "bgr",
  ruCount,
  size: { w: 23, d: 27, h: 1.75 * ruCount + 8 },
  placement: { type: "absolute", pos: { x, y: 13.5, z: (1.75 * ruCount + 8) / 2 } },
});

/**
 * With a depth of 3, a y of -1.5 ends the box at y 0, just where the racks begin.
 */
const outletAt = (x: number): SceneComponent => ({
  id: "outlet",
  kind: "outlet",
  label: "Outlet",
  size: { w: 3, d: 3, h: 4 },
  placement: { type: "absolute", pos: { x, y: -1.5, z: 18 } },
});

function shapesOf(view: PhysicalView, components: SceneComponent[]): readonly DrawPrimitive[] {
  return renderSceneView(drawnScene(view, components), view).shapes;
}

const [rack, outlet] = [rackAt("Rack", 0), outletAt(5)];

test.each([
  ["before it", [outlet, rack]],
  ["after it", [rack, outlet]],
])("a wall box behind a rack shows dashed when it was added %s", (_, components) => {
  const shapes = shapesOf("elevation", components);
  const box = shapes.findIndex(({ id }) => id === "comp-outlet");
  expect(shapes[box]).toMatchObject({ style: "dashed" });
  expect(box).toBeGreaterThan(shapes.findLastIndex(({ layer }) => layer === "RACK"));
});

test("one that reaches beyond the rack keeps its own lines there", () => {
  // The outlet reaches from 10 to 13 and the rack ends at 11.5, so half of it is covered. Both
  // copies have ids that start alike, hence the filter by prefix.
  const shapes = shapesOf("elevation", [rack, outletAt(11.5)]);
  const lines = shapes.filter(({ id }) => id.startsWith("comp-outlet"));
  expect(lines.map(({ style }) => style)).toEqual(["solid", "dashed"]);
});

test("panels lie over a rack that came later, be they mounted in it or loose", () => {
  const panel: SceneComponent = {
    id: "panel",
    kind: "rackItem",
    size: { w: 19, d: 1, h: 1.75 },
    rackMount: { rackId: "Later", startRu: 1, railSlot: 0, railSpan: 12 },
    placement: { type: "absolute", pos: { x: 30, y: 25, z: 5 } },
  };
  const { rackMount, ...loose } = panel;
  // Without its mount, the panel counts as belonging to the last rack, which is the same one here.
  for (const item of [panel, loose]) {
    const drawn = shapesOf("elevation", [rack, item, rackAt("Later", 30)]);
    const bodies = drawn.flatMap(({ id }) => (/^comp-/.test(id) ? id : []));
    expect(bodies).toEqual(["comp-Rack", "comp-Later", "comp-panel"]);
  }
});

test("a section draws racks in the order in which they were added", () => {
  const racks = [rackAt("Near", -60), rackAt("High", 0, 40)];
  const bodies = shapesOf("section", racks).flatMap(({ id }) => (/^comp-/.test(id) ? id : []));
  expect(bodies).toEqual(["comp-Near", "comp-High"]);
});
