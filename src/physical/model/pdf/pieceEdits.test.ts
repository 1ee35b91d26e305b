/*
 * Runs the page edits on one small shared page and compares the resulting piece strings, style
 * table and images with expected values. Edits return new pages, so the tests can all use the same
 * fixture. Some checks use object identity, because an edit without effect must hand back the page
 * it was given. The last two tests cover what follows an edit: the search index carried over to
 * the new page, and the boxes that differ between two states.
 */
import { expect, test } from "vitest";
import { transformAboutPoint } from "../../../foundations/model/geometry/paths";
import type { PdfVector } from "../../../foundations/model/scene";
import { vectorIndex } from "./pdfVectorIndex";
import { changedPieceBoxes } from "./pieceChanges";
import {
  appendPieces,
  deletePieces,
  editTextPiece,
  restylePieces,
  selectionStyleSummary,
  transformPieces,
  translatePieces,
} from "./pieceEdits";
import { backgroundClipOf, placeBackgroundClip } from "./pieceSets";

/**
 * The number that begins a piece is its place in `styles`. Pieces 0 and 5 are the same string, so
 * an edit of one must not reach the other; piece 4 alone shows `imga`.
 */
const page: PdfVector = {
  format: 1,
  unitsPerPt: 10,
  pageIndex: 0,
  width: 1000,
  height: 1000,
  styles: [
    { stroke: "#000000", width: 1, dash: [4, 2] },
    { stroke: "#111111", width: 1, fill: "#222222" },
    { fill: "#333333" },
    {},
  ],
  pieces: [
    "0 M0 0L100 0",
    "1 M0 0L10 0L10 10Z",
    "2 M5 5L9 5L9 9Z",
    "2 T 100 200 120 20 300 Room",
    "3 I 10 10 200 100 90 imga",
    "0 M0 0L100 0",
  ],
  images: { imga: "data:image/png;base64,AA" },
};

// Place 3 is given twice but moves once, from 100 to 110, and the unknown place 99 is passed over.
test("moved pieces take their place along, and all else stays the same text", () => {
  const moved = translatePieces(page, [3, 1, 3, 99], { x: 10, y: -5 });
  expect(moved.pieces).toEqual([
    page.pieces[0],
    "1 M10 -5L20 -5L20 5Z",
    page.pieces[2],
    "2 T 110 195 120 20 300 Room",
    ...page.pieces.slice(4),
  ]);
  expect(translatePieces(page, [99], { x: 1, y: 1 })).toBe(page);
});

// The end (100, 0), doubled and turned by 170°, gives about (-196.96, 34.73), written as -197 35.
// The text's angle 20 + 170 = 190 is written as -170. Piece 5 still needs style 0, so the doubled
// style is added as number 4.
test("scaling doubles lines and texts of the selection only", () => {
  const scaled = transformPieces(page, [0, 3], transformAboutPoint(2, 170, 0, 0));
  expect(scaled.styles[4]).toEqual({ stroke: "#000000", width: 2, dash: [8, 4] });
  expect(scaled.pieces[0]).toBe("4 M0 0L-197 35");
  expect(scaled.pieces[3]).toMatch(/ 240 -170 600 Room$/);
  expect(scaled.pieces[5]).toBe(page.pieces[5]);
});

test.each([
  ["an outlined area", 1, { stroke: "#ff0000", width: 3, fill: "#ff0000" }],
  ["a mere area gains an outline", 2, { stroke: "#ff0000", width: 3, fill: "#ff0000" }],
  ["a text has no lines", 3, { fill: "#ff0000" }],
])("a new look of %s", (_, id, style) => {
  const restyled = restylePieces(page, [id, 4], { color: "#ff0000", width: 3 });
  const index = Number.parseInt(restyled.pieces[id] ?? "", 10);
  expect(restyled.styles[index]).toEqual(style);
  expect(restyled.pieces[4]).toBe(page.pieces[4]);
});

// A colour or width that differs is left out: pieces 0 and 1 share width 1 but not their stroke.
test.each([
  [[0, 4], { hasColor: true, hasLines: true, color: "#000000", width: 1 }],
  [[0, 1], { hasColor: true, hasLines: true, width: 1 }],
  [[4], { hasColor: false, hasLines: false }],
  [[2, 3], { hasColor: true, hasLines: false, color: "#333333" }],
])("what the pieces %j have in common", (ids, summary) => {
  expect(selectionStyleSummary(page, ids)).toEqual(summary);
});

test("a picture goes with the last piece that shows it", () => {
  expect(deletePieces(page, [4]).images).toBeUndefined();
  expect(deletePieces(page, [0]).images).toBe(page.images);
});

test("a copy brings what it needs into another page, and lands where it is put", () => {
  const transform = { scale: 1, rotationDeg: 0, originX: 0, originY: 0 };
  const clip = backgroundClipOf(page, [4, 0], transform);
  if (!clip) throw new Error("Nothing was copied.");
  const turned = { transform: { ...transform, rotationDeg: 90 }, unitsPerPt: 20 };
  const set = placeBackgroundClip(clip, turned, { x: 500, y: 500 });
  const empty: PdfVector = { ...page, styles: [{}], pieces: [], images: undefined };
  const { vector, ids } = appendPieces(empty, set);
  expect(ids).toEqual([0, 1]);
  // Going from 10 to 20 units per point doubles width and dashes; the empty style is already there
  // and is reused.
  expect(vector.styles).toEqual([{}, { stroke: "#000000", width: 2, dash: [8, 4] }]);
  expect(vector.images).toEqual(page.images);
  expect(vector.pieces[1]).toMatch(/ 400 200 0 imga$/);
  expect(backgroundClipOf(page, [-1, 99], transform)).toBeNull();
});

test.each([["  \u0007 "], ["Room"], [" Room\n"]])("the text %j changes nothing", (text) => {
  expect(editTextPiece(page, 3, { text, width: 1 })).toBe(page);
});

test("an edited page is searched as if it had been read anew", () => {
  // Without an index for `page`, the edits would have nothing to inherit. The spread copy below is
  // a new key, so it is parsed afresh.
  vectorIndex(page);
  const { vector } = appendPieces(page, { styles: [{}], pieces: ["0 M7 7L8 8"] });
  const edited = [
    translatePieces(page, [1], { x: 300, y: 300 }),
    restylePieces(page, [0, 3], { color: "#ff0000" }),
    deletePieces(page, [1, 3]),
    vector,
  ];
  for (const next of edited) expect(vectorIndex(next)).toEqual(vectorIndex({ ...next }));
});

test("only what an edit touched is drawn anew, also when it is undone", () => {
  const moved = translatePieces(page, [3], { x: 300, y: 0 });
  // One exchanged piece counts twice, with its old and its new box.
  expect(changedPieceBoxes(page, moved)).toHaveLength(2);
  const fewer = deletePieces(page, [1, 4]);
  expect(changedPieceBoxes(page, fewer)).toEqual(changedPieceBoxes(fewer, page));
  expect(changedPieceBoxes(page, fewer)).toHaveLength(2);
});
