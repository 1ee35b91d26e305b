import type { Id, Point, Scene, SheetTable } from "../../../foundations/model/scene";
import { sceneWithSheetEdit, setSheetItemPositions } from "../itemEdits";
import { sheetTableRowCount, type TableSource, tableSourceOf } from "./tableContent";
import { sheetTableRowHeight } from "./tableLayout";
import { resolvedSheetTable, shownTableRows } from "./tableSeries";

/**
 * The scene after an edit, with the top edge of each table where it was. A new wire or sheet adds
 * a row to the lists on paper, and a table is placed by its lower corner: it would grow upwards,
 * in the end off the sheet. What the edit itself moved or scaled stays as it is.
 */
export function withTableTopsKept(scene: Scene, before: Scene): Scene {
  const tables = new Map(tablesOf(before).map((table) => [table.id, table]));
  if (tables.size === 0) return scene;

  const source = tableSourceOf(scene);
  const sourceBefore = tableSourceOf(before);
  const moves = new Map<Id, Point>();
  for (const table of tablesOf(scene)) {
    const former = tables.get(table.id);
    if (!former || !standsAsBefore(table, former)) continue;
    const newRows = shownRowCount(table, source) - shownRowCount(former, sourceBefore);
    const { id, x, y } = table;
    if (newRows !== 0) moves.set(id, { x, y: y - newRows * sheetTableRowHeight(table) });
  }
  if (moves.size === 0) return scene;
  return sceneWithSheetEdit(scene, (book) => setSheetItemPositions(book, moves)) ?? scene;
}

function tablesOf({ sheet }: Scene): SheetTable[] {
  return sheet?.pages.flatMap(({ tables }) => tables) ?? [];
}

function standsAsBefore(table: SheetTable, former: SheetTable): boolean {
  return table.y === former.y && table.scale === former.scale;
}

function shownRowCount(table: SheetTable, source: TableSource): number {
  const resolved = resolvedSheetTable(source.sheetPages, table);
  const { start, end } = shownTableRows(resolved, sheetTableRowCount(resolved.table, source));
  return end - start;
}
