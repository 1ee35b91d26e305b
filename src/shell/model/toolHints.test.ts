/*
 * Checks that a running calibration, even with zero points picked, decides the foot line before
 * the tool in hand does.
 */
import { expect, test } from "vitest";
import { statusHint } from "./toolHints";

test("calibrating a plan hides the hint of the tool in hand", () => {
  const plan = { activeView: "plan", hasPick: false, planName: "Level 1" } as const;
  expect(statusHint({ ...plan, tool: "measure", calibrationPoints: 0 })).toMatch(/^Calibrate/);
  expect(statusHint({ ...plan, tool: "measure", calibrationPoints: null })).toMatch(/^Measure/);
});
