// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from "vitest";
import { makeGridSnapper } from "../model/geometry/gridRounding";
import { type PastePlane, pasteOffsetAtPointer, registerPasteTarget } from "./pasteTargets";

const unregister: (() => void)[] = [];

/** Two canvases side by side; each counts from its own left edge. */
beforeEach(() => {
  document.body.innerHTML = `<div id="left"><p></p></div><div id="right"></div>`;
  addCanvas("left", "schematic", 0);
  addCanvas("right", "sheet", 500);
});
afterEach(() => {
  // `splice(0)` empties the list as it hands out its entries, so the next test starts without old
  // readers.
  for (const remove of unregister.splice(0)) remove();
});

function addCanvas(id: string, plane: PastePlane, offset: number) {
  const element = document.getElementById(id);
  // The right canvas starts at 500, so a pointer at 514 is at 14 on its page.
  const toPage = (x: number, y: number) => ({ x: x - offset, y });
  const reading = { element, toPage, plane, pageId: `${plane}-1`, snap: makeGridSnapper(7) };
  unregister.push(registerPasteTarget(() => reading));
}

function movePointer(selector: string, clientX: number, clientY: number) {
  const event = new MouseEvent("pointermove", { clientX, clientY, bubbles: true });
  document.querySelector(selector)?.dispatchEvent(event);
}

test("pasted items land under the pointer, on the grid of that canvas", () => {
  movePointer("#left p", 101, 20);
  // The pointer at (101, 20) snaps to (98, 21) on the grid of 7; less the anchor (8, 1), that
  // leaves (90, 20).
  expect(pasteOffsetAtPointer({ plane: "schematic" }, { x: 8, y: 1 })).toEqual({ dx: 90, dy: 20 });
  // The item that lay there was cut.
  document.querySelector("#left p")?.remove();
  // The path kept from the last move still holds the canvas itself, so no new move is needed.
  expect(pasteOffsetAtPointer({ plane: "schematic" }, { x: 8, y: 1 })).toEqual({ dx: 90, dy: 20 });
  movePointer("#right", 514, 7);
  expect(pasteOffsetAtPointer({ plane: "sheet" }, { x: 0, y: 0 })).toEqual({ dx: 14, dy: 7 });
});

test("another surface, another page or no pointer give no place", () => {
  movePointer("#left", 10, 10);
  // The sheet is registered and shown, but its element is not in the pointer's path.
  expect(pasteOffsetAtPointer({ plane: "sheet" }, { x: 0, y: 0 })).toBeNull();
  const otherPage = { plane: "schematic", pageId: "schematic-2" } as const;
  // The surface fits and the pointer is over it; the page id alone rules it out.
  expect(pasteOffsetAtPointer(otherPage, { x: 0, y: 0 })).toBeNull();
  // Losing the window's focus forgets the pointer, so even the canvas it was over gives no place.
  window.dispatchEvent(new Event("blur"));
  expect(pasteOffsetAtPointer({ plane: "schematic" }, { x: 0, y: 0 })).toBeNull();
});
