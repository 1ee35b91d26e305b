import { readViewState } from "../../foundations/model/canvas/viewState";
import { newRecord } from "../../foundations/model/files/storedRecords";
import { listOf, type StoredRecord, text } from "../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import type { Scene, SchematicDocument, SchematicStandards } from "../../foundations/model/scene";
import { uniteCopies } from "../../physical/model/agreement/markedPlaces";
import { ensurePlanDocuments } from "../../physical/model/plans/planDocuments";
import { ensureWallElevations } from "../../physical/model/walls/wallElevations";
import { readWallplates } from "../../plates/model/loadedPlates";
import { plateVersions } from "../../plates/model/plateVersions";
import { keepShownRefIds, numberPlaces } from "../../schematic/model/devices/deviceLabels";
import { orderPlateDevicePorts } from "../../schematic/model/devices/plateDevices";
import {
  normalizeSchematicPages,
  schematicPagesInWork,
} from "../../schematic/model/pages/schematicPages";
import { normalizeSheetBook, repairViewportWallTagLinks } from "../../sheets/model/sheetBook";
import { withWholeDrawings } from "../../sheets/model/viewports/framesOfBefore";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { readStandards } from "../../signals/model/standards/loadedStandards";
import {
  readComponents,
  readConnections,
  readElevations,
  readPlans,
  readRoom,
} from "./loadedDrawings";
import { readProductOverrides } from "./loadedProducts";
import { readSchematicPage } from "./loadedSchematics";
import { readSheetBook } from "./loadedSheets";
import { readUnderlay } from "./loadedUnderlays";
import { restorePooledPdfFonts, restorePooledPdfImages } from "./pdfResourcePool";
import { projectFormatVersion } from "./projectMigrations";
import { drawingsWithIds, readVersions, type StoredDrawing } from "./storedDrawings";
import { migrateTextSizes } from "./textSizeMigration";

/**
 * The scene that the editor works on, made from the data of a project file. Whatever is missing or
 * damaged gets its default; only data that can't be a scene at all is refused, with a sentence for
 * the user. The data is used and changed, so pass a copy that nobody else holds. A scene that has
 * gone through comes out the same a second time. `newStandards` are those of a project that has none.
 */
export function readScene(
  data: unknown,
  fileVersion = projectFormatVersion,
  newStandards = defaultStandards(),
): Scene {
  if (typeof data !== "object" || data === null) {
    throw new Error("Invalid project file: missing scene data.");
  }
  const stored = data as StoredRecord;
  for (const list of ["components", "connections"]) {
    if (Array.isArray(stored[list])) continue;
    throw new Error(`Invalid project file: ${list} must be an array.`);
  }

  const hasIssuedRefIds = listOf(stored.schematicDocuments).some(remembersRefIds);
  const scene = sceneRecords(stored, newStandards);
  restorePooledPdfFonts(scene, stored.planPdfFonts);
  restorePooledPdfImages(scene, stored.planPdfImages);
  // Elevations pin the tags on plans, so the plans come first.
  ensurePlanDocuments(scene);
  ensureWallElevations(scene);
  uniteCopies(scene);
  normalizeSchematicPages(scene);
  // What an older version holds stays as it was drawn.
  const plates = (scene.wallplates ?? []).map((plate) => plateVersions.inWork(plate));
  for (const { devices } of schematicPagesInWork(scene)) orderPlateDevicePorts(devices, plates);
  numberPlaces(scene);
  if (hasIssuedRefIds) keepShownRefIds({ schematicDocuments: schematicPagesInWork(scene) });
  repairViewportWallTagLinks(scene);
  // The first two formats stored no text size where the default of their time applied.
  migrateTextSizes(scene, fileVersion < 3);
  return withWholeDrawings(scene);
}

/** Of what went out, pages and their versions once remembered the ids that now stand on the devices. */
function remembersRefIds(page: unknown): boolean {
  const { issuedNames, versions } = recordOf(page);
  return isRecord(issuedNames) || listOf(versions).some((version) => recordOf(version).elsewhere);
}

/** Every key that a scene knows; all others are dropped. */
function sceneRecords(stored: StoredRecord, newStandards: SchematicStandards): Scene {
  readRoom(stored);
  const projectName = text(stored.projectName);
  const schematicStandards = readStandards(stored.schematicStandards, newStandards);
  const pages = readSchematicPages(stored.schematicDocuments);
  return newRecord<Scene>({
    projectName,
    view: readViewState(stored.view),
    wall: stored.wall as Scene["wall"],
    cut: stored.cut as Scene["cut"],
    ceiling: stored.ceiling as Scene["ceiling"],
    sheet: normalizeSheetBook(readSheetBook(stored.sheet), projectName),
    components: readComponents(stored.components),
    connections: readConnections(stored.connections),
    // Without this record the active page is found in the list. An empty one made here would take
    // the place of the first page.
    schematic: isRecord(stored.schematic)
      ? readSchematicPage(stored.schematic, pages?.length)
      : undefined,
    schematicDocuments: pages,
    activeSchematicId: text(stored.activeSchematicId) ?? null,
    schematicStandards,
    wallplates: readWallplates(platesWithVersions(stored.wallplates), schematicStandards),
    activeWallplateId: text(stored.activeWallplateId) ?? null,
    productOverrides: readProductOverrides(stored.productOverrides, schematicStandards),
    planUnderlay: stored.planUnderlay ? readUnderlay(stored.planUnderlay, undefined) : undefined,
    planDocuments: readPlans(stored.planDocuments) as unknown as Scene["planDocuments"],
    activePlanDocumentId: text(stored.activePlanDocumentId) ?? null,
    wallElevations: readElevations(stored.wallElevations) as unknown as Scene["wallElevations"],
    activeWallElevationId: text(stored.activeWallElevationId) ?? null,
  });
}

function readSchematicPages(value: unknown): SchematicDocument[] | undefined {
  if (!Array.isArray(value)) return undefined;
  return drawingsWithIds(value, "schem").map(readSchematicPage);
}

function platesWithVersions(value: unknown): StoredDrawing[] {
  const plates = drawingsWithIds(value, "wp");
  for (const plate of plates) readVersions(plate, ["connections", "annotations"]);
  return plates;
}
