import { type GroupableItem, growToGroups } from "../../foundations/model/editing/itemGroups";
import type { Id, Scene, ViewKind } from "../../foundations/model/scene";
import { activeWallplate } from "../../plates/model/plateVersions";
import { activeSchematicPage } from "../../schematic/model/pages/schematicPages";
import { activeSheetPage, sheetItems } from "../../sheets/model/sheetPages";
import type { EditorState } from "../editorState";
import { activeComponents } from "./activeDrawing";

/** What items lie on: all physical views show the same components, and select them alike. */
export type Surface = "model" | "schematic" | "plate" | "sheet";

export function surfaceOfView(view: ViewKind): Surface {
  return view === "schematic" || view === "plate" || view === "sheet" ? view : "model";
}

/** All items that can be selected together and form groups. They are the records of the scene. */
export function surfaceItems(scene: Scene, surface: Surface): readonly GroupableItem[] {
  switch (surface) {
    case "model":
      return activeComponents(scene);
    case "schematic": {
      const page = activeSchematicPage(scene);
      return page ? [...page.devices, ...page.annotations] : [];
    }
    case "plate": {
      const plate = activeWallplate(scene);
      return plate ? [...plate.connections, ...plate.annotations] : [];
    }
    case "sheet": {
      const page = scene.sheet && activeSheetPage(scene.sheet);
      return page ? sheetItems(page) : [];
    }
  }
}

/** A new selection: whole groups, unless it is the one member that was singled out. */
export function expandToGroups(
  { scene, groupSoloId }: Pick<EditorState, "scene" | "groupSoloId">,
  surface: Surface,
  ids: readonly Id[],
): { ids: Id[]; soloId: Id | null } {
  const [only] = ids;
  if (only && ids.length === 1 && only === groupSoloId) return { ids: [only], soloId: only };
  return { ids: growToGroups(surfaceItems(scene, surface), ids), soloId: null };
}
