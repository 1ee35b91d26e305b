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
/** The same for the kinds of drawing in the palette of the sheets. */
export const sheetPaletteOpenKey = "ondrel.ui.sheetPalette.open.v2";
