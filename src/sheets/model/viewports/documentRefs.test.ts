import { expect, test } from "vitest";
import type { Scene, SheetTable, WallTag } from "../../../foundations/model/scene";
import {
  cableScheduleSources,
  calloutJumpLabel,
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

test.each([
  ["their marks", ["A", "B"], ["Level 1 A", "Level 1 B", "Roof"]],
  ["their order", ["A", "A"], ["Level 1 1", "Level 1 2", "Roof"]],
])("wall tags on plans of one name are told apart by %s", (_, marks, labels) => {
  const tags = ["one", "two", "roof"].map((planDocumentId, i) => {
    return { id: planDocumentId, planDocumentId, labelTop: marks[i] ?? "C" } as WallTag;
  });
  expect(tags.map((tag) => calloutJumpLabel(scene, tag, tags))).toEqual(labels);
  expect(tags.map((tag) => calloutJumpLabel(scene, tag, [tag]))).toEqual(["Plan", "Plan", "Plan"]);
});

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
