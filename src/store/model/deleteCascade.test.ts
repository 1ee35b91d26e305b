/*
 * Deletes components, wall markers, plans and elevations through the editor store and checks what
 * is left of the links between them. Each test builds a scene, loads it into the one shared store,
 * which replaces whatever the test before had left there, and then reads the outcome back from the
 * store. What counts is that ids held by a schematic device, a plan or a wall don't outlive the
 * thing they name, and that a device stays tied to a place it still has.
 */
import { expect, test } from "vitest";
import { markWall } from "../../../tests/fixtures/markedWalls";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { Id, SceneComponent } from "../../foundations/model/scene";
import { editorStore } from "../editorStore";
import { devicePlaces } from "./drawingPlaces";

const store = editorStore.getState;
const size = { w: 40, d: 4, h: 24 };
/**
 * The fields come last, so they override the default size and placement. Components that bring
 * neither stand at the same spot, which does no harm here because only ids and links are compared.
 */
const component = (id: string, fields: Partial<SceneComponent> = {}): SceneComponent => ({
  id,
  kind: "generic",
  size,
  placement: { type: "absolute", pos: { x: 10, y: 2, z: 60 } },
  ...fields,
});

test("a component goes with its twins, its conduits and all links to them", () => {
  const links = { elevationComponentId: "display", planComponentId: "twin", assignedRackId: "r" };
  const scene = sceneWithDevices({ ...roleDevice("D", "display"), ...links });
  // The mount has its front against the back of the display, without a gap, so it has no position
  // of its own once the display is gone.
  const offset = { x: 0, y: 0, z: 0 };
  const anchors = { refAnchor: "back", selfAnchor: "front" } as const;
  const placement = { type: "relative", ref: "display", offset, ...anchors } as const;
  scene.components.push(
    component("display", { planComponentId: "twin" }),
    component("mount", { size: { ...size, d: 2 }, placement }),
    component("gang"),
  );
  const end = (id: string) => ({ component: id, anchor: "center" }) as const;
  // The conduit has both ends on components and loses one with the display. The stub has no second
  // end and starts at a component that stays, so it must survive.
  scene.connections.push(
    { id: "conduit", kind: "conduit", from: end("gang"), to: end("display") },
    { id: "stub", kind: "conduit", from: end("gang") },
  );
  scene.planDocuments?.[0]?.components.push(component("twin"), component("other"));

  // From the plan it reaches the elevation, and the other way round.
  store().loadScene(scene);
  store().removeComponent("twin");
  const after = store().scene;
  expect(after.components.map(({ id }) => id)).toEqual(["mount", "gang"]);
  // What hung on it stays where it was.
  const pos = { x: 10, y: -1, z: 60 };
  // The display is 4 deep around y 2, so its back is at y 0. The mount is 2 deep with its front
  // there, which puts its middle at 0 - 2 / 2 = -1.
  expect(after.components[0]?.placement).toEqual({ type: "absolute", pos });
  expect(after.connections.map(({ id }) => id)).toEqual(["stub"]);
  const [plan] = after.planDocuments ?? [];
  expect(plan?.components.map(({ id }) => id)).toEqual(["other"]);
  // Identity, not equality: the plan and its version must go on sharing one array, or an edit to
  // one would no longer reach the other.
  expect(plan?.versions[0]?.components).toBe(plan?.components);
  for (const field of Object.keys(links)) {
    expect(after.schematic?.devices[0]).not.toHaveProperty(field);
  }
});

test("a device whose plan and elevation were deleted stands nowhere", () => {
  // A function, so that each check reads the device from the scene as it is after the latest
  // action.
  const device = () => store().scene.schematic?.devices[0];
  store().loadScene(sceneWithDevices(roleDevice("D", "display")));
  const planId = store().addPlanDocument();
  const wallId = store().addWallElevation();
  store().placeSchematicOnElevation("D", wallId);
  store().beginPlaceSchematicOnPlan("D", planId);
  store().placeSchematicAtPlanPoint(10, 10);
  const onWall = device()?.elevationComponentId;
  expect(device()).toMatchObject({ planComponentId: expect.any(String) });

  store().removePlanDocument(planId);
  expect(device()).not.toHaveProperty("planComponentId");
  // Exactly one component is left on the walls, and it too has let go of the plan.
  expect(store().scene.wallElevations?.flatMap(({ components }) => components)).toEqual([
    expect.not.objectContaining({ planComponentId: expect.anything() }),
  ]);
  expect(device()?.elevationComponentId).toBe(onWall);
  store().removeWallElevation(wallId);
  expect(device()).not.toHaveProperty("elevationComponentId");
});

test("a device whose elevation was deleted is tied to what the first plan has of it", () => {
  const device = () => store().scene.schematic?.devices[0];
  store().loadScene(sceneWithDevices(roleDevice("D", "display")));
  const wallId = store().addWallElevation();
  store().placeSchematicOnElevation("D", wallId);
  const plans = ["Floor", "Ceiling"].map((name) => store().addPlanDocument(name));
  for (const planDocumentId of plans) {
    store().placePlanWallTag({
      ...{ planDocumentId, wallElevationId: wallId, viewKind: "elevation" },
      ...{ center: { x: 0, y: 0 }, bearingDeg: 0, width: 300 },
    });
  }
  store().removeWallElevation(wallId);
  // Looked up by id, since the scene may hold other plans besides the two added here.
  const floor = store().scene.planDocuments?.find(({ id }) => id === plans[0]);
  expect(device()).toMatchObject({ planComponentId: floor?.components[0]?.id });
  expect(device()).not.toHaveProperty("elevationComponentId");
});

test.each<[string, (place: Record<"display" | "marker" | "plan", Id>) => unknown]>([
  ["marker", ({ marker }) => store().removePlanWallTag(marker)],
  [
    "marker, and then its display",
    ({ display, marker }) => {
      store().removePlanWallTag(marker);
      store().select(display);
      // Nobody is asked about the schematic: the device still stands in the other room.
      expect(store().deleteSelection()).toBe(true);
    },
  ],
  [
    "marker and display at once",
    ({ display, marker }) => {
      store().selectMany([display, marker]);
      expect(store().deleteSelection()).toBe(true);
    },
  ],
  ["plan", ({ plan }) => store().removePlanDocument(plan)],
])(
  "a device that was put into one of two equal rooms stays on their wall without its %s",
  (_, remove) => {
    store().loadScene(sceneWithDevices(roleDevice("D", "display")));
    const [{ id: planDocumentId } = { id: "" }] = store().scene.planDocuments ?? [];
    const { wallElevationId } = markWall();
    // A second marker of the same elevation: what is put before one of them belongs to both rooms.
    const { tagId: marker } = markWall({ center: { x: 400, y: 0 }, wallElevationId });
    store().beginPlaceSchematicOnPlan("D", planDocumentId);
    store().placeSchematicAtPlanPoint(400, 2);
    const display = store().scene.schematic?.devices[0]?.planComponentId ?? "";
    // With another plan there, the last case doesn't delete the only one. The first is then made
    // active again, as the display and the marker to be selected are on it.
    store().addPlanDocument();
    store().setActivePlanDocumentId(planDocumentId);

    remove({ display, marker, plan: planDocumentId });
    const [onWall] = store().scene.wallElevations?.[0]?.components ?? [];
    const places = devicePlaces(store().scene, "schematic", { deviceId: "D" });
    expect(places[0]).toMatchObject({ place: "elevation", componentId: onWall?.id });
  },
);
