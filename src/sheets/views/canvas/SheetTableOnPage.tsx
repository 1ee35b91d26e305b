import type { PointerEvent } from "react";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Id, SheetTable } from "../../../foundations/model/scene";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { editorStore, useEditor } from "../../../store/editorStore";
import { olderDrawingInFront } from "../../../store/model/editScope";
import { commitInlineEdit } from "../../commands/cellEdits";
import { paperToScreen, type SheetTransform } from "../../model/paperCanvas";
import {
  layoutSheetTable,
  type SheetTableLayout,
  tableZoomOf,
} from "../../model/tables/tableLayout";
import { resolvedSheetTable, sheetTableTitlePatch } from "../../model/tables/tableSeries";
import { SheetTableDrawing } from "../tables/SheetTables";
import { useTableSource } from "../tables/useTableSource";

/** A table at its place on the paper. On screen its cells and its title can be typed into. */
export function SheetTableOnPage({
  table,
  sheet,
  near,
  isSelected,
  onPress,
}: {
  table: SheetTable;
  sheet: SheetTransform;
  /** The part of the surface that can be seen */
  near?: Box;
  isSelected: boolean;
  /** Without it the table only shows. */
  onPress?: (event: PointerEvent<Element>, id: Id) => void;
}) {
  const source = useTableSource();
  const isOlder = useEditor(({ scene }) => olderDrawingInFront(scene) !== null);
  const resolved = resolvedSheetTable(source.sheetPages, table);
  const zoom = tableZoomOf(sheet.sheetPxPerInch);
  // Every edit of the sheet set makes a new layout, nearly always the same one.
  const made = layoutSheetTable(resolved, source, zoom);
  const layout = useStableValue(isOlder ? toBeRead(made) : made);
  const { x, y } = paperToScreen(sheet, table);
  const top = y - layout.height;

  function renameTable(text: string): void {
    const patch = sheetTableTitlePatch(resolved.table, text);
    if (patch) editorStore.getState().updateSheetTable(table.id, patch);
  }

  return (
    <g transform={`translate(${x} ${top})`}>
      <SheetTableDrawing
        layout={layout}
        near={useStableValue(near && bandNear(near, { x, y: top, w: layout.width }))}
        selected={isSelected}
        {...(onPress && {
          onPress: (event) => onPress(event, table.id),
          onCellCommit: commitInlineEdit,
          onTitleCommit: renameTable,
        })}
      />
    </g>
  );
}

/** No other drawing is edited from an older version of a sheet. */
function toBeRead(layout: SheetTableLayout): SheetTableLayout {
  return { ...layout, rows: layout.rows.map((row) => ({ ...row, edits: [] })) };
}

/** From the top of the table on; nothing of a table beside the area. */
function bandNear(near: Box, { x, y, w }: Omit<Box, "h">): { top: number; bottom: number } {
  const isBeside = x > near.x + near.w || x + w < near.x;
  return { top: near.y - y, bottom: isBeside ? near.y - y : near.y + near.h - y };
}
