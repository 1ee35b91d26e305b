import fs from "node:fs";
import path from "node:path";
import {
  createRequestRegistry,
  failureSentence,
  type RequestRegistry,
} from "../bridge/requestRegistry";
import type { DesktopShell } from "../desktop/desktopShell";
import type { FileSystem } from "../files/atomicWrites";
import { drainFileTasks } from "../files/fileTasks";
import { removeAbandonedFiles } from "../files/temporaryFiles";
import { createHelpSession } from "../help/helpWindow";
import { createHostState, type HostState } from "../hostState";
import { noteQuitRequest } from "../leaving/closeGuard";
import { buildMenu } from "../menu/applicationMenu";
import { registerExportRequests } from "../projects/exportRequests";
import { createFileVersions } from "../projects/fileVersions";
import { createWritablePaths, registerProjectRequests } from "../projects/projectRequests";
import { registerSheetOutputRequests } from "../sheetOutput/systemPrint";
import { registerPageViewRequests } from "../stores/pageViews";
import { registerRecentProjectRequests } from "../stores/recentProjects";
import { clearRecovery, recoveryFilePath, registerRecoveryRequests } from "../stores/recoveryCopy";
import { registerStandardSettingsRequests } from "../stores/standardSettings";
import { registerTitleBlockListRequests } from "../stores/titleBlockList";
import { pinUserDataFolder, userDataFault } from "../stores/userDataFolder";
import { registerUserLibraryRequests } from "../stores/userLibraryStore";
import { registerWhatsNewRequest } from "../stores/whatsNew";
import { createHostUpdates } from "../updates/hostUpdates";
import type { UpdateClient } from "../updates/updateClient";
import { createWindow, showMainWindow } from "../windows/mainWindow";
import { appUrlMatcher } from "../windows/pageAddresses";
import {
  createOpenFileQueue,
  isProjectFilePath,
  type OpenFileQueue,
  projectFileFromArgv,
  requestOpenFile,
} from "./openRequests";
import { buildStamp, launchedNewerBuild, offerQuitForNewerBuild } from "./secondLaunch";

export interface HostOptions {
  /** The folder of the built client */
  clientFolder: string;
  /**
   * The development server's address, or null in an ordinary run. A development copy runs beside an
   * installed one: it takes no lock and has no build stamp.
   */
  developmentServer: string | null;
  /** The platform's own update client, where it brings one */
  loadUpdateClient?: () => Promise<UpdateClient | null>;
  /** The address of the update service */
  updateService?: string;
}

/** Starts the program. */
export async function startHost(shell: DesktopShell, options: HostOptions): Promise<void> {
  try {
    await startInOrder(shell, options);
  } catch (error) {
    // Unseen, without a window, the process would hold the lock and let no other copy start.
    await tellFailedStart(shell, failureSentence(error, "The reason is unknown."));
    shell.life.quit();
  }
}

async function tellFailedStart(shell: DesktopShell, detail: string): Promise<void> {
  process.stderr.write(`Lumora could not start. ${detail}\n`);
  await shell.life.whenReady();
  const box = { message: "Lumora could not start.", detail, buttons: ["OK"] };
  await shell.dialogs.message(null, { ...box, defaultId: 0, cancelId: 0 }).catch(() => {});
}

/** The order of the steps matters: later ones rely on earlier ones. */
async function startInOrder(shell: DesktopShell, options: HostOptions): Promise<void> {
  const { developmentServer } = options;
  const clientAddress = developmentServer ?? shell.addressOfAppFile("index.html");
  const isAppPage = appUrlMatcher(
    developmentServer === null ? { entryPage: clientAddress } : { developmentServer },
    shell.platform,
  );
  const stamp =
    developmentServer === null ? buildStamp(path.join(options.clientFolder, "index.html")) : null;

  const state = createHostState();
  const openFiles = createOpenFileQueue();
  /** Null until the program has started; its first window comes by itself. */
  let openMainWindow: (() => void) | null = null;
  const presentMainWindow = () => {
    if (state.mainWindow) showMainWindow(state);
    else openMainWindow?.();
  };
  const openProject = (file: string) => {
    requestOpenFile(file, openFiles);
    presentMainWindow();
  };
  // Before anything is waited for: macOS tells once which project was double-clicked.
  shell.life.onOpenFile((file) => {
    if (isProjectFilePath(file)) openProject(file);
  });
  shell.life.onSecondLaunch(({ argv, workingFolder, data }) => {
    const project = projectFileFromArgv(argv, workingFolder);
    if (project) openProject(project);
    else presentMainWindow();
    if (launchedNewerBuild(stamp, data)) void offerQuitForNewerBuild(shell, state);
  });

  // The name comes before the folder, which a desktop would otherwise derive from another one.
  shell.setName("Lumora");
  const userData = pinUserDataFolder(shell.folders);

  const isOnlyCopy =
    developmentServer !== null ||
    (await shell.life.takeSingleInstanceLock(stamp === null ? undefined : { build: stamp }));
  if (!isOnlyCopy) {
    shell.life.quit();
    return;
  }
  const namedAtStart = projectFileFromArgv(shell.life.argv, process.cwd());
  // What was asked for meanwhile is newer.
  if (namedAtStart && openFiles.pending() === null) openProject(namedAtStart);

  for (const folder of ["", "libraries"]) {
    await removeAbandonedFiles(fs.promises, path.join(userData, folder)).catch(() => {});
  }

  const requests = createRequestRegistry({ shell, state, isAppPage });
  const help = createHelpSession({ shell, state, requests, developmentServer });

  shell.life.onBeforeQuit(() => noteQuitRequest(state));
  shell.life.onLastWindowClosed(() => {
    if (shell.platform !== "darwin") shell.life.quit();
  });
  // Without this, the removal of a discarded recovery copy could be cut off, and the work that the
  // user threw away would be offered again.
  shell.life.onExit(drainFileTasks);
  const removeRecoveryCopy = () => clearRecovery(fs, recoveryFilePath(userData));
  const updates = await createHostUpdates({
    shell,
    state,
    fs,
    userData,
    removeRecoveryCopy,
    loadUpdateClient: options.loadUpdateClient,
    updateService: options.updateService,
  });

  await shell.life.whenReady();
  const host = { requests, shell, state, fs, userData, openFiles };
  registerRequests(host);
  buildMenu(host, { openHelp: help.open, checkForUpdates: () => updates.check("menu") });
  openMainWindow = () => {
    createWindow({
      ...host,
      clientAddress,
      isAppPage,
      closeHelp: help.close,
      removeRecoveryCopy,
      markUpdateOpened: updates.markOpened,
    });
  };
  presentMainWindow();
  shell.life.onReopen(() => {
    if (!state.mainWindow) openMainWindow?.();
  });
  updates.check("startup");
  void tellIfNothingIsKept(shell, state, userData);
}

/** The program works without its folder, but its user must know what will be missing. */
async function tellIfNothingIsKept(
  shell: DesktopShell,
  state: HostState,
  userData: string,
): Promise<void> {
  const fault = userDataFault(fs, userData);
  if (!fault) return;
  const box = {
    message: "Lumora can't keep its settings and copies of unsaved work.",
    detail: `Save your projects often. The folder is “${userData}”. ${fault}`,
    buttons: ["OK"],
  };
  await shell.dialogs
    .message(state.mainWindow, { ...box, defaultId: 0, cancelId: 0 })
    .catch(() => {});
}

interface Host {
  requests: RequestRegistry;
  shell: DesktopShell;
  state: HostState;
  fs: FileSystem;
  userData: string;
  openFiles: OpenFileQueue;
}

function registerRequests(parts: Host): void {
  const host = {
    ...parts,
    writablePaths: createWritablePaths(parts.shell.platform),
    fileVersions: createFileVersions(parts.fs),
  };
  registerWhatsNewRequest(host);
  registerRecentProjectRequests(host);
  registerPageViewRequests(host);
  registerProjectRequests(host);
  registerStandardSettingsRequests(host);
  registerTitleBlockListRequests(host);
  registerExportRequests(host);
  registerSheetOutputRequests(host);
  registerUserLibraryRequests(host);
  registerRecoveryRequests(host);
}
