import type { DrawingBridge, RecoveryEntry } from "../../foundations/model/files/bridgeContract";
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
  pageEvents?: Pick<Window, "addEventListener" | "removeEventListener">;
  intervalMs?: number;
}

/**
 * Keeps a copy of unsaved work with the host, at most once per interval, and removes it when the
 * project is saved. A failed copy is not tried again: the next change brings the next one.
 * Returns what stops it.
 */
export function startRecoveryAutosave(options: RecoveryAutosaveOptions): () => void {
  const { api, getSnapshot, subscribe, serialize, pageEvents } = options;
  const { intervalMs = recoveryAutosaveInterval } = options;
  let timer: ReturnType<typeof setTimeout> | null = null;
  let lastWritten: Scene | null = null;
  let wasDirty = false;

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
    if (entry) api.writeRecovery(entry).catch(() => {});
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
  return () => {
    unsubscribe();
    pageEvents?.removeEventListener("pagehide", writeLastCopy);
    cancelTimer();
  };
}
