import {
  findVersion,
  isOlderVersion,
  shortVersionLabel,
  versionLabel,
} from "../../../foundations/model/editing/versions";
import {
  drawingIdFields,
  forEachViewportInWork,
  namedDrawingId,
} from "../../../foundations/model/paper/sheetViewports";
import { hasCropInsets } from "../../../foundations/model/paper/viewports";
import type {
  Id,
  PlanDocument,
  Scene,
  SchematicDocument,
  SheetPage,
  SheetViewport,
  WallElevation,
  Wallplate,
  WallTag,
} from "../../../foundations/model/scene";
import { showSameOfNextVersion } from "../../../physical/model/plans/framesOnPages";
import { activePlanDocument, planDocumentById } from "../../../physical/model/plans/planDocuments";
import {
  activeWallElevation,
  wallElevationById,
} from "../../../physical/model/walls/wallElevations";
import { isWallTagStale, updateWallTagPin } from "../../../physical/model/wallTags/wallTagPins";
import { allWallTags } from "../../../physical/model/wallTags/wallTags";
import { plateOfViewport } from "../../../plates/model/plateVersions";
import { resolveSchematicPage } from "../../../schematic/model/pages/schematicPages";

/**
 * A viewport is pinned to one version of its drawing, so that a sheet changes only when the user
 * wants it to. When the drawing has moved on to another version, the pin is stale: the viewport
 * says so, and one press brings it up to date. Wall tags on plans are pinned in the same way to a
 * version of their elevation.
 */

export type DrawingOfViewport =
  | { kind: "elevation"; drawing: WallElevation }
  | { kind: "plan"; drawing: PlanDocument }
  | { kind: "schematic"; drawing: SchematicDocument }
  | { kind: "plate"; drawing: Wallplate };

/**
 * The drawing that a viewport belongs to: the one that it names, else the active one of its kind.
 * A named drawing that is gone leaves it without one: another room would stand under the same title.
 */
export function drawingOfViewport(scene: Scene, viewport: SheetViewport): DrawingOfViewport | null {
  switch (viewport.view) {
    case "plan": {
      const { planDocumentId: id } = viewport;
      const plan = id ? planDocumentById(scene, id) : activePlanDocument(scene);
      return plan ? { kind: "plan", drawing: plan } : null;
    }
    case "schematic": {
      const { schematicDocumentId: id } = viewport;
      const page = resolveSchematicPage(scene, id);
      return page && (!id || page.id === id) ? { kind: "schematic", drawing: page } : null;
    }
    case "plate": {
      const plate = plateOfViewport(scene, viewport);
      return plate && { kind: "plate", drawing: plate };
    }
    case "elevation":
    case "section": {
      const { wallElevationId: id } = viewport;
      const elevation = id ? wallElevationById(scene, id) : activeWallElevation(scene);
      return elevation ? { kind: "elevation", drawing: elevation } : null;
    }
  }
}

/** Whether it is pinned to another version than the one in work */
export function showsEarlierVersion(scene: Scene, viewport: SheetViewport): boolean {
  const drawing = drawingOfViewport(scene, viewport)?.drawing;
  const shown = drawing && findVersion(drawing, viewport.pinnedVersionId);
  return shown !== undefined && shown !== drawing?.versions.at(-1);
}

/** Whether the drawing that a viewport names was deleted: its frame is empty until it gets another. */
export function isDrawingGone(scene: Scene, viewport: SheetViewport): boolean {
  return namedDrawingId(viewport) !== undefined && drawingOfViewport(scene, viewport) === null;
}

// ── Stale or not ─────────────────────────────────────────────────────────────

export function isViewportStale(scene: Scene, viewport: SheetViewport): boolean {
  const shown = drawingOfViewport(scene, viewport);
  return shown !== null && isOlderVersion(shown.drawing, viewport.pinnedVersionId);
}

/** How many viewports, on all sheets, could show a newer version of the drawing. */
export function staleViewportCount(
  scene: Scene,
  { kind, id }: { kind: DrawingOfViewport["kind"]; id: Id },
): number {
  let count = 0;
  forEachViewportInWork(scene, (viewport) => {
    const shown = drawingOfViewport(scene, viewport);
    if (shown?.kind !== kind || shown.drawing.id !== id) return;
    if (isViewportStale(scene, viewport)) count += 1;
  });
  return count;
}

/** The short name of the version that a stale viewport could show; null when it is up to date. */
export function availableVersionLabel(scene: Scene, viewport: SheetViewport): string | null {
  const shown = isViewportStale(scene, viewport) ? drawingOfViewport(scene, viewport) : null;
  if (!shown) return null;
  const { versions } = shown.drawing;
  const index = versions.length - 1;
  const version = versions[index];
  if (!version) return null;
  if (shown.kind === "plate") return versionLabel(version, index);
  return shortVersionLabel(version, index, shown.kind === "schematic" ? undefined : 6);
}

/** Whether one press could bring anything on the page up to date, also tags on the plans it shows. */
export function pageHasStaleViewports(scene: Scene, page: SheetPage): boolean {
  return (
    page.viewports.some((viewport) => isViewportStale(scene, viewport)) ||
    wallTagsOnPage(scene, page).some((tag) => isWallTagStale(scene, tag))
  );
}

function wallTagsOnPage(scene: Scene, page: SheetPage): WallTag[] {
  const plans = new Set(
    page.viewports.flatMap((viewport) => {
      const shown = viewport.view === "plan" ? drawingOfViewport(scene, viewport) : null;
      return shown ? [shown.drawing.id] : [];
    }),
  );
  return allWallTags(scene).filter((tag) => plans.has(tag.planDocumentId));
}

// ── Bringing up to date ──────────────────────────────────────────────────────
// Each answers whether anything changed.

/** The viewport shows its drawing as it is in work, and from now on names it. */
export function updateViewportPin(scene: Scene, viewport: SheetViewport): boolean {
  const shown = drawingOfViewport(scene, viewport);
  if (!shown) return false;
  const { id, versions } = shown.drawing;
  const versionId = versions.at(-1)?.id;
  const field = drawingIdFields[viewport.view];
  if (viewport[field] === id && viewport.pinnedVersionId === versionId) return false;
  if (shown.kind === "plan") {
    const [before, after] = [viewport.pinnedVersionId, versionId].map(
      (version) => findVersion(shown.drawing, version)?.underlay,
    );
    if (before && after) showSameOfNextVersion(viewport, { before, after });
  }
  viewport[field] = id;
  viewport.pinnedVersionId = versionId;
  noteWholeDrawing(viewport);
  return true;
}

/** Frames of earlier releases don't tell that they are there for all of their drawing. */
export function noteWholeDrawing(viewport: SheetViewport): void {
  const { contentCenter, cropInsets } = viewport;
  if (!contentCenter && !hasCropInsets(cropInsets)) viewport.wholeDrawing = true;
}

export function updatePinsOnPage(scene: Scene, page: SheetPage): boolean {
  const viewports = page.viewports.filter((viewport) => updateViewportPin(scene, viewport));
  const tags = wallTagsOnPage(scene, page).filter((tag) => updateWallTagPin(scene, tag));
  return viewports.length + tags.length > 0;
}
