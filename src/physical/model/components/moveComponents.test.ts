/*
 * Runs moves, alignments and depth changes on small scenes and checks where things end up. Boxes
 * are 10 wide, 4 deep and 10 high unless a test sets another size, and positions mean centres. The
 * edits change the scene in place, so a test edits first and then either solves the scene for a
 * centre or reads the stored placement. Solving matters for what hangs on something else, since
 * its placement holds just an offset.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type {
  PlanDocument,
  Scene,
  SceneComponent,
  SchematicDocument,
  Vec3,
} from "../../../foundations/model/scene";
import { placeRackItem } from "../racks/rackPlacement";
import { solveScene } from "../solver/solveScene";
import { alignPhysicalSelection } from "./alignComponents";
import { applyComponentDepthChange, moveComponentBy } from "./moveComponents";

/**
 * The props are spread last, so they can replace the kind, the size and even the placement made
 * from pos.
 */
function component(id: string, pos: Vec3, props: Partial<SceneComponent> = {}): SceneComponent {
  return {
    ...{ id, kind: "generic", size: { w: 10, d: 4, h: 10 } },
    placement: { type: "absolute", pos },
    ...props,
  };
}

/**
 * Centre hangs on centre, so the offset is simply the way between the two middles.
 */
function hanging(id: string, ref: string, offset: Vec3): SceneComponent {
  const anchors = { refAnchor: "center", selfAnchor: "center" } as const;
  return component(id, offset, { placement: { type: "relative", ref, ...anchors, offset } });
}

const sceneOf = (components: SceneComponent[], rest?: Partial<Scene>) =>
  drawnScene("elevation", components, rest);

const centerOf = (scene: Scene, id: string) => solveScene(scene).boxes.get(id)?.center;

test("a rack that nearly stands on the floor stands on it", () => {
  const rack = component("rack", { x: 0, y: 13, z: 30 }, { kind: "rack" });
  const scene = sceneOf([{ ...rack, size: { w: 23, d: 27, h: 48 } }]);
  // The drag ends at z 30 - 6 + 1/32 = 24.03125. Standing means half the height, 24, and 1/32 is
  // within the catch of 1/16, so the rack settles at exactly 24.
  moveComponentBy(scene, "rack", { view: "elevation", du: 5, dv: -6 + 1 / 32 });
  expect(centerOf(scene, "rack")).toEqual({ x: 5, y: 13, z: 24 });
});

test("people don't leave the floor", () => {
  const scene = sceneOf([component("man", { x: 0, y: 2, z: 5 }, { kind: "person" })]);
  moveComponentBy(scene, "man", { view: "elevation", du: 3, dv: 40 });
  expect(centerOf(scene, "man")).toEqual({ x: 3, y: 2, z: 5 });
});

test("on a plan a drag follows the pointer, also where the plan is seen from behind", () => {
  const place = { x: 10, y: 5, z: 40 };
  const wall = { type: "stud" } as const;
  const oldProject = sceneOf([component("tv", place)], { wall });
  // Without plans the move falls back to the components of the wall, and x runs against the
  // pointer: du 4 takes x from 10 to 6, while dv 1 still adds to y.
  moveComponentBy(oldProject, "tv", { view: "plan", du: 4, dv: 1 });
  expect(centerOf(oldProject, "tv")).toEqual({ x: 6, y: 6, z: 40 });

  const plan = { id: "plan", components: [component("tv", place)] } as PlanDocument;
  const project = sceneOf([component("tv", place)], { wall, planDocuments: [plan] });
  // Both lists hold a tv with the same id. The one on the plan is found first and goes to x 14;
  // the one on the wall must not move.
  moveComponentBy(project, "tv", { view: "plan", du: 4, dv: 1 });
  expect(plan.components[0]?.placement).toMatchObject({ pos: { x: 14, y: 6, z: 40 } });
  expect(centerOf(project, "tv")).toEqual(place);
});

test("what hangs on a moved component is aligned once, not twice", () => {
  const scene = sceneOf([
    component("key", { x: 100, y: 0, z: 50 }),
    component("tv", { x: 0, y: 0, z: 50 }),
    component("mount", { x: 0, y: 0, z: 50 }, hanging("mount", "tv", { x: 3, y: 0, z: 0 })),
    hanging("box", "mount", { x: 20, y: 0, z: 0 }),
  ]);
  const request = { view: "elevation", command: "left", referenceId: "key" } as const;
  const ids = ["tv", "box", "key"];
  // The tv goes 100 to the right and carries mount and box along, which takes the box from 23 to
  // 123. Its own offset must therefore change by -23, not by the 77 that it lacked at the start.
  // All are 10 wide, so equal left edges mean equal centres.
  expect(alignPhysicalSelection(scene, { ...request, ids })).toBe(true);
  expect(ids.map((id) => centerOf(scene, id)?.x)).toEqual([100, 100, 100]);
  expect(alignPhysicalSelection(scene, { ...request, ids })).toBe(false);
});

test("the item that others are aligned to stays, though it hangs on one of them", () => {
  const scene = sceneOf([
    component("tv", { x: 0, y: 0, z: 50 }),
    hanging("key", "tv", { x: 20, y: 0, z: 0 }),
  ]);
  const ids = ["tv", "key"];
  // No referenceId is given, and the last id, key, is what stays. Moving the tv by 20 alone would
  // carry key to 40, so its offset has to shrink from 20 to 0.
  alignPhysicalSelection(scene, { view: "elevation", command: "left", ids });
  expect(ids.map((id) => centerOf(scene, id)?.x)).toEqual([20, 20]);
});

test.each([
  ["surface component keeps its wall", "surface", 2, 3],
  ["recessed component keeps its wall", "recessed", 2, 1],
  ["component in the room moves alike", "surface", 300, 301],
] as const)("a deeper %s", (_, mounting, before, after) => {
  const deeper = component("tv", { x: 0, y: before, z: 50 }, { mounting });
  deeper.size.d = 6;
  // Depth goes from 4 to 6 and the centre moves by half the change. On the surface the back stays
  // at 2 - 2 = 3 - 3 = 0; recessed, the front stays at 2 + 2 = 1 + 3 = 4.
  applyComponentDepthChange(sceneOf([deeper]), deeper, 4);
  expect(deeper.placement).toMatchObject({ pos: { y: after } });
});

test("what hangs on a display that becomes deeper stays on its wall, deeper or not", () => {
  const display = component("tv", { x: 0, y: 2, z: 50 }, { mounting: "surface" });
  const next = { ...hanging("next", "tv", { x: 10, y: 0, z: 0 }), mounting: "surface" } as const;
  const scene = sceneOf([next, display, hanging("box", "next", { x: 0, y: -3, z: 0 })]);
  // The hanging display grows before its carrier: next gets the offset y 1, and box goes from -3
  // to -4 to make up for it. Then tv moves to 3 and next returns to offset 0, so box ends at 3 - 4
  // = -1, where it began.
  for (const deeper of scene.components.slice(0, 2)) {
    deeper.size = { ...deeper.size, d: 6 };
    applyComponentDepthChange(scene, deeper, 4);
  }
  expect(["tv", "next", "box"].map((id) => centerOf(scene, id)?.y)).toEqual([3, 3, -1]);
});

test("a deeper mount pushes its display forward, and the schematic learns its depth", () => {
  const device = { id: "d", elevationComponentId: "mount", sizeIn: { w: 1, d: 4, h: 1 } };
  const page = { id: "page", devices: [device], links: [] } as unknown as SchematicDocument;
  const mount = component("mount", { x: 0, y: 0, z: 0 }, { size: { w: 1, d: 6, h: 1 } });
  const anchors = { refAnchor: "back", selfAnchor: "front" } as const;
  mount.placement = { type: "relative", ref: "tv", ...anchors, offset: { x: 0, y: 0, z: 0 } };
  const display = component("tv", { x: 0, y: 6, z: 50 });
  const scene = sceneOf([display, mount], { schematic: page, schematicDocuments: [page] });
  // The mount's front meets the display's back, so the display takes the whole change of 2, not
  // half of it.
  applyComponentDepthChange(scene, mount, 4);
  expect(display.placement).toMatchObject({ pos: { y: 8 } });
  expect(page.devices[0]?.sizeIn?.d).toBe(6);
});

test.each([
  ["takes the slot beside the key item", 6, { startRu: 3, railSlot: 6 }],
  ["as wide as the rack takes the next one", 12, { startRu: 2, railSlot: 0 }],
])("equipment aligned in a rack %s, which stays", (_name, railSpan, expected) => {
  const rack = component(
    "rack",
    { x: 0, y: 13.5, z: 23.9375 },
    { kind: "rack", partId: "ma-bgr-2527" },
  );
  rack.size = { w: 23, d: 27, h: 47.875 };
  const item = (id: string) => ({
    ...component(id, { x: 0, y: 0, z: 0 }, { kind: "rackItem", ruCount: 1 }),
    size: { w: (19 * railSpan) / 12, d: 4, h: 1.75 },
  });
  const scene = sceneOf([rack, item("low"), item("high")]);
  const mount = (id: string, startRu: number, railSlot: number) => {
    const mounted = scene.components.find((entry) => entry.id === id);
    // placeRackItem gets just the id, so the mount has to be on the item before that call.
    if (mounted) mounted.rackMount = { rackId: "rack", startRu, railSlot, railSpan };
    placeRackItem(scene, id);
  };
  mount("low", 3, 0);
  mount("high", 9, 12 - railSpan);
  // With a span of 6, high fits beside low from slot 6 on. With 12 both need the full width, so
  // high goes down to unit 2.
  alignPhysicalSelection(scene, { view: "elevation", command: "bottom", ids: ["high", "low"] });
  const mounts = scene.components.map(({ rackMount }) => rackMount);
  expect(mounts).toMatchObject([undefined, { startRu: 3, railSlot: 0 }, expected]);
});
