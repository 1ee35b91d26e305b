/*
 * Follows the user library through damage, recovery and failed saves. The store functions are
 * called directly on real files for the backup rules, and through the file host where the wording
 * of the reply matters. A fixed clock makes the names of the kept files predictable.
 */
import nodeFs from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import {
  readUserLibraryStore,
  userLibraryPath,
  writeMigrationBackup,
  writeUserLibraryStore,
} from "./userLibraryStore";

const atStart = () => new Date(0);
/**
 * Holds every field that the store fills in, so that what is read back can be compared as a whole.
 */
const store = (name: string) => ({
  format: "lumora-user-libraries",
  version: 1,
  libraries: [{ name }],
  layout: null,
  categoryIcons: null,
  migratedSources: [],
});

test("a damaged library is kept, and the copy before it opens in its place", () => {
  const file = userLibraryPath(temporaryFolder());
  // A library that was never saved is no fault: the data is null and there is no notice.
  expect(readUserLibraryStore(nodeFs, file)).toEqual({ data: null, path: file });
  writeUserLibraryStore(nodeFs, file, store("A"));
  writeUserLibraryStore(nodeFs, file, store("B"));
  nodeFs.writeFileSync(file, "{");

  const keptAt = `${file}.unreadable-1970-01-01T00-00-00-000Z`;
  const { data, notice } = readUserLibraryStore(nodeFs, file, atStart);
  expect(data).toEqual(store("A"));
  expect(notice?.split("\n")).toEqual([
    "The User Library file could not be read, so the backup copy was opened instead.",
    "The unreadable file was kept at:",
    keptAt,
  ]);
  expect(nodeFs.readFileSync(keptAt, "utf8")).toBe("{");
  // The damaged file was moved, not copied. The next write therefore finds no current file, and
  // the backup stays at A even after C is saved, as the last line checks.
  expect(nodeFs.existsSync(file)).toBe(false);

  writeUserLibraryStore(nodeFs, file, store("C"));
  expect(readUserLibraryStore(nodeFs, file).data).toEqual(store("C"));
  expect(JSON.parse(nodeFs.readFileSync(`${file}.bak`, "utf8"))).toEqual(store("A"));
});

test("without a good copy the user is still told where the damaged library went", () => {
  const file = userLibraryPath(temporaryFolder());
  writeUserLibraryStore(nodeFs, file, store("A"));
  // An empty file counts as damaged, unlike an absent one, so the user gets a notice.
  nodeFs.writeFileSync(file, "");
  const { data, notice } = readUserLibraryStore(nodeFs, file);
  expect(data).toBeNull();
  expect(notice).toMatch(/^The User Library file could not be read and there was no good backup\./);
});

test.each<[unknown, string]>([
  ["lmlib-1", "lmlib-1-1970-01-01T00-00-00-000Z.json"],
  ["file://", "localstorage-file-1970-01-01T00-00-00-000Z.json"],
  ["../../evil", "localstorage-..-..-evil-1970-01-01T00-00-00-000Z.json"],
  [null, "localstorage-source-1970-01-01T00-00-00-000Z.json"],
])("older data from %s is kept as %s", (source, name) => {
  const userData = temporaryFolder();
  const path = writeMigrationBackup(nodeFs, userData, { source, text: "as it was", now: atStart });
  expect(path).toBe(join(userData, "libraries", "migrated", name));
  expect(nodeFs.readFileSync(path, "utf8")).toBe("as it was");
});

test("a library that can't be saved says so and names its file", async () => {
  // Makes the write fail as soon as it opens a file, as in a folder without write permission.
  const openSync = () => {
    throw new Error("EACCES: permission denied");
  };
  const { ondrelLibraries, userData } = await startFileHost({ fs: { openSync } });
  const path = userLibraryPath(userData);
  expect(await ondrelLibraries.write(store("A"))).toEqual({
    ok: false,
    path,
    error: "EACCES: permission denied",
  });
  // The shape is checked before the disk is used, so this reply has the sentence about the shape
  // and not the permission error.
  expect(await ondrelLibraries.write({ libraries: "none" } as never)).toEqual({
    ok: false,
    path,
    error: "The User Library data is not in the expected shape.",
  });
});
