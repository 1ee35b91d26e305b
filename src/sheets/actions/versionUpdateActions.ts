/*
 * Moves pinned versions forward, each action within a single `commitScene`. An action for one
 * viewport finds it by id and checks its view, while those for a whole drawing walk the viewports
 * and compare the drawing that each one shows. The callbacks return whether a pin changed, and a
 * false from them means that there is nothing to record.
 */
import { forEachViewportInWork } from "../../foundations/model/paper/sheetViewports";
import type { Id, Scene, SheetViewport } from "../../foundations/model/scene";
import { updateWallTagPin } from "../../physical/model/wallTags/wallTagPins";
import { allWallTags, findWallTag } from "../../physical/model/wallTags/wallTags";
import { commitScene, type GetState, type SetState } from "../../store/commit";
import { ensureSheetBook } from "../model/sheetBook";
import { activeSheetPage, findSheetViewport } from "../model/sheetPages";
import {
  type DrawingOfViewport,
  drawingOfViewport,
  updatePinsOnPage,
  updateViewportPin,
} from "../model/viewports/versionPins";

/** What is pinned to a version of an elevation. */
interface ElevationPin {
  /**
   * Decides how `id` is looked up: among the wall tags or among the viewports on the sheets.
   */
  kind: "planWallTag" | "sheetViewport";
  id: Id;
}

/**
 * Brings viewports and wall tags up to the current version of their drawing. What is up to date
 * already leaves no undo step.
 */
export interface VersionUpdateActions {
  acceptElevationVersionUpdate(target: ElevationPin): void;
  /** Everywhere: on all plans and all sheets. */
  acceptAllElevationVersionUpdates(elevationId: Id): void;
  acceptPlanVersionUpdate(viewportId: Id): void;
  acceptAllPlanVersionUpdates(planId: Id): void;
  acceptSchematicVersionUpdate(viewportId: Id): void;
  /** Of the active schematic page. */
  acceptAllSchematicVersionUpdates(): void;
  acceptPlateVersionUpdate(viewportId: Id): void;
  /** All viewports of the active sheet page, and the wall tags on the plans that it shows. */
  acceptAllVersionUpdatesOnSheet(): void;
}

export function createVersionUpdateActions(set: SetState, get: GetState): VersionUpdateActions {
  // An unknown id, or a viewport whose view isn't in `views`, gives false before any pin is
  // touched.
  function updateViewport(id: Id, views: readonly SheetViewport["view"][]): void {
    commitScene(set, get, "front", (scene) => {
      const viewport = findSheetViewport(ensureSheetBook(scene), id)?.viewport;
      return (
        viewport !== undefined &&
        views.includes(viewport.view) &&
        updateViewportPin(scene, viewport)
      );
    });
  }

  /** Of one drawing, on all sheets. */
  function updateViewportsOf(
    scene: Scene,
    kind: DrawingOfViewport["kind"],
    drawingId: Id | undefined,
  ): boolean {
    let changed = false;
    forEachViewportInWork(scene, (viewport) => {
      const shown = drawingOfViewport(scene, viewport);
      // A viewport without a drawing has no kind to match and is skipped here too.
      if (shown?.kind !== kind || shown.drawing.id !== drawingId) return;
      // The update stands on the left of `||` on purpose: the other way round, the first changed
      // viewport would keep all later ones from being updated.
      changed = updateViewportPin(scene, viewport) || changed;
    });
    return changed;
  }

  return {
    acceptElevationVersionUpdate({ kind, id }) {
      if (kind === "sheetViewport") {
        // An elevation viewport and a section viewport are both pinned to a version of a wall
        // elevation, so either is accepted.
        updateViewport(id, ["elevation", "section"]);
        return;
      }
      commitScene(set, get, "project", (scene) => {
        const tag = findWallTag(scene, id)?.tag;
        return tag !== undefined && updateWallTagPin(scene, tag);
      });
    },

    acceptAllElevationVersionUpdates(elevationId) {
      commitScene(set, get, "project", (scene) => {
        // The second filter does the work: it updates the pin of each matching tag and keeps the
        // tags that changed. With three tags of which one is behind, `tags` has length 1.
        const tags = allWallTags(scene)
          .filter((tag) => tag.wallElevationId === elevationId)
          .filter((tag) => updateWallTagPin(scene, tag));
        // The viewports come first in the `||`, so they are updated even when a tag has changed
        // already.
        return updateViewportsOf(scene, "elevation", elevationId) || tags.length > 0;
      });
    },

    acceptPlanVersionUpdate: (viewportId) => updateViewport(viewportId, ["plan"]),

    acceptAllPlanVersionUpdates(planId) {
      commitScene(set, get, "project", (scene) => updateViewportsOf(scene, "plan", planId));
    },

    acceptSchematicVersionUpdate: (viewportId) => updateViewport(viewportId, ["schematic"]),

    acceptAllSchematicVersionUpdates() {
      commitScene(set, get, "project", (scene) =>
        updateViewportsOf(scene, "schematic", scene.schematic?.id),
      );
    },

    acceptPlateVersionUpdate: (viewportId) => updateViewport(viewportId, ["plate"]),

    acceptAllVersionUpdatesOnSheet() {
      commitScene(set, get, "front", (scene) => {
        const page = activeSheetPage(ensureSheetBook(scene));
        // Without an active page the result is false and nothing is updated.
        return page !== undefined && updatePinsOnPage(scene, page);
      });
    },
  };
}
