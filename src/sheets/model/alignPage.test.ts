/*
 * Checks the moves that aligning works out, with numbers small enough to follow by hand.
 */
import { expect, test } from "vitest";
import type { Scene, SheetPage } from "../../foundations/model/scene";
import { sheetAlignMoves } from "./alignPage";

test("viewports are aligned by what their crop leaves, sheet tags by their line", () => {
  const viewport = { view: "plan", y: 1, scale: 48, frameWidth: 4, frameHeight: 4 };
  const page = {
    annotations: [],
    viewports: [
      { ...viewport, id: "cropped", x: 1, cropInsets: { left: 1, bottom: 0, right: 0, top: 0 } },
      { ...viewport, id: "whole", x: 7 },
    ],
    tags: [{ id: "tag", x: 9, y: 1, tag: "1", lineLength: 2 }],
    tables: [],
  } as unknown as SheetPage;
  // The last selected item is the reference: "cropped" covers 2 to 5, so the right edges of
  // "whole" and "tag" go from 11 to 5.
  const moves = sheetAlignMoves({} as Scene, page, {
    command: "right",
    selectedIds: ["whole", "tag", "cropped"],
  });
  expect(moves).toEqual([
    { id: "whole", dx: -6, dy: 0 },
    { id: "tag", dx: -6, dy: 0 },
  ]);
  // The left edge of "cropped" is 1 + 1 = 2, so "whole" moves from 7 to 2.
  const [left] = sheetAlignMoves({} as Scene, page, {
    command: "left",
    selectedIds: ["whole", "cropped"],
  });
  expect(left).toEqual({ id: "whole", dx: -5, dy: 0 });
});
