import { recordOf } from "../../../foundations/model/files/unknownValues";
import type { CableScheduleOptions, Id } from "../../../foundations/model/scene";
import type { ColumnSet } from "../tables/tableChoices";

/** The columns of a cable schedule, and the settings that a project stores for one. */

interface ScheduleColumn {
  id: string;
  /** Over the column on paper, where the columns beside it tell which end of the wire is meant */
  header: string;
  /** In lists of columns */
  label: string;
  csvName: string;
  /** Shown only when it is chosen. */
  optional?: true;
}

export const scheduleColumns = [
  { id: "cableId", header: "Cable", label: "Cable", csvName: "cableId" },
  { id: "signalClass", header: "Type", label: "Type", csvName: "signalClass" },
  { id: "connector", header: "Connector", label: "Connector", csvName: "connector" },
  { id: "cableSpec", header: "Cable Type", label: "Cable Type", csvName: "cableType" },
  { id: "fromDevice", header: "From", label: "From", csvName: "fromDevice" },
  optional("fromRefId", "Device ID", "From Device ID"),
  optional("fromPartNumber", "Part #", "From Part #"),
  optional("fromIpAddress", "IP Address", "From IP Address"),
  { id: "fromPort", header: "Port", label: "From port", csvName: "fromPort" },
  { id: "toDevice", header: "To", label: "To", csvName: "toDevice" },
  optional("toRefId", "Device ID", "To Device ID"),
  optional("toPartNumber", "Part #", "To Part #"),
  optional("toIpAddress", "IP Address", "To IP Address"),
  { id: "toPort", header: "Port", label: "To port", csvName: "toPort" },
  { id: "lengthFt", header: "Length", label: "Length", csvName: "lengthFt" },
  { id: "tag", header: "Tag", label: "Tag", csvName: "tag" },
  { id: "page", header: "Page", label: "Page", csvName: "page" },
] as const satisfies readonly ScheduleColumn[];

function optional<Id extends string>(id: Id, header: string, label: string) {
  return { id, header, label, csvName: id, optional: true } as const;
}

export type ScheduleColumnId = (typeof scheduleColumns)[number]["id"];

export const scheduleColumnSet: ColumnSet<ScheduleColumnId> = {
  all: scheduleColumns.map(({ id }) => id),
  defaults: scheduleColumns.filter((column) => !("optional" in column)).map(({ id }) => id),
};

/** The stored choice of columns, in their own order. Nothing when none of them tells of a cable. */
export function normalizeScheduleColumns(value: unknown): ScheduleColumnId[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const columns = scheduleColumnSet.all.filter((id) => value.includes(id));
  return columns.some((id) => id !== "page") ? columns : undefined;
}

/** The page of a wire tells nothing in a schedule of one page. */
export function effectiveScheduleColumns(
  columns: unknown,
  hasSeveralPages: boolean,
): ScheduleColumnId[] {
  const chosen = normalizeScheduleColumns(columns) ?? scheduleColumnSet.defaults;
  return chosen.filter((id) => id !== "page" || hasSeveralPages);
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
export function normalizeScheduleOptions(value: unknown): ScheduleOptions {
  const stored = recordOf(value);
  const defaults = defaultCableScheduleOptions;
  const flag = (name: "includePortable" | "keepCombinedTogether" | "groupByPage") => {
    const given = stored[name];
    return typeof given === "boolean" ? given : defaults[name];
  };
  const columns = normalizeScheduleColumns(stored.columns);
  return {
    schematicDocumentIds: idsOrNull(stored.schematicDocumentIds),
    formats: idsOrNull(stored.formats),
    fromDeviceIds: idsOrNull(stored.fromDeviceIds) ?? [],
    toDeviceIds: idsOrNull(stored.toDeviceIds) ?? [],
    includePortable: flag("includePortable"),
    sortBy: scheduleColumnSet.all.find((id) => id === stored.sortBy) ?? defaults.sortBy,
    ...(stored.sortDescending === true && { sortDescending: true }),
    keepCombinedTogether: flag("keepCombinedTogether"),
    groupByPage: flag("groupByPage"),
    ...(columns && { columns }),
  };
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
