/*
 * Drags handles of one 10 by 5 box and checks the place and size that result, first unturned, then
 * turned by 30 degrees, where the offset of the centre counts too.
 */
import { expect, test } from "vitest";
import { type BoxHandle, type ResizeOptions, resizeBox, resizeRotatedBox } from "./boxResize";
import { rotateAboutPoint } from "./planeGeometry";

const box = { x: 0, y: 0, w: 10, h: 5 };

// Each row holds the handle, the pointer, the options and the expected x, y, w and h. For "sw" the
// pointer lies beyond the opposite corner: minH 1 gives the factor 1 / 5 = 0.2, so the box is 2 by
// 1 and keeps its far corner at 10, 5.
test.each<[string, BoxHandle, [number, number], ResizeOptions, [number, number, number, number]]>([
  ["the top follows n where y points up", "n", [3, 8], {}, [0, 0, 10, 8]],
  ["the top follows n where y points down", "n", [3, -2], { yDown: true }, [0, -2, 10, 7]],
  ["an edge stops at the smallest width", "e", [-9, 0], { minW: 4 }, [0, 0, 4, 5]],
  ["the left edge stops there too", "w", [99, 0], { minW: 4 }, [6, 0, 4, 5]],
  ["Shift keeps the proportions at a corner", "ne", [20, 6], { uniform: true }, [0, 0, 20, 10]],
  ["Shift leaves a side free", "e", [20, 0], { uniform: true }, [0, 0, 20, 5]],
  ["a locked side grows about its middle", "e", [20, 0], { lockAspect: true }, [0, -2.5, 20, 10]],
  ["a locked top too", "n", [0, 10], { lockAspect: true }, [-5, 0, 20, 10]],
  [
    "proportions hold at the smallest size",
    "sw",
    [99, 99],
    { lockAspect: true, minH: 1 },
    [8, 4, 2, 1],
  ],
  ["a pointer without a place changes nothing", "se", [Number.NaN, 1], {}, [0, 0, 10, 5]],
])("%s", (_, handle, [x, y], options, expected) => {
  const { x: left, y: low, w, h } = resizeBox(box, handle, { x, y }, options);
  expect([left, low, w, h]).toEqual(expected);
});

test("resizing a turned box leaves its opposite corner in place", () => {
  const angleDeg = 30;
  const centre = { u: 5, v: 2.5 };
  const corner = rotateAboutPoint(0, 0, centre.u, centre.v, angleDeg);
  // The pointer is in the unturned frame. There the centre goes from 5, 2.5 to 8, 4.5, and this
  // offset of 3, 2 must be turned too, or the corner would drift.
  const resized = resizeRotatedBox(box, "ne", { x: 16, y: 9 }, { angleDeg });
  const moved = { u: centre.u + resized.centerDu, v: centre.v + resized.centerDv };
  const { w, h } = resized.box;
  const after = rotateAboutPoint(moved.u - w / 2, moved.v - h / 2, moved.u, moved.v, angleDeg);
  expect([w, h]).toEqual([16, 9]);
  expect(after.u).toBeCloseTo(corner.u);
  expect(after.v).toBeCloseTo(corner.v);
});
