/*
 * Checks that fonts are told apart by their data: one key with two contents gives two families.
 */
import { expect, test } from "vitest";
import { pdfTextFont } from "./pdfAssets";

test("a stranger's font takes the place of no other, though it has the same key", () => {
  const familyOf = (data: string) => pdfTextFont({ fonts: { key: data } }, { font: "key" }).family;
  expect(familyOf("AAEC")).not.toBe(familyOf("AAED"));
  expect(familyOf("AAEC")).toBe(familyOf("AAEC"));
});
