/*
 * Checks where backgrounds land on a plan and what extent they report, with numbers that can be
 * worked by hand. The tests share one slanted transform and one page without pieces, whose extent
 * comes from its size alone. Variants are copies, so the tests don't depend on their order.
 */
import { expect, test } from "vitest";
import type { PdfUnderlay, PlanUnderlay } from "../../../foundations/model/scene";
import { underlayAtPaperScale, underlayOutline, underlayWorldBounds } from "./underlays";
import {
  defaultDxfTransform,
  defaultRasterTransform,
  moveSheetFrame,
  planToUnderlay,
  rotateTransformAbout,
  underlayToPlan,
} from "./underlayTransforms";

const turned = { scale: 3, rotationDeg: 30, originX: 7, originY: -4 };

/** A page of 36 by 24 in */
const pdfPage: PdfUnderlay = {
  kind: "pdfVector",
  pdfVector: {
    format: 1,
    unitsPerPt: 10,
    pageIndex: 0,
    width: 25920,
    height: 17280,
    styles: [],
    pieces: [],
  },
  transform: turned,
  opacity: 0.45,
  visible: true,
  locked: true,
};

test("a point of a background comes back from the plan to where it was", () => {
  const onPlan = underlayToPlan(turned, 11, 5);
  const { x, y } = planToUnderlay(turned, onPlan.u, onPlan.v);
  expect([x, y]).toEqual([expect.closeTo(11), expect.closeTo(5)]);
});

test("new backgrounds are placed at a size that makes sense of them", () => {
  // 480 / 2400 gives 0.2, and half of the 480 inches lies left of zero.
  expect(defaultRasterTransform(2400)).toMatchObject({ scale: 0.2, originX: -240, originY: -12 });
  // Narrow drawings are in feet, wide ones in inches.
  const room = { minX: 10, maxX: 130, minY: 5, maxY: 85 };
  // 120 units is under the limit of 200, so the scale is 12 and the corner (10, 5) needs an origin
  // of (-120, -60).
  expect(defaultDxfTransform(room)).toMatchObject({ scale: 12, originX: -120, originY: -60 });
  expect(defaultDxfTransform({ ...room, maxX: 500 }).scale).toBe(1);
});

test("a page at a drawing scale covers that many plan inches, about its own centre", () => {
  // Placement starts from true size, not from the slanted transform: the centre is (18, 12), and
  // half the width is 36 * 48 / 2 = 864.
  const bounds = underlayWorldBounds(underlayAtPaperScale(pdfPage, 48));
  expect(bounds).toEqual({
    minU: expect.closeTo(18 - 864),
    maxU: expect.closeTo(18 + 864),
    minV: expect.closeTo(12 - 576),
    maxV: expect.closeTo(12 + 576),
  });
  expect(underlayWorldBounds({ ...pdfPage, visible: false })).toBeNull();
});

test("a sheet frame moves, turns and grows with its background", () => {
  const frame = { minU: 0, maxU: 20, minV: 0, maxV: 10 };
  // The centre goes from (10, 5) to (20, 5); the size stays because the scale does.
  expect(moveSheetFrame(frame, turned, { ...turned, originX: 17 })).toEqual({
    minU: expect.closeTo(10),
    maxU: expect.closeTo(30),
    minV: expect.closeTo(0),
    maxV: expect.closeTo(10),
  });
  // 120 is the new angle itself, not a turn added to the 30.
  const turnedOn = rotateTransformAbout(turned, 1, 1, 120);
  expect(underlayToPlan(turnedOn, 1, 1).u).toBeCloseTo(underlayToPlan(turned, 1, 1).u);
  const grown = moveSheetFrame(frame, turned, { ...turned, scale: 6 });
  expect(grown.maxU - grown.minU).toBeCloseTo(40);
});

test("hidden layers count for the outline of a drawing, not for what it shows", () => {
  const line = (layer: string, x: number) => ({
    layer,
    points: [
      { x: 0, y: 0 },
      { x, y: 1 },
    ],
  });
  // The copy still carries `pdfVector`, but its kind makes it count as a line drawing.
  const drawing: PlanUnderlay = {
    ...pdfPage,
    kind: "dxf",
    vectors: [line("walls", 10), line("grid", 50)],
    hiddenLayers: ["grid"],
    transform: { scale: 1, rotationDeg: 0, originX: 0, originY: 0 },
  };
  expect(underlayWorldBounds(drawing)?.maxU).toBe(10);
  // Corner 2 is the upper right: (50, 1) of the hidden line, plus the margin of 2 at scale 1.
  expect(underlayOutline(drawing, 2)?.[2]).toEqual({ u: 52, v: 3 });
});
