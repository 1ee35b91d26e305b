import type {
  LibraryBridge,
  UserLibraryContent,
  UserLibraryReadReply,
} from "../../foundations/model/files/bridgeContract";
import { isRecord } from "../../foundations/model/files/unknownValues";
import { errorText } from "../../foundations/model/text/errorText";
import { libraryBridge } from "../../foundations/services/desktopBridge";
import { tryPictures } from "../../foundations/services/pictureTrial";
import {
  cleanUserLibraryData,
  emptyUserLibraryData,
  mergeUserLibraryData,
  sameUserLibraryData,
  unreadableLibraryText,
} from "../model/userLibraryData";
import { postLibraryNotice } from "./libraryNotices";
import { libraryState, notifyLibraryChange, setLibraryState } from "./libraryState";
import { newLibraryLocalId } from "./userLibraryEditing";
import {
  blockLibrarySaving,
  browserLibraryKeys,
  browserStorage,
  libraryPathLine,
  markLibrarySaveFailing,
  rememberLibraryPath,
  saveLibrariesThrough,
  saveUserLibrary,
  userLibrarySnapshot,
  writeBrowserLibraryPart,
  writeUserLibrary,
} from "./userLibrarySaving";

/**
 * Fills the user's libraries before the window's first picture. Older versions kept them in the
 * page's storage; what is found there moves into the library file, once for each page address, and
 * leaves the storage only when the file was read back and is right.
 */

interface OpenOptions {
  bridge?: LibraryBridge | null;
  storage?: Storage | null;
  /** Address of the page: names the libraries of its storage */
  source?: string;
}

/** Problems become notices; nothing of the old data is ever written over before it was kept. */
export async function openUserLibrary({
  bridge = libraryBridge(),
  storage = browserStorage(),
  source = globalThis.location?.origin || "unknown",
}: OpenOptions = {}): Promise<void> {
  if (!bridge) return;
  saveLibrariesThrough(bridge);
  try {
    await openThrough(bridge, { storage, source });
  } catch (error) {
    stopSaving(unreadNotice(errorText(error, String(error))));
  }
  tellUnreadable();
}

function unreadNotice(reason: string): string {
  return `The User Library file could not be read:${libraryPathLine()}\n\n${reason}\n\nLibrary changes will not be saved until Lumora can read it.`;
}

/** A library that can't be read is saved as it was, but its user misses it in the panels. */
function tellUnreadable(): void {
  const { unreadable } = libraryState();
  if (unreadable.length === 0) return;
  const reasons = unreadable.map(unreadableLibraryText).join("\n");
  postLibraryNotice(
    `${reasons}\n\nNothing is lost: the User Library file keeps all of it.${libraryPathLine()}`,
  );
}

async function openThrough(
  bridge: LibraryBridge,
  { storage, source }: { storage: Storage | null; source: string },
): Promise<void> {
  const reply = await readStore(bridge);
  const browserCopy = readBrowserLibraryCopy(storage);
  if (!reply.ok) {
    if (browserCopy) installLibraries(browserCopy.data);
    stopSaving(unreadNotice(reply.error || "Unknown error."));
    return;
  }
  if (reply.notice) postLibraryNotice(reply.notice);

  const stored = reply.data ?? emptyUserLibraryData();
  // Reading brings old text sizes up to date in place, so the old copy is written down before.
  const oldLibraries = JSON.stringify(stored.libraries, null, 2);
  const { changed, convertedV1 } = installLibraries(stored);
  if (convertedV1 && !(await isBackedUp(bridge, "lmlib-1", oldLibraries))) {
    stopSaving(
      `Your User Library was opened in library format 2, but the old copy could not be backed up:${libraryPathLine()}\n\nLibrary changes will not be saved until it can be, so the file on disk stays as it was.`,
    );
    return;
  }

  if (!browserCopy || libraryState().migratedSources.includes(source)) {
    notifyLibraryChange();
    if (changed) saveUserLibrary("libraries");
    return;
  }

  installLibraries(mergedWithBrowserCopy(browserCopy.data, source));
  notifyLibraryChange();
  const problem = await moveIntoFile(bridge);
  if (problem !== null) {
    markLibrarySaveFailing();
    postLibraryNotice(
      `Your User Library could not be moved into its file:${libraryPathLine()}\n\n${problem}\n\nThe library is open and the old copy inside the app was kept, so nothing was lost. Lumora will try again on the next library change.`,
    );
    return;
  }
  if (await isBackedUp(bridge, source, browserCopy.rawText)) removeBrowserCopy(storage);
}

function stopSaving(notice: string): void {
  blockLibrarySaving();
  notifyLibraryChange();
  postLibraryNotice(notice);
}

/** Makes stored data the libraries of this window. Views hear of it through their listeners. */
function installLibraries(data: UserLibraryContent) {
  const { state, changed, convertedV1 } = cleanUserLibraryData(data);
  void tryPictures(state.libraries);
  setLibraryState(state);
  return { changed, convertedV1 };
}

async function readStore(bridge: LibraryBridge): Promise<UserLibraryReadReply> {
  try {
    const reply = await bridge.read();
    rememberLibraryPath(reply.path);
    return reply;
  } catch (error) {
    return { ok: false, data: null, path: null, error: errorText(error, String(error)) };
  }
}

async function isBackedUp(bridge: LibraryBridge, source: string, text: string): Promise<boolean> {
  try {
    return (await bridge.backupLegacy(source, text)).ok;
  } catch {
    return false;
  }
}

function mergedWithBrowserCopy(copy: UserLibraryContent, source: string): UserLibraryContent {
  const merged = mergeUserLibraryData(userLibrarySnapshot(), copy, newLibraryLocalId);
  return { ...merged, migratedSources: [...merged.migratedSources, source] };
}

/** Null when the file holds exactly what was written, else the reason why not. */
async function moveIntoFile(bridge: LibraryBridge): Promise<string | null> {
  const snapshot = userLibrarySnapshot();
  const problem = await writeUserLibrary(bridge, snapshot);
  if (problem !== null) return problem;
  const reply = await readStore(bridge);
  if (reply.ok && sameUserLibraryData(reply.data, snapshot)) return null;
  return reply.error || "The saved file did not match the library.";
}

// ── The page's storage ───────────────────────────────────────────────────────

const parts = ["libraries", "layout", "icons"] as const;
const oldFormatKey = "ondrel.userLibraries.lmlib1-backup";

interface BrowserLibraryCopy {
  data: UserLibraryContent;
  /** The texts as they were stored, by key */
  rawText: string;
}

function readBrowserLibraryCopy(storage: Storage | null): BrowserLibraryCopy | null {
  const texts = new Map<string, string>();
  try {
    for (const part of parts) {
      const text = storage?.getItem(browserLibraryKeys[part]);
      if (text) texts.set(browserLibraryKeys[part], text);
    }
  } catch {
    return null;
  }
  if (texts.size === 0) return null;

  const [libraries, layout, icons] = parts.map((part) =>
    parsed(texts.get(browserLibraryKeys[part])),
  );
  return {
    data: {
      libraries: Array.isArray(libraries) ? libraries : [],
      layout: isRecord(layout) ? layout : null,
      categoryIcons: isRecord(icons) ? icons : null,
      migratedSources: [],
    },
    rawText: JSON.stringify(Object.fromEntries(texts)),
  };
}

function parsed(text: string | undefined): unknown {
  try {
    return text === undefined ? undefined : JSON.parse(text);
  } catch {
    return undefined;
  }
}

function removeBrowserCopy(storage: Storage | null): void {
  for (const part of parts) {
    try {
      storage?.removeItem(browserLibraryKeys[part]);
    } catch {
      // The file names this page among those that have moved, so the copy does no harm.
    }
  }
}

/** For a page without the host: its own storage is the store. */
export function openBrowserUserLibrary(): void {
  if (libraryBridge()) return;
  const storage = browserStorage();
  const copy = readBrowserLibraryCopy(storage);
  if (!storage || !copy) return;
  try {
    openBrowserCopy(storage, copy);
  } catch (error) {
    stopSaving(
      `The User Library in this browser’s storage could not be read.\n\n${errorText(error, String(error))}\n\nLibrary changes will not be saved until Lumora can read it.`,
    );
  }
  tellUnreadable();
}

function openBrowserCopy(storage: Storage, copy: BrowserLibraryCopy): void {
  const oldLibraries = JSON.stringify(copy.data.libraries);
  const { changed, convertedV1 } = installLibraries(copy.data);
  if (convertedV1) {
    try {
      if (storage.getItem(oldFormatKey) === null) storage.setItem(oldFormatKey, oldLibraries);
    } catch {
      postLibraryNotice(
        "Your User Library was converted to library format 2, but the old copy could not be kept in this browser. Changes are not saved until a library change works.",
      );
      return;
    }
  }
  if (changed) for (const part of parts) writeBrowserLibraryPart(part);
}
