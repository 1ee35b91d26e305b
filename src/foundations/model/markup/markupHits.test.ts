/*
 * Checks the press test for flat markup by changing only the type and the pressed point, so that
 * one set of three points is judged as a path, as a box and as an arc.
 */
import { describe, expect, test } from "vitest";
import { hitTestAnnotation } from "./markupHits";

describe("a press", () => {
  const points = [
    { u: 0, v: 0 },
    { u: 100, v: 0 },
    { u: 100, v: 100 },
  ];
  const item = { x: 10, y: 10, w: 100, h: 100, points };

  // The expected hits put the points at (10, 10), (110, 10) and (110, 110). Their circle has its
  // centre at (60, 60) and a radius of about 70.7, so (60, 131) is 0.3 away from it.
  test.each([
    ["on a run of a polyline", "polyline", [60, 14], true],
    ["inside the box of a polyline, far from its runs", "polyline", [40, 80], false],
    ["inside the box of a polygon", "polygon", [40, 80], true],
    ["just outside a polygon", "polygon", [5, 60], true],
    ["away from everything", "polygon", [0, 60], false],
    ["on an arc, outside its three points", "arc", [60, 131], true],
    ["inside an arc", "arc", [60, 60], false],
  ] as const)("%s", (_, annotationType, [u, v], hits) => {
    expect(hitTestAnnotation({ ...item, annotationType }, { u, v })).toBe(hits);
  });
});
