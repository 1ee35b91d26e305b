import { createHash } from "node:crypto";
import { resolve } from "node:path";
import type { FileSystem } from "../files/atomicWrites";
import { errorCode } from "../files/fileFailures";

/**
 * Which version of each project file this run has read or written last. A file in a shared folder
 * may have been saved by somebody else since.
 */
export interface FileVersions {
  note(path: string, content: string): void;
  /** The mark of the known version, to be remembered across runs */
  markOf(path: string): string | null;
  recall(path: string, mark: string): void;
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
    note: (path, content) => void marks.set(resolve(path), markOfText(content)),
    markOf: (path) => marks.get(resolve(path)) ?? null,
    recall: (path, mark) => void marks.set(resolve(path), mark),
    async isChanged(path) {
      const known = marks.get(resolve(path));
      if (!known) return false;
      try {
        return markOfText(await fs.promises.readFile(path, "utf8")) !== known;
      } catch (error) {
        // Who removed the file loses nothing when it comes back.
        if (errorCode(error) === "ENOENT") return false;
        throw error;
      }
    },
    overrule: (path) => void overruled.add(resolve(path)),
    isOverruled: (path) => overruled.has(resolve(path)),
  };
}

/** Of the content, not the time: servers and synchronised folders change times as they like. */
const markOfText = (content: string) => createHash("sha256").update(content).digest("hex");
