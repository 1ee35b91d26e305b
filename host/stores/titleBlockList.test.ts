/*
 * Exercises the title-block list on real files in temporary folders. It covers which lists are
 * refused, how reading falls back to the backup when the current file is damaged, and that a file
 * which can't be understood is set aside instead of lost.
 */
import nodeFs from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import {
  acceptableTitleBlockLibrary,
  readTitleBlockLibrary,
  writeTitleBlockLibrary,
} from "./titleBlockList";

const template = (id: string) => ({ id, name: `Company ${id}`, lines: [] });
const list = (...templates: unknown[]) => ({ version: 1, templates });

// The numeric rows sit just past a limit: an id of 121 characters where 120 are allowed, and 201
// templates where 200 are.
test.each([
  ["another version", { ...list(template("a")), version: 2 }],
  ["no list", { version: 1, templates: "a" }],
  ["a template without a name", list({ id: "a", name: " " })],
  ["a template without an id", list({ id: "", name: "A" })],
  ["an id too long", list(template("a".repeat(121)))],
  ["one id twice", list(template("a"), template("a"))],
  ["201 templates", list(...Array.from({ length: 201 }, (_, index) => template(`${index}`)))],
])("a list with %s is refused and leaves the stored one alone", (_fault, value) => {
  const file = join(temporaryFolder(), "title-blocks.json");
  writeTitleBlockLibrary(nodeFs, file, list(template("good")));
  expect(() => writeTitleBlockLibrary(nodeFs, file, value)).toThrow(
    "The title block list is not in the expected shape.",
  );
  // The good list was stored first, so this shows that the refusal came before the file was
  // touched.
  expect(readTitleBlockLibrary(nodeFs, file)).toEqual(list(template("good")));
});

test("a damaged list falls back to the good one before it, which survives the next write", () => {
  const file = join(temporaryFolder(), "title-blocks.json");
  const older = list(template("a"));
  writeTitleBlockLibrary(nodeFs, file, older);
  // The second write turns the first list into the backup, which is what the reads below fall back
  // to.
  writeTitleBlockLibrary(nodeFs, file, list(template("a"), template("b")));
  for (const damage of ["{ damaged", ""]) {
    nodeFs.writeFileSync(file, damage);
    expect(readTitleBlockLibrary(nodeFs, file)).toEqual(older);
    // The read has already moved the damaged file aside, so this write finds no current list that
    // could replace the backup. That is why the second round still gets the older list and not the
    // one with c.
    writeTitleBlockLibrary(nodeFs, file, list(template("c")));
  }
  // A field that the list does not know is dropped, not refused.
  expect(acceptableTitleBlockLibrary({ ...older, more: 1 })).toEqual(older);
});

test("a list that only a newer version understands is kept beside the next one", () => {
  const folder = temporaryFolder();
  const file = join(folder, "title-blocks.json");
  const newer = JSON.stringify({ ...list(template("a")), version: 2 });
  nodeFs.writeFileSync(file, newer);
  // Version 2 is not accepted and there is no backup, so the answer is null. This read is also
  // what moves the file aside under a name with "unreadable" in it.
  expect(readTitleBlockLibrary(nodeFs, file)).toBeNull();
  writeTitleBlockLibrary(nodeFs, file, list(template("b")));
  const kept = nodeFs.readdirSync(folder).find((name) => name.includes("unreadable")) ?? "";
  expect(nodeFs.readFileSync(join(folder, kept), "utf8")).toBe(newer);
});
