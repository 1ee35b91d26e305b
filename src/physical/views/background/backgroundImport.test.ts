/*
 * Checks the sentences that `importNotes` gives for mixes of vector, picture, scan and empty
 * pages. Each row pairs imported pages with the exact list expected, so wording and order both
 * count.
 */
import { expect, test } from "vitest";
import { blankUnderlay } from "../../model/plans/underlays";
import type { ImportedPage } from "../../services/pdfPageImport";
import { importNotes } from "./backgroundImport";

const underlay = blankUnderlay();
const scan = (pageIndex: number): ImportedPage => ({ pageIndex, kind: "scan", underlay });
const empty = (pageIndex: number): ImportedPage => ({ pageIndex, kind: "empty", underlay: null });

// Pages are given by index from 0 but told from 1: index 3 becomes "page 4". The second row also
// fixes the order: the picture on page 2 comes before the gradients lost on page 1.
test.each([
  [[{ pageIndex: 0, kind: "vector", underlay, lost: [] } as const], []],
  [
    [
      { pageIndex: 0, kind: "vector", underlay, lost: ["gradients"] } as const,
      { pageIndex: 1, kind: "picture", underlay } as const,
    ],
    [
      "Page 2 can't be kept as lines. It's placed as a picture you can trace over; it can't be edited.",
      "Some gradients on page 1 are left out.",
    ],
  ],
  [
    [scan(1), empty(3)],
    [
      "Page 2 is a scan. It's placed as a picture you can trace over; it can't be edited.",
      "Skipped empty page 4.",
    ],
  ],
  [
    [scan(0), scan(2), empty(4), empty(5)],
    [
      "Pages 1, 3 are scans. It's placed as a picture you can trace over; it can't be edited.",
      "Skipped empty pages 5, 6.",
    ],
  ],
])("pages that did not become lines are told (%#)", (pages, notes) => {
  expect(importNotes(pages, { skipsPictures: false, isCutOff: false })).toEqual(notes);
});
