import type { Id, Scene, SheetPage, SheetTable } from "../../../foundations/model/scene";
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

/** Inches of paper: to the right and down on the same page */
const STEP = 0.5;

/**
 * Continues a table beside itself, or on another page in its place; all top edges stay. Gives the page of
 * the new part; nothing without the table.
 */
export function splitTableOnSheets(scene: Scene, split: TableSplit): SheetPage | null {
  const book = ensureSheetBook(scene);
  const found = findSheetTable(book, split.tableId);
  if (!found) return null;
  const { table } = found;
  // An older version is edited alone.
  const pages = sheetVersions.isLatest(found.page) ? book.pages : [found.page];
  const last = lastOfSeries(pages, table);
  const topOf = (part: SheetTable) => part.y + sheetTableSize(part, tableSourceOf(scene)).height;
  const [top, topOfLast] = [topOf(table), topOf(last)];

  const rowCount = sheetTableRowCount(table, tableSourceOf(scene));
  const done = splitSheetTable(pages, { ...split, rowCount });
  if (!done) return null;
  const { added, target } = done;
  last.y += topOfLast - topOf(last);
  const step = target === found.page ? STEP : 0;
  added.x += step;
  added.y += top - step - topOf(added);
  return target;
}
