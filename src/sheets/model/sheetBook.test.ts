/*
 * Checks that normalizing a stored sheet set keeps an unknown paper size as it is, while the
 * paper's measures fall back to 11 by 8.5 inches.
 */
import { expect, test } from "vitest";
import type { SheetBook } from "../../foundations/model/scene";
import { defaultSheetBook, normalizeSheetBook, sheetPaperInches } from "./sheetBook";

test("a paper size that nobody knows is kept, and shown as a letter sheet", () => {
  const stored = { ...defaultSheetBook("Hall"), pageSize: "A0" } as unknown as SheetBook;
  const book = normalizeSheetBook(stored, "Hall");
  expect(book.pageSize).toBe("A0");
  expect(sheetPaperInches(book)).toEqual({ width: 11, height: 8.5 });
});
