/*
 * Checks how folder paths are cleaned and worded for the prompt, and that its example item passes
 * the library schema.
 */
import { expect, test } from "vitest";
import { checkLmlibV2 } from "../../foundations/model/files/schemaChecks.generated";
import { distinctFolderPaths, productPrompt, promptFolderLines } from "./productPrompt";

const folderLines = (...paths: string[]) =>
  promptFolderLines(distinctFolderPaths(paths.map((path) => path.split("/"))));

// " / " splits into two blank names and disappears. One path of three names makes its whole main
// folder be listed line by line.
test.each([
  [[], []],
  [["Racks", " Racks ", " / "], ["- Racks."]],
  [
    ["Audio/DSPs", "Audio", "Audio/Amplifiers", "Audio"],
    ["- Audio, with Amplifiers and DSPs under it."],
  ],
  [["A/1", "A/2", "A/3"], ["- A, with 1, 2, and 3 under it."]],
  [
    ["Audio/Loudspeakers/Ceiling", "Audio", "Audio/DSPs"],
    ["- Audio", "- Audio / DSPs", "- Audio / Loudspeakers / Ceiling"],
  ],
])("the folders %j are told as %j", (paths, lines) => {
  expect(folderLines(...paths)).toEqual(lines);
});

test("many folders are told one by one", () => {
  // One more than the 24 that are still grouped. Counting from 10 keeps the names in order whether
  // they sort as text or as numbers.
  const names = Array.from({ length: 25 }, (_, i) => `Folder ${i + 10}`);
  expect(folderLines(...names)).toEqual([expect.stringContaining("A slash"), ...names]);
});

test("the example that the assistant is shown is as complete as it is asked to be", () => {
  const text = productPrompt([]);
  // The s flag lets the dot cross line breaks. If either marker text changes in the prompt, the
  // example is empty and JSON.parse throws.
  const [, example = ""] = /Example item:\n(.*)\n\nWrite one/s.exec(text) ?? [];
  const file = {
    $schema: "schemas/lmlib-v2.schema.json",
    ...{ lmlib: 2, kind: "schematic-products", name: "Example", units: "inches" },
    items: [JSON.parse(example)],
  };
  expect(checkLmlibV2(file)).toBe(true);
});
