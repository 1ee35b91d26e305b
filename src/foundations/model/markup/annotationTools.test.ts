/*
 * Checks which tool a key press chooses and which shortcut a tool shows. Presses are built as
 * plain objects, so layouts other than the Latin one can be tried without a browser.
 */
import { expect, test } from "vitest";
import {
  annotationTools,
  drawingToolForKey,
  drawingToolShortcutLabel,
  measureToolForKey,
} from "./annotationTools";

/**
 * The modifiers are spread last, so a case can replace the code derived from the key: "a" gives
 * "KeyA" unless the case says "KeyQ".
 */
function press(key: string, modifiers: { shiftKey?: true; ctrlKey?: true; code?: string } = {}) {
  const none = { metaKey: false, ctrlKey: false, altKey: false, shiftKey: false };
  return { ...none, key, code: `Key${key.toUpperCase()}`, ...modifiers };
}

test.each([
  ["p", {}, "annPolyline"],
  ["P", { shiftKey: true }, "annPolygon"],
  ["S", { shiftKey: true }, undefined],
  ["c", { ctrlKey: true }, undefined],
  // The layout types "a" where others have Q.
  ["a", { code: "KeyQ" }, "annArrow"],
  // A Cyrillic layout: the place of the key decides.
  ["ф", { code: "KeyA" }, "annArrow"],
] as const)("the key %s %j chooses %s", (key, modifiers, tool) => {
  expect(drawingToolForKey(press(key, modifiers))).toBe(tool);
});

test("M measures a length, Shift+M an area", () => {
  expect(measureToolForKey(press("m"))).toBe("measure");
  expect(measureToolForKey(press("M", { shiftKey: true }))).toBe("measureArea");
});

test("every markup tool tells a key of its own", () => {
  const labels = annotationTools.map(({ id }) => drawingToolShortcutLabel(id, false));
  // A set drops duplicates, so two tools with the same label, or two without one, would make it
  // smaller.
  expect(new Set(labels).size).toBe(annotationTools.length);
  expect(drawingToolShortcutLabel("annCallout", true)).toBe("⇧C");
  expect(drawingToolShortcutLabel("annCallout", false)).toBe("Shift+C");
});
