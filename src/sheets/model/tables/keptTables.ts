import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { SchematicStandards } from "../../../foundations/model/scene";
import type { LongUnit } from "../../../foundations/model/text/lengths";
import type { ProductOverrides } from "../../../library/model/productLookup";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";

/** What tables of the schematic list: all its pages, and the standards of its signals. */
export interface SchematicSource {
  schematicPages: readonly SchematicPageSummary[];
  standards: SchematicStandards;
  productOverrides?: ProductOverrides;
  /** In which lengths of cables are told; feet without it */
  lengthUnit?: LongUnit;
}

/**
 * Keeps what takes some time to make from the whole schematic, such as the rows of a long table.
 * Every edit and every step of the zoom asks for it: it is made again only when something that
 * tables of the schematic read has changed.
 */
export function keepTableFacts<Value>() {
  const keep = keepValues<Value>();
  return (source: SchematicSource, settings: unknown, make: () => Value) => {
    const { schematicPages, standards, productOverrides, lengthUnit } = source;
    // An edit leaves every list that it does not touch the very same one.
    const inputs: unknown[] = [standards, productOverrides];
    for (const { id, name, devices, links } of schematicPages) {
      inputs.push(id, name, devices, links);
    }
    const record = schematicPages[0]?.devices ?? schematicPages;
    return keep(record, { key: JSON.stringify([settings, lengthUnit]), inputs }, make);
  };
}
