import { normalizeViewState } from "../../foundations/model/canvas/viewState";
import { isRecord } from "../../foundations/model/files/unknownValues";
import type { Scene, SchematicDocument, SheetBook, SheetPage } from "../../foundations/model/scene";
import { ensurePlanDocuments } from "../../physical/model/plans/planDocuments";
import { ensureWallElevations } from "../../physical/model/walls/wallElevations";
import { normalizeWallplates } from "../../plates/model/normalizeWallplates";
import { orderPlateDevicePorts } from "../../plates/model/plateDevices";
import { normalizeSchematicPages } from "../../schematic/model/pages/schematicPages";
import { normalizeSheetBook, repairViewportWallTagLinks } from "../../sheets/model/sheetBook";
import { nextSheetNumber } from "../../sheets/model/sheetPages";
import {
  repairComponents,
  repairConnections,
  repairElevations,
  repairPlans,
  repairUnderlay,
} from "./loadedDrawings";
import {
  sanitizeProductOverrides,
  sanitizeSchematicDocument,
  sanitizeSchematicStandards,
} from "./loadedLists";
import { restorePooledPdfFonts, restorePooledPdfImages } from "./pdfResourcePool";
import { projectFormatVersion } from "./projectMigrations";
import {
  definedFields,
  filledText,
  listOf,
  recordsWithId,
  type StoredRecord,
  textOf,
} from "./storedValues";
import { migrateTextSizes } from "./textSizeMigration";

/**
 * The scene that the editor works on, made from the data of a project file. Whatever is missing or
 * damaged gets its default; only data that can't be a scene at all is refused, with a sentence for
 * the user. The data is used and changed, so pass a copy that nobody else holds. A scene that has
 * gone through comes out the same a second time.
 */
export function normalizeLoadedScene(data: unknown, fileVersion = projectFormatVersion): Scene {
  if (typeof data !== "object" || data === null) {
    throw new Error("Invalid project file: missing scene data.");
  }
  const stored = data as StoredRecord;
  for (const list of ["components", "connections"]) {
    if (Array.isArray(stored[list])) continue;
    throw new Error(`Invalid project file: ${list} must be an array.`);
  }

  const scene = readScene(stored);
  restorePooledPdfFonts(scene, stored.planPdfFonts);
  restorePooledPdfImages(scene, stored.planPdfImages);
  // Elevations pin the tags on plans, so the plans come first.
  ensurePlanDocuments(scene);
  ensureWallElevations(scene);
  normalizeSchematicPages(scene);
  for (const page of scene.schematicDocuments ?? []) {
    for (const { devices } of [page, ...page.versions]) {
      orderPlateDevicePorts(devices, scene.wallplates ?? []);
    }
  }
  repairViewportWallTagLinks(scene);
  // The first two formats stored no text size where the default of their time applied.
  migrateTextSizes(scene, fileVersion < 3);
  return scene;
}

/** Every key that a scene knows; all others are dropped. */
function readScene(stored: StoredRecord): Scene {
  const projectName = textOf(stored.projectName);
  const schematicStandards = sanitizeSchematicStandards(stored.schematicStandards);
  const pages = readSchematicPages(stored.schematicDocuments);
  return definedFields<Scene>({
    projectName,
    view: normalizeViewState(stored.view),
    wall: recordOrNone(stored.wall),
    cut: recordOrNone(stored.cut),
    ceiling: recordOrNone(stored.ceiling),
    sheet: normalizeSheetBook(readSheetBook(stored.sheet), projectName),
    components: repairComponents(stored.components),
    connections: repairConnections(stored.connections),
    // Without this record the active page is found in the list. An empty one made here would take
    // the place of the first page.
    schematic: isRecord(stored.schematic)
      ? sanitizeSchematicDocument(stored.schematic, pages?.length)
      : undefined,
    schematicDocuments: pages,
    activeSchematicId: textOf(stored.activeSchematicId) ?? null,
    schematicStandards,
    wallplates: normalizeWallplates(stored.wallplates),
    activeWallplateId: textOf(stored.activeWallplateId) ?? null,
    productOverrides: sanitizeProductOverrides(stored.productOverrides, schematicStandards),
    planUnderlay: stored.planUnderlay ? repairUnderlay(stored.planUnderlay, undefined) : undefined,
    planDocuments: repairPlans(stored.planDocuments) as unknown as Scene["planDocuments"],
    activePlanDocumentId: textOf(stored.activePlanDocumentId) ?? null,
    wallElevations: repairElevations(stored.wallElevations) as unknown as Scene["wallElevations"],
    activeWallElevationId: textOf(stored.activeWallElevationId) ?? null,
  });
}

function recordOrNone<T>(value: unknown): T | undefined {
  return isRecord(value) ? (value as T) : undefined;
}

function readSchematicPages(value: unknown): SchematicDocument[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const pages = value.filter(isRecord).map(sanitizeSchematicDocument);
  // Of two pages with one id, only the first could ever be opened.
  const taken = new Set<string>();
  for (const page of pages) {
    for (let number = 1; taken.has(page.id); number++) page.id = `schem-${number}`;
    taken.add(page.id);
  }
  return pages;
}

/** The sheet set with only such items on its pages as can be found and drawn. */
function readSheetBook(value: unknown): SheetBook | undefined {
  if (!isRecord(value)) return undefined;
  const pages = recordsWithId(value.pages);
  for (const page of pages) page.sheetNumber = filledText(page.sheetNumber);
  for (const page of pages) {
    page.sheetNumber ??= nextSheetNumber(pages as unknown as SheetPage[]);
    page.versions = recordsWithId(page.versions);
    for (const content of [page, ...(listOf(page.versions) as StoredRecord[])]) {
      for (const list of ["viewports", "revisions", "annotations", "tags", "tables"]) {
        if (content[list]) content[list] = recordsWithId(content[list]);
      }
    }
  }
  value.pages = pages;
  if (value.viewports) value.viewports = recordsWithId(value.viewports);
  if (!isRecord(value.titleBlock)) delete value.titleBlock;
  return value as unknown as SheetBook;
}
