import { newGroupId } from "../../foundations/model/editing/ids";
import {
  canGroup,
  groupItems,
  hasGroup,
  isGrouped,
  toggleInGroups,
  ungroupItems,
} from "../../foundations/model/editing/itemGroups";
import type { Id } from "../../foundations/model/scene";
import { drawnInView } from "../../physical/model/components/componentVisibility";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import { ensureSchematicPages } from "../../schematic/model/pages/schematicPages";
import { commitScene, type SetState } from "../commit";
import { clearedSelections, type EditorState } from "../editorState";
import type { EditorStore } from "../editorStore";
import { activeComponents } from "../model/activeDrawing";
import { selectionReference, surfaceSelection } from "../model/selection";
import { expandToGroups, type Surface, surfaceItems, surfaceOfView } from "../model/surfaceItems";

/**
 * What is selected in the physical views, and markup on sheets. Items come with their whole group,
 * unless one member was singled out. The other surfaces have selections of their own.
 */
export interface SelectionActions {
  select(id: Id | null): void;
  /** The last id is the one to which the others are aligned. */
  selectMany(ids: readonly Id[]): void;
  toggleSelect(id: Id): void;
  /** The same for any surface; without ids, nothing is selected there. */
  selectOnSurface(surface: Surface, ids: readonly Id[]): void;
  /**
   * All items that the drawing in front shows. False when there are none. The wall tags of a plan
   * only go along when the items are moved.
   */
  selectAll(): boolean;
  /** Selected pieces of a plan's background stay selected. */
  clearSelection(): void;

  /** Groups are those of the surface in front, whichever it is. */
  canGroupSelection(): boolean;
  canUngroupSelection(): boolean;
  groupSelection(): boolean;
  ungroupSelection(): boolean;
  /** Selects one member of a group alone. */
  soloGroupMember(id: Id): boolean;
}

/** What else can be selected on a plan: the inspector and Delete take one thing at a time. */
const noPlanSelection = { planBackgroundSelection: null, selectedPlanWallTagId: null };

export function createSelectionActions(set: SetState, get: () => EditorStore): SelectionActions {
  /** Ends the single selections of sheets, which stand in fields of their own. */
  function selectItems(ids: readonly Id[], clicked: Id | null, fields: Partial<EditorState>): void {
    set({
      selectedIds: [...ids],
      selectedSheetTagId: null,
      selectedSheetTableId: null,
      selectionReferenceId: selectionReference(ids, clicked),
      ...fields,
    });
  }

  /** Commands for groups rest while the items inside of a viewport are being edited. */
  function groupableSelection(): { surface: Surface; ids: readonly Id[] } | null {
    const state = get();
    if (state.editingViewportId) return null;
    const surface = surfaceOfView(state.scene.view.active);
    return { surface, ids: surfaceSelection(state, surface) };
  }

  function changeGroups(
    change: (items: ReturnType<typeof surfaceItems>, ids: readonly Id[]) => void,
  ): void {
    const selection = groupableSelection();
    if (!selection) return;
    const { surface, ids } = selection;
    commitScene(set, get, "front", (scene) => {
      if (surface === "schematic") ensureSchematicPages(scene);
      change(surfaceItems(scene, surface), ids);
    });
    set({ groupSoloId: null });
  }

  return {
    select(id) {
      const state = get();
      if (state.editingViewportId) {
        selectItems(id ? [id] : [], id, {});
        return;
      }
      const { ids, soloId } = expandToGroups(state, selectionSurface(state), id ? [id] : []);
      selectItems(ids, id, {
        groupSoloId: soloId,
        selectedViewportId: null,
        ...(id && noPlanSelection),
        ...(state.measureSegment?.id !== id && { measureSegment: null }),
      });
    },

    selectMany(given) {
      const state = get();
      const wanted = [...new Set(given)];
      const last = wanted.at(-1) ?? null;
      if (state.editingViewportId) {
        selectItems(wanted, last, {});
        return;
      }
      const { ids, soloId } = expandToGroups(state, selectionSurface(state), wanted);
      selectItems(ids, last, {
        groupSoloId: soloId,
        selectedViewportId: null,
        measureSegment: null,
        ...(wanted.length > 0 && noPlanSelection),
      });
    },

    toggleSelect(id) {
      const state = get();
      const items = state.editingViewportId
        ? []
        : surfaceItems(state.scene, selectionSurface(state));
      const ids = toggleInGroups(items, state.selectedIds, id);
      set({
        selectedIds: ids,
        selectionReferenceId: selectionReference(ids, id),
        ...(!state.editingViewportId && { groupSoloId: null }),
      });
    },

    selectOnSurface(surface, ids) {
      if (surface === "plate") get().selectPlateItems(ids, ids.at(-1));
      else if (surface === "sheet") get().selectSheetItems(ids);
      else if (surface === "model") get().selectMany(ids);
      else if (ids.length > 0) get().selectSchematicDevices(ids);
      else get().selectSchematic(null);
    },

    selectAll() {
      const surface = surfaceOfView(get().scene.view.active);
      const ids = shownItemIds(get(), surface);
      if (ids.length === 0) return false;
      get().selectOnSurface(surface, ids);
      return true;
    },

    clearSelection() {
      set({
        ...clearedSelections,
        plateSelectedIds: [],
        selectionReferenceId: null,
        groupSoloId: null,
        measureSegment: null,
        selectedPlanWallTagId: null,
        selectedPaletteProductId: null,
        powerWireSourceId: null,
      });
    },

    canGroupSelection() {
      const selection = groupableSelection();
      if (!selection) return false;
      return canGroup(surfaceItems(get().scene, selection.surface), selection.ids);
    },

    canUngroupSelection() {
      const selection = groupableSelection();
      if (!selection) return false;
      return hasGroup(surfaceItems(get().scene, selection.surface), selection.ids);
    },

    groupSelection() {
      if (!get().canGroupSelection()) return false;
      changeGroups((items, ids) => groupItems(items, ids, newGroupId()));
      return true;
    },

    ungroupSelection() {
      if (!get().canUngroupSelection()) return false;
      changeGroups(ungroupItems);
      return true;
    },

    soloGroupMember(id) {
      const { scene, editingViewportId, groupSoloId } = get();
      const surface = surfaceOfView(scene.view.active);
      if (editingViewportId || groupSoloId === id) return false;
      if (!isGrouped(surfaceItems(scene, surface), id)) return false;
      set({ groupSoloId: id });
      get().selectOnSurface(surface, [id]);
      return true;
    },
  };
}

function shownItemIds(state: EditorState, surface: Surface): Id[] {
  const { scene, editingViewportId, editingModuleId, editingModulePieceIds } = state;
  if (editingViewportId) return [];
  if (editingModuleId) return editingModulePieceIds;
  const onModel = activeComponents(scene);
  const items =
    surface === "model"
      ? onModel.filter(drawnInView(onModel, scene.view.active))
      : surfaceItems(scene, surface);
  const plan = scene.view.active === "plan" && items.length > 0 ? activePlanDocument(scene) : null;
  return [...(plan?.wallTags ?? []), ...items].map(({ id }) => id);
}

/** Whatever the view in front, a click on a component counts in the physical drawing. */
function selectionSurface({ scene }: EditorState): Surface {
  return scene.view.active === "sheet" ? "sheet" : "model";
}
