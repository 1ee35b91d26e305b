/*
 * Turns one sheet table into CSV text and starts its download, with the rows counted first so that
 * an empty table yields no file.
 */
import { exportFileName } from "../../foundations/model/files/projectFileNames";
import { downloadTextFile } from "../../foundations/services/pageFiles";
import { editorStore } from "../../store/editorStore";
import {
  sheetTableRowCount,
  type TableSettings,
  tableSourceOf,
} from "../model/tables/tableContent";
import { sheetTableCsv, tableFileSuffix } from "../model/tables/tableCsv";

/** Writes the whole table as a CSV file. False when it has no rows. */
export function exportTableCsv(table: TableSettings): boolean {
  const { scene } = editorStore.getState();
  // The count and the text are both taken from this one source, so they agree on the rows.
  const source = tableSourceOf(scene);
  if (sheetTableRowCount(table, source) === 0) return false;
  const fileName = exportFileName(scene.projectName, tableFileSuffix(table), "csv");
  downloadTextFile(fileName, sheetTableCsv(table, source), "text/csv");
  return true;
}
