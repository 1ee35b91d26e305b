/*
 * Checks the edits of single template items together with their neighbours: turning texts into
 * fields, picking by marquee, snapping and the default revision table. Most cases build a small
 * sheet with one closed cell through the template helper and compare positions in inches, y up.
 * The expected numbers follow from that cell, so a change to its corners shifts many of them.
 */
import { expect, test } from "vitest";
import type { TemplateText, TitleBlockTemplate } from "../../../foundations/model/scene";
import { exampleTemplate } from "../exampleTemplate";
import { columnEdges, moveColumnEdge, revisionTableBox } from "../revisionGrid";
import { templateTextBounds } from "../templateText";
import { defaultRevisionTable } from "./newItems";
import {
  copyTemplateItems,
  pasteTemplateItems,
  resizeTemplateBox,
  restyleTextInPlace,
  scaleTemplateText,
} from "./templateEdits";
import { addFieldUnderLabel, setFieldBinding, textToField } from "./templateFields";
import { templateItemsInRect } from "./templateItems";
import { snapMoveDelta, snapTemplatePoint } from "./templateSnapping";

const sheetNumber = { id: "sheet-number", bind: "sheet.number", height: 0.1 };

/** A cell from (10, 1) to (13, 2) on a sheet without a border */
function template(changes: Partial<TitleBlockTemplate> = {}): TitleBlockTemplate {
  // Border, revision table and logo are taken out rather than set to undefined, so code that asks
  // for them finds none.
  const { border: _, revisionTable: __, logo: ___, ...rest } = exampleTemplate;
  const lines: TitleBlockTemplate["lines"] = [
    {
      points: [
        [10, 1],
        [13, 1],
        [13, 2],
        [10, 2],
      ],
      closed: true,
    },
  ];
  // The changes are spread last, so a case can replace even the cell lines, as the one without
  // lines does.
  return {
    ...rest,
    designPaper: { width: 24, height: 18 },
    fields: [],
    texts: [],
    lines,
    ...changes,
  };
}

const value: TemplateText = { text: "J. Doe", x: 10.5, y: 1.3, height: 0.1, bold: true };
const label: TemplateText = { text: "Drawn by:", x: 10.1, y: 1.8, height: 0.08 };

test("a value becomes a field that fills its cell below the label", () => {
  const added = textToField(template({ texts: [value, label] }), 0);
  // Measured rather than written as a number, because the top of the field depends on how the
  // label text is measured.
  const labelBottom = templateTextBounds(label)[1];
  expect(added?.template.texts).toEqual([label]);
  expect(added?.template.fields).toEqual([
    {
      ...{ id: "project-line1", bind: "project.line1", height: 0.1, align: "left", bold: true },
      box: [10.04, 1.03, 12.96, labelBottom - 0.015],
    },
  ]);
});

test.each<[string, Partial<TitleBlockTemplate>, number[]]>([
  ["without a label it reaches to the line above", {}, [10.04, 1.03, 12.96, 1.97]],
  ["without lines it fills the paper", { lines: [] }, [0.04, 0.03, 23.96, 17.97]],
])("%s", (_, changes, box) => {
  const added = textToField(template({ texts: [value], ...changes }), 0);
  // The box keeps 0.04 from the lines at the sides and 0.03 below and above; without lines the
  // edges of the 24 by 18 paper take their place.
  expect(added?.template.fields[0]?.box).toEqual(box.map((edge) => expect.closeTo(edge, 6)));
});

test("a new field under a label has a value of its own, named after the label", () => {
  const added = addFieldUnderLabel(template({ texts: [label] }), 0);
  expect(added?.template.texts).toEqual([label]);
  // The colon of the label is dropped and the words are joined for the id and the binding, while
  // the label itself keeps its space.
  expect(added?.template.fields[0]).toMatchObject({
    ...{ id: "custom-drawnBy", bind: "custom.drawnBy", label: "Drawn by", scope: "project" },
    height: expect.closeTo(0.12, 6),
  });
});

test("a field bound to a value of the project again has no scope left", () => {
  const field = { ...sheetNumber, box: [10, 1, 11, 2] as [number, number, number, number] };
  const custom = setFieldBinding(template({ fields: [field] }), field.id, "custom");
  expect(custom.fields[0]).toMatchObject({
    bind: "custom.field",
    label: "Field",
    scope: "project",
  });
  const fixed = setFieldBinding(custom, field.id, "sheet.title");
  // The keys are looked at because toEqual would let a scope that is present but undefined pass.
  expect(Object.keys(fixed.fields[0] ?? {})).not.toContain("scope");
});

test("pasted fields get free ids and take their samples along", () => {
  const box: [number, number, number, number] = [10, 1, 11, 2];
  const ids = ["sheet-number", "sheet-number-2"];
  const source = template({ fields: ids.map((id) => ({ ...sheetNumber, id, box })) });
  // The sheet has no logo, and a clip never takes one, so that key adds nothing to the copy.
  const clip = copyTemplateItems(source, ["field:sheet-number-2", "logo"], {
    "sheet-number-2": "AV101",
  });
  if (!clip) throw new Error("Nothing was copied.");
  const pasted = pasteTemplateItems(source, clip, { dx: 1, dy: -0.5 });
  // The number is cut from sheet-number-2 first, so the search goes on from sheet-number to 3
  // instead of giving sheet-number-2-2.
  expect(pasted.keys).toEqual(["field:sheet-number-3"]);
  expect(pasted.samples).toEqual({ "sheet-number-3": "AV101" });
  expect(pasted.template.fields[2]?.box).toEqual([11, 0.5, 12, 1.5]);
  // A copy with no field, text or line in it is null, not an empty clip.
  expect(copyTemplateItems(source, ["logo", "table"], {})).toBeNull();
});

test("a corner stops short of the opposite one", () => {
  // The bottom would go to 4, past the top at 2, and stops 0.05 below it; the left side moves
  // freely to 1.5.
  expect(resizeTemplateBox([1, 1, 2, 2], "sw", { dx: 0.5, dy: 3 })).toEqual([1.5, 1.95, 2, 2]);
});

test("a text keeps a size that can be seen, and its width follows", () => {
  const source = template({ texts: [{ ...label, height: 0.1, wrapWidth: 2 }] });
  // 0.1 times 0.1 would be 0.01, so the height stops at 0.02. That is a fifth of the old height,
  // and the wrap width of 2 shrinks by the same fifth to 0.4.
  expect(scaleTemplateText(source, 0, 0.1).texts[0]).toMatchObject({
    height: 0.02,
    wrapWidth: expect.closeTo(0.4, 9),
  });
});

test("another alignment leaves a text where it stands", () => {
  const restyled = restyleTextInPlace(value, { align: "right", vAlign: "top" });
  const bounds = templateTextBounds(value);
  expect(templateTextBounds(restyled)).toEqual(bounds.map((edge) => expect.closeTo(edge, 9)));
  // A text aligned right is held at its right edge, so x has to move there for the text to stay.
  expect(restyled.x).toBeCloseTo(bounds[2]);
});

test("a marquee to the right takes what lies wholly inside, to the left also what it touches", () => {
  const source = template({ fields: [{ ...sheetNumber, box: [10.2, 1.2, 11, 1.8] }] });
  // The field reaches to 11 but this marquee ends at 10.5, so the field is not wholly inside.
  expect(templateItemsInRect(source, [10.1, 1.1, 10.5, 1.9], true)).toEqual([]);
  expect(templateItemsInRect(source, [10.1, 1.1, 11.1, 1.9], true)).toEqual(["field:sheet-number"]);
  // Field and marquee share only the edge at x = 11, which is enough to count as touching.
  expect(templateItemsInRect(source, [11, 1.1, 12, 1.9], false)).toEqual([
    "line:0",
    "field:sheet-number",
  ]);
});

const targets = { xValues: [5], yValues: [], points: [[5, 5] as [number, number]] };
const snapping = { targets, tolerance: 0.06, step: 0.125 };

test.each([
  ["the left edge to a line", [1, 0, 2, 1], 3.97, 4],
  ["the middle, when it is nearer", [1, 0, 2.02, 1], 3.47, 3.49],
  ["without a line near, by whole steps from where it was", [1.03, 0, 2, 1], 0.3, 0.25],
])("a move snaps %s", (_, bounds, dx, expected) => {
  const box = bounds as [number, number, number, number];
  // Left edge: 1 + 3.97 is 4.97, within 0.06 of the line at 5, so dx becomes 4. Middle: 1.51 +
  // 3.47 is 4.98, so dx becomes 3.49. With no line near, 0.3 is rounded to two steps of 0.125, and
  // the box keeps its odd start of 1.03.
  expect(snapMoveDelta(box, { dx, dy: 0 }, snapping).dx).toBeCloseTo(expected);
});

test("a drawn point lands on a corner, on a line, or on the grid", () => {
  expect(snapTemplatePoint([0, 0], [5.03, 4.97], snapping)).toEqual([5, 5]);
  // The axes snap apart from each other here: x goes to the line at 5, and y, with no line near,
  // to 26 steps of 0.125.
  expect(snapTemplatePoint([0, 0], [5.03, 3.3], snapping)).toEqual([5, 3.25]);
  // Steps are counted from the first point, not from zero: 0.35 is nearest to three steps, and
  // 1.05 + 0.375 is 1.425.
  expect(snapTemplatePoint([1.05, 0], [1.4, 0], snapping)).toEqual([1.425, 0]);
});

test.each([
  ["under its heading", [{ text: "REVISIONS", x: 10.1, y: 7, height: 0.1 }], [10.1, 6.9]],
  ["where there is room without one", [], [10.1, 8.9]],
])("a new revision table stands %s, inside the title block", (_, texts, corner) => {
  const region: TitleBlockTemplate["region"] = { anchor: "right", rect: [10, 1, 13, 9] };
  const table = defaultRevisionTable(template({ region, texts }));
  // A table without a box would give zeros here, which fail the checks below.
  const [left = 0, bottom = 0, right = 0, top = 0] = revisionTableBox(table) ?? [];
  // One decimal allows a difference of less than 0.05, enough for a heading whose measured bottom
  // is not exactly at its y. Without a heading the free place starts at the top, 9, and the header
  // hangs 0.1 lower.
  expect([left, top]).toEqual(corner.map((value) => expect.closeTo(value, 1)));
  expect(bottom).toBeGreaterThan(1);
  expect(right).toBeLessThan(13);
});

test("neighbouring columns of a revision table keep one edge", () => {
  const { columns } = defaultRevisionTable(template());
  const edges = columnEdges(columns);
  // Three columns have six ends, but neighbours share theirs, which leaves four edges.
  expect(edges).toHaveLength(4);
  const [, second] = edges;
  const moved = second ? moveColumnEdge(columns, second, 11) : columns;
  expect([moved[0]?.x1, moved[1]?.x0]).toEqual([11, 11]);
  expect(moved[2]).toEqual(columns[2]);
});
