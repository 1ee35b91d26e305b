import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import type { SchematicLink } from "../../foundations/model/scene";
import { normalizeCombineIds } from "../../schematic/model/wires/combineGroups";
import { listOf, type StoredRecord } from "./storedValues";

/** The format that every save writes. */
export const projectFormatVersion = 16;

/**
 * What each format changed, by the version that it upgrades from. The steps work on the data as it
 * stands in the file and pass over whatever is not what they expect; the loader repairs that.
 */
export const projectMigrations = new Map<number, (scene: StoredRecord) => void>([
  [1, renameRackHalfWidth],
  [2, nothingToDo],
  [3, nothingToDo],
  [4, nothingToDo],
  [5, renameAutomaticWires],
  [6, nothingToDo],
  [7, nothingToDo],
  [8, agreeOnCombinedWires],
  [9, nothingToDo],
  // No step for 10 yet, which described jacks and wires in other terms: files up to that format
  // are refused, since a file that was half converted would be saved as if it were whole.
  [11, nothingToDo],
  [12, nothingToDo],
  [13, nothingToDo],
  [14, nothingToDo],
  [15, nothingToDo],
]);

/** Brings the scene of an older file up to date, in place. */
export function migrateProject(scene: StoredRecord, fileVersion: number): StoredRecord {
  for (let version = fileVersion; version < projectFormatVersion; version++) {
    const upgrade = projectMigrations.get(version);
    if (!upgrade) throw new Error(`Lumora cannot upgrade project format v${version}.`);
    upgrade(scene);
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
  for (const page of schematicPagesOf(scene)) {
    for (const content of [page, ...listOf(page.versions).filter(isRecord)]) {
      for (const link of linksOf(content)) if (link.renderMode === "auto") link.renderMode = "line";
    }
  }
}

/**
 * Wires drawn on several pages must agree on their cable. Older versions of a page keep what they
 * had, each in itself.
 */
function agreeOnCombinedWires(scene: StoredRecord): void {
  const current: SchematicLink[][] = [];
  for (const page of schematicPagesOf(scene)) {
    current.push(wiresOf(page));
    for (const version of listOf(page.versions).filter(isRecord)) {
      const wires = wiresOf(version);
      if (version.id === page.currentVersionId) current.push(wires);
      else normalizeCombineIds([wires]);
    }
  }
  normalizeCombineIds(current);
}

/** The active page stands in the file twice, as a record of its own and in the list. */
function schematicPagesOf(scene: StoredRecord): StoredRecord[] {
  return [scene.schematic, ...listOf(scene.schematicDocuments)].filter(isRecord);
}

function linksOf(content: StoredRecord): StoredRecord[] {
  return listOf(content.links).filter(isRecord);
}

/** Combining reads only ids, cables and flags, which no format since has changed. */
function wiresOf(content: StoredRecord): SchematicLink[] {
  return linksOf(content) as unknown as SchematicLink[];
}
