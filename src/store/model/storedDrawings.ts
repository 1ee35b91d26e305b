import type { DrawingVersions, VersionedDrawing } from "../../foundations/model/editing/versions";
import type { Scene } from "../../foundations/model/scene";
import {
  activePlanDocument,
  planVersions,
  syncActivePlanUnderlay,
} from "../../physical/model/plans/planDocuments";
import {
  activeWallElevation,
  elevationVersions,
  storeActiveElevation,
} from "../../physical/model/walls/wallElevations";
import { plateVersions } from "../../plates/model/plateVersions";
import { schematicVersions } from "../../schematic/model/pages/schematicPages";
import { sheetVersions } from "../../sheets/model/sheetPages";

/**
 * A drawing holds the content of its current version, and the wall that is open stands at the root of
 * the scene as well. An edit changes one of them, and the commit makes them one again: no action has
 * to think of it.
 */
export function storeDrawings(scene: Scene): void {
  storeActiveElevation(scene);
  forEachDrawing(scene, (versions, drawing) => versions.store(drawing));
  syncActivePlanUnderlay(scene);
}

/** The drawings that are not the same everywhere; tests hold the store to none. */
export function driftedDrawings(scene: Scene): string[] {
  const drifted: string[] = [];
  forEachDrawing(scene, (versions, drawing) => {
    if (!versions.isStored(drawing)) drifted.push(drawing.id);
  });
  const elevation = activeWallElevation(scene);
  if (elevation && elevation.components !== scene.components) drifted.push("root of the scene");
  const { schematic, schematicDocuments = [] } = scene;
  if (schematic && !schematicDocuments.includes(schematic)) drifted.push("page in front");
  const plan = activePlanDocument(scene);
  if (plan && plan.underlay !== scene.planUnderlay) drifted.push("plan at the root of the scene");
  return drifted;
}

function forEachDrawing(
  scene: Scene,
  visit: <D extends VersionedDrawing>(versions: DrawingVersions<D>, drawing: D) => void,
): void {
  for (const elevation of scene.wallElevations ?? []) visit(elevationVersions, elevation);
  for (const plan of scene.planDocuments ?? []) visit(planVersions, plan);
  for (const page of scene.schematicDocuments ?? []) visit(schematicVersions, page);
  for (const plate of scene.wallplates ?? []) visit(plateVersions, plate);
  for (const page of scene.sheet?.pages ?? []) visit(sheetVersions, page);
}
