/*
 * Checks the shapes that drawMeasurement returns for lengths and areas, mostly through their ids,
 * which tell what parts were drawn and in what order. The draw helper fixes the id, box and text
 * scale and strips the shared id prefix, so that a case varies little more than points and
 * measure. The expected positions rest on a text height of 6, which the first case asserts as
 * well.
 */
import { expect, test } from "vitest";
import type { MeasureSpec, UvPoint } from "../scene";
import { drawMeasurement } from "./drawMeasurement";
import type { DrawPrimitive } from "./drawPrimitives";

const uv = (...numbers: number[]): UvPoint[] =>
  numbers.flatMap((u, i) => (i % 2 === 0 ? [{ u, v: numbers[i + 1] as number }] : []));

const corner = uv(0, 0, 120, 0, 120, 60);
const square = uv(0, 0, 12, 0, 12, 12, 0, 12);

function draw(points: UvPoint[], measure: MeasureSpec, units: "ftIn" | "mm" = "ftIn") {
  const box = { x: 0, y: 0, w: 120, h: 60 };
  const shapes = drawMeasurement({
    id: "m",
    ownerId: "m",
    points,
    measure,
    units,
    box,
    textScale: 48,
  });
  return { shapes, ids: shapes.map((shape) => shape.id.replace("ann-measure-", "")) };
}

/**
 * Rounds to six decimals so that floating-point noise can't fail an exact comparison; a shape that
 * is absent or has no points gives an empty list.
 */
function pointsOf(shape: DrawPrimitive | undefined): number[][] {
  const points = shape && "points" in shape ? shape.points : [];
  return points.map((p) => [p.u, p.v].map((n) => Math.round(n * 1e6) / 1e6));
}

test("a length keeps its value when its dimension line is shifted", () => {
  const { shapes, ids } = draw(corner, { kind: "length", offset: 12 });
  expect(ids).toEqual([
    "box-m",
    "wit-m-0",
    "wit-m-1",
    "wit-m-2",
    "line-m",
    "end-s-m",
    "end-e-m",
    "lbl-m",
  ]);
  // The witness line starts 0.3 × 6 = 1.8 off the measured point and ends 0.45 × 6 = 2.7 past the
  // line at 12.
  expect(pointsOf(shapes[1])).toEqual([
    [0, 1.8],
    [0, 14.7],
  ]);
  expect(pointsOf(shapes[4])).toEqual([
    [0, 12],
    [108, 12],
    [108, 60],
  ]);
  const label = shapes.at(-1);
  // The text counts the measured 120 + 60 = 180 inches, while the label stands at 78, half of the
  // shifted run of 108 + 48 = 156.
  expect(label).toMatchObject({ text: `15'-0"`, heightIn: 6 });
  expect(label?.kind === "label" && label.at.u).toBeCloseTo(78);
  expect(label?.kind === "label" && label.at.v).toBeCloseTo(17.55);
});

test("arrows without room point at a short length from outside, and ticks lean against their run", () => {
  const { shapes } = draw(uv(0, 0, 9, 0), { kind: "length" });
  const shape = (id: string) => pointsOf(shapes.find((each) => each.id === `ann-measure-${id}-m`));
  // Two arrows of size 6 need 2.5 × 6 = 15, more than the 9 there is, so a tail of 2 × 6 = 12 is
  // added at both ends.
  expect(
    shape("line")
      .flat()
      .filter((_, i) => i % 2 === 0),
  ).toEqual([-12, 0, 9, 21]);
  expect([shape("end-s")[0], shape("end-s")[1]?.[0]]).toEqual([[0, 0], -6]);
  expect([shape("end-e")[0], shape("end-e")[1]?.[0]]).toEqual([[9, 0], 15]);

  const ticks = draw(corner, { kind: "length", startEnd: "tick", endEnd: "tick" }).shapes;
  for (const end of ["s", "e"]) {
    const [from, to] = pointsOf(ticks.find(({ id }) => id === `ann-measure-end-${end}-m`));
    const [du, dv] = [0, 1].map((axis) => (to?.[axis] ?? 0) - (from?.[axis] ?? 0));
    expect(Math.abs(du ?? 0)).toBeCloseTo(Math.abs(dv ?? 0));
  }
});

test.each([
  ["beyond the end of the line", corner, { kind: "length", labelAlong: 1.3 }, true],
  ["on the line", corner, { kind: "length", labelAlong: 0.9 }, false],
  ["inside the area", square, { kind: "area", labelShift: { u: 4, v: 4 } }, false],
  ["outside the area", square, { kind: "area", labelShift: { u: 60, v: 0 } }, true],
] as const)("the leader of a label %s", (_, points, measure, hasLeader) => {
  expect(draw([...points], measure).ids.includes("leader-m")).toBe(hasLeader);
});

test("line ends are drawn as chosen, and too few points leave only the pick box", () => {
  const { shapes, ids } = draw(corner, { kind: "length", startEnd: "none", endEnd: "dot" });
  expect(ids).not.toContain("end-s-m");
  expect(shapes.find((shape) => shape.id === "ann-measure-end-e-m")?.kind).toBe("ellipse");
  // A length needs two points and an area three; both calls here stay one short.
  expect(draw(uv(0, 0), { kind: "length" }).ids).toEqual(["box-m"]);
  expect(draw(uv(0, 0, 1, 1), { kind: "area" }).ids).toEqual(["box-m"]);
});
