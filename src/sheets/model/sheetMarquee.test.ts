/*
 * Checks which sheet items a dragged marquee picks, and in which order their ids come back. Each
 * case starts from a new project with one mark, viewport, tag and table, whose ids `names` turns
 * into words that the cases can list.
 */
import { beforeEach, expect, test } from "vitest";
import { marqueeFromDrag } from "../../foundations/model/canvas/marquee";
import type { SheetPage } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { sheetItemBoxes } from "./itemBoxes";
import { sheetMarqueeIds } from "./sheetMarquee";

const store = editorStore.getState;
let names: Map<string, string>;

beforeEach(() => {
  store().newProject("Hall");
  const mark = store().addSheetAnnotation({ type: "rect", x: 5, y: 6, w: 1, h: 1 });
  const viewport = store().addSheetViewport("plan");
  const sides = { x: 5, y: 5, frameWidth: 2, frameHeight: 2 };
  store().updateSheetViewport(viewport, { ...sides, lineLength: 4 });
  const tag = store().addSheetTag({ x: 6, y: 8 });
  store().updateSheetTag(tag, { lineLength: 1 });
  const table = store().addSheetTable({ x: 6, y: 6 });
  names = new Map([
    [mark, "mark"],
    [viewport, "viewport"],
    [tag, "tag"],
    [table, "table"],
  ]);
});

// A drag to the left picks what it merely touches, one to the right only what it encloses, title
// line included. The mark is made before the viewport but comes after it in the last case: the
// drawing order counts, not the order of creation.
test.each([
  ["to the left over the line of its tag", [9.3, 4.9, 9, 4.7], ["viewport"]],
  ["to the right round the frame without its tag", [4, 4.9, 10, 7.5], ["mark", "table"]],
  ["to the right round all", [4, 4, 10, 9], ["viewport", "mark", "tag", "table"]],
])("a marquee %s", (_, [x0 = 0, y0 = 0, x1 = 0, y1 = 0], items) => {
  const { scene } = store();
  const page = scene.sheet?.pages[0] as SheetPage;
  const marquee = marqueeFromDrag(x0, y0, x1, y1);
  const ids = sheetMarqueeIds(page, sheetItemBoxes(scene, page), marquee);
  expect(ids.map((id) => names.get(id))).toEqual(items);
});
