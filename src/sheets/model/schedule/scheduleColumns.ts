import { newRecord } from "../../../foundations/model/files/storedRecords";
import { recordOf } from "../../../foundations/model/files/unknownValues";
import type { CableScheduleOptions, Id } from "../../../foundations/model/scene";
import type { LongUnit } from "../../../foundations/model/text/lengths";
import { shownCableLength } from "../../../schematic/model/devices/schematicFields";
import type { InlineEditTarget } from "../tables/tableCells";
import type { ColumnSet } from "../tables/tableChoices";
import { type CableScheduleRow, type EndField, isPortableRow } from "./scheduleRows";

/** The columns of a cable schedule, and the settings that a project stores for one. */

export interface ScheduleColumn {
  id: string;
  /** Over the column on paper, where the columns beside it tell which end of the wire is meant */
  header: string;
  /** In lists of columns */
  label: string;
  csvName: string;
  /** Shown only when it is chosen. */
  optional?: true;
  text(row: CableScheduleRow, lengthUnit: LongUnit): string;
  /** What typing into a cell changes; null where it can only be read */
  edit(row: CableScheduleRow): InlineEditTarget | null;
}

export const scheduleColumns = [
  {
    ...named("cableId", "Cable"),
    text: ({ cableId }) => cableId,
    edit: (row) => wireEdit(row, "cableId"),
  },
  // Type and connector are put together from other names.
  { ...named("signalClass", "Type"), text: ({ signalClass }) => signalClass, edit: () => null },
  { ...named("connector", "Connector"), text: ({ connector }) => connector, edit: () => null },
  {
    ...named("cableSpec", "Cable Type"),
    csvName: "cableType",
    text: ({ cableSpec }) => cableSpec,
    edit: (row) => wireEdit(row, "cableType"),
  },
  { ...named("fromDevice", "From"), ...ofEnd("from", "label") },
  { ...optional("fromRefId", "Device ID", "From Device ID"), ...ofEnd("from", "refId") },
  { ...optional("fromPartNumber", "Part #", "From Part #"), ...ofEnd("from", "partNumber") },
  { ...optional("fromIpAddress", "IP Address", "From IP Address"), ...ofEnd("from", "ipAddress") },
  { ...named("fromPort", "Port"), label: "From port", ...ofEnd("from", "port") },
  { ...named("toDevice", "To"), ...ofEnd("to", "label") },
  { ...optional("toRefId", "Device ID", "To Device ID"), ...ofEnd("to", "refId") },
  { ...optional("toPartNumber", "Part #", "To Part #"), ...ofEnd("to", "partNumber") },
  { ...optional("toIpAddress", "IP Address", "To IP Address"), ...ofEnd("to", "ipAddress") },
  { ...named("toPort", "Port"), label: "To port", ...ofEnd("to", "port") },
  {
    ...named("lengthFt", "Length"),
    text: ({ lengthFt }, lengthUnit) => String(shownCableLength(lengthFt, lengthUnit) ?? ""),
    edit: (row) => wireEdit(row, "lengthFt"),
  },
  {
    ...named("tag", "Tag"),
    text: ({ tag }) => tag,
    edit: ({ id, tag }) => (tag ? { kind: "wire", linkId: id, field: "tag" } : null),
  },
  {
    ...named("page", "Page"),
    text: ({ pages }) => pages.map(({ name }) => name).join("; "),
    edit: ({ pages: [page, ...others] }) =>
      page && others.length === 0 ? { kind: "schematicPage", documentId: page.id } : null,
  },
] as const satisfies readonly ScheduleColumn[];

function named<Id extends string>(id: Id, header: string) {
  return { id, header, label: header, csvName: id } as const;
}

function optional<Id extends string>(id: Id, header: string, label: string) {
  return { id, header, label, csvName: id, optional: true } as const;
}

/** A portable cable has no number, type or length of its own. */
function wireEdit(
  row: CableScheduleRow,
  field: "cableId" | "cableType" | "lengthFt",
): InlineEditTarget | null {
  return isPortableRow(row) ? null : { kind: "wire", linkId: row.id, field };
}

/** Tells of the device or jack at one end of the wire. */
function ofEnd(end: "from" | "to", field: EndField): Pick<ScheduleColumn, "text" | "edit"> {
  return {
    text: (row) => row[end][field],
    edit: (row) => {
      const { deviceId, portId, editable } = row[end];
      if (!editable.includes(field)) return null;
      return field === "port"
        ? { kind: "port", deviceId, portId }
        : { kind: "device", deviceId, field };
    },
  };
}

export type ScheduleColumnId = (typeof scheduleColumns)[number]["id"];

export const scheduleColumnSet: ColumnSet<ScheduleColumnId> = {
  all: scheduleColumns.map(({ id }) => id),
  defaults: scheduleColumns.filter((column) => !("optional" in column)).map(({ id }) => id),
};

/** The stored choice of columns, in their own order. Nothing when none of them tells of a cable. */
export function readScheduleColumns(value: unknown): ScheduleColumnId[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const columns = scheduleColumnSet.all.filter((id) => value.includes(id));
  return columns.some((id) => id !== "page") ? columns : undefined;
}

/** The page of a wire tells nothing in a schedule of one page. */
export function shownScheduleColumns(columns: unknown, hasSeveralPages: boolean) {
  const chosen = readScheduleColumns(columns) ?? scheduleColumnSet.defaults;
  return scheduleColumns.filter(
    ({ id }) => chosen.includes(id) && (id !== "page" || hasSeveralPages),
  );
}

// ── Settings ─────────────────────────────────────────────────────────────────

/** Settings after they were read. */
export interface ScheduleOptions extends CableScheduleOptions {
  sortBy: ScheduleColumnId;
  columns?: ScheduleColumnId[];
}

export const defaultCableScheduleOptions: Readonly<ScheduleOptions> = {
  schematicDocumentIds: null,
  formats: null,
  fromDeviceIds: [],
  toDeviceIds: [],
  includePortable: true,
  sortBy: "cableId",
  keepCombinedTogether: false,
  groupByPage: false,
};

/** Project files come from elsewhere too: what is not of its kind counts as not set. */
export function readScheduleOptions(value: unknown): ScheduleOptions {
  const stored = recordOf(value);
  const defaults = defaultCableScheduleOptions;
  const flag = (name: "includePortable" | "keepCombinedTogether" | "groupByPage") => {
    const given = stored[name];
    return typeof given === "boolean" ? given : defaults[name];
  };
  return newRecord<ScheduleOptions>({
    schematicDocumentIds: idsOrNull(stored.schematicDocumentIds),
    formats: idsOrNull(stored.formats),
    fromDeviceIds: idsOrNull(stored.fromDeviceIds) ?? [],
    toDeviceIds: idsOrNull(stored.toDeviceIds) ?? [],
    includePortable: flag("includePortable"),
    sortBy: scheduleColumnSet.all.find((id) => id === stored.sortBy) ?? defaults.sortBy,
    sortDescending: stored.sortDescending === true || undefined,
    keepCombinedTogether: flag("keepCombinedTogether"),
    groupByPage: flag("groupByPage"),
    columns: readScheduleColumns(stored.columns),
  });
}

function idsOrNull(value: unknown): Id[] | null {
  return Array.isArray(value) && value.every((id) => typeof id === "string") ? value : null;
}

// ── Pages ────────────────────────────────────────────────────────────────────

/** The pages whose wires are listed; null stands for all. */
export function pagesInScope<Page extends { id: Id }>(
  pages: readonly Page[],
  ids: readonly Id[] | null,
): readonly Page[] {
  return ids ? pages.filter(({ id }) => ids.includes(id)) : pages;
}

export function coversSeveralPages(
  ids: readonly Id[] | null,
  pages: readonly { id: Id }[],
): boolean {
  return pagesInScope(pages, ids).length > 1;
}
