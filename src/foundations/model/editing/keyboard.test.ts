// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import {
  commandOf,
  isDeleteKey,
  isFormFieldTarget,
  isInteractiveTarget,
  isTextEntryTarget,
  isToggleSelectKey,
  shortcutLabel,
} from "./keyboard";

// Without this the last stubbed platform would stay for the tests below, and with it the choice
// between Cmd and Ctrl.
afterEach(() => vi.unstubAllGlobals());

/**
 * No modifier is held; each case spreads its own keys over this.
 */
const held = { metaKey: false, ctrlKey: false, altKey: false, shiftKey: false };

test.each([
  ["MacIntel", { metaKey: true }, true],
  ["MacIntel", { ctrlKey: true }, false],
  ["Win32", { ctrlKey: true }, true],
  ["Win32", { shiftKey: true }, true],
])("on %s a click with %j toggles: %s", (platform, keys, toggles) => {
  // The user agent is empty, so the platform text alone decides.
  vi.stubGlobal("navigator", { userAgentData: { platform }, userAgent: "" });
  expect(isToggleSelectKey({ ...held, ...keys })).toBe(toggles);
});

test("a command with Backspace does not delete, Shift does no harm", () => {
  // The cast lets shiftKey through, which the parameter type of isDeleteKey leaves out.
  expect(isDeleteKey({ ...held, key: "Delete", shiftKey: true } as never)).toBe(true);
  expect(isDeleteKey({ ...held, key: "Backspace", ctrlKey: true })).toBe(false);
});

// A Latin letter counts by what it types, wherever its key is. Another alphabet's letter counts by
// the key's place, so "я" on KeyZ is Z. A comma is no letter, so its place is not asked.
test.each([
  [{ key: "z", code: "KeyZ" }, "undo"],
  // A German keyboard, which has it elsewhere
  [{ key: "z", code: "KeyY" }, "undo"],
  [{ key: "я", code: "KeyZ" }, "undo"],
  [{ key: "ש", code: "KeyA" }, "selectAll"],
  [{ key: "Я", code: "KeyZ", shiftKey: true }, "redo"],
  // A French one, with a comma where others have M
  [{ key: ",", code: "KeyV" }, null],
  [{ key: "z", code: "KeyZ", altKey: true }, null],
])("with the command key, %o means %s", (press, command) => {
  // Ctrl is the command key here because the platform is not a Mac.
  expect(commandOf({ ...held, ctrlKey: true, ...press })).toBe(command);
});

test("shortcuts are written as the platform writes them", () => {
  const redo = { key: "z", mod: true, shift: true };
  // The second argument sets the platform, so the result does not depend on the machine that runs
  // the test.
  expect(shortcutLabel(redo, true)).toBe("⇧⌘Z");
  expect(shortcutLabel(redo, false)).toBe("Ctrl+Shift+Z");
  expect(shortcutLabel({ key: "Delete" }, true)).toBe("⌦");
});

test.each([
  ["<input>", true, true, true],
  ['<input type="Email">', true, true, true],
  ['<input type="checkbox">', false, false, true],
  ["<textarea></textarea>", true, true, true],
  ["<select></select>", false, true, true],
  ['<div contenteditable="true"></div>', true, true, true],
  ['<a href="#x"></a>', false, false, true],
  ["<a></a>", false, false, false],
  ['<div role="tab"></div>', false, false, true],
  ["<svg></svg>", false, false, false],
])("%s: typing %s, form field %s, own use of Space %s", (html, types, field, interactive) => {
  // Each case replaces the whole body, so the first child is the element under test. A select
  // shows why typing and form field are separate answers: it takes letters and arrows itself but
  // holds no typed text.
  document.body.innerHTML = html;
  const element = document.body.firstElementChild;
  expect(isTextEntryTarget(element)).toBe(types);
  expect(isFormFieldTarget(element)).toBe(field);
  expect(isInteractiveTarget(element)).toBe(interactive);
});
