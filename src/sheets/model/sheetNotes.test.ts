import { beforeEach, expect, test } from "vitest";
import type { SheetViewport } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { clearPlace, coveredByFrames } from "./sheetNotes";

const store = editorStore.getState;
const page = () => {
  const [first] = store().scene.sheet?.pages ?? [];
  if (!first) throw new Error("No sheet page");
  return first;
};
const notes = () => [...coveredByFrames(store().scene, page()).values()];

beforeEach(() => {
  store().newProject("Hall");
  store().addSchematicDevice("legacy:display", { x: 0, y: 0 });
});

test("a frame that grows with its drawing says what it has come to cover, and moves off it", () => {
  const id = store().addSheetViewport("schematic");
  const neighbour = store().addSheetViewport("elevation");
  expect(notes()).toEqual([]);
  store().addSchematicDevice("legacy:display", { x: 600, y: 0 });
  expect(notes()).toEqual(["Covers another drawing"]);
  store().updateSheetViewport(id, { y: 0.5 });
  expect(notes()).toContain("Covers the title block");

  store().updateSheetViewport(neighbour, { frameWidth: 4, frameHeight: 4 });
  store().returnSheetViewport(id);
  expect(notes()).toEqual([]);
});

test("a detail that lies within another frame was put there", () => {
  store().addSheetViewport("elevation");
  const { x, y } = page().viewports[0] as SheetViewport;
  const detail = store().addSheetViewport("schematic");
  store().updateSheetViewport(detail, { x: x + 0.5, y: y + 0.5, scale: 960 });
  expect(notes()).toEqual([]);
  const [, placed] = page().viewports;
  expect(placed && clearPlace(store().scene, page(), placed)).toEqual({ x: x + 0.5, y: y + 0.5 });
});
