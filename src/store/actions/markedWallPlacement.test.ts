/*
 * Drives the real editor store through its actions and checks that wall elevations and plans stay
 * in step once a wall tag links them. A test marks a wall, places or moves an item in one drawing
 * and then reads the components of both, so the expected pairs show how positions carry over. The
 * tests share one module-level store, so a new project before each of them clears what the last
 * one left. Order matters inside a test: whether the tag or the item comes first is often the very
 * case under test.
 */
import { beforeEach, expect, test } from "vitest";
import { showsInView } from "../../physical/model/components/componentVisibility";
import { editorStore } from "../editorStore";

/**
 * Holds the getter and not a state, so each `store()` call reads what the last action left; the
 * helpers below are functions for the same reason.
 */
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

/**
 * Needs a plan to exist already. The default tag sits at the origin with bearing 0, so a plan y
 * equals the depth before the wall, while x changes sign: plan x 30 is wall x -30.
 */
function markWall(center = { x: 0, y: 0 }): void {
  store().placePlanWallTag({
    ...{ planDocumentId: plans()[0]?.id ?? "", viewKind: "elevation", center },
    ...{ bearingDeg: 0, width: 120 },
  });
}

test("what is placed on a marked wall is seen on the plan, and the other way round", () => {
  markWall();
  const [onWall, onPlan] = [1, 2].map(() => store().addSchematicDevice("samsung-qb65c") ?? "");
  store().placeSchematicOnElevation(onWall ?? "");
  store().beginPlaceSchematicOnPlan(onPlan ?? "");
  store().placeSchematicAtPlanPoint(40, 2);
  // Two entries in each drawing prove both directions: the device put on the wall has its item on
  // the plan, and the one clicked on the plan, 2 before the wall, has its item on the wall.
  for (const view of ["plan", "elevation"] as const) {
    const drawing = view === "plan" ? plans()[0] : elevations()[0];
    expect(drawing?.components.map((item) => showsInView(item, view))).toEqual([true, true]);
  }

  // It is on the plan already, and moves to the place that the user picks.
  store().beginPlaceSchematicOnPlan(onWall ?? "");
  // The count has to stay at two: placing a device that the plan already shows moves its item
  // instead of adding a third.
  store().placeSchematicAtPlanPoint(-20, 2);
  expect(plans()[0]?.components).toHaveLength(2);
});

test("who places a device of equal rooms on the plan moves the one of the room that he clicks in", () => {
  const rooms = [0, 500, 1000];
  for (const x of rooms) markWall({ x, y: 0 });
  const [typical] = elevations();
  for (const { id } of plans()[0]?.wallTags ?? []) {
    // All three tags end up on the first elevation, so a single display on that wall stands for
    // one plan item in each room.
    store().assignPlanWallTagElevation(id, typical?.id);
  }
  store().openDrawing("elevation", typical?.id ?? "");
  const display = store().addComponentFromPartAt("generic-65", { view: "elevation", u: 0, v: 60 });
  store().beginPlaceComponentOnPlan(display ?? "");
  // The click at x 1030 lies 30 beside the tag at 1000, so that room's item is the one meant. The
  // others follow with the same offset: 30, 530 and 1030, all at y 40.
  store().placeSchematicAtPlanPoint(1030, 40);
  const places = plans()[0]?.components.map(({ placement }) =>
    placement.type === "absolute" ? [placement.pos.x, placement.pos.y] : [],
  );
  expect(places).toEqual(rooms.map((x) => [x + 30, 40]));
});

// The item stands at y 2, so the tag lies right behind it or 198 away. In both cases marking the
// wall afterwards must not create a second pair.
test.each([0, 200])("a plan item without a device is put onto the wall once", (wallY) => {
  store().setActiveView("plan");
  const onPlan = store().addComponentFromPartAt("generic-65", { view: "plan", u: 30, v: 2 }) ?? "";
  store().placeComponentOnElevation(onPlan);
  const [onWall] = store().selectedIds;
  // The repeated call has to find the wall item of the first call and select it again; a copy
  // would show up as another selected id.
  store().placeComponentOnElevation(onPlan);
  expect(store().selectedIds).toEqual([onWall]);
  markWall({ x: 0, y: wallY });
  const ids = [plans()[0], elevations()[0]].map((drawing) => drawing?.components.map((c) => c.id));
  expect(ids).toEqual([[onPlan], [onWall]]);
  // An undefined `showOnPlan` passes as well, since just an explicit false would hide the item.
  expect(plans()[0]?.components[0]?.showOnPlan).not.toBe(false);
});

test("what hangs on a marked wall for a device of the plan is shown, or moves to another wall", () => {
  markWall();
  store().beginPlaceSchematicOnPlan(deviceId);
  store().placeSchematicAtPlanPoint(30, 2);
  const onPlan = device()?.planComponentId ?? "";
  // Taken after the device was placed, so the length check below shows that asking for a wall item
  // that exists selects it and adds no undo step.
  const { past } = store();
  const onWalls = () => elevations().map(({ components }) => components.map(({ id }) => id));
  const [[onWall]] = onWalls() as [string[]];
  store().placeComponentOnElevation(onPlan);
  expect(store().selectedIds).toEqual([onWall]);
  store().placeSchematicOnElevation(deviceId);
  expect(store().past).toHaveLength(past.length);

  const second = store().addWallElevation({ name: "East" });
  // Naming another wall moves the same component: its id leaves the first list and turns up in the
  // second.
  store().placeSchematicOnElevation(deviceId, second);
  // A small drag on the plan afterwards must neither pull the item back to the marked wall nor
  // leave a twin there.
  store().dragBy(onPlan, { view: "plan", du: 1, dv: 0 });
  expect(onWalls()).toEqual([[], [onWall]]);
  expect(plans()[0]?.components.map(({ id }) => id)).toEqual([onPlan]);
});

test("two equal displays stand side by side, on the wall and where the plan was clicked twice", () => {
  for (let count = 0; count < 3; count++) {
    const id = store().addSchematicDevice("legacy:display") ?? "";
    store().placeSchematicOnElevation(id);
    store().beginPlaceSchematicOnPlan(id);
    // Each round clicks the same point, so the later displays have to make room for themselves.
    store().placeSchematicAtPlanPoint(100, 50);
  }
  const [wall, plan] = [elevations()[0], plans()[0]].map((drawing) =>
    drawing?.components.map(({ placement, size }) =>
      placement.type === "absolute" ? [placement.pos.x, size.w] : [],
    ),
  );
  // The width is read from the placed item, so the test doesn't depend on the part's measures.
  // With a gap of 6, a width of 50 would give 0, 56 and 112 on the wall and 100, 156 and 212 on
  // the plan.
  const width = wall?.[0]?.[1] ?? 0;
  expect(wall).toEqual([0, 1, 2].map((n) => [n * (width + 6), width]));
  expect(plan).toEqual([0, 1, 2].map((n) => [100 + n * (width + 6), width]));
});

test("equipment in a rack is on a plan where its rack is", () => {
  store().setActiveView("elevation");
  const rackId = store().addComponentFromPart("ma-bgr-2527") ?? "";
  store().setSchematicDeviceRu(deviceId, "1");
  store().placeSchematicDeviceInRack(deviceId, rackId);
  // The device sits in a rack, so what gets placed is the rack: the click yields one plan item of
  // kind "rack" and none for the device itself.
  store().beginPlaceSchematicOnPlan(deviceId);
  expect(store().userMessage).toBe("Click on the Plan page to place the rack of this device.");
  store().placeSchematicAtPlanPoint(100, 50);
  const [onPlan, ...others] = plans()[0]?.components ?? [];
  expect([onPlan?.kind, others]).toEqual(["rack", []]);

  // Now it is there already.
  store().setActiveView("elevation");
  // Starts from the device's wall item this time. As its rack is on the plan, the action goes
  // there and selects the rack, and no placement is left pending.
  store().beginPlaceComponentOnPlan(device()?.elevationComponentId ?? "");
  expect(store().scene.view.active).toBe("plan");
  expect(store().selectedIds).toEqual([onPlan?.id]);
  expect(store().pendingPlaceComponentId).toBeNull();

  const other = store().addSchematicDevice("qsys-core-8-flex") ?? "";
  store().beginPlaceSchematicOnPlan(other);
  // This click falls 2 beside the rack's place on the plan, so the device goes into the rack, at
  // the next unit 2, and the plan keeps its single item.
  store().placeSchematicAtPlanPoint(102, 48);
  expect(plans()[0]?.components).toHaveLength(1);
  const items = store().scene.components.filter(({ rackMount }) => rackMount?.rackId === rackId);
  expect(items.map(({ rackMount }) => rackMount?.startRu)).toEqual([1, 2]);
});

test("a rack that was brought to another wall comes there with its equipment, where the plan has it", () => {
  markWall();
  const end = { center: { x: 300, y: 150 }, bearingDeg: 90, width: 240 };
  const planDocumentId = plans()[0]?.id ?? "";
  store().placePlanWallTag({ ...end, planDocumentId, viewKind: "elevation" });
  const [, side] = elevations();
  store().setActiveWallElevationId(elevations()[0]?.id ?? "");
  store().setActiveView("elevation");
  const rackId = store().addComponentFromPart("ma-bgr-2527") ?? "";
  store().setSchematicDeviceRu(deviceId, "1");
  store().placeSchematicDeviceInRack(deviceId, rackId);

  store().setActiveView("plan");
  // The plan item of a wall item has an id made from the wall item's id. Moving it to (280, 170)
  // puts it (-20, 20) from the second tag's centre (300, 150), which has to come out as x -20 and
  // y 20 on that wall.
  store().updatePlacement(`plan-from-${rackId}`, {
    type: "absolute",
    pos: { x: 280, y: 170, z: 0 },
  });
  store().placeComponentOnElevation(`plan-from-${rackId}`, side?.id);
  const [rack, panel] = elevations()[1]?.components ?? [];
  expect([elevations()[0]?.components, elevations()[1]?.components.length]).toEqual([[], 2]);
  expect(rack).toMatchObject({ id: rackId, placement: { pos: { x: -20, y: 20 } } });
  // The mounted panel has to keep both references to the rack, in `rackMount` and in its
  // placement, or it would come loose from it on the new wall.
  expect(panel).toMatchObject({ rackMount: { rackId }, placement: { ref: rackId } });
  expect(plans()[0]?.components).toMatchObject([{ placement: { pos: { x: 280, y: 170 } } }]);
});

test("a device comes onto the wall as high as the plan has it, before its marker where it stands there", () => {
  store().beginPlaceSchematicOnPlan(deviceId);
  store().placeSchematicAtPlanPoint(30, 5);
  const onPlan = device()?.planComponentId ?? "";
  // Raises the plan item and keeps its x and y. The tag is 295 away in y, yet the wall item has to
  // take over this height of 70.
  store().updatePlacement(onPlan, { type: "absolute", pos: { x: 30, y: 5, z: 70 } });
  store().addWallElevation({ name: "East" });
  store().placePlanWallTag({
    ...{ planDocumentId: plans()[0]?.id ?? "", viewKind: "elevation", center: { x: 20, y: 300 } },
    ...{ bearingDeg: 0, width: 120 },
  });
  store().placeSchematicOnElevation(deviceId, elevations()[1]?.id);
  expect(elevations()[1]?.components).toMatchObject([{ placement: { pos: { z: 70 } } }]);
});

test("what stands out in the room stands there on the wall and on the other plan, and moves as one", () => {
  markWall();
  const [floor] = plans();
  const ceiling = store().addPlanDocument("Ceiling");
  store().placePlanWallTag({
    ...{ planDocumentId: ceiling, viewKind: "elevation", center: { x: 500, y: 0 } },
    ...{ bearingDeg: 0, width: 120, wallElevationId: elevations()[0]?.id },
  });
  // The speaker has to be added to the floor plan, so that plan is made active again after the
  // second one was added.
  store().setActivePlanDocumentId(floor?.id ?? "");
  const speaker = store().addComponentFromPartAt("apart-cm4", { view: "plan", u: 30, v: 100 });
  store().placeComponentOnElevation(String(speaker));
  // Lists the first item of each drawing, plans before elevations. A missing item gives three
  // undefined values, so it fails the comparison instead of throwing.
  const places = () =>
    [...plans(), ...elevations()].map(({ components: [item] }) => {
      const { x, y, z } = item?.placement.type === "absolute" ? item.placement.pos : {};
      return [x, y, z];
    });
  const height = places()[0]?.[2];
  expect(places()).toEqual([
    [30, 100, height],
    [530, 100, height],
    [-30, 100, height],
  ]);
  // The selected item is the one on the wall, so these are wall coordinates: x -20 becomes 20 on
  // the floor and, with the other tag at 500, 520 on the ceiling.
  store().updatePlacement(store().selectedIds[0] ?? "", {
    type: "absolute",
    pos: { x: -20, y: 90, z: 80 },
  });
  expect(places()).toEqual([
    [20, 90, 80],
    [520, 90, 80],
    [-20, 90, 80],
  ]);
});

test("a drag leaves a box in its wall, but who places it elsewhere on the plan takes it out", () => {
  markWall();
  store().setActiveView("elevation");
  const box =
    store().addComponentFromPartAt("box-2gang", { view: "elevation", u: 10, v: 20 }) ?? "";
  const onPlan = `plan-from-${box}`;
  const depths = () =>
    [plans()[0], elevations()[0]].map((drawing) => {
      const placement = drawing?.components[0]?.placement;
      return placement?.type === "absolute" ? placement.pos.y : null;
    });
  store().setActiveView("plan");
  store().beginChange();
  // Dragging by 50 away from the wall must leave the depth at -1.25, behind the wall line, in both
  // drawings.
  store().dragBy(onPlan, { view: "plan", du: 0, dv: 50 });
  store().endChange();
  expect(depths()).toEqual([-1.25, -1.25]);

  store().beginPlaceComponentOnPlan(onPlan);
  // An explicit placement is not held back like the drag: the clicked y of 50 becomes the depth in
  // both drawings.
  store().placeSchematicAtPlanPoint(10, 50);
  expect(depths()).toEqual([50, 50]);
});
