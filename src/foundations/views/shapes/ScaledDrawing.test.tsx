// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { mount } from "../../../../tests/fixtures/mount";
import { frameTransform } from "../../model/canvas/camera";
import { identityCameraFrame } from "../../model/canvas/navigation";
import { ScaledDrawing } from "./ScaledDrawing";

// The redraw after a pause waits for a timer, which the test must be able to run at will.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Holds the scales that the children were drawn with, leaving out repeats, so a render that only
 * moves the picture adds nothing.
 */
const drawnScales: number[] = [];
const at = (zoom: number, x = 0) => (
  <ScaledDrawing transform={frameTransform(identityCameraFrame, { zoom, pan: { x, y: 0 } })}>
    {({ scale }) => {
      if (drawnScales.at(-1) !== scale) drawnScales.push(scale);
      return null;
    }}
  </ScaledDrawing>
);
const placement = () => document.querySelector("svg")?.style.transform.replaceAll(" ", "");

test("the picture follows each step of a zoom and is drawn anew when it pauses", () => {
  const { redraw } = mount(at(0));
  redraw(at(1));
  redraw(at(1, 40));
  expect(placement()).toBe("matrix(1,0,0,1,40,0)");
  redraw(at(1.25, 40));
  redraw(at(1.5, 60));
  expect(placement()).toBe("matrix(1.5,0,0,1.5,60,0)");
  expect(drawnScales).toEqual([0, 1]);
  act(() => void vi.runAllTimers());
  expect(placement()).toBe("matrix(1,0,0,1,0,0)");
  expect(drawnScales).toEqual([0, 1, 1.5]);
});

test("the browser lets go of a picture that is no longer shown", () => {
  const animation = { effect: {}, pause() {} };
  SVGSVGElement.prototype.animate = () => animation as unknown as Animation;
  onTestFinished(() => void Reflect.deleteProperty(SVGSVGElement.prototype, "animate"));
  mount(at(1)).redraw(null);
  expect(animation.effect).toBeNull();
});
