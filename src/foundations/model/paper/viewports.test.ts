/*
 * Checks the crop arithmetic: how insets are clamped to a frame, and how dragging an edge either
 * crops the frame or enlarges it.
 */
import { expect, test } from "vitest";
import type { CropInsets } from "../scene";
import { type CropEdge, clampCropInsets, dragCropEdge, zeroCropInsets } from "./viewports";

test("a crop always leaves a strip, and opposite insets keep their proportion", () => {
  // A width of 2.25 less the 0.25 strip leaves 2 for insets totalling 4, so 3 and 1 are halved;
  // the negative one becomes 0.
  const insets = clampCropInsets({ left: 3, right: 1, bottom: -1, top: 0 }, 2.25, 2);
  expect(insets).toEqual({ left: 1.5, right: 0.5, bottom: 0, top: 0 });
});

const frame = {
  x: 2,
  y: 3,
  scale: 48,
  frameWidth: 10,
  frameHeight: 8,
  contentCenter: { u: 0, v: 0 },
  modelBounds: { minU: -1000, maxU: 1000, minV: -1000, maxV: 1000 },
};

test.each<[CropEdge, number, number]>([
  ["left", -0.5, 0],
  ["right", 0.5, 0],
  ["bottom", 0, -0.5],
  ["top", 0, 0.5],
])("pulling the %s edge out shows more without moving the drawing", (edge, dPaperX, dPaperY) => {
  // Without a crop to take back, the whole 0.5 becomes growth. For the left edge x drops to 1.5,
  // the width becomes 10.5 and the centre moves by -0.5 * 48 / 2 = -12, so the corner stays at
  // -336.
  const pulled = dragCropEdge({ ...frame, originCrop: zeroCropInsets, edge, dPaperX, dPaperY });
  expect(pulled.cropInsets).toBeUndefined();
  // The model point at the lower left corner of the page is where it was.
  const cornerOf = (v: typeof frame | typeof pulled) => ({
    u: v.contentCenter.u - (v.x + v.frameWidth / 2) * frame.scale,
    v: v.contentCenter.v - (v.y + v.frameHeight / 2) * frame.scale,
  });
  expect(cornerOf(pulled)).toEqual(cornerOf(frame));
  expect(pulled.frameWidth + pulled.frameHeight).toBe(18.5);
});

test("pushing an edge in crops and leaves the frame", () => {
  const drag = { ...frame, originCrop: zeroCropInsets, dPaperX: 0.5, dPaperY: 0 };
  const pushed = dragCropEdge({ ...drag, edge: "left" });
  expect(pushed).toMatchObject({ x: 2, frameWidth: 10, contentCenter: frame.contentCenter });
  expect(pushed.cropInsets).toEqual<CropInsets>({ ...zeroCropInsets, left: 0.5 });
});

test("an edge that is pushed too far leaves the crop of the opposite side alone", () => {
  const originCrop = { ...zeroCropInsets, right: 2 };
  // The left inset stops at 10 - 0.25 - 2 = 7.75, the width less the strip and the right crop.
  const pushed = dragCropEdge({ ...frame, originCrop, edge: "left", dPaperX: 20, dPaperY: 0 });
  expect(pushed.cropInsets).toEqual<CropInsets>({ ...originCrop, left: 7.75 });
});
