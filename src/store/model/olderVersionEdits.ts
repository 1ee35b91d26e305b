import type { Id, Scene } from "../../foundations/model/scene";
import { activePlanDocument, planVersions } from "../../physical/model/plans/planDocuments";
import { activeWallElevation, elevationVersions } from "../../physical/model/walls/wallElevations";
import { schematicVersions } from "../../schematic/model/pages/schematicPages";

/**
 * An older version that comes up is only looked at, until the user edits the drawing while it is in
 * front: that edit is one of the version. What changes there because of an edit elsewhere is not.
 */
export function holdEditsOfOlderVersion(scene: Scene, before: Scene): void {
  switch (scene.view.active) {
    case "schematic":
      if (isEdited(scene.schematic, before.schematic, ["devices", "links", "annotations"])) {
        schematicVersions.holdAsShown(scene.schematic);
      }
      break;
    case "plan": {
      const plan = activePlanDocument(scene);
      const keys = ["components", "connections", "wallTags"] as const;
      if (isEdited(plan, activePlanDocument(before), keys)) planVersions.holdAsShown(plan);
      break;
    }
    case "elevation":
    case "section": {
      const elevation = activeWallElevation(scene);
      const keys = ["components", "connections"] as const;
      if (isEdited(elevation, activeWallElevation(before), keys)) {
        elevationVersions.holdAsShown(elevation);
      }
    }
  }
}

/** Lists that an edit leaves alone stay the very same. */
function isEdited<D extends { id: Id; currentVersionId: Id }>(
  drawing: D | null | undefined,
  before: D | null | undefined,
  lists: readonly (keyof D)[],
): drawing is D {
  if (!drawing || before?.id !== drawing.id) return false;
  if (before.currentVersionId !== drawing.currentVersionId) return false;
  return lists.some((list) => drawing[list] !== before[list]);
}
