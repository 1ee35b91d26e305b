/*
 * Checks the notes a sheet gives when items leave the drawing area, overlap, or show too few of
 * their devices. Each test begins with a new project that has one display in its schematic and one
 * elevation on its sheet, edits it through the store and compares the texts of the notes. The
 * helpers read the store at each call, so they see the edits made just before.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id, SheetViewport } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { exampleTemplate } from "../../titleblocks/model/exampleTemplate";
import { sheetNotes } from "./sheetNotes";
import { viewportFrame } from "./viewports/viewportViewModel";

const store = editorStore.getState;
const page = () => {
  const [first] = store().scene.sheet?.pages ?? [];
  if (!first) throw new Error("No sheet page");
  return first;
};
const notes = () => sheetNotes(store().scene, page()).map(({ text }) => text);

/** An elevation in the middle of the sheet, with a lot of air round its wall. */
let drawing: Id;
const frame = () => viewportFrame(store().scene, page().viewports[0] as SheetViewport).visible;

beforeEach(() => {
  store().newProject("Hall");
  store().addSchematicDevice("legacy:display", { x: 0, y: 0 });
  store().setWallElevationDrawingScale(store().scene.activeWallElevationId ?? "", 24);
  drawing = store().addSheetViewport("elevation");
  store().updateSheetViewport(drawing, { x: 8, y: 6 });
});

/**
 * Markup may cross a drawing but not the edge of the paper. The new sheet is 24 inches wide, so
 * this note, 2 inches wide, runs past it at x 23.
 */
const note = { type: "text", text: "See detail", w: 2, h: 0.4 } as const;
const addTable = (x: number, y: number) => store().addSheetTable({ x, y });
const outside = "Leaves the drawing area";

// The places are functions because `frame()` has nothing to measure until the setup has run. When
// two items overlap, only the later one gets a note, since each is checked against those before
// it.
test.each<[string, () => unknown, string[]]>([
  ["a table across its edge", () => addTable(frame().x - 1, 9), ["Overlaps a drawing"]],
  ["a table on its title", () => addTable(8, frame().y - 0.6), ["Overlaps a drawing"]],
  ["a table within its frame", () => addTable(frame().x + 0.2, 9), []],
  ["a table beside it", () => addTable(frame().x + frame().w, 9), []],
  [
    "a detail within its frame",
    () => {
      // The scale of 960 keeps the detail small enough to lie wholly within the frame, which
      // counts as put there on purpose.
      const detail = store().addSheetViewport("schematic");
      store().updateSheetViewport(detail, { x: frame().x + 1, y: frame().y + 1, scale: 960 });
    },
    [],
  ],
  [
    "another drawing that has grown into it",
    () => {
      const other = store().addSheetViewport("schematic");
      store().updateSheetViewport(other, { x: 1, y: 8 });
      // The far device comes last, so that it is the growing content, not the placing, that brings
      // the two drawings together.
      store().addSchematicDevice("legacy:display", { x: 900, y: 0 });
    },
    ["Overlaps another drawing"],
  ],
  [
    "a table on another one",
    () => [addTable(1, 4), addTable(1.5, 4.2)],
    ["Overlaps another table"],
  ],
  ["a table on the title block", () => addTable(2, 1.2), [outside]],
  [
    "a table on the line round the sheet",
    () => {
      store().updateSheetTitleBlock({ template: exampleTemplate });
      addTable(0.2, 12);
    },
    [outside],
  ],
  ["a note across its edge", () => store().addSheetAnnotation({ ...note, x: 7, y: 9 }), []],
  [
    "a note across the paper's",
    () => store().addSheetAnnotation({ ...note, x: 23, y: 9 }),
    [outside],
  ],
  ["a number that paper would cut", () => store().addSheetTag({ x: 23.5, y: 9 }), [outside]],
])("a drawing and %s", (_, place, texts) => {
  place();
  expect(notes()).toEqual(texts);
});

test("a frame that got a size by hand tells of devices that no longer fit, a detail does not", () => {
  const schematic = store().addSheetViewport("schematic");
  const { w, h } = viewportFrame(store().scene, page().viewports[1] as SheetViewport).visible;
  // Cutting 0.2 inches off the height still leaves room for the display, so there is no note yet.
  store().resizeSheetViewport(schematic, { frameWidth: w, frameHeight: h - 0.2 });
  store().endChange();
  expect(notes()).toEqual([]);
  store().addSchematicDevice("legacy:display", { x: 600, y: 0 });
  // One of the two is the new display; the other was there before and fitted until the drawing
  // grew.
  expect(notes()).toEqual(["2 devices don’t fit: see “Reset layout”"]);

  // An inset on a single side makes this a crop, which shows a part by choice, so devices beyond
  // it are no longer counted.
  store().updateSheetViewport(schematic, {
    contentCenter: { u: 0, v: 0 },
    cropInsets: { left: 0, right: 0.1, top: 0, bottom: 0 },
  });
  expect(notes()).toEqual([]);
  store().fitSheetViewportToCrop(schematic);
  expect(notes()).toEqual([]);
});

test("the frame of a marked wall tells of devices beyond its marker", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 77 };
  const wall = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
  store().openDrawing("elevation", wall.wallElevationId);
  // A marker 77 wide reaches 38.5 to either side of its middle, so devices at -48 and 48 both lie
  // beyond it.
  for (const u of [-48, 48]) {
    store().addComponentFromPartAt("box-2gang", { view: "elevation", u, v: 40 });
  }
  store().updateSheetViewport(drawing, { y: 12 });
  store().addSheetViewport("elevation", { planWallTagId: wall.tagId });
  // The text has no hint at “Reset layout”, because a frame tied to a wall tag has no other layout
  // to go back to.
  expect(notes()).toEqual(["2 devices don’t fit"]);
});
