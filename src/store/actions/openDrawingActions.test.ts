/*
 * Checks the actions that lead from a thing to another drawing of it: which page opens, which pane
 * stays, what is selected and which focus request is left for the canvas. The scene holds one
 * display device "D" and starts with a sheet beside an elevation. Several tests keep `past` and
 * compare it by identity afterwards, which proves that looking around leaves no undo step.
 */
import { beforeEach, expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import { editorStore } from "../editorStore";
import { activePageOf } from "../model/panePages";

const store = editorStore.getState;
const view = () => store().scene.view;

beforeEach(() => {
  store().loadScene(sceneWithDevices(roleDevice("D", "display")));
  store().setLayout("double");
  store().setPaneView(0, "sheet");
  store().setPaneView(1, "elevation");
});

test("a viewport leads to its drawing, framed as on the sheet, and stays in sight itself", () => {
  const viewportId = store().addSheetViewport("plan");
  const { past } = store();
  store().openViewportDrawing(viewportId);
  // The plan takes the pane of the elevation, because the sheet that the user came from has to
  // stay visible.
  expect(view()).toMatchObject({ panes: ["sheet", "plan"], active: "plan" });
  const { viewFocusRequest: request } = store();
  expect(request).toMatchObject({ view: "plan", fit: { pad: 1 } });
  const { minU = 0, maxU = 0 } = request?.fit ?? {};
  expect(request?.u).toBeCloseTo((minU + maxU) / 2);

  store().openSheetViewport(viewportId);
  expect(view().active).toBe("sheet");
  expect(store().sheetFocusRequest).toMatchObject({ viewportId });
  expect(store().selectedViewportId).toBe(viewportId);
  expect(store().past).toBe(past);
});

test("a device is found on its page, wherever the user is", () => {
  const first = activePageOf(store().scene, "schematic");
  const second = store().addSchematicDocument({ name: "Rack" });
  // Adding a page also opens it, so the device is now on a page that is not in front and has to be
  // turned back to.
  expect(activePageOf(store().scene, "schematic")).toBe(second);
  store().revealSchematicDevice("D");
  expect(activePageOf(store().scene, "schematic")).toBe(first);
  expect(view().active).toBe("schematic");
  expect(store()).toMatchObject({
    selectedSchematicId: "D",
    schematicFocusRequest: { documentId: first, deviceId: "D", paneIndex: view().activePaneIndex },
  });

  const { scene } = store();
  // Unknown ids must leave the very same scene object, not just an equal one.
  store().revealSchematicDevice("gone");
  store().openDrawing("plan", "gone");
  expect(store().scene).toBe(scene);
});

test("an item leads to itself in the other drawings", () => {
  store().placeSchematicOnElevation("D");
  store().beginPlaceSchematicOnPlan("D");
  store().placeSchematicAtPlanPoint(100, 50);
  const [planComponentId] = store().selectedIds;
  const { elevationComponentId } = store().scene.schematic?.devices[0] ?? {};
  const { past } = store();

  store().openLinkedPlace("section");
  expect(view().active).toBe("section");
  // The section shows the wall's component, so it selects the same id as the elevation would.
  expect(store().selectedIds).toEqual([elevationComponentId]);
  store().openLinkedPlace("schematic");
  expect(store()).toMatchObject({ selectedSchematicId: "D", selectedIds: [] });
  store().openLinkedPlace("plan");
  expect(store().selectedIds).toEqual([planComponentId]);
  expect(store().viewFocusRequest).toMatchObject({ view: "plan", u: 100, v: 50 });
  expect(store().past).toBe(past);
});

test("an item leads to the newest version, though an older one was left open there", () => {
  store().placeSchematicOnElevation("D");
  const wall = () => store().scene.wallElevations?.[0];
  const [older = "", newest] = [wall()?.currentVersionId, store().addElevationVersion()];
  const open = () => wall()?.currentVersionId;
  // Puts the older version back in front, though the newest is the one in work that the link
  // should bring up.
  store().setElevationVersion(wall()?.id ?? "", older);
  store().openLinkedPlace("schematic");
  store().openLinkedPlace("elevation");
  expect(open()).toBe(newest);

  // Who looks at what went out compares it with what went out.
  const page = store().scene.schematic;
  store().setActiveView("schematic");
  store().addSchematicVersion();
  // `page` was read before the new version was added, so its current version id names the older
  // one.
  store().setSchematicVersion(page?.currentVersionId ?? "");
  store().setElevationVersion(wall()?.id ?? "", older);
  store().setActiveView("schematic");
  store().selectSchematic("D");
  store().openLinkedPlace("elevation");
  // With an older schematic in front, the elevation stays at its older version as well, unlike in
  // the first half.
  expect(open()).toBe(older);
});

test("a wall tag leads to its elevation and back, without an edit", () => {
  const planDocumentId = activePageOf(store().scene, "plan") ?? "";
  const { tagId, wallElevationId } = store().placePlanWallTag({
    ...{ planDocumentId, viewKind: "elevation" },
    ...{ center: { x: 60, y: 0 }, bearingDeg: 0, width: 120 },
  });
  const second = store().addWallElevation({ name: "East" });
  store().markDocumentSaved();
  const { past } = store();
  store().openPlanWallTag(tagId);
  expect(view().active).toBe("elevation");
  expect(activePageOf(store().scene, "elevation")).toBe(wallElevationId);
  store().openElevationOnPlan();
  expect(store()).toMatchObject({
    selectedPlanWallTagId: tagId,
    scene: { view: { active: "plan" } },
  });
  // The focus lies on the tag's centre, at x 60.
  expect(store().viewFocusRequest).toMatchObject({ view: "plan", u: 60 });

  const { scene } = store();
  // "East" has no tag on a plan, so there is nowhere to lead and the scene object stays the same.
  store().openElevationOnPlan(second);
  expect(store().scene).toBe(scene);
  expect(store().past).toBe(past);
});
