import type {
  DrawingBridge,
  RecoveryEntry,
  WriteReply,
} from "../../foundations/model/files/bridgeContract";
import type { Scene } from "../../foundations/model/scene";

const recoveryAutosaveInterval = 10_000;

interface RecoverySnapshot {
  scene: Scene;
  dirty: boolean;
  projectPath: string | null;
}

interface RecoveryAutosaveOptions {
  api: Pick<DrawingBridge, "writeRecovery" | "writeRecoveryNow" | "clearRecovery">;
  getSnapshot: () => RecoverySnapshot;
  /** Calls the listener at every change of the store; returns what ends it. */
  subscribe: (listener: () => void) => () => void;
  serialize: (scene: Scene) => string;
  /** Hears of the first copy that fails, and after a good one of the next that does. */
  onFailure?: (reason: string) => void;
  pageEvents?: Pick<Window, "addEventListener" | "removeEventListener">;
  intervalMs?: number;
}

export interface RecoveryAutosave {
  /** Brings the copy up to date at once, without waiting for the host. */
  writeNow(): void;
  stop(): void;
}

/**
 * Keeps a copy of unsaved work with the host, at most once per interval, and removes it when the
 * project is saved. A failed copy is not tried again: the next change brings the next one.
 */
export function startRecoveryAutosave(options: RecoveryAutosaveOptions): RecoveryAutosave {
  const { api, getSnapshot, subscribe, serialize, pageEvents, onFailure } = options;
  const { intervalMs = recoveryAutosaveInterval } = options;
  let timer: ReturnType<typeof setTimeout> | null = null;
  let lastWritten: Scene | null = null;
  let wasDirty = false;
  let hasFailed = false;

  function followStore(): void {
    const { scene, dirty } = getSnapshot();
    if (dirty) {
      wasDirty = true;
      if (scene !== lastWritten) timer ??= setTimeout(writeCopy, intervalMs);
    } else if (wasDirty) {
      wasDirty = false;
      lastWritten = null;
      cancelTimer();
      api.clearRecovery().catch(() => {});
    }
  }

  function cancelTimer(): void {
    if (timer) clearTimeout(timer);
    timer = null;
  }

  function writeCopy(): void {
    timer = null;
    const entry = unwrittenWork();
    if (entry) api.writeRecovery(entry).then(noteOutcome, () => noteOutcome({ ok: false }));
  }

  function noteOutcome({ ok, error = "" }: WriteReply): void {
    if (!ok && !hasFailed) onFailure?.(error);
    hasFailed = !ok;
  }

  function writeLastCopy(): void {
    const entry = unwrittenWork();
    if (entry) api.writeRecoveryNow(entry);
  }

  /** Null when the copy that the host has is up to date. */
  function unwrittenWork(): RecoveryEntry | null {
    const { scene, dirty, projectPath } = getSnapshot();
    if (!dirty || scene === lastWritten) return null;
    lastWritten = scene;
    return { content: serialize(scene), projectPath, projectName: scene.projectName ?? null };
  }

  followStore();
  const unsubscribe = subscribe(followStore);
  pageEvents?.addEventListener("pagehide", writeLastCopy);
  return {
    writeNow: writeLastCopy,
    stop() {
      unsubscribe();
      pageEvents?.removeEventListener("pagehide", writeLastCopy);
      cancelTimer();
    },
  };
}
