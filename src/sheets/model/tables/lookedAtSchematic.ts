import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type { Scene } from "../../../foundations/model/scene";
import { schematicVersions } from "../../../schematic/model/pages/schematicPages";
import { normalizeScheduleOptions } from "../schedule/scheduleColumns";
import { documentDisplayName } from "../viewports/documentRefs";
import { staleViewportCount } from "../viewports/versionPins";
import type { TableSettings } from "./tableContent";

/**
 * Tables list each schematic in the version that is open. Where that is an older one, to look at,
 * they disagree with the sheets that show the newest. Gives the name of such a schematic.
 */
export function lookedAtSchematic(scene: Scene, table: TableSettings): string | undefined {
  const { type = "sheetIndex", kept, cableSchedule } = table;
  if (type === "sheetIndex" || kept) return undefined;
  const listed =
    type === "cableSchedule" && normalizeScheduleOptions(cableSchedule).schematicDocumentIds;
  const page = currentSchematicPages(scene).find(
    (schematic) =>
      (!listed || listed.includes(schematic.id)) &&
      schematicVersions.inWork(schematic) !== schematic &&
      staleViewportCount(scene, { kind: "schematic", id: schematic.id }) > 0,
  );
  return page && documentDisplayName(scene, { kind: "schematic", id: page.id });
}
