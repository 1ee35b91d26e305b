// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from "vitest";
import { releasePressedButtons } from "./pressedButtons";

let stop: () => void;
beforeEach(() => {
  document.body.innerHTML = `
    <button id="row">Display</button>
    <input id="search">
    <div role="dialog"><button id="cancel">Cancel</button></div>`;
  stop = releasePressedButtons();
});
// Each call adds its own listeners to the document, so those of one row would still answer the
// events of the next.
afterEach(() => stop());

test.each([
  ["row", "click", 1, false],
  ["row", "dragend", 0, false],
  // Enter and Space click too.
  ["row", "click", 0, true],
  ["search", "click", 1, true],
  ["cancel", "click", 1, true],
])("#%s after %s (%i) keeps the focus: %s", (id, type, detail, keepsFocus) => {
  const target = document.getElementById(id);
  target?.focus();
  // A click with detail 0 is what the keyboard sends, so that row keeps the focus. A dragend
  // counts as the pointer's even with detail 0.
  target?.dispatchEvent(new MouseEvent(type, { detail, bubbles: true }));
  expect(document.activeElement === target).toBe(keepsFocus);
});
