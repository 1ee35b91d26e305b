import { recordOf } from "../../../foundations/model/files/unknownValues";
import type { SheetTable, TableSort } from "../../../foundations/model/scene";

type TableType = NonNullable<SheetTable["type"]>;

interface TableTypeNames {
  /** In lists */
  label: string;
  /** Over the table */
  title: string;
  /** At the end of an exported file's name */
  fileSuffix: string;
  /** What the file calls the ids of the wires, devices or sheets that its rows are about */
  rowIdName: string;
}

export const tableTypes: Readonly<Record<TableType, TableTypeNames>> = {
  sheetIndex: {
    label: "Sheet index",
    title: "INDEX OF DRAWINGS",
    fileSuffix: "sheet-index",
    rowIdName: "sheetId",
  },
  cableSchedule: {
    label: "Cable schedule",
    title: "CABLE SCHEDULE",
    fileSuffix: "cable-schedule",
    rowIdName: "linkId",
  },
  ipList: { label: "IP List", title: "IP LIST", fileSuffix: "ip-list", rowIdName: "deviceId" },
};

/** A table without a type is the index of all sheets. */
export function tableTypeOf({ type = "sheetIndex" }: Pick<SheetTable, "type">): TableType {
  return type;
}

/** Columns and order of a table as the user chooses them. A choice like the default is not stored. */

export interface ColumnSet<Column extends string> {
  /** In the order in which a table shows them */
  all: readonly Column[];
  defaults: readonly Column[];
}

/** Shows a column or takes it away. Nothing when the default ones remain. */
export function toggleColumn<Column extends string>(
  columns: ColumnSet<Column>,
  shown: readonly Column[],
  toggled: Column,
): Column[] | undefined {
  const next = columns.all.filter((id) => shown.includes(id) !== (id === toggled));
  return isDefaultSet(columns, next) ? undefined : next;
}

export function isDefaultSet<Column extends string>(
  { defaults }: ColumnSet<Column>,
  chosen: readonly Column[],
): boolean {
  return chosen.length === defaults.length && defaults.every((id) => chosen.includes(id));
}

export function parseTableSort<Column extends string>(
  value: unknown,
  columns: readonly Column[],
): TableSort<Column> | undefined {
  const { column, descending } = recordOf(value);
  const known = columns.find((id) => id === column);
  return known && { column: known, ...(descending === true && { descending }) };
}

/** What is stored for an order; nothing for the one that a table has by itself. */
export function storedTableSort<Column extends string>(
  column: Column,
  descending: boolean,
  defaultColumn: Column,
): TableSort<Column> | undefined {
  if (descending) return { column, descending };
  return column === defaultColumn ? undefined : { column };
}
