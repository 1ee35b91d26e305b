import type {
  Rect4,
  TemplateRevisionTable,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { drawnTolerance, rectCentre, rectHolds, rectsOverlap } from "../analysis/rectangles";
import { templateRules } from "../analysis/rules";
import { contentBoxes } from "../analysis/stretchBands";
import { templateTextBounds } from "../templateText";

/** Items of which a title block has one: where they stand when they are added by hand. */

/** Where a new logo box stands: in the middle of the title block. */
export function defaultLogoBox({ region }: TitleBlockTemplate): Rect4 {
  const [left, bottom, right, top] = region.rect;
  const [x, y] = rectCentre(region.rect);
  const halfWidth = Math.min(2.5, 0.8 * (right - left)) / 2;
  const halfHeight = Math.min(1.2, 0.3 * (top - bottom)) / 2;
  return [x - halfWidth, y - halfHeight, x + halfWidth, y + halfHeight];
}

/** Inches */
const NEW_TABLE = { width: 2.7, rows: 4, rowHeight: 0.2, lowestRow: 0.08, margin: 0.1 };

/** A new revision table hangs below the word "Revisions", else where the title block has room. */
export function defaultRevisionTable(template: TitleBlockTemplate): TemplateRevisionTable {
  const { width, rows, lowestRow, margin } = NEW_TABLE;
  const { rect } = template.region;
  const heading = template.texts.find(
    ({ text, x, y }) => /^\s*revisions?\b/i.test(text) && rectHolds(rect, [x, y]),
  );
  const [left, bottom] = heading ? templateTextBounds(heading) : roomForTable(template);
  const header = bottom - margin;
  const fittingRow = Math.min(NEW_TABLE.rowHeight, (header - rect[1]) / (rows + 1));
  const rowHeight = Math.max(lowestRow, fittingRow);
  const right = Math.min(left + width, rect[2] - margin);
  const revEnd = left + 0.16 * (right - left);
  const dateStart = left + 0.7 * (right - left);
  return {
    header: [header - rowHeight, header],
    rowHeight,
    rows,
    direction: "down",
    height: 0.4 * rowHeight,
    columns: [
      { bind: "rev", x0: left, x1: revEnd, align: "center", label: "REV" },
      { bind: "description", x0: revEnd, x1: dateStart, align: "left", label: "DESCRIPTION" },
      { bind: "date", x0: dateStart, x1: right, align: "center", label: "DATE" },
    ],
    grid: true,
  };
}

/** Upper left corner of the highest place without lines and texts; of the logo's when there is none */
function roomForTable(template: TitleBlockTemplate): [left: number, top: number] {
  const { rows, rowHeight, margin } = NEW_TABLE;
  const [left, bottom, right, top] = template.region.rect;
  const width = Math.min(NEW_TABLE.width + margin, right - left - margin);
  const height = (rows + 1) * rowHeight + 2 * margin;
  const { horizontal, vertical } = templateRules(template);
  const taken = [
    ...contentBoxes(template),
    ...horizontal.map(({ c, a0, a1 }): Rect4 => [a0, c, a1, c]),
    ...vertical.map(({ c, a0, a1 }): Rect4 => [c, a0, c, a1]),
  ];
  for (let y = top; y - height >= bottom; y -= margin) {
    for (let x = left + margin; x + width <= right + drawnTolerance; x += margin) {
      const place: Rect4 = [x, y - height, x + width, y];
      if (!taken.some((box) => rectsOverlap(box, place))) return [x, y];
    }
  }
  const [logoLeft, logoBottom] = defaultLogoBox(template);
  return [logoLeft, logoBottom];
}
