/*
 * Checks picking the user's own items by manufacturer and folder, on a shared library state that
 * is emptied and filled with the same three products before each test.
 */
import { beforeEach, expect, test } from "vitest";
import { emptyLibraryState, libraryState, setLibraryState } from "../services/libraryState";
import { addUserProduct } from "../services/userLibraryEditing";
import { inventoryNames, isEverythingPicked, pickedItems } from "./userInventory";

const kind = "schematic-products";

beforeEach(() => {
  setLibraryState(emptyLibraryState());
  const add = (id: string, category: string[], manufacturer?: string) =>
    addUserProduct({ id, name: id, category, role: "dsp", ports: [], manufacturer });
  add("dsp", ["Audio", "DSP", "acme"], "Acme");
  // Without a manufacturer of its own, this one gets "Acme" from its folder path, so picking Acme
  // finds it too.
  add("speaker", ["Audio", "Loudspeakers", "Ceiling", "Acme"]);
  add("display", ["Video"], "Brevik");
});

test("manufacturers and folders are offered once, the manufacturer's own folder not at all", () => {
  expect(inventoryNames(kind, libraryState())).toEqual({
    manufacturers: ["Acme", "Brevik"],
    categories: ["Audio", "Ceiling", "DSP", "Loudspeakers", "Video"],
  });
});

// Names in one list widen the choice, but the two lists narrow each other: Acme with Video picks
// nothing, since the only product in Video is Brevik's. Two empty lists pick nothing.
test.each([
  [[], [], []],
  [["Acme"], [], ["dsp", "speaker"]],
  [[], ["Video", "DSP"], ["dsp", "display"]],
  [["Acme"], ["Video"], []],
  [["Acme"], ["Video", "Ceiling"], ["speaker"]],
])("the manufacturers %j and folders %j pick %j", (manufacturers, categories, ids) => {
  const items = pickedItems(kind, { manufacturers, categories }, libraryState());
  expect(items.map(({ id }) => id)).toEqual(ids);
});

test("all names together are everything", () => {
  const all = inventoryNames(kind, libraryState());
  expect(isEverythingPicked(all, all)).toBe(true);
  expect(isEverythingPicked(all, { ...all, categories: [] })).toBe(false);
  expect(pickedItems(kind, all, libraryState())).toHaveLength(3);
});
