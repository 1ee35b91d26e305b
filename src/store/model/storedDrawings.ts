import type { DrawingVersions, VersionedDrawing } from "../../foundations/model/editing/versions";
import type { Scene } from "../../foundations/model/scene";
import {
  activePlanDocument,
  planVersions,
  syncActivePlanUnderlay,
} from "../../physical/model/plans/planDocuments";
import {
  activeWallElevation,
  elevationSnapshot,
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

export function forEachDrawing(
  scene: Scene,
  visit: <D extends VersionedDrawing>(versions: DrawingVersions<D>, drawing: D) => void,
): void {
  mapDrawings(scene, (versions, drawing) => {
    visit(versions, drawing);
    return drawing;
  });
}

/**
 * The scene with other drawings in the place of its own, also at its root. It shares all else, and is
 * the very same scene if no drawing is another one.
 */
export function mapDrawings(
  scene: Scene,
  change: <D extends VersionedDrawing>(versions: DrawingVersions<D>, drawing: D) => D,
): Scene {
  const mapped = <D extends VersionedDrawing>(
    versions: DrawingVersions<D>,
    drawings: D[] | undefined,
  ) => {
    const changed = drawings?.map((drawing) => change(versions, drawing));
    return changed?.some((drawing, i) => drawing !== drawings?.[i]) ? changed : drawings;
  };
  const { sheet } = scene;
  const pages = mapped(sheetVersions, sheet?.pages);
  const lists = {
    wallElevations: mapped(elevationVersions, scene.wallElevations),
    planDocuments: mapped(planVersions, scene.planDocuments),
    schematicDocuments: mapped(schematicVersions, scene.schematicDocuments),
    wallplates: mapped(plateVersions, scene.wallplates),
    sheet: sheet && pages && pages !== sheet.pages ? { ...sheet, pages } : sheet,
  };
  const changed = Object.entries(lists).filter(([key, list]) => list !== scene[key as keyof Scene]);
  if (changed.length === 0) return scene;

  const next: Scene = { ...scene, ...Object.fromEntries(changed) };
  const page = next.schematicDocuments?.find(({ id }) => id === scene.schematic?.id);
  if (page) next.schematic = page;
  const plan = activePlanDocument(next);
  if (plan) next.planUnderlay = plan.underlay;
  const elevation = activeWallElevation(next);
  return elevation ? elevationSnapshot(next, elevation) : next;
}
