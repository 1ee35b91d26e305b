import {
  filledText,
  listOf,
  type StoredRecord,
  text,
} from "../../foundations/model/files/storedValues";
import { isRecord } from "../../foundations/model/files/unknownValues";
import type { Id } from "../../foundations/model/scene";

/** What all drawings of a project file have in common: ids of their own, and versions. */

export type StoredDrawing = StoredRecord & { id: Id };

/**
 * The drawings, or versions, of a list. One that lost its id gets a new one, and so does the second
 * of two with the same: it could never be opened, and what stands on it would be lost.
 */
export function drawingsWithIds(value: unknown, idPrefix: string): StoredDrawing[] {
  const drawings = listOf(value).filter(isRecord);
  const owners = new Map<Id, StoredRecord>();
  for (const drawing of drawings) {
    const id = filledText(drawing.id);
    if (id && !owners.has(id)) owners.set(id, drawing);
  }
  for (const [position, drawing] of drawings.entries()) {
    if (owners.get(drawing.id as Id) === drawing) continue;
    let number = position + 1;
    while (owners.has(`${idPrefix}-${number}`)) number++;
    drawing.id = `${idPrefix}-${number}`;
    owners.set(drawing.id as Id, drawing);
  }
  return drawings as StoredDrawing[];
}

/** The latest moment that a date can name. */
const LAST_MOMENT = 8.64e15;

/**
 * Repairs the versions of a drawing, in place, and gives the current one. A drawing and its current
 * version were saved with the same lists, so one that is damaged here is still whole there.
 */
export function readVersions(
  drawing: StoredRecord,
  lists: readonly string[],
): StoredDrawing | undefined {
  const versions = drawingsWithIds(drawing.versions, "version");
  for (const version of versions) {
    if (text(version.label) === undefined) delete version.label;
    if (!isMoment(version.createdAt)) delete version.createdAt;
    // It once said what had become of an older version that was open.
    delete version.reopened;
  }
  drawing.versions = versions;

  const current =
    versions.find((version) => version.id === drawing.currentVersionId) ??
    versions.find((version) => lists.every((key) => isSameData(version[key], drawing[key])));
  if (!current) return undefined;
  drawing.currentVersionId = current.id;
  for (const key of lists) {
    if (!Array.isArray(drawing[key])) drawing[key] = current[key];
    else if (!Array.isArray(current[key])) current[key] = drawing[key];
  }
  for (const version of versions) {
    if (version !== current) for (const key of lists) version[key] ??= [];
  }
  return current;
}

function isMoment(value: unknown): boolean {
  return typeof value === "number" && Math.abs(value) <= LAST_MOMENT;
}

function isSameData(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
