/*
 * Turns the sheets of a set into the rows of their index, and reads the choices stored for it.
 * `sheetIndexContent` drops excluded sheets and trims the texts, then orders the rows by what
 * `sheetIndexSort` finds in the settings. Each cell names the page and field that typing into it
 * changes.
 */
import { recordOf } from "../../../foundations/model/files/unknownValues";
import type { Id, SheetPage, SheetTable, TableSort } from "../../../foundations/model/scene";
import { compareTextEmptyLast } from "../../../foundations/model/text/textRules";
import type { TableContent } from "./tableCells";
import { parseTableSort } from "./tableChoices";

/** The list of all sheets of a set. */

export const sheetIndexSortOptions = [
  { value: "order", label: "Sheet order" },
  { value: "sheetNumber", label: "Drawing number" },
  { value: "title", label: "Drawing description" },
] as const;

type SheetIndexSortColumn = (typeof sheetIndexSortOptions)[number]["value"];

/**
 * Takes stored data of any shape. Without a known column the answer is the ascending sheet order,
 * even if `descending` was stored.
 */
export function sheetIndexSort(value: unknown): TableSort<SheetIndexSortColumn> {
  const columns = sheetIndexSortOptions.map((option) => option.value);
  return parseTableSort(recordOf(value).sort, columns) ?? { column: "order" };
}

/** What a table stores after a sheet was taken into its list or left out of it. */
export function toggleSheetExclusion(
  pages: readonly Pick<SheetPage, "id">[],
  excludedIds: readonly Id[] | undefined,
  toggledId: Id,
): Id[] {
  // With sheet a excluded from a, b and c, toggling b gives [a, b], and toggling a gives [].
  const excluded = new Set(excludedIds);
  // Sheets that are gone are forgotten on the way.
  return pages.map(({ id }) => id).filter((id) => excluded.has(id) !== (id === toggledId));
}

/**
 * The order must match that of `cells` below, since sorting uses a column's index to find its
 * text.
 */
const columns = [
  { id: "sheetNumber", header: ["DRAWING", "NUMBER"], csvName: "drawingNumber" },
  { id: "title", header: ["DRAWING DESCRIPTION"], csvName: "drawingDescription" },
] as const;

export function sheetIndexContent(
  table: Pick<SheetTable, "sheetIndex" | "excludedSheetIds">,
  pages: readonly SheetPage[],
): TableContent {
  const rows = pages
    .filter(({ id }) => id && !table.excludedSheetIds?.includes(id))
    .map(({ id, sheetNumber, title = "" }) => ({
      id,
      cells: [sheetNumber.trim(), title.trim()],
      edits: columns.map(({ id: field }) => ({ kind: "sheetPage", pageId: id, field }) as const),
    }));
  const { column, descending } = sheetIndexSort(table.sheetIndex);
  // "order" is no column, so it gives -1 and the rows stay in page order.
  const cellIndex = columns.findIndex(({ id }) => id === column);
  if (cellIndex >= 0) {
    // Sorts in place, which leaves `pages` alone because `map` made a new array.
    rows.sort((a, b) => compareTextEmptyLast(a.cells[cellIndex], b.cells[cellIndex], descending));
  } else if (descending) {
    rows.reverse();
  }
  return { columns, rows };
}
