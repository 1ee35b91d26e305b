import nodePath from "node:path";
import type { BridgeResult, OpenResult } from "../../src/foundations/model/files/bridgeContract";
import {
  isProjectFileName,
  withProjectExtension,
} from "../../src/foundations/model/files/projectFileNames";
import { recordOf } from "../../src/foundations/model/files/unknownValues";
import { type RequestRegistry, textOrEmpty } from "../bridge/requestRegistry";
import type { DesktopPlatform, DesktopShell } from "../desktop/desktopShell";
import { atomicWriteFile, type FileSystem } from "../files/atomicWrites";
import { errorCode } from "../files/fileFailures";
import { queueFileTask } from "../files/fileTasks";
import type { HostState } from "../hostState";
import { type FileVersions, markOfText } from "./fileVersions";
import { dialogParent, mayReplace, placeOfSave } from "./replacingFiles";

interface ProjectHost {
  requests: RequestRegistry;
  shell: DesktopShell;
  state: HostState;
  fs: FileSystem;
  writablePaths: WritablePaths;
  fileVersions: FileVersions;
  /** Holds the projects that the desktop asks to open until a page listens. */
  openFiles: { attach(deliver: (path: string) => void): void };
}

/** Opens and saves project files for the page. Their text passes through unread. */
export function registerProjectRequests(host: ProjectHost): void {
  const { requests, shell } = host;
  requests.onRequest("ondrel:appInfo", {
    answer: () => ({
      version: shell.version,
      platform: shell.platform,
      home: shell.folders.home,
    }),
    refuse: () => ({ version: "", platform: shell.platform, home: "" }),
  });
  requests.onRequest("ondrel:openProjectAt", {
    answer: (path) => openProjectAt(host, path),
    refuse: openFailure,
    failure: "Could not read the file.",
  });
  requests.onRequest("ondrel:openProject", {
    answer: () => chooseAndOpenProject(host),
    refuse: openFailure,
    failure: "Could not read the file.",
  });
  requests.onRequest("ondrel:saveProject", {
    answer: (request) => saveProject(host, request),
    refuse: saveFailure,
    failure: "Could not save the file.",
  });
  requests.onRequest("ondrel:saveProjectAs", {
    answer: (request) => saveProjectAs(host, request),
    refuse: saveFailure,
    failure: "Could not save the file.",
  });
  requests.onMessage("ondrel:openFileReady", ({ page }) => {
    host.openFiles.attach((path) => page.send("ondrel:openFile", path));
  });
}

/**
 * Where a project may be saved without asking: at the paths that the user opened, chose in Save As
 * or restored during this run. The set only grows.
 */
export interface WritablePaths {
  /** Admits a path and the path that saving it writes to; those differ for an old `.krn` file. */
  allow(path: unknown): void;
  canSave(path: unknown): path is string;
  /**
   * Whether the path itself was admitted, and not only an old file beside it. What stands there
   * otherwise is a file that the user hasn't seen in this run.
   */
  isKnown(path: string): boolean;
  /** Where to suggest saving a file that has only a name: beside the project admitted last. */
  besideLast(name: string): string;
}

export function createWritablePaths(platform: DesktopPlatform): WritablePaths {
  const rules = platform === "win32" ? nodePath.win32 : nodePath.posix;
  const known = new Set<string>();
  const besideKnown = new Set<string>();
  let lastFolder = "";
  const isUsable = (path: unknown): path is string =>
    typeof path === "string" && rules.isAbsolute(path);
  /** The usual file systems of Windows and macOS ignore case. */
  const keyOf = (path: string) => {
    const absolute = rules.resolve(path);
    return platform === "linux" ? absolute : absolute.toLowerCase();
  };

  return {
    allow(path) {
      if (!isUsable(path)) return;
      lastFolder = rules.dirname(path);
      known.add(keyOf(path));
      besideKnown.add(keyOf(withProjectExtension(path)));
    },
    canSave(path): path is string {
      if (!isUsable(path) || !/\.lumo$/i.test(path)) return false;
      const key = keyOf(path);
      return known.has(key) || besideKnown.has(key);
    },
    isKnown: (path) => known.has(keyOf(path)),
    besideLast: (name) => (rules.isAbsolute(name) ? name : rules.join(lastFolder, name)),
  };
}

/** The text fields that a page sent with a save; what is missing or no text takes its default. */
export function readSaveRequest(
  request: unknown,
  defaults: { title: string; defaultPath: string },
): { content: string; title: string; defaultPath: string } {
  const { content, title, defaultPath } = recordOf(request);
  return {
    content: textOrEmpty(content),
    title: textOrEmpty(title) || defaults.title,
    defaultPath: textOrEmpty(defaultPath) || defaults.defaultPath,
  };
}

async function openProjectAt(host: ProjectHost, path: unknown): Promise<OpenResult> {
  if (typeof path !== "string" || !nodePath.isAbsolute(path) || !isProjectFileName(path)) {
    return {
      ...openFailure("Open a .lumo drawing, or an older .krn."),
      code: "not-project",
    };
  }
  try {
    return await readProject(host, path);
  } catch (error) {
    if (errorCode(error) !== "ENOENT") throw error;
    return { ...openFailure("That drawing is not on this computer."), code: "missing" };
  }
}

async function chooseAndOpenProject(host: ProjectHost): Promise<OpenResult> {
  const path = await host.shell.dialogs.openFile(dialogParent(host), {
    title: "Open",
    filters: [
      { name: "Lumora project", extensions: ["lumo", "krn"] },
      { name: "All files", extensions: ["*"] },
    ],
  });
  if (!path) return { ok: true, canceled: true, path: null, content: null };
  return readProject(host, path);
}

async function readProject(host: ProjectHost, path: string): Promise<OpenResult> {
  const content = await host.fs.promises.readFile(path, "utf8");
  host.writablePaths.allow(path);
  host.fileVersions.note(path, markOfText(content));
  return { ok: true, canceled: false, path, content };
}

async function saveProject(host: ProjectHost, request: unknown): Promise<BridgeResult> {
  const { path, content } = recordOf(request);
  if (typeof path !== "string" || path === "") return saveFailure("No file path provided.");
  const { writablePaths, fs } = host;
  // Saving an old file must not replace a newer one that already stands beside it.
  if (!writablePaths.canSave(path) || (!writablePaths.isKnown(path) && fs.existsSync(path))) {
    return saveElsewhere();
  }
  // Before the write: a second save may arrive while this one is finishing.
  writablePaths.allow(path);
  try {
    // In turn, with its question: the second save finds the file as the first has left it.
    return await inTurn(path, async () => {
      const place = await placeOfSave(host, path);
      if (!place) return CANCELED;
      return writeProject(host, place, textOrEmpty(content), { makeFolder: false });
    });
  } catch (error) {
    // The folder was moved, or stood on a drive or share that is no longer there. Made anew, it
    // would take the project to a place where nobody looks for it.
    if (errorCode(error) === "ENOENT") return saveElsewhere();
    throw error;
  }
}

async function writeProject(
  { fs, writablePaths, fileVersions }: ProjectHost,
  path: string,
  content: string,
  options: { makeFolder?: boolean } = {},
): Promise<BridgeResult> {
  await atomicWriteFile(fs, path, content, { backup: true, ...options });
  writablePaths.allow(path);
  fileVersions.note(path, markOfText(content));
  return { ok: true, canceled: false, path };
}

/** On this answer, the page asks the user for a place. */
function saveElsewhere(): BridgeResult {
  return {
    ...saveFailure("Choose where to save this project with Save As."),
    code: "not-allowed",
  };
}

async function saveProjectAs(host: ProjectHost, request: unknown): Promise<BridgeResult> {
  const { content, title, defaultPath } = readSaveRequest(request, {
    title: "Save Lumora project",
    defaultPath: "lumora.lumo",
  });
  const chosen = await host.shell.dialogs.saveFile(dialogParent(host), {
    title,
    defaultPath: host.writablePaths.besideLast(defaultPath),
    filter: { name: "Lumora project", extensions: ["lumo"] },
  });
  if (!chosen) return CANCELED;
  const path = withProjectExtension(chosen);
  if (!(await mayReplace(host, { chosen, path }))) return CANCELED;
  return inTurn(path, () => writeProject(host, path, content));
}

/** After the earlier saves of a file, with all that they look at and ask. */
function inTurn(path: string, save: () => Promise<BridgeResult>): Promise<BridgeResult> {
  return queueFileTask(`${path} as a project`, save);
}

const CANCELED: BridgeResult = { ok: true, canceled: true, path: null };

function saveFailure(error: string): BridgeResult {
  return { ok: false, canceled: false, path: null, error };
}

function openFailure(error: string): OpenResult {
  return { ...saveFailure(error), content: null };
}
