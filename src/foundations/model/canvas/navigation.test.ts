/*
 * Checks the camera arithmetic from wheel input to stored records. Several tests build a camera
 * with one function and then look through it with `viewTransform`, so they compare points on the
 * screen or in the drawing instead of raw pan values.
 */
import { describe, expect, test } from "vitest";
import { boundsBox } from "../geometry/boxes";
import { cameraForTarget, readCameras, viewTransform } from "./camera";
import {
  boundsCameraFrame,
  fitBoundsToView,
  type WheelLike,
  wheelZoomFactor,
  zoomAboutPoint,
} from "./navigation";

const wheel = (change: Partial<WheelLike>): WheelLike => ({
  deltaX: 0,
  deltaY: 0,
  deltaMode: 0,
  ctrlKey: false,
  metaKey: false,
  ...change,
});

describe("wheelZoomFactor", () => {
  test.each([
    [
      "three lines of a wheel on Windows",
      { deltaY: 3, deltaMode: 1, ctrlKey: true },
      false,
      1 / 1.15,
    ],
    [
      "the same on macOS, which calls it a pinch",
      { deltaY: 3, deltaMode: 1, ctrlKey: true },
      true,
      1 / 1.08,
    ],
    ["a slow scroll", { deltaY: 4, metaKey: true }, true, Math.exp((-4 * Math.log(1.15)) / 100)],
    ["a slow pinch", { deltaY: 4, ctrlKey: true }, false, Math.exp((-4 * Math.LN2) / 150)],
    ["a wild pinch", { deltaY: 300, ctrlKey: true }, true, 1 / 1.08],
    [
      "a notch of a mouse wheel",
      { deltaY: 120, ctrlKey: true, wheelDeltaY: -120 },
      false,
      1.15 ** -1.2,
    ],
    ["a sideways scroll", { deltaX: 50, ctrlKey: true }, false, 1],
  ])("%s", (_case, event, mac, factor) => {
    // Three lines are 48 px. As a wheel notch they are raised to 100 px and give exactly 1 / 1.15;
    // as a pinch they would give about 0.80, so the limit of 1 / 1.08 applies.
    expect(wheelZoomFactor(wheel(event), mac)).toBeCloseTo(factor, 10);
  });
});

const bounds = { minU: 0, minV: 0, maxU: 200, maxV: 100 };

test("zooming keeps the drawing under the pointer in place", () => {
  const before = { zoom: 2, pan: { x: 30, y: -10 } };
  const pointer = { x: 500, y: 120 };
  // The origin must be the centre of the 800 by 600 surface, because `boundsCameraFrame` puts the
  // frame's origin there and pan is measured from it.
  const after = zoomAboutPoint(before, 3, { point: pointer, origin: { x: 400, y: 300 } });
  const under = (camera: typeof before) =>
    viewTransform(bounds, 800, 600, camera).toWorld(pointer.x, pointer.y);
  expect(under(after).u).toBeCloseTo(under(before).u, 9);
  expect(under(after).v).toBeCloseTo(under(before).v, 9);
});

test("framing a box centres it, v up", () => {
  const box = { minU: 100, minV: 50, maxU: 140, maxV: 70 };
  const surface = { width: 800, height: 600 };
  const frame = boundsCameraFrame(bounds, 800, 600);
  // The frame scale is 3.68 and the width decides: 720 px of room for 40 units is 18 px per unit,
  // a zoom of about 4.89. The default limit of 4 would cut that off.
  const camera = fitBoundsToView(surface, boundsBox(box), frame, { maxZoom: 48 });
  if (!camera) throw new Error("nothing was framed");
  const { toScreen } = viewTransform(bounds, 800, 600, camera);
  const leftTop = toScreen({ u: 100, v: 70 });
  const rightBottom = toScreen({ u: 140, v: 50 });
  expect(leftTop.x).toBeCloseTo(40, 6);
  expect(rightBottom.x).toBeCloseTo(760, 6);
  expect((leftTop.y + rightBottom.y) / 2).toBeCloseTo(300, 6);
  expect(fitBoundsToView({ width: 7, height: 600 }, boundsBox(box), frame)).toBeNull();
  // With 40 px of padding on both sides nothing of 80 px remains, so half the side is used. A
  // minimum of 0 keeps the clamp from hiding a zoom of 0.
  const narrow = fitBoundsToView({ width: 80, height: 600 }, boundsBox(box), frame, { minZoom: 0 });
  expect(narrow?.zoom).toBeGreaterThan(0);
});

test("a target comes to the centre, at the zoom that its box needs", () => {
  const target = { u: 20, v: 30, fit: { minU: 10, minV: 25, maxU: 30, maxV: 35, pad: 1 } };
  const camera = cameraForTarget(bounds, 800, 600, { target });
  const { toScreen, scale } = viewTransform(bounds, 800, 600, camera);
  const centre = toScreen(target);
  expect(centre.x).toBeCloseTo(400, 6);
  expect(centre.y).toBeCloseTo(300, 6);
  // The box needs 800 / 20 = 40 px per unit across and 600 / 10 = 60 upwards; the smaller wins, so
  // its 20 units span the full width.
  expect(scale * 20).toBeCloseTo(800, 6);
});

test("damaged cameras are dropped one by one", () => {
  const good = { zoom: 1, pan: { x: 0, y: 0 } };
  const stored = {
    "0:schematic:schem-1": { ...good, extra: true },
    "100:schematic:schem-1": good,
    "0:sheets:x": good,
    [`0:plan:${"p".repeat(161)}`]: good,
    "0:plan:a": { zoom: 0.01, pan: good.pan },
    "0:plan:b": { zoom: 1, pan: { x: 2e7, y: 0 } },
    "0:plan:c": null,
  };
  expect(readCameras(stored)).toEqual({ "0:schematic:schem-1": good });
  expect(readCameras([good])).toEqual({});
});
