/*
 * Checks the listing against a real temporary folder, and the rules for extensions and typed paths
 * against tables of cases.
 */
import { mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../../tests/fixtures/temporaryFolder";
import { listFolder, typedPath, withExtension } from "./folderListing";

test("folders stand before files, numbers in their order, and other files stay out", async () => {
  const folder = temporaryFolder();
  for (const name of ["Zoo", "halls"]) mkdirSync(join(folder, name));
  // Sorted as plain text, "Hall 10" would come before "Hall 2". The capital ending must still pass
  // the filter, and the hidden file must stay out although its ending fits.
  for (const name of ["Hall 10.lumo", "Hall 2.LUMO", "notes.txt", ".hidden.lumo"]) {
    writeFileSync(join(folder, name), "");
  }
  symlinkSync(join(folder, "Zoo"), join(folder, "link to Zoo"));
  // The target is missing, so the link can't be looked at; it must still be listed, as a file.
  symlinkSync(join(folder, "nowhere"), join(folder, "broken.lumo"));
  const projects = { name: "Lumora projects", extensions: ["lumo", "krn"] };
  const { entries, parent } = await listFolder(folder, projects);
  expect(entries.map(({ name }) => name)).toEqual([
    "halls",
    "link to Zoo",
    "Zoo",
    "broken.lumo",
    "Hall 2.LUMO",
    "Hall 10.lumo",
  ]);
  expect(parent).toBe(join(folder, ".."));
  expect(await listFolder(join(folder, "gone"))).toMatchObject({
    entries: [],
    error: "This folder does not exist.",
  });
});

// The ".2" of "Hall v1.2" is no extension of the filter, so one is added.
test.each([
  ["Hall", "Hall.lumo"],
  ["Hall.", "Hall.lumo"],
  ["Hall.LUMO", "Hall.LUMO"],
  ["Hall v1.2", "Hall v1.2.lumo"],
])("%s is saved as %s", (name, saved) => {
  expect(withExtension(name, { name: "Project", extensions: ["lumo"] })).toBe(saved);
});

// "~" means the home folder only when it stands alone or before a slash.
test.each([
  ["Hall.lumo", "/work/Hall.lumo"],
  ["../Hall.lumo", "/Hall.lumo"],
  ["/tmp/Hall.lumo", "/tmp/Hall.lumo"],
  ["~", "/home/ada"],
  ["~/Hall.lumo", "/home/ada/Hall.lumo"],
  ["~Hall.lumo", "/work/~Hall.lumo"],
])("typed into /work, %s means %s", (text, path) => {
  expect(typedPath(text, "/work", "/home/ada")).toBe(path);
});
