/*
 * Exercises the edits of the user's libraries against the real library state, which the editing
 * calls and the checks share. Each test seeds products and parts through the adding calls, runs
 * one or two edits, then reads the result back by kind and id. Links between a product and its
 * part run both ways, so several tests change one kind and check the other.
 */
import { beforeEach, expect, test } from "vitest";
import type { LibraryPartItem, LibraryProductItem } from "../model/libraryFile";
import {
  emptyLibraryLayout,
  ownItems,
  userElevationPart,
  userSchematicProduct,
} from "../model/userLibrary";
import { emptyLibraryState, libraryState, onLibraryChange, setLibraryState } from "./libraryState";
import {
  addUserElevationPart,
  addUserProduct,
  deleteUserItem,
  deleteUserItems,
  linkModuleToProduct,
  propagateComponentDepth,
  saveProductToUserLibrary,
  updateUserElevationPart,
  updateUserSchematicProduct,
} from "./userLibraryEditing";

// The state outlives a test, so without this reset items of an earlier one would still be found by
// id.
beforeEach(() => setLibraryState(emptyLibraryState()));

/**
 * It has no depth unless a test gives one, whereas a part starts at 10; linking compares depths
 * only when the product has one.
 */
const product = (id: string, changes: Partial<LibraryProductItem> = {}): LibraryProductItem => ({
  id,
  name: id,
  category: ["Audio"],
  role: "dsp",
  ports: [],
  ...changes,
});
const part = (id: string, changes: Partial<LibraryPartItem> = {}): LibraryPartItem => ({
  id,
  name: id,
  kind: "generic",
  widthIn: 10,
  depthIn: 10,
  heightIn: 2,
  ...changes,
});

/** Runs a change and tells whether the views were told of it. */
function heardChange(change: () => void): boolean {
  // Listens only while the change runs, so the seeding before it doesn't count.
  let heard = false;
  const stop = onLibraryChange(() => {
    heard = true;
  });
  change();
  stop();
  return heard;
}

// Adding filters the old "a" out and appends the new one: a, then a b, then b a.
test("an item with a known id takes the place of the old one, at the end", () => {
  for (const id of ["a", "b", "a"]) addUserProduct(product(id));
  expect(ownItems("schematic-products", libraryState()).map(({ id }) => id)).toEqual(["b", "a"]);
});

test.each([
  ["a new item without a name", () => addUserProduct(product("b", { name: "" }))],
  ["a depth that no library file may hold", () => updateUserElevationPart("a", { depthIn: 500 })],
  ["an item that is not there", () => updateUserElevationPart("b", { depthIn: 5 })],
  ["a built-in product", () => deleteUserItem("crestron-cp4n", "schematic-products")],
  ["a built-in part", () => deleteUserItem("ma-bgr-2527", "elevation-parts")],
])("%s is refused, and the libraries stay as they were", (_name, change) => {
  // Seeding both kinds matters: the first add of a kind creates its library before the item is
  // checked, so even a refused add would replace the list. Part "a" must also exist for the depth
  // of 500 to be what is refused.
  addUserProduct(product("a"));
  addUserElevationPart(part("a"));
  const before = libraryState().libraries;
  let answer = true;
  const heard = heardChange(() => {
    // Starts as true, so that false can only come from the change.
    answer = change();
  });
  expect([answer, heard]).toEqual([false, false]);
  // Compares identity: a refused change must leave the very same list, not an equal copy.
  expect(libraryState().libraries).toBe(before);
});

test("an update removes what it names without a value", () => {
  addUserProduct(product("a", { moduleId: "m" }));
  expect(updateUserSchematicProduct("a", { moduleId: undefined, depthIn: 4 })).toBe(true);
  expect(userSchematicProduct("a", libraryState())).toEqual(product("a", { depthIn: 4 }));
});

test("deleting takes the twin along, and frees partners and places", () => {
  addUserProduct(product("twin", { moduleId: "twin" }));
  addUserProduct(product("other", { moduleId: "twin" }));
  addUserElevationPart(part("twin", { schematicId: "twin" }));
  setLibraryState({
    layout: { ...emptyLibraryLayout(), schematic: { twin: ["X"], other: ["Y"] } },
  });
  // " twin " is trimmed, the empty id dropped and "gone" matches nothing. The count is 1 because
  // the product removed along with the part isn't counted.
  expect(deleteUserItems([" twin ", "", "gone"], "elevation-parts")).toBe(1);
  expect(ownItems("elevation-parts", libraryState())).toEqual([]);
  expect(ownItems("schematic-products", libraryState())).toEqual([product("other")]);
  expect(libraryState().layout.schematic).toEqual({ other: ["Y"] });
});

// Product "box" shares the deleted part's id but links to "face", so it is no twin.
test("what only has the id of a deleted item stays", () => {
  addUserProduct(product("box", { moduleId: "face" }));
  addUserElevationPart(part("face", { schematicId: "box" }));
  addUserElevationPart(part("box"));
  deleteUserItem("box", "elevation-parts");
  expect(userSchematicProduct("box", libraryState())?.moduleId).toBe("face");
});

// The saved product names no part; the link comes from the stored one. 10.0005 differs from 10 by
// 0.0005, within the tolerance of 0.001, so the part keeps 10.
test.each([
  [12, 12],
  [10.0005, 10],
])("a product saved %s in deep gives its part a depth of %s in", (depth, expected) => {
  addUserElevationPart(part("face"));
  addUserProduct(product("a", { moduleId: "face", depthIn: 10 }));
  expect(saveProductToUserLibrary(product("a", { depthIn: depth }))).toBe(true);
  expect(userSchematicProduct("a", libraryState())?.moduleId).toBe("face");
  expect(userElevationPart("face", libraryState())?.depthIn).toBe(expected);
});

test("linking asks for the depth that both keep, and frees earlier partners", () => {
  addUserElevationPart(part("face", { schematicId: "old" }));
  addUserProduct(product("old", { moduleId: "face" }));
  addUserProduct(product("new", { depthIn: 12 }));
  const link = { moduleId: "face", productId: "new" };
  // Depths of 10 and 12 differ and no side is chosen, so nothing is linked yet.
  expect(linkModuleToProduct(link)).toMatchObject({ reason: "depth", moduleDepth: 10 });
  expect(linkModuleToProduct({ ...link, keepSide: "schematic" })).toEqual({ ok: true });
  expect(userElevationPart("face", libraryState())).toMatchObject({
    schematicId: "new",
    depthIn: 12,
  });
  expect(userSchematicProduct("new", libraryState())).toMatchObject({
    moduleId: "face",
    depthIn: 12,
  });
  expect(userSchematicProduct("old", libraryState())).not.toHaveProperty("moduleId");
});

// The component is 7 deep. With Acme it matches the stored part, which goes from 10 to 7; with
// Zeta only the id agrees, so 10 stays.
test.each([
  ["Acme", 7],
  ["Zeta", 10],
])("a part of %s under the id of Acme's one: its new depth counts there, or not", (make, depth) => {
  addUserElevationPart(part("shelf", { make: "Acme" }));
  const placement = { type: "absolute", pos: { x: 0, y: 0, z: 0 } } as const;
  const component = { id: "c", kind: "generic", size: { w: 10, d: 7, h: 2 }, placement } as const;
  propagateComponentDepth({ ...component, partId: "shelf", make, model: "shelf" });
  expect(userElevationPart("shelf", libraryState())?.depthIn).toBe(depth);
});
