/**
 * Reads the advance width of every drawing letter out of the typeface's files and writes the
 * table with which the program measures text. Run by hand when the typeface changes:
 *
 *   npx tsx scripts/makeFontAdvances.ts
 */
import { readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import * as fontkit from "fontkit";

const fontFolder = fileURLToPath(new URL("../src/assets/fonts/", import.meta.url));
const tableFile = fileURLToPath(
  new URL("../src/foundations/model/text/drawingFontAdvances.ts", import.meta.url),
);

/** The code points that the table covers, in ascending order. */
const covered: readonly (number | [first: number, last: number])[] = [
  ...[0x0000, 0x0002, 0x000d],
  ...ranges([0x0020, 0x007e], [0x00a0, 0x017f]),
  ...[0x018f, 0x0192, 0x01a0, 0x01a1, 0x01af, 0x01b0, 0x01f0],
  ...ranges([0x01fa, 0x01ff], [0x0218, 0x021b]),
  ...[0x0237, 0x0259, 0x02bc, 0x02c6, 0x02c7, 0x02c9, 0x02da, 0x02dc, 0x02dd, 0x02f3],
  ...[0x1e00, 0x1e01, 0x1e3e, 0x1e3f],
  ...ranges([0x1e80, 0x1e85], [0x1ef2, 0x1ef9]),
  ...[0x2002, 0x2009, 0x200b, 0x2013, 0x2014, 0x2018, 0x2019, 0x201a, 0x201c, 0x201d, 0x201e],
  ...[0x2020, 0x2022, 0x2026, 0x2032, 0x2033, 0x2039, 0x203a, 0x2044, 0x20a3, 0x20a4],
  ...ranges([0x20a6, 0x20ac]),
  ...[0x20b1, 0x20b9, 0x20ba, 0x20bc, 0x20bd, 0x2113, 0x2122, 0x2212, 0xfeff, 0xfffd],
];

/** Widths that tell this release of the typeface from others, for every face in table order. */
const tellingWidths: Record<string, readonly number[]> = {
  "\u0000": [0, 0, 0, 0, 0, 0],
  " ": [470, 471, 472, 472, 466, 468],
  "0": [1011, 1024, 1030, 1035, 981, 1005],
  "-": [508, 633, 686, 739, 493, 716],
  A: [1181, 1204, 1213, 1223, 1146, 1186],
  W: [1560, 1546, 1541, 1535, 1513, 1488],
  a: [981, 973, 969, 965, 952, 936],
  i: [470, 495, 505, 516, 456, 500],
  "…": [1209, 1288, 1321, 1354, 1183, 1323],
  "\ufffd": [2101, 2101, 2101, 2101, 2101, 2101],
};

const faces = {
  "400": "400-normal",
  "500": "500-normal",
  "600": "600-normal",
  "700": "700-normal",
  "400i": "400-italic",
  "700i": "700-italic",
};

const codePoints = covered.flatMap((entry) =>
  typeof entry === "number" ? [entry] : countUp(entry[0], entry[1]),
);
const advances = Object.entries(faces).map(([key, file]) => ({ key, widths: readWidths(file) }));
checkRelease();
writeFileSync(tableFile, tableSource());

function ranges(...pairs: [number, number][]): [number, number][] {
  return pairs;
}

function countUp(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, i) => first + i);
}

/** The typeface comes in one file for Latin and one for Latin Extended; each letter is in one. */
function readWidths(face: string): number[] {
  const files = ["latin", "latin-ext"].map((part) => {
    const font = fontkit.create(
      readFileSync(`${fontFolder}roboto-condensed-${part}-${face}.woff2`),
    );
    if (!("hasGlyphForCodePoint" in font)) throw new Error(`${part}-${face} is no single font`);
    return font;
  });
  return codePoints.map((codePoint) => {
    const font = files.find((file) => file.hasGlyphForCodePoint(codePoint));
    if (!font) throw new Error(`${face} has no letter for U+${codePoint.toString(16)}`);
    return Math.round((font.glyphForCodePoint(codePoint).advanceWidth * 2048) / font.unitsPerEm);
  });
}

function checkRelease(): void {
  for (const [letter, expected] of Object.entries(tellingWidths)) {
    const index = codePoints.indexOf(letter.codePointAt(0) ?? -1);
    const found = advances.map((face) => face.widths[index]);
    if (found.join() === expected.join()) continue;
    throw new Error(`Another release of the typeface: "${letter}" is ${found}, not ${expected}`);
  }
}

function tableSource(): string {
  const glyphLines = inLines(codePoints.map(escaped), 94, "").map((line) => `  "${line}"`);
  const faceLines = advances.flatMap(({ key, widths }) => [
    `  "${key}": [`,
    ...inLines(
      widths.map((width) => `${width}, `),
      100,
      "    ",
    ).map((line) => line.trimEnd()),
    "  ],",
  ]);
  return `${[
    "// Written by scripts/makeFontAdvances.ts from the files in src/assets/fonts. Do not edit.",
    "",
    "/** The letters whose widths are known, in ascending order. */",
    `export const drawingGlyphList =\n${glyphLines.join(" +\n")};`,
    "",
    "/** One key for each face; the i stands for italic. */",
    `export type GlyphTableKey = ${advances.map(({ key }) => `"${key}"`).join(" | ")};`,
    "",
    "/** For each face, the widths of these letters in the same order; 2048 make one em. */",
    "export const glyphAdvances: Record<GlyphTableKey, readonly number[]> = {",
    ...faceLines,
    "};",
  ].join("\n")}\n`;
}

/** Letters outside plain ASCII are written as codes: many look alike or not at all. */
function escaped(codePoint: number): string {
  const letter = String.fromCodePoint(codePoint);
  if (letter === '"' || letter === "\\") return `\\${letter}`;
  const plain = codePoint >= 0x20 && codePoint < 0x7f;
  return plain ? letter : `\\u${codePoint.toString(16).padStart(4, "0")}`;
}

function inLines(pieces: readonly string[], width: number, indent: string): string[] {
  const lines = [indent];
  for (const piece of pieces) {
    const line = lines[lines.length - 1] ?? "";
    if (line.length + piece.trimEnd().length > width) lines.push(indent + piece);
    else lines[lines.length - 1] = line + piece;
  }
  return lines;
}
