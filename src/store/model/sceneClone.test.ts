/*
 * Pins down which records are copied and which stay shared when a scene is copied, whole or in
 * part, and which items move along with a rack. The scene from `hall` holds the same objects under
 * several keys, and most checks compare identity with `toBe`, since a needless copy would have
 * equal content and go unnoticed.
 */
import { expect, test } from "vitest";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import type { PdfVector, PlanUnderlay, Scene, SceneComponent } from "../../foundations/model/scene";
import { cloneSceneParts, freezeScene, withRackMembers } from "./sceneClone";

test("a copy keeps one record under two keys, and shares backgrounds", () => {
  const scene = hall();
  freezeScene(scene);
  const copy = copyRecords(scene);

  // `schematic` and the first of `schematicDocuments` are one object in `hall`. A device removed
  // through one key must be gone under the other, while the original keeps its own.
  copy.schematic?.devices.pop();
  expect(copy.schematicDocuments?.[0]?.devices).toEqual([]);
  expect(scene.schematic?.devices).toHaveLength(1);
  expect(underlayOf(copy).pdfVector).toBe(underlayOf(scene).pdfVector);
});

test("a drag copies only what it moves, in every place that shows it", () => {
  const scene = hall();
  freezeScene(scene);
  const next = cloneSceneParts(scene, { components: ["display"] });

  const moved = next.components[0];
  expect(moved).not.toBe(scene.components[0]);
  const [elevation, other] = next.wallElevations ?? [];
  // The root, the elevation and its version must all hold the one new copy. With a copy each, a
  // change to one would leave the others behind.
  expect(elevation?.components[0]).toBe(moved);
  expect(elevation?.versions[0]?.components[0]).toBe(moved);
  expect(next.components[1]).toBe(scene.components[1]);
  expect(other).toBe(scene.wallElevations?.[1]);
  expect(next.planDocuments).toBe(scene.planDocuments);
});

test("a moved section cut copies the wall tags that follow it", () => {
  const scene = hall();
  const next = cloneSceneParts(scene, { cut: true });
  // The first tag belongs to "north", the active elevation, and is copied; the one for "south"
  // stays the same object.
  const [followed, untouched] = next.planDocuments?.[0]?.wallTags ?? [];
  expect(followed).not.toBe(scene.planDocuments?.[0]?.wallTags[0]);
  expect(untouched).toBe(scene.planDocuments?.[0]?.wallTags[1]);
  expect(next.planDocuments?.[0]?.versions[0]?.wallTags[0]).toBe(followed);
});

test.each([
  ["a rack takes its items along", ["rack"], ["rack", "amp", "mixer"]],
  ["an item takes its rack and the rack's other items along", ["amp"], ["amp", "rack", "mixer"]],
  ["nothing else moves with a display", ["display"], ["display"]],
])("%s", (_, moved, all) => {
  const scene = hall();
  // The root shares this array with the north elevation and its version, so the rack and its items
  // appear in all three.
  scene.components.push(
    component("rack", { kind: "rack" }),
    component("amp", { rackMount: { rackId: "rack", startRu: 1, railSlot: 0, railSpan: 12 } }),
    component("mixer", { rackMount: { rackId: "rack", startRu: 3, railSlot: 0, railSpan: 12 } }),
  );
  // The order counts as well: the moved ids come first, then what they take along. "amp" gives its
  // rack next and "mixer" last.
  expect(withRackMembers(scene, moved)).toEqual(all);
});

function component(id: string, fields: Partial<SceneComponent> = {}): SceneComponent {
  return {
    id,
    kind: "generic",
    size: { w: 12, d: 4, h: 12 },
    placement: { type: "absolute", pos: { x: 0, y: 0, z: 0 } },
    ...fields,
  };
}

/** Two elevations, the first one active, and a plan that shows both. */
function hall(): Scene {
  // These arrays are made once and spread into several records, which copies the reference and not
  // the array. The identity checks above depend on that.
  const components = [component("display"), component("outlet")];
  const content = { components, connections: [] };
  const version = { id: "v1", label: "Version 1", createdAt: 0 };
  const page = { devices: [{ id: "mic" }], links: [], annotations: [] };
  const plan = {
    underlay: { kind: "pdfVector", pdfVector: { format: 1 } as PdfVector } as PlanUnderlay,
    components: [],
    connections: [],
    wallTags: [{ wallElevationId: "north" }, { wallElevationId: "south" }],
  };
  const schematic = { id: "schem-1", ...page, versions: [{ ...version, ...page }] };
  return {
    view: { layout: "single", panes: ["elevation"], active: "elevation" },
    ...content,
    schematic,
    schematicDocuments: [schematic],
    wallElevations: [
      { id: "north", ...content, versions: [{ ...version, ...content }], currentVersionId: "v1" },
      { id: "south", components: [], connections: [], versions: [version], currentVersionId: "v1" },
    ],
    activeWallElevationId: "north",
    planDocuments: [{ id: "plan", ...plan, versions: [{ ...version, ...plan }] }],
  } as unknown as Scene;
}

function underlayOf(scene: Scene): { pdfVector?: PdfVector } {
  return scene.planDocuments?.[0]?.underlay as { pdfVector?: PdfVector };
}
