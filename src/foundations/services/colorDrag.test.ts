/*
 * Checks which drags a swatch takes and where the dropped colour is read from. The dragged colour
 * is module state, so it is cleared after each test.
 */
import { afterEach, expect, test } from "vitest";
import { colorDragType } from "../model/editing/dragTypes";
import { acceptsColorDrop, beginColorDrag, droppedColorText, endColorDrag } from "./colorDrag";

afterEach(endColorDrag);

test("a swatch takes colours and texts, never files", () => {
  expect(acceptsColorDrop(["text/plain"])).toBe(true);
  expect(acceptsColorDrop(["Files", "text/plain"])).toBe(false);
  // The swatch's own type is looked at first, so files beside it do not matter.
  expect(acceptsColorDrop(["Files", colorDragType])).toBe(true);
  expect(acceptsColorDrop(["text/html"])).toBe(false);
});

test("a drag whose data cannot be read still brings its colour", () => {
  beginColorDrag("#ff0000");
  const refuse = () => {
    throw new Error("not readable during a drag");
  };
  // No type is offered here: the remembered colour alone decides.
  expect(acceptsColorDrop([])).toBe(true);
  expect(droppedColorText(refuse)).toBe("#ff0000");
  // Readable text wins over the remembered colour, still #ff0000.
  expect(droppedColorText((type) => (type === "text/plain" ? "#00ff00" : ""))).toBe("#00ff00");
});
