/*
 * Checks both ends of the step rule: 7 * 8 = 56, and a plain 1.
 */
import { expect, test } from "vitest";
import { nudgeStep, schematicNudgeSteps } from "./nudging";

test("a nudge is a grid step with snapping on, and longer with Shift", () => {
  expect(nudgeStep(schematicNudgeSteps, true, true)).toBe(56);
  expect(nudgeStep(schematicNudgeSteps, false, false)).toBe(1);
});
