import { spawn as nodeSpawn } from "node:child_process";
import path from "node:path";
import type { FileSystem } from "../files/atomicWrites";
import type { LeavingParts } from "../leaving/closeGuard";
import { openCheckingPopup } from "./checkingPopup";
import { createFeedClient } from "./feedClient";
import { createInstaller } from "./installUpdate";
import { markRelaunchOpened } from "./relaunchStatus";
import { createUpdateChecker } from "./updateChecker";
import { loadAutoUpdater, type UpdateClient } from "./updateClient";
import { showUpdateDialog } from "./updateDialogs";
import { askUpdateService, machineIdPath, readOrCreateMachineId } from "./updateService";
import { verifyDownloadedUpdate } from "./verifyDownload";

interface UpdateParts extends LeavingParts {
  fs: FileSystem;
  userData: string;
  /** The platform's update client; without one, the program brings its own where it can install. */
  loadUpdateClient?: () => Promise<UpdateClient | null>;
  /** Its address; a program that was built without one asks nobody. */
  updateService?: string;
  /** Starts setup program and status window */
  spawn?: typeof nodeSpawn;
}

/** What the rest of the host needs of updating. */
interface HostUpdates {
  check(source: "startup" | "menu"): void;
  /** This copy's window can be seen: the status window of the copy before it may close. */
  markOpened(): void;
}

/** Puts updating together for the running copy. */
export async function createHostUpdates(parts: UpdateParts): Promise<HostUpdates> {
  const { shell, fs, userData, spawn = nodeSpawn } = parts;
  const target = { platform: shell.platform, arch: process.arch };
  const updater = await loadAutoUpdater(parts.loadUpdateClient ?? (async () => ownClient(parts)));
  const installer = updater && createInstaller({ client: updater, fs, spawn, leaving: parts });
  const checker = createUpdateChecker({
    ...target,
    updater,
    packaged: shell.packaged,
    askService: async () => {
      if (!parts.updateService) return { decision: "deny" };
      return askUpdateService({
        fetchImpl: fetch,
        serviceUrl: parts.updateService,
        machineId: readOrCreateMachineId(fs, machineIdPath(userData)),
        version: shell.version,
      });
    },
    verifyDownload: (offer) =>
      verifyDownloadedUpdate(offer, { ...target, execPath: process.execPath }),
    showDialog: (dialog) => showUpdateDialog(parts, dialog),
    showWaiting: (progress) => openCheckingPopup(parts, progress),
    quitAndInstall: async (offer) => (await installer?.quitAndInstall(offer)) ?? false,
    installFailed: () => installer?.installFailed(),
  });

  return {
    check: (source) => checker.check(source),
    markOpened() {
      if (!shell.packaged) return;
      try {
        markRelaunchOpened({ fs, userData, version: shell.version, now: Date.now() });
      } catch {
        // The status window then ends by its own clock.
      }
    },
  };
}

/**
 * It installs by running a setup program, so other installed copies cannot use it. A copy that is
 * not installed never gets that far, and tells the user so.
 */
function ownClient({ shell, userData, spawn = nodeSpawn }: UpdateParts): UpdateClient | null {
  if (shell.packaged && shell.platform !== "win32") return null;
  return createFeedClient({
    target: { platform: shell.platform, arch: process.arch },
    version: shell.version,
    cacheFolder: path.join(userData, "Update download"),
    spawn,
    quit: () => shell.life.quit(),
  });
}
