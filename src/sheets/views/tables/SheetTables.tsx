/*
 * Draws a sheet table as SVG from a finished layout, and lets its texts be edited in place when
 * handlers are given. Sizes and positions come from the layout, while the component itself
 * remembers which cell or title is open. A double click opens one, an editor is then drawn for it,
 * and closing the editor brings back the plain drawing. Grid, rows and cell editor sit in one
 * group moved down past the title, so they share coordinates that start at the top of the header.
 */
import { memo, type PointerEvent } from "react";
import { SvgText } from "../../../foundations/views/shapes/SvgText";
import type { SheetTableLayout } from "../../model/tables/tableLayout";
import {
  CellEditor,
  type CellEdits,
  type OpenCell,
  TitleEditor,
  useDoubleClicked,
} from "./cellEditing";
import styles from "./SheetTables.module.css";
import { editHint, TableRows, tableMarks } from "./TableRows";

interface SheetTableDrawingProps extends Partial<CellEdits> {
  layout: SheetTableLayout;
  selected?: boolean;
  /** What can be seen of the table, from its top on; missing: all of it. */
  near?: { top: number; bottom: number };
  /** A press anywhere on the table */
  onPress?: (event: PointerEvent<SVGGElement>) => void;
}

/**
 * A table of a sheet, drawn from its upper left corner on. Without handlers it is what comes out on
 * paper; with those for its texts, cells and title can be typed into where they stand.
 */
export function SheetTableDrawing({
  layout,
  selected = false,
  near,
  onPress,
  onCellCommit,
  onTitleCommit,
}: SheetTableDrawingProps) {
  // Cells and title have separate double-click states, so a press on one does not count towards
  // opening the other. Without onCellCommit the rows get no press handler, and no cell can open.
  const openCell = useDoubleClicked<OpenCell>();
  const openTitle = useDoubleClicked<"title">();
  const { kind, title, font, titleH, titleGap, width, height } = layout;
  // The kind of table picks the names of the marker attributes, which are spread as computed keys
  // with an empty value.
  const { table, part } = tableMarks[kind];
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
        <rect
          data-sheet-table-title=""
          className={styles.editable}
          width={width}
          height={titleH}
          onPointerDown={(event) => openTitle.press(event, "title")}
        >
          <title>{editHint}</title>
        </rect>
      )}
      <g transform={`translate(0 ${titleH + titleGap})`}>
        <Grid layout={layout} />
        <TableRows
          {...{ layout, near }}
          open={openCell.place}
          onCellPress={onCellCommit && openCell.press}
        />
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

/**
 * Counts once in the outline's position and twice in its size: a table 200 wide gets an outline
 * 206 wide, from -3 to 203. The constant may stand below the component because it is read at
 * render, after the module has loaded.
 */
const OUTLINE_GAP = 3;

/** The lines, and the headers of the columns. */
const Grid = memo(function Grid({ layout }: { layout: SheetTableLayout }) {
  // memo skips this part while the layout is the same object, for instance when a cell opens. A
  // changed table therefore needs a new layout object, not one altered in place.
  const { columns, rows, font, stroke, headerH, rowH, width } = layout;
  const height = headerH + rowH * rows.length;
  // The first column's left edge and the bottom edge belong to the frame and get no line here.
  // With columns at 0 and 50, width 100, headerH 10, rowH 8 and two rows, height is 26 and the
  // lines are M50 0V26, M0 10H100 and M0 18H100; the one at 10 parts the header from the rows.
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
