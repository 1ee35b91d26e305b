import { dirname, join } from "node:path";
import type {
  RecoveryEntry,
  RecoveryRecord,
  RecoveryWriteReply,
} from "../../src/foundations/model/files/bridgeContract";
import { withProjectExtension } from "../../src/foundations/model/files/projectFileNames";
import { isRecord, recordOf } from "../../src/foundations/model/files/unknownValues";
import { RefusedValue, type RequestRegistry, textOrEmpty } from "../bridge/requestRegistry";
import {
  atomicWriteFile,
  type FileSystem,
  isPresent,
  removeFileQueued,
} from "../files/atomicWrites";
import { errorCode } from "../files/fileFailures";
import { queueFileTask } from "../files/fileTasks";
import { type HostState, hasChosenToLeave } from "../hostState";
import { type FileVersions, markOfText, textIfPresent } from "../projects/fileVersions";
import type { WritablePaths } from "../projects/projectRequests";
import { forgetLastSave, type LastSave, readLastSave, savingTime } from "./lastSave";

/** A file of any other version is not offered back. */
const RECOVERY_VERSION = 1;

export const recoveryFilePath = (userData: string): string =>
  join(userData, "Recovery", "autosave.json");

/**
 * Writes the one copy of unsaved work that the next start offers back. It holds the whole project,
 * so only the user may read it.
 */
async function writeRecovery(fs: FileSystem, file: string, entry: StoredCopy): Promise<void> {
  const { content, projectPath, projectName, basedOn } = entry;
  if (typeof content !== "string" || content === "") throw new RefusedValue("Nothing to autosave.");
  const savedAt = new Date().toISOString();
  const record = { version: RECOVERY_VERSION, savedAt, projectPath, projectName, basedOn, content };
  await atomicWriteFile(fs, file, JSON.stringify(record), { mode: 0o600 });
}

interface StoredCopy extends RecoveryEntry {
  content: string;
  /** Which version of the project's file the work began with */
  basedOn: string | null;
}

/** The copy, or null when there is none that can be read whole. */
async function readRecovery(
  fs: FileSystem,
  file: string,
): Promise<(StoredCopy & RecoveryRecord) | null> {
  try {
    const stored: unknown = JSON.parse(await fs.promises.readFile(file, "utf8"));
    if (!isRecord(stored) || stored.version !== RECOVERY_VERSION) return null;
    const content = textOrNull(stored.content);
    if (!content) return null;
    return {
      savedAt: textOrNull(stored.savedAt),
      projectPath: textOrNull(stored.projectPath),
      projectName: textOrNull(stored.projectName),
      basedOn: textOrNull(stored.basedOn),
      content,
    };
  } catch {
    return null;
  }
}

/** Removes the copy after every write that was asked for before. */
export function clearRecovery(fs: FileSystem, file: string): Promise<void> {
  return removeFileQueued(fs, file);
}

interface RecoveryHost {
  requests: RequestRegistry;
  fs: FileSystem;
  userData: string;
  state: HostState;
  writablePaths: WritablePaths;
  fileVersions: FileVersions;
}

export function registerRecoveryRequests(host: RecoveryHost): void {
  const { requests, fs, state } = host;
  const file = recoveryFilePath(host.userData);

  requests.onRequest("ondrel:writeRecovery", {
    answer: (entry) => writeFromPage(host, entry),
    refuse: (error) => ({ ok: false, error }),
    failure: "Could not autosave.",
  });
  requests.onMessage("ondrel:writeRecoveryNow", (_sender, entry) => writeFromPage(host, entry));
  requests.onRequest("ondrel:readRecovery", {
    async answer() {
      await bringBackKeptCopy(host, file).catch(() => {});
      const recovery = await offeredCopy(host, file);
      // What a newer version wrote, or a fault has damaged, is not written over unseen.
      if (!recovery) await keepCopy(host, file);
      return { ok: true, recovery };
    },
    refuse: (error) => ({ ok: false, recovery: null, error }),
  });
  requests.onRequest("ondrel:clearRecovery", {
    async answer() {
      state.recoveryUnanswered = false;
      await clearRecovery(fs, file);
      return { ok: true };
    },
    refuse: (error) => ({ ok: false, error }),
    failure: "Could not remove the autosave.",
  });
  requests.onRequest("ondrel:keepRecovery", {
    async answer() {
      await keepCopy(host, file);
      return { ok: true };
    },
    refuse: (error) => ({ ok: false, error }),
    failure: "Could not keep the autosave.",
  });
}

async function offeredCopy(host: RecoveryHost, file: string): Promise<RecoveryRecord | null> {
  const copy = await readRecovery(host.fs, file);
  if (!copy) return null;
  const { basedOn, ...recovery } = copy;
  const lastSave = await readLastSave(host.fs, host.userData);
  if (lastSave && (await isSaved(host, copy, lastSave))) {
    await clearRecovery(host.fs, file);
    return null;
  }
  // Saving the restored work goes to its own file, without a dialog.
  host.writablePaths.allow(recovery.projectPath);
  return { ...recovery, othersSave: await saveOfOthers(host, copy, lastSave) };
}

/**
 * Whether the work is in its file, and the program ended before it could remove the copy. Nothing
 * else says so: somebody else may have saved the file since.
 */
async function isSaved(
  { fs }: RecoveryHost,
  { basedOn, content }: StoredCopy,
  { path, mark, savedAt }: LastSave,
): Promise<boolean> {
  const copiedAt = savingTime(content);
  // Work that began with that very save, or went on while it was written, is newer.
  if (basedOn === mark || !savedAt || !copiedAt || Date.parse(copiedAt) > Date.parse(savedAt)) {
    return false;
  }
  const text = await textIfPresent(fs, path).catch(() => null);
  return text !== null && markOfText(text) === mark;
}

/** What somebody else has put into the project's file since the work began. Saving asks about it. */
async function saveOfOthers(
  { fs, fileVersions }: RecoveryHost,
  { projectPath, basedOn }: StoredCopy,
  lastSave: LastSave | null,
): Promise<RecoveryRecord["othersSave"]> {
  const path = projectPath && withProjectExtension(projectPath);
  const text = path ? await textIfPresent(fs, path).catch(() => null) : null;
  if (!path || text === null) return undefined;
  const mark = markOfText(text);
  const isOwn = mark === basedOn || mark === lastSave?.mark;
  fileVersions.note(path, isOwn ? mark : (basedOn ?? "unknown"));
  return isOwn ? undefined : { savedAt: savingTime(text) };
}

/** Puts a copy aside that nobody could offer back. A later start tries again. */
async function keepCopy({ fs, state }: RecoveryHost, file: string): Promise<void> {
  const kept = join(dirname(file), `${KEPT}${Date.now()}.json`);
  try {
    await queueFileTask(file, () => fs.promises.rename(file, kept));
  } catch (error) {
    if (errorCode(error) !== "ENOENT") throw error;
  }
  state.recoveryUnanswered = false;
}

const KEPT = "kept-";

/** One at a time: the next start brings the next one. */
async function bringBackKeptCopy({ fs, userData }: RecoveryHost, file: string): Promise<void> {
  if (await isPresent(fs.promises, file)) return;
  const names = await fs.promises.readdir(dirname(file));
  const kept = names.filter((name) => name.startsWith(KEPT)).sort()[0];
  if (!kept) return;
  // Later runs have saved other work, which says nothing about this one.
  await forgetLastSave(fs, userData);
  await fs.promises.rename(join(dirname(file), kept), file);
}

async function writeFromPage(host: RecoveryHost, sent: unknown): Promise<RecoveryWriteReply> {
  if (hasChosenToLeave(host.state)) return { ok: true, skipped: true };
  const entry = recordOf(sent);
  const projectPath = textOrNull(entry.projectPath);
  // Only a file that the user opened, chose or restored becomes writable again at the next start.
  const mayReturn =
    projectPath !== null && host.writablePaths.canSave(withProjectExtension(projectPath));
  const { fs, state, fileVersions } = host;
  const file = recoveryFilePath(host.userData);
  state.recoveryUnanswered = false;
  await writeRecovery(fs, file, {
    content: textOrEmpty(entry.content),
    projectPath: mayReturn ? projectPath : null,
    projectName: textOrNull(entry.projectName),
    basedOn: mayReturn ? fileVersions.markOf(withProjectExtension(projectPath)) : null,
  });
  return { ok: true };
}

function textOrNull(value: unknown): string | null {
  return typeof value === "string" ? value : null;
}
