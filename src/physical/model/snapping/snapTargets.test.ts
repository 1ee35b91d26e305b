/*
 * Follows a measured point from the shapes of a drawing to the place it catches. Most tests first
 * collect targets from a few lines and then either inspect them or search them with a pointer and
 * a tolerance. The rest cover which lines mark a wall and how a held direction bends the result.
 */
import { expect, test } from "vitest";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { PlanUnderlay, UvPoint } from "../../../foundations/model/scene";
import { buildSnapTargets, findSnap, snapPoint, wallLines } from "./snapTargets";

const line = (id: string, points: UvPoint[]): DrawPrimitive => ({
  kind: "polyline",
  id,
  layer: "WALL",
  points,
});
const level = line("wall-face", [
  { u: 0, v: 0 },
  { u: 10, v: 0 },
]);

test.each<[point: UvPoint, at: UvPoint | undefined, kind?: string]>([
  // The corner is farther away than the middle of the line, but it is what the hand aims at.
  [{ u: 2.6, v: 0 }, { u: 0, v: 0 }, "endpoint"],
  [{ u: 4, v: 1 }, { u: 5, v: 0 }, "midpoint"],
  [{ u: 7.9, v: 4.5 }, undefined],
])("near %j the pointer catches %j", (point, at, kind) => {
  // A single line gives two ends, one middle and one segment. The last pointer is 4.5 above it,
  // beyond the tolerance of 3 for all of them.
  const targets = buildSnapTargets([level]);
  expect(findSnap(targets, point, 3)).toEqual(at ? { at, kind } : null);
});

test("an edge is caught away from its ends and middle", () => {
  const targets = buildSnapTargets([level]);
  // With a tolerance of 1 the nearest end and the middle are both about 2.5 away, so the search
  // falls through to the foot on the line.
  expect(findSnap(targets, { u: 2.5, v: 0.5 }, 1)).toEqual({ at: { u: 2.5, v: 0 }, kind: "edge" });
});

test("measurements, texts and unseen pick targets offer nothing", () => {
  const box = { x: 0, y: 0, w: 4, h: 4 };
  const shapes: DrawPrimitive[] = [
    line("ann-measure-line-m", [
      { u: 0, v: 0 },
      { u: 1, v: 0 },
    ]),
    { kind: "rect", id: "comp-x", layer: "BOXES", ...box, hitOnly: true },
    { kind: "label", id: "lbl-x", layer: "TEXT", text: "x", at: { u: 0, v: 0 }, anchor: "end" },
  ];
  expect(buildSnapTargets(shapes).ends).toEqual([]);
});

test("a wall is marked by its lines, and not by what hangs there", () => {
  const ends = [
    { u: 0, v: 2 },
    { u: 10, v: 2 },
  ];
  const display: DrawPrimitive = { ...line("comp-x", ends), layer: "DISPLAY" };
  // What somebody has drawn himself is equipment, too.
  const drawn: DrawPrimitive = { ...display, layer: "ANNOTATION", fileLayer: "AV" };
  // Both other lines have the same points as each other, so only their layers can rule them out.
  // The last one shows that its file layer counts before its own.
  expect(wallLines([level, display, drawn])).toEqual([level]);
});

test("hidden layers of a background stay out of reach", () => {
  const points = [
    { x: 0, y: 0 },
    { x: 5, y: 0 },
  ];
  const underlay: PlanUnderlay = {
    kind: "dxf",
    vectors: [
      { layer: "walls", points },
      { layer: "furniture", points },
    ],
    hiddenLayers: ["furniture"],
    transform: { scale: 12, rotationDeg: 90, originX: 1, originY: 0 },
    opacity: 1,
    visible: true,
    locked: true,
  };
  // Both layers hold the same points, so the single segment proves that one was skipped. Scaled by
  // 12 and turned upright, the end at 5 lands 60 up, moved across by 1.
  const { ends, segments } = buildSnapTargets([], underlay);
  expect(segments).toHaveLength(1);
  expect(ends[1]?.u).toBeCloseTo(1);
  expect(ends[1]?.v).toBeCloseTo(60);
});

test("with Shift a point stays on its line, and so does what it snaps to", () => {
  const targets = buildSnapTargets([
    line("edge", [
      { u: 9.5, v: 2 },
      { u: 9.5, v: 90 },
    ]),
  ]);
  // The pointer is 10 across and 3 up from the anchor, so the level line holds. It catches the end
  // at 9.5, 2, about 1.1 away, and that is then brought down to v 0, in the reported snap as well.
  const held = { anchor: { u: 0, v: 0 }, ortho: true, tolerance: 2 };
  expect(snapPoint({ u: 10, v: 3 }, held)).toEqual({ at: { u: 10, v: 0 }, snap: null });
  const at = { u: 9.5, v: 0 };
  expect(snapPoint({ u: 10, v: 3 }, { ...held, targets })).toEqual({
    at,
    snap: { at, kind: "endpoint" },
  });
});
