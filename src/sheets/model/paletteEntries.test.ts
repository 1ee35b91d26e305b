/*
 * Checks what the palette lists for small hand-made scenes, and that an entry survives the trip
 * through the text of a drag. The scenes hold only the fields that the lists read, hence the
 * casts.
 */
import { expect, test } from "vitest";
import type { Scene, WallElevation, WallTag } from "../../foundations/model/scene";
import { schematicPageForSheet } from "../../schematic/model/pages/schematicPages";
import { pickedDrawingText, readPickedDrawing } from "./droppedDrawing";
import { sheetPaletteSections } from "./paletteEntries";

const elevation = (id: string, tag: string) => ({ id, tag, name: `Wall ${id}` }) as WallElevation;
/**
 * The id doubles as the label on the plan.
 */
const callout = (id: string, wallElevationId: string, viewKind: string) =>
  ({ id, planDocumentId: "plan", wallElevationId, viewKind, labelTop: id }) as WallTag;

function sceneWith(wallTags: WallTag[]): Scene {
  return {
    planDocuments: [{ id: "plan", name: "Level 2", wallTags }],
    wallElevations: [elevation("e1", "A"), elevation("e2", "")],
    schematic: { devices: [] },
  } as unknown as Scene;
}

/**
 * Undefined, unlike an empty list, means that there is no section with this key.
 */
const labelsIn = (scene: Scene, key: string) =>
  sheetPaletteSections(scene)
    .find((section) => section.key === key)
    ?.entries.map(({ label }) => label);

test("every wall can be a section until the plans mark some", () => {
  // The second wall has an empty tag, so its label is the bare name without a dash.
  expect(labelsIn(sceneWith([]), "section")).toEqual(["A — Wall e1", "Wall e2"]);
  // Only the first callout marks a section, so wall e1 leaves that list but stays among the
  // elevations.
  const marked = sceneWith([callout("1", "e2", "section"), callout("2", "e1", "elevation")]);
  expect(labelsIn(marked, "section")).toEqual(["Wall e2"]);
  expect(labelsIn(marked, "elevation")).toEqual(["A — Wall e1", "Wall e2"]);
  expect(labelsIn(marked, "schematic")).toEqual([]);
});

test("all schematic pages with something on them can be placed, be it markup alone", () => {
  const pages = [
    { id: "1", name: "Empty", devices: [] },
    { id: "2", name: "Rack", devices: [{ id: "dsp" }] },
    { id: "3", name: "Riser", devices: [], annotations: [{ id: "line" }] },
  ];
  // The empty page is also the open one, so the choice of page for a sheet has to pass over it to
  // "2".
  const scene = { schematic: pages[0], schematicDocuments: pages } as unknown as Scene;
  expect(labelsIn(scene, "schematic")).toEqual(["Rack", "Riser"]);
  expect(schematicPageForSheet(scene)?.id).toBe("2");
});

test("a drag carries the drawing to the sheet, which takes nothing else", () => {
  const [entry] =
    sheetPaletteSections(sceneWith([callout("1", "e2", "section")])).find(
      ({ key }) => key === "callout",
    )?.entries ?? [];
  const text = entry ? pickedDrawingText(entry.drawing) : "";
  // In the text documentId is called sourceId; readPickedDrawing turns it back.
  expect(text).toBe('{"view":"section","sourceId":"e2","planWallTagId":"1"}');
  expect(readPickedDrawing(text)).toEqual(entry?.drawing);
  // JSON leaves out undefined fields, so a drawing without ids carries its view alone.
  expect(pickedDrawingText({ view: "schematic" })).toBe('{"view":"schematic"}');
  // The first and third are not JSON and throw, "null" parses to a value without fields, and the
  // last has an unknown view. All four must end as null.
  for (const other of ["", "null", "Hall", '{"view":"sheet"}']) {
    expect(readPickedDrawing(other)).toBeNull();
  }
});
