import type { PointerEvent } from "react";
import type { Id, SheetTable } from "../../../foundations/model/scene";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { editorStore } from "../../../store/editorStore";
import { commitInlineEdit } from "../../actions/cellEdits";
import { paperToScreen, type SheetTransform } from "../../model/paperCanvas";
import { layoutSheetTable, tableZoomOf } from "../../model/tables/tableLayout";
import { resolvedSheetTable, sheetTableTitlePatch } from "../../model/tables/tableSeries";
import { SheetTableDrawing } from "../tables/SheetTables";
import { useTableSource } from "../tables/useTableSource";

/** A table at its place on the paper. On screen its cells and its title can be typed into. */
export function SheetTableOnPage({
  table,
  sheet,
  isSelected,
  onPress,
}: {
  table: SheetTable;
  sheet: SheetTransform;
  isSelected: boolean;
  /** Without it the table only shows. */
  onPress?: (event: PointerEvent<Element>, id: Id) => void;
}) {
  const source = useTableSource();
  const resolved = resolvedSheetTable(source.sheetPages, table);
  const zoom = tableZoomOf(sheet.sheetPxPerInch);
  // Every edit of the sheet set makes a new layout, nearly always the same one.
  const layout = useStableValue(layoutSheetTable(resolved, source, zoom));
  const { x, y } = paperToScreen(sheet, table);

  function renameTable(text: string): void {
    const patch = sheetTableTitlePatch(resolved.table, text);
    if (patch) editorStore.getState().updateSheetTable(table.id, patch);
  }

  return (
    <g transform={`translate(${x} ${y - layout.height})`}>
      <SheetTableDrawing
        layout={layout}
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
