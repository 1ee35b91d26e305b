/*
 * Checks that edits at the root of a scene reach the right wall elevation and version, and that
 * tags, viewports and scales stay right as elevations are added, opened or deleted. Apart from the
 * test of tag letters, each test builds a fresh scene whose only elevation holds one display. Much
 * rests on identity: root, active elevation and current version share one component list, so a
 * push at the root shows in all three, while a list put in its place must be stored first.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type {
  Scene,
  SceneComponent,
  SheetViewport,
  WallTag,
} from "../../../foundations/model/scene";
import { defaultSheetBook } from "../../../sheets/model/sheetBook";
import { addBlankPlanDocument, planVersions } from "../plans/planDocuments";
import { documentDrawingScale, viewportScaleForDocument } from "./drawingScales";
import {
  createWallElevation,
  deleteWallElevation,
  elevationSnapshot,
  elevationVersions,
  ensureWallElevations,
  loadActiveElevation,
  nextElevationTag,
  removeLostWallTags,
  setActiveElevation,
  storeActiveElevation,
} from "./wallElevations";

/**
 * Size and place are the same for each display, so the tests tell items apart by id alone.
 */
const display = (id: string): SceneComponent => ({
  id,
  kind: "display",
  size: { w: 40, d: 2, h: 24 },
  placement: { type: "absolute", pos: { x: 0, y: 1, z: 60 } },
});

function sceneWithWall(): Scene {
  const scene = drawnScene("elevation", [display("cmp-1")], {
    wall: { type: "stud" },
    sheet: defaultSheetBook("Hall"),
  });
  // Leaves "elev-default" as the active elevation, with its lists at the root; the tests refer to
  // it by that id.
  ensureWallElevations(scene);
  return scene;
}

test("what is drawn at the root stays with its elevation when another one is opened", () => {
  const scene = sceneWithWall();
  const second = createWallElevation(scene, { name: "Stage" });
  // A new list, not a push: the elevation still holds the old one with cmp-1 alone. Opening the
  // other elevation has to store the root before it changes the active id, or cmp-2 would land in
  // Stage.
  scene.components = [...scene.components, display("cmp-2")];
  setActiveElevation(scene, second.id);
  expect(scene.components).toEqual([]);
  expect(scene.components).toBe(second.components);
  scene.components.push(display("cmp-3"));

  setActiveElevation(scene, "elev-default");
  expect(scene.components.map(({ id }) => id)).toEqual(["cmp-1", "cmp-2"]);
  // Nothing was stored by hand after the push; the version has cmp-3 because its list is the one
  // that stood at the root.
  expect(second.versions[0]?.components.map(({ id }) => id)).toEqual(["cmp-3"]);
});

test("a copy of an elevation has items of its own, which hang and run as the originals do", () => {
  const scene = sceneWithWall();
  // The link to a plan item is there to show that the copy drops it.
  scene.components[0] = { ...display("cmp-1"), planComponentId: "on-plan" };
  const placement = { type: "relative", ref: "cmp-1" } as SceneComponent["placement"];
  scene.components.push({ ...display("cmp-2"), placement });
  scene.connections.push({
    id: "conn-1",
    kind: "conduit",
    from: { component: "cmp-1", anchor: "top" },
    to: { component: "cmp-2", anchor: "top" },
  });
  const copy = createWallElevation(scene, { seedFromActive: true });
  // A is taken, so the tag is B, and without a given name the name is made from the tag.
  expect(copy).toMatchObject({ name: "Elevation B", tag: "B" });

  const [first, second] = copy.components;
  expect(["cmp-1", "cmp-2"]).not.toContain(first?.id);
  expect(first).not.toHaveProperty("planComponentId");
  // A reference left at cmp-1 would point to an item that the copy doesn't have.
  expect(second?.placement).toMatchObject({ ref: first?.id });
  expect(copy.connections).toMatchObject([
    { from: { component: first?.id }, to: { component: second?.id } },
  ]);
});

test("a viewport pinned to an old version draws that version", () => {
  const scene = sceneWithWall();
  const elevation = scene.wallElevations?.[0];
  if (!elevation) throw new Error("no elevation");
  elevationVersions.append(elevation);
  // Puts the lists of the now current version at the root, so that cmp-2 is added to that one and
  // not to the first.
  loadActiveElevation(scene);
  scene.components.push(display("cmp-2"));
  storeActiveElevation(scene);
  const old = elevationSnapshot(scene, elevation, "elevver-elev-default-1");
  expect(old.components.map(({ id }) => id)).toEqual(["cmp-1"]);
  // Without a version id the snapshot takes the elevation's own content, here cmp-1 and cmp-2.
  expect(elevationSnapshot(scene, elevation).components).toHaveLength(2);
});

test("the tags of a deleted elevation go, and viewports no longer follow them", () => {
  const scene = sceneWithWall();
  const stage = createWallElevation(scene, { name: "Stage" });
  addBlankPlanDocument(scene);
  const plan = scene.planDocuments?.[0];
  if (!plan) throw new Error("no plan");
  const tag = (id: string, wallElevationId: string) => ({ id, wallElevationId }) as WallTag;
  plan.wallTags.push(tag("walltag-1", stage.id), tag("walltag-2", "elev-default"));
  planVersions.append(plan);
  const viewport = { view: "elevation", planWallTagId: "walltag-1" } as SheetViewport;
  scene.sheet?.pages[0]?.viewports.push(viewport);

  deleteWallElevation(scene, stage.id);
  // Has to follow the deletion, since a tag counts as lost only when its elevation can't be found.
  removeLostWallTags(scene);
  expect(plan.wallTags.map(({ id }) => id)).toEqual(["walltag-2"]);
  expect(viewport).not.toHaveProperty("planWallTagId");
  // Only one elevation is left, so this call changes nothing.
  deleteWallElevation(scene, "elev-default");
  expect(scene.wallElevations).toHaveLength(1);
});

test("tags of new elevations go through the alphabet, then count on", () => {
  const tagged = (...tags: string[]) => tags.map((tag) => ({ tag }) as never);
  const letters = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];
  // Tags are compared in capitals: "b" takes B, and C is the first gap.
  expect(nextElevationTag(tagged("A", "b", "D"))).toBe("C");
  expect(nextElevationTag(tagged(...letters))).toBe("W27");
  // The one before it was deleted.
  expect(nextElevationTag(tagged(...letters, "W28"))).toBe("W29");
});

test("every drawing has a scale of its own kind until it gets another", () => {
  const scene = sceneWithWall();
  addBlankPlanDocument(scene);
  const plan = scene.planDocuments?.[0];
  const planRef = { kind: "plan", id: plan?.id } as const;
  expect(documentDrawingScale(scene, planRef)).toBe(1);
  // True to size, equipment would be larger than the paper.
  plan?.components.push(display("cmp-2"));
  expect(documentDrawingScale(scene, planRef)).toBe(48);
  if (plan) delete plan.paper;
  expect(documentDrawingScale(scene, planRef)).toBe(96);
  if (plan) plan.drawingScale = 48;
  // Without paper the plan would get 96, so 48 can only come from its own scale.
  expect(documentDrawingScale(scene, planRef)).toBe(48);
  expect(documentDrawingScale(scene, { kind: "elevation", id: "gone" })).toBe(24);

  // A viewport that names no elevation shows the first one, also while another is open.
  const viewports = [
    { view: "section", scale: 0 },
    { view: "section", scale: 32 },
  ];
  scene.sheet?.pages[0]?.viewports.push(...(viewports as SheetViewport[]));
  // The new elevation is made while the first is still active, and opened only then.
  setActiveElevation(scene, createWallElevation(scene).id);
  const first = { kind: "elevation", id: "elev-default" } as const;
  // The viewport with scale 0 is passed over, and the next one gives 32.
  expect(viewportScaleForDocument(scene, first)).toBe(32);
});
