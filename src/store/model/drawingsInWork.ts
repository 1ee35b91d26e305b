import type { DrawingVersions, VersionedDrawing } from "../../foundations/model/editing/versions";
import type { Scene } from "../../foundations/model/scene";
import { planVersions } from "../../physical/model/plans/planDocuments";
import {
  activeWallElevation,
  elevationSnapshot,
  elevationVersions,
} from "../../physical/model/walls/wallElevations";
import { schematicVersions } from "../../schematic/model/pages/schematicPages";

/**
 * The last version of a drawing is in work. Older ones went out, and are only looked at: an edit
 * elsewhere never reaches them, and what is edited in one of them stays there.
 */

/**
 * The project with every drawing at its last version, whichever is open. It shares all records with
 * the given scene, so that edits of its drawings are edits of these versions.
 */
export function drawingsInWork(scene: Scene): Scene {
  const worked: Scene = {
    ...scene,
    wallElevations: inWork(scene.wallElevations, elevationVersions),
    planDocuments: inWork(scene.planDocuments, planVersions),
    schematicDocuments: inWork(scene.schematicDocuments, schematicVersions),
  };
  const isSame = drawingKeys.every((key) => worked[key] === scene[key]);
  if (isSame) return scene;
  const page = worked.schematicDocuments?.find(({ id }) => id === scene.schematic?.id);
  if (page) worked.schematic = page;
  const elevation = activeWallElevation(worked);
  return elevation ? elevationSnapshot(worked, elevation) : worked;
}

const drawingKeys = ["wallElevations", "planDocuments", "schematicDocuments"] as const;

function inWork<D extends VersionedDrawing>(
  drawings: D[] | undefined,
  versions: DrawingVersions<D>,
): D[] | undefined {
  const latest = drawings?.map((drawing) => versions.inWork(drawing));
  return latest?.some((drawing, i) => drawing !== drawings?.[i]) ? latest : drawings;
}

/** The scene with the drawings in work as they are now; older versions that are open stay open. */
export function withDrawingsInWork(scene: Scene, worked: Scene): Scene {
  const next = { ...worked };
  for (const key of drawingKeys) {
    const drawings = (worked[key] as VersionedDrawing[] | undefined)?.map((drawing, i) => {
      const shown = scene[key]?.[i];
      const isOpen = !shown || shown.currentVersionId === drawing.currentVersionId;
      return isOpen ? drawing : { ...shown, versions: drawing.versions };
    });
    Object.assign(next, { [key]: drawings });
  }
  const page = next.schematicDocuments?.find(({ id }) => id === scene.schematic?.id);
  if (page) next.schematic = page;
  const elevation = activeWallElevation(next);
  return elevation ? elevationSnapshot(next, elevation) : next;
}
