/*
 * Keeps one copy of the unsaved work on disk and offers it to the page at the next start. The
 * page's entries are checked and cut down before they are written, and a copy read back makes its
 * project's file writable again and is compared with what that file holds now. Writing, removing
 * and putting aside all concern the same path and must take effect in the order they were asked
 * for. The state's recoveryUnanswered flag tells whether a copy may still wait for the user's
 * decision.
 */
import { dirname, join } from "node:path";
import type {
  RecoveryEntry,
  RecoveryRecord,
  RecoveryWriteReply,
} from "../../src/foundations/model/files/bridgeContract";
import { withProjectExtension } from "../../src/foundations/model/files/projectFileNames";
import { recordOf } from "../../src/foundations/model/files/unknownValues";
import { RefusedValue, type RequestRegistry, textOrEmpty } from "../bridge/requestRegistry";
import {
  atomicWriteFile,
  type FileSystem,
  isPresent,
  removeFileQueued,
  retryWhileBusy,
} from "../files/atomicWrites";
import { timeStamp } from "../files/blockingWrites";
import { queueFileTask } from "../files/fileTasks";
import { type HostState, hasChosenToLeave } from "../hostState";
import { type FileVersions, markOfText, textIfPresent } from "../projects/fileVersions";
import type { WritablePaths } from "../projects/projectRequests";

/**
 * A copy with any other number is not taken apart; its whole text is handed to the page as
 * content.
 */
const RECOVERY_VERSION = 1;

export const recoveryFilePath = (userData: string): string =>
  join(userData, "Recovery", "autosave.json");

/**
 * Writes the one copy of unsaved work that the next start offers back. It holds the whole project,
 * so only the user may read it.
 */
async function writeRecovery(fs: FileSystem, file: string, entry: StoredCopy): Promise<void> {
  const { content, projectPath, projectName, basedOn } = entry;
  // Thrown before the file is touched, so an empty entry can't replace a good copy.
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

/** Null when there is no copy. Of one that is damaged or foreign, the page can tell what it is. */
async function readRecovery(
  fs: FileSystem,
  file: string,
): Promise<(StoredCopy & RecoveryRecord) | null> {
  // Only a missing file means that there is no copy. One that exists but can't be read makes the
  // request fail, so it isn't mistaken for nothing to restore.
  if (!(await isPresent(fs.promises, file))) return null;
  const text = await retryWhileBusy(() => fs.promises.readFile(file, "utf8"));
  const stored = storedRecord(text);
  // Each field is checked by itself, and one of the wrong type becomes null. Without a usable
  // content the whole text stands in for it: {"version":99,"content":"work"} comes back as exactly
  // that text, with the other fields null.
  return {
    savedAt: textOrNull(stored.savedAt),
    projectPath: textOrNull(stored.projectPath),
    projectName: textOrNull(stored.projectName),
    basedOn: textOrNull(stored.basedOn),
    content: textOrNull(stored.content) ?? text,
  };
}

function storedRecord(text: string): Record<string, unknown> {
  try {
    const stored = recordOf(JSON.parse(text));
    return stored.version === RECOVERY_VERSION ? stored : {};
  } catch {
    // The empty record makes every field null, which leads the caller to hand over the raw text.
    return {};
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
      const recovery = await offeredCopy(host, file);
      // With a copy the flag stays as it is, since the user has yet to decide. A failed read
      // doesn't come this far and leaves it too.
      if (!recovery) state.recoveryUnanswered = false;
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
      // The new name keeps the file out of reach of later writes and removals, which touch only
      // autosave.json. The time in it keeps copies put aside at different times apart.
      const aside = join(dirname(file), `unreadable-${timeStamp(new Date())}.json`);
      // Queued under the path of the copy, so that the rename waits its turn among the tasks for
      // that file.
      await queueFileTask(file, () => fs.promises.rename(file, aside));
      // Lowered only after the rename has succeeded; if it fails, the copy still waits for an
      // answer.
      state.recoveryUnanswered = false;
      return { ok: true };
    },
    refuse: (error) => ({ ok: false, error }),
    failure: "Could not keep the autosave.",
  });
}

async function offeredCopy(host: RecoveryHost, file: string): Promise<RecoveryRecord | null> {
  const copy = await readRecovery(host.fs, file);
  if (!copy) return null;
  // The version mark is for the host's own comparison and is not sent to the page.
  const { basedOn, ...recovery } = copy;
  // Saving the restored work goes to its own file, without a dialog.
  host.writablePaths.allow(recovery.projectPath);
  return { ...recovery, othersSave: await saveOfOthers(host, copy) };
}

/** What was saved into the project's file since the work began. Saving asks about it. */
async function saveOfOthers(
  { fs, fileVersions }: RecoveryHost,
  { projectPath, basedOn }: StoredCopy,
): Promise<RecoveryRecord["othersSave"]> {
  const path = projectPath && withProjectExtension(projectPath);
  // A project file that can't be read is treated like a missing one, so trouble with it never
  // keeps the user from the copy.
  const text = path ? await textIfPresent(fs, path).catch(() => null) : null;
  if (!path || text === null) return undefined;
  // Notes the version the work began with, not the one on disk now. Otherwise the next save would
  // find the file unchanged and overwrite somebody else's work without asking. A copy that has no
  // mark is noted as unknown.
  fileVersions.note(path, basedOn ?? "unknown");
  // Equal marks mean that the file still holds what the work began with. If it was opened with a
  // savedAt of 10:00:00 and now holds one of 10:00:09, the marks differ and the later time is
  // reported.
  return markOfText(text) === basedOn ? undefined : { savedAt: savingTime(text) };
}

/** Stands at the beginning of a project's text. */
function savingTime(projectText: string): string | null {
  // Searches only the first 500 characters, so a large project isn't scanned and a match deep in
  // its content doesn't count. Without a match the time is null, though the other save is still
  // reported.
  return /"savedAt":\s*"([^"]+)"/.exec(projectText.slice(0, 500))?.[1] ?? null;
}

async function writeFromPage(host: RecoveryHost, sent: unknown): Promise<RecoveryWriteReply> {
  // Comes before everything else, so that a late autosave can't bring back work the user has
  // discarded. The page is told ok, as nothing went wrong.
  if (hasChosenToLeave(host.state)) return { ok: true, skipped: true };
  const entry = recordOf(sent);
  const projectPath = textOrNull(entry.projectPath);
  // Only a file that the user opened, chose or restored becomes writable again at the next start.
  const mayReturn =
    projectPath !== null && host.writablePaths.canSave(withProjectExtension(projectPath));
  const { fs, state, fileVersions } = host;
  const file = recoveryFilePath(host.userData);
  state.recoveryUnanswered = false;
  // The path and the mark go together: without the right to save there, both are null, and the
  // next start offers the work without its file.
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
