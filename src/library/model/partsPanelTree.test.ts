/*
 * Plays through what a user does to the parts library and checks the tree that results. Each test
 * changes the shared library state through the services and then has the tree built afresh from
 * it, so a folder fetched before a change does not show that change.
 */
import { beforeEach, expect, test } from "vitest";
import { createElevationFolder, moveElevationFolder } from "../services/folderMoves";
import { emptyLibraryState, libraryState, setLibraryState } from "../services/libraryState";
import { addUserElevationPart } from "../services/userLibraryEditing";
import type { FolderPath } from "./libraryFolders";
import { type PartsFolder, partsPanelTree } from "./partsPanelTree";

// The state outlives a test; without this, a folder moved in one would still be moved in the next.
beforeEach(() => setLibraryState(emptyLibraryState()));

function addPart(id: string, category: FolderPath) {
  const size = { widthIn: 4, depthIn: 2, heightIn: 3 };
  addUserElevationPart({ id, name: id, kind: "generic", category, ...size });
}

/**
 * Compares names exactly, so it also checks the spelling that the tree settled on. A missing level
 * gives undefined instead of throwing.
 */
function folder(...path: FolderPath): PartsFolder | undefined {
  const [top, ...names] = path;
  const found = partsPanelTree(libraryState()).find(({ name }) => name === top);
  return names.reduce<PartsFolder | undefined>(
    (parent, name) => parent?.children.find((child) => child.name === name),
    found,
  );
}

const counts = (folders: readonly PartsFolder[] = []) =>
  Object.fromEntries(folders.map(({ name, partCount }) => [name, partCount]));

test("a built-in folder that was moved stands behind those that were there", () => {
  const before = partsPanelTree(libraryState());
  expect(before).toHaveLength(10);
  expect(counts(before)).toMatchObject({
    ...{ Backboxes: 5, Electrical: 2, Mounts: 5, Racks: 11, "Wall Boxes": 5 },
  });
  moveElevationFolder(["Mounts"], ["Racks"]);
  expect(partsPanelTree(libraryState())).toHaveLength(9);
  // Compared as entries because toEqual ignores the order of keys in an object, and the order is
  // the point here.
  expect(Object.entries(counts(folder("Racks")?.children))).toEqual([
    ["Middle Atlantic", 7],
    ["Mounts", 5],
  ]);
  const chief = folder("Racks", "Mounts", "Chief");
  const models = ["XTM1U", "LTM1U", "MTM1U", "AS3LD", "LSM1U"];
  expect(chief?.parts.map(({ model }) => model)).toEqual(models);
});

test("a part filed in a folder that was moved away brings that folder back", () => {
  moveElevationFolder(["Mounts"], ["Racks"]);
  addPart("clamp", ["Mounts", "Chief"]);
  expect(folder("Mounts", "Chief")?.parts.map(({ id }) => id)).toEqual(["clamp"]);
});

// The built-in spelling `Racks` wins over `racks`, and `Shelves` over `shelves` because it came
// first.
test("folders whose names differ only in case are one", () => {
  addPart("shelf", ["racks", "Shelves"]);
  addPart("drawer", ["Racks", "shelves"]);
  expect(folder("Racks", "Shelves")?.parts.map(({ id }) => id)).toEqual(["shelf", "drawer"]);
  expect(partsPanelTree(libraryState())).toHaveLength(10);
});

test("an empty folder that the user has made shows", () => {
  createElevationFolder([], "Stage");
  expect(folder("Stage")).toMatchObject({ partCount: 0, isBuiltIn: false });
});
