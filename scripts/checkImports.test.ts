/*
 * Checks the import rules on short texts and hand-made records, without reading the tree from
 * disk. The first part covers how imports are found in a text, the second how the records are
 * judged. As the two functions share just the record of from, to and `typeOnly`, each can be
 * tested alone.
 */
import { describe, expect, test } from "vitest";
import { findForbiddenImports, importsOf } from "./checkImports";

/**
 * Stands in for the search on disk. `../b` seen from `src/x/a.ts` is already joined to `src/b`,
 * and no ending is added.
 */
const asWritten = (path: string) => path;

describe("importsOf", () => {
  test("finds imports, re-exports and late imports, and tells types from values", () => {
    // The first import runs over two lines, and the last line holds the word in a string, which
    // must not count.
    const text = [
      'import { a,\n  b } from "../b";',
      'import type { C } from "../c";',
      'import { type D } from "../d";',
      'export { e } from "../e";',
      'import "./look.css";',
      'const later = await import("../later");',
      'const text = "import nothing";',
    ].join("\n");
    const found = importsOf("src/x/a.ts", text, asWritten);
    expect(found.map(({ to, typeOnly }) => [to, typeOnly])).toEqual([
      ["src/b", false],
      ["src/c", true],
      ["src/d", true],
      ["src/e", false],
      ["src/x/look.css", false],
      ["src/later", false],
    ]);
  });
});

describe("findForbiddenImports", () => {
  test.each([
    [
      "src/foundations/model/text/lengths.ts",
      "src/store/editorStore.ts",
      "foundations imports nothing",
    ],
    ["src/sheets/model/sheetBook.ts", "src/sheets/views/SheetPalette.tsx", "lower ones"],
    [
      "src/physical/model/solver/placements.ts",
      "src/schematic/model/devices/deviceCopies.ts",
      "only those before it",
    ],
    [
      "src/plates/views/PlatePanel.tsx",
      "src/plates/actions/plateActions.ts",
      "Only editorStore.ts",
    ],
    ["host/main.ts", "src/store/commit.ts", "only src/foundations/model"],
    ["src/shell/main.tsx", "host/hostState.ts", "never imports host"],
    ["host/windows/mainWindow.ts", "electron", "know their platform"],
  ])("refuses %s importing %s", (from, to, sentence) => {
    const problems = findForbiddenImports([{ from, to, typeOnly: false }]);
    // A few words of the sentence are enough to tell which rule spoke. The lines are joined
    // because one import may break several rules.
    expect(problems.join("\n")).toContain(sentence);
  });

  test("lets a slice name the store's type, and a view call the store", () => {
    // The slice stands below the store, so its import passes for being a type; the view stands
    // above and may import the value.
    const store = "src/store/editorStore.ts";
    expect(
      findForbiddenImports([
        { from: "src/plates/actions/plateActions.ts", to: store, typeOnly: true },
        { from: "src/plates/views/PlatePanel.tsx", to: store, typeOnly: false },
      ]),
    ).toEqual([]);
  });

  test("names the files of a cycle", () => {
    const file = (name: string) => `src/foundations/model/${name}.ts`;
    const problems = findForbiddenImports([
      { from: file("a"), to: file("b"), typeOnly: false },
      { from: file("b"), to: file("a"), typeOnly: false },
    ]);
    // The search starts at `a`, the first importer, and closes there. Starting from `b` later adds
    // no second line, since `b` is done by then.
    expect(problems).toEqual([
      `${file("a")} > ${file("b")} > ${file("a")}: No cycles between files.`,
    ]);
  });
});
