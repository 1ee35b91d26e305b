import { memo, type PointerEvent } from "react";
import { hasSameFields, isSameTree } from "../../../foundations/model/editing/recordCopies";
import { boldTextWidth } from "../../../foundations/model/text/drawingFont";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { SvgText } from "../../../foundations/views/shapes/SvgText";
import { shownCells, type TableRow } from "../../model/tables/tableCells";
import type { SheetTableLayout } from "../../model/tables/tableLayout";
import type { OpenCell } from "./cellEditing";
import styles from "./SheetTables.module.css";

/** The attributes by which a table and its parts are found in the page. */
export const tableMarks: Readonly<
  Record<SheetTableLayout["kind"], { table: string; part: string }>
> = {
  cableSchedule: { table: "data-cable-schedule", part: "data-cable-schedule" },
  ipList: { table: "data-ip-list", part: "data-ip-list" },
  sheetIndex: { table: "data-sheet-table", part: "data-sheet-index" },
};

export const editHint = "Double-click to edit";

type CellPress = (event: PointerEvent, cell: OpenCell) => void;

/** What all rows have alike; the same record as long as it holds the same. */
type RowForm = Pick<SheetTableLayout, "columns" | "font" | "padX" | "stroke" | "rowH">;

/** Smaller texts, in dots of the screen, are lines to the eye, and are drawn as such. */
const LEGIBLE_DOTS = 4;

/** A schedule may have a thousand wires: only rows that have changed are drawn again. */
export const TableRows = memo(function TableRows({
  layout,
  open,
  near,
  onCellPress,
}: {
  layout: SheetTableLayout;
  open: OpenCell | null;
  /** What can be seen of the table, from its top on; missing: all of it. */
  near?: { top: number; bottom: number };
  /** Without it the table is on its way to paper. */
  onCellPress?: CellPress;
}) {
  const { columns, font, padX, stroke, headerH, rowH } = layout;
  const form = useStableValue<RowForm>({ columns, font, padX, stroke, rowH });
  const isLegible = !onCellPress || font * (window.devicePixelRatio || 1) >= LEGIBLE_DOTS;
  const gridTop = layout.titleH + layout.titleGap;
  const rowMark = `${tableMarks[layout.kind].part}-row`;
  return layout.rows.map((row, place) => {
    const top = headerH + rowH * place;
    const isNear = !near || (top + rowH > near.top - gridTop && top < near.bottom - gridTop);
    if (!isNear) return null;
    return (
      <g key={row.id} {...{ [rowMark]: row.cells[0] || row.id }} transform={`translate(0 ${top})`}>
        {isLegible ? (
          <RowTexts
            {...{ row, form, onCellPress }}
            openColumn={open?.rowId === row.id ? open.column : null}
          />
        ) : (
          <RowLines {...{ row, form }} />
        )}
      </g>
    );
  });
});

interface RowProps {
  row: TableRow;
  form: RowForm;
}

/** An edit of the schematic makes all rows anew, and nearly all of them hold what they did before. */
function isSameRow<Props extends RowProps>({ row, ...others }: Props, next: Props): boolean {
  return hasSameFields({ ...others, row: next.row }, next) && isSameTree(row, next.row);
}

const RowTexts = memo(function RowTexts({
  row,
  form: { columns, font, padX, stroke, rowH },
  openColumn,
  onCellPress,
}: RowProps & { openColumn: number | null; onCellPress?: CellPress }) {
  const { id, edits } = row;
  const cells = shownCells(row);
  const inset = stroke / 2;
  return (
    <>
      {onCellPress && <title>{editHint}</title>}
      {columns.map(({ id: columnId, x }, index) => {
        const text = cells[index] ?? "";
        if (!text || index === openColumn) return null;
        const look = { text, fontSize: font, fontWeight: 700 };
        return <SvgText key={columnId} x={x + padX} y={rowH / 2} {...look} />;
      })}
      {onCellPress &&
        columns.map(
          ({ id: columnId, x, width }, index) =>
            edits[index] &&
            index !== openColumn && (
              <rect
                key={columnId}
                data-table-cell-editable={columnId}
                className={styles.editable}
                x={x + inset}
                y={inset}
                width={Math.max(0, width - stroke)}
                height={Math.max(0, rowH - stroke)}
                onPointerDown={(event) => onCellPress(event, { rowId: id, column: index })}
              />
            ),
        )}
    </>
  );
}, isSameRow);

/** As long as the texts would be. */
const RowLines = memo(function RowLines({ row, form: { columns, font, padX, rowH } }: RowProps) {
  const lines = columns.map(({ x }, index) => {
    const length = boldTextWidth(shownCells(row)[index] ?? "", font);
    return length > 0 ? `M${x + padX} ${rowH / 2}h${length}` : "";
  });
  return <path className={styles.tinyText} d={lines.join("")} strokeWidth={font / 2} />;
}, isSameRow);
