/*
 * Checks how shapesToPieces turns drawn shapes into styles and piece strings. A table of cases
 * covers lines, boxes, arcs and shapes that give nothing, and a separate test reads text pieces
 * back to check where the lines stand.
 */
import { expect, test } from "vitest";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { shapesToPieces } from "./markPieces";
import { readTextPiece } from "./pdfVector";

/** Ten units of the background for an inch of the plan */
const transform = { scale: 0.1, rotationDeg: 0, originX: 0, originY: 0 };
const base = { id: "mark", layer: "ANNOTATION" } as const;
/**
 * At ten units an inch this becomes 100 by 40 in the expected paths.
 */
const box = { x: 0, y: 0, w: 10, h: 4 };
const points = [
  { u: 0, v: 0 },
  { u: 10, v: 0 },
];

// Each case holds a name, the shape, its one expected style and a pattern for the piece, whose
// leading 0 is the index of that style. Widths and dashes are expected in points, so a stroke of 2
// pixels gives 1.5. The corner radius of 9 is cut to half the height, 2, hence the start at M20 0.
test.each<[string, DrawPrimitive, object | undefined, RegExp]>([
  [
    "a dashed line",
    { ...base, kind: "polyline", points, style: "dashed", stroke: "#f00", strokeWidth: 2 },
    { stroke: "#ff0000", width: 1.5, dash: [5.25, 3] },
    /^0 M0 0L100 0$/,
  ],
  [
    "a see-through outline",
    { ...base, kind: "rect", ...box, stroke: "#11223380", strokeWidth: 1 },
    { stroke: "#112233", width: 0.75, strokeOpacity: 0.502 },
    /^0 M0 0L100 0L100 40L0 40Z$/,
  ],
  [
    "a box with fully round ends",
    { ...base, kind: "rect", ...box, cornerRadius: 9, style: "none", fill: "#fff" },
    { fill: "#ffffff" },
    /^0 M20 0L80 0C91 0 100 9 100 20L100 20C/,
  ],
  [
    "half a circle in two curves",
    { ...base, kind: "polyline", points: [...points, { u: 5, v: 5 }], arc: true },
    { stroke: "#111827", width: 0.98 },
    /^0 M0 0C[^C]* 50 50C[^C]* 100 0$/,
  ],
  ["an invisible box", { ...base, kind: "rect", ...box, style: "none" }, undefined, /^$/],
  ["a mere target", { ...base, kind: "rect", ...box, hitOnly: true }, undefined, /^$/],
  ["a single point", { ...base, kind: "polygon", points: [{ u: 0, v: 0 }] }, undefined, /^$/],
])("%s", (_, primitive, style, piece) => {
  const set = shapesToPieces([primitive], transform);
  if (style) expect(set.styles).toEqual([style]);
  // No pieces join to an empty string, which is what /^$/ matches.
  expect(set.pieces.join()).toMatch(piece);
});

test("two centred lines stand round their anchor, level on a turned background", () => {
  const label = {
    ...base,
    kind: "label",
    text: "Rack\nroom",
    at: { u: 0, v: 0 },
    anchor: "middle",
    heightIn: 100,
  } as const;
  // The size is 100 / 0.1 = 1000. The baselines lie 1150 apart, evenly about the anchor and then
  // 350 lower: 575 - 350 = 225 and -575 - 350 = -925.
  const [first, second] = shapesToPieces([label], transform).pieces.map(readTextPiece);
  expect(first).toMatchObject({ str: "Rack", y: 225, size: 1000, rot: 0 });
  // A precision of -1 allows a difference of just under 5 units.
  expect(first?.x).toBeCloseTo(-textWidth("Rack", 1000) / 2, -1);
  expect(second).toMatchObject({ str: "room", y: -925 });
  const [turned] = shapesToPieces([label], { ...transform, rotationDeg: 30 }).pieces;
  expect(readTextPiece(turned ?? "").rot).toBe(-30);
});
