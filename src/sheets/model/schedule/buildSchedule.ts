/*
 * Turns the wires of schematic pages into the rows of a cable schedule, and these into table
 * content. Wires in scope are taken once each and filtered, made into rows, given their pages and
 * then sorted. The content adds the texts, edit targets and headers of the shown columns, and is
 * kept to be handed out again. The form of a schedule uses the same helpers for wires and devices.
 */
import type { Id, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { refIdsOnPages, withPlaceNumbers } from "../../../schematic/model/devices/deviceLabels";
import { lengthKeys } from "../../../schematic/model/devices/schematicFields";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";
import { keepTableFacts, type SchematicSource } from "../tables/keptTables";
import { idsWithPages } from "../tables/repeatedIds";
import type { TableContent } from "../tables/tableCells";
import {
  coversSeveralPages,
  pagesInScope,
  type ScheduleOptions,
  shownScheduleColumns,
} from "./scheduleColumns";
import { schedulePassesFilters, sortScheduleRows } from "./scheduleOrder";
import { buildScheduleRow, type CableScheduleRow } from "./scheduleRows";

/**
 * A kept table is handed out as the same object, so callers must not change it, and what is built
 * for it may depend on nothing but the source and the options.
 */
const keptContents = keepTableFacts<TableContent>();

/** The schedule as a table lists it. */
export function cableScheduleContent(
  options: ScheduleOptions,
  source: SchematicSource,
): TableContent {
  return keptContents(source, options, () => {
    const { schematicPages: pages, lengthUnit = "ft" } = source;
    const hasSeveralPages = coversSeveralPages(options.schematicDocumentIds, pages);
    const shownColumns = shownScheduleColumns(options.columns, hasSeveralPages);
    const schedule = buildCableSchedule(options, source);
    const ends = schedule.flatMap(({ from, to }) => [from, to]);
    const withPages = idsWithPages(
      new Map(ends.map(({ deviceId, refId }) => [deviceId, refId])),
      pages,
    );
    const rows = schedule.map((row) => {
      const cells = shownColumns.map((column) => column.text(row, lengthUnit));
      const shown = cells.map((text, i) => {
        const id = shownColumns[i]?.id;
        const end = id === "fromRefId" ? row.from : id === "toRefId" ? row.to : null;
        // Only the two device ID columns can show a page beside the id. Other columns, and ids
        // that need no page, fall back to the cell's text.
        return (end && withPages.get(end.deviceId)) ?? text;
      });
      return {
        id: row.id,
        ...{ cells, shown },
        edits: shownColumns.map((column) => column.edit(row)),
      };
    });
    const columns = shownColumns.map(({ id, header, csvName }) => {
      if (id !== "lengthFt") return { id, header: [header], csvName };
      return { id, header: [`${header} (${lengthUnit})`], csvName: lengthKeys[lengthUnit] };
    });
    return { columns, rows };
  });
}

/** One row for each wire of the chosen pages, filtered and in order. */
export function buildCableSchedule(
  options: ScheduleOptions,
  { schematicPages: pages, standards, productOverrides }: SchematicSource,
): CableScheduleRow[] {
  const facts = {
    devices: firstDeviceById(pages),
    refIds: refIdsOnPages(pages),
    standards,
    productOverrides,
  };
  const wires = scheduledWires(options, pages);
  const rows = new Map(wires.map((link) => [link.id, buildScheduleRow(link, facts)]));
  for (const { id, name, links } of pagesInScope(pages, options.schematicDocumentIds)) {
    for (const link of links) {
      const row = rows.get(link.id);
      // Wires that were filtered out have no row. Comparing with the last page entered keeps a
      // page from being named twice if it holds one wire id twice.
      if (row && row.pages.at(-1)?.id !== id) row.pages.push({ id, name });
    }
  }
  return sortScheduleRows([...rows.values()], options);
}

/** The wires that a schedule lists, in the order of their pages. */
export function scheduledWires(
  options: ScheduleOptions,
  pages: readonly SchematicPageSummary[],
): SchematicLink[] {
  const links = linksOfDocuments(pages, options.schematicDocumentIds);
  return links.filter((link) => schedulePassesFilters(link, options));
}

/** A wire between two pages stands on both, and is listed once. */
export function linksOfDocuments(
  pages: readonly SchematicPageSummary[],
  ids: readonly Id[] | null,
): SchematicLink[] {
  const links = new Map<Id, SchematicLink>();
  for (const page of pagesInScope(pages, ids)) {
    for (const link of page.links) if (!links.has(link.id)) links.set(link.id, link);
  }
  return [...links.values()];
}

/** As the pages call them */
export function firstDeviceById(
  pages: readonly SchematicPageSummary[],
): ReadonlyMap<Id, SchematicDevice> {
  const devices = withPlaceNumbers(pages.flatMap((page) => page.devices));
  // A Map keeps the last entry of a repeated id, so reversing the list lets the device of the
  // earliest page win.
  return new Map(devices.toReversed().map((device) => [device.id, device]));
}
