/*
 * Checks how a DXF drawing of a title block becomes a template, from the text of the file to
 * fields, texts, lines, border and stretch bands. Most tests list a few entities, wrap them into a
 * DXF through one helper and compare the resulting draft, its samples and the sentences it
 * reports. Drawings are written in their own coordinates, while templates count from the corner of
 * the paper. A frame of 35 by 23 is centred on paper of 36 by 24, so most expected numbers are the
 * drawn ones plus 0.5.
 */
import { expect, test } from "vitest";
import {
  dxfBox,
  dxfDrawing,
  dxfForm,
  dxfLine,
  dxfText,
} from "../../../../tests/fixtures/dxfDrawing";
import type { TemplateText } from "../../../foundations/model/scene";
import { templateProblems } from "../editing/templateProblems";
import { templateTextBounds } from "../templateText";
import { importTitleBlockDxf } from "./analyzeTitleBlock";

/**
 * A DXF header as pairs of group code and value: code 9 names a variable, and the pairs after it
 * hold its value.
 */
type Header = [code: number, value: string | number][];

/**
 * Returns its arguments unchanged; it is there so that TypeScript reads the literals as pairs and
 * not as loose arrays.
 */
const pairs = (...header: Header) => header;
const inches = pairs([9, "$INSUNITS"], [70, 1]);

/**
 * Findings are cut down to their texts, which lets tests compare whole sentences. Units are inches
 * unless another header is given.
 */
function importDrawing(entities: string[], header = inches) {
  const draft = importTitleBlockDxf(dxfDrawing({ header, entities }), "Acme 36x24");
  return { ...draft, findings: draft.findings.map(({ text }) => text) };
}

/** A sheet of 36 by 24 inches with a strip at its right; the boxes are 2 high, from the bottom. */
const strip = [
  dxfBox([0, 0], [35, 23]),
  dxfLine([32, 0], [32, 23]),
  ...[2, 4, 6, 8, 10].map((y) => dxfLine([32, y], [35, y])),
];
/**
 * Box 0 lies between 0 and 2, box 1 between 2 and 4. The text starts 0.2 below the top of its box:
 * box 3 gives y = 7.8.
 */
const label = (text: string, box: number) => dxfText(text, [32.1, 2 * box + 1.8], 0.08);

test("a bordered strip with an empty box becomes a template with a live sheet number", () => {
  const { template, findings } = importDrawing([
    dxfBox([0, 0], [35, 23]),
    dxfLine([32, 0], [32, 23]),
    dxfLine([32, 1.5], [35, 1.5]),
    dxfText("SHEET NO:", [32.1, 1.3], 0.08),
  ]);
  // The label at (32.1, 1.3) moves by 0.5 to (32.6, 1.8), and the field gets the room below it, up
  // to 1.785. The vertical stretch runs from the rule at 1.5 + 0.5 = 2 to the border at 23.5, each
  // drawn in by 0.02.
  expect(template).toMatchObject({
    name: "Acme 36x24",
    designPaper: { width: 36, height: 24 },
    border: { rect: [0.5, 0.5, 35.5, 23.5] },
    region: { anchor: "right", rect: [32.5, 0.5, 35.5, 23.5] },
    stretch: { x: [0.5, 32.5], y: [2.02, 23.48] },
    texts: [{ text: "SHEET NO:", x: 32.6, y: 1.8 }],
    fields: [
      {
        ...{ id: "sheet-number", bind: "sheet.number", box: [32.54, 0.53, 35.46, 1.785] },
        ...{ height: 0.5, align: "center" },
      },
    ],
  });
  // The divider and the one rule; the outer box has become the border and isn't drawn twice.
  expect(template.lines).toHaveLength(2);
  expect(templateProblems(template)).toEqual([]);
  expect(findings).toEqual([
    "The “SHEET NO” box had no value in the drawing. It is now the Sheet number field.",
    "Found a sheet border. Drawn for 24 × 36, centred on it. It replaces Lumora’s border on sheets that use this title block.",
    "Found a title block strip along the right edge.",
  ]);
});

test("project lines are given away from the top, then values of their own are made", () => {
  // map passes the index as the box, so CLIENT is lowest in box 0 and PROJECT highest in box 3.
  // Three project lines are used up from the top, and CLIENT gets a custom field for the whole
  // project.
  const { template } = importDrawing([
    ...strip,
    ...["CLIENT", "PROJECT TITLE", "PROJECT NAME", "PROJECT"].map(label),
  ]);
  expect(template.fields.map(({ bind, label, scope }) => [bind, label, scope])).toEqual([
    ["project.line1", "PROJECT", undefined],
    ["project.line2", "PROJECT NAME", undefined],
    ["project.line3", "PROJECT TITLE", undefined],
    ["custom.client", "CLIENT", "project"],
  ]);
});

test("attributes become fields by their label, or else by their CAD tag", () => {
  // Each attribute is a tag, a value, a position and a height. DWG_NO lies in the box labelled
  // DATE and follows that label; ROOM_NO has no label in its box and goes by its tag.
  const { template, findings, samples } = importDrawing([
    ...strip,
    label("DATE", 0),
    label("TITLE", 1),
    label("PHASE:", 5),
    dxfForm([
      ["DWG_NO", "3 May", [33, 0.5], 0.1],
      ["T1", "Plan", [33, 3.2], 0.2],
      ["T2", "Level 2", [33, 2.8], 0.2],
      ["CLIENT_NAME", "City", [33, 5], 0.1],
      ["ROOM_NO", "12", [33, 7], 0.1],
      ["DATE", "4 May", [33, 9], 0.1],
      ["A1", "Design", [33, 11.2], 0.1],
      ["A2", "Stage 3", [33, 10.8], 0.1],
    ]),
  ]);
  // Fields are listed from the top down. Two of them show the date, so the lower one gets the id
  // suffix "-2" to keep ids unique.
  expect(template.fields.map(({ id, bind, lines }) => [id, bind, lines])).toEqual([
    ["custom-phase", "custom.phase", 2],
    ["project-date", "project.date", undefined],
    ["custom-roomNo", "custom.roomNo", undefined],
    ["project-line3", "project.line3", undefined],
    ["sheet-title", "sheet.title", 2],
    ["project-date-2", "project.date", undefined],
  ]);
  // T1 and T2 stand above each other in the TITLE box, so they become one field of two lines with
  // a joined sample.
  expect(samples["sheet-title"]).toBe("Plan Level 2");
  expect(findings.slice(0, 2)).toEqual([
    "The CAD tag ROOM_NO has no label next to it. It is a custom field called “Room no”.",
    "The CAD tag DWG_NO sits in the “DATE” box, so it is the Date field. Change it if the tag was right.",
  ]);
});

test("labels without rules between them keep the value beside or below each of them", () => {
  // All of these lie in box 0. JW stands beside its label, 1:50 below its own, and the large
  // "SHEET NO." is the value under SHEET and not another label.
  const { template, findings, samples } = importDrawing([
    ...strip,
    dxfText("DRAWN:", [32.1, 1.7], 0.08),
    dxfText("JW", [32.6, 1.7], 0.1),
    dxfText("SCALE", [34, 1.7], 0.08),
    dxfText("1:50", [34, 1.4], 0.1),
    dxfText("SHEET", [32.1, 0.9], 0.08),
    dxfText("SHEET NO.", [32.1, 0.4], 0.3),
  ]);
  expect(samples).toEqual({
    "project-drawnBy": "JW",
    "sheet-scale": "1:50",
    "sheet-number": "SHEET NO.",
  });
  // Texts that became values are gone from here, or they would be drawn beneath their live fields.
  expect(template.texts.map(({ text }) => text)).toEqual(["DRAWN:", "SCALE", "SHEET"]);
  expect(findings[0]).toBe("“JW” was plain text in the Drawn by box. It is now that live field.");
  // Half an inch lies between the drawing and its paper.
  const scale = template.fields.find(({ bind }) => bind === "sheet.scale")?.box ?? [];
  expect(scale[0]).toBe(34.5);
  // The value stands on y = 1.4 and is 0.1 high, so its middle is 1.45 in the drawing and 1.95 on
  // paper.
  expect(((scale[1] ?? 0) + (scale[3] ?? 0)) / 2).toBeCloseTo(1.95, 1);
});

test("a ruled revision table draws itself; the revisions of the old project are left out", () => {
  // The last rule closes a box above the table, which is as high as a row.
  const rows = [10, 10.3, 10.6, 10.9, 11.2, 11.5];
  // The rule at 10 already belongs to the strip, hence slice(1). The column rules end at 11.2,
  // which leaves a header from 10 to 10.3 and three rows of 0.3 above it.
  const entities = [
    ...strip,
    ...rows.slice(1).map((y) => dxfLine([32, y], [35, y])),
    ...[32.5, 34.2].map((x) => dxfLine([x, 10], [x, 11.2])),
    ...[
      dxfText("REV", [32.1, 10.1], 0.08),
      dxfText("DESCRIPTION", [32.6, 10.1], 0.08),
      dxfText("DATE", [34.3, 10.1], 0.08),
      dxfText("Issued", [32.6, 10.4], 0.08),
    ],
  ];
  const { template, findings } = importDrawing(entities);
  // The header is at the bottom, so entries are added upwards. The column rules at 32.5 and 34.2
  // become 33 and 34.7 on paper.
  expect(template.revisionTable).toMatchObject({
    ...{ header: [10.5, 10.8], rowHeight: 0.3, rows: 3, direction: "up", grid: true },
    columns: [
      { bind: "rev", x0: 32.5, x1: 33, label: "REV" },
      { bind: "description", x0: 33, x1: 34.7, label: "DESCRIPTION" },
      { bind: "date", x0: 34.7, x1: 35.5, label: "DATE" },
    ],
  });
  // The headings live on as column labels, and "Issued" was an entry of the old project.
  expect(template.texts).toEqual([]);
  // The divider of the strip, and the rules of the boxes below and above the table
  expect(template.lines).toHaveLength(6);
  expect(findings[0]).toBe("Left out 1 sample revision entry.");
});

test("words of a revision table without columns stay words", () => {
  // The words stand in one row at y = 15, where the strip has no rules that could make columns.
  const words = ["REV", "DESCRIPTION", "Acme"].map((word, i) =>
    dxfText(word, [32.2 + i, 15], 0.08),
  );
  const { template } = importDrawing([...strip, ...words]);
  expect(template.revisionTable).toBeUndefined();
  expect(template.texts).toHaveLength(3);
});

test("a name that begins inside its box shrinks before it leaves the strip", () => {
  const name = dxfText("ACME SOUND AND VISION", [32.4, 12], 0.28);
  // The left end stays where it was drawn, at 32.4 + 0.5. The right end has to stay within the
  // strip, which ends at 35 + 0.5.
  const [text] = importDrawing([...strip, name]).template.texts;
  const [left, , right] = templateTextBounds(text as TemplateText);
  expect(left).toBeCloseTo(32.9);
  expect(right).toBeLessThan(35.5);
});

test("turned texts are drawn level in their own box", () => {
  // Group code 50 is the rotation in degrees, so this text runs upwards from y = 12.
  const turned = dxfText("ACME SOUND AND VISION", [33.6, 12], 0.3, [[50, 90]]);
  const { template, findings } = importDrawing([...strip, turned]);
  const [text] = template.texts;
  expect(text).toMatchObject({ align: "center", vAlign: "middle" });
  // Turned by 90 degrees, the letters reach from the baseline at 33.6 back to 33.3. Their middle
  // is 33.45, or 33.95 on paper.
  expect(text?.x).toBeCloseTo(33.95);
  expect(text?.y).toBeGreaterThan(13);
  expect(findings[0]).toBe("1 turned text is drawn level, such as “ACME SOUND AND VISION”.");
});

const limits = (width: number): Header => [
  ...inches,
  ...pairs([9, "$LIMMIN"], [10, 0], [20, 0], [9, "$LIMMAX"], [10, width], [20, 24]),
];
/**
 * 914.4 by 609.6 is 36 by 24 inches at 25.4 mm each. The row below passes an empty header, so the
 * unit has to be found from the size.
 */
const millimetres = [dxfBox([0, 0], [914.4, 609.6]), dxfLine([700, 0], [700, 609.6])];
/**
 * The frame is 34.5 wide and leaves 1 at the left but 0.5 at the right, which shows whether its
 * place is kept or centred.
 */
const offCentre = [dxfBox([1, 0.5], [35.5, 23.5]), dxfLine([32, 0.5], [32, 23.5])];

// Limits of exactly 36 by 24 are the paper, so the frame keeps its place. With 36.06 they aren't,
// and the frame is centred: (36 - 34.5) / 2 = 0.75. A strip alone gives no border and falls back
// to 36 by 24.
test.each<[string, string[], Header, [number, number], number[] | undefined]>([
  ["in millimetres that it doesn't name", millimetres, [], [36, 24], [0, 0, 36, 24]],
  ["set up on its sheet", offCentre, limits(36), [36, 24], [1, 0.5, 35.5, 23.5]],
  ["with other limits", offCentre, limits(36.06), [36, 24], [0.75, 0.5, 35.25, 23.5]],
  [
    "that shows the edge of its paper",
    [dxfBox([0, 0], [24, 18]), dxfBox([1, 0.5], [23.5, 17.5]), dxfLine([21, 0.5], [21, 17.5])],
    inches,
    [24, 18],
    [1, 0.5, 23.5, 17.5],
  ],
  ["of a strip alone", [dxfBox([0, 0], [3, 20])], inches, [36, 24], undefined],
])("a drawing %s finds its paper", (_, entities, header, [width, height], border) => {
  const { template } = importDrawing(entities, header);
  expect(template.designPaper).toEqual({ width, height });
  expect(template.border?.rect).toEqual(border);
  expect(template.region.anchor).toBe("right");
  expect(templateProblems(template)).toEqual([]);
});

const frame = dxfBox([0, 0], [35, 23]);
const rightDivider = dxfLine([32, 0], [32, 23]);
const bottomDivider = dxfLine([0, 2], [35, 2]);

// Expected rectangles are on paper, 0.5 beyond the drawn lines. With both dividers the right strip
// takes the shared corner, until a text in the bottom strip tips the choice. With nothing to go
// by, a corner of 4 by 2 inches is taken.
test.each<[string, string[], string, number[]]>([
  [
    "the corner where both strips meet goes to the right one",
    [rightDivider, bottomDivider],
    "right",
    [32.5, 0.5, 35.5, 23.5],
  ],
  [
    "the strip with more texts",
    [rightDivider, bottomDivider, dxfText("A", [5, 1], 0.1)],
    "bottom",
    [0.5, 0.5, 35.5, 2.5],
  ],
  [
    "lines that hang together in the corner",
    [dxfLine([30, 0], [30, 3]), dxfLine([30, 3], [35, 3])],
    "bottom-right",
    [30.5, 0.5, 35.5, 3.5],
  ],
  ["texts in the corner", [dxfText("A", [31, 2], 0.1)], "bottom-right", [31.25, 0.5, 35.5, 2.75]],
  ["nothing", [], "bottom-right", [31.5, 0.5, 35.5, 2.5]],
])("the title block is found by %s", (_, entities, anchor, rect) => {
  expect(importDrawing([frame, ...entities]).template.region).toEqual({ anchor, rect });
});

test.each([
  ["without lines", dxfDrawing({ entities: [dxfText("A", [0, 0], 1)] }), "No lines were found"],
  ["that is no DXF", "Acme\nAudio", "Save it from CAD as an ASCII DXF."],
  [
    "as large as the building",
    dxfDrawing({ header: inches, entities: [dxfBox([0, 0], [1728, 1152])] }),
    "This drawing measures 1728 × 1152 inches.",
  ],
  [
    "with a whole building in it",
    dxfDrawing({ entities: Array.from({ length: 30_000 }, () => rightDivider) }),
    "too large for a title block",
  ],
])("a file %s is refused in one sentence", (_, text, message) => {
  // With a string, toThrow looks for it within the message, so the rows may give only a part of
  // the sentence.
  expect(() => importTitleBlockDxf(text, "A")).toThrow(message);
});

test("an empty frame keeps its shape on other paper while there is room beside it", () => {
  const frame = dxfBox([32.2, 16], [34.8, 22.5]);
  const cells = [dxfLine([32, 15], [35, 15]), dxfLine([32, 10], [35, 10])];
  const words = [dxfText("ACME", [32.1, 14.7], 0.2), dxfText("SHEET NO:", [32.1, 9.8], 0.08)];
  // Returns only the vertical band that grows or shrinks when the template is put on paper of
  // another height.
  const banded = (entities: string[]) =>
    importDrawing([dxfBox([0, 0], [35, 23]), dxfLine([32, 0], [32, 23]), ...entities]).template
      .stretch.y;
  const [from, to] = banded([frame, ...cells, ...words]);
  // The band falls between the rules at 10 and 15, which are 10.5 and 15.5 on paper, and so misses
  // the empty frame above them.
  expect([from >= 10.5, to <= 15.5]).toEqual([true, true]);
  // Without cells, the room below the frame is used: from the border at 0.5 to the frame's lower
  // edge at 16.5, drawn in by 0.02 at both ends.
  expect(banded([frame])).toEqual([0.52, 16.48]);
});

test("other paper takes its height from the room below a revision table, not from the address", () => {
  const grid = [
    ...[18, 18.3, 18.6].map((y) => dxfLine([32, y], [35, y])),
    ...[32.5, 34.2].map((x) => dxfLine([x, 18], [x, 18.6])),
  ];
  const words = [
    ...[dxfText("REV", [32.1, 18.4], 0.08), dxfText("DESCRIPTION", [32.6, 18.4], 0.08)],
    ...[dxfText("DATE", [34.3, 18.4], 0.08), dxfText("12 Harbour Street", [32.1, 22], 0.1)],
    dxfText("SHEET NO:", [32.1, 1.8], 0.08),
  ];
  // The first two entries of the strip are its frame and divider; its other rules would cut up the
  // free room below the table.
  const { template } = importDrawing([
    ...strip.slice(0, 2),
    dxfLine([32, 2], [35, 2]),
    ...grid,
    ...words,
  ]);
  // From the rule at 2 to the foot of the table at 18, each moved by 0.5 and drawn in by 0.02. The
  // address at y = 22 lies above the band.
  expect(template.stretch.y).toEqual([2.52, 18.48]);
});

test("in any language, what stands under a label stays as it was drawn", () => {
  const { template, findings } = importDrawing([
    ...strip,
    dxfText("Projekt", [32.1, 1.8], 0.08),
    dxfText("Neubau Konzerthaus", [32.3, 0.5], 0.15),
    dxfText("Чертил:", [32.1, 3.8], 0.08),
    dxfText("J. Weber", [32.3, 2.5], 0.15),
    dxfText("縮尺", [32.1, 5.8], 0.08),
    // The name of the office stands over its address, and is no label.
    dxfText("ACME", [32.1, 7.7], 0.2),
    dxfText("12 Harbour Street", [32.1, 7.4], 0.08),
  ]);
  expect(template.fields).toEqual([]);
  // All seven words that were drawn are still there, labels and values alike.
  expect(template.texts).toHaveLength(7);
  // The labels are named from the top down and without their colons.
  expect(findings[0]).toBe(
    "No live field stands under “縮尺”, “Чертил”, and “Projekt”. Click a label or the text below it to add one.",
  );
});

test("a strip that is full from side to side grows in its widest field", () => {
  // Left edges of the boxes. PROJECT reaches from 3 to 20 and is the widest at 17; the others are
  // 3, 8 and 7 wide.
  const boxes = { DATE: 0, PROJECT: 3, SCALE: 20, "SHEET NO.": 28 };
  const { template } = importDrawing([
    dxfBox([0, 0], [35, 23]),
    dxfLine([0, 2], [35, 2]),
    ...Object.entries(boxes).flatMap(([text, x]) => [
      dxfLine([x, 0], [x, 2]),
      dxfText(text, [x + 0.1, 1.8], 0.08),
    ]),
  ]);
  const [from, to] = template.stretch.x;
  const project = template.fields.find(({ bind }) => bind === "project.line1")?.box ?? [];
  // Should the field be missing, the comparison with NaN fails, so the test can't pass by
  // accident.
  expect(from).toBeGreaterThan(project[0] ?? Number.NaN);
  expect(to).toBeLessThan(project[2] ?? Number.NaN);
  expect(to - from).toBeGreaterThan(8);
});
