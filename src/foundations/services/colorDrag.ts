import { colorDragType } from "../model/editing/dragTypes";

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
