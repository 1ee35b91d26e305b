import type { Id, Scene, SheetPage } from "../../../foundations/model/scene";
import { placeOfTablePart } from "../clearPlaces";
import { ensureSheetBook } from "../sheetBook";
import { findSheetTable, sheetVersions } from "../sheetPages";
import { sheetTableRowCount, tableSourceOf } from "./tableContent";
import { sheetTableSize } from "./tableLayout";
import { lastOfSeries, splitSheetTable } from "./tableSeries";

interface TableSplit {
  tableId: Id;
  /** Where the new part goes; the page of the table when there is no such page, or an older version of it is edited. */
  pageId?: Id;
  newId: Id;
}

/**
 * Continues a table in a free place, while the top of the part before it stays. Gives the page of
 * the new part, and whether that has room for it; nothing without the table.
 */
export function splitTableOnSheets(
  scene: Scene,
  split: TableSplit,
): { page: SheetPage; hasRoom: boolean } | null {
  const book = ensureSheetBook(scene);
  const found = findSheetTable(book, split.tableId);
  if (!found) return null;
  const { table } = found;
  // An older version is edited alone.
  const pages = sheetVersions.isLatest(found.page) ? book.pages : [found.page];
  const last = lastOfSeries(pages, table);
  const heightOfLast = () => sheetTableSize(last, tableSourceOf(scene)).height;
  const top = last.y + heightOfLast();

  const rowCount = sheetTableRowCount(table, tableSourceOf(scene));
  const done = splitSheetTable(pages, { ...split, rowCount });
  if (!done) return null;
  const { added, target: page } = done;
  last.y = top - heightOfLast();
  const place = placeOfTablePart(scene, page, {
    ...{ id: split.newId, after: last.id, top, x: table.x },
  });
  Object.assign(added, place);
  return { page, hasRoom: place !== null };
}
