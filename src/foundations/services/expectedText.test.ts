// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { watchExpectedText } from "./expectedText";

beforeEach(() => {
  // The press looks for this role on the target or above it; the button stands outside.
  document.body.innerHTML = `<div role="application"><textarea></textarea></div><button></button>`;
});

const press = (selector: string) =>
  document
    .querySelector(selector)
    ?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));

test("letters after a press with the text tool are meant for a text until something else happens", () => {
  let tool = "text";
  const text = watchExpectedText(() => tool === "text");
  expect(text.isExpected()).toBe(false);
  press("div");
  expect(text.isExpected()).toBe(true);
  tool = "select";
  // The tool is asked at each call, so changing it is enough without another event.
  expect(text.isExpected()).toBe(false);

  tool = "text";
  press("button");
  expect(text.isExpected()).toBe(false);
  press("div");
  const field = document.querySelector("textarea");
  field?.focus();
  // Focus in a text field ends the waiting.
  expect(text.isExpected()).toBe(false);
  press("div");
  field?.blur();
  // The field still had the focus at that press, which therefore only ended the typing; the blur
  // does not bring the waiting back.
  expect(text.isExpected()).toBe(false);
  text.stop();
});
