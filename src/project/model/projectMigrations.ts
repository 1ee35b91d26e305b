import { listOf, type StoredRecord } from "../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import type { SchematicLink, SchematicStandards } from "../../foundations/model/scene";
import { normalizeCombineIds } from "../../schematic/model/wires/combineGroups";
import {
  migrateProjectSignals,
  schematicPagesAndVersions,
} from "../../signals/model/legacy/projectSignals";

/** The format that every save writes. */
export const projectFormatVersion = 16;

/** `newStandards` are those of a project that has none. */
type Migration = (scene: StoredRecord, newStandards: SchematicStandards) => void;

/**
 * What each format changed, by the version that it upgrades from. The steps work on the data as it
 * stands in the file and pass over whatever is not what they expect; the loader repairs that.
 */
export const projectMigrations = new Map<number, Migration>([
  [1, renameRackHalfWidth],
  [2, nothingToDo],
  [3, nothingToDo],
  [4, nothingToDo],
  [5, renameAutomaticWires],
  [6, nothingToDo],
  [7, nothingToDo],
  [8, agreeOnCombinedWires],
  [9, nothingToDo],
  // Jacks and wires were described by families of signals and free connector names.
  [10, migrateProjectSignals],
  [11, nothingToDo],
  [12, nothingToDo],
  [13, nothingToDo],
  [14, nothingToDo],
  [15, nothingToDo],
]);

/** Brings the scene of an older file up to date, in place. */
export function migrateProject(
  scene: StoredRecord,
  fileVersion: number,
  newStandards: SchematicStandards,
): StoredRecord {
  for (let version = fileVersion; version < projectFormatVersion; version++) {
    const upgrade = projectMigrations.get(version);
    if (!upgrade) throw new Error(`Lumora cannot upgrade project format v${version}.`);
    upgrade(scene, newStandards);
  }
  return scene;
}

/** The version was raised for files that an older release must not write over. */
function nothingToDo(): void {}

function renameRackHalfWidth(scene: StoredRecord): void {
  for (const product of Object.values(recordOf(scene.productOverrides))) {
    if (!isRecord(product) || !("rackHalfWidth" in product)) continue;
    if (product.rackHalfWidth === true) product.rackWidth ??= "half";
    delete product.rackHalfWidth;
  }
}

function renameAutomaticWires(scene: StoredRecord): void {
  for (const content of schematicPagesAndVersions(scene)) {
    for (const link of linksOf(content)) if (link.renderMode === "auto") link.renderMode = "line";
  }
}

/**
 * Wires drawn on several pages must agree on their cable. Older versions of a page keep what they
 * had, each in itself.
 */
function agreeOnCombinedWires(scene: StoredRecord): void {
  const current: SchematicLink[][] = [];
  for (const page of [scene.schematic, ...listOf(scene.schematicDocuments)].filter(isRecord)) {
    current.push(wiresOf(page));
    for (const version of listOf(page.versions).filter(isRecord)) {
      const wires = wiresOf(version);
      if (version.id === page.currentVersionId) current.push(wires);
      else normalizeCombineIds([wires]);
    }
  }
  normalizeCombineIds(current);
}

function linksOf(content: StoredRecord): StoredRecord[] {
  return listOf(content.links).filter(isRecord);
}

/** Combining reads only ids, cables and flags, which no format since has changed. */
function wiresOf(content: StoredRecord): SchematicLink[] {
  return linksOf(content) as unknown as SchematicLink[];
}
