// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import {
  beginPlacedText,
  continuesTypingRun,
  endTextInPlace,
  focusedTextField,
  recordTypedEdit,
  resetTypingCoalescing,
} from "./typingRun";

// The last edit is module state, so it is forgotten before each test, and the fields are made
// anew.
beforeEach(() => {
  document.body.innerHTML = `<input id="name"><input id="date" type="date"><textarea id="note">`;
  resetTypingCoalescing();
});

function focus(id: string): Element | null {
  document.getElementById(id)?.focus();
  return focusedTextField();
}

test("letters typed into one field are one run, until something else changes the scene", () => {
  const name = focus("name");
  expect(continuesTypingRun(name, 1)).toBe(false);
  recordTypedEdit(name, 2);
  expect(continuesTypingRun(name, 2)).toBe(true);
  expect(continuesTypingRun(name, 3)).toBe(false);
  expect(continuesTypingRun(focus("note"), 2)).toBe(false);
});

test("an edit outside text fields ends the run", () => {
  const name = focus("name");
  recordTypedEdit(name, 2);
  // A date input is not among the typed input types, so focus("date") gives null and the edit
  // counts as made outside text fields.
  recordTypedEdit(focus("date"), 3);
  expect(continuesTypingRun(name, 3)).toBe(false);
  expect(continuesTypingRun(null, 3)).toBe(false);
});

test("a text belongs to the edit that placed it, also when its field has lost the focus", () => {
  // Asks from inside the callback, because the placed revision counts as the same run only while
  // the text is entered.
  const joins = () => {
    let isJoined = false;
    endTextInPlace(() => {
      isJoined = continuesTypingRun(null, 2);
    });
    return isJoined;
  };
  recordTypedEdit(null, 2);
  // Must come before the reset: it takes revision 2 from the last edit, which the reset forgets.
  beginPlacedText();
  resetTypingCoalescing();
  expect(continuesTypingRun(null, 2)).toBe(false);
  expect(joins()).toBe(true);
  // The first call has used up the placement.
  expect(joins()).toBe(false);
});
