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
const notes = () => [...sheetNotes(store().scene, page()).values()].map(({ text }) => text);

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

const note = { type: "text", text: "See detail", w: 2, h: 0.4 } as const;
const addTable = (x: number, y: number) => store().addSheetTable({ x, y });

test.each<[string, () => unknown, string[]]>([
  [
    "a table on the floor of an elevation",
    () => addTable(frame().x - 1, frame().y + 0.3),
    ["Overlaps a drawing"],
  ],
  ["a table on its title", () => addTable(7, frame().y - 0.6), ["Overlaps a drawing"]],
  ["a table on its empty margin", () => addTable(frame().x + frame().w - 0.2, 9), []],
  [
    "a table on another one",
    () => [addTable(1, 4), addTable(1.5, 4.2)],
    ["Overlaps another table"],
  ],
  ["a table on the title block", () => addTable(2, 1.2), ["Overlaps the title block"]],
  [
    "a table that has come to lie on a note",
    () => [store().addSheetAnnotation({ ...note, x: 1, y: 4.4 }), addTable(2, 4)],
    ["Overlaps a table"],
  ],
  [
    "a note across the edge of a drawing",
    () => store().addSheetAnnotation({ ...note, x: frame().x - 1, y: 9 }),
    ["Overlaps a drawing"],
  ],
  [
    "an arrow into it, and a note within it",
    () => [
      store().addSheetAnnotation({ type: "arrow", x: 1, y: 8, w: 9, h: 1 }),
      store().addSheetAnnotation({ ...note, x: frame().x + 1, y: 9 }),
    ],
    [],
  ],
  [
    "the number of a detail on the title of a drawing",
    () => store().addSheetTag({ x: frame().x + 1, y: frame().y - 0.3 }),
    ["Overlaps a drawing"],
  ],
  [
    "another title block than before, on a frame with a size of its own",
    () => {
      store().updateSheetViewport(drawing, { x: 16, frameWidth: 7, frameHeight: 5 });
      store().updateSheetTitleBlock({ placement: "right" });
    },
    ["Overlaps the title block"],
  ],
  [
    "a title on the line round the sheet",
    () => {
      store().updateSheetTitleBlock({ template: exampleTemplate });
      store().updateSheetViewport(drawing, { y: 0.95 });
    },
    ["Overlaps the sheet's border"],
  ],
  [
    "a table on the line round the sheet",
    () => {
      store().updateSheetTitleBlock({ template: exampleTemplate });
      addTable(0.2, 12);
    },
    ["Overlaps the sheet's border"],
  ],
  [
    "a number that paper would cut",
    () => store().addSheetTag({ x: 23.5, y: 9 }),
    ["Runs off the sheet"],
  ],
])("%s", (_, place, texts) => {
  place();
  expect(notes()).toEqual(texts);
});

test("a frame that grows with its drawing gives way, and moves to a free place", () => {
  store().updateSheetViewport(drawing, { x: 4, y: 2.5, frameWidth: 4, frameHeight: 4 });
  const grown = store().addSheetViewport("schematic");
  store().updateSheetViewport(grown, { x: 1, y: 2.5 });
  expect(notes()).toEqual([]);
  store().addSchematicDevice("legacy:display", { x: 600, y: 0 });
  const [found] = sheetNotes(store().scene, page()).values();
  expect(found).toMatchObject({ item: { id: grown }, text: "Overlaps another drawing" });
  store().returnSheetItem(grown);
  expect(notes()).toEqual([]);
});

test("a detail that lies within another frame was put there", () => {
  const { x, y } = frame();
  const detail = store().addSheetViewport("schematic");
  store().updateSheetViewport(detail, { x: x + 0.5, y: y + 0.5, scale: 960 });
  expect(notes()).toEqual([]);
});

test("what has no free place stays, and the user hears of it", () => {
  store().updateSheetViewport(drawing, { x: 0.5, y: 2.5, frameWidth: 23, frameHeight: 15 });
  const table = addTable(12, 8.9);
  expect(notes()).toEqual([]);
  store().updateSheetTable(table, { x: 23 });
  // Beside the sheet, it isn't too long.
  expect(notes()).toEqual(["Runs off the sheet"]);
  store().returnSheetItem(table);
  expect(page().tables[0]?.x).toBe(23);
  expect(store().userMessage).toMatch(/^AV100 has no free place for it\./);
});

test("a table that fits on the sheet goes back onto it, a longer one is split", () => {
  const table = addTable(1, -0.5);
  expect(notes()).toEqual(["Runs off the sheet"]);
  store().returnSheetItem(table);
  expect(notes()).toEqual([]);
  for (let sheets = 1; sheets < 12; sheets += 1) store().addSheetPage();
  store().updateSheetTable(table, { scale: 8, y: -0.5 });
  expect(notes()).toEqual(["Runs off the sheet: see “Split Table”"]);
});

test("what comes back onto the sheet stands where plotters print, if it fits there", () => {
  const table = addTable(1, -0.5);
  store().updateSheetTitleBlock({ show: false });
  store().returnSheetItem(table);
  expect(page().tables[0]?.y).toBe(0.5);
});

test("a frame that got a size by hand tells of devices that no longer fit, a detail does not", () => {
  const schematic = store().addSheetViewport("schematic");
  const { w, h } = viewportFrame(store().scene, page().viewports[1] as SheetViewport).visible;
  store().resizeSheetViewport(schematic, { frameWidth: w, frameHeight: h - 0.2 });
  store().endChange();
  expect(notes()).toEqual([]);
  store().addSchematicDevice("legacy:display", { x: 600, y: 0 });
  expect(notes()).toEqual(["2 devices don’t fit: see “Reset layout”"]);

  store().updateSheetViewport(schematic, {
    contentCenter: { u: 0, v: 0 },
    cropInsets: { left: 0, right: 0.1, top: 0, bottom: 0 },
  });
  expect(notes()).toEqual([]);
  store().fitSheetViewportToCrop(schematic);
  expect(notes()).toEqual([]);
});

test("a whole drawing that only its scale has cut tells of devices that don't fit", () => {
  const schematic = store().addSheetViewport("schematic");
  store().addSchematicDevice("legacy:display", { x: 600, y: 0 });
  const missing = "2 devices don’t fit: see “Reset layout”";
  // No sheet has room for it at the first two scales.
  for (const scale of [1, 2, 48]) {
    store().setSheetViewportScale(schematic, scale);
    expect(notes().includes(missing)).toBe(scale < 48);
  }
  store().resetSheetViewportLayout(schematic);
  expect(notes()).toEqual([]);
});

test("the frame of a schematic tells when all of it was cut out", () => {
  store().addSheetViewport("schematic");
  expect(notes()).toEqual([]);
  store().setActiveView("schematic");
  store().selectSchematicDevices(store().scene.schematic?.devices.map(({ id }) => id) ?? []);
  store().cutSelection();
  expect(notes()).toEqual(["Shows nothing"]);
});

test("a detail tells when its thing hangs elsewhere, an empty wall does not", () => {
  store().updateSheetViewport(drawing, {
    ...{ frameWidth: 4, frameHeight: 4 },
    contentCenter: { u: 0, v: 60 },
    wholeDrawing: false,
  });
  expect(notes()).toEqual([]);
  const display = store().addComponentFromPart("generic-65") ?? "";
  expect(notes()).toEqual([]);
  store().updatePlacement(display, { type: "absolute", pos: { x: 400, y: 0, z: 60 } });
  expect(notes()).toEqual(["Shows nothing"]);
});
