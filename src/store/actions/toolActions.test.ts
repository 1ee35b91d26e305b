import { expect, test } from "vitest";
import { editorStore } from "../editorStore";

const store = editorStore.getState;

test("whatever begins ends what was under way, and so does another tool", () => {
  store().newProject("Hall");
  const deviceId = store().addSchematicDevice("legacy:dsp") ?? "";
  store().setTool("conduit");
  store().setToolPick({ kind: "conduit", sourceId: "box" });
  store().startPlanCalibrate();
  store().addPlanCalibratePoint({ u: 0, v: 0 });
  expect(store()).toMatchObject({ tool: "select", conduitSource: null, planCalibrateMode: true });
  store().setPlanBackgroundMoveMode(true);
  expect(store()).toMatchObject({
    planCalibrateMode: false,
    planCalibratePoints: [],
    planBackgroundMoveMode: true,
  });
  store().beginPlaceSchematicOnPlan(deviceId);
  expect(store()).toMatchObject({
    planBackgroundMoveMode: false,
    pendingPlaceSchematicId: deviceId,
  });
  // A click with the new tool would place the device instead.
  store().setTool("annLine");
  expect(store()).toMatchObject({ pendingPlaceSchematicId: null, userMessage: null });
});
