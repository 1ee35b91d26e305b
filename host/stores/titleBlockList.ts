import { join } from "node:path";
import type { TitleBlockLibraryFile } from "../../src/foundations/model/files/bridgeContract";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import { RefusedValue, type RequestRegistry } from "../bridge/requestRegistry";
import type { FileSystem } from "../files/atomicWrites";
import { atomicWriteFileSync, moveAside } from "../files/blockingWrites";
import { backupPathFor } from "../files/temporaryFiles";

const TITLE_BLOCK_LIBRARY_FILENAME = "title-blocks.json";
const TITLE_BLOCK_LIBRARY_VERSION = 1;
const MAX_TEMPLATES = 200;
const MAX_FILE_CHARS = 5_000_000;
const MAX_ID_CHARS = 120;

const titleBlockLibraryPath = (userData: string): string =>
  join(userData, TITLE_BLOCK_LIBRARY_FILENAME);

/**
 * The list of the user's own title blocks, or null when it is damaged. What a template draws is
 * checked by the page.
 */
export function acceptableTitleBlockLibrary(value: unknown): TitleBlockLibraryFile | null {
  if (!isRecord(value) || value.version !== TITLE_BLOCK_LIBRARY_VERSION) return null;
  const { templates } = value;
  if (!Array.isArray(templates) || templates.length > MAX_TEMPLATES) return null;
  const ids = new Set(templates.filter(isNamedTemplate).map((template) => template.id));
  // A template that is unnamed, or that repeats an id, leaves the set smaller than the list.
  if (ids.size < templates.length) return null;
  return { version: TITLE_BLOCK_LIBRARY_VERSION, templates };
}

/**
 * The stored list or, when that can't be understood, the good one before it. The next list is not
 * written over what a newer version, or somebody with an editor, may still read.
 */
export function readTitleBlockLibrary(fs: FileSystem, file: string): TitleBlockLibraryFile | null {
  for (const candidate of [file, backupPathFor(file)]) {
    try {
      const library = parseLibrary(fs.readFileSync(candidate, "utf8"));
      if (library) return library;
      if (candidate === file) moveAside(fs, file);
    } catch {
      // The backup may still be readable.
    }
  }
  return null;
}

export function writeTitleBlockLibrary(fs: FileSystem, file: string, value: unknown): void {
  const library = acceptableTitleBlockLibrary(value);
  if (!library) throw new RefusedValue("The title block list is not in the expected shape.");
  const body = `${JSON.stringify(library)}\n`;
  if (body.length > MAX_FILE_CHARS) {
    throw new RefusedValue("The title block list is too large to save.");
  }
  atomicWriteFileSync(fs, file, body, {
    keepAsBackup: (current) => parseLibrary(current) !== null,
  });
}

export function registerTitleBlockListRequests(host: {
  requests: RequestRegistry;
  fs: FileSystem;
  userData: string;
}): void {
  const { requests, fs } = host;
  const file = titleBlockLibraryPath(host.userData);
  requests.onRequest("ondrel:readTitleBlockLibrary", {
    answer: () => ({ ok: true, library: readTitleBlockLibrary(fs, file) }),
    refuse: (error) => ({ ok: false, library: null, error }),
    failure: "Could not read the title block list.",
  });
  requests.onRequest("ondrel:writeTitleBlockLibrary", {
    answer(library) {
      writeTitleBlockLibrary(fs, file, library);
      return { ok: true };
    },
    refuse: (error) => ({ ok: false, error }),
    failure: "Could not save the title block list.",
  });
}

function parseLibrary(content: string): TitleBlockLibraryFile | null {
  const text = content.trim();
  if (text.length > MAX_FILE_CHARS) return null;
  try {
    return acceptableTitleBlockLibrary(JSON.parse(text));
  } catch {
    return null;
  }
}

function isNamedTemplate(value: unknown): value is { id: string; name: string } {
  if (!isRecord(value)) return false;
  const { id, name } = value;
  const hasId = typeof id === "string" && id.length >= 1 && id.length <= MAX_ID_CHARS;
  return hasId && typeof name === "string" && name.trim() !== "";
}
