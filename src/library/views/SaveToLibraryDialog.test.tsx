// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { chooseOption, control, mount, press, typeText } from "../../../tests/fixtures/mount";
import { type LibraryDetails, missingLibraryFields } from "../model/libraryChoices";
import type { LibraryKind } from "../model/libraryFile";
import { emptyLibraryState, libraryState, setLibraryState } from "../services/libraryState";
import { SaveToLibraryDialog } from "./SaveToLibraryDialog";

/**
 * Holds no blank field, so each test blanks just the details it wants the dialog to ask for.
 */
const complete = { name: "X-1", manufacturer: "Acme", category: "Racks", subcategory: "Shelves" };

// The library state outlives a test; a folder created in one would otherwise still be offered in
// the next.
beforeEach(() => setLibraryState(emptyLibraryState()));

/**
 * The missing fields come from the real missingLibraryFields, so these tests cover that rule
 * together with the dialog. The returned mock shows what was saved.
 */
function open(kind: LibraryKind, details: Partial<LibraryDetails>) {
  const initial = { ...complete, ...details };
  const onSave = vi.fn();
  const missing = missingLibraryFields(initial);
  mount(
    <SaveToLibraryDialog
      {...{ kind, initial, missing, onSave }}
      nameLabel="Name"
      onCancel={() => {}}
    />,
  );
  return onSave;
}

const type = (field: string, text: string) => typeText(control<HTMLInputElement>(field), text);
const message = () => document.querySelector('[role="alert"]')?.textContent;

test("only what is missing is asked for, and Enter saves", () => {
  // A manufacturer of one space counts as missing, just as an empty one does.
  const onSave = open("schematic-products", { manufacturer: " " });
  expect(document.querySelectorAll("input, select")).toHaveLength(1);
  press("Save");
  expect(message()).toBe("Fill in every field.");
  type("Manufacturer", " Brevik ");
  act(() => {
    // The event has to bubble, because React listens at the root of the tree and not on the input
    // itself.
    const enter = new KeyboardEvent("keydown", { key: "Enter", bubbles: true });
    control("Manufacturer").dispatchEvent(enter);
  });
  expect(onSave).toHaveBeenCalledWith({ ...complete, manufacturer: "Brevik" });
});

test("a part that lies in a folder stays there without a question", () => {
  // With a folder given, the empty sub-category is not asked for, so the name is the only field
  // left.
  const filed = { category: "Racks", subcategory: "", folder: ["Racks"] };
  const onSave = open("elevation-parts", { ...filed, name: "" });
  expect(document.querySelectorAll("input, select")).toHaveLength(1);
  type("Name", "X-2");
  press("Save");
  expect(onSave).toHaveBeenCalledWith({ ...complete, ...filed, name: "X-2" });
});

test("a part is filed in a folder, also in one that is made for it", () => {
  const onSave = open("elevation-parts", { subcategory: "" });
  // Category "Racks" without a sub-category leads to the path of one folder, which is known and
  // therefore preselected.
  expect(control<HTMLSelectElement>("Folder").value).toBe("Racks");
  chooseOption("Folder", "");
  press("Save");
  expect(message()).toBe("Choose a folder.");
  chooseOption("Folder", "__new__");
  chooseOption("Parent folder", "Mounts");
  type("New folder", "A/B");
  press("Save");
  expect(message()).toBe("Enter a folder name without slashes.");
  type("New folder", "Truss");
  press("Save");
  // One entry only: the refused name "A/B" left no folder behind.
  expect(libraryState().layout.createdElevationFolders).toEqual([["Mounts", "Truss"]]);
  const folder = ["Mounts", "Truss"];
  const filed = { category: "Mounts", subcategory: "Truss", folder };
  expect(onSave).toHaveBeenCalledWith({ ...complete, ...filed });
});

test("a product can open a new category", () => {
  const onSave = open("schematic-products", { category: "", subcategory: "" });
  chooseOption("Category", "__new__");
  type("New category", "Stage");
  // A category that is only being named has no sub-categories to list, so this field is a text
  // input at once.
  type("Sub-category", "Boxes");
  press("Save");
  expect(onSave).toHaveBeenCalledWith({ ...complete, category: "Stage", subcategory: "Boxes" });
});
