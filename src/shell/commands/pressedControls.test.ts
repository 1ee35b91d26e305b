// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from "vitest";
import { releasePressedControls } from "./pressedControls";

let stop: () => void;
beforeEach(() => {
  document.body.innerHTML = `
    <button id="row">Display</button>
    <input id="search">
    <select id="size"></select>
    <div role="dialog"><button id="cancel">Cancel</button></div>`;
  // Whether the pointer was used last is kept inside this call, so a new call for each test starts
  // from "no" whatever the test before it has sent.
  stop = releasePressedControls();
});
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
  target?.dispatchEvent(new MouseEvent(type, { detail, bubbles: true }));
  expect(document.activeElement === target).toBe(keepsFocus);
});

test.each([
  ["pointerdown", false],
  ["keydown", true],
])("a list that was opened by %s keeps the focus after a choice: %s", (use, keepsFocus) => {
  const list = document.getElementById("size");
  list?.focus();
  // The first event only sets who used the list last. The change then acts on it: a plain Event
  // has no detail, so after pointerdown the list is blurred, while after keydown it keeps the
  // focus.
  for (const type of [use, "change"]) list?.dispatchEvent(new Event(type, { bubbles: true }));
  expect(document.activeElement === list).toBe(keepsFocus);
});
