/*
 * Compares path texts for the screen with exact strings, and catches the calls for vector output
 * in a recorder, so neither needs a canvas or an exporter. A point above the ends of an arc has a
 * negative y in the screen cases but a positive v in the vector cases.
 */
import { describe, expect, test } from "vitest";
import type { UvPoint } from "../scene";
import {
  applySimilarity,
  arcPath,
  arcThroughPoints,
  combinedOpacity,
  ellipsePath,
  lineJumpPath,
  type PathBuilder,
  transformAboutPoint,
} from "./paths";

describe("an arc on screen", () => {
  test.each([
    ["over the top", { x: 1, y: -1 }, "M 0 0 A 1 1 0 0 1 2 0"],
    ["under the bottom", { x: 1, y: 1 }, "M 0 0 A 1 1 0 0 0 2 0"],
    ["in line with its ends", { x: 1, y: 0 }, "M 0 0 L 2 0"],
  ])("passes a point %s", (_, through, path) => {
    expect(arcPath({ x: 0, y: 0 }, { x: 2, y: 0 }, through)).toBe(path);
  });

  test("goes the long way round when its third point lies there", () => {
    // All three points lie on the unit circle. The pattern leaves out the radius, which is
    // computed and may carry a rounding error.
    const path = arcPath({ x: -0.6, y: 0.8 }, { x: 0.6, y: 0.8 }, { x: 0, y: -1 });
    expect(path).toMatch(/ 0 1 1 0\.6 0\.8$/);
  });
});

test("a hop bulges to the top of the screen, whichever way the run was drawn", () => {
  const transform = {
    scale: 1,
    offsetX: 0,
    offsetY: 0,
    toScreen: ({ u, v }: UvPoint) => ({ x: u, y: -v }),
    toWorld: (x: number, y: number) => ({ u: x, v: -y }),
    toWorldDelta: (dx: number, dy: number) => ({ u: dx, v: -dy }),
  };
  // The hop at 5 with radius 1 needs points at 4 and 6, because a jump is drawn only on a segment
  // that matches its span exactly.
  const run = [0, 4, 6, 10].map((u) => ({ u, v: 0 }));
  const draw = (points: UvPoint[]) =>
    lineJumpPath(points.map(transform.toScreen), points, [{ u: 5, v: 0, r: 1 }], transform);
  expect(draw(run).replaceAll("-0", "0")).toBe("M 0 0 L 4 0 L 4 0 A 1 1 0 0 1 6 0 L 10 0");
  // Drawn from right to left, the hop needs the opposite sweep flag to bulge the same way.
  expect(draw(run.toReversed()).replaceAll("-0", "0")).toBe(
    "M 10 0 L 6 0 L 6 0 A 1 1 0 0 0 4 0 L 0 0",
  );
});

describe("paths for vector output", () => {
  function recorder() {
    const steps: [string, ...unknown[]][] = [];
    const builder: PathBuilder = {
      move: (p) => steps.push(["move", p]),
      line: (p) => steps.push(["line", p]),
      arc: (...arc) => steps.push(["arc", ...arc]),
      // Keeps only the end point, which is all that the ellipse test compares.
      curve: (_c1, _c2, p) => steps.push(["curve", p]),
      close: () => steps.push(["close"]),
    };
    return { steps, builder };
  }

  test.each([
    ["counter-clockwise", { u: 0, v: 1 }, Math.PI],
    ["clockwise", { u: 0, v: -1 }, -Math.PI],
  ])("an arc runs %s through its third point", (_, through, sweep) => {
    const { steps, builder } = recorder();
    arcThroughPoints(builder, [{ u: 1, v: 0 }, { u: -1, v: 0 }, through], false);
    expect(steps).toHaveLength(1);
    // Entry 4 is the sweep, after the name, centre, radius and start angle.
    expect(steps[0]?.[4]).toBeCloseTo(sweep);
  });

  test("a turned ellipse passes the turned ends of its axes", () => {
    const { steps, builder } = recorder();
    ellipsePath(builder, { x: -2, y: -1, w: 4, h: 2 }, 90);
    // The closing step has no point and drops out. Adding 0 below turns -0 into 0, which toEqual
    // tells apart.
    const ends = steps.flatMap(([, p]) => (p ? [p as UvPoint] : []));
    expect(ends.map(({ u, v }) => [Math.round(u), Math.round(v)].map((n) => n + 0))).toEqual([
      [0, 2],
      [-1, 0],
      [0, -2],
      [1, 0],
      [0, 2],
    ]);
  });

  test("a similarity about a point leaves the point in place", () => {
    const [x, y] = applySimilarity(transformAboutPoint(3, 40, 7, -2), 7, -2);
    expect(x).toBeCloseTo(7);
    expect(y).toBeCloseTo(-2);
  });

  // Values that aren't numbers are skipped and 2 is clamped to 1, so both of those rows end up
  // opaque and give undefined.
  test.each([
    [[1, undefined, "x"], undefined],
    [[0.5, 0.5], 0.25],
    [[2], undefined],
    [[0.3333, 1], 0.333],
  ])("the opacities %j give %s", (values, opacity) => {
    expect(combinedOpacity(...values)).toBe(opacity);
  });
});
