import type { Band, Rect4, TemplateRevisionTable } from "../../foundations/model/scene";

/**
 * The revision table of a template, which grows away from its header. All lengths are inches of the
 * paper that the template was drawn for, with y up.
 *
 *   ├───┼───────────┤   direction "up"
 *   │ 1 │ FIRST SET │
 *   ├───┼───────────┤
 *   │ # │ REVISION  │   header
 *   └───┴───────────┘
 */

/** The whole table; null without columns. */
export function revisionTableBox(table: TemplateRevisionTable | undefined): Rect4 | null {
  if (!table || table.columns.length === 0) return null;
  const [bottom, top] = revisionTableSpan(table);
  const left = Math.min(...table.columns.map(({ x0 }) => x0));
  const right = Math.max(...table.columns.map(({ x1 }) => x1));
  return [left, bottom, right, top];
}

/** One straight line of a template */
export type TemplateSegment = [from: [number, number], to: [number, number]];

/** The lines of a table that draws its own: rules from low to high, then dividers from the left. */
export function revisionGridLines(table: TemplateRevisionTable): TemplateSegment[] {
  const box = revisionTableBox(table);
  if (!box) return [];
  const [left, bottom, right, top] = box;
  const { columns, header } = table;
  const edges = ascending(columns.flatMap(({ x0, x1 }) => [x0, x1]));
  const rowEdges = Array.from({ length: table.rows }, (_, i) => revisionRowBottom(table, i));
  const rules = ascending([bottom, top, ...header, ...rowEdges]);
  return [
    ...rules.map(
      (y): TemplateSegment => [
        [left, y],
        [right, y],
      ],
    ),
    ...edges.map(
      (x): TemplateSegment => [
        [x, bottom],
        [x, top],
      ],
    ),
  ];
}

// ── Columns ──────────────────────────────────────────────────────────────────

type Columns = TemplateRevisionTable["columns"];

interface ColumnEdge {
  /** Its place among the columns */
  column: number;
  end: "x0" | "x1";
}

/** Where columns begin and end; neighbours share an edge, which belongs to the right one. */
export function columnEdges(columns: Columns): ColumnEdge[] {
  return columns.flatMap(({ x1 }, column): ColumnEdge[] => {
    const isShared = columns.some(({ x0 }, other) => other !== column && x0 === x1);
    return [{ column, end: "x0" }, ...(isShared ? [] : [{ column, end: "x1" } as const])];
  });
}

export function moveColumnEdge(columns: Columns, { column, end }: ColumnEdge, to: number): Columns {
  const from = columns[column]?.[end];
  return columns.map((entry, i) => ({
    ...entry,
    ...(i === column && { [end]: to }),
    ...(end === "x0" && i !== column && entry.x1 === from && { x1: to }),
  }));
}

// ── Rows ─────────────────────────────────────────────────────────────────────

/** Rows count away from the header. */
export function revisionRowBottom(
  { header, rowHeight, direction }: TemplateRevisionTable,
  row: number,
): number {
  return direction === "up" ? header[1] + row * rowHeight : header[0] - (row + 1) * rowHeight;
}

/** Bottom and top of the whole table, its header included. */
function revisionTableSpan({ header, rowHeight, rows, direction }: TemplateRevisionTable): Band {
  const [bottom, top] = header;
  const reach = rows * rowHeight;
  return direction === "up" ? [bottom, top + reach] : [bottom - reach, top];
}

function ascending(values: readonly number[]): number[] {
  return [...new Set(values)].sort((a, b) => a - b);
}
