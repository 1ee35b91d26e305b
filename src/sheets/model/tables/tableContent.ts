import type { SchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type { Scene, SheetBook, SheetPage, SheetTable } from "../../../foundations/model/scene";
import { displayUnits, longUnitOf } from "../../../foundations/model/text/lengths";
import { schematicPageSummaries } from "../../../schematic/model/pages/schematicPages";
import { cableScheduleContent, scheduledWires } from "../schedule/buildSchedule";
import { readScheduleOptions } from "../schedule/scheduleColumns";
import { activeSheetPage, sheetVersions } from "../sheetPages";
import { ipListContent, networkDevices } from "./ipList";
import { keepTableFacts, type SchematicSource } from "./keptTables";
import { sheetIndexContent } from "./sheetIndex";
import type { TableContent } from "./tableCells";

/** All that tables read of a project. */
export interface TableSource extends SchematicSource {
  sheetPages: readonly SheetPage[];
}

export function tableSourceOf(
  scene: Pick<Scene, "sheet" | "schematicStandards" | "productOverrides"> & SchematicPages,
): TableSource {
  return {
    sheetPages: sheetsAroundFront(scene.sheet),
    schematicPages: schematicPageSummaries(scene),
    standards: scene.schematicStandards,
    productOverrides: scene.productOverrides,
    lengthUnit: longUnitOf(displayUnits(scene)),
  };
}

/** The sheet in front in the version that is open there, and all others as they are in work */
function sheetsAroundFront(book: SheetBook | undefined): SheetPage[] {
  const front = book && activeSheetPage(book);
  return (book?.pages ?? []).map((page) => (page === front ? page : sheetVersions.inWork(page)));
}

/** What decides which rows and columns a table has. */
export type TableSettings = Pick<
  SheetTable,
  "type" | "cableSchedule" | "ipList" | "sheetIndex" | "excludedSheetIds"
>;

/** Pass the resolved table of a series: its places may hold older settings. */
export function tableContent(table: TableSettings, source: TableSource): TableContent {
  switch (table.type) {
    case "cableSchedule":
      return cableScheduleContent(readScheduleOptions(table.cableSchedule), source);
    case "ipList":
      return ipListContent(table, source);
    case "sheetIndex":
    case undefined:
      return sheetIndexContent(table, source.sheetPages);
  }
}

const keptRowCounts = keepTableFacts<number>();

/**
 * The rows of the whole table, over all places that it runs across. Every edit asks for them, and
 * must not wait until a long table is made.
 */
export function sheetTableRowCount(table: TableSettings, source: TableSource): number {
  const { schematicPages: pages } = source;
  switch (table.type) {
    case "cableSchedule": {
      const options = readScheduleOptions(table.cableSchedule);
      return keptRowCounts(source, options, () => scheduledWires(options, pages).length);
    }
    case "ipList":
      return keptRowCounts(source, table.type, () => networkDevices(pages).length);
    case "sheetIndex":
    case undefined:
      return sheetIndexContent(table, source.sheetPages).rows.length;
  }
}
