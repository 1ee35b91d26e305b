/*
 * Turns small TEXT and MTEXT entities into words with a place, an alignment and a boldness, and
 * checks the result. `read` writes one entity as DXF, parses it back and calls the reader for its
 * type, so escapes such as `\U+00F6` are already letters when that reader sees them.
 */
import { expect, test } from "vitest";
import { dxfEntity } from "../../../../tests/fixtures/dxfDrawing";
import { groupDxfEntities, parseDxfPairs } from "../../../foundations/model/dxf/dxfPairs";
import { identityMatrix } from "../../../foundations/model/geometry/matrices";
import { readDxfText, readMtext } from "./dxfText";

function read(type: "TEXT" | "MTEXT", groups: Parameters<typeof dxfEntity>[1]) {
  const [entity] = groupDxfEntities(parseDxfPairs(dxfEntity(type, [[40, 1], ...(groups ?? [])])));
  if (!entity) throw new Error("No entity");
  return type === "TEXT"
    ? readDxfText(entity, identityMatrix, "0")
    : readMtext(entity, identityMatrix, "0");
}

// `%%u` leaves nothing behind, while `%%065` stays because 0 is no sign letter.
test.each([
  ["%%c50 %%P2%%%", "⌀50 ±2%"],
  ["%%uSECTION%%U A", "SECTION A"],
  ["%%065 stays", "%%065 stays"],
  ["L^ R", "L^R"],
  ["H\\U+00F6rsaal \\U+8b1b", "Hörsaal 講"],
])("signs of %s", (written, text) => {
  expect(read("TEXT", [[1, written]])?.text).toBe(text);
});

// A doubled backslash must be taken as one mark, or the `\P` in `\\Plans` would end a paragraph. A
// setting without its semicolon stays as text.
test.each([
  ["{\\fArial|b0|i0;\\H0.8x;Rack}\\~2", "Rack 2"],
  ["\\A1;\\S1^2; in \\{open\\}", "1/2 in {open}"],
  ["C:\\\\Plans\\\\Title;x.dwg", "C:\\Plans\\Title;x.dwg"],
  ["B\\U+00FCro {\\U+2116}", "Büro №"],
  ["\\P\\POne\\P\\PTwo\\P", "One\n\nTwo"],
  ["\\fArial never ends", "\\fArial never ends"],
])("formatted text %s", (written, text) => {
  expect(read("MTEXT", [[1, written]])?.text).toBe(text);
});

test("long formatted texts are joined, and their bold paragraphs are known", () => {
  const pieces: [number, string][] = [
    [3, "{\\fArial|b1|i0;ACME "],
    [3, "AUDIO}\\P12 Mill "],
    [1, "Lane"],
  ];
  // Attachment 9 counts as 8 from zero: 8 % 3 = 2 is right, and 8 / 3 rounded down is 2, the last
  // baseline.
  expect(read("MTEXT", [...pieces, [71, 9], [44, 1.5]])).toMatchObject({
    ...{ text: "ACME AUDIO\n12 Mill Lane", bold: false, boldParagraphs: [0] },
    ...{ align: "right", vAlign: "lastBaseline", lineSpacing: 1.5 },
  });
});

// Group 11 counts only when 72 or 73 isn't 0. A stretched text takes the middle of both x values,
// (0 + 10) / 2 = 5, but the y of its start. Group 230 of -1 mirrors x, so -2 becomes 2 and left
// becomes right.
test.each<[string, [number, number][], object]>([
  [
    "of a mirrored block, readable and in its place",
    [
      [10, -2],
      [50, 0],
      [230, -1],
    ],
    { x: 2, y: 0, align: "right", rotation: 0 },
  ],
  [
    "at its start",
    [
      [10, 2],
      [20, 1],
    ],
    { x: 2, y: 1, align: "left", vAlign: "baseline" },
  ],
  [
    "centred",
    [
      [10, 2],
      [11, 5],
      [21, 1],
      [72, 1],
    ],
    { x: 5, y: 1, align: "center" },
  ],
  [
    "in the middle of a point",
    [
      [11, 5],
      [21, 1],
      [72, 4],
    ],
    { x: 5, y: 1, vAlign: "middle" },
  ],
  [
    "between two points",
    [
      [10, 0],
      [11, 10],
      [21, 3],
      [72, 5],
    ],
    { x: 5, y: 0, align: "center" },
  ],
])("a text stands %s", (_, groups, expected) => {
  expect(read("TEXT", [[1, "A"], ...groups])).toMatchObject(expected);
});
