import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { jsonPieces } from "../../foundations/model/files/jsonPieces";
import { canBeWritten, isRecord } from "../../foundations/model/files/unknownValues";
import type { PlanUnderlay, SavedScene, Scene } from "../../foundations/model/scene";
import {
  ensureWallElevations,
  storeActiveElevation,
} from "../../physical/model/walls/wallElevations";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { readScene } from "./loadedScene";
import { poolPdfFonts, poolPdfImages } from "./pdfResourcePool";
import { migrateProject, projectFormatVersion } from "./projectMigrations";

/**
 * Project files: one JSON file holds a whole project. What is written here, any later release must
 * read.
 */

const projectFormatTag = "kestrin";
const oldestProjectFormat = 1;

const DAMAGED = "This project file is damaged. Lumora could not read it.";

interface ProjectFile {
  format: string;
  version: number;
  /** ISO 8601 in UTC */
  savedAt: string;
  scene: SavedScene;
}

/** The text of a project file. The scene stays as it is. */
export function serializeProject(scene: Scene): string {
  return [...projectPieces(scene)].join("");
}

/** The same in pieces, each made in a moment. Without `space`, people can hardly read it. */
export function projectPieces(scene: Scene, space = "  "): Iterable<string> {
  const file: ProjectFile = {
    format: projectFormatTag,
    version: projectFormatVersion,
    savedAt: new Date().toISOString(),
    scene: prepareSceneForSave(scene),
  };
  return jsonPieces(file, space);
}

function prepareSceneForSave(scene: Scene): SavedScene {
  const saved: SavedScene = copyRecords(scene);
  storeActiveElevation(saved);
  ensureWallElevations(saved);
  stripVersionUnderlays(saved);
  poolPdfFonts(saved);
  poolPdfImages(saved);
  return saved;
}

/** A plan and its current version have one background; the file holds its large parts once. */
function stripVersionUnderlays(scene: SavedScene): void {
  if (!scene.planDocuments?.length) return;
  delete scene.planUnderlay;
  for (const plan of scene.planDocuments) {
    const current = plan.versions.find((version) => version.id === plan.currentVersionId);
    if (!plan.underlay || !current?.underlay) continue;
    const small: Partial<Record<string, unknown>> = { ...current.underlay };
    for (const key of ["imageDataUrl", "pdfVector", "vectors", "pages"]) delete small[key];
    current.underlay = small as unknown as PlanUnderlay;
  }
}

interface ParsedProject {
  scene: Scene;
  fileVersion: number;
  /** For files of a newer release, which open but are never written over. */
  newerVersionWarning?: string;
}

/**
 * Reads a project file. Fails with a sentence for the user. `newStandards` are those of a project that
 * has none.
 */
export function parseProjectFile(text: string, newStandards = defaultStandards()): ParsedProject {
  const { version, scene } = readEnvelope(text);
  if (version > projectFormatVersion) {
    return {
      scene: loadNewerScene(scene, version),
      fileVersion: version,
      newerVersionWarning: newerFormatWarning(version),
    };
  }
  try {
    const migrated = migrateProject(scene, version, newStandards);
    return { scene: readScene(migrated, version, newStandards), fileVersion: version };
  } catch (error) {
    // These two come from data that no reader was ready for; their texts help nobody.
    if (!(error instanceof TypeError || error instanceof RangeError)) throw error;
    throw new Error(DAMAGED, { cause: error });
  }
}

function readEnvelope(text: string): { version: number; scene: Record<string, unknown> } {
  let file: unknown;
  try {
    // Some editors put a byte order mark in front.
    file = JSON.parse(text.replace(/^\uFEFF/, ""));
  } catch {
    throw new Error("Could not read the file. It is not valid JSON.");
  }
  if (!isRecord(file) || file.format !== projectFormatTag || !isRecord(file.scene)) {
    throw new Error("This file is not a Lumora project.");
  }
  if (!canBeWritten(file.scene)) throw new Error(DAMAGED);
  const { version, scene } = file;
  if (typeof version !== "number" || !Number.isInteger(version) || version < oldestProjectFormat) {
    throw new Error("This file uses an older project format. Lumora does not open it.");
  }
  return { version, scene };
}

function loadNewerScene(scene: Record<string, unknown>, version: number): Scene {
  try {
    return readScene(scene);
  } catch (error) {
    throw new Error(
      `This project was saved with a newer Lumora (project format v${version}). Please update Lumora.`,
      { cause: error },
    );
  }
}

function newerFormatWarning(version: number): string {
  return `This project was saved by a newer Lumora (project format v${version}). This version reads format v${projectFormatVersion}, so anything the newer version added will be missing. Saving will not overwrite the original file. Update Lumora to edit it safely.`;
}
