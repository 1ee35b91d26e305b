import { beforeEach, expect, test } from "vitest";
import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import { editorStore } from "../editorStore";
import { devicePlaces } from "./drawingPlaces";

const store = editorStore.getState;
const device = () => store().scene.schematic?.devices[0];
const onWall = () => findComponentAnywhere(store().scene, device()?.elevationComponentId);
const onPlan = () => findComponentAnywhere(store().scene, device()?.planComponentId);

/** A display on the schematic, on an elevation and on a plan */
beforeEach(() => {
  store().newProject();
  const id = store().addSchematicDevice("samsung-qb65c") ?? "";
  store().placeSchematicOnElevation(id);
  store().beginPlaceSchematicOnPlan(id);
  store().placeSchematicAtPlanPoint(10, 20);
});

test("another part number on the schematic is drawn in the room, but no name given there is lost", () => {
  const changePart = (partNumber: string) =>
    store().editSchematicSelection({
      devices: { ids: [device()?.id ?? ""], patch: { partNumber } },
    });
  changePart("QB75C");
  const renamed = { make: "Samsung", model: "QB75C", label: "Samsung QB75C" };
  expect([onWall(), onPlan()]).toMatchObject([renamed, renamed]);

  store().setActiveView("elevation");
  store().updateComponent(onWall()?.id ?? "", { label: "Stage left" });
  changePart("QB85C");
  expect(onWall()).toMatchObject({ model: "QB85C", label: "Stage left" });
});

test("another part number on the wall reaches the schematic and the plan in one step", () => {
  store().setActiveView("elevation");
  store().updateComponent(onWall()?.id ?? "", { model: "QB75C" });
  const renamed = { model: "QB75C", label: "Samsung QB75C" };
  expect(device()).toMatchObject({ partNumber: "QB75C", label: renamed.label });
  expect([onWall(), onPlan()]).toMatchObject([renamed, renamed]);
  store().undo();
  expect([device()?.partNumber, onPlan()?.model]).toEqual([undefined, "QB65C"]);
  store().updateComponent(onWall()?.id ?? "", { label: "Stage left" });
  store().updateComponent(onWall()?.id ?? "", { model: "QB85C" });
  expect(onWall()).toMatchObject({ model: "QB85C", label: "Stage left" });
});

test("a width typed on the wall is that of the device and of the plan, and the other way round", () => {
  store().setActiveView("elevation");
  store().updateComponent(onWall()?.id ?? "", { size: { w: 60, d: 2, h: 34 } });
  expect([device()?.sizeIn?.w, onPlan()?.size.w]).toEqual([60, 60]);
  store().setSchematicDeviceSize(device()?.id ?? "", { w: 70 });
  expect([onWall()?.size.w, onPlan()?.size.w]).toEqual([70, 70]);
});

test("the first name that an item gets is its name on the plan too", () => {
  store().newProject();
  store().setActiveView("elevation");
  const item = store().addBlankComponent();
  store().updateComponent(item, { label: "" });
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const place = { center: { x: 60, y: 0 }, bearingDeg: 0, width: 120 };
  store().placePlanWallTag({ ...place, planDocumentId, viewKind: "elevation" });
  store().setActiveView("elevation");
  store().updateComponent(item, { make: "Biamp", label: "Hall left" });
  const twin = findComponentAnywhere(store().scene, `plan-from-${item}`);
  expect(twin).toMatchObject({ make: "Biamp", label: "Hall left" });
});

test("each drawing of a device leads to the room", () => {
  const copyId = store().addSchematicDeviceImpersonation(device()?.id ?? "") ?? "";
  const places = devicePlaces(store().scene, "schematic", { deviceId: copyId });
  expect(places.map(({ place }) => place)).toEqual(["elevation", "section", "plan"]);
});
