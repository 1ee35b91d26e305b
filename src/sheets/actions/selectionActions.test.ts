/*
 * Drives sheet selection through the real editor store: selecting, toggling, grouping, singling
 * out and nudging. Before each test a new project gets one viewport, one tag and one text on its
 * sheet, and the ids kept here are read by the tests, which then compare the selection fields or
 * the positions on the first page.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const page = () => store().scene.sheet?.pages[0];
const selection = () => {
  const { selectedIds, selectedViewportId, selectedSheetTagId, selectionReferenceId } = store();
  return { selectedIds, selectedViewportId, selectedSheetTagId, selectionReferenceId };
};

let viewport = "";
let tag = "";
let text = "";

beforeEach(() => {
  store().newProject("Hall");
  store().setPaneView(0, "sheet");
  viewport = store().addSheetViewport("plan");
  tag = store().addSheetTag({ x: 1, y: 1 });
  text = store().addSheetAnnotation({ type: "text", x: 1, y: 1, w: 1, h: 1 });
});

test("one item is selected in a field of its own, several stand in one list", () => {
  // The unknown id is dropped before the items are counted, so a single one is left and the list
  // stays empty.
  store().selectSheetItems([viewport, "gone"]);
  expect(selection()).toMatchObject({ selectedIds: [], selectedViewportId: viewport });
  store().toggleSheetItem(tag);
  expect(selection()).toMatchObject({
    selectedIds: [viewport, tag],
    selectedViewportId: null,
    selectionReferenceId: tag,
  });
  // Taking the viewport out leaves the tag alone, which moves it from the list into its own field.
  store().toggleSheetItem(viewport);
  expect(selection()).toMatchObject({ selectedIds: [], selectedSheetTagId: tag });
});

test("a press on one item takes its group, a second one the item alone", () => {
  store().selectSheetItems([viewport, text]);
  store().groupSelection();
  // Emptied first, so that both ids below can only come from the press on one member.
  store().selectSheetItems([]);
  store().selectViewport(viewport);
  expect(store().sheetSelectionIds()).toEqual([viewport, text]);
  expect(store().soloGroupMember(viewport)).toBe(true);
  expect(store().sheetSelectionIds()).toEqual([viewport]);
});

test("arrow keys move what is selected on the sheet, but nothing inside of a viewport", () => {
  store().selectSheetItems([tag, text]);
  expect(store().nudgeSheetSelection(0.125, -1)).toBe(true);
  expect(page()?.tags[0]).toMatchObject({ x: 1.125, y: 0 });
  expect(page()?.annotations[0]).toMatchObject({ x: 1.125, y: 0 });
  store().undo();
  expect(page()?.tags[0]).toMatchObject({ x: 1, y: 1 });
  store().enterViewportVisibilityEdit(viewport);
  expect(store().nudgeSheetSelection(1, 1)).toBe(false);
});
