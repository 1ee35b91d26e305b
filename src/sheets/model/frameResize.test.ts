/*
 * Drags the corners of one frame, 4 by 2 inches with its lower left corner at (1, 1), to check
 * free and proportional resizing and the viewport and table rules built on it.
 */
import { expect, test } from "vitest";
import { type FrameCorner, resizeFrame, resizeTable, resizeViewportFrame } from "./frameResize";

const start = { x: 1, y: 1, w: 4, h: 2 };

// With Shift, travel (2, 2) from "ne" asks for sides of 6 and 4, which are factors of 1.5 and 2;
// the larger change wins, so the frame becomes 8 by 4.
test.each<[string, FrameCorner, [number, number], boolean, object]>([
  ["freely", "ne", [2, 2], false, { x: 1, y: 1, w: 6, h: 4 }],
  ["no smaller than half an inch", "se", [-10, 0], false, { x: 1, y: 1, w: 0.5, h: 2 }],
  ["with Shift by the side that changes more", "ne", [2, 2], true, { x: 1, y: 1, w: 8, h: 4 }],
  ["with Shift from the opposite corner", "sw", [-4, 0], true, { x: -3, y: -1, w: 8, h: 4 }],
])("a frame is resized %s", (_, corner, [x, y], shift, frame) => {
  expect(resizeFrame({ corner, start, travel: { x, y }, shift })).toEqual(frame);
});

test("a frame that follows a wall tag only gets higher, and keeps its scale", () => {
  const drag = {
    corner: "ne",
    start,
    travel: { x: 3, y: 1.03 },
    shift: false,
    snaps: true,
  } as const;
  // The height of 3.03 snaps to 3, and the sideways travel of 3 is dropped.
  expect(resizeViewportFrame(drag, { scale: 48, followsTag: true })).toEqual({
    ...{ x: 1, y: 1, frameWidth: 4, frameHeight: 3 },
    scale: 48,
  });
});

test("a table grows with its text from the corner that stays, and not without end", () => {
  const drag = { corner: "nw", start, shift: false, snaps: false } as const;
  // Sides of 8 and 4 double the diagonal and so the scale; the right edge stays at 5, so x is 5 -
  // 8 = -3.
  expect(resizeTable({ ...drag, travel: { x: -4, y: 2 } }, 1)).toEqual({
    x: -3,
    y: 1,
    scale: 2,
  });
  // Sides of 404 and 202 ask for a scale of 101, which is cut to 16.
  expect(resizeTable({ ...drag, travel: { x: -400, y: 200 } }, 1).scale).toBe(16);
});
