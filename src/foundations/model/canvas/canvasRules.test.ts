import { describe, expect, test } from "vitest";
import {
  isDoubleClick,
  marqueeFromDrag,
  marqueeHits,
  nudgeStep,
  resizeCursorForAngle,
  schematicNudgeSteps,
} from "./canvasRules";

const press = (timeStamp: number, clientX = 0) => ({ detail: 0, timeStamp, clientX, clientY: 0 });

describe("isDoubleClick", () => {
  test("a second quick press on the same thing, and the third starts anew", () => {
    expect(isDoubleClick(press(1000), "a")).toBe(false);
    expect(isDoubleClick(press(1300, 3), "a")).toBe(true);
    expect(isDoubleClick(press(1400), "a")).toBe(false);
  });

  test.each([
    ["something else was pressed between", [press(0), press(100), press(200)], ["a", "b", "a"]],
    ["it came too late", [press(1000), press(1401)], ["c", "c"]],
    ["the pointer moved away", [press(2000), press(2100, 6)], ["d", "d"]],
  ])("not when %s", (_case, presses, keys) => {
    const answers = presses.map((event, index) => isDoubleClick(event, keys[index] ?? ""));
    expect(answers).not.toContain(true);
  });
});

test("a marquee to the right takes what it holds, one to the left what it touches", () => {
  const items = [
    { id: "inside", x: 0, y: 0, w: 10, h: 10 },
    { id: "crossing", x: 5, y: 5, w: 10, h: 10 },
    { id: "beside", x: 10, y: 0, w: 5, h: 5 },
  ];
  expect(marqueeHits(items, marqueeFromDrag(0, 0, 10, 10))).toEqual(["inside"]);
  expect(marqueeHits(items, marqueeFromDrag(10, 10, 0, 0))).toEqual(["inside", "crossing"]);
});

test("nudge steps and cursors", () => {
  expect(nudgeStep(schematicNudgeSteps, true, true)).toBe(56);
  expect(nudgeStep(schematicNudgeSteps, false, false)).toBe(1);
  expect([1, -1].map((dy) => resizeCursorForAngle(1, dy))).toEqual(["nwse-resize", "nesw-resize"]);
  expect(resizeCursorForAngle(0, 1)).toBe("ns-resize");
});
