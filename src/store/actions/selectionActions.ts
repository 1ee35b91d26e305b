import type { SetState } from "../commit";
import { clearedSelections } from "../editorState";

export interface SelectionActions {
  /** Selected pieces of a plan's background stay selected. */
  clearSelection(): void;
}

export function createSelectionActions(set: SetState): SelectionActions {
  return {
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
  };
}
