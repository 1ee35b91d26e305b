/*
 * Crops one small drawing by different frames and checks which numbers move, change sides, stay or
 * drop out. The cases share a vertical height and a horizontal measurement, and narrow the frame
 * from the full bounds. Shapes that need no change come back as the same objects, so identity
 * tells a moved number from one left alone.
 */
import { expect, test } from "vitest";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { withNumbersInSight } from "./numbersInSight";
import type { ViewportContent } from "./viewportContent";

/** A height at u 10, from the floor up to 100: its number stands in the middle, at the left. */
const height: DrawPrimitive = {
  ...{ kind: "dimension", id: "bottom", layer: "DIMENSION", orientation: "vertical" },
  ...{ from: { u: 10, v: 0 }, to: { u: 10, v: 100 }, text: "8'-4\"", heightIn: 2 },
};
/** A measurement along v 40, its number above the line */
const measurement: DrawPrimitive[] = [
  {
    ...{ kind: "polyline", id: "ann-measure-line-m", layer: "ANNOTATION", style: "solid" },
    points: [
      { u: 20, v: 40 },
      { u: 120, v: 40 },
    ],
  },
  {
    ...{ kind: "label", id: "ann-measure-lbl-m", layer: "ANNOTATION", text: "8'-4\"", heightIn: 2 },
    ...{ at: { u: 70, v: 42 }, anchor: "middle" },
  },
];
const bounds = { minU: 0, minV: 0, maxU: 120, maxV: 100 };
const shapes = [height, ...measurement];
const content: ViewportContent = { kind: "shapes", shapes, bounds, plan: null };

/**
 * Pairs shapes by index, which holds only while none is dropped; these have no dimOwner, so all
 * stay.
 */
function numbersIn(printed: Partial<typeof bounds>) {
  const shown = withNumbersInSight(content, { ...bounds, ...printed });
  return shown.kind === "shapes" ? shown.shapes.filter((shape, i) => shape !== shapes[i]) : [];
}

test("a number that a crop cuts off moves along its line into the frame", () => {
  expect(withNumbersInSight(content, bounds)).toBe(content);
  const [moved, ...others] = numbersIn({ minV: 60 });
  // The edge at 60, plus half the text's length and the margin kept free there. The measurement at
  // v 40 is out of the frame and stays as it is.
  expect(moved).toMatchObject({ id: "bottom", textV: expect.closeTo(62.5, 1) });
  expect(others).toEqual([]);
  expect(numbersIn({ maxU: 50 })).toMatchObject([{ at: { u: expect.closeTo(47.5, 1), v: 42 } }]);
});

test("it goes to the other side of its line where that alone is seen, unless a text stands there", () => {
  // The line at u 10 is in the frame but the text left of it is cut, and sliding along v can't
  // help.
  expect(numbersIn({ minU: 9 })).toMatchObject([{ id: "bottom", hasTextAcross: true }]);
  const note: DrawPrimitive = {
    ...{ kind: "label", id: "note", layer: "TEXT", text: "Screen", heightIn: 2 },
    ...{ at: { u: 12, v: 50 }, anchor: "middle" },
  };
  const noted: ViewportContent = { ...content, shapes: [height, note] };
  const shown = withNumbersInSight(noted, { ...bounds, minU: 9 });
  // The note covers the only other place, so the height is returned untouched.
  expect(shown.kind === "shapes" && shown.shapes[0]).toBe(height);
});

test("a line that the frame hardly shows gets no number", () => {
  expect(numbersIn({ minU: 11 })).toEqual([]);
  // Both ends are first pulled in by about the text height, so the line stops near 98, short of
  // the frame.
  expect(numbersIn({ minV: 99 })).toEqual([]);
});

test("a detail tells no height of a thing that stands beside it", () => {
  const box: DrawPrimitive = {
    ...{ kind: "rect", id: "box", componentId: "b", layer: "BOXES", style: "solid" },
    ...{ x: 40, y: 95, w: 10, h: 10 },
  };
  const dimOwner = { kind: "component", id: "b", line: "dim-b" } as const;
  const ofBox = { ...height, dimOwner, witnessTo: { u: 40, v: 100 } };
  const wall: ViewportContent = { ...content, shapes: [box, ofBox] };
  // Looks by id, since a dropped height would shift the indexes.
  const tellsHeight = (printed: Partial<typeof bounds>) => {
    const shown = withNumbersInSight(wall, { ...bounds, ...printed });
    return shown.kind === "shapes" && shown.shapes.some(({ id }) => id === height.id);
  };
  expect(tellsHeight({ maxV: 80 })).toBe(false);
  // The thing is in sight, or the line that leads there.
  expect(tellsHeight({ maxV: 97 })).toBe(true);
  // The box starts at u 40, outside, but the witness from u 10 to 40 at v 100 crosses the frame.
  expect(tellsHeight({ maxU: 30, maxV: 101 })).toBe(true);
});
