import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { SchematicStandards } from "../../../foundations/model/scene";
import { projectProducts, userLibraries } from "../../../library/services/libraryState";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";
import type { TableContent } from "./tableCells";

/** What tables of the schematic list: all its pages, and the standards of its signals. */
export interface SchematicSource {
  schematicPages: readonly SchematicPageSummary[];
  standards?: SchematicStandards;
}

const keptContents = keepValues<TableContent>();

/**
 * A long table takes some time to make, and is drawn with every edit and every step of the zoom: it
 * is made again only when something that tables of the schematic read has changed.
 */
export function keptTable(
  source: SchematicSource,
  settings: unknown,
  make: () => TableContent,
): TableContent {
  const { schematicPages, standards } = source;
  // An edit leaves every list that it does not touch the very same one.
  const inputs: unknown[] = [standards, userLibraries(), projectProducts()];
  for (const { id, name, devices, links } of schematicPages) inputs.push(id, name, devices, links);
  const record = schematicPages[0]?.devices ?? source;
  return keptContents(record, { key: JSON.stringify(settings), inputs }, make);
}
