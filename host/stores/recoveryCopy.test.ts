/*
 * Checks the recovery copy through a started file host: writing, offering, discarding and putting
 * it aside. A restart is played by starting a second host on the same folder, which finds the
 * files of the first but none of its memory of opened paths and file versions. Some tests set the
 * host's state by hand or replace a file function, to reach moments such as leaving the program or
 * a copy held by another one. Together they guard two promises: unsaved work is not lost silently,
 * and a copy does not open foreign files for writing.
 */
import nodeFs, { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import { parseProjectFile } from "../../src/project/model/projectFile";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { recoveryFilePath } from "./recoveryCopy";

const read = (path: string) => readFileSync(path, "utf8");
const entry = { content: "unsaved work", projectPath: null, projectName: null };

test("restored work is saved to its own file without a dialog, after a restart", async () => {
  const first = await startFileHost();
  const path = join(first.folder, "Hall.lumo");
  writeFileSync(path, "saved");
  // Opening makes the path writable in this host. Without it the copy would be stored with no
  // project path.
  await first.ondrel.openProjectAt(path);
  await first.ondrel.writeRecovery({ ...entry, projectPath: path, projectName: "Hall" });
  // The mask strips the bits for the file type, so that only the permissions are compared.
  expect(statSync(recoveryFilePath(first.userData)).mode & 0o777).toBe(0o600);

  const { ondrel } = await startFileHost({ folder: first.folder });
  const save = () => ondrel.saveProject({ path, content: "restored" });
  // The new host has not opened this file, so saving is refused until the copy has been read.
  expect(await save()).toMatchObject({ code: "not-allowed" });
  // The file is unchanged since it was opened, so othersSave is undefined, which toEqual treats as
  // absent.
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
  // The user never opened this path here, so the copy is kept without it while the work itself is
  // still stored.
  await ondrel.writeRecovery({ ...entry, projectPath: "/etc/other.lumo" });
  expect((await ondrel.readRecovery()).recovery?.projectPath).toBeNull();
});

test("writes and removals take effect in the order in which the page sent them", async () => {
  const { ondrel } = await startFileHost();
  // Not awaited on purpose: the removal sent right after it must still come second. Further down
  // the order is reversed.
  ondrel.writeRecoveryNow(entry);
  expect(await ondrel.clearRecovery()).toEqual({ ok: true });
  expect((await ondrel.readRecovery()).recovery).toBeNull();
  void ondrel.clearRecovery();
  await ondrel.writeRecovery(entry);
  expect((await ondrel.readRecovery()).recovery?.content).toBe("unsaved work");
  const empty = { ...entry, content: "" };
  // Refused before anything is written, so the earlier copy stays as it was.
  expect(await ondrel.writeRecovery(empty)).toEqual({ ok: false, error: "Nothing to autosave." });
  expect((await ondrel.readRecovery()).recovery?.content).toBe("unsaved work");
});

test("a last autosave does not bring back what the user chose to discard", async () => {
  const { ondrel, state, userData } = await startFileHost();
  state.leaving = "closing";
  expect(await ondrel.writeRecovery(entry)).toEqual({ ok: true, skipped: true });
  ondrel.writeRecoveryNow(entry);
  // The message gives no promise to wait for, so one turn of the event loop lets the host handle
  // it before the folder is looked at.
  await new Promise(setImmediate);
  expect(existsSync(recoveryFilePath(userData))).toBe(false);
});

test("the copy counts as unanswered until the page has dealt with it", async () => {
  const { ondrel, state } = await startFileHost();
  await ondrel.readRecovery();
  // Reading lowers the flag only because there is no copy yet, and so nothing to answer.
  expect(state.recoveryUnanswered).toBe(false);
  await ondrel.writeRecovery(entry);

  state.recoveryUnanswered = true; // as at the start of every page
  await ondrel.readRecovery();
  // Being shown a copy is not yet an answer to it; removing it is.
  expect(state.recoveryUnanswered).toBe(true);
  await ondrel.clearRecovery();
  expect(state.recoveryUnanswered).toBe(false);
});

test.each([
  ["cut off", '{"version":1,"content":'],
  ["from another version", '{"version":99,"content":"work"}'],
])("a copy that is %s is offered once, and then put aside for good", async (_what, text) => {
  const { ondrel, folder, userData } = await startFileHost();
  await ondrel.writeRecovery(entry);
  // Overwrites the stored copy directly, since the host itself would write only a valid record.
  writeFileSync(recoveryFilePath(userData), text);
  const { recovery } = await ondrel.readRecovery();
  // The page gets the raw text of the file as content, and can tell from the failed parsing that
  // it is unreadable.
  expect(() => parseProjectFile(recovery?.content ?? "")).toThrow();
  expect(await ondrel.keepRecovery()).toEqual({ ok: true });
  // Writing and removing a new copy afterwards must not touch the one put aside.
  await ondrel.writeRecovery(entry);
  await ondrel.clearRecovery();

  const next = await startFileHost({ folder });
  expect(await next.ondrel.readRecovery()).toEqual({ ok: true, recovery: null });
  const recoveryFolder = dirname(recoveryFilePath(userData));
  const [aside = "", ...others] = readdirSync(recoveryFolder);
  expect(aside).toMatch(/^unreadable-.+\.json$/);
  // The text put aside is unchanged, and no other file is left in the folder.
  expect([read(join(recoveryFolder, aside)), others]).toEqual([text, []]);
});

const project = (savedAt: string) => JSON.stringify({ format: "kestrin", version: 16, savedAt });
const [early, late] = ["2027-01-01T10:00:00.000Z", "2027-01-01T10:00:09.000Z"];

test("a copy that another program holds is offered at the next start, whatever is saved meanwhile", async () => {
  const first = await startFileHost();
  const path = join(first.folder, "Other.lumo");
  writeFileSync(path, "{}");
  await first.ondrel.writeRecovery(entry);

  // Fails for the recovery copy alone; every other file is read as usual.
  const readFile = (...values: Parameters<typeof nodeFs.promises.readFile>) =>
    values[0] === recoveryFilePath(first.userData)
      ? Promise.reject(Object.assign(new Error("EBUSY: resource busy"), { code: "EBUSY" }))
      : nodeFs.promises.readFile(...values);
  const promises = { ...nodeFs.promises, readFile } as typeof nodeFs.promises;
  const second = await startFileHost({ folder: first.folder, fs: { promises } });
  expect(await second.ondrel.readRecovery()).toMatchObject({ ok: false, recovery: null });
  // The answer failed before the flag could be lowered, so the copy still counts as unanswered.
  expect(second.state.recoveryUnanswered).toBe(true);
  await second.ondrel.openProjectAt(path);
  // Saving another project must not remove a copy that nobody has seen yet.
  await second.ondrel.saveProject({ path, content: project(late) });

  const third = await startFileHost({ folder: first.folder });
  expect((await third.ondrel.readRecovery()).recovery?.content).toBe("unsaved work");
});

test("whoever has unsaved work is asked, though somebody else has saved the file since", async () => {
  const first = await startFileHost();
  const path = join(first.folder, "Hall.lumo");
  writeFileSync(path, project(early));
  await first.ondrel.openProjectAt(path);
  // The copy notes the version that was opened, the early one. The late text written next then
  // counts as somebody else's save.
  await first.ondrel.writeRecovery({ ...entry, content: project(early), projectPath: path });
  writeFileSync(path, project(late));

  const asked: string[] = [];
  const { ondrel, shell } = await startFileHost({ folder: first.folder });
  const { recovery } = await ondrel.readRecovery();
  expect(recovery).toMatchObject({ projectPath: path, othersSave: { savedAt: late } });
  Object.assign(shell.dialogs, {
    message: async (_: unknown, { message }: { message: string }) => {
      asked.push(message);
      // Stands for the button chosen in the dialog; with it the save is expected to end as
      // canceled.
      return 2;
    },
  });
  // The host compares the file with the version the work began with, not with the one it found at
  // the restart, and therefore asks.
  expect(await ondrel.saveProject({ path, content: "restored" })).toMatchObject({
    canceled: true,
  });
  expect(asked).toEqual(["“Hall.lumo” was changed elsewhere since you opened it."]);
});
