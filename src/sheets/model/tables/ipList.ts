/*
 * Turns the devices of all schematic pages into the rows and columns of an IP list, one row for
 * each device that has a network port, however many copies it has. Stored options are checked
 * first; from them and the source, rows are collected, given the pages that show them, sorted, and
 * only then cut down to the chosen columns. Copies add nothing but their page. Each cell also
 * carries the target that an edit in place changes, or null.
 */
import { newRecord } from "../../../foundations/model/files/storedRecords";
import { recordOf } from "../../../foundations/model/files/unknownValues";
import type {
  Id,
  Product,
  SchematicDevice,
  SheetTable,
  TableSort,
} from "../../../foundations/model/scene";
import { compareTextEmptyLast, naturalCompare } from "../../../foundations/model/text/textRules";
import { deviceProduct } from "../../../library/model/productLookup";
import { deviceManufacturer, devicePartNumber } from "../../../library/model/productNames";
import { isDeviceCopy, masterDeviceId } from "../../../schematic/model/devices/deviceCopies";
import { refIdsOnPages } from "../../../schematic/model/devices/deviceLabels";
import { hasNetworkPorts } from "../../../schematic/model/geometry/deviceBoxes";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";
import { keepTableFacts, type SchematicSource } from "./keptTables";
import { idsWithPages } from "./repeatedIds";
import type { InlineEditTarget, TableContent } from "./tableCells";
import { type ColumnSet, parseTableSort, toggleColumn } from "./tableChoices";

/** The devices with a network jack, and their addresses. */

export const ipListColumns = [
  { id: "refId", header: "Device ID", csvName: "deviceRefId" },
  { id: "label", header: "Label", csvName: "label" },
  { id: "manufacturer", header: "Manufacturer", csvName: "manufacturer" },
  { id: "partNumber", header: "Part #", csvName: "partNumber" },
  { id: "ipAddress", header: "IP Address", csvName: "ipAddress" },
  { id: "page", header: "Page", csvName: "page" },
] as const;

type IpListColumnId = (typeof ipListColumns)[number]["id"];

/**
 * The defaults must stand in the order of `all`, as headers and cells are matched by position
 * alone. The page is left out until it is chosen.
 */
const columnSet: ColumnSet<IpListColumnId> = {
  all: ipListColumns.map(({ id }) => id),
  defaults: ["refId", "label", "manufacturer", "partNumber", "ipAddress"],
};

/**
 * A field that is not set means the usual choice: the default columns, or sorting by device ID.
 */
export interface IpListOptions {
  columns?: IpListColumnId[];
  sort?: TableSort<IpListColumnId>;
}

export function readIpListOptions(value: unknown): IpListOptions {
  const stored = recordOf(value);
  return newRecord<IpListOptions>({
    columns: knownColumns(stored.columns),
    sort: parseTableSort(stored.sort, columnSet.all),
  });
}

function knownColumns(value: unknown): IpListColumnId[] | undefined {
  // Filtering the full list, not the stored one, drops unknown ids and repeats and restores the
  // fixed order: page, ipAddress, label becomes label, ipAddress, page. With nothing left, the
  // defaults apply.
  const columns = Array.isArray(value) ? columnSet.all.filter((id) => value.includes(id)) : [];
  return columns.length > 0 ? columns : undefined;
}

/** The columns that a list shows. */
export function ipListColumnIds({ columns }: IpListOptions): readonly IpListColumnId[] {
  return columns ?? columnSet.defaults;
}

/** The choice to store after a column was shown or hidden. The last one stays. */
export function toggleIpListColumn(
  options: IpListOptions,
  column: IpListColumnId,
): IpListColumnId[] | undefined {
  const next = toggleColumn(columnSet, ipListColumnIds(options), column);
  // An empty result means that the last column was taken away, so the earlier choice is handed
  // back: with label alone, toggling label gives label again. Undefined is passed on and stands
  // for the defaults.
  return next?.length === 0 ? options.columns : next;
}

// ── Rows ─────────────────────────────────────────────────────────────────────

interface IpListRow extends Record<Exclude<IpListColumnId, "page">, string> {
  /** The device's */
  id: Id;
  /** All that show the device or a copy of it */
  pages: Pick<SchematicPageSummary, "id" | "name">[];
}

const keptContents = keepTableFacts<TableContent>();

export function ipListContent(
  table: Pick<SheetTable, "ipList">,
  source: SchematicSource,
): TableContent {
  const options = readIpListOptions(table.ipList);
  // The callback may depend on nothing but the source and the options, since these are all that is
  // handed over with it. Whatever else of the table should matter one day has to be passed here
  // too.
  return keptContents(source, options, () => {
    const ids = ipListColumnIds(options);
    const listed = ipListRows(source, options.sort);
    const refIds = new Map(listed.map(({ id, refId }) => [id, refId]));
    // Goes into the shown text of the ID column only; `cells` keep the bare ID, and devices
    // without an entry here show that as well.
    const withPages = idsWithPages(refIds, source.schematicPages);
    const rows = listed.map((row) => {
      const cells = ids.map((id) => cellText(row, id));
      return {
        id: row.id,
        cells,
        shown: cells.map((text, i) => (ids[i] === "refId" && withPages.get(row.id)) || text),
        edits: ids.map((id) => cellEditTarget(row, id)),
      };
    });
    // Headers are filtered from the same fixed list that orders `ids`, so that the header at each
    // place belongs to the cell at that place.
    const columns = ipListColumns
      .filter(({ id }) => ids.includes(id))
      .map(({ id, header, csvName }) => ({ id, header: [header], csvName }));
    return { columns, rows };
  });
}

/** The devices that an IP list lists, in the order of their pages. */
export function networkDevices(pages: readonly SchematicPageSummary[]): SchematicDevice[] {
  const devices = new Map<Id, SchematicDevice>();
  for (const device of pages.flatMap((page) => page.devices)) {
    // Copies are passed over here and reach the list through their master. A device met again
    // under the same id is ignored, so the first one counts.
    if (isDeviceCopy(device) || devices.has(device.id) || !hasNetworkPorts(device)) continue;
    devices.set(device.id, device);
  }
  return [...devices.values()];
}

function ipListRows(
  { schematicPages: pages, productOverrides }: SchematicSource,
  { column, descending }: TableSort<IpListColumnId> = { column: "refId" },
): IpListRow[] {
  const refIds = refIdsOnPages(pages);
  const rows = new Map(
    networkDevices(pages).map((device) => {
      const product = deviceProduct(device, productOverrides);
      return [device.id, listedDevice(device, refIds.get(device.id), product)];
    }),
  );
  // Has to run before the sort, which compares the joined page names when the list is sorted by
  // page. The set names a page once even if it holds a device and its copy; masters without a row
  // are skipped.
  for (const { id, name, devices } of pages) {
    for (const masterId of new Set(devices.map(masterDeviceId))) {
      rows.get(masterId)?.pages.push({ id, name });
    }
  }
  // Ties are settled by device ID, label and at last the internal id, always ascending, so that
  // equal cells don't leave the order to chance.
  return [...rows.values()].sort(
    (a, b) =>
      compareTextEmptyLast(cellText(a, column), cellText(b, column), descending) ||
      compareTextEmptyLast(a.refId, b.refId) ||
      naturalCompare(a.label, b.label) ||
      a.id.localeCompare(b.id),
  );
}

/**
 * The pages start empty and are filled in by the caller. A device without an ID gets an empty
 * text, which sorts last.
 */
function listedDevice(device: SchematicDevice, refId = "", product?: Product): IpListRow {
  return {
    id: device.id,
    refId,
    label: device.label,
    manufacturer: deviceManufacturer(device, product),
    partNumber: devicePartNumber(device, product),
    ipAddress: device.ipAddress?.trim() ?? "",
    pages: [],
  };
}

function cellText(row: IpListRow, column: IpListColumnId): string {
  return column === "page" ? row.pages.map(({ name }) => name).join("; ") : row[column];
}

function cellEditTarget({ id, pages }: IpListRow, column: IpListColumnId): InlineEditTarget | null {
  if (column !== "page") return { kind: "device", deviceId: id, field: column };
  const [page, ...others] = pages;
  // A page name can be edited only where the cell names a single page: "Schematic 1; Rack" gives
  // null, as it would be unclear which one is meant.
  return page && others.length === 0 ? { kind: "schematicPage", documentId: page.id } : null;
}
