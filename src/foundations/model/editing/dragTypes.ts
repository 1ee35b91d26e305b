/** Data types of drags between panels. A page can read them during a drag, their data only at the drop. */

/** Carries the id of an elevation part, from the library to a physical view. */
export const partMime = "application/x-ondrel-part";
/** Carries a product id, from the palette to the schematic. */
export const productMime = "application/x-ondrel-schematic-product";
/** Carries a wall plate id, from the palette to the schematic. */
export const plateMime = "application/x-ondrel-schematic-plate";
/** Carries a connector face id, from the palette to the wall plate. */
export const plateFaceMime = "application/x-ondrel-plate-face";
/** Carries a drawing, from the palette to the sheet. */
export const sheetViewportMime = "application/x-ondrel-sheet-viewport";
/** Carries a colour text, from one swatch to another. */
export const colorDragType = "application/x-lmra-color";

/** Local storage key of the connector families that are unfolded in the plate palette. */
export const platePaletteExpandedKey = "ondrel.ui.platePalette.expanded.v1";

/**
 * The colour that is being dragged, or nothing. Other swatches need it during the drag, when the
 * page may not read the drag's data yet.
 */
let draggedColor = "";

export function beginColorDrag(color: string): void {
  draggedColor = color;
}

export function endColorDrag(): void {
  draggedColor = "";
}

export function currentDraggedColor(): string {
  return draggedColor;
}

/** Whether a swatch may take the drag: also a colour text from another program, never a file. */
export function acceptsColorDrop(types: readonly string[]): boolean {
  if (draggedColor !== "" || types.includes(colorDragType)) return true;
  return !types.includes("Files") && types.includes("text/plain");
}

/** The dropped colour text; `readData` gets the drag's data of one type. */
export function droppedColorText(readData: (type: string) => string): string {
  return (
    dataOrEmpty(readData, colorDragType) || dataOrEmpty(readData, "text/plain") || draggedColor
  );
}

function dataOrEmpty(readData: (type: string) => string, type: string): string {
  try {
    return readData(type);
  } catch {
    return ""; // A drag whose data cannot be read counts as one without it.
  }
}
