import { basename, extname } from "node:path";
import type { DesktopShell, DesktopWindow } from "../desktop/desktopShell";
import { type FileSystem, isPresent, isWriteProtected, permissionsOf } from "../files/atomicWrites";
import type { HostState } from "../hostState";
import type { FileVersions } from "./fileVersions";

interface AskingHost {
  shell: DesktopShell;
  state: HostState;
  fs: FileSystem;
}

/** The window over which a dialog opens. */
export function dialogParent(host: Pick<AskingHost, "shell" | "state">): DesktopWindow | null {
  const focused = host.shell.focusedWindow();
  if (focused) return focused;
  const main = host.state.mainWindow;
  return main?.isGone() ? null : main;
}

/**
 * The save dialog asks before it returns an existing file, but only about the name that the user
 * gave. When the host has completed that name and a file of the full name exists, it asks here.
 */
export async function mayReplace(
  host: AskingHost,
  { chosen, path }: { chosen: string; path: string },
): Promise<boolean> {
  if (path === chosen || !host.fs.existsSync(path)) return true;
  const pressed = await host.shell.dialogs.message(dialogParent(host), {
    message: `“${basename(path)}” already exists. Do you want to replace it?`,
    detail: "Replacing it overwrites what the file holds now.",
    buttons: ["Replace", "Cancel"],
    defaultId: 1,
    cancelId: 1,
  });
  return pressed === 0;
}

/**
 * Where a plain Save writes: to the project's own file, unless that would cost somebody else's work
 * or is forbidden. Then the user says, and may keep both. Null when the user calls the save off.
 */
export async function placeOfSave(
  host: AskingHost & { fileVersions: FileVersions },
  path: string,
): Promise<string | null> {
  const doubt = await doubtAbout(host, path);
  if (!doubt) return path;
  const pressed = await host.shell.dialogs.message(dialogParent(host), {
    ...doubt,
    buttons: ["Keep Both", "Replace", "Cancel"],
    defaultId: 0,
    cancelId: 2,
  });
  if (pressed === 0) return freeCopyPath(host.fs, path);
  if (pressed !== 1) return null;
  host.fileVersions.overrule(path);
  return path;
}

async function doubtAbout(
  { fs, fileVersions }: Pick<AskingHost, "fs"> & { fileVersions: FileVersions },
  path: string,
): Promise<{ message: string; detail: string } | null> {
  const keepBoth = "Keep both, and your work is saved under a new name beside it.";
  if (await fileVersions.isChanged(path)) {
    return {
      message: `“${basename(path)}” was changed elsewhere since you opened it.`,
      detail: `${keepBoth} Replace it, and those changes are lost.`,
    };
  }
  const permissions = await permissionsOf(fs.promises, path);
  if (permissions === undefined || !isWriteProtected(permissions)) return null;
  if (fileVersions.isOverruled(path)) return null;
  return { message: `“${basename(path)}” is write-protected.`, detail: keepBoth };
}

/** "Hall copy.lumo", "Hall copy 2.lumo" and so on: the first that is free */
async function freeCopyPath(fs: FileSystem, path: string): Promise<string> {
  const ending = extname(path);
  const start = path.slice(0, path.length - ending.length);
  for (let number = 1; ; number += 1) {
    const copy = `${start} copy${number > 1 ? ` ${number}` : ""}${ending}`;
    if (!(await isPresent(fs.promises, copy))) return copy;
  }
}
