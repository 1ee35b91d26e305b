import { makeId } from "../../../foundations/model/editing/ids";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { keysFor, patchRecord } from "../../../foundations/model/editing/recordPatches";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Id, SheetPage, SheetTable } from "../../../foundations/model/scene";
import { tableTypeOf, tableTypes } from "./tableChoices";

/**
 * A long table can run over several places: a series of tables that show the same content, each
 * with rows of its own. Where each stands and how many rows it shows is its own affair; all else
 * is equal in the whole series.
 */

// ── Scale ────────────────────────────────────────────────────────────────────

/** Tables are laid out in pixels: that many for one inch of paper. */
export const sheetTablePxPerInch = 96;
/** The size of table texts at scale 1 */
export const sheetTableFontPx = 10;
/** Texts of a new table are 3/32 inch high. */
export const defaultSheetTableScale = 0.9;

export function clampTableScale(scale: number): number {
  return scale > 0 && Number.isFinite(scale) ? clamp(scale, 0.2, 16) : 1;
}

// ── Titles ───────────────────────────────────────────────────────────────────

function defaultSheetTableTitle(table: Pick<SheetTable, "type">): string {
  return tableTypes[tableTypeOf(table)].title;
}

export function sheetTableTitle(table: Pick<SheetTable, "type" | "title">): string {
  return table.title?.trim() || defaultSheetTableTitle(table);
}

/** What a typed title changes. The default title is none of the table's own. */
export function sheetTableTitlePatch(
  table: Pick<SheetTable, "type" | "title">,
  text: string,
): Pick<SheetTable, "title"> | null {
  const typed = text.trim();
  const title = typed === defaultSheetTableTitle(table) ? "" : typed;
  return title === (table.title?.trim() ?? "") ? null : { title };
}

// ── Members of a series ──────────────────────────────────────────────────────

interface SeriesMember {
  table: SheetTable;
  pageId: Id;
}

function sheetTableSeries(pages: readonly SheetPage[], seriesId: Id | undefined): SeriesMember[] {
  if (!seriesId) return [];
  return pages
    .flatMap((page) => page.tables.map((table) => ({ table, pageId: page.id })))
    .filter(({ table }) => table.instance?.seriesId === seriesId)
    .sort((a, b) => (a.table.instance?.number ?? 0) - (b.table.instance?.number ?? 0));
}

const DEFAULT_ROWS = 20;

/** How many rows a table shows when others of its series follow. */
export function tableInstanceRows({ instance }: Pick<SheetTable, "instance">): number {
  const rows = instance?.rows;
  if (typeof rows !== "number" || !Number.isFinite(rows)) return DEFAULT_ROWS;
  return clamp(Math.round(rows), 1, 999);
}

interface TableRowSlice {
  start: number;
  /** Null: all that remain. */
  count: number | null;
}

export function sliceTableRows<Row>(rows: readonly Row[], slice?: TableRowSlice): Row[] {
  if (!slice) return [...rows];
  const start = Math.max(0, slice.start);
  return rows.slice(start, slice.count === null ? undefined : start + Math.max(0, slice.count));
}

export interface ResolvedTable {
  /** The content of the series at the place of this table. */
  table: SheetTable;
  /** Missing: all rows. */
  slice?: TableRowSlice;
  /** The place in the series, from 1. */
  number: number;
  total: number;
}

/** The rows that a table shows of all that there are: from `start` up to, but without, `end`. */
export function shownTableRows(
  { slice }: Pick<ResolvedTable, "slice">,
  rowCount: number,
): { start: number; end: number } {
  const start = Math.min(rowCount, slice?.start ?? 0);
  const end = slice?.count == null ? rowCount : Math.min(rowCount, slice.start + slice.count);
  return { start, end };
}

/** A table as it is drawn. */
export function resolvedSheetTable(pages: readonly SheetPage[], table: SheetTable): ResolvedTable {
  const series = sheetTableSeries(pages, table.instance?.seriesId);
  const index = series.findIndex((member) => member.table.id === table.id);
  const [first] = series;
  if (!first || index < 0 || series.length < 2) return { table, number: 1, total: 1 };
  const before = series.slice(0, index).map((member) => tableInstanceRows(member.table));
  const isLast = index === series.length - 1;
  return {
    table: { ...fieldsFor(sharedKeys, first.table), ...fieldsFor(ownKeys, table) },
    slice: {
      start: before.reduce((sum, rows) => sum + rows, 0),
      count: isLast ? null : tableInstanceRows(table),
    },
    number: index + 1,
    total: series.length,
  };
}

// ── What belongs to one table, and what to its series ────────────────────────

/** What a new field of tables needs: whether a series shares it. */
const fieldUses = {
  id: "own",
  groupId: "own",
  x: "own",
  y: "own",
  instance: "own",
  type: "shared",
  excludedSheetIds: "shared",
  sheetIndex: "shared",
  ipList: "shared",
  cableSchedule: "shared",
  title: "shared",
  scale: "shared",
} as const satisfies Record<keyof SheetTable, "own" | "shared">;

const ownKeys = keysFor(fieldUses, "own");
const sharedKeys = keysFor(fieldUses, "shared");

function fieldsFor<Fields extends Partial<SheetTable>, Key extends keyof SheetTable>(
  keys: readonly Key[],
  fields: Fields,
): Pick<Fields, Key & keyof Fields> {
  const found = Object.entries(fields).filter(([key]) => keys.includes(key as Key));
  return Object.fromEntries(found) as Pick<Fields, Key & keyof Fields>;
}

// ── Edits ────────────────────────────────────────────────────────────────────

/** Gives a table a patch, and the rest of its series what concerns them all. False: no change. */
export function editSheetTableSeries(
  pages: readonly SheetPage[],
  tableId: Id,
  patch: Partial<SheetTable>,
): boolean {
  const table = pages.flatMap(({ tables }) => tables).find(({ id }) => id === tableId);
  if (!table) return false;
  const shared = fieldsFor(sharedKeys, patch);
  if ("title" in shared) shared.title = shared.title?.trim() || undefined;
  if (shared.scale !== undefined) shared.scale = clampTableScale(shared.scale);

  const isMoved = patchRecord(table, fieldsFor(ownKeys, patch));
  const [first = table, ...others] = sheetTableSeries(pages, table.instance?.seriesId).map(
    (member) => member.table,
  );
  if (!patchRecord(first, shared)) return isMoved;
  for (const other of others) takeContent(other, first);
  return true;
}

function takeContent(table: SheetTable, source: SheetTable): void {
  const former = Object.keys(fieldsFor(sharedKeys, table)).map((key) => [key, undefined]);
  patchRecord(table, {
    ...Object.fromEntries(former),
    ...copyRecords(fieldsFor(sharedKeys, source)),
  });
}

interface TableSplit {
  tableId: Id;
  /** Where the new table goes; the page of the given one when there is no such page. */
  pageId?: Id;
  newId: Id;
  /** Of the whole table */
  rowCount: number;
}

/** The table whose rows the next one of its series takes over. */
export function lastOfSeries(pages: readonly SheetPage[], table: SheetTable): SheetTable {
  return sheetTableSeries(pages, table.instance?.seriesId).at(-1)?.table ?? table;
}

/**
 * Adds a table to the series of another one. It takes over half of the rows that the last of the
 * series shows, and stands where the other one does. Null without the table.
 */
export function splitSheetTable(
  pages: readonly SheetPage[],
  split: TableSplit,
): { added: SheetTable; target: SheetPage } | null {
  const source = pages.find(({ tables }) => tables.some(({ id }) => id === split.tableId));
  const table = source?.tables.find(({ id }) => id === split.tableId);
  if (!source || !table) return null;
  const target = pages.find(({ id }) => id === split.pageId) ?? source;

  table.instance ??= { seriesId: makeId("tableseries"), number: 1 };
  const { seriesId } = table.instance;
  const series = sheetTableSeries(pages, seriesId).map((member) => member.table);
  const last = series.at(-1) ?? table;
  const rowsBefore = series.slice(0, -1).reduce((sum, entry) => sum + tableInstanceRows(entry), 0);
  const number = last.instance?.number ?? 1;
  const rows = Math.max(1, Math.ceil((split.rowCount - rowsBefore) / 2));
  last.instance = { seriesId, number, rows };

  const added: SheetTable = {
    ...copyRecords(fieldsFor(sharedKeys, series[0] ?? table)),
    ...{ id: split.newId, x: table.x, y: table.y },
    instance: { seriesId, number: number + 1 },
  };
  target.tables.push(added);
  return { added, target };
}
