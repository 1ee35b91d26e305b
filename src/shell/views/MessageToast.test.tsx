// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import { editorStore } from "../../store/editorStore";
import { MessageToast } from "./MessageToast";

/**
 * A set with the same text still reaches the store's subscribers, so this can also say a message
 * again.
 */
const say = (userMessage: string) => act(() => editorStore.setState({ userMessage }));
const shown = () => document.querySelector('[role="status"]')?.textContent;
const wait = (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1000));

/**
 * React makes its enter and leave events out of pointerover and pointerout, so the tests send
 * those two.
 */
function point(type: string): void {
  const toast = document.querySelector('[role="status"] > *');
  act(() => void toast?.dispatchEvent(new PointerEvent(type, { bubbles: true })));
}

beforeEach(() => {
  vi.useFakeTimers();
  editorStore.getState().newProject();
  mount(<MessageToast />);
});
afterEach(() => void vi.useRealTimers());

// "Placed." has 7 characters and stays 3420 ms, so it is still there when the next comes. That one
// has 73 and stays 7380 ms: in sight after 5 s, gone after 9.
test("a message goes by itself, a long one later; the next one takes its place", () => {
  say("Placed.");
  wait(3);
  say("Select the rack where this item will be installed, then add the RU panel.");
  wait(5);
  expect(shown()).toMatch(/^Select the rack/);
  wait(4);
  expect(shown()).toBe("");
});

// Said again after 3 s, it has 3420 ms anew and goes between the sixth and the seventh second.
test("a message that is said again stays for its whole time again", () => {
  say("Placed.");
  wait(3);
  say("Placed.");
  wait(3);
  expect(shown()).toBe("Placed.");
  wait(1);
  expect(shown()).toBe("");
});

test("a message stays under the pointer, and goes with a press", () => {
  say("Placed.");
  point("pointerover");
  wait(60);
  expect(shown()).toBe("Placed.");
  point("pointerout");
  wait(5);
  expect(shown()).toBe("");

  say("Add a rack first.");
  point("pointerdown");
  expect(shown()).toBe("");
});

// Its 49 characters would give it 5940 ms; gone after one second, it was cut short.
test("whoever works on, or turns to another drawing, soon has the message out of the way", () => {
  const { setProjectName, setActiveView } = editorStore.getState();
  for (const goOn of [() => setProjectName("Hall"), () => setActiveView("plan")]) {
    say("What you copied can be pasted on schematics only.");
    act(goOn);
    expect(shown()).toMatch(/^What you copied/);
    wait(1);
    expect(shown()).toBe("");
  }
});
