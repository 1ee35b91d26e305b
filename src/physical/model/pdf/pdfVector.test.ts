/*
 * Checks the text form of pieces from both sides: how numbers and texts are written, and how
 * pieces are read back, boxed and searched. It also pins the content keys, the check of stored
 * pages and the matrix that places a picture.
 */
import { expect, test } from "vitest";
import type { PdfVector } from "../../../foundations/model/scene";
import { fontContentKey, imageContentKey } from "./pdfContentKeys";
import {
  formatUnit,
  isPdfVector,
  picturePieceMatrix,
  readTextPiece,
  textPieceString,
} from "./pdfVector";
import { parsePiece, piecesNear, vectorIndex } from "./pdfVectorIndex";

const page: PdfVector = {
  format: 1,
  unitsPerPt: 10,
  pageIndex: 0,
  width: 1280,
  height: 1280,
  styles: [{}],
  pieces: [],
};

// Another hash would give the same content a new key, which no longer matches the one in a stored
// page.
test("content keys stay what stored projects hold", () => {
  expect(fontContentKey(new TextEncoder().encode("abc"))).toBe("1a47e90b12a1beb0");
  expect(imageContentKey("abc")).toBe("img1a47e90b12a1beb0");
});

// Halves round upwards, also below zero, and a small negative number loses its sign.
test.each([
  [-0.4, "0"],
  [2.5, "3"],
  [-2.5, "-2"],
  // An exponent would be read as two numbers.
  [1e300, "1000000000"],
])("%f is written as %s", (value, text) => {
  expect(formatUnit(value)).toBe(text);
});

// Width 0 means unknown: 8 characters × 120 × 0.55 give 528, so the box ends at 628. It reaches 24
// below the baseline and 96 above.
test("a text keeps its blanks, and without a width takes the room of its letters", () => {
  const piece = "5 T 100 200 120 0 0 Room 101";
  expect(textPieceString(5, readTextPiece(piece))).toBe(piece);
  expect(parsePiece(piece)).toMatchObject({ minX: 100, maxX: 628, minY: 176, maxY: 296 });
});

test.each([
  ["x M0 0L1 1", 0, [[0, 0, 1, 1]]],
  // Further pairs behind a start are lines, and what follows a closed line belongs to nothing.
  ["3 M0 0 10 0L10 10Z7 7", 3, [[0, 0, 10, 0, 10, 10]]],
  ["0 Z", 0, []],
  ["0 5 5 L 6", 0, []],
])("%s is read as far as it makes sense", (piece, style, lines) => {
  expect(parsePiece(piece)).toMatchObject({ style, lines });
});

// Halfway along, the curve reaches three quarters of its control points' height of 100.
test("the box of a curve is that of the curve, not of its control points", () => {
  expect(parsePiece("0 M0 0C0 100 100 100 100 0").maxY).toBeCloseTo(75);
});

// The first piece is found although it lies 500 units left of the box, and the diagonal although
// it passes far away: a search gives candidates, not exact hits.
test("a search finds pieces beyond the page at its edge, and large ones everywhere", () => {
  const pieces = ["0 M-500 640L-490 640", "0 M0 0L1280 1280", "0 M900 900L905 905"];
  const index = vectorIndex({ ...page, pieces });
  expect(index.large).toEqual([1]);
  expect(piecesNear(index, { minX: 0, maxX: 5, minY: 630, maxY: 650 })).toEqual([0, 1]);
});

test.each([
  [{ ...page }, true],
  [{ ...page, format: 2 }, false],
  [{ ...page, width: 0 }, false],
  [{ ...page, pieces: ["0 Z", 7] }, false],
  [{ ...page, styles: [{ dash: "4 2" }] }, false],
])("a stored page is checked before it is drawn (%#)", (value, isSound) => {
  expect(isPdfVector(value)).toBe(isSound);
});

// The first row of pixels lies at 20 + 40 = 60, and the height of -40 runs down from there to y
// 20.
test("a picture hangs from its upper edge", () => {
  const matrix = picturePieceMatrix({ x: 10, y: 20, w: 30, h: 40, rot: 0 });
  expect(matrix.map((n) => n + 0)).toEqual([30, 0, 0, -40, 10, 60]);
});
