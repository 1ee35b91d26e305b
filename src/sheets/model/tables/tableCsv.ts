import { csvText } from "../../../foundations/model/text/textRules";
import { shownCells } from "./tableCells";
import { tableTypeOf, tableTypes } from "./tableChoices";
import { type TableSettings, type TableSource, tableContent } from "./tableContent";

/**
 * A table as a CSV file: its columns, and behind them the id of the wire, device or sheet that each
 * row is about. It has all rows, however many places the table runs across.
 */
export function sheetTableCsv(table: TableSettings, source: TableSource): string {
  const { columns, rows } = tableContent(table, { ...source, lengthUnit: "ft" });
  return csvText([
    [...columns.map(({ csvName }) => csvName), tableTypes[tableTypeOf(table)].rowIdName],
    ...rows.map((row) => [...shownCells(row), row.id]),
  ]);
}

/** How the name of the file ends. */
export function tableFileSuffix(table: Pick<TableSettings, "type">): string {
  return tableTypes[tableTypeOf(table)].fileSuffix;
}
