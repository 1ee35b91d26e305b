/*
 * Runs wall marking through the real editor store and compares the sides by which conduits leave
 * their boxes. A box turned where it hangs has its conduits change sides, while a box taken along
 * by its marker keeps them.
 */
import { beforeEach, expect, test } from "vitest";
import { add, markWall, plan } from "../../../../tests/fixtures/markedWalls";
import { editorStore } from "../../../store/editorStore";

const store = editorStore.getState;
const sides = () =>
  plan()?.connections.map(({ from, to, fromOffset }) => [from.anchor, to?.anchor, fromOffset]);

beforeEach(() => {
  store().newProject();
  store().setActiveView("plan");
});

/** Above the boxes, seen from below */
const wall = { center: { x: 0, y: 100 }, bearingDeg: 180, width: 300 };

test("conduits run where they ran when a wall turns the boxes that hang on it", () => {
  const [first, second] = [-60, 60].map((u) => add("box-2gang", { view: "plan", u, v: 98 }));
  const between = store().addConnection(first ?? "", second ?? "") ?? "";
  // An offset off the middle shows whether the sign flips with the side: after a half turn 0.5 has
  // to read -0.5.
  store().setConnectionEndOffset(between, "from", 0.5);
  store().endChange();
  store().addStubToPoint(second ?? "", { view: "plan", u: 120, v: 98 });
  expect(sides()).toEqual([
    ["right", "left", 0.5],
    ["right", undefined, undefined],
  ]);
  markWall(wall);
  expect(plan()?.components.map(({ rotationDeg }) => rotationDeg)).toEqual([180, 180]);
  expect(sides()).toEqual([
    ["left", "right", -0.5],
    ["left", undefined, undefined],
  ]);
});

test("conduits turn with the boxes that a marker takes along", () => {
  const [first, second] = [-60, 60].map((u) => add("box-2gang", { view: "plan", u, v: 98 }));
  const { tagId } = markWall(wall);
  store().addConnection(first ?? "", second ?? "");
  const before = sides();
  // Has to be on before the bearing changes, or the boxes would not go along.
  store().updatePlanWallTag(tagId, { moveItemsWithTag: true });
  store().updatePlanWallTag(tagId, { bearingDeg: 270 });
  expect(plan()?.components.map(({ rotationDeg }) => rotationDeg)).toEqual([-90, -90]);
  // Boxes carried farther than the 18 inches of a wall's pull count as moved, so their anchors
  // stay.
  expect(sides()).toEqual(before);
});
