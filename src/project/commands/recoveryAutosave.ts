import type {
  DrawingBridge,
  RecoveryEntry,
  SentText,
  WriteReply,
} from "../../foundations/model/files/bridgeContract";
import type { Scene } from "../../foundations/model/scene";
import { textInSlices } from "../../foundations/services/slices";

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
  /** The scene's text, in pieces that take a moment each */
  piecesOf: (scene: Scene) => Iterable<string>;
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
  const { api, getSnapshot, subscribe, piecesOf, pageEvents, onFailure } = options;
  const { intervalMs = recoveryAutosaveInterval } = options;
  let timer: ReturnType<typeof setTimeout> | null = null;
  let lastSent: Scene | null = null;
  /** Counts what the host was told: a copy that took its time must not undo it. */
  let messages = 0;
  let wasDirty = false;
  let hasFailed = false;

  function followStore(): void {
    const { scene, dirty } = getSnapshot();
    if (dirty) {
      wasDirty = true;
      if (scene !== lastSent) timer ??= setTimeout(writeCopy, intervalMs);
    } else if (wasDirty) {
      wasDirty = false;
      lastSent = null;
      messages += 1;
      cancelTimer();
      api.clearRecovery().catch(() => {});
    }
  }

  function cancelTimer(): void {
    if (timer) clearTimeout(timer);
    timer = null;
  }

  async function writeCopy(): Promise<void> {
    timer = null;
    const work = unsentWork();
    if (!work) return;
    const before = messages;
    const content = await textInSlices(piecesOf(work.scene));
    if (messages === before) api.writeRecovery(sent(work, content)).then(noteOutcome, noteLoss);
  }

  function noteOutcome({ ok, error = "" }: WriteReply): void {
    if (!ok && !hasFailed) onFailure?.(error);
    hasFailed = !ok;
  }

  const noteLoss = () => noteOutcome({ ok: false });

  function writeLastCopy(): void {
    const work = unsentWork();
    if (work) api.writeRecoveryNow(sent(work, [...piecesOf(work.scene)].join("")));
  }

  /** Null when the copy that the host has is up to date. */
  function unsentWork(): RecoverySnapshot | null {
    const snapshot = getSnapshot();
    return snapshot.dirty && snapshot.scene !== lastSent ? snapshot : null;
  }

  function sent({ scene, projectPath }: RecoverySnapshot, content: SentText): RecoveryEntry {
    lastSent = scene;
    messages += 1;
    return { content, projectPath, projectName: scene.projectName ?? null };
  }

  // Restored work. Until its own copy is there, the host takes the old one for work unseen.
  if (getSnapshot().dirty) void writeCopy();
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
