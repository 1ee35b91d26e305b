import { expect, test } from "vitest";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { placeWaitingLabels } from "./waitingLabels";

const labelled = (id: string, x: number, y: number) => {
  const rect = { x, y, w: 4, h: 4 };
  return { taken: [rect], waitingLabels: [{ id, text: "Box", color: "#000000", box: rect }] };
};

/** The place beside the first box is also the one above the second. */
const components = [labelled("first", 0, 0), labelled("second", 6, -5)];
const away: Box = { x: 500, y: 500, w: 1, h: 1 };
const above: Box = { x: -40, y: 6, w: 80, h: 30 };
const right: Box = { x: 5, y: 0, w: 40, h: 5 };
const elsewhere: Box[] = [
  { x: -40, y: -9, w: 39, h: 14 },
  { x: -1, y: -6, w: 6, h: 5 },
  { x: -40, y: -40, w: 80, h: 33 },
];

/** Where the labels stand, from the middle of their boxes */
function placesAmong(inTheWay: Box[], isDragging = false): string[] {
  const obstacles = [...inTheWay, ...elsewhere].map((box) => [box]);
  return placeWaitingLabels(components, { obstacles, isDragging }, () => 2).map(
    ({ boxes: [label] }, i) => {
      const { x = 0, y = 0 } = components[i]?.taken[0] ?? {};
      if (!label) return "none";
      if (label.y > y + 4) return "above";
      return label.x > x + 4 ? "right" : "elsewhere";
    },
  );
}

test("labels move as soon as something changes where they looked for room", () => {
  expect(placesAmong([away, right])).toEqual(["above", "right"]);
  // Shut in on all sides the first one goes where it meets the least.
  expect(placesAmong([above, right])).toEqual(["right", "right"]);
  expect(placesAmong([above, away])).toEqual(["right", "right"]);
  expect(placesAmong([away, away])).toEqual(["above", "above"]);
});

test("labels wait until the end of a drag before they make way", () => {
  expect(placesAmong([away, away])).toEqual(["above", "above"]);
  expect(placesAmong([above, right], true)).toEqual(["above", "above"]);
  expect(placesAmong([above, right])).toEqual(["right", "right"]);
});
