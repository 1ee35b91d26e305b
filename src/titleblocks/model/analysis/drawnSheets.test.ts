/*
 * Runs the whole import on generated sheets and compares the template with what the generator
 * reports it drew: border, region, recognised fields and stretch bands.
 */
import { expect, test } from "vitest";
import {
  type DrawnSheet,
  drawnSheets,
  drawTitleBlock,
} from "../../../../tests/fixtures/titleBlockSheets";
import type { Rect4 } from "../../../foundations/model/scene";
import { templateProblems } from "../editing/templateProblems";
import { importTitleBlockDxf } from "./analyzeTitleBlock";

/** What the boxes show; labels in other languages are known where they are written as in English. */
const known: Record<DrawnSheet["form"], string[]> = {
  English: ["number", "drawnBy", "date", "scale", "title", "line1"],
  German: [],
  French: ["date"],
  Russian: [],
  Japanese: [],
};

test.each(drawnSheets)("$place, $frame, on $paper, in $form", (sheet) => {
  const { dxf, border, block, boxes } = drawTitleBlock(sheet);
  const { template } = importTitleBlockDxf(dxf, "Office");
  const found = template.border?.rect ?? [0, 0, 0, 0];
  // The import moves the drawing onto its paper, so expected rectangles are shifted by the
  // distance between the drawn and the found lower left corner. For the border this leaves only
  // its size to prove; the region also proves its place within the border.
  const moved = ([left, bottom, right, top]: Rect4) => {
    const [dx, dy] = [found[0] - border[0], found[1] - border[1]];
    return [left + dx, bottom + dy, right + dx, top + dy].map((edge) => expect.closeTo(edge, 3));
  };
  expect(found).toEqual(moved(border));
  expect(template.region).toEqual({ anchor: sheet.place, rect: moved(block) });
  // Drops the part before the first dot: "sheet.number" becomes "number".
  const shown = template.fields.map(({ bind }) => bind.replace(/^\w+\./, ""));
  expect(shown.toSorted()).toEqual(known[sheet.form].toSorted());
  expect(templateProblems(template)).toEqual([]);
  // Of a strip the end without boxes stretches.
  const [x, y] = [template.region.rect[0] + boxes[0], template.region.rect[1] + boxes[1]];
  // The boxes are offsets from the corner of the region, and the band must start beyond them.
  if (sheet.place === "right") expect(template.stretch.y[0]).toBeGreaterThan(y);
  if (sheet.place === "bottom") expect(template.stretch.x[0]).toBeGreaterThan(x);
});
