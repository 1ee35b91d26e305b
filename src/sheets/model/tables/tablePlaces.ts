import type { Id, Scene, SheetPage } from "../../../foundations/model/scene";
import { placeOfTablePart } from "../clearPlaces";
import { ensureSheetBook } from "../sheetBook";
import { findSheetTable, sheetVersions } from "../sheetPages";
import { keepTableRows, splitKeptRows } from "./issuedTables";
import { sheetTableRowCount, tableSourceOf } from "./tableContent";
import { sheetTableSize } from "./tableLayout";
import { lastOfSeries, splitSheetTable } from "./tableSeries";

interface TableSplit {
  tableId: Id;
  /** Where the new part goes; the page of the table when there is no such page, or that went out. */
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
  const isIssued = !sheetVersions.isLatest(found.page);
  if (isIssued) keepTableRows(scene, found.page);
  // What went out is edited alone.
  const pages = isIssued ? [found.page] : book.pages;
  const last = lastOfSeries(pages, table);
  const heightOfLast = () => sheetTableSize(last, tableSourceOf(scene)).height;
  const top = last.y + heightOfLast();

  const rowCount = sheetTableRowCount(table, tableSourceOf(scene));
  const done = splitSheetTable(pages, { ...split, rowCount });
  if (!done) return null;
  const { added, target: page } = done;
  splitKeptRows(last, added);
  last.y = top - heightOfLast();
  const place = placeOfTablePart(scene, page, {
    ...{ id: split.newId, after: last.id, top, x: table.x },
  });
  Object.assign(added, place);
  return { page, hasRoom: place !== null };
}
