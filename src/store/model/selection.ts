import { componentDrawings } from "../../foundations/model/editing/componentDrawings";
import type { Id, SheetPage } from "../../foundations/model/scene";
import { selectedPlateIds } from "../../plates/model/plateSelection";
import { type SheetItemList, sheetItemLists } from "../../sheets/model/sheetPages";
import type { EditorState } from "../editorState";
import { type Surface, surfaceOfView } from "./surfaceItems";

/** The selected items of one surface, as its commands take them. */
export function surfaceSelection(state: EditorState, surface: Surface): readonly Id[] {
  if (surface === "model") return state.selectedIds;
  if (surface === "plate") return selectedPlateIds(state);
  if (surface === "sheet") return selectedSheetItemIds(state);
  const { selectedSchematicIds, selectedSchematicId, selectedSchematicLinkIds } = state;
  if (selectedSchematicIds.length > 0) return selectedSchematicIds;
  // A single markup item is selected without standing in the list; a wire is no item.
  return selectedSchematicId && selectedSchematicLinkIds.length === 0 ? [selectedSchematicId] : [];
}

/**
 * The selection without items that the project no longer holds: undo, another version or a deletion
 * took them away. Null when all are there. Sheets look their items up whenever they are read.
 */
export function withoutLostItems(state: EditorState): Partial<EditorState> | null {
  const isPhysical = surfaceOfView(state.scene.view.active) === "model";
  const items = isPhysical ? withoutLostComponents(state) : null;
  const schematicItems = withoutLostSchematicItems(state);
  return items || schematicItems ? { ...items, ...schematicItems } : null;
}

/** What another drawing holds stays selected: the user may only be looking elsewhere. */
function withoutLostComponents({
  scene,
  selectedIds,
}: EditorState): Pick<EditorState, "selectedIds"> | null {
  if (selectedIds.length === 0) return null;
  const lists = [
    ...componentDrawings(scene).flatMap(({ components, connections }) => [components, connections]),
    ...(scene.planDocuments ?? []).map((plan) => plan.wallTags),
  ];
  const isThere = (id: Id) => lists.some((items) => items.some((item) => item.id === id));
  const ids = selectedIds.filter(isThere);
  return ids.length < selectedIds.length ? { selectedIds: ids } : null;
}

function withoutLostSchematicItems(state: EditorState): Partial<EditorState> | null {
  const { selectedSchematicId: shownId, selectedSchematicPortGroup: group } = state;
  const { selectedSchematicIds: itemIds, selectedSchematicLinkIds: linkIds } = state;
  const lost = new Set([...itemIds, ...linkIds, shownId, group?.deviceId].filter(Boolean));
  if (lost.size === 0) return null;
  const { devices = [], links = [], annotations = [] } = state.scene.schematic ?? {};
  for (const items of [devices, links, annotations]) for (const { id } of items) lost.delete(id);
  if (lost.size === 0) return null;

  const isThere = (id: Id | null | undefined) => !lost.has(id);
  const items = itemIds.filter(isThere);
  const wires = linkIds.filter(isThere);
  return {
    selectedSchematicId: (isThere(shownId) ? shownId : null) ?? items[0] ?? wires[0] ?? null,
    selectedSchematicIds: items,
    selectedSchematicLinkIds: wires,
    selectedSchematicPortGroup: isThere(group?.deviceId) ? group : null,
  };
}

/** The reference of the alignment after a selection: the item clicked last, if it got selected. */
export function selectionReference(selected: readonly Id[], clicked?: Id | null): Id | null {
  if (clicked && selected.includes(clicked)) return clicked;
  return selected.at(-1) ?? null;
}

// ── Sheets ───────────────────────────────────────────────────────────────────

const sheetItemKinds = {
  viewports: "viewport",
  annotations: "annotation",
  tags: "tag",
  tables: "table",
} as const satisfies Record<SheetItemList, string>;
type SheetItemKind = (typeof sheetItemKinds)[SheetItemList];

export function sheetItemKind(pages: readonly SheetPage[], id: Id): SheetItemKind | null {
  const isItem = (item: { id: Id }) => item.id === id;
  for (const page of pages) {
    const list = sheetItemLists.find((name) => page[name].some(isItem));
    if (list) return sheetItemKinds[list];
  }
  return null;
}

export function keepSheetItemIds(pages: readonly SheetPage[], ids: readonly Id[]): Id[] {
  return [...new Set(ids)].filter((id) => sheetItemKind(pages, id) !== null);
}

/**
 * One viewport, tag or table is selected in a field of its own, several items stand together in
 * `selectedIds`. While a viewport is open for editing, that list holds items inside of it.
 */
export function selectedSheetItemIds(state: EditorState): Id[] {
  const { scene, selectedIds, editingViewportId } = state;
  if (!scene.sheet) return [];
  const single = [state.selectedViewportId, state.selectedSheetTagId, state.selectedSheetTableId];
  const ids = [...(editingViewportId ? [] : selectedIds), ...single.flatMap((id) => id ?? [])];
  return keepSheetItemIds(scene.sheet.pages, ids);
}
