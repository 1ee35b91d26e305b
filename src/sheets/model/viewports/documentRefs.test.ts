/*
 * Checks how drawings are captioned and how the viewports that show them are found and labelled.
 * Each test builds a partial scene or list of entries and compares the texts or ids that come
 * back. The casts hide absent fields from the type checker, so a function that starts to read
 * another field needs it added here.
 */
import { expect, test } from "vitest";
import type { Scene, SheetTable } from "../../../foundations/model/scene";
import {
  cableScheduleSources,
  documentCaption,
  type ShownOnEntry,
  shownOnEntryLabel,
  viewportsShowingDocument,
} from "./documentRefs";

const scene = {
  planDocuments: [
    { id: "one", name: "Level 1" },
    { id: "two", name: "Level 1" },
    { id: "roof", name: "Roof" },
  ],
} as Scene;

test("a drawing has its name only beside others of its kind, and a number beside namesakes", () => {
  const refs = ["one", "two", "roof"].map((id) => ({ kind: "plan", id }) as const);
  const captions = refs.map((ref) => documentCaption(scene, ref, refs));
  expect(captions).toEqual(["Level 1 1", "Level 1 2", "Roof"]);
  // Alone of its kind, a drawing gets the label of the kind, and its own name is not used.
  const [first] = refs;
  expect(first && documentCaption(scene, first, [first])).toBe("Plan");
});

test("a cable schedule leads only to those of its pages that are still there", () => {
  const schematicDocuments = ["riser", "rack"].map((id) => ({ id, name: id }));
  const project = { schematicDocuments } as Scene;
  const cableSchedule = { schematicDocumentIds: ["deleted", "rack"] };
  const table = { type: "cableSchedule", cableSchedule } as SheetTable;
  expect(cableScheduleSources(project, table)).toEqual([{ kind: "schematic", id: "rack" }]);
});

test("sheets that show a drawing twice name the viewports too", () => {
  const entry = (sheetTitle: string, tag: string): ShownOnEntry => {
    // All entries share one page id, so two of them count as the same sheet, and their equal
    // titles bring in the tag.
    return { pageId: "p", sheetNumber: "AV101", sheetTitle, viewportId: tag, title: "PLAN", tag };
  };
  const untitled = [entry("", "1"), entry("", "2")];
  const labels = (entries: ShownOnEntry[]) => entries.map((e) => shownOnEntryLabel(e, entries));
  expect(labels(untitled)).toEqual(["AV101 · PLAN 1", "AV101 · PLAN 2"]);
  expect(labels([entry("Lobby", "1")])).toEqual(["AV101 · Lobby"]);
});

test("a wall tag leads to its own viewport, and to those of equal rooms while it has none", () => {
  const viewports = ["201", "202"].map((planWallTagId) => {
    return { id: `of ${planWallTagId}`, view: "elevation", wallElevationId: "wall", planWallTagId };
  });
  const project = { sheet: { pages: [{ id: "p", sheetNumber: "AV101", viewports }] } };
  const leadsTo = (tagId: string) =>
    viewportsShowingDocument(
      project as unknown as Scene,
      { kind: "elevation", id: "wall" },
      tagId,
    ).map(({ viewportId }) => viewportId);
  expect(leadsTo("202")).toEqual(["of 202"]);
  // No viewport follows tag 203, so the filter leaves nothing and both viewports of the shared
  // elevation are given.
  expect(leadsTo("203")).toEqual(["of 201", "of 202"]);
});
