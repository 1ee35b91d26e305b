/*
 * Holds one complete template as plain data, with two small helpers for its lines and labels.
 * Measures are inches with the origin at the lower left, and rectangles run left, bottom, right,
 * top. The strip is 3 wide, from 32.5 to the border at 35.5, and the stretch bands cover the space
 * to its left and the part above the rule at 9. Other parts have to agree with those numbers: four
 * revision rows of 0.3 above the header's top at 7 reach 8.2, below the text centred at 8.6. Tests
 * build on these ids, places and sizes too.
 */
import type { TitleBlockTemplate } from "../../foundations/model/scene";

/**
 * A whole title block: a strip along the right edge of a landscape sheet. The assistant's
 * instructions show it as the file to follow.
 */
export const exampleTemplate: TitleBlockTemplate = {
  $schema: "schemas/lmtb-v1.schema.json",
  lmtb: 1,
  id: "tb-example-design-co",
  name: "Example Design Co",
  units: "inches",
  designPaper: { width: 36, height: 24 },
  border: { rect: [0.5, 0.5, 35.5, 23.5], lineWidth: 0.04 },
  region: { anchor: "right", rect: [32.5, 0.5, 35.5, 23.5] },
  stretch: { x: [0.5, 32.5], y: [9, 23.5] },
  lines: [
    {
      points: [
        [0.5, 0.5],
        [35.5, 0.5],
        [35.5, 23.5],
        [0.5, 23.5],
      ],
      lineWidth: 0.04,
      closed: true,
    },
    line([32.5, 0.5], [32.5, 23.5], 0.03),
    line([32.5, 1.1], [34, 1.1]),
    line([34, 0.5], [34, 1.7]),
    ...[1.7, 2.9, 4.1, 4.7, 9].map((y) => line([32.5, y], [35.5, y])),
  ],
  texts: [
    label("DRAWN BY:", 32.58, 0.98),
    label("DATE:", 32.58, 1.58),
    label("SHEET:", 34.08, 1.58),
    label("SHEET TITLE:", 32.58, 2.78),
    label("PROJECT:", 32.58, 3.98),
    label("PROJECT NO.:", 32.58, 4.36),
    {
      text: "Example Design Co, 12 Mill Lane, Northgate\nThese drawings may be copied for this project only.",
      x: 34,
      y: 8.6,
      height: 0.07,
      align: "center",
      vAlign: "middle",
      wrapWidth: 2.8,
      boldParagraphs: [0],
    },
  ],
  fields: [
    {
      id: "drawn-by",
      bind: "project.drawnBy",
      box: [32.6, 0.55, 33.95, 0.9],
      height: 0.1,
      align: "center",
    },
    {
      id: "date",
      bind: "project.date",
      box: [32.6, 1.15, 33.95, 1.5],
      height: 0.1,
      align: "center",
    },
    {
      id: "sheet-number",
      bind: "sheet.number",
      box: [34.05, 0.6, 35.45, 1.45],
      height: 0.35,
      align: "center",
      bold: true,
    },
    {
      id: "sheet-title",
      bind: "sheet.title",
      box: [32.6, 1.8, 35.4, 2.65],
      height: 0.14,
      align: "center",
      lines: 2,
    },
    {
      id: "project-1",
      bind: "project.line1",
      box: [32.6, 3.4, 35.4, 3.75],
      height: 0.14,
      align: "center",
    },
    {
      id: "project-2",
      bind: "project.line2",
      box: [32.6, 3, 35.4, 3.35],
      height: 0.11,
      align: "center",
    },
    {
      id: "project-number",
      bind: "custom.projectNumber",
      label: "Project No.",
      scope: "project",
      box: [33.55, 4.2, 35.4, 4.6],
      height: 0.1,
      align: "left",
    },
  ],
  revisionTable: {
    header: [6.7, 7],
    rowHeight: 0.3,
    rows: 4,
    direction: "up",
    height: 0.08,
    columns: [
      { bind: "rev", x0: 32.5, x1: 33.1, align: "center", label: "REV" },
      { bind: "description", x0: 33.1, x1: 34.9, align: "left", label: "DESCRIPTION" },
      { bind: "date", x0: 34.9, x1: 35.5, align: "center", label: "DATE" },
    ],
    grid: true,
    lineWidth: 0.02,
  },
  logo: { box: [32.6, 4.8, 35.4, 6.6] },
};

/**
 * This must stay a function declaration: the template above calls it while the module loads, and a
 * const arrow function would not be set yet. Rules inside the strip use the default width, and
 * only its left edge passes a heavier 0.03.
 */
function line(from: [number, number], to: [number, number], lineWidth = 0.02) {
  return { points: [from, to], lineWidth };
}

/**
 * Most labels start 0.08 right of the line beside them and 0.12 under the rule above: 32.58 and
 * 0.98 belong to the lines at 32.5 and 1.1.
 */
function label(text: string, x: number, y: number) {
  return { text, x, y, height: 0.08 };
}
