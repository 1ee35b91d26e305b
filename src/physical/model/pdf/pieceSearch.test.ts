/*
 * Checks picking, box selection and snapping on one small page vector, and the handles and drag
 * maps that turn and scale selected pieces. The search tests share a filled square, a line across
 * it and a text on top, so overlaps decide which id comes back. The handle and drag tests mostly
 * use a plain 100 by 50 box and need no page.
 */
import { expect, test } from "vitest";
import type { PdfVector } from "../../../foundations/model/scene";
import { hitPieceHandle, pieceHandles, scalePiecesMap, turnPiecesMap } from "./pieceHandles";
import { pieceAtPoint, piecesInRect, vectorSnapSegments } from "./pieceSearch";

const page: PdfVector = {
  format: 1,
  unitsPerPt: 10,
  pageIndex: 0,
  width: 1000,
  height: 1000,
  styles: [{ stroke: "#000000" }, { fill: "#cccccc" }],
  pieces: ["1 M0 0L800 0L800 800L0 800Z", "0 M100 100L300 100", "0 T 500 500 100 0 200 Room"],
};
const upright = { scale: 1, rotationDeg: 0, originX: 0, originY: 0 };
const rect = (minU: number, maxU: number, minV: number, maxV: number) => ({
  minU,
  maxU,
  minV,
  maxV,
});

// An area under the pointer counts as exactly the tolerance away. At y 103 the line is 3 away and
// beats the area's 5; at y 120 it is 20 away, so the area wins.
test.each([
  ["a line on an area", { x: 200, y: 103 }, 1],
  ["the area beside it", { x: 200, y: 120 }, 0],
  ["a text", { x: 600, y: 520 }, 2],
  ["nothing", { x: 900, y: 900 }, -1],
])("a click on %s", (_, point, id) => {
  expect(pieceAtPoint(page, point, 5)).toBe(id);
});

test.each([
  ["inside", rect(50, 350, 50, 150), [1]],
  ["inside", rect(150, 350, 50, 150), []],
  ["touching", rect(150, 350, 90, 110), [0, 1]],
  // Wholly within an area it selects that area.
  ["touching", rect(400, 410, 400, 410), [0]],
  ["touching", rect(2000, 2100, 0, 900), []],
] as const)("a box, %s, %o", (mode, box, ids) => {
  expect(piecesInRect(page, upright, { rect: box, mode })).toEqual(ids);
});

test("on a turned background the box stays level with the plan", () => {
  const turned = { ...upright, rotationDeg: 45 };
  // The line runs up to the right now, from (0, 141) to (141, 283).
  const found = (box: ReturnType<typeof rect>) => piecesInRect(page, turned, { rect: box });
  expect(found(rect(-10, 150, 130, 290))).toEqual([1]);
  // The line's upper end at u 141 lies beyond 100, and the default mode wants every point inside.
  expect(found(rect(-10, 100, 130, 290))).toEqual([]);
});

test("measurements snap to lines and not to texts", () => {
  // Shifts u by 10, so the line's ends at 100 and 300 come out at 110 and 310.
  const moved = { ...upright, originX: 10 };
  expect(vectorSnapSegments(page, moved)).toEqual([
    expect.objectContaining({ closed: true }),
    {
      closed: false,
      pts: [
        { u: 110, v: 100 },
        { u: 310, v: 100 },
      ],
    },
  ]);
});

const box = { minX: 0, minY: 0, maxX: 100, maxY: 50 };

test("the knob stands above the selection and is hit before the corners", () => {
  // The matrix flips y: the box's upper edge at 50 stays at 50 on screen, and the knob stands 22
  // above it.
  const handles = pieceHandles(box, [1, 0, 0, -1, 0, 100]);
  expect(handles.knob).toEqual({ x: 50, y: 28 });
  expect(hitPieceHandle(handles, { x: 50, y: 36 })).toBe("rotate");
  expect(hitPieceHandle(handles, { x: 50, y: 37 })).toBeNull();
  expect(hitPieceHandle(handles, { x: 108, y: 58 })).toBe(2);
});

test("a dragged corner scales away from the opposite one, never through it", () => {
  // The point is the distance dragged: corner 2 goes from (100, 50) to (200, 100), twice as far
  // from the fixed corner at (0, 0).
  expect(scalePiecesMap(box, 2, { x: 100, y: 50 })).toEqual({ a: 2, b: 0, tx: 0, ty: 0 });
  expect(scalePiecesMap(box, 2, { x: -200, y: -100 }).a).toBe(0.02);
});

test.each([[0], [6], [20], [30]])(
  "a piece of %i pixels leaves room for the drag that moves it",
  (side) => {
    const small = { minX: 0, minY: 0, maxX: side, maxY: side };
    const handles = pieceHandles(small, [1, 0, 0, -1, 0, 0]);
    // For a side of 30 the reach is 11, so x 4 and 26 at mid-height must stay free of handles.
    const reach = Math.min(side, 22) / 2;
    for (const x of [side / 2 - reach, side / 2 + reach])
      expect(hitPieceHandle(handles, { x, y: -side / 2 })).toBeNull();
    expect(hitPieceHandle(handles, handles.corners[0])).toBe(0);
  },
);

// Angles run from -180 to below 180, so half a turn reads -180. A step of 0 doesn't snap; with 15,
// 53 is nearer to 60 than to 45.
test.each([
  [180, 0, -180],
  [44, 15, 45],
  [53, 15, 60],
])("turned by %i degrees with a step of %i", (degrees, step, angle) => {
  const radians = (degrees * Math.PI) / 180;
  const pointer = { x: 50 + 40 * Math.cos(radians), y: 25 + 40 * Math.sin(radians) };
  const turned = turnPiecesMap(box, { start: { x: 90, y: 25 }, pointer, step });
  expect(turned.angle).toBeCloseTo(angle);
});
