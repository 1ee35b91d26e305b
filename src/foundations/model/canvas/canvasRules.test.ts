/*
 * Checks the rule that drag direction sets for marquee selection, the arithmetic of nudge steps
 * and the cursors chosen for handle directions, all with small literal inputs.
 */
import { expect, test } from "vitest";
import {
  marqueeFromDrag,
  marqueeHits,
  nudgeStep,
  resizeCursorForAngle,
  schematicNudgeSteps,
} from "./canvasRules";

test("a marquee to the right takes what it holds, one to the left what it touches", () => {
  const items = [
    { id: "inside", x: 0, y: 0, w: 10, h: 10 },
    { id: "crossing", x: 5, y: 5, w: 10, h: 10 },
    { id: "beside", x: 10, y: 0, w: 5, h: 5 },
  ];
  expect(marqueeHits(items, marqueeFromDrag(0, 0, 10, 10))).toEqual(["inside"]);
  // The box at 5 to 15 crosses the marquee; the one starting at x 10 only shares its edge, which
  // is no overlap.
  expect(marqueeHits(items, marqueeFromDrag(10, 10, 0, 0))).toEqual(["inside", "crossing"]);
});

test("nudge steps and cursors", () => {
  expect(nudgeStep(schematicNudgeSteps, true, true)).toBe(56);
  expect(nudgeStep(schematicNudgeSteps, false, false)).toBe(1);
  expect([1, -1].map((dy) => resizeCursorForAngle(1, dy))).toEqual(["nwse-resize", "nesw-resize"]);
  expect(resizeCursorForAngle(0, 1)).toBe("ns-resize");
});
