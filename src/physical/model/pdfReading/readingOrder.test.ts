import { expect, test } from "vitest";
import { inReadingOrder } from "./readingOrder";

/** The letters from left to right, written with capitals for those of a script that runs to the left */
const onPage = (text: string) => [...text].map(hebrew);
const hebrew = (letter: string) =>
  /[A-Z]/.test(letter) ? String.fromCharCode(letter.charCodeAt(0) - 65 + 0x5d0) : letter;

test.each([
  ["hall CBA wide", "hall ABC wide"],
  ["FED CBA", "ABC DEF"],
  ["12.5 CBA", "ABC 12.5"],
  ["(CBA) b", "(ABC) b"],
  ["D(CB)A", "A(BC)D"],
  // The mark keeps the number on its side.
  ["CBA 12", "ABC\u200e 12"],
])("%s is read as %s", (page, read) => {
  expect(inReadingOrder(onPage(page))).toBe([...read].map(hebrew).join(""));
});
