import type {
  LibraryBridge,
  UserLibraryContent,
} from "../../foundations/model/files/bridgeContract";
import { errorText } from "../../foundations/model/text/errorText";
import type { LibraryLayout } from "../model/userLibrary";
import { normalizedLayout } from "../model/userLibraryData";
import { postLibraryNotice } from "./libraryNotices";
import { libraryState, notifyLibraryChange, setLibraryState } from "./libraryState";

/**
 * Saves the user's libraries after each change: through the host in the desktop program, into the
 * page's storage in a plain browser. One write runs at a time, and the latest state always wins. A
 * failure is told once, until a write works again.
 */

type LibraryPart = "libraries" | "layout" | "icons";

/** Keys of the page's storage, one for each part */
export const browserLibraryKeys: Readonly<Record<LibraryPart, string>> = {
  libraries: "ondrel.userLibraries.v1",
  layout: "ondrel.libraryLayout.v1",
  icons: "ondrel.categoryIcons.v1",
};

interface SavingState {
  bridge: LibraryBridge | null;
  /** Place of the library file, as the host last told it */
  filePath: string | null;
  /** The file could not be read at the start: writing would destroy what it holds. */
  isBlocked: boolean;
  /** The last write failed, and the user has been told. */
  isFailing: boolean;
  pending: UserLibraryContent | null;
  inFlight: Promise<void> | null;
}

const notStarted: SavingState = {
  bridge: null,
  filePath: null,
  isBlocked: false,
  isFailing: false,
  pending: null,
  inFlight: null,
};
let saving: SavingState = { ...notStarted };

/** From now on the libraries are saved through this bridge; null means the page's storage. */
export function saveLibrariesThrough(bridge: LibraryBridge | null): void {
  saving = { ...notStarted, bridge };
}

export function rememberLibraryPath(path: string | null | undefined): void {
  if (path) saving.filePath = path;
}

/** Second line of a notice about the library file */
export function libraryPathLine(): string {
  return saving.filePath ? `\n${saving.filePath}` : "";
}

export function blockLibrarySaving(): void {
  saving.isBlocked = true;
}

/** For a failure that the caller tells the user about. */
export function markLibrarySaveFailing(): void {
  saving.isFailing = true;
}

export function userLibrarySnapshot(): UserLibraryContent {
  const { libraries, unreadable, layout, categoryIcons, migratedSources } = libraryState();
  return {
    libraries: [...libraries, ...unreadable],
    layout: { ...layout },
    categoryIcons: { ...categoryIcons },
    migratedSources: [...migratedSources],
  };
}

// ── Changing ─────────────────────────────────────────────────────────────────

/** Ends every change of the libraries. */
export function commitLibraries(): void {
  saveUserLibrary("libraries");
  notifyLibraryChange();
}

export function setLibraryLayout(layout: LibraryLayout): void {
  setLibraryState({ layout: normalizedLayout(layout) });
  saveUserLibrary("layout");
  notifyLibraryChange();
}

// ── Saving ───────────────────────────────────────────────────────────────────

/** The host always gets the whole store; the page's storage only the part that changed. */
export function saveUserLibrary(part: LibraryPart): void {
  if (saving.isBlocked) {
    tellFailure(
      `Library changes are not being saved, because the User Library file could not be read when Lumora opened:${libraryPathLine()}\n\nQuit and fix the problem with that file, or your changes will be lost.`,
    );
    return;
  }
  if (!saving.bridge) {
    writeBrowserLibraryPart(part);
    return;
  }
  saving.pending = userLibrarySnapshot();
  saving.inFlight ??= writePending(saving, saving.bridge);
}

function tellFailure(notice: string): void {
  if (saving.isFailing) return;
  saving.isFailing = true;
  postLibraryNotice(notice);
}

async function writePending(queue: SavingState, bridge: LibraryBridge): Promise<void> {
  while (queue.pending) {
    const data = queue.pending;
    queue.pending = null;
    const problem = await writeUserLibrary(bridge, data);
    // The library was opened anew meanwhile: its own queue speaks for it.
    if (queue !== saving) return;
    if (problem === null) {
      queue.isFailing = false;
    } else {
      tellFailure(
        `Your User Library could not be saved:${libraryPathLine()}\n\n${problem}\n\nYour library changes are still open in this window. They will be saved with your next library change. Do not quit until a save works, or the changes since then will be lost.`,
      );
    }
  }
  queue.inFlight = null;
}

/** Null when it was written, else the reason why not. */
export async function writeUserLibrary(
  bridge: LibraryBridge,
  data: UserLibraryContent,
): Promise<string | null> {
  try {
    const reply = await bridge.write(data);
    rememberLibraryPath(reply.path);
    return reply.ok ? null : reply.error || "The file could not be written.";
  } catch (error) {
    return errorText(error, String(error));
  }
}

/** Resolves when nothing is being written any more. */
export async function flushUserLibrary(): Promise<void> {
  while (saving.inFlight) await saving.inFlight;
}

export function userLibrarySaveState(): "saved" | "pending" | "failing" {
  if (saving.isFailing) return "failing";
  return saving.inFlight || saving.pending ? "pending" : "saved";
}

// ── In a plain browser ───────────────────────────────────────────────────────

/** The page's storage; null where there is none or the browser forbids it. */
export function browserStorage(): Storage | null {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}

export function writeBrowserLibraryPart(part: LibraryPart): void {
  const storage = browserStorage();
  if (!storage) return;
  const { libraries, layout, categoryIcons } = userLibrarySnapshot();
  const value = { libraries, layout, icons: categoryIcons }[part];
  try {
    storage.setItem(browserLibraryKeys[part], JSON.stringify(value));
    saving.isFailing = false;
  } catch (error) {
    tellFailure(
      `Your User Library could not be saved in this browser's storage. Recent library changes will be lost when this page closes.\n${errorText(error, String(error))}`,
    );
  }
}
