/*
 * Runs isPdfCutOff over small made-up files that show both signs of a cut: no startxref at all, or
 * an object that follows the last one.
 */
import { expect, test } from "vitest";
import { isPdfCutOff } from "./pdfFileEnd";

const list = "xref\n0 1\ntrailer << >>\nstartxref\n9\n%%EOF\n";
const object = "4 0 obj\n<< >>\nendobj\n";

test.each([
  ["a whole file", `%PDF-1.7\n${object}${list}\n\n`, false],
  ["one made for the web", `%PDF-1.7\n${list}${object}${list}`, false],
  ["half of one made for the web", `%PDF-1.7\n${list}${object}5 0 obj\n<< /Length 90`, true],
  ["half of any other", `%PDF-1.7\n${object}`, true],
])("%s", (_, text, isCutOff) => {
  expect(isPdfCutOff(new TextEncoder().encode(text))).toBe(isCutOff);
});
