/*
 * Checks how a wall tag maps places between plan and elevation, which area it frames, and how its
 * arrow and texts come out. The placement tests spread their changes over copies of one level wall
 * through the origin, so no case alters the input of the next.
 */
import { expect, test } from "vitest";
import {
  elevationToPlan,
  isBubbleInWay,
  planToElevation,
  tagArrowPoints,
  tagBounds,
  tagLabels,
  tagViewBox,
} from "./wallTagGeometry";

const tag = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 120 };

test.each([
  { name: "with the bubble above the wall", change: {}, onPlan: { x: -10, y: 5 } },
  {
    name: "with the bubble below the wall",
    change: { bubbleOffset: { x: 0, y: -60 } },
    onPlan: { x: 10, y: -5 },
  },
  {
    name: "in a view that was turned",
    change: { viewRotationDeg: 90 },
    onPlan: { x: -5, y: -10 },
  },
])("$name, plan and elevation agree on a place", ({ change, onPlan }) => {
  // The viewer's right is the wall's left with the bubble above, so (10, 5) lands at (-10, 5); a
  // view turned by 90 takes that on to (-5, -10).
  const turned = { ...tag, ...change };
  const there = elevationToPlan(turned, { x: 10, y: 5 });
  expect(there.x).toBeCloseTo(onPlan.x);
  expect(there.y).toBeCloseTo(onPlan.y);
  const back = planToElevation(turned, there);
  expect(back.x).toBeCloseTo(10);
  expect(back.y).toBeCloseTo(5);
});

test("an elevation looks at what lies on the bubble's side, and the tag's frame takes it in", () => {
  const below = { ...tag, depth: 100, bubbleOffset: { x: 0, y: -60 } };
  expect(tagViewBox(below).corners.map(({ y }) => y)).toEqual([0, 0, -100, -100]);
  // The bubble reaches down to -60 - 35.16 = -95.16 only, so the depth of 100 sets minV.
  expect(tagBounds(below)).toMatchObject({ minU: -60, maxU: 60, minV: -100, maxV: 0 });
});

// The bubble stands 60 off and reaches 35.16 towards the wall: 60 < 30 + 35.16 holds, 60 < 20 +
// 35.16 doesn't. Shifted 40 along the wall, it clears the middle, as 40 exceeds its radius of
// 22.5.
test.each([
  [{}, 30, true],
  [{}, 20, false],
  [{ bubbleOffset: { x: 40, y: -60 } }, 30, false],
  [{ bubbleOffset: { x: 0, y: -60 } }, 30, true],
  [{ bearingDeg: 90 }, 30, true],
])(
  "whether the bubble of %j and its arrow reach to %i inches before the wall",
  (change, way, is) => {
    expect(isBubbleInWay({ ...tag, ...change }, way)).toBe(is);
  },
);

test("the arrow head stands on the bubble and points at the wall", () => {
  const arrow = { center: { x: 0, y: 0 }, radius: 16, direction: { x: 1, y: 0 } };
  expect(tagArrowPoints(arrow)).toBe("25,0 16,6.5 16,-6.5");
});

test.each([
  [{ label: "B" }, "C", { top: "B", bottom: "--" }],
  // A text that the user emptied does not bring the old one back.
  [{ labelTop: "  ", label: "B" }, "C", { top: "A", bottom: "--" }],
  [{ labelBottom: " A-101 " }, "C", { top: "C", bottom: "A-101" }],
])("the bubble of %j on elevation %s reads %j", (texts, elevationTag, read) => {
  expect(tagLabels(texts, elevationTag)).toEqual(read);
});
