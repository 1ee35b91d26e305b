import { join } from "node:path";
import type {
  RecoveryEntry,
  RecoveryRecord,
  RecoveryWriteReply,
} from "../../src/foundations/model/files/bridgeContract";
import { isRecord, recordOf } from "../../src/foundations/model/files/unknownValues";
import { RefusedValue, type RequestRegistry, textOrEmpty } from "../bridge/requestRegistry";
import {
  atomicWriteFile,
  type FileSystem,
  isPresent,
  removeFileQueued,
} from "../files/atomicWrites";
import { type HostState, hasChosenToLeave } from "../hostState";
import { projectSavePathFor, type WritablePaths } from "../projects/projectRequests";

/** A file of any other version is not offered back. */
const RECOVERY_VERSION = 1;

export const recoveryFilePath = (userData: string): string =>
  join(userData, "Recovery", "autosave.json");

/**
 * Writes the one copy of unsaved work that the next start offers back. It holds the whole project,
 * so only the user may read it.
 */
async function writeRecovery(
  fs: FileSystem,
  file: string,
  entry: RecoveryEntry & { savedAt?: string },
): Promise<void> {
  const { content, projectPath, projectName } = entry;
  if (typeof content !== "string" || content === "") throw new RefusedValue("Nothing to autosave.");
  const savedAt = entry.savedAt ?? new Date().toISOString();
  const record = { version: RECOVERY_VERSION, savedAt, projectPath, projectName, content };
  await atomicWriteFile(fs, file, JSON.stringify(record), { mode: 0o600 });
}

/** The copy, or null when there is none that can be read whole. */
async function readRecovery(fs: FileSystem, file: string): Promise<RecoveryRecord | null> {
  try {
    const stored: unknown = JSON.parse(await fs.promises.readFile(file, "utf8"));
    if (!isRecord(stored) || stored.version !== RECOVERY_VERSION) return null;
    const content = textOrNull(stored.content);
    if (!content) return null;
    return {
      savedAt: textOrNull(stored.savedAt),
      projectPath: textOrNull(stored.projectPath),
      projectName: textOrNull(stored.projectName),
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
}

export function registerRecoveryRequests(host: RecoveryHost): void {
  const { requests, fs, state, writablePaths } = host;
  const file = recoveryFilePath(host.userData);

  requests.onRequest("ondrel:writeRecovery", {
    answer: (entry) => writeFromPage(host, entry),
    refuse: (error) => ({ ok: false, error }),
    failure: "Could not autosave.",
  });
  requests.onMessage("ondrel:writeRecoveryNow", (_sender, entry) => writeFromPage(host, entry));
  requests.onRequest("ondrel:readRecovery", {
    async answer() {
      const recovery = await readRecovery(fs, file);
      if (recovery) {
        // Saving the restored work goes to its own file, without a dialog.
        writablePaths.allow(recovery.projectPath);
      } else {
        // Another program may hold the file, or a newer version wrote it: it is not removed unseen.
        state.recoveryUnanswered = await isPresent(fs.promises, file);
      }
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
}

async function writeFromPage(host: RecoveryHost, sent: unknown): Promise<RecoveryWriteReply> {
  if (hasChosenToLeave(host.state)) return { ok: true, skipped: true };
  const entry = recordOf(sent);
  const projectPath = textOrNull(entry.projectPath);
  // Only a file that the user opened, chose or restored becomes writable again at the next start.
  const mayReturn =
    projectPath !== null && host.writablePaths.canSave(projectSavePathFor(projectPath));
  host.state.recoveryUnanswered = false;
  await writeRecovery(host.fs, recoveryFilePath(host.userData), {
    content: textOrEmpty(entry.content),
    projectPath: mayReturn ? projectPath : null,
    projectName: textOrNull(entry.projectName),
  });
  return { ok: true };
}

function textOrNull(value: unknown): string | null {
  return typeof value === "string" ? value : null;
}
