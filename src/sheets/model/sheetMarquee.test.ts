import { expect, test } from "vitest";
import { marqueeFromDrag } from "../../foundations/model/canvas/marquee";
import type { SheetPage } from "../../foundations/model/scene";
import { sheetItemBoxes, sheetMarqueeIds } from "./sheetMarquee";

const page = {
  viewports: [{ id: "viewport", view: "plan", x: 5, y: 5, scale: 48, lineLength: 4 }],
  annotations: [{ id: "below", x: 5, y: 6, w: 1, h: 1 }],
  tags: [{ id: "tag", x: 6, y: 8, tag: "1", lineLength: 1 }],
  tables: [{ id: "table", x: 6, y: 6 }],
  drawOrder: ["below", "viewport"],
} as unknown as SheetPage;

const boxes = sheetItemBoxes(page, {
  visibleBoxOf: ({ x, y }) => ({ x, y, w: 2, h: 2 }),
  sizeOfTable: () => ({ width: 1, height: 1 }),
});

test.each([
  ["to the left over the line of its tag", [9.3, 4.9, 9, 4.7], ["viewport"]],
  ["to the right round the frame without its tag", [4, 4.9, 10, 7.5], ["below", "table"]],
  ["to the right round all", [4, 4, 10, 9], ["below", "viewport", "tag", "table"]],
])("a marquee %s", (_, [x0 = 0, y0 = 0, x1 = 0, y1 = 0], ids) => {
  expect(sheetMarqueeIds(page, boxes, marqueeFromDrag(x0, y0, x1, y1))).toEqual(ids);
});
