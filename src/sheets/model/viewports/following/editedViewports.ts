import { isWallView } from "../../../../foundations/model/canvas/viewKinds";
import { isSameTree } from "../../../../foundations/model/editing/recordCopies";
import type { Scene, SheetPage, SheetViewport } from "../../../../foundations/model/scene";
import { drawingOfViewport } from "../versionPins";

/** The viewports of a sheet before and after an edit, for whatever follows their drawings on paper. */

export interface PageOfScene {
  scene: Scene;
  page: SheetPage;
}

export interface ViewportOfScene {
  scene: Scene;
  viewport: SheetViewport;
}

export function viewportPairs({ scene, page }: PageOfScene, before: PageOfScene) {
  return page.viewports.flatMap((viewport) => {
    const former = before.page.viewports.find(({ id }) => id === viewport.id);
    return former && sourceFields.every((field) => viewport[field] === former[field])
      ? { now: { scene, viewport }, was: { scene: before.scene, viewport: former } }
      : [];
  });
}

/** Nothing follows from one drawing to another that the user has chosen for its frame. */
const sourceFields = [
  "view",
  "schematicDocumentId",
  "wallElevationId",
  "planDocumentId",
  "wallplateId",
] as const satisfies (keyof SheetViewport)[];

const placeFields = [
  "x",
  "y",
  "scale",
  "frameWidth",
  "frameHeight",
  "cropInsets",
  "contentCenter",
] as const satisfies (keyof SheetViewport)[];

export function hasOtherPlace(now: ViewportOfScene, was: ViewportOfScene): boolean {
  return placeFields.some((field) => !isSameTree(now.viewport[field], was.viewport[field]));
}

export function hasSameDrawing(now: ViewportOfScene, was: ViewportOfScene): boolean {
  const drawingIn = ({ scene, viewport }: ViewportOfScene) =>
    drawingOfViewport(scene, viewport)?.drawing;
  const isSameVersion = now.viewport.pinnedVersionId === was.viewport.pinnedVersionId;
  // Plans mark how long a wall is.
  const hasSameWall =
    !isWallView(now.viewport.view) || now.scene.planDocuments === was.scene.planDocuments;
  return drawingIn(now) === drawingIn(was) && isSameVersion && hasSameWall;
}
