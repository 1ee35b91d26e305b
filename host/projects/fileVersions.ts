import { createHash } from "node:crypto";
import { resolve } from "node:path";
import type { FileSystem } from "../files/atomicWrites";
import { errorCode } from "../files/fileFailures";

/**
 * Which version of each project file this run has read or written last. A file in a shared folder
 * may have been saved by somebody else since.
 */
export interface FileVersions {
  note(path: string, mark: string): void;
  /** The mark of the known version, to be remembered across runs */
  markOf(path: string): string | null;
  /** Whether the file holds another version than the one that this run knows. */
  isChanged(path: string): Promise<boolean>;
  /** The user wants this file replaced although it is write-protected: asked once in each run. */
  overrule(path: string): void;
  isOverruled(path: string): boolean;
}

export function createFileVersions(fs: FileSystem): FileVersions {
  const marks = new Map<string, string>();
  const overruled = new Set<string>();
  return {
    note: (path, mark) => void marks.set(resolve(path), mark),
    markOf: (path) => marks.get(resolve(path)) ?? null,
    async isChanged(path) {
      const known = marks.get(resolve(path));
      if (!known) return false;
      const text = await textIfPresent(fs, path);
      // Who removed the file loses nothing when it comes back.
      return text !== null && markOfText(text) !== known;
    },
    overrule: (path) => void overruled.add(resolve(path)),
    isOverruled: (path) => overruled.has(resolve(path)),
  };
}

export async function textIfPresent(fs: FileSystem, path: string): Promise<string | null> {
  try {
    return await fs.promises.readFile(path, "utf8");
  } catch (error) {
    if (errorCode(error) === "ENOENT") return null;
    throw error;
  }
}

/** Of the content, not the time: servers and synchronised folders change times as they like. */
export const markOfText = (content: string) => createHash("sha256").update(content).digest("hex");
