import { existsSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { recoveryFilePath } from "./recoveryCopy";

const entry = { content: "unsaved work", projectPath: null, projectName: null };

test("restored work is saved to its own file without a dialog, after a restart", async () => {
  const first = await startFileHost();
  const path = join(first.folder, "Hall.lumo");
  writeFileSync(path, "saved");
  await first.ondrel.openProjectAt(path);
  await first.ondrel.writeRecovery({ ...entry, projectPath: path, projectName: "Hall" });
  expect(statSync(recoveryFilePath(first.userData)).mode & 0o777).toBe(0o600);

  const { ondrel } = await startFileHost({ folder: first.folder });
  const save = () => ondrel.saveProject({ path, content: "restored" });
  expect(await save()).toMatchObject({ code: "not-allowed" });
  expect(await ondrel.readRecovery()).toEqual({
    ok: true,
    recovery: {
      content: "unsaved work",
      projectPath: path,
      projectName: "Hall",
      savedAt: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
    },
  });
  expect(await save()).toMatchObject({ ok: true });
});

test("a page can't make a foreign file writable through the copy", async () => {
  const { ondrel } = await startFileHost();
  await ondrel.writeRecovery({ ...entry, projectPath: "/etc/other.lumo" });
  expect((await ondrel.readRecovery()).recovery?.projectPath).toBeNull();
});

test("writes and removals take effect in the order in which the page sent them", async () => {
  const { ondrel } = await startFileHost();
  ondrel.writeRecoveryNow(entry);
  expect(await ondrel.clearRecovery()).toEqual({ ok: true });
  expect((await ondrel.readRecovery()).recovery).toBeNull();
  void ondrel.clearRecovery();
  await ondrel.writeRecovery(entry);
  expect((await ondrel.readRecovery()).recovery?.content).toBe("unsaved work");
  const empty = { ...entry, content: "" };
  expect(await ondrel.writeRecovery(empty)).toEqual({ ok: false, error: "Nothing to autosave." });
  expect((await ondrel.readRecovery()).recovery?.content).toBe("unsaved work");
});

test("a last autosave does not bring back what the user chose to discard", async () => {
  const { ondrel, state, userData } = await startFileHost();
  state.allowClose = true;
  expect(await ondrel.writeRecovery(entry)).toEqual({ ok: true, skipped: true });
  ondrel.writeRecoveryNow(entry);
  await new Promise(setImmediate);
  expect(existsSync(recoveryFilePath(userData))).toBe(false);
});

test("the copy counts as unanswered until the page has dealt with it", async () => {
  const { ondrel, state } = await startFileHost();
  await ondrel.readRecovery();
  expect(state.recoveryUnanswered).toBe(false);
  await ondrel.writeRecovery(entry);

  state.recoveryUnanswered = true; // as at the start of every page
  await ondrel.readRecovery();
  expect(state.recoveryUnanswered).toBe(true);
  await ondrel.clearRecovery();
  expect(state.recoveryUnanswered).toBe(false);
});

test("a copy that this version can't read is not removed by leaving", async () => {
  const { ondrel, state, userData } = await startFileHost();
  await ondrel.writeRecovery(entry);
  writeFileSync(recoveryFilePath(userData), '{"version":99,"content":"work"}');
  state.recoveryUnanswered = true; // as at the start of every page
  expect(await ondrel.readRecovery()).toEqual({ ok: true, recovery: null });
  expect(state.recoveryUnanswered).toBe(true);
});
