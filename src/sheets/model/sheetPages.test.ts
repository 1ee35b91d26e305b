/*
 * Spaces and case don't make a taken number free; with AV100 to AV999 all gone, 900 pages + 100
 * give AV1000.
 */
import { expect, test } from "vitest";
import { nextSheetNumber } from "./sheetPages";

test("a new sheet gets the first free number, however the others are written", () => {
  const pages = ["AV100", "av101", " AV102 ", "AV104"].map((sheetNumber) => ({ sheetNumber }));
  expect(nextSheetNumber(pages)).toBe("AV103");
  const full = Array.from({ length: 900 }, (_, i) => ({ sheetNumber: `AV${i + 100}` }));
  expect(nextSheetNumber(full)).toBe("AV1000");
});
