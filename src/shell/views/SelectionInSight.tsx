import { type RefObject, useLayoutEffect, useRef } from "react";
import lines from "../../foundations/views/fields/inspectorLines.module.css";
import type { EditorState } from "../../store/editorState";
import { useEditor } from "../../store/editorStore";

/**
 * What concerns the whole drawing stands first in the inspector and may fill it: a new selection
 * scrolls the panel to its own properties. A component of its own, so that only this is drawn anew.
 */
export function SelectionInSight({ panel }: { panel: RefObject<HTMLElement | null> }) {
  const selection = useEditor(selectionKey);
  const shownForm = useRef("");
  useLayoutEffect(() => {
    const item = panel.current?.querySelector(`.${lines.item}`);
    if (!panel.current || !item) return;
    const form = item.querySelector("h2")?.textContent ?? "";
    const isSameForm = form === shownForm.current;
    shownForm.current = form;

    const { top, bottom } = panel.current.getBoundingClientRect();
    const place = item.getBoundingClientRect();
    // A heading at the lower edge says no more than none.
    const isBelow = place.top > (top + bottom) / 2 && place.bottom > bottom;
    // Whoever sets one field of like items, one after the other, keeps that field in sight.
    const isAbove = place.top < top && !isSameForm;
    if (isBelow || isAbove) panel.current.scrollTop += place.top - top;
  }, [panel, selection]);
  return null;
}

/** The same text as long as the same things are selected. */
function selectionKey(state: EditorState): string {
  return [
    state.selectedIds,
    state.selectedSchematicIds,
    state.selectedSchematicLinkIds,
    state.selectedSchematicId,
    state.selectedPaletteProductId,
    state.selectedPlanWallTagId,
    state.selectedViewportId,
    state.selectedSheetTagId,
    state.selectedSheetTableId,
    state.plateSelection?.id,
  ].join(" ");
}
