// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { readLeftAsideWidth } from "./ResizableLeftAside";

// Of 900 px the share is 360, which cuts the stored 500; of 300 px it is 120, so the lower limit
// of 180 holds.
test.each([
  [null, 1600, 224],
  ["wide", 1600, 224],
  ["500", 1600, 420],
  ["500", 900, 360],
  ["100", 300, 180],
  ["250.6", 1600, 251],
])("a stored %s in a window of %i px gives %i", (stored, windowWidth, width) => {
  localStorage.clear();
  if (stored !== null) localStorage.setItem("ondrel.ui.leftAsideWidth.v1", stored);
  window.innerWidth = windowWidth;
  expect(readLeftAsideWidth()).toBe(width);
});
