import { memo, type PointerEvent } from "react";
import { truncateToWidth } from "../../../foundations/model/text/drawingFont";
import { SvgText } from "../../../foundations/views/canvas/SvgText";
import type { TableRow } from "../../model/tables/tableCells";
import type { SheetTableLayout } from "../../model/tables/tableLayout";
import {
  CellEditor,
  type CellEdits,
  type OpenCell,
  TitleEditor,
  useDoublePressed,
} from "./cellEditing";
import styles from "./SheetTables.module.css";

interface SheetTableDrawingProps extends Partial<CellEdits> {
  layout: SheetTableLayout;
  selected?: boolean;
  /** A press anywhere on the table, but for the second of two on a cell: that one opens the cell. */
  onPress?: (event: PointerEvent<SVGGElement>) => void;
}

/**
 * A table of a sheet, drawn from its upper left corner on. Without handlers it is what comes out on
 * paper; with those for its texts, cells and title can be typed into where they stand.
 */
export function SheetTableDrawing({
  layout,
  selected = false,
  onPress,
  onCellCommit,
  onTitleCommit,
}: SheetTableDrawingProps) {
  const openCell = useDoublePressed<OpenCell>();
  const openTitle = useDoublePressed<"title">();
  const { kind, title, font, titleH, titleGap, width, height } = layout;
  const { table, part } = marks[kind];
  return (
    <g
      {...{ [table]: "" }}
      className={`${styles.table} ${selected ? styles.selected : ""}`}
      onPointerDown={onPress}
    >
      {selected && (
        <rect
          x={-OUTLINE_GAP}
          y={-OUTLINE_GAP}
          width={width + 2 * OUTLINE_GAP}
          height={height + 2 * OUTLINE_GAP}
          className={styles.outline}
        />
      )}
      <rect width={width} height={height} className={styles.paper} />
      {!openTitle.place && (
        <g {...{ [`${part}-title`]: "" }}>
          <SvgText
            x={width / 2}
            y={titleH / 2}
            text={title}
            anchor="middle"
            fontSize={font}
            fontWeight={700}
          />
        </g>
      )}
      {onTitleCommit && !openTitle.place && (
        <EditTarget
          mark={{ "data-sheet-table-title": "" }}
          box={{ width, height: titleH }}
          onPress={(event) => openTitle.press(event, "title")}
        />
      )}
      <g transform={`translate(0 ${titleH + titleGap})`}>
        <Grid layout={layout} />
        <Rows layout={layout} open={openCell.place} onCellPress={onCellCommit && openCell.press} />
        {onCellCommit && openCell.place && (
          <CellEditor
            layout={layout}
            cell={openCell.place}
            onCommit={onCellCommit}
            onClose={openCell.close}
          />
        )}
      </g>
      {onTitleCommit && openTitle.place && (
        <TitleEditor layout={layout} onCommit={onTitleCommit} onClose={openTitle.close} />
      )}
    </g>
  );
}

const OUTLINE_GAP = 3;

/** The attributes by which a table and its parts are found in the page. */
const marks: Readonly<Record<SheetTableLayout["kind"], { table: string; part: string }>> = {
  cableSchedule: { table: "data-cable-schedule", part: "data-cable-schedule" },
  ipList: { table: "data-ip-list", part: "data-ip-list" },
  sheetIndex: { table: "data-sheet-table", part: "data-sheet-index" },
};

/** The lines, and the headers of the columns. */
const Grid = memo(function Grid({ layout }: { layout: SheetTableLayout }) {
  const { columns, rows, font, stroke, headerH, rowH, width } = layout;
  const height = headerH + rowH * rows.length;
  const lines = [
    ...columns.slice(1).map(({ x }) => `M${x} 0V${height}`),
    ...rows.map((_, index) => `M0 ${headerH + rowH * index}H${width}`),
  ];
  return (
    <>
      <rect width={width} height={height} strokeWidth={stroke} className={styles.frame} />
      <path d={lines.join("")} strokeWidth={stroke} className={styles.frame} />
      {columns.map((column) => (
        <SvgText
          key={column.id}
          x={column.x + column.width / 2}
          y={headerH / 2}
          text={column.header.join("\n")}
          anchor="middle"
          fontSize={font}
          fontWeight={700}
        />
      ))}
    </>
  );
});

type CellPress = (event: PointerEvent, cell: OpenCell) => void;

/** Drawn again only when the table itself changes: a schedule may have a thousand wires. */
const Rows = memo(function Rows({
  layout,
  open,
  onCellPress,
}: {
  layout: SheetTableLayout;
  open: OpenCell | null;
  onCellPress?: CellPress;
}) {
  const { columns, font, padX, stroke, headerH, rowH } = layout;

  function drawCell({ id, cells, edits }: TableRow, index: number) {
    const column = columns[index];
    if (!column || (open?.rowId === id && open.column === index)) return null;
    const inset = stroke / 2;
    const text = cells[index] ?? "";
    const room = column.width - 2 * padX;
    const shownText = column.cutsTexts
      ? truncateToWidth(text, room, { size: font, weight: "bold" })
      : text;
    return (
      <g key={column.id} transform={`translate(${column.x} 0)`}>
        <SvgText x={padX} y={rowH / 2} text={shownText} fontSize={font} fontWeight={700} />
        {onCellPress && edits[index] && (
          <EditTarget
            mark={{ "data-table-cell-editable": column.id }}
            box={{
              x: inset,
              y: inset,
              width: Math.max(0, column.width - stroke),
              height: Math.max(0, rowH - stroke),
            }}
            onPress={(event) => onCellPress(event, { rowId: id, column: index })}
          />
        )}
      </g>
    );
  }

  const rowMark = `${marks[layout.kind].part}-row`;
  return layout.rows.map((row, place) => (
    <g
      key={row.id}
      {...{ [rowMark]: row.cells[0] || row.id }}
      transform={`translate(0 ${headerH + rowH * place})`}
    >
      {row.cells.map((_, index) => drawCell(row, index))}
    </g>
  ));
});

/** Shows on a selected table which texts can be changed. */
function EditTarget({
  mark,
  box,
  onPress,
}: {
  mark: Readonly<Record<string, string>>;
  box: { x?: number; y?: number; width: number; height: number };
  onPress: (event: PointerEvent) => void;
}) {
  return (
    <rect {...mark} {...box} className={styles.editable} onPointerDown={onPress}>
      <title>Double-click to edit</title>
    </rect>
  );
}
