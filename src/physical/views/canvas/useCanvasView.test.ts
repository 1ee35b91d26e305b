/*
 * Checks the camera arithmetic of a pane as pure functions on plain numbers, with no hook or
 * element mounted. One half goes from a transform to a camera and back through viewTransform,
 * comparing places on the screen; the other looks at the bounds that framing takes in. The tags
 * and plans are casts holding just a few fields, so code that starts to read another field gets
 * undefined here.
 */
import { expect, test } from "vitest";
import { defaultCamera, viewTransform } from "../../../foundations/model/canvas/camera";
import type { PlanDocument, WallTag } from "../../../foundations/model/scene";
import { tagBubbleCenter } from "../../model/wallTags/wallTagGeometry";
import { cameraForLook, cameraWithMarker, wholePage } from "./useCanvasView";

test("a drawing that has grown stays where it is on the screen", () => {
  const size = { width: 800, height: 600 };
  const before = { minU: -60, maxU: 60, minV: -12, maxV: 116 };
  const look = viewTransform(before, size.width, size.height, {
    zoom: 1.7,
    pan: { x: 30, y: -12 },
  });
  const grown = { ...before, maxU: 340, maxV: 130 };
  // The grown bounds have another fit scale and origin, so the old zoom and pan would show the
  // drawing elsewhere.
  const camera = cameraForLook(look, grown, size);
  const after = viewTransform(grown, size.width, size.height, camera);
  // Two points are needed: one alone could match by its offset while the scale is wrong.
  for (const point of [
    { u: 0, v: 0 },
    { u: 55, v: 90 },
  ]) {
    expect(after.toScreen(point).x).toBeCloseTo(look.toScreen(point).x);
    expect(after.toScreen(point).y).toBeCloseTo(look.toScreen(point).y);
  }
});

test("framing a plan shows a wall tag that stands beside its background", () => {
  const sheet = { minU: 0, maxU: 400, minV: 0, maxV: 300 };
  const tag = { center: { x: 200, y: 290 }, bearingDeg: 0, width: 120 } as WallTag;
  const plan = { wallTags: [tag] } as PlanDocument;
  const page = { bounds: sheet, plan, wallWidth: 0 };
  expect(wholePage(page)).toEqual({ ...sheet, maxV: expect.closeTo(385.16) });
});

test("framing an elevation shows its marked wall from end to end, and what hangs beyond", () => {
  const bounds = { minU: 80, maxU: 150, minV: -4, maxV: 110 };
  const page = { bounds, plan: null, wallWidth: 240 };
  // Half the wall and the margin give 240 / 2 + 12 = 132 to each side; maxU stays 150, as the
  // drawing reaches further there.
  expect(wholePage(page)).toEqual({ ...bounds, minU: -132 });
});

test.each([
  ["from outside, with the marker above the pane", 0, true],
  ["from inside", 180, false],
])("a wall at the upper edge that was marked %s", (_, bearingDeg, isHidden) => {
  const size = { width: 800, height: 600 };
  const room = { minU: 0, maxU: 400, minV: 0, maxV: 300 };
  const marker = { center: { x: 200, y: 290 }, bearingDeg, width: 380 } as WallTag;
  const look = viewTransform(room, size.width, size.height, defaultCamera);
  const camera = cameraWithMarker(look, marker, room, size);
  // Null means that the camera may stay, as the bubble is already in sight.
  expect(camera !== null).toBe(isHidden);
  if (!camera) return;
  const { x, y } = tagBubbleCenter(marker);
  const bubble = viewTransform(room, size.width, size.height, camera).toScreen({ u: x, v: y });
  // Screen y grows downwards from the pane's upper edge.
  expect(bubble.y).toBeGreaterThan(0);
});
