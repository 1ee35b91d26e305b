/*
 * Runs extractPdfPageVector on small pages built from named operations and compares the pieces, or
 * the kind of page, that come out. pageOf turns the names into the number codes and argument lists
 * of a PdfPageSource, and piecesOf reduces the result to what most tests compare. Operations count
 * points and pieces count ten units to the point, so expected numbers are ten times those drawn.
 */
import { expect, test } from "vitest";
import type { PdfPageSource, PdfTextItem } from "./pdfPageSource";
import { extractPdfPageVector } from "./pdfPageVector";

/** An operation by its name, with its arguments. */
type Operation = [name: string, ...args: unknown[]];

const names = [
  ..."save restore transform constructPath moveTo lineTo rectangle stroke fill".split(" "),
  ..."endPath clip setLineWidth setGState setStrokeRGBColor setFillRGBColor".split(" "),
  ..."setFillColorN setTextRenderingMode showText paintImageXObject".split(" "),
  ..."beginGroup endGroup paintFormXObjectBegin paintFormXObjectEnd".split(" "),
];
/**
 * Counting starts at 1, so the 0 that pageOf falls back to for an unlisted name never meets a real
 * code.
 */
const codes = Object.fromEntries(names.map((name, i) => [name, i + 1]));

/** A page of 100 by 100 points. */
function pageOf(
  operations: readonly Operation[],
  { texts = [], objects = {} }: { texts?: PdfTextItem[]; objects?: Record<string, unknown> } = {},
): PdfPageSource {
  // toDisplay turns y downwards and the extractor turns it up again, so a point at y 20 goes to 80
  // and ends at 200 units.
  return {
    pageIndex: 0,
    widthPt: 100,
    heightPt: 100,
    toDisplay: [1, 0, 0, -1, 0, 100],
    codes,
    operations: {
      codes: operations.map(([name]) => codes[name] ?? 0),
      args: operations.map(([, ...args]) => args),
    },
    readTexts: async () => texts,
    findObject: async (name) => objects[name],
  };
}

/**
 * Takes the points in the flat form of a path: [0, 0], [9, 9] become moveTo, lineTo and the
 * numbers 0, 0, 9, 9.
 */
const line = (...points: [number, number][]): Operation => [
  "constructPath",
  points.map((_, i) => codes[i === 0 ? "moveTo" : "lineTo"]),
  points.flat(),
];
const rectangle = (...box: number[]): Operation => ["constructPath", [codes.rectangle], box];
const stroke: Operation = ["stroke"];

/**
 * Gives the pieces of a drawing but the bare kind of any other page, so one expectation covers
 * both. No encoder is passed, so pictures leave no piece.
 */
async function piecesOf(operations: readonly Operation[], texts: PdfTextItem[] = []) {
  const result = await extractPdfPageVector(pageOf(operations, { texts }));
  return result.kind === "vector" ? result.vector.pieces : result.kind;
}

const paper = rectangle(0, 0, 100, 100);
const white: Operation = ["setFillRGBColor", "#ffffff"];
/**
 * An image fills the unit square, so the transform makes `share` the part of the page that it
 * covers. Save and restore keep that scale away from what is drawn next.
 */
const picture = (share: number): Operation[] => [
  ["save"],
  ["transform", 100, 0, 0, 100 * share, 0, 0],
  ["paintImageXObject", "img"],
  ["restore"],
];

// Half the page is just enough for a scan, even with a line on top. A small picture makes a scan
// only when nothing else is drawn; beside a line the page is a drawing.
test.each<[string, Operation[], unknown]>([
  ["white paper", [white, paper, ["fill"]], "empty"],
  ["framed paper", [white, paper, stroke], ["0 M0 0L1000 0L1000 1000L0 1000Z"]],
  ["a photo with a line on it", [...picture(0.5), line([0, 0], [9, 9]), stroke], "scan"],
  ["a logo alone", picture(0.1), "scan"],
  ["a line beside a logo", [...picture(0.1), line([0, 0], [9, 9]), stroke], ["0 M0 0L90 90"]],
])("%s", async (_, operations, expected) => {
  expect(await piecesOf(operations)).toEqual(expected);
});

test("a curve of forty strokes becomes one piece, a corner of two walls stays two", async () => {
  const bends = Array.from({ length: 41 }, (_, i): [number, number] => [i * 2, (i * i) / 40]);
  // Index i of the shortened list is the point before `end`, so each stroke starts where the last
  // one stopped.
  const crumbs = bends.slice(1).flatMap((end, i) => [line(bends[i] ?? end, end), stroke]);
  expect(await piecesOf(crumbs)).toHaveLength(1);

  const corner = [line([0, 0], [80, 0]), stroke, line([80, 0], [80, 80]), stroke];
  expect(await piecesOf(corner)).toHaveLength(2);
  // Drawn back to front, and straight on: the point between them is needless.
  const wall = [line([0, 0], [40, 0]), stroke, line([80, 0], [40, 0]), stroke];
  // The strokes meet at 40, the second one running backwards; once joined, the point at 400 lies
  // on the straight line and is dropped.
  expect(await piecesOf(wall)).toEqual(["0 M0 0L800 0"]);
});

// The faint state ends with its restore, so it cannot hide later lines. The clip stays in force
// and therefore comes after the pattern and the line off the page, which it would otherwise hide
// by itself. The last line lies inside the clip and is painted twice, yet equal pieces are kept
// once.
test("what cannot be seen is left out", async () => {
  const faint: Operation = ["setGState", [["CA", 0.05]]];
  const pattern: Operation = ["setFillColorN", "pattern"];
  const shown = [line([1, 1], [5, 5]), stroke];
  const operations: Operation[] = [
    ["save"],
    faint,
    line([10, 10], [20, 20]),
    stroke,
    ["restore"],
    pattern,
    rectangle(10, 10, 5, 5),
    ["fill"],
    line([200, 200], [300, 300]),
    stroke,
    rectangle(0, 0, 5, 5),
    ["clip"],
    ["endPath"],
    line([10, 10], [20, 20]),
    stroke,
    ...shown,
    ...shown,
  ];
  expect(await piecesOf(operations)).toEqual(["0 M10 10L50 50"]);
});

// Both the group and its form carry the shift of 10 points. Applied once it moves 0 to 20 onto 100
// to 300 units; twice would give 200 to 400. The masked line is longer, so it would show up as a
// piece of its own.
test("a group is placed once, and a mask is no drawing", async () => {
  const matrix = [1, 0, 0, 1, 10, 0];
  const bbox = [0, 0, 50, 50];
  const group = (smask?: object): Operation[] => [
    ["beginGroup", { matrix, bbox, smask }],
    ["paintFormXObjectBegin", matrix, null],
    line([0, 0], [smask ? 30 : 20, 0]),
    stroke,
    ["paintFormXObjectEnd"],
    ["endGroup"],
  ];
  expect(await piecesOf([...group({}), ...group()])).toEqual(["0 M100 0L300 0"]);
});

// Half scale turns a width of 3 into 1.5, which stays in points, while the line's 100 become 50
// points and so 500 units.
test("widths and dashes count points on the paper, whatever the drawing is scaled by", async () => {
  const page = pageOf([
    ["transform", 0.5, 0, 0, 0.5, 0, 0],
    ["setLineWidth", 3],
    ["setStrokeRGBColor", 255, 0, 128],
    line([0, 0], [100, 0]),
    stroke,
  ]);
  expect(await extractPdfPageVector(page)).toMatchObject({
    vector: { styles: [{ stroke: "#ff0080", width: 1.5 }], pieces: ["0 M0 0L500 0"] },
  });
});

const textAt = (str: string, x: number, width: number, fontName = "g_f1"): PdfTextItem => ({
  str,
  transform: [10, 0, 0, 10, x, 50],
  width,
  fontName,
});

// With a font size of 10, the gap of 1 before "om" joins the letters, and the gap of 5 before
// "101" becomes a blank. The width runs from 0 to 45 points.
test("letters on one line become words, and words with a gap between them a text", async () => {
  const texts = [textAt("Ro", 0, 10), textAt("om", 11, 14), textAt("101", 30, 15)];
  expect(await piecesOf([], texts)).toEqual(["0 T 0 500 100 0 450 Room 101"]);
});

// Rendering mode 3 paints no letters, so the one piece left is the frame.
test("the text that a scanner recognised under its picture is not drawn", async () => {
  const hidden: Operation[] = [["setTextRenderingMode", 3], ["showText"]];
  const frame = [rectangle(1, 1, 9, 9), stroke];
  expect(await piecesOf([...hidden, ...frame], [textAt("Hidden", 0, 30)])).toHaveLength(1);
});

// Both fonts hold the same bytes, so only their names can tell them apart. The second style has no
// font and leaves its letters to the fallback.
test("only fonts of the drawing's own travel with it", async () => {
  const data = new TextEncoder().encode("abc");
  const objects = { own: { name: "Gotham", data }, system: { name: "Helvetica-Bold", data } };
  const texts = [textAt("A", 0, 9, "own"), textAt("B", 0, 9, "system")];
  expect(await extractPdfPageVector(pageOf([], { texts, objects }))).toMatchObject({
    vector: {
      fonts: { "1a47e90b12a1beb0": "YWJj" },
      styles: [{ fill: "#000000", font: "1a47e90b12a1beb0" }, { fill: "#000000" }],
    },
  });
});

test("nonsense in the operations costs no more than itself", async () => {
  const nonsense: Operation[] = [
    ["restore"],
    ["transform", "a"],
    ["constructPath", null, undefined],
    ["constructPath", [codes.lineTo], [Number.NaN, 5]],
    ["setGState", 7],
    ["beginGroup", null],
    ["paintImageXObject", null],
    ["endGroup"],
    ["endGroup"],
  ];
  // The broken lines may leave pieces too, so only the sound one is looked for. Its place shows
  // that the bad transform moved nothing.
  expect(await piecesOf([...nonsense, line([1, 1], [9, 9]), stroke])).toContain("0 M10 10L90 90");
});
