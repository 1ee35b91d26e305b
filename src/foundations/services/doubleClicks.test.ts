// @vitest-environment happy-dom
import { describe, expect, test, vi } from "vitest";
import { countAsFirstPress, holdSecondClicks, isDoubleClick } from "./doubleClicks";

/**
 * With a `detail` of 0 the event brings no click count, so the answer rests on the remembered
 * press.
 */
const press = (timeStamp: number, clientX = 0) => ({ detail: 0, timeStamp, clientX, clientY: 0 });

describe("isDoubleClick", () => {
  test("a second quick press on the same thing, and the third starts anew", () => {
    expect(isDoubleClick(press(1000), "a")).toBe(false);
    expect(isDoubleClick(press(1300, 3), "a")).toBe(true);
    // The pair before has cleared the remembered press, so this one has nothing to be second to,
    // though only 100 ms have passed.
    expect(isDoubleClick(press(1400), "a")).toBe(false);
  });

  test("a press that has ended typing is the first on what lies there", () => {
    countAsFirstPress(press(1000));
    expect(isDoubleClick(press(1300), "next")).toBe(true);
    countAsFirstPress(press(2000));
    // A press without a key fits anything, but 6 px is beyond the tolerance of 5.
    expect(isDoubleClick(press(2300, 6), "beside")).toBe(false);
  });

  // The last press outlives each case, so every case has keys of its own.
  test.each([
    ["something else was pressed between", [press(0), press(100), press(200)], ["a", "b", "a"]],
    ["it came too late", [press(1000), press(1401)], ["c", "c"]],
    ["the pointer moved away", [press(2000), press(2100, 6)], ["d", "d"]],
  ])("not when %s", (_case, presses, keys) => {
    const answers = presses.map((event, index) => isDoubleClick(event, keys[index] ?? ""));
    expect(answers).not.toContain(true);
  });
});

test.each([
  ["steps on once more", () => {}, 2],
  ["leaves the next row alone", () => document.querySelector("button")?.remove(), 1],
])("the second click of a double one %s", (_case, act, clicks) => {
  const stop = holdSecondClicks();
  const onClick = vi.fn(act);
  document.body.innerHTML = "<button>Remove</button><button>Remove</button>";
  document.body.addEventListener("click", onClick);
  for (const detail of [1, 2]) {
    const event = new MouseEvent("click", { detail, bubbles: true, cancelable: true });
    // The button is looked up anew for each click. Once the first is removed, the second click
    // hits the other one and is stopped at the window, before it reaches the body.
    document.querySelector("button")?.dispatchEvent(event);
  }
  expect(onClick).toHaveBeenCalledTimes(clicks);
  document.body.removeEventListener("click", onClick);
  stop();
});
