import { expect, test } from "vitest";
import type { Scene, SheetTable } from "../../../foundations/model/scene";
import {
  cableScheduleSources,
  documentCaption,
  type ShownOnEntry,
  shownOnEntryLabel,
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
    return { pageId: "p", sheetNumber: "AV101", sheetTitle, viewportId: tag, title: "PLAN", tag };
  };
  const untitled = [entry("", "1"), entry("", "2")];
  const labels = (entries: ShownOnEntry[]) => entries.map((e) => shownOnEntryLabel(e, entries));
  expect(labels(untitled)).toEqual(["AV101 · PLAN 1", "AV101 · PLAN 2"]);
  expect(labels([entry("Lobby", "1")])).toEqual(["AV101 · Lobby"]);
});
