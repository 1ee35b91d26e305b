/*
 * Drives the tools that take two picks by calling their pick functions as clicks would, then reads
 * the result from the store. The first pick is kept in the store as a source or a draft, and the
 * second one uses it and puts the select tool back in hand. Each test therefore sets its tool
 * first and picks in order.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../store/editorStore";
import { pickConduitEnd, pickStub, pickWallEnd } from "./toolPicks";

const store = editorStore.getState;

beforeEach(() => {
  store().newProject();
  store().setActiveView("elevation");
});

function addBox(v: number): string {
  return store().addComponentFromPartAt("box-2gang", { view: "elevation", u: 0, v }) ?? "";
}

test("two picks make a conduit; the same component twice only ends the tool", () => {
  const [lower, upper] = [addBox(20), addBox(60)];
  store().setTool("conduit");
  pickConduitEnd(lower);
  expect(store()).toMatchObject({ tool: "conduit", conduitSource: lower });
  pickConduitEnd(upper);
  expect(store().scene.connections).toHaveLength(1);
  expect(store()).toMatchObject({ tool: "select", conduitSource: null });

  // With the same box at both ends no conduit is added, so the count stays at 1.
  pickConduitEnd(lower);
  pickConduitEnd(lower);
  expect(store().scene.connections).toHaveLength(1);
});

test("a stub may end on a component, and starts on none but a component", () => {
  const [lower, upper] = [addBox(20), addBox(60)];
  store().setTool("stub");
  const point = { view: "elevation", u: 0, v: 60 } as const;
  pickStub(point, null);
  expect(store().stubSource).toBeNull();
  pickStub(point, lower);
  // The second pick counts by its point: the stub ends at x 0, z 60, and the id of the upper box
  // isn't recorded.
  pickStub(point, upper);
  expect(store().scene.connections).toMatchObject([
    { from: { component: lower, anchor: "top" }, toPoint: { x: 0, z: 60 } },
  ]);
});

test("a wall that was begun on another plan is begun anew", () => {
  store().setActiveView("plan");
  store().setTool("wallTag");
  pickWallEnd("plan", { x: 10, y: 0 });
  store().addPlanDocument();
  // The draft belongs to the first plan, so this pick replaces it as a new start instead of ending
  // a wall across two plans.
  pickWallEnd("plan", { x: 400, y: 300 });
  expect(store()).toMatchObject({ tool: "wallTag", wallTagDraft: { x: 400, y: 300 } });
});

// A length of 5 is below the least of 6 and makes nothing, so the tool stays in hand. From 8 on
// there is a marker, but none narrower than 12.
test.each([
  [5, null],
  [8, 12],
  [30, 30],
])("a wall %d inches long gets a marker %s inches wide", (length, width) => {
  store().setActiveView("plan");
  // Adding the box selects it, which lets the last check see whether the marker has taken over the
  // selection.
  store().addComponentFromPartAt("box-2gang", { view: "plan", u: 50, v: 0 });
  store().setTool("wallTag");
  pickWallEnd("plan", { x: 10, y: 0 });
  pickWallEnd("plan", { x: 10, y: length });
  const tags = store().scene.planDocuments?.[0]?.wallTags ?? [];
  expect(tags.map((tag) => [tag.width, tag.bearingDeg])).toEqual(width ? [[width, 90]] : []);
  expect(store().tool).toBe(width ? "select" : "wallTag");
  // The marker is selected alone.
  expect(store().selectedIds).toHaveLength(width ? 0 : 1);
});

// Small slants are straightened: 6 in 200 is about 1.7 degrees and becomes level or plumb, 8 in
// 200 is 2.29 and stays. With `ortho` even the 37 degrees of (200, 150) become level.
test.each([
  ["nearly level", { x: 200, y: -6 }, false, 0],
  ["nearly plumb", { x: 6, y: -200 }, false, -90],
  ["meant to be at an angle", { x: 200, y: 8 }, false, 2.29],
  ["at an angle, with Shift", { x: 200, y: 150 }, true, 0],
])("the bearing of a wall drawn %s", (_, end, ortho, bearingDeg) => {
  store().setActiveView("plan");
  store().setTool("wallTag");
  pickWallEnd("plan", { x: 0, y: 0 });
  pickWallEnd("plan", end, ortho);
  const [tag] = store().scene.planDocuments?.[0]?.wallTags ?? [];
  expect(tag?.bearingDeg).toBeCloseTo(bearingDeg, 2);
});
