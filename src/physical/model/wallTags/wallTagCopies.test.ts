/*
 * Checks what a copied wall tag brings along when it is pasted, and what it must leave behind. The
 * helper builds a scene whose second wall holds one display, linked to its item on the plan. A
 * test then takes a setup with `copyWallTag` and hands it to `pasteWallTag`, which changes the
 * scene directly. What is changed between these two calls reaches the scene but not the setup.
 */
import { expect, test } from "vitest";
import type { Scene, SceneComponent, SceneConnection } from "../../../foundations/model/scene";
import { createNewScene } from "../../../store/model/newScene";
import { updateByWallTag } from "../agreement/wallTagUpdates";
import { addBlankPlanDocument } from "../plans/planDocuments";
import { copyWallTag, pasteWallTag } from "./wallTagCopies";
import { placeWallTag } from "./wallTagEdits";

const display: SceneComponent = {
  id: "display",
  kind: "display",
  size: { w: 40, d: 2, h: 24 },
  placement: { type: "absolute", pos: { x: 10, y: 1, z: 60 } },
};

/** Walls A and B, both tagged on the plan; B has a display. */
function sceneWithTags(name: string, project?: string): { scene: Scene; tagId: string } {
  const scene = createNewScene(project);
  const planDocumentId = scene.planDocuments?.[0]?.id ?? "";
  const frame = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 120 };
  placeWallTag(scene, { planDocumentId, viewKind: "elevation", ...frame });
  // The first elevation has a tag by now, so the same frame gets a new elevation here, B.
  const { tag, elev } = placeWallTag(scene, { planDocumentId, viewKind: "elevation", ...frame });
  elev.name = name;
  // A clone, because tests write group ids into the items and `display` is shared by them.
  elev.components.push(structuredClone(display));
  // The plan gets its linked item for the display only here; the tests read it from the plan's
  // components.
  updateByWallTag(scene, tag.id);
  return { scene, tagId: tag.id };
}

test.each([
  ["Elevation B", "Elevation C"],
  ["Rear wall", "Rear wall"],
])("a pasted tag of %s brings %s, with items of its own on both drawings", (name, pastedName) => {
  const { scene, tagId } = sceneWithTags(name);
  const [original] = scene.planDocuments?.[0]?.components ?? [];
  const from = { component: original?.id ?? "", anchor: "front" } as const;
  const toPoint = { x: 10, y: 40, z: 60 };
  const conduit: SceneConnection = { id: "conduit", kind: "conduit", from, toPoint };
  scene.planDocuments?.[0]?.connections.push(conduit);
  const setup = copyWallTag(scene, tagId);
  // Set after copying, so the setup has no ceiling. The pasted elevation must take that lack from
  // its source, not this height from the scene.
  scene.ceiling = { height: 108 };
  const pasted = setup && pasteWallTag(scene, setup, { dx: 6, dy: 12 });

  expect(pasted?.elev).toMatchObject({ name: pastedName, tag: "C" });
  expect(pasted?.elev.ceiling).toBeUndefined();
  expect(pasted?.tag).toMatchObject({ labelTop: "C", label: "C", center: { x: 6, y: 12 } });
  expect(scene.activeWallElevationId).toBe(pasted?.elev.id);

  const [link] = pasted?.tag.componentLinks ?? [];
  expect(link?.elevComponentId).toBe(pasted?.elev.components[0]?.id);
  expect(link?.elevComponentId).not.toBe("display");
  const plan = scene.planDocuments?.[0];
  // The original stands at x -10, y 1 on the plan; the paste adds 6 and 12.
  expect(plan?.components.find(({ id }) => id === link?.planComponentId)?.placement).toMatchObject({
    pos: { x: -4, y: 13 },
  });
  // The original conduit stays as it was. Its copy starts at the pasted item, and its free end
  // moves along: 10 + 6 = 16, 40 + 12 = 52.
  expect(plan?.connections).toMatchObject([
    conduit,
    { from: { component: link?.planComponentId }, toPoint: { x: 16, y: 52, z: 60 } },
  ]);
});

test("on a plan that was copied without its tags, a pasted one ties what is there", () => {
  const { scene, tagId } = sceneWithTags("Rear wall");
  const planDocumentId = addBlankPlanDocument(scene);
  const [plan, upper] = scene.planDocuments ?? [];
  for (const item of plan?.components ?? []) {
    // No tag of the upper plan links this item, so it is free to be tied.
    upper?.components.push({ ...item, id: "copy" });
    const from = { component: item.id, anchor: "front" } as const;
    plan?.connections.push({ id: "stub", kind: "conduit", from, stubLength: 12 });
  }
  const setup = copyWallTag(scene, tagId);
  // The paste is 5 inches off the item that is there. That is less than `REACH`, 12, so both count
  // as the same one.
  const pasted = setup && pasteWallTag(scene, setup, { dx: 5, dy: 0, planDocumentId });
  expect(upper?.components.map(({ id }) => id)).toEqual(["copy"]);
  // The stub's only end is on an item that was there already, so it isn't brought again.
  expect(upper?.connections).toEqual([]);
  expect(pasted?.tag.componentLinks).toEqual([
    { elevComponentId: pasted?.elev.components[0]?.id, planComponentId: "copy" },
  ]);
});

test("a copied tag doesn't name the sheet that shows the original; another text stays", () => {
  const { scene, tagId } = sceneWithTags("Rear wall");
  const tag = scene.planDocuments?.[0]?.wallTags.find(({ id }) => id === tagId);
  const [page] = scene.sheet?.pages ?? [];
  if (!tag || !page) throw new Error("no tag or no sheet");
  tag.labelBottom = page.sheetNumber;
  // Copies anew at each call, since whether the named sheet shows the wall is decided when
  // copying.
  const copiedLabel = () => {
    const setup = copyWallTag(scene, tagId);
    return setup && pasteWallTag(scene, setup, { dx: 6, dy: 6 })?.tag.labelBottom;
  };
  expect(copiedLabel()).toBe("AV100");
  const { wallElevationId } = tag;
  // Now the named page shows this very wall, which it won't do for a copy, so the label falls back
  // to the default.
  page.viewports.push({ id: "v", view: "elevation", x: 0, y: 0, scale: 48, wallElevationId });
  expect(copiedLabel()).toBe("--");
});

test("what a pasted tag brings is in groups of its own", () => {
  const { scene, tagId } = sceneWithTags("Rear wall");
  const [plan] = scene.planDocuments ?? [];
  const elev = scene.wallElevations?.[1];
  elev?.components.push({ ...structuredClone(display), id: "second" });
  updateByWallTag(scene, tagId);
  const drawings = [plan?.components ?? [], elev?.components ?? []];
  for (const item of drawings.flat()) item.groupId = "group";
  const setup = copyWallTag(scene, tagId);
  const pasted = setup && pasteWallTag(scene, setup, { dx: 200, dy: 0 });
  // The plan had two items before; pasted ones are added behind them.
  const copies = [plan?.components.slice(2) ?? [], pasted?.elev.components ?? []];
  for (const [first, second] of copies) {
    // Without this, two copies that lost their group would pass the next check, as undefined
    // equals undefined.
    expect(first?.groupId).toBeDefined();
    expect([second?.groupId, first?.groupId === "group"]).toEqual([first?.groupId, false]);
  }
});

test("a copy of the first wall isn't named after the project", () => {
  const { scene } = sceneWithTags("Rear wall", "Exeter");
  const tag = scene.planDocuments?.[0]?.wallTags[0];
  const setup = copyWallTag(scene, tag?.id ?? "");
  // The setup keeps the project's name; that it is no name of the wall's own is noted beside it,
  // judged in the scene it comes from.
  expect(setup?.elev.name).toBe("Exeter");
  const other = sceneWithTags("Rear wall").scene;
  const planDocumentId = other.planDocuments?.[0]?.id;
  // The plan is given because the setup names one of the other scene. A and B are taken here, so
  // the copy becomes C.
  const pasted = setup && pasteWallTag(other, setup, { dx: 0, dy: 0, planDocumentId });
  expect(pasted?.elev.name).toBe("Elevation C");
});
