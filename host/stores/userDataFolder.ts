import { join } from "node:path";
import type { DesktopFolders } from "../desktop/desktopShell";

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
