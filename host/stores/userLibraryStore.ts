/*
 * Stores the user's libraries in one JSON file with a backup beside it, and keeps untouched copies
 * of older library data in a subfolder. The same envelope check guards reading, writing and the
 * choice of a backup, so all three agree on what a good store is. Reading can change the disk: a
 * file that fails the check is moved aside, which also keeps the next write from replacing it. The
 * read and write requests catch their own errors, so that their replies can name the file
 * concerned.
 */
import { join } from "node:path";
import type { UserLibraryStoreFile } from "../../src/foundations/model/files/bridgeContract";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import { failureSentence, RefusedValue, type RequestRegistry } from "../bridge/requestRegistry";
import type { FileSystem } from "../files/atomicWrites";
import {
  atomicWriteFileSync,
  moveAside,
  readTextIfPresent,
  timeStamp,
} from "../files/blockingWrites";
import { backupPathFor } from "../files/temporaryFiles";

const USER_LIBRARY_DIRNAME = "libraries";
const USER_LIBRARY_FILENAME = "user-libraries.json";
const USER_LIBRARY_FORMAT = "lumora-user-libraries";
const USER_LIBRARY_VERSION = 1;
/**
 * A limit on characters, not bytes: 268,435,456 of them. It applies to the store and to the copies
 * of older data.
 */
const MAX_FILE_CHARS = 256 * 1024 * 1024;

export const userLibraryPath = (userData: string): string =>
  join(userData, USER_LIBRARY_DIRNAME, USER_LIBRARY_FILENAME);

/**
 * The user's libraries. A file that can't be understood is moved aside, never written over, and the
 * copy before it is opened in its place; the notice says where the damaged file went.
 */
export function readUserLibraryStore(
  fs: FileSystem,
  file: string,
  now: () => Date = () => new Date(),
): { data: UserLibraryStoreFile | null; path: string; notice?: string } {
  // Null means that there is no file, while empty text means a file without content. The
  // difference decides below whether something must be moved aside and reported.
  const text = readTextIfPresent(fs, file);
  const stored = parseStore(text);
  if (stored) return { data: stored, path: file };

  const data = parseStore(readTextIfPresent(fs, backupPathFor(file)));
  // With no main file there is nothing to keep or report, so the backup, if good, opens without a
  // notice.
  if (text === null) return { data, path: file };
  // This happens even when the backup is unusable too, because the damaged file may then be the
  // only copy left. An error here leaves the function, and the request answers with ok false.
  const keptAt = moveAside(fs, file, now());
  const outcome = data
    ? "The User Library file could not be read, so the backup copy was opened instead."
    : "The User Library file could not be read and there was no good backup.";
  const notice = [outcome, "The unreadable file was kept at:", keptAt].join("\n");
  return { data, path: file, notice };
}

/** Writes the whole store. The file before it becomes the backup, provided that it is good. */
export function writeUserLibraryStore(fs: FileSystem, file: string, value: unknown): void {
  const store = acceptableUserLibraryStore(value);
  if (!store) throw new RefusedValue("The User Library data is not in the expected shape.");
  const body = `${JSON.stringify(store)}\n`;
  if (body.length > MAX_FILE_CHARS) {
    throw new RefusedValue("The User Library is too large to save.");
  }
  // The test looks at the file about to be replaced. If that is damaged, the backup from before
  // remains.
  atomicWriteFileSync(fs, file, body, {
    keepAsBackup: (current) => parseStore(current) !== null,
  });
}

/** Keeps older library data as it was, before the page moves it into the store. */
export function writeMigrationBackup(
  fs: FileSystem,
  userData: string,
  copy: { source: unknown; text: unknown; now?: () => Date },
): string {
  const { source, text, now = () => new Date() } = copy;
  // Only the type and the length are checked. The text is not parsed, so even damaged old data is
  // kept exactly as it came.
  if (typeof text !== "string" || text.length > MAX_FILE_CHARS) {
    throw new RefusedValue("The old library data could not be backed up.");
  }
  const name = source === "lmlib-1" ? source : `localstorage-${fileNamePart(source)}`;
  const folder = join(userData, USER_LIBRARY_DIRNAME, "migrated");
  // The time in the name keeps a repeated backup of one source from replacing the earlier one,
  // unless both fall on the same stamp.
  const path = join(folder, `${name}-${timeStamp(now())}.json`);
  atomicWriteFileSync(fs, path, text);
  return path;
}

export function registerUserLibraryRequests(host: {
  requests: RequestRegistry;
  fs: FileSystem;
  userData: string;
}): void {
  const { requests, fs, userData } = host;
  const path = userLibraryPath(userData);
  requests.onRequest("ondrel:readUserLibraries", {
    answer() {
      try {
        // The spread passes on data, path and, if there is one, the notice. Opening the backup is
        // thus a success with a notice, not an error.
        return { ok: true, ...readUserLibraryStore(fs, path) };
      } catch (error) {
        // The user is told which file is in the way; a foreign page is not.
        const sentence = failureSentence(error, "Could not read the User Library.");
        return { ok: false, data: null, path, error: sentence };
      }
    },
    refuse: (error) => ({ ok: false, data: null, path: null, error }),
  });
  requests.onRequest("ondrel:writeUserLibraries", {
    answer(store) {
      try {
        // A refused value and a failed disk write both end in the catch below, so either reply
        // holds the path and a sentence.
        writeUserLibraryStore(fs, path, store);
        return { ok: true, path };
      } catch (error) {
        const sentence = failureSentence(error, "Could not save the User Library.");
        return { ok: false, path, error: sentence };
      }
    },
    refuse: (error) => ({ ok: false, path: null, error }),
  });
  requests.onRequest("ondrel:backupLegacyUserLibraries", {
    // Errors are not caught here but left to the registry, so unlike the two requests above, a
    // failed backup is answered with path null.
    answer: (source, text) => ({
      ok: true,
      path: writeMigrationBackup(fs, userData, { source, text }),
    }),
    refuse: (error) => ({ ok: false, path: null, error }),
    failure: "Could not back up the old library data.",
  });
}

/** The envelope, completed. What the libraries hold is checked by the page. */
function acceptableUserLibraryStore(value: unknown): UserLibraryStoreFile | null {
  if (!isRecord(value) || !Array.isArray(value.libraries)) return null;
  // The defaults stand in for missing fields only. Any other value, such as a text for the layout,
  // fails the checks below and refuses the whole store.
  const { libraries, layout = null, categoryIcons = null, migratedSources } = value;
  if (layout !== null && !isRecord(layout)) return null;
  if (categoryIcons !== null && !isRecord(categoryIcons)) return null;
  // Callers may leave out the format and the version, since both are filled in here. Unknown
  // fields are dropped.
  return {
    format: USER_LIBRARY_FORMAT,
    version: USER_LIBRARY_VERSION,
    libraries,
    layout,
    categoryIcons,
    migratedSources: Array.isArray(migratedSources)
      ? migratedSources.filter((source) => typeof source === "string")
      : [],
  };
}

function parseStore(text: string | null): UserLibraryStoreFile | null {
  // Missing, oversized, broken and misshapen text all give null, so callers that must tell a
  // missing file from a damaged one have to look at the text itself.
  if (text === null || text.length > MAX_FILE_CHARS) return null;
  try {
    return acceptableUserLibraryStore(JSON.parse(text));
  } catch {
    return null;
  }
}

function fileNamePart(source: unknown): string {
  // Each run of other characters becomes one dash, dashes at the ends go, and the rest is cut to
  // 60 characters. Slashes never survive, so the result stays a single name.
  const safe = String(source ?? "")
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, 60);
  // Null, or a source made up only of replaced characters such as "://", leaves nothing, and the
  // file name still needs a word.
  return safe || "source";
}
