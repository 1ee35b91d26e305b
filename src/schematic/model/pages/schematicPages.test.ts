/*
 * Checks how the page list and the open page stay in step when pages are deleted or a scene
 * arrives inconsistent. Both tests build their scene with the same helper, which leaves the page
 * added last open.
 */
import { expect, test } from "vitest";
import type { Scene, SheetViewport } from "../../../foundations/model/scene";
import { defaultSheetBook } from "../../../sheets/model/sheetBook";
import {
  activateSchematicPage,
  addSchematicPage,
  deleteSchematicPage,
  editedSchematicPage,
  newSchematicPage,
  normalizeSchematicPages,
} from "./schematicPages";

function sceneWithPages(...names: string[]): Scene {
  const scene = {
    components: [],
    connections: [],
    sheet: defaultSheetBook("Hall"),
  } as Partial<Scene>;
  normalizeSchematicPages(scene as Scene);
  const [first, ...others] = names;
  editedSchematicPage(scene as Scene).name = first ?? "";
  for (const name of others) addSchematicPage(scene as Scene, { name });
  return scene as Scene;
}

test("after the open page is deleted, the one before it is open; no sheet shows it instead", () => {
  const scene = sceneWithPages("Audio", "Video", "Control");
  const [audio, video, control] = scene.schematicDocuments ?? [];
  // These same objects go into the sheet, so a later change to a viewport would show up here.
  const shown = [audio, video, control].map((page) => ({
    view: "schematic",
    schematicDocumentId: page?.id,
    pinnedVersionId: "schemver-1",
  }));
  scene.sheet?.pages[0]?.viewports.push(...(shown as SheetViewport[]));

  // Control is at index 2, so index 1, Video, opens.
  expect(deleteSchematicPage(scene, control?.id ?? "")).toBe(true);
  expect(scene.schematic).toBe(video);
  activateSchematicPage(scene, audio?.id ?? "");
  // Audio is at index 0 with none before it: the page that moves up into its place opens.
  expect(deleteSchematicPage(scene, audio?.id ?? "")).toBe(true);
  expect(scene.schematic).toBe(video);
  expect(shown.map((viewport) => viewport.schematicDocumentId)).toEqual(
    [audio, video, control].map((page) => page?.id),
  );
  // The last remaining page is refused.
  expect(deleteSchematicPage(scene, video?.id ?? "")).toBe(false);
});

test("an open page that the list lacks joins it, and no listed page is lost", () => {
  const scene = sceneWithPages("Audio", "Video");
  // Needs an id of its own: a new page has "schem-1", as Audio does, and would replace Audio in
  // the list instead of joining it.
  const stray = { ...newSchematicPage("Stray"), id: "schem-stray" };
  scene.schematic = stray;
  normalizeSchematicPages(scene);
  expect(scene.schematicDocuments?.map(({ name }) => name)).toEqual(["Stray", "Audio", "Video"]);
  expect(scene.activeSchematicId).toBe("schem-stray");
});
