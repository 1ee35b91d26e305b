import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { SheetTable } from "../../../foundations/model/scene";
import { widestLineWidth } from "../../../foundations/model/text/drawingFont";
import { shownCells, type TableColumn, type TableContent, type TableRow } from "./tableCells";
import { tableTypeOf } from "./tableChoices";
import { type TableSource, tableContent } from "./tableContent";
import {
  clampTableScale,
  type ResolvedTable,
  resolvedSheetTable,
  sheetTableFontPx,
  sheetTablePxPerInch,
  sheetTableTitle,
  sliceTableRows,
} from "./tableSeries";

/**
 * A table as it is drawn, in pixels from its upper left corner.
 *
 *   ┌──── title ─────┐ titleH
 *   └────────────────┘
 *                      titleGap
 *   ┌──────┬─────────┐
 *   │      │         │ headerH
 *   ├──────┼─────────┤
 *   │      │         │ rowH, for each row
 *   └──────┴─────────┘
 */
export interface SheetTableLayout {
  kind: NonNullable<SheetTable["type"]>;
  title: string;
  /** Size of all texts, which are bold */
  font: number;
  stroke: number;
  padX: number;
  titleH: number;
  titleGap: number;
  headerH: number;
  rowH: number;
  width: number;
  height: number;
  columns: readonly PlacedColumn[];
  /** Those that this place of the table shows */
  rows: readonly TableRow[];
}

interface PlacedColumn extends Pick<TableColumn, "id" | "header"> {
  x: number;
  width: number;
}

/** At scale 1 */
const PAD_X = 8;
const PAD_Y = 5;
const TITLE_GAP = 6;
const HEADER_LINE_GAP = 2;
const ROW_HEIGHT = sheetTableFontPx + 2 * PAD_Y;

/**
 * Lays out a table at its own scale. At zoom 1 an inch of paper has 96 pixels; a sheet on screen
 * passes `tableZoomOf` its own.
 */
export function layoutSheetTable(
  { table, slice }: Pick<ResolvedTable, "table" | "slice">,
  source: TableSource,
  zoom = 1,
): SheetTableLayout {
  const content = tableContent(table, source);
  const rows = sliceTableRows(content.rows, slice);
  const title = sheetTableTitle(table);

  const factor = clampTableScale(table.scale ?? 1) * (zoom > 0 && Number.isFinite(zoom) ? zoom : 1);
  const font = sheetTableFontPx * factor;
  const padX = PAD_X * factor;
  const columns = placeColumns(content, { title, font, padX });
  const width = columns.reduce((sum, column) => sum + column.width, 0);

  const titleH = font + PAD_Y * factor;
  const titleGap = TITLE_GAP * factor;
  const rowH = ROW_HEIGHT * factor;
  const headerLines = Math.max(1, ...content.columns.map(({ header }) => header.length));
  const headerH = rowH + (headerLines - 1) * (font + HEADER_LINE_GAP * factor);
  return {
    kind: tableTypeOf(table),
    title,
    font,
    stroke: Math.max(1, factor),
    padX,
    titleH,
    titleGap,
    headerH,
    rowH,
    width,
    height: titleH + titleGap + headerH + rowH * rows.length,
    columns,
    rows,
  };
}

/** A title that is wider than all columns widens the last one. */
function placeColumns(
  content: TableContent,
  { title, font, padX }: { title: string; font: number; padX: number },
): PlacedColumn[] {
  const widths = widthsPerFontPx(content).map((width) => width * font + 2 * padX);
  const total = widths.reduce((sum, width) => sum + width, 0);
  const missing = widestLineWidth([title], font, "bold") + 2 * padX - total;
  let x = 0;
  return content.columns.map(({ id, header }, index) => {
    const isLast = index === widths.length - 1;
    const width = (widths[index] ?? 0) + (isLast ? Math.max(0, missing) : 0);
    const column = { id, header, x, width };
    x += width;
    return column;
  });
}

/**
 * Of all rows: so every place of a table has the same columns. Measuring takes most of the time of a
 * layout, and the widths grow with the size of the text.
 */
const widthsPerFontPx = oncePerRecord(({ columns, rows }: TableContent): readonly number[] =>
  columns.map(({ header }, index) => {
    const texts = rows.map((row) => shownCells(row)[index] ?? "");
    return widestLineWidth([...header, ...texts], 1, "bold");
  }),
);

/** The zoom at which a table fits a sheet that is drawn with so many pixels for an inch of paper. */
export function tableZoomOf(pxPerInch: number): number {
  return pxPerInch > 0 && Number.isFinite(pxPerInch) ? pxPerInch / sheetTablePxPerInch : 1;
}

/** What each row adds to the height of a table, in inches of paper. */
export function sheetTableRowHeight({ scale = 1 }: Pick<SheetTable, "scale">): number {
  return (ROW_HEIGHT * clampTableScale(scale)) / sheetTablePxPerInch;
}

/** The size that a table has on its sheet, in inches of paper. */
export function sheetTableSize(
  table: SheetTable,
  source: TableSource,
): { width: number; height: number } {
  const layout = layoutSheetTable(resolvedSheetTable(source.sheetPages, table), source);
  return {
    width: layout.width / sheetTablePxPerInch,
    height: layout.height / sheetTablePxPerInch,
  };
}
