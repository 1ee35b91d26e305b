/*
 * Checks what stays put and what grows when a plan's background gets another scale or place. Two
 * tests call the rescaling of measurements directly with made-up transforms; the last goes through
 * the editor store, where a wall and a display on it are carried along.
 */
import { expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { planToElevation } from "../wallTags/wallTagGeometry";
import { rescaleMeasuresOnCalibration } from "./planCalibration";
import { newPlanDocument } from "./planDocuments";
import { blankUnderlay } from "./underlays";

const before = { scale: 12, rotationDeg: 0, originX: -120, originY: -60 };

/**
 * Its box is centred on (60, 0.125), so its corner is the plan's origin and the line runs from x 0
 * to 120.
 */
function measurement(): SceneComponent {
  return {
    id: "length",
    kind: "annotation",
    size: { w: 120, d: 0.25, h: 0.1 },
    placement: { type: "absolute", pos: { x: 60, y: 0.125, z: 0 } },
    annotation: {
      annotationType: "polyline",
      points: [
        { u: 0, v: 0 },
        { u: 120, v: 0 },
      ],
      measure: { kind: "length", offset: 12 },
    },
  };
}

test("a measurement stays on its line when the plan is calibrated", () => {
  const components = [measurement()];
  const plan = newPlanDocument("Plan 1", blankUnderlay(), { components });
  // Both transforms agree at x 60: (60 + 120) / 12 = 15 and 15 * 36 - 480 = 60. So the centre
  // stays while the ends go from 0 and 120 to -120 and 240.
  const after = { scale: 36, rotationDeg: 0, originX: -480, originY: -180 };
  rescaleMeasuresOnCalibration(plan, before, after);
  expect(components[0]).toMatchObject({
    size: { w: 360 },
    placement: { pos: { x: 60, y: 0.125 } },
    annotation: { points: [{ u: 0 }, { u: 360 }], measure: { offset: 36 } },
  });
});

test("a background that only moves keeps the distance of dimension lines", () => {
  const components = [measurement()];
  const plan = newPlanDocument("Plan 1", blankUnderlay(), { components });
  // The scale ratio is 1, so the offset stays 12 while x moves by 120.
  rescaleMeasuresOnCalibration(plan, before, { ...before, originX: 0 });
  expect(components[0]).toMatchObject({
    placement: { pos: { x: 180 } },
    annotation: { measure: { offset: 12 } },
  });
});

test.each([0, 180])(
  "a display that is turned by %i° goes on to hang on its wall",
  (rotationDeg) => {
    const store = editorStore.getState;
    store().newProject();
    const points = [0, 600].map((x) => ({ x, y: x }));
    const vectors = [{ layer: "WALLS", points }];
    // Laid before anything stands on the plan: under a background marked "underRoom", a first
    // scale carries no items.
    store().setPlanUnderlay({ ...blankUnderlay(), kind: "dxf", vectors });
    const plan = () => store().scene.planDocuments?.[0];
    const wall = { center: { x: 300, y: 60 }, bearingDeg: 0, width: 240 };
    const planDocumentId = plan()?.id ?? "";
    store().placePlanWallTag({ ...wall, planDocumentId, viewKind: "elevation" });
    const id = store().addComponentFromPartAt("generic-65", { view: "plan", u: 320, v: 64 });
    store().updateComponent(id ?? "", { rotationDeg });
    const distance = () => {
      const [tag, placement] = [plan()?.wallTags[0], plan()?.components[0]?.placement];
      return tag && placement?.type === "absolute" && planToElevation(tag, placement.pos).y;
    };
    const before = distance();

    store().startPlanCalibrate();
    for (const u of [0, 100]) store().addPlanCalibratePoint({ u, v: 0 });
    // 100 becomes 300, so the wall grows threefold, but the display's distance from it must not.
    store().applyPlanCalibrate(300);
    expect(plan()?.wallTags[0]?.width).toBeCloseTo(720);
    expect(distance()).toBeCloseTo(before || 0);
  },
);
