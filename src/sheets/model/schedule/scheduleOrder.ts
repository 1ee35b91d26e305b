import type { SchematicLink } from "../../../foundations/model/scene";
import {
  compareNames,
  compareTextEmptyLast,
  naturalCompare,
} from "../../../foundations/model/text/textRules";
import { type ScheduleColumn, type ScheduleOptions, scheduleColumns } from "./scheduleColumns";
import { type CableScheduleRow, farEndOf } from "./scheduleRows";

/** Which wires a cable schedule lists, and in which order. */

export function schedulePassesFilters(link: SchematicLink, options: ScheduleOptions): boolean {
  const { formats, fromDeviceIds, toDeviceIds, includePortable } = options;
  const farId = farEndOf(link)?.deviceId ?? "";
  return (
    (includePortable || farId !== "") &&
    (formats === null || formats.includes(link.format)) &&
    (fromDeviceIds.length === 0 || fromDeviceIds.includes(link.from.deviceId)) &&
    (toDeviceIds.length === 0 || toDeviceIds.includes(farId))
  );
}

/** Rows in the order of their pages, sorted as the options say. */
export function sortScheduleRows(
  rows: readonly CableScheduleRow[],
  { sortBy, sortDescending, keepCombinedTogether, groupByPage }: ScheduleOptions,
): CableScheduleRow[] {
  // The schedule's own order begins with the cable number, and tells upper from lower case.
  const isOwnOrder = sortBy === "cableId" && !sortDescending;
  const column = scheduleColumns.find(({ id }) => id === sortBy);
  const sort = column && { column, descending: sortDescending };
  const sorted =
    isOwnOrder || !sort
      ? rows.toSorted(defaultScheduleOrder)
      : rows.toSorted((a, b) => compareScheduleRows(a, b, sort) || defaultScheduleOrder(a, b));

  const wires = keepCombinedTogether
    ? gathered(sorted, ({ combineId, id }) => combineId ?? id)
    : sorted;
  if (!groupByPage) return wires;
  const firstPage = ({ pages }: CableScheduleRow) => pages[0]?.id;
  const pageIds = new Set(rows.map(firstPage));
  return [...pageIds].flatMap((id) => wires.filter((row) => firstPage(row) === id));
}

/** Brings the members of each group together, where the first of them stands. */
function gathered<Item>(items: readonly Item[], groupOf: (item: Item) => string): Item[] {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = groupOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return [...groups.values()].flat();
}

const cableIdOrder = new Intl.Collator(undefined, { numeric: true });

/** The order of a schedule that nobody has sorted, which also settles ties of all others. */
function defaultScheduleOrder(a: CableScheduleRow, b: CableScheduleRow): number {
  return (
    compareCableIds(a, b) ||
    compareNames(a.signalClass, b.signalClass) ||
    compareNames(a.connector, b.connector) ||
    compareNames(a.from.label, b.from.label) ||
    compareNames(a.to.label, b.to.label) ||
    compareNames(a.id, b.id)
  );
}

/** Wires without a number come last. */
function compareCableIds({ cableId: a }: CableScheduleRow, { cableId: b }: CableScheduleRow) {
  return a && b ? cableIdOrder.compare(a, b) : Number(!a) - Number(!b);
}

/** Rows without a text in the column come last in both directions. */
function compareScheduleRows(
  a: CableScheduleRow,
  b: CableScheduleRow,
  { column, descending = false }: { column: ScheduleColumn; descending?: boolean },
): number {
  if (column.id === "tag") return compareTags(a.tag, b.tag, descending);
  const byText = compareTextEmptyLast(column.text(a, "ft"), column.text(b, "ft"), descending);
  // Devices of one name are told apart, so that the wires of each stand together.
  const end = column.id === "fromDevice" ? "from" : column.id === "toDevice" ? "to" : null;
  return byText || (end ? compareNames(a[end].deviceId, b[end].deviceId) : 0);
}

/** Flags count on from Z to AA, so the shorter letters come first. */
function compareTags(a: string, b: string, descending: boolean): number {
  if (!a || !b) return Number(!a) - Number(!b);
  const order = a.length - b.length || naturalCompare(a, b);
  return descending ? -order : order;
}
