/*
 * Turns the arrange commands of the user interface into scene commits for the model views, the
 * schematic and the sheet. An action reads the selection from the store, or takes a single id, and
 * passes it to the model function of its surface inside a commit. That function changes the scene
 * in place and reports whether it did; a false calls the commit off, so no undo step is left.
 * Reordering in the model views and on schematics also hands the changed drawing to its version
 * store.
 */
import { isPhysicalView } from "../../foundations/model/canvas/viewKinds";
import { reorderItems, type StackMove } from "../../foundations/model/editing/itemGroups";
import type { AlignCommand } from "../../foundations/model/geometry/alignment";
import type { Id, PhysicalView, SchematicDocument } from "../../foundations/model/scene";
import { alignPhysicalSelection } from "../../physical/model/components/alignComponents";
import { componentsForView } from "../../physical/model/components/moveComponents";
import { activePlanDocument, planVersions } from "../../physical/model/plans/planDocuments";
import { alignSchematicPage } from "../../schematic/model/geometry/alignPage";
import {
  ensureSchematicPages,
  resolveSchematicPage,
  schematicDrawOrder,
  schematicVersions,
} from "../../schematic/model/pages/schematicPages";
import { alignSheetPage } from "../../sheets/model/alignPage";
import { reorderOnSheetPage } from "../../sheets/model/itemEdits";
import { sheetPageOrActive } from "../../sheets/model/sheetPages";
import { commitIfRacksHaveRoom, commitScene, type GetState, type SetState } from "../commit";
import { selectedSheetItemIds, surfaceSelection } from "../model/selection";

/**
 * Aligns the selection of a surface, and moves items up and down in its drawing order. What stands
 * right already leaves no undo step. Without a page, the active one is meant.
 */
export interface ArrangeActions {
  alignModelSelection(view: PhysicalView, command: AlignCommand): void;
  alignSchematicSelection(command: AlignCommand, pageId?: Id | null): void;
  alignSheetSelection(command: AlignCommand, pageId?: Id | null): void;

  reorderModelSelection(view: PhysicalView, move: StackMove): void;
  reorderSchematicSelection(move: StackMove, pageId?: Id | null): void;
  reorderSheetSelection(move: StackMove, pageId?: Id | null): void;

  /** Single items, selected or not. */
  reorderWorkspaceAnnotation(componentId: Id, move: StackMove): void;
  reorderSchematicAnnotation(id: Id, move: StackMove): void;
  reorderSheetAnnotation(id: Id, move: StackMove): void;
  reorderSheetViewport(id: Id, move: StackMove): void;
}

export function createArrangeActions(set: SetState, get: GetState): ArrangeActions {
  // Shared by the selection and the single-item action. The list from componentsForView is
  // reordered in place, so nothing is assigned back here.
  function reorderModel(view: PhysicalView, ids: readonly Id[], move: StackMove): void {
    commitScene(set, get, "front", (scene) => {
      if (!reorderItems(componentsForView(scene, view), ids, move)) return false;
      const plan = view === "plan" ? activePlanDocument(scene) : null;
      // The recipe ends here without a value, which keeps the commit; just the explicit false
      // above calls it off.
      if (plan) planVersions.store(plan);
    });
  }

  function reorderSchematic(
    pageId: Id | null | undefined,
    ids: readonly Id[],
    move: StackMove,
  ): void {
    commitScene(set, get, "front", (scene) => {
      // Has to run before the page is looked up, since the lookup reads the scene as this call
      // leaves it.
      ensureSchematicPages(scene);
      const page = resolveSchematicPage(scene, pageId);
      return page !== null && reorderOnSchematicPage(page, ids, move);
    });
  }

  // Serves markup and viewports alike, because both share one drawing order on a page. The page is
  // found by the item, so it need not be the active one.
  function reorderSheetItem(id: Id, move: StackMove): void {
    commitScene(set, get, "front", ({ sheet }) => {
      const page = sheet?.pages.find(({ annotations, viewports }) =>
        [...annotations, ...viewports].some((item) => item.id === id),
      );
      return page !== undefined && reorderOnSheetPage(page, [id], move);
    });
  }

  return {
    alignModelSelection(view, command) {
      const { selectedIds: ids, selectionReferenceId: referenceId } = get();
      // A single item has nothing to line up with, so no commit is even begun.
      if (ids.length < 2) return;
      // An aligned component can land in another rack. This commit refuses the whole change when a
      // rack is too full, where commitScene would let it pass.
      commitIfRacksHaveRoom(set, get, "front", (scene) =>
        alignPhysicalSelection(scene, { view, ids, command, referenceId }),
      );
    },

    alignSchematicSelection(command, pageId) {
      const { selectionReferenceId: referenceId } = get();
      const selectedIds = surfaceSelection(get(), "schematic");
      if (selectedIds.length < 2) return;
      commitScene(set, get, "front", (scene) =>
        alignSchematicPage(scene, pageId, { command, selectedIds, referenceId }),
      );
    },

    alignSheetSelection(command, pageId) {
      const { selectionReferenceId: referenceId } = get();
      const selectedIds = selectedSheetItemIds(get());
      if (selectedIds.length < 2) return;
      commitScene(set, get, "front", (scene) =>
        alignSheetPage(scene, pageId, { command, selectedIds, referenceId }),
      );
    },

    reorderModelSelection(view, move) {
      // One item is enough here, unlike for alignment.
      reorderModel(view, get().selectedIds, move);
    },

    reorderSchematicSelection(move, pageId) {
      reorderSchematic(pageId, surfaceSelection(get(), "schematic"), move);
    },

    reorderSheetSelection(move, pageId) {
      const ids = selectedSheetItemIds(get());
      commitScene(set, get, "front", (scene) => {
        // Without a sheet or a fitting page this is undefined, and the recipe then answers false.
        const page = sheetPageOrActive(scene.sheet, pageId);
        return page !== undefined && reorderOnSheetPage(page, ids, move);
      });
    },

    reorderWorkspaceAnnotation(componentId, move) {
      // The caller names no view. With a schematic or a sheet in front, for example, the item is
      // moved in the elevation's order.
      const { active } = get().scene.view;
      reorderModel(isPhysicalView(active) ? active : "elevation", [componentId], move);
    },

    reorderSchematicAnnotation(id, move) {
      // The null stands for the active page, so markup on another schematic page is not reached
      // from here.
      reorderSchematic(null, [id], move);
    },

    reorderSheetAnnotation: reorderSheetItem,
    reorderSheetViewport: reorderSheetItem,
  };
}

/**
 * Works out the new order aside and writes it to the page after reorderItems has reported a
 * change. The version store comes last, because it must be given the page with the new order
 * already on it.
 */
function reorderOnSchematicPage(
  page: SchematicDocument,
  ids: readonly Id[],
  move: StackMove,
): boolean {
  const order = schematicDrawOrder(page);
  if (!reorderItems(order, ids, move)) return false;
  page.drawOrder = order;
  schematicVersions.store(page);
  return true;
}
