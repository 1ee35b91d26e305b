import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import type { Scene, SheetPage, SheetViewport, UvPoint } from "../../../foundations/model/scene";
import { drawingOfViewport } from "./versionPins";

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
    return former
      ? { now: { scene, viewport }, was: { scene: before.scene, viewport: former } }
      : [];
  });
}

/** What the user does to a frame moves the drawing in it, and not what he has put on the paper. */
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

/** Some drawings are made anew after every edit, which would hold up each key. */
export function isUntouched(now: ViewportOfScene, was: ViewportOfScene): boolean {
  const drawingIn = ({ scene, viewport }: ViewportOfScene) =>
    drawingOfViewport(scene, viewport)?.drawing;
  // Plans mark how long a wall is.
  const hasSameWall =
    !isWallView(now.viewport.view) || now.scene.planDocuments === was.scene.planDocuments;
  return now.viewport === was.viewport && drawingIn(now) === drawingIn(was) && hasSameWall;
}

export const still: UvPoint = { u: 0, v: 0 };

const ROUNDING = 1e-6;

export const isStill = ({ u, v }: UvPoint) => Math.hypot(u, v) < ROUNDING;
