/*
 * Runs the extraction on small made-up pages and compares the pieces, styles and fonts that come
 * out. Operations are written by name, and pageOf turns them into the parallel lists of codes and
 * arguments that a page source hands over. A piece reads as the number of its style, then a path,
 * or a T with place, size, turn, width and text, all lengths in tenths of a point. The helpers
 * return operations to be strung together, and as on a real page, colours, clips and text modes
 * last until something replaces or restores them.
 */
import { create, type Font } from "fontkit";
import { expect, test } from "vitest";
import type { PdfVector } from "../../../foundations/model/scene";
import { readTextPiece } from "../pdf/pdfVector";
import type { PdfPageSource } from "./pdfPageSource";
import { extractPdfPageVector } from "./pdfPageVector";

/** An operation by its name, with its arguments. */
type Operation = [name: string, ...args: unknown[]];

const names = [
  ..."save restore transform constructPath moveTo lineTo rectangle stroke fill".split(" "),
  ..."endPath clip eoClip setLineWidth setGState setStrokeRGBColor setFillRGBColor".split(" "),
  ..."setFillColorN setTextRenderingMode setFont setTextMatrix showText".split(" "),
  ..."paintImageXObject beginMarkedContentProps endMarkedContent endText shadingFill".split(" "),
  ..."beginGroup endGroup paintFormXObjectBegin paintFormXObjectEnd setCharWidth".split(" "),
];
/**
 * The numbers are arbitrary but must agree between the page's table and its operations. They start
 * at 1, since pageOf writes 0 for a name that is not listed.
 */
const codes = Object.fromEntries(names.map((name, i) => [name, i + 1]));

/** A page of 100 by 100 points. */
function pageOf(
  operations: readonly Operation[],
  objects: Record<string, unknown> = {},
): PdfPageSource {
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
    isLayerShown: (layer) => layer !== "off",
    findObject: async (name) => objects[name],
    // A name without an object gets a plain Helvetica, so texts in "f1" need no font set up.
    objectAtHand: (name) => objects[name] ?? { name: "Helvetica" },
  };
}

/**
 * The path goes in as one operation: a list of step codes, then all coordinates in one flat list.
 * Nothing closes it, so a stroke stays an open line that can be joined to others.
 */
const line = (...points: [number, number][]): Operation => [
  "constructPath",
  points.map((_, i) => codes[i === 0 ? "moveTo" : "lineTo"]),
  points.flat(),
];
const rectangle = (...box: number[]): Operation => ["constructPath", [codes.rectangle], box];
const stroke: Operation = ["stroke"];

/**
 * Gives the pieces of a drawing, or the bare kind, such as "empty" or "scan", when the page did
 * not become one.
 */
async function piecesOf(operations: readonly Operation[]) {
  const result = await extractPdfPageVector(pageOf(operations));
  return result.kind === "vector" ? result.vector.pieces : result.kind;
}

const paper = rectangle(0, 0, 100, 100);
const white: Operation = ["setFillRGBColor", "#ffffff"];
/**
 * An image fills the unit square, so the matrix makes it as wide as the page and the given share
 * of its height. The restore keeps that scale from what is drawn next.
 */
const picture = (share: number): Operation[] => [
  ["save"],
  ["transform", 100, 0, 0, 100 * share, 0, 0],
  ["paintImageXObject", "img"],
  ["restore"],
];

// White over the bare page leaves nothing, yet through a clip it stays a piece, cut to the clip
// from (0, 50) to (50, 100). A picture over half the page makes it a scan even with a line on it,
// while one over a tenth does so only when nothing else is drawn.
test.each<[string, Operation[], unknown]>([
  ["white paper", [white, paper, ["fill"]], "empty"],
  ["framed paper", [white, paper, stroke], ["0 M0 0L1000 0L1000 1000L0 1000Z"]],
  [
    "white poured over a part of the drawing",
    [
      line([0, 0], [9, 9]),
      stroke,
      rectangle(0, 50, 50, 50),
      ["clip"],
      ["endPath"],
      white,
      paper,
      ["fill"],
    ],
    ["0 M0 0L90 90", "1 M500 500L500 1000L0 1000L0 500Z"],
  ],
  ["a photo with a line on it", [...picture(0.5), line([0, 0], [9, 9]), stroke], "scan"],
  ["a logo alone", picture(0.1), "scan"],
  ["a line beside a logo", [...picture(0.1), line([0, 0], [9, 9]), stroke], ["0 M0 0L90 90"]],
])("%s", async (_, operations, expected) => {
  expect(await piecesOf(operations)).toEqual(expected);
});

test("a curve of forty strokes becomes one piece, a corner of two walls stays two", async () => {
  // Steps are at most about 2.8 points long, 28 units, and so stay below the 30 up to which
  // strokes join whatever their direction.
  const bends = Array.from({ length: 41 }, (_, i): [number, number] => [i * 2, (i * i) / 40]);
  const crumbs = bends.slice(1).flatMap((end, i) => [line(bends[i] ?? end, end), stroke]);
  expect(await piecesOf(crumbs)).toHaveLength(1);

  // The walls meet in (80, 0), but at 800 units each and a right angle they are neither crumbs nor
  // a gentle turn.
  const corner = [line([0, 0], [80, 0]), stroke, line([80, 0], [80, 80]), stroke];
  expect(await piecesOf(corner)).toHaveLength(2);
  // Drawn back to front, and straight on: the point between them is needless.
  const wall = [line([0, 0], [40, 0]), stroke, line([80, 0], [40, 0]), stroke];
  // Halves of 400 units are past the 360 up to which a gentle turn is enough. They join because
  // the second, once reversed, runs in exactly the same direction.
  expect(await piecesOf(wall)).toEqual(["0 M0 0L800 0"]);
});

test("what cannot be seen is left out", async () => {
  // Exactly the limit, which an opacity has to exceed to be seen.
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
  // The restore has undone the faint opacity, so the later lines are missing for their place
  // alone: one lies off the page, one outside the clip of 5 by 5 points. The line that is drawn
  // twice comes out once.
  expect(await piecesOf(operations)).toEqual(["0 M10 10L50 50"]);
});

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
  // The matrix is given with the group and again with the form inside it. Applied once it moves
  // the line from 0 to 100 units; twice would give 200. The group with a mask would have reached
  // to 400.
  expect(await piecesOf([...group({}), ...group()])).toEqual(["0 M100 0L300 0"]);
});

test("widths and dashes count points on the paper, whatever the drawing is scaled by", async () => {
  const page = pageOf([
    ["transform", 0.5, 0, 0, 0.5, 0, 0],
    ["setLineWidth", 3],
    ["setStrokeRGBColor", 255, 0, 128],
    line([0, 0], [100, 0]),
    stroke,
  ]);
  // The line shrinks along with its width: 100 units at a scale of one half are 50 points, written
  // as 500.
  expect(await extractPdfPageVector(page)).toMatchObject({
    vector: { styles: [{ stroke: "#ff0080", width: 1.5 }], pieces: ["0 M0 0L500 0"] },
  });
});

/** Letters that take half of their size */
const letters = (text: string) => [...text].map((unicode) => ({ unicode, width: 500 }));
/**
 * The matrix sets the start outright, so texts don't follow on from each other. At size 10 a
 * letter is 5 points wide, 50 units in a piece.
 */
const textAt = (text: string, x: number, font = "f1"): Operation[] => [
  ["setFont", font, 10],
  ["setTextMatrix", 1, 0, 0, 1, x, 50],
  ["showText", letters(text)],
];

test("letters on one line become words, and words with a gap between them a text", async () => {
  const texts = [...textAt("Ro", 0), ...textAt("om", 11), ...textAt("101", 24)];
  // "Ro" ends at 10 and "om" starts at 11: a gap of 0.1 of the size is below the 0.12 that makes a
  // blank. From 21 to 24 it is 0.3, so a blank goes in. The last letter ends at 39, hence the
  // width of 390.
  expect(await piecesOf(texts)).toEqual(["0 T 0 500 100 0 390 Room 101"]);
  // Numbers between letters move the pen by thousandths of the size, negative ones forward: 400
  // leave 4 points, a blank, and 3000 leave 30, too far for one text.
  const spaced: Operation = [
    "showText",
    [...letters("A"), -400, ...letters("1"), -3000, ...letters("B")],
  ];
  // The empty text merely sets font and place for the row that follows.
  expect(await piecesOf([...textAt("", 0), spaced])).toEqual([
    "0 T 0 500 100 0 140 A 1",
    "0 T 440 500 100 0 50 B",
  ]);
});

test("the text that a scanner recognised under its picture is not drawn, any other is", async () => {
  const hidden: Operation[] = [["setTextRenderingMode", 3], ...textAt("Hidden", 0)];
  const shown: Operation[] = [["setTextRenderingMode", 0], ...textAt("Hall", 0)];
  // Both texts start at the same place, so the hidden one would show up here if it were drawn or
  // joined.
  expect(await piecesOf([...hidden, ...shown])).toEqual(["0 T 0 500 100 0 200 Hall"]);
});

test("texts in scripts that run to the left can be read, numbers in them too", async () => {
  // The row holds its signs as they stand from left to right. Reading turns the word round but
  // leaves the digits of 101 in their order.
  expect(await piecesOf(textAt("101 רדח", 0))).toEqual([expect.stringMatching(/ חדר 101$/)]);
});

test("letters keep their look, whatever they mean, and the system's own font doesn't travel", async () => {
  const square = "M0 0L0.5 0L0.5 0.5Z";
  // Outlines are looked up by font name and shape name, in shares of the size. The first and third
  // shape are alike, so that height tells the second one from them.
  const shapes = { own_path_x: square, own_path_y: "M0 0L0.2 0L0.2 0.7Z", own_path_z: square };
  const objects = { own: { name: "Gotham" }, system: { name: "Helvetica" }, ...shapes };
  const letter = (originalCharCode: number, fontChar: string, unicode: string) => ({
    ...{ originalCharCode, fontChar, unicode, width: 500 },
  });
  // Covers a shape that means three letters, two different shapes for one digit, and a shape
  // without any meaning.
  const row = [letter(1, "x", "ffi"), letter(2, "y", "1"), letter(3, "z", "1"), letter(4, "z", "")];
  const texts = [
    ...textAt("", 0, "own"),
    ["showText", row] as Operation,
    ...textAt("B", 30, "system"),
  ];
  const { vector } = (await extractPdfPageVector(pageOf(texts, objects))) as { vector: PdfVector };
  const [own, system] = vector.pieces.map(readTextPiece);
  // Two signs for 1, and one that means nothing known, are told apart.
  expect(own?.str).toMatch(/^ffi11\ufe00[\u{f0000}-\u{f00ff}]$/u);
  expect(system?.str).toBe("B");
  // The text in Helvetica names no font in its style, so the browser's own is used for it.
  expect(vector.styles).toEqual([
    { fill: "#000000", font: Object.keys(vector.fonts ?? {})[0] },
    { fill: "#000000" },
  ]);
  const font = create(Buffer.from(Object.values(vector.fonts ?? {})[0] ?? "", "base64")) as Font;
  // Fontkit passes over marks of another look; browsers don't.
  const { glyphs } = font.layout((own?.str ?? "").replace("1\ufe00", ""));
  // Heights of 0.5 and 0.7 of the size come back as 1024 and 1434, in a font of 2048 units. Three
  // glyphs also show that "ffi" is drawn as one shape.
  expect(glyphs.map(({ bbox }) => bbox.maxY)).toEqual([1024, 1434, 1024]);
});

test("a dash in a font of its own is written as large as the text round it", async () => {
  const dash: Operation[] = [["setCharWidth", 500, 0], rectangle(0, 280, 500, 60), ["fill"]];
  // The letter's operations are coded the way a page's are, so pageOf serves for them too.
  const { codes: fnArray, args: argsArray } = pageOf(dash).operations;
  const own = { charProcOperatorList: { 0: { fnArray, argsArray } } };
  const written = [...textAt("", 0, "own"), ["showText", [{ operatorListId: 0, width: 500 }]]];
  const { vector } = (await extractPdfPageVector(pageOf(written as Operation[], { own }))) as {
    vector: PdfVector;
  };
  // 500 thousandths of size 10 are 5 points, hence the width of 50.
  expect(vector.pieces.map(readTextPiece)).toMatchObject([{ size: 50, width: 50 }]);
});

/**
 * A clip takes effect with the end of its path, and endPath ends it without painting.
 */
const clip: Operation[] = [["clip"], ["endPath"]];
/** Cut along its lower left half */
const triangle = line([0, 0], [40, 0], [0, 40]);

// The slanted edge runs where x and y add up to 40, so a line at height 10 ends at 30. The
// even-odd clip leaves a ring, which parts its line in two pieces, whereas an area cut into two
// squares stays one piece with two outlines. Clips that share only an edge leave no room, and what
// was painted before them is untouched.
test.each<[string, Operation[], string[]]>([
  [
    "a line at a box",
    [rectangle(0, 0, 40, 40), ...clip, line([10, 10], [90, 10]), stroke],
    ["M100 100L400 100"],
  ],
  ["a line at a slant", [triangle, ...clip, line([0, 10], [90, 10]), stroke], ["M0 100L300 100"]],
  [
    "a line through a hole",
    [
      rectangle(0, 0, 60, 60),
      rectangle(20, 20, 20, 20),
      ["eoClip"],
      ["endPath"],
      line([0, 30], [90, 30]),
      stroke,
    ],
    ["M0 300L200 300", "M400 300L600 300"],
  ],
  [
    "an area that covers the whole clip",
    [triangle, ...clip, rectangle(-9, -9, 99, 99), ["fill"]],
    ["M0 400L0 0L400 0Z"],
  ],
  [
    "an angled area in an angled room",
    [
      line([0, 0], [60, 0], [60, 20], [20, 20], [20, 60], [0, 60]),
      ...clip,
      line([60, 60], [0, 60], [0, 40], [40, 40], [40, 0], [60, 0]),
      ["fill"],
    ],
    ["M400 200L400 0L600 0L600 200ZM200 400L200 600L0 600L0 400Z"],
  ],
  [
    "an area under two clips that only touch",
    [
      ...[line([0, 0], [9, 9]), stroke, rectangle(0, 0, 40, 40), ...clip],
      ...[rectangle(40, 0, 40, 40), ...clip, rectangle(0, 0, 90, 30), ["fill"] as Operation],
    ],
    ["M0 0L90 90"],
  ],
  [
    "what lies inside",
    [rectangle(0, 0, 40, 40), ...clip, rectangle(5, 5, 9, 9), stroke],
    ["M50 50L140 50L140 140L50 140Z"],
  ],
])("only what a clip leaves of the drawing is kept: %s", async (_, operations, expected) => {
  const pieces = await piecesOf(operations);
  expect(pieces).toEqual(expected.map((piece) => `0 ${piece}`));
});

test("layers that are off show neither lines nor texts", async () => {
  const layer = (name: string, x: number): Operation[] => [
    ["beginMarkedContentProps", "OC", name],
    line([x, 0], [x, 9]),
    stroke,
    ...textAt("Hall", x),
    ["endMarkedContent"],
  ];
  // Both layers draw the same things, at 10 and at 50, so the place tells which one was kept.
  expect(await piecesOf([...layer("off", 10), ...layer("on", 50)])).toEqual([
    "0 M500 0L500 90",
    "1 T 500 500 100 0 200 Hall",
  ]);
});

test("texts and areas keep their colour, how much shines through them, and their order", async () => {
  const dark: Operation[] = [["setFillRGBColor", "#222222"], rectangle(0, 40, 50, 20), ["fill"]];
  const pale: Operation = ["setGState", [["ca", 0.4]]];
  const drawn = [...textAt("Under", 0), ...dark, white, ...textAt("Title", 0), pale, ...dark];
  // The area lies across the baseline of both texts, so neither may change places with it. Listing
  // just the opacity in the last style is enough, as toMatchObject ignores what is not named.
  expect(await extractPdfPageVector(pageOf(drawn))).toMatchObject({
    vector: {
      styles: [{ fill: "#000000" }, { fill: "#222222" }, { fill: "#ffffff" }, { fillOpacity: 0.4 }],
      pieces: [
        expect.stringMatching(/^0 T .*Under$/),
        expect.stringMatching(/^1 M/),
        expect.stringMatching(/^2 T .*Title$/),
        expect.stringMatching(/^3 M/),
      ],
    },
  });
});

test("an area that was clipped to letters colours these", async () => {
  // Mode 7 paints nothing and adds the letters to the clip, which holds from endText on. The area
  // then lends them its colour and leaves no piece of its own.
  const letters: Operation[] = [["setTextRenderingMode", 7], ...textAt("Foyer", 0), ["endText"]];
  const area: Operation[] = [["setFillRGBColor", "#aa0000"], rectangle(0, 0, 90, 90), ["fill"]];
  expect(await extractPdfPageVector(pageOf([...letters, ...area]))).toMatchObject({
    vector: { styles: [{ fill: "#aa0000" }], pieces: [expect.stringMatching(/Foyer$/)] },
  });
});

/** Level lines */
function hatch(step: number): Operation {
  // The tile holds one line at half its height, as wide as the tile, so that neighbouring tiles
  // continue it.
  const [across, painted] = [line([0, step / 2], [step, step / 2]), stroke];
  const tile = {
    fnArray: [across, painted].map(([name]) => codes[name]),
    argsArray: [across.slice(1), []],
  };
  // Box and steps have the same size, so the tiles adjoin without gap or overlap.
  return [
    ...(["setFillColorN", "TilingPattern", null, tile] as const),
    ...[[1, 0, 0, 1, 0, 0], [0, 0, step, step], step, step, 1, 1],
  ];
}

test("a hatch becomes its lines, and what no line can show is told", async () => {
  const area: Operation[] = [rectangle(0, 0, 15, 10), ["fill"]];
  // One and a half tiles fit across the area: their lines become a single one at height 5, cut off
  // at 15.
  expect(await piecesOf([hatch(10), ...area])).toEqual(["0 M0 50L150 50"]);

  const gradient: Operation = ["setFillColorN", "Shading", "pattern_1"];
  expect(await piecesOf([gradient, ...area])).toBe("picture");
  // With a line beside it the page is worth keeping as a drawing, and the gradient is reported as
  // lost.
  expect(
    await extractPdfPageVector(pageOf([gradient, ...area, line([0, 0], [9, 9]), stroke])),
  ).toMatchObject({
    kind: "vector",
    lost: ["gradients"],
  });
});

test("walls and columns that are one area keep their fine hatch, and the room between stays free", async () => {
  const column = Array.from({ length: 3000 }, (_, i): [number, number] => {
    const angle = (i * 2 * Math.PI) / 3000;
    return [50 + 9 * Math.cos(angle), 50 + 9 * Math.sin(angle)];
  });
  // Runs the other way round than the rectangle, so the two cancel out and the room is empty. The
  // column turns like the rectangle and is filled again.
  const room = line([1.2, 1.2], [1.2, 98.8], [98.8, 98.8], [98.8, 1.2]);
  const walls = [rectangle(0, 0, 100, 100), room, line(...column)];
  const pieces = await piecesOf([hatch(0.4), ...walls, ["fill"]]);
  // Lines lie at 0.2 plus multiples of 0.4 points, so one is at 20.2. That is below the column,
  // which starts at 41, and it may cross just the two walls, each 1.2 points thick.
  expect((pieces as string[]).filter((piece) => piece.includes(" 202L"))).toEqual([
    "0 M0 202L12 202",
    "0 M988 202L1000 202",
  ]);
});

test("nonsense in the operations costs no more than itself", async () => {
  // The restore has nothing saved to return to, and the second endGroup has no group left to
  // close.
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
  // Asks only that the proper line is among the pieces, at its true place and in the first style.
  expect(await piecesOf([...nonsense, line([1, 1], [9, 9]), stroke])).toContain("0 M10 10L90 90");
});
