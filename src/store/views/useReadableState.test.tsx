// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import { commitScene } from "../commit";
import { type EditorStore, editorStore } from "../editorStore";
import { useReadableState } from "./useReadableState";

const store = editorStore.getState;

/**
 * Serves both as the selector under test and as the measure of what is true now.
 */
function leftOf({ scene }: EditorStore): string {
  const placement = scene.components[0]?.placement;
  return placement?.type === "absolute" ? `at ${placement.pos.x}` : "nowhere";
}

function Place() {
  return useReadableState(leftOf);
}

test("what is told of a drag follows no faster than one reads, and is true when it pauses or ends", () => {
  vi.useFakeTimers();
  // Runs even when an expectation fails, so the fake clock can't reach other tests.
  onTestFinished(() => void vi.useRealTimers());
  store().newProject();
  commitScene(editorStore.setState, store, "front", ({ components }) => {
    const placement = { type: "absolute", pos: { x: 0, y: 0, z: 40 } } as const;
    components.push({ id: "box", kind: "gang", size: { w: 4, h: 4, d: 2 }, placement });
  });
  mount(<Place />);
  const isTrue = () => document.body.textContent === leftOf(store());
  const dragBy = (du: number) => {
    act(() => store().dragBy("box", { view: "elevation", du, dv: 0 }));
    return isTrue();
  };

  act(() => store().beginChange());
  // The first step is shown at once. The second comes within the same 100 ms, so the text lags
  // behind the store.
  expect([dragBy(1), dragBy(2)]).toEqual([true, false]);
  // No further step comes; the timer that the second one started brings the text up to date.
  act(() => void vi.advanceTimersByTime(100));
  expect(isTrue()).toBe(true);
  expect(dragBy(3)).toBe(false);
  // The end of a drag is shown without waiting, though no time has passed since the last step.
  act(() => store().endChange());
  expect(isTrue()).toBe(true);
});
