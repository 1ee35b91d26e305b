import type { SelectOption } from "../../../foundations/model/editing/propertyFields";
import type { Id, SchematicLink } from "../../../foundations/model/scene";
import { naturalCompare } from "../../../foundations/model/text/textRules";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";
import { isDefaultSet } from "../tables/tableChoices";
import { firstDeviceById, linksOfDocuments } from "./buildSchedule";
import {
  coversSeveralPages,
  readScheduleColumns,
  readScheduleOptions,
  type ScheduleColumnId,
  type ScheduleOptions,
  scheduleColumnSet,
  scheduleColumns,
} from "./scheduleColumns";
import { farEndOf } from "./scheduleRows";

/**
 * The settings of a cable schedule while their form is open. A draft may hold what can't be stored,
 * such as a filter that leaves no device.
 */
export interface CableScheduleDraft {
  /** The schematic page that is open, all, or the picked ones */
  scope: "page" | "all" | "pick";
  picked: readonly Id[];
  sortBy: ScheduleColumnId;
  sortDescending: boolean;
  groupByPage: boolean;
  /** In this and all fields below, null stands for all. */
  formats: readonly Id[] | null;
  includePortable: boolean;
  keepCombinedTogether: boolean;
  filterDevices: boolean;
  fromIds: readonly Id[] | null;
  toIds: readonly Id[] | null;
  /** Null: those that a schedule shows by itself. */
  columns: readonly ScheduleColumnId[] | null;
}

/** Where a draft stands in the project. */
export interface ScheduleContext {
  pages: readonly SchematicPageSummary[];
  /** The schematic page that is open */
  activePageId: Id | null;
}

export function defaultCableScheduleDraft(
  pageId: Id | null,
  scope: CableScheduleDraft["scope"] = "page",
): CableScheduleDraft {
  return { ...scheduleDraftFromOptions(readScheduleOptions({}), pageId), scope };
}

export function scheduleDraftFromOptions(
  options: ScheduleOptions,
  activePageId: Id | null,
): CableScheduleDraft {
  const { schematicDocumentIds: ids, fromDeviceIds, toDeviceIds, columns } = options;
  const isActivePage = ids?.length === 1 && ids[0] === activePageId;
  return {
    scope: ids === null ? "all" : isActivePage ? "page" : "pick",
    picked: ids ?? (activePageId ? [activePageId] : []),
    sortBy: options.sortBy,
    sortDescending: options.sortDescending === true,
    groupByPage: options.groupByPage,
    formats: options.formats,
    includePortable: options.includePortable,
    keepCombinedTogether: options.keepCombinedTogether,
    filterDevices: fromDeviceIds.length > 0 || toDeviceIds.length > 0,
    fromIds: fromDeviceIds.length > 0 ? fromDeviceIds : null,
    toIds: toDeviceIds.length > 0 ? toDeviceIds : null,
    columns: columns ?? null,
  };
}

/** The pages that a draft covers; null for all. */
export function draftPageIds(
  { scope, picked }: Pick<CableScheduleDraft, "scope" | "picked">,
  { pages, activePageId }: ScheduleContext,
): Id[] | null {
  if (scope === "all") return null;
  if (scope === "page") return activePageId ? [activePageId] : [];
  return picked.filter((id) => pages.some((page) => page.id === id));
}

/** What a draft comes to, or the first thing that is missing in it. */
export function scheduleOptionsFromDraft(
  draft: CableScheduleDraft,
  context: ScheduleContext,
): { options: ScheduleOptions } | { error: string } {
  const { pages } = context;
  const pageIds = draftPageIds(draft, context);
  if (draft.scope === "pick" && pageIds?.length === 0) {
    return { error: "Choose at least one schematic." };
  }
  const fromIds = filteredIds(draft, "from", scheduleDeviceChoices(pages, pageIds, "from"));
  if (fromIds?.length === 0) return { error: "Choose at least one source device." };
  const toIds = filteredIds(draft, "to", scheduleDeviceChoices(pages, pageIds, "to"));
  if (toIds?.length === 0) return { error: "Choose at least one destination device." };
  const columns = readScheduleColumns(draft.columns);
  if (draft.columns && !columns) return { error: "Choose at least one column." };

  return {
    options: {
      schematicDocumentIds: pageIds,
      formats: draft.formats && [...draft.formats],
      fromDeviceIds: fromIds ?? [],
      toDeviceIds: toIds ?? [],
      includePortable: draft.includePortable,
      sortBy: draft.sortBy,
      ...(draft.sortDescending && { sortDescending: true }),
      keepCombinedTogether: draft.keepCombinedTogether,
      groupByPage: draft.groupByPage && coversSeveralPages(pageIds, pages),
      ...(columns && !isDefaultSet(scheduleColumnSet, columns) && { columns }),
    },
  };
}

/** The chosen devices that can still be chosen; null without a filter. */
function filteredIds(
  { filterDevices, fromIds, toIds }: CableScheduleDraft,
  end: "from" | "to",
  choices: readonly DeviceChoice[],
): Id[] | null {
  const chosen = end === "from" ? fromIds : toIds;
  if (!filterDevices || !chosen) return null;
  return chosen.filter((id) => choices.some((choice) => choice.id === id));
}

/**
 * The draft, as long as it comes to the stored settings. When they have changed elsewhere, as by
 * Undo, a new one takes its place.
 */
export function syncDraftWithOptions(
  draft: CableScheduleDraft,
  stored: unknown,
  context: ScheduleContext,
): CableScheduleDraft {
  const options = readScheduleOptions(stored);
  const result = scheduleOptionsFromDraft(draft, context);
  const isSame = "options" in result && isSameOptions(result.options, options);
  return isSame ? draft : scheduleDraftFromOptions(options, context.activePageId);
}

export function isSameOptions(a: ScheduleOptions, b: ScheduleOptions): boolean {
  const inOneOrder = (options: ScheduleOptions) => JSON.stringify(readScheduleOptions(options));
  return inOneOrder(a) === inOneOrder(b);
}

// ── Choices of the form ──────────────────────────────────────────────────────

interface DeviceChoice {
  id: Id;
  label: string;
}

/** The devices at which the listed wires start or end. */
export function scheduleDeviceChoices(
  pages: readonly SchematicPageSummary[],
  pageIds: readonly Id[] | null,
  end: "from" | "to",
): DeviceChoice[] {
  const devices = firstDeviceById(pages);
  const deviceIdOf = (link: SchematicLink) =>
    end === "from" ? link.from.deviceId : farEndOf(link)?.deviceId;
  const ids = new Set(linksOfDocuments(pages, pageIds).flatMap((link) => deviceIdOf(link) ?? []));
  return [...ids]
    .map((id) => {
      const device = devices.get(id);
      const refId = device?.refId?.trim();
      const name = device?.label.trim() || id;
      return { id, label: refId ? `${name} (${refId})` : name };
    })
    .sort((a, b) => naturalCompare(a.label, b.label) || naturalCompare(a.id, b.id));
}

/** Whether the listed wires end at different devices that the schedule calls the same. */
export function hasDevicesOfOneName(
  pages: readonly SchematicPageSummary[],
  pageIds: readonly Id[] | null,
): boolean {
  const devices = firstDeviceById(pages);
  const ends = linksOfDocuments(pages, pageIds).flatMap((link) => [link.from, farEndOf(link)]);
  const ids = new Set(ends.flatMap((end) => end?.deviceId ?? []));
  const names = [...ids].flatMap((id) => devices.get(id)?.label.trim() ?? []);
  return new Set(names).size < names.length;
}

const sortLabels: Partial<Record<ScheduleColumnId, string>> = {
  cableId: "Wire number",
  signalClass: "Wire type",
  fromDevice: "Source device",
  toDevice: "Destination device",
};

export const scheduleSortOptions: readonly (SelectOption & { value: ScheduleColumnId })[] =
  scheduleColumns.map(({ id, label }) => ({ value: id, label: sortLabels[id] ?? label }));

/** Sections that stay open or closed for all tables. Their names are older than the program's. */
export const sheetTableSectionKeys = {
  schematics: "ondrel.ui.sheetTable.schematics",
  wireTypes: "ondrel.ui.sheetTable.wireTypes",
  columns: "ondrel.ui.sheetTable.columns",
  sheets: "ondrel.ui.sheetTable.sheets",
} as const;
