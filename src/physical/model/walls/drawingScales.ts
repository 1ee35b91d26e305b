import { customScaleId, drawingScaleId } from "../../../foundations/model/paper/paperScales";
import { namedDrawingId } from "../../../foundations/model/paper/sheetViewports";
import type { Id, Scene, SheetViewport, ViewKind } from "../../../foundations/model/scene";
import { planVersions } from "../plans/planDocuments";
import { isUnscaledRoom, showsRoom, usualRoomScale } from "../plans/planPaper";
import { underlayWorldBounds } from "../plans/underlays";
import { elevationVersions } from "./wallElevations";

/**
 * Drawing scales in model inches per paper inch: 48 draws a quarter inch for every foot. They size
 * the texts of a drawing and are what a new viewport of it starts with.
 */

export interface DocumentRef {
  kind: Exclude<ViewKind, "sheet">;
  id: Id;
}

/** The first drawing of a kind, in page order. */
export function defaultDocumentId(scene: Scene, kind: DocumentRef["kind"]): Id | undefined {
  switch (kind) {
    case "elevation":
    case "section":
      return scene.wallElevations?.[0]?.id;
    case "plan":
      return scene.planDocuments?.[0]?.id;
    case "schematic":
      return scene.schematicDocuments?.[0]?.id ?? scene.schematic?.id;
    case "plate":
      return scene.wallplates?.[0]?.id;
  }
}

export function documentDrawingScale(
  scene: Scene,
  { kind, id, versionId }: { kind: DocumentRef["kind"]; id?: Id | null; versionId?: Id },
): number {
  switch (kind) {
    case "plan":
      return planDrawingScale(scene, id, versionId);
    case "schematic":
      return 96;
    case "plate":
      return 1;
    case "elevation":
    case "section": {
      const current = scene.wallElevations?.find((entry) => entry.id === id);
      const elevation = current && elevationVersions.at(current, versionId);
      return positive(elevation?.drawingScale) ?? 24;
    }
  }
}

/** A plan that is still blank paper is drawn at its true size. */
function planDrawingScale(scene: Scene, id: Id | null | undefined, versionId?: Id): number {
  const current = scene.planDocuments?.find((entry) => entry.id === id);
  const plan = current && planVersions.at(current, versionId);
  const own = positive(plan?.drawingScale);
  if (own) return own;
  if (plan && isUnscaledRoom(plan)) return usualRoomScale;
  const isPaper = plan?.paper && !showsRoom(plan);
  return isPaper && !(plan.underlay && underlayWorldBounds(plan.underlay)) ? 1 : 96;
}

function positive(scale: unknown): number | undefined {
  return typeof scale === "number" && scale > 0 && Number.isFinite(scale) ? scale : undefined;
}

/**
 * The drawing whose scale a viewport takes. A viewport that names none takes the FIRST drawing of
 * its kind, not the active one, so that its scale doesn't change as the user moves between pages.
 */
export function viewportScaleDocument(
  scene: Scene,
  viewport: SheetViewport,
): { kind: DocumentRef["kind"]; id?: Id } {
  const kind = viewport.view === "section" ? "elevation" : viewport.view;
  return { kind, id: namedDrawingId(viewport) ?? defaultDocumentId(scene, kind) };
}

/** The scale at which the sheets first show a drawing; older files kept it only there. */
export function viewportScaleForDocument(
  scene: Scene,
  { kind, id }: { kind: DocumentRef["kind"]; id?: Id | null },
): number | undefined {
  if (!id) return undefined;
  const viewports = scene.sheet?.pages?.flatMap((page) => page.viewports ?? []) ?? [];
  return viewports.find((viewport) => {
    const shown = viewportScaleDocument(scene, viewport);
    return positive(viewport.scale) && shown.kind === kind && shown.id === id;
  })?.scale;
}

/** The user set the scale of this viewport by hand, or it is none of the usual ones. */
function isCustomViewportScale(viewport: SheetViewport): boolean {
  return viewport.scaleCustom === true || drawingScaleId(viewport.scale) === customScaleId;
}

/** The scale for texts in a viewport: a zoomed detail keeps the text sizes of its drawing. */
export function viewportEffectiveScale(scene: Scene, viewport: SheetViewport): number {
  return isCustomViewportScale(viewport) ? shownDrawingScale(scene, viewport) : viewport.scale;
}

/** The scale of the drawing itself, at the version that the viewport shows */
export function shownDrawingScale(scene: Scene, viewport: SheetViewport): number {
  const versionId = viewport.pinnedVersionId;
  return documentDrawingScale(scene, { ...viewportScaleDocument(scene, viewport), versionId });
}

/** The drawing scale of a physical view. A scene with a wall has its plan drawn from that wall. */
export function viewDrawingScale(scene: Scene, view: ViewKind): number {
  if (view === "plan" && !scene.wall) {
    const id = scene.activePlanDocumentId || defaultDocumentId(scene, "plan");
    return documentDrawingScale(scene, { kind: "plan", id });
  }
  const id = scene.activeWallElevationId || defaultDocumentId(scene, "elevation");
  return documentDrawingScale(scene, { kind: "elevation", id });
}
