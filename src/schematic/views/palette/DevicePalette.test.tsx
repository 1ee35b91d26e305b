// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { control, mount, press, pressKey, typeText } from "../../../../tests/fixtures/mount";
import { userSchematicProduct } from "../../../library/model/userLibrary";
import {
  emptyLibraryState,
  libraryState,
  setLibraryState,
} from "../../../library/services/libraryState";
import { addUserElevationPart, addUserProduct } from "../../../library/services/userLibraryEditing";
import { editorStore } from "../../../store/editorStore";
import { DevicePalette } from "./DevicePalette";

// The order matters: storage and library are emptied first, then the products are added, and the
// palette is mounted last so that its first render has them.
beforeEach(() => {
  localStorage.clear();
  setLibraryState(emptyLibraryState());
  // Both products share folder and role, so they differ just in id, name and jacks.
  const product = { name: "Acme X-1", category: ["Stage", "Boxes"], role: "dsp" };
  const jack = { id: "in", name: "In", signal: "audio", format: "analog-audio" };
  addUserProduct({ id: "acme-x1", ...product, ports: [{ ...jack, direction: "in" }] });
  // The name after the spread replaces the shared one. With no ports, this product must not show
  // up in the palette.
  addUserProduct({ id: "note", ...product, name: "Acme Note", ports: [] });
  mount(<DevicePalette />);
});

/** What tells it from a product of the catalogue stands in its second line. */
const ownRow = "Acme X-1Yours";
const search = (text: string) => typeText(control<HTMLInputElement>("Search products…"), text);
/**
 * Product rows can be dragged and folders can't, which is how the two are told apart here.
 */
const rows = () =>
  [...document.querySelectorAll("[draggable]")].map((row) => row.textContent?.trim());

/**
 * Opens the menu and returns its entries, leaving it open so that a test can go on to press one of
 * them.
 */
function menuOf(name: string): (string | null)[] {
  const event = new MouseEvent("contextmenu", { bubbles: true, cancelable: true });
  act(() => control(name).dispatchEvent(event));
  return [...document.querySelectorAll('[role="menuitem"]')].map((entry) => entry.textContent);
}

test("a search forgives blanks, hyphens and case, and leaves the open folders open", () => {
  // A folder's name and its count run together in the text. The count is 1 although two products
  // lie in the folder, since the one without ports is left out.
  press("Stage1");
  press("Boxes1");
  expect(rows()).toEqual([ownRow]);
  // The words are also in another order than in the name.
  search("X1 ACME");
  expect(rows()).toEqual([ownRow]);
  search("acme note");
  expect(document.body.textContent).toContain("No products match.");
  // The search must not have closed the folders that were opened before it.
  search("");
  expect(rows()).toEqual([ownRow]);
});

test("Enter on the product that is chosen places it", () => {
  editorStore.getState().newProject("Hall");
  const devices = () => editorStore.getState().scene.schematic?.devices.length ?? 0;
  search("acme");
  // The first press just chooses the product, so the count stays 0; each press after it places one
  // more.
  press(ownRow);
  expect(devices()).toBe(0);
  press(ownRow);
  expect(devices()).toBe(1);
  press(ownRow);
  expect(devices()).toBe(2);
});

test("Enter in the search chooses the first product found, and again places it", () => {
  editorStore.getState().newProject("Hall");
  search("acme");
  pressKey(control("Search products…"), "Enter");
  expect(editorStore.getState().selectedPaletteProductId).toBe("acme-x1");
  // Clicks whatever has the focus. It places the product because Enter has moved the focus from
  // the search field to the row.
  act(() => (document.activeElement as HTMLElement).click());
  expect(editorStore.getState().scene.schematic?.devices).toHaveLength(1);
});

test("a click shows the product, and only the user's own can be linked or deleted", () => {
  search("acme");
  press(ownRow);
  expect(editorStore.getState().selectedPaletteProductId).toBe("acme-x1");
  expect(menuOf(ownRow)).toEqual(["Link", "Move", "Delete"]);
  // A product of the catalogue, in contrast to the user's own above.
  search("crestron cp4n");
  expect(menuOf(rows()[0] ?? "")).toEqual(["Move"]);
});

test("a product is linked by typing until one part is left, and Enter", () => {
  // Both names begin with "Box", so typing "box" leaves two parts.
  for (const id of ["front", "side"]) {
    const size = { widthIn: 19, heightIn: 3.5, depthIn: 10 };
    act(() => {
      addUserElevationPart({ id, name: `Box ${id}`, kind: "generic", ...size });
    });
  }
  search("acme x-1");
  menuOf(ownRow);
  press("Link");
  const field = control<HTMLInputElement>("Search the user library");
  const enter = () => new KeyboardEvent("keydown", { key: "Enter", bubbles: true });
  // With two parts left Enter must link nothing, so moduleId stays undefined. "box side" leaves
  // one, and Enter links it.
  for (const [typed, partId] of [
    ["box", undefined],
    ["box side", "side"],
  ] as const) {
    typeText(field, typed);
    act(() => field.dispatchEvent(enter()));
    expect(userSchematicProduct("acme-x1", libraryState())?.moduleId).toBe(partId);
  }
});
