/*
 * Takes projects through serializeProject and parseProjectFile and checks the text that is
 * written, the records that come back and the sentence with which unusable text is refused. The
 * first group saves a scene built by smallProject, frozen so that a save cannot change it
 * unnoticed. The second writes a bare file by hand, so that one field at a time can be wrong, old
 * or too new. The table at the end covers the names of downloads.
 */
import { describe, expect, test } from "vitest";
import { drawnScene } from "../../../tests/fixtures/drawnScene";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { downloadProjectFileName } from "../../foundations/model/files/projectFileNames";
import type { PdfVector, PlanDocument, Scene } from "../../foundations/model/scene";
import { addBlankPlanDocument, planVersions } from "../../physical/model/plans/planDocuments";
import { ensureWallElevations } from "../../physical/model/walls/wallElevations";
import {
  addSchematicPage,
  normalizeSchematicPages,
} from "../../schematic/model/pages/schematicPages";
import { defaultSheetBook } from "../../sheets/model/sheetBook";
import { readScene } from "./loadedScene";
import { parseProjectFile, serializeProject } from "./projectFile";

/**
 * Fills in the elevations, the schematic page and a plan before saving, so that the lists of the
 * loaded scene can be compared with these one to one.
 */
function smallProject(): Scene {
  const scene = drawnScene("plan", [], { projectName: "Hall", sheet: defaultSheetBook("Hall") });
  ensureWallElevations(scene);
  normalizeSchematicPages(scene);
  addBlankPlanDocument(scene);
  return scene;
}

/**
 * A style names f1 and a piece names img1, but nothing names the font "unused", so a save must
 * drop it. The font data AAEC and the image prefix stand here once each, which lets a test count
 * their copies in the file.
 */
const vector: PdfVector = {
  format: 1,
  unitsPerPt: 10,
  pageIndex: 0,
  width: 7920,
  height: 6120,
  styles: [{ fill: "#000000", font: "f1" }, {}],
  pieces: ["0 T 10 10 100 0 0 Room 101", "1 I 0 0 50 50 0 img1"],
  fonts: { f1: "AAEC", unused: "AAAA" },
  images: { img1: "data:image/png;base64,AAAA" },
};

/**
 * Changes the scene in place. The background is set before the second version is appended, because
 * the test expects the older and the current version both to carry it.
 */
function withPdfBackgrounds(scene: Scene): PlanDocument {
  const plan = scene.planDocuments?.[0] as PlanDocument;
  const place = { scale: 1, rotationDeg: 0, originX: 0, originY: 0 };
  plan.underlay = {
    kind: "pdfVector",
    pdfVector: vector,
    transform: place,
    opacity: 0.45,
    visible: true,
    locked: true,
  };
  planVersions.append(plan);
  return plan;
}

/**
 * A write to a frozen object throws in module code, so a save that touched its input would fail
 * the test. Each object is frozen before its parts are visited, so shared records and cycles end
 * the recursion.
 */
function deepFreeze<T>(value: T): T {
  if (typeof value !== "object" || value === null || Object.isFrozen(value)) return value;
  Object.freeze(value);
  for (const part of Object.values(value)) deepFreeze(part);
  return value;
}

describe("a saved project", () => {
  test("begins with its format, and comes back as it was", () => {
    const scene = smallProject();
    // This becomes the second page and the open one, which the check on index 1 below relies on.
    addSchematicPage(scene, { name: "Rack" });
    const text = serializeProject(deepFreeze(scene));
    expect(text).toMatch(/^\{\n {2}"format": "kestrin",\n {2}"version": 16,\n {2}"savedAt": "/);

    // Some editors put a byte order mark in front.
    const { scene: loaded, fileVersion } = parseProjectFile(`\uFEFF${text}`);
    expect(fileVersion).toBe(16);
    expect(loaded.schematicDocuments).toEqual(scene.schematicDocuments);
    expect(loaded.planDocuments).toEqual(scene.planDocuments);
    expect(loaded.wallElevations).toEqual(scene.wallElevations);
    expect(loaded.sheet).toEqual(scene.sheet);
    // One record under two keys: an edit of the open page must reach the list.
    expect(loaded.schematic).toBe(loaded.schematicDocuments?.[1]);
    expect(loaded.components).toBe(loaded.wallElevations?.[0]?.components);
    expect(loaded.planUnderlay).toBe(loaded.planDocuments?.[0]?.underlay);
    // Reading a loaded scene once more must change nothing. It reads a copy, since a change made
    // in place would otherwise show on both sides of the comparison.
    expect(readScene(copyRecords(loaded))).toEqual(loaded);
  });

  test("holds fonts, pictures and the shown background once, and only what is used", () => {
    const scene = smallProject();
    withPdfBackgrounds(scene);
    const text = serializeProject(deepFreeze(scene));
    // A text that occurs n times splits into n + 1 parts, so 2 means a single copy.
    expect(text.split("AAEC")).toHaveLength(2);
    expect(text.split("data:image/png")).toHaveLength(2);
    expect(text).not.toContain("unused");
    // The plan itself and its older version; the current version takes it from the plan.
    expect(text.split("Room 101")).toHaveLength(3);

    const { fonts, images } = vector;
    const used = { ...vector, fonts: { f1: fonts?.f1 }, images };
    const plan = parseProjectFile(text).scene.planDocuments?.[0];
    // toMatchObject passes over extra keys; that the second font is gone is shown by the text
    // check above.
    expect(plan?.underlay).toMatchObject({ kind: "pdfVector", pdfVector: used });
    // The current version was written without its pdfVector and must get it back from the plan.
    expect(plan?.versions.map((version) => version.underlay)).toEqual([
      plan?.underlay,
      plan?.underlay,
    ]);
  });
});

describe("a file that is no project of ours", () => {
  const scene = { components: [], connections: [] };
  // Later fields replace the defaults: file({ version: 0 }) keeps a valid format and scene, and
  // only its version is wrong.
  const file = (fields: object) =>
    JSON.stringify({ format: "kestrin", version: 16, scene, ...fields });
  const tooOld = "This file uses an older project format. Lumora does not open it.";
  const foreign = "This file is not a Lumora project.";
  const damaged = "This project file is damaged. Lumora could not read it.";
  // Text of this depth can be read, but not be written again.
  const endless = "[".repeat(9000) + "]".repeat(9000);
  // Fits the error for a newer file that cannot be read, "saved with", and not the warning for one
  // that opens, "saved by".
  const newer = /^This project was saved with a newer Lumora \(project format v17\)/;

  // The cut at 40 characters falls right after the key "scene", before its colon. The deep list is
  // put into the finished text, because JSON.stringify would already fail on it here.
  test.each([
    ["an empty file", "", /not valid JSON/],
    ["half a file", file({}).slice(0, 40), /not valid JSON/],
    ["a list", "[]", foreign],
    ["another format", file({ format: "other" }), foreign],
    ["no scene", file({ scene: [] }), foreign],
    ["version 0", file({ version: 0 }), tooOld],
    ["version 3.5", file({ version: 3.5 }), tooOld],
    ["a version in words", file({ version: "16" }), tooOld],
    ["no components", file({ scene: {} }), "Invalid project file: components must be an array."],
    ["a newer file without them", file({ version: 17, scene: {} }), newer],
    [
      "one nested without end",
      file({ scene: { ...scene, wall: "?" } }).replace('"?"', endless),
      damaged,
    ],
  ])("%s is refused in one sentence", (_name, text, message) => {
    expect(() => parseProjectFile(text)).toThrow(message);
  });

  test("a text stays whole, however long it is", () => {
    // These are 500,000 characters, and the blank at the end must survive too.
    const projectName = "Hall ".repeat(100_000);
    expect(parseProjectFile(file({ scene: { ...scene, projectName } })).scene).toMatchObject({
      projectName,
    });
  });

  // The upgrade runs each step from the file's version up to 15, so all three versions pass step
  // 10, which rewrites the signals.
  test.each([1, 5, 10])("one of format %i opens, with its signals in today's terms", (version) => {
    const ports = [
      { id: "sch-1-p1", name: "Left", direction: "in", family: "mic", connector: "xlr" },
    ];
    const schematic = {
      id: "schem-1",
      devices: [{ id: "sch-1", role: "mixer", label: "M", ports }],
    };
    const text = file({ version, scene: { ...scene, schematic, schematicDocuments: [schematic] } });
    // The family "mic" becomes the signal "audio" in the format "analog-audio", while the
    // connector keeps its name.
    expect(parseProjectFile(text).scene.schematic?.devices[0]?.ports).toEqual([
      {
        id: "sch-1-p1",
        name: "Left",
        direction: "in",
        signal: "audio",
        format: "analog-audio",
        connector: "xlr",
      },
    ]);
  });

  test("a newer one opens with a warning", () => {
    // Version 17 is above 16, so no migration runs and the scene is read directly.
    const { fileVersion, newerVersionWarning } = parseProjectFile(file({ version: 17 }));
    expect(fileVersion).toBe(17);
    expect(newerVersionWarning).toMatch(/\(project format v17\)\. This version reads format v16,/);
  });
});

// An ending .krn or .lumo gives way to .lumo, but the dot in a.b becomes an underscore. A name
// with nothing left but separators falls back to lumora.
test.each([
  ["Hall.krn", "Hall.lumo"],
  ["my proj.lumo", "my_proj.lumo"],
  ["a.b", "a_b.lumo"],
  ["///", "lumora.lumo"],
  ["__", "lumora.lumo"],
])("a download called %s is saved as %s", (typed, name) => {
  expect(downloadProjectFileName(typed)).toBe(name);
});
