import { shortcutLabel } from "../../../foundations/model/editing/keyboard";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { Id } from "../../../foundations/model/scene";
import type { ContextMenuItem } from "../../../foundations/views/controls/PopupMenu";
import { editorStore } from "../../../store/editorStore";
import { canEditModule, isElevationOrSectionView } from "../../model/components/drawingModules";
import type { CanvasPage } from "./useCanvasPage";

/** Drawing modules are made and opened where they are drawn: in elevations and sections. */
export function moduleMenuItems(page: CanvasPage, onCreate: () => void): ContextMenuItem[] {
  const { editingModuleId, selectedIds, enterModuleEdit } = editorStore.getState();
  const { view, components } = page;
  if (!isElevationOrSectionView(view) || editingModuleId) return [];
  const selected = components.filter(({ id }) => selectedIds.includes(id));
  const items: ContextMenuItem[] = [];
  const isDrawnHere = selected.every(
    (component) =>
      isAnnotation(component) && (component.annotation?.createdInView ?? view) === view,
  );
  if (selected.length > 0 && isDrawnHere) {
    items.push({ label: "Create Component", onClick: onCreate });
  }
  const [only, another] = selected;
  if (only && !another && canEditModule(only, view)) {
    items.push({ label: "Edit", onClick: () => enterModuleEdit(only.id) });
  }
  return items;
}

/** For the pieces of a plan's vector background. */
export function planBackgroundMenuItems(hasSelection: boolean): ContextMenuItem[] {
  const store = editorStore.getState();
  const holdsPieces = store.workspaceClipboard?.surface === "planBackground";
  const entry = (label: string, key: string, onClick: () => unknown, disabled = !hasSelection) => ({
    label,
    shortcut: shortcutLabel({ key, mod: key.length === 1 }),
    disabled,
    onClick: () => void onClick(),
  });
  return [
    entry("Cut", "X", store.cutSelection),
    entry("Copy", "C", store.copySelection),
    entry("Paste", "V", store.pasteClipboard, !holdsPieces),
    entry("Duplicate", "D", store.duplicatePlanBackgroundPieces),
    entry("Delete", "Delete", store.deletePlanBackgroundPieces),
  ];
}

/** The selected items that are on this page */
export function selectedOnPage(
  { components }: CanvasPage,
  selectedIds: readonly Id[],
): readonly Id[] {
  return selectedIds.filter((id) => components.some((component) => component.id === id));
}
