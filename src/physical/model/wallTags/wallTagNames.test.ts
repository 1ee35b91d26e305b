/*
 * Checks that the jump labels of one elevation's tags stay distinct when two plans share a name,
 * first by mark and then by number.
 */
import { expect, test } from "vitest";
import type { Scene, WallTag } from "../../../foundations/model/scene";
import { wallTagJumpLabel } from "./wallTagNames";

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
  expect(tags.map((tag) => wallTagJumpLabel(scene, tag, tags))).toEqual(labels);
  // The label depends on the list passed in: a tag alone in it needs no plan name, even on a plan
  // with a namesake.
  expect(tags.map((tag) => wallTagJumpLabel(scene, tag, [tag]))).toEqual(["Plan", "Plan", "Plan"]);
});
