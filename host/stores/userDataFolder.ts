import { join } from "node:path";
import { failureSentence } from "../bridge/requestRegistry";
import type { DesktopFolders } from "../desktop/desktopShell";
import type { FileSystem } from "../files/atomicWrites";
import { replaceFileUnflushed } from "../files/blockingWrites";

/**
 * Fixes the folder that holds every settings and list file of the program, and returns it. It runs
 * before anything reads the folder, so that a development copy and the installed program share it.
 * A folder named on the command line is used as it stands.
 */
export function pinUserDataFolder(folders: DesktopFolders): string {
  const folder = folders.userDataSwitch ?? join(folders.appData, "Lumora");
  folders.pinUserData(folder);
  return folder;
}

/** A small list takes more than this; an empty file fits on a full disk. */
const PROBE = " ".repeat(10_000);

/** Why nothing can be kept in the folder, as a sentence for the user, or null when all is well. */
export function userDataFault(fs: FileSystem, folder: string): string | null {
  const probe = join(folder, "write-test");
  try {
    replaceFileUnflushed(fs, probe, PROBE);
    fs.rmSync(probe);
    return null;
  } catch (error) {
    return failureSentence(error, "The reason is unknown.");
  }
}
