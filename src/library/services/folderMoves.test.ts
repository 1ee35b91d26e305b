/*
 * Checks the making and moving of library folders against the shared library state. A test calls a
 * service, which writes folder lists and item placements to that state, then reads the result back
 * through the model's own lookups. So the tests cover both what is stored and the tree built from
 * it. Refused calls are checked as well, by their return value and in part by the state they
 * leave.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { libraryFolders } from "../model/libraryChoices";
import type { LibraryPartItem } from "../model/libraryFile";
import {
  buildFolderTree,
  elevationPartFolderPath,
  listElevationFolders,
} from "../model/libraryFolders";
import { userElevationPart, userSchematicProduct } from "../model/userLibrary";
import {
  createElevationFolder,
  moveElevationFolder,
  movePartsToFolder,
  moveProductsToFolder,
} from "./folderMoves";
import { emptyLibraryState, libraryState, setLibraryState } from "./libraryState";
import { addUserElevationPart, addUserProduct } from "./userLibraryEditing";

// The state outlives a single test, so a "Stage" folder made in one would otherwise still be
// listed in the next.
beforeEach(() => setLibraryState(emptyLibraryState()));

/**
 * The changes are spread last, so they win over these defaults.
 */
const part = (id: string, changes: Partial<LibraryPartItem> = {}): LibraryPartItem => ({
  id,
  name: id,
  kind: "generic",
  widthIn: 10,
  depthIn: 10,
  heightIn: 2,
  ...changes,
});
const topFolders = () =>
  buildFolderTree(listElevationFolders(libraryState())).map(({ name }) => name);

describe("a new folder", () => {
  // Each row meets one refusal: "  " trims to length 0, "A/B" holds a slash, 61 letters exceed the
  // limit of 60, and "Nowhere" is not a listed folder.
  test.each([
    ["a blank name", [], "  "],
    ["a name with a slash", [], "A/B"],
    ["a name of 61 letters", [], "n".repeat(61)],
    ["a parent that does not exist", ["Nowhere"], "A"],
  ])("is not made for %s", (_name, parent, name) => {
    expect(createElevationFolder(parent, name)).toBeNull();
  });

  test("with the name of one beside it is that one", () => {
    // Names are compared trimmed and without case, and the answer keeps the spelling of the
    // existing folder.
    expect(createElevationFolder([], " racks ")).toEqual(["Racks"]);
    expect(libraryState().layout.createdElevationFolders).toEqual([]);
  });

  test("is offered for new parts", () => {
    createElevationFolder([], "Stage");
    expect(libraryFolders("elevation-parts", libraryState()).categories).toContain("Stage");
  });

  test("shows while it is empty, and brings back a folder that was moved away", () => {
    expect(createElevationFolder([], "Stage")).toEqual(["Stage"]);
    expect(topFolders()).toContain("Stage");
    // Moving a built-in folder puts its old path on the hidden list; making it again takes the
    // path off that list.
    moveElevationFolder(["Mounts"], ["Racks"]);
    expect(topFolders()).not.toContain("Mounts");
    createElevationFolder([], "Mounts");
    expect(topFolders()).toContain("Mounts");
  });
});

test("a built-in folder moves with its parts", () => {
  expect(moveElevationFolder(["Mounts"], ["Racks"])).toBe(true);
  expect(elevationPartFolderPath("chief-xtm1u", libraryState())).toEqual([
    "Racks",
    "Mounts",
    "Chief",
  ]);
  expect(topFolders()).not.toContain("Mounts");
});

test("folders of the user move with those inside them", () => {
  // The order matters: "A" has to be listed before "B" can be made in it.
  for (const [parent, name] of [
    [[], "A"],
    [["A"], "B"],
    [[], "C"],
  ] as [string[], string][]) {
    createElevationFolder(parent, name);
  }
  addUserElevationPart(part("box", { category: ["A", "B"] }));
  expect(moveElevationFolder(["A"], ["C"])).toBe(true);
  // Only the leading ["A"] is exchanged for ["C", "A"], so ["A", "B"] becomes ["C", "A", "B"], and
  // the list keeps its order.
  expect(libraryState().layout.createdElevationFolders).toEqual([
    ["C", "A"],
    ["C", "A", "B"],
    ["C"],
  ]);
  expect(userElevationPart("box", libraryState())?.category).toEqual(["C", "A", "B"]);
});

test.each([
  ["into itself", () => moveElevationFolder(["Racks"], ["Racks"])],
  ["into a folder inside it", () => moveElevationFolder(["Racks"], ["Racks", "Middle Atlantic"])],
  ["to where it is", () => moveElevationFolder(["Racks"], [])],
  ["of parts to the root", () => movePartsToFolder(["box"], [])],
  ["deeper than an item can say", () => movePartsToFolder(["box"], [..."ABCDEFG"])],
])("a move %s is refused", (_name, move) => {
  addUserElevationPart(part("box", { category: ["A"] }));
  const before = libraryState();
  expect(move()).toBe(false);
  // Compares identity, so even a write of equal content would fail here.
  expect(libraryState()).toBe(before);
});

test("products that are moved to the root lie in Other", () => {
  addUserProduct({ id: "a", name: "A", category: ["Audio"], role: "dsp", ports: [] });
  expect(moveProductsToFolder(["a"], [])).toBe(true);
  expect(userSchematicProduct("a", libraryState())?.category).toEqual(["Other"]);
});

test("a part of one manufacturer lies in that manufacturer's folder", () => {
  addUserElevationPart(part("rack", { category: ["Racks"], make: "Middle Atlantic" }));
  expect(elevationPartFolderPath("rack", libraryState())).toEqual(["Racks", "Middle Atlantic"]);
});
