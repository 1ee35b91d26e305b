/*
 * Measures small sets of drawn pieces and compares width and height with what the eye would see.
 * Unless a row says otherwise, a piece is 30 by 10 about the origin.
 */
import { expect, test } from "vitest";
import type { Annotation, AnnotationModulePiece } from "../../../foundations/model/scene";
import { pieceExtent } from "./moduleExtents";

function piece(
  annotation: Annotation,
  place: Partial<Omit<AnnotationModulePiece, "annotation">> = {},
): AnnotationModulePiece {
  return { id: "piece", u: 0, v: 0, w: 30, h: 10, ...place, annotation };
}

const box = piece({ annotationType: "rect" });
/**
 * With the third point (3, 9) this lies on a circle about (15, 0) of radius 15, as 12² + 9² = 15².
 * The arc therefore rises to 15, neither the 9 of its points nor the 40 of its box.
 */
const chord = [
  { u: 0, v: 0 },
  { u: 30, v: 0 },
];

test.each<[what: string, pieces: AnnotationModulePiece[], w: number, h: number]>([
  ["a box that was turned upright", [{ ...box, rotationDeg: 90 }], 10, 30],
  [
    "a circle, however it is turned",
    [piece({ annotationType: "ellipse" }, { h: 30, rotationDeg: 45 })],
    30,
    30,
  ],
  ["a level line in a box for the hand", [piece({ annotationType: "line" })], 30, 0.01],
  [
    "a curve that bulges beyond its points",
    [piece({ annotationType: "arc", points: [...chord, { u: 3, v: 9 }] }, { h: 40 })],
    30,
    15,
  ],
  [
    "a body with a wider inscription and a dimension",
    [
      box,
      piece({ annotationType: "text", text: "MIC" }, { w: 60 }),
      piece({ annotationType: "polyline", measure: { kind: "length" } }, { v: -20 }),
    ],
    30,
    10,
  ],
  [
    "a body with a frame that nobody sees",
    [box, piece({ annotationType: "rect", strokeStyle: "none", fillNone: true }, { w: 90 })],
    30,
    10,
  ],
  ["a sign that is nothing but text", [piece({ annotationType: "text" }, { w: 60 })], 60, 10],
])("%s is as large as it looks", (_what, pieces, w, h) => {
  const extent = pieceExtent(pieces);
  // Turning leaves rounding errors, so the match is to two decimals, still fine enough to tell
  // 0.01 from 0.
  expect(extent?.w).toBeCloseTo(w);
  expect(extent?.h).toBeCloseTo(h);
});
