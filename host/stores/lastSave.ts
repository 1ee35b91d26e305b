import { join } from "node:path";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import type { FileSystem } from "../files/atomicWrites";
import { replaceFileUnflushed } from "../files/blockingWrites";

/**
 * What this program saved last. It is noted before the project file is written: should the program
 * end before it has removed the recovery copy, the next start knows by it that the work is saved.
 */
export interface LastSave {
  path: string;
  /** Of the content: see `FileVersions` */
  mark: string;
  /** The saving time in the content */
  savedAt: string | null;
}

const lastSavePath = (userData: string) => join(userData, "Recovery", "last-save.json");

export function noteLastSave(fs: FileSystem, userData: string, save: LastSave): void {
  try {
    replaceFileUnflushed(fs, lastSavePath(userData), JSON.stringify(save), { mode: 0o600 });
  } catch {
    // Then the next start asks, though it needn't.
  }
}

export function forgetLastSave(fs: FileSystem, userData: string): Promise<void> {
  return fs.promises.rm(lastSavePath(userData), { force: true });
}

export async function readLastSave(fs: FileSystem, userData: string): Promise<LastSave | null> {
  try {
    const stored: unknown = JSON.parse(await fs.promises.readFile(lastSavePath(userData), "utf8"));
    if (!isRecord(stored) || typeof stored.path !== "string") return null;
    return stored as unknown as LastSave;
  } catch {
    return null;
  }
}

/** Stands at the beginning of a project's text. */
export function savingTime(projectText: string): string | null {
  return /"savedAt":\s*"([^"]+)"/.exec(projectText.slice(0, 500))?.[1] ?? null;
}
