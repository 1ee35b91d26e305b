import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../editorStore";

const store = editorStore.getState;
const plans = () => store().scene.planDocuments ?? [];
const elevations = () => store().scene.wallElevations ?? [];
const device = () => store().scene.schematic?.devices[0];

let deviceId: string;
beforeEach(() => {
  store().newProject("Hall");
  deviceId = store().addBlankSchematicDevice();
  store().updateSchematicDevice(deviceId, { label: "Codec" });
});

test("a device is placed on the plan that was asked for, though another was on screen", () => {
  const second = store().addPlanDocument("Plan 2");
  store().setActivePlanDocumentId(plans()[0]?.id ?? "");
  store().beginPlaceSchematicOnPlan(deviceId, second);
  expect(store().userMessage).toBe("Click on the Plan page to place the device.");
  expect(store().scene.view).toMatchObject({ panes: ["plan"], panePages: [{ plan: second }] });

  const { past } = store();
  store().placeSchematicAtPlanPoint(100, 50);
  expect(plans()[0]?.components).toEqual([]);
  expect(plans()[1]?.components).toMatchObject([
    {
      id: `elev-${deviceId}`,
      kind: "generic",
      size: { w: 17, d: 10, h: 2 },
      placement: { type: "absolute", pos: { x: 100, y: 50, z: 3 } },
    },
  ]);
  expect(device()?.planComponentId).toBe(`elev-${deviceId}`);
  expect(store()).toMatchObject({
    userMessage: 'Placed "Codec" on the plan.',
    pendingPlaceSchematicId: null,
    pendingPlacePlanId: null,
    pendingPlaceComponentId: null,
  });
  expect(store().past).toHaveLength(past.length + 1);
});

test("a device that is on a plan moves to the other plan instead of standing on both", () => {
  store().beginPlaceSchematicOnPlan(deviceId);
  store().placeSchematicAtPlanPoint(100, 50);
  const second = store().addPlanDocument("Plan 2");
  store().beginPlaceSchematicOnPlan(deviceId, second);
  store().placeSchematicAtPlanPoint(7, 8);
  expect(plans().map(({ components }) => components.length)).toEqual([0, 1]);
  const [moved] = plans()[1]?.components ?? [];
  expect(moved?.placement).toEqual({ type: "absolute", pos: { x: 7, y: 8, z: 3 } });
});

test("a placed device is shown where it is, and moves when another elevation is asked for", () => {
  store().placeSchematicOnElevation(deviceId);
  const componentId = device()?.elevationComponentId ?? "";
  expect(store()).toMatchObject({
    selectedIds: [componentId],
    editorMode: "model",
    userMessage: 'Placed "Codec" on the elevation.',
  });
  const { past } = store();
  store().placeSchematicOnElevation(deviceId);
  expect(store().past).toHaveLength(past.length);
  expect(store().userMessage).toBe('"Codec" is already on the elevation.');

  const second = store().addWallElevation({ name: "East" });
  store().placeSchematicOnElevation(deviceId, second);
  const ids = elevations().map(({ components }) => components.map(({ id }) => id));
  expect(ids).toEqual([[], [componentId]]);
  expect(elevations()[0]?.versions[0]?.components).toEqual([]);
  expect(store().scene.activeWallElevationId).toBe(second);
});

test("a component gets a device on the schematic once", () => {
  const componentId = store().addBlankComponent();
  store().placeComponentOnSchematic(componentId);
  const placed = store().scene.schematic?.devices.find((d) => d.elevationComponentId);
  expect(placed).toMatchObject({ elevationComponentId: componentId, position: { x: 42, y: 42 } });
  expect(store()).toMatchObject({ selectedSchematicId: placed?.id, editorMode: "schematic" });
  const { past } = store();
  store().placeComponentOnSchematic(componentId);
  expect(store().past).toHaveLength(past.length);
});
