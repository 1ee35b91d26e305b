/*
 * Checks when unsaved work is copied to the host, with a clock that the tests move by hand.
 * `startEditor` keeps one snapshot as the store; `edit` and `save` replace it and then call the
 * listener that the autosave subscribed. What the host receives ends up in `copies`, or in
 * `lastCopies` when the page is closing. The clock is mostly moved with the async calls, as a copy
 * is sent only after promises have settled.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { RecoveryEntry, WriteReply } from "../../foundations/model/files/bridgeContract";
import type { Scene } from "../../foundations/model/scene";
import { startRecoveryAutosave } from "./recoveryAutosave";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("edits within ten seconds make one copy, of the last of them", async () => {
  const { copies, edit } = startEditor();
  // The edits fall at 0, 3 and 6 seconds and the loop ends at 9. Later edits don't restart the
  // timer, so the copy is due at 10 and takes the scene of that moment, "c".
  for (const name of ["a", "b", "c"]) {
    edit(name);
    await vi.advanceTimersByTimeAsync(3000);
  }
  await vi.advanceTimersByTimeAsync(1000);
  expect(copies).toEqual(["c"]);

  edit("d");
  await vi.advanceTimersByTimeAsync(9999);
  expect(copies).toEqual(["c"]);
  await vi.advanceTimersByTimeAsync(1);
  expect(copies).toEqual(["c", "d"]);
});

test("restored work is copied at once: until then, the host takes the old copy for unseen", async () => {
  const { copies } = startEditor({ dirty: true });
  await vi.advanceTimersByTimeAsync(0);
  expect(copies).toHaveLength(1);
  // The start also sets the usual timer, since the first copy is not sent yet. When it fires, the
  // scene has already gone out and nothing is written.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(copies).toHaveLength(1);
});

test("saving before the copy is due writes none and removes the old one", () => {
  const { copies, api, edit, save } = startEditor();
  // Nothing was unsaved before, so this change must not remove a copy.
  save();
  expect(api.clearRecovery).not.toHaveBeenCalled();
  edit("a");
  save();
  vi.advanceTimersByTime(20_000);
  expect(copies).toEqual([]);
  expect(api.clearRecovery).toHaveBeenCalledOnce();
});

test("copies that fail are told once, and again after a good one", async () => {
  const { api, failures, edit } = startEditor();
  const full = { ok: false, error: "The disk is full." };
  // The first failure is told, the second is kept quiet, the good copy resets that, and the fourth
  // reply is told again.
  for (const reply of [full, full, { ok: true }, full]) {
    api.writeRecovery.mockResolvedValueOnce(reply);
    // The same name still counts as a change: scenes are compared by identity, and each edit makes
    // a new one.
    edit("a");
    await vi.advanceTimersByTimeAsync(10_000);
  }
  expect(failures).toEqual(["The disk is full.", "The disk is full."]);
});

test("the page's last moment sends only what the host does not have", async () => {
  const { pageEvents, lastCopies, edit } = startEditor();
  edit("a");
  await vi.advanceTimersByTimeAsync(10_000);
  pageEvents.dispatchEvent(new Event("pagehide"));
  expect(lastCopies).toEqual([]);
  edit("b");
  pageEvents.dispatchEvent(new Event("pagehide"));
  expect(lastCopies).toEqual(["b"]);
});

function startEditor({ dirty = false } = {}) {
  let snapshot = { scene: { projectName: "" } as Scene, dirty, projectPath: null };
  let listener = () => {};
  const copies: string[] = [];
  const lastCopies: string[] = [];
  const failures: string[] = [];
  const pageEvents = new EventTarget();
  const api = {
    writeRecovery: vi.fn(async ({ content }: RecoveryEntry): Promise<WriteReply> => {
      // The content may be one string or a list of pieces; this joins both alike.
      copies.push([content].flat().join(""));
      return { ok: true };
    }),
    writeRecoveryNow: ({ content }: RecoveryEntry) => void lastCopies.push(String(content)),
    clearRecovery: vi.fn(async () => ({ ok: true })),
  };
  const change = (next: Partial<typeof snapshot>) => {
    // The snapshot must change before the listener runs, as the listener reads it back through
    // `getSnapshot`.
    snapshot = { ...snapshot, ...next };
    listener();
  };
  startRecoveryAutosave({
    api,
    getSnapshot: () => snapshot,
    subscribe(next) {
      listener = next;
      return () => {};
    },
    piecesOf: (scene) => [scene.projectName ?? ""],
    pageEvents: pageEvents as unknown as Window,
    onFailure: (reason) => void failures.push(reason),
  });
  return {
    api,
    copies,
    failures,
    lastCopies,
    pageEvents,
    edit: (projectName: string) => change({ scene: { projectName } as Scene, dirty: true }),
    save: () => change({ dirty: false }),
  };
}
