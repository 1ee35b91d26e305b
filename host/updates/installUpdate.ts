/*
 * Leads the running copy out into an update that is already verified, and keeps a status window on
 * screen while the program is gone. The order matters: first leaveForUpdate must agree, then the
 * window starts, and only then is the client told to install. One status handle is shared by both
 * methods, so a failed install can take the window away again before the program resumes.
 */
import type { spawn as nodeSpawn } from "node:child_process";
import path from "node:path";
import { fileURLToPath } from "node:url";
import type { FileSystem } from "../files/atomicWrites";
import { type LeavingParts, leaveForUpdate, resumeAfterFailedInstall } from "../leaving/closeGuard";
import {
  HELPER_FILE,
  type RelaunchStatusHandle,
  startRelaunchStatus,
  WINDOWS_HELPER_FILE,
} from "./relaunchStatus";
import type { UpdateClient } from "./updateClient";
import { macAppBundlePath, type OfferedUpdate } from "./verifyDownload";

interface InstallParts {
  leaving: LeavingParts;
  client: UpdateClient;
  fs: FileSystem;
  spawn: typeof nodeSpawn;
}

interface Installer {
  /** Quits into the installer of a verified version. False when the user stays after all. */
  quitAndInstall(offer: OfferedUpdate): Promise<boolean>;
  installFailed(): void;
}

export function createInstaller(parts: InstallParts): Installer {
  const { leaving, client } = parts;
  // Null both before the first attempt and when no window could start, so the install path has to
  // work without it. A second call that finds a handle keeps that window instead of opening
  // another.
  let status: RelaunchStatusHandle | null = null;

  function hideRelaunchStatus(): void {
    // The handle is forgotten before stop runs, so even a stop that throws leaves the way free for
    // a new window at the next attempt.
    const shown = status;
    status = null;
    try {
      shown?.stop();
    } catch {
      // Its files are temporary, and the window ends by itself.
    }
  }

  return {
    async quitAndInstall(offer) {
      if (!(await leaveForUpdate(leaving))) return false;
      status ??= showRelaunchStatus(offer, parts);
      // Only the Windows window writes the file that shown looks for, so waiting here would use up
      // the whole timeout of 20 seconds.
      if (leaving.shell.platform === "darwin") {
        client.quitAndInstall();
        return true;
      }
      // This window goes when the other one is there, so that the user is never left without.
      await status?.shown();
      // The answer of shown is not used: a window that failed or came too late delays the install
      // but does not prevent it.
      client.quitAndInstall(true, true);
      return true;
    },

    installFailed() {
      hideRelaunchStatus();
      resumeAfterFailedInstall(leaving);
    },
  };
}

function showRelaunchStatus(
  offer: OfferedUpdate,
  parts: InstallParts,
): RelaunchStatusHandle | null {
  const { platform, version, packaged, folders } = parts.leaving.shell;
  if (platform === "linux" || !packaged) return null;
  const isMac = platform === "darwin";
  const appPath = isMac ? macAppBundlePath(process.execPath) : process.execPath;
  // Without a path there is nothing for the window to reopen.
  if (!appPath) return null;
  const helper = isMac ? HELPER_FILE : WINDOWS_HELPER_FILE;
  try {
    return startRelaunchStatus({
      platform,
      version: offer.version,
      fromVersion: version,
      appPath,
      appPid: process.pid,
      bundleId: "com.kestrin",
      userData: folders.userData(),
      iconPath: isMac ? path.join(appPath, "Contents/Resources/icon.icns") : appPath,
      helperPath: fileURLToPath(new URL(helper, import.meta.url)),
      setupPath: offer.downloadedFile,
      systemRoot: process.env.SystemRoot,
      fs: parts.fs,
      spawn: parts.spawn,
      tmpdir: folders.temporary,
    });
  } catch {
    return null;
  }
}
