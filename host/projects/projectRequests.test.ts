/*
 * Opens and saves projects through the page's bridge on real files in a temporary folder, with
 * scripted answers to the dialogs. Two rules run through the tests: a page may write without a
 * dialog only to paths that the user has opened or chosen, and a file that has changed or is
 * protected is replaced only after a question. Some tests swap single functions of the file system
 * to make it slow or failing. The number of dialogs shown is checked as strictly as the content,
 * as one question too many is a fault as well.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import type { DesktopPlatform } from "../desktop/desktopShell";
import { createWritablePaths } from "./projectRequests";

const read = (path: string) => readFileSync(path, "utf8");

test.each<[DesktopPlatform, opened: string, saved: string, boolean]>([
  ["darwin", "/Users/me/Jobs/Lobby.lumo", "/Users/me/Jobs/Lobby.lumo", true],
  ["darwin", "/Users/me/Jobs/Lobby.lumo", "/Users/me/Jobs/../Jobs/LOBBY.lumo", true],
  ["linux", "/Users/me/Jobs/Lobby.lumo", "/Users/me/Jobs/LOBBY.lumo", false],
  ["darwin", "/Users/me/Jobs/Lobby.lumo", "/Users/me/Jobs/Other.lumo", false],
  ["darwin", "/Users/me/Jobs/Lobby.lumo", "/Users/me/Other/../../evil.lumo", false],
  ["darwin", "/Users/me/Jobs/Lobby.lumo", "Lobby.lumo", false],
  ["darwin", "/Users/me/Jobs/Old.KRN", "/Users/me/Jobs/Old.lumo", true],
  ["darwin", "/Users/me/run.command", "/Users/me/run.command", false],
  ["win32", "C:\\Jobs\\Lobby.lumo", "c:/jobs/lobby.lumo", true],
  ["win32", "C:\\Jobs\\Lobby.lumo", "D:\\Jobs\\Lobby.lumo", false],
])(
  "on %s, after %s was opened, saving to %s is allowed: %s",
  (platform, opened, saved, allowed) => {
    const paths = createWritablePaths(platform);
    expect(paths.canSave(saved)).toBe(false);
    paths.allow(opened);
    expect(paths.canSave(saved)).toBe(allowed);
  },
);

test("a page can save without a dialog only where the user has been", async () => {
  const { ondrel, folder } = await startFileHost();
  const hall = join(folder, "Hall.lumo");
  const other = join(folder, "Other.lumo");
  writeFileSync(hall, "first");
  expect(await ondrel.openProjectAt(hall)).toMatchObject({
    ok: true,
    path: hall,
    content: "first",
  });
  expect(await ondrel.saveProject({ path: hall, content: "second" })).toMatchObject({ ok: true });
  // The save has kept the content it replaced in a .bak file.
  expect([read(hall), read(`${hall}.bak`)]).toEqual(["second", "first"]);

  const refused = { ok: false, path: null, code: "not-allowed" };
  for (const path of [other, join(folder, "deeper", "..", "Other.lumo")]) {
    expect(await ondrel.saveProject({ path, content: "x" })).toMatchObject(refused);
  }
  expect(existsSync(other)).toBe(false);
});

test("an old file is saved beside itself, but never over a project that already stands there", async () => {
  const { ondrel, folder } = await startFileHost();
  const paths = ["Old.krn", "Converted.krn", "Converted.lumo"].map((name) => join(folder, name));
  const [old = "", converted = "", edited = ""] = paths;
  // Each file holds its own path, so any overwriting shows in its content.
  for (const path of paths) writeFileSync(path, path);

  await ondrel.openProjectAt(old);
  const saved = join(folder, "Old.lumo");
  // The second round finds Old.lumo in place, but this run has written it itself, so it may be
  // replaced.
  for (const content of ["one", "two"]) {
    expect(await ondrel.saveProject({ path: saved, content })).toMatchObject({ ok: true });
  }
  expect([read(saved), read(old)]).toEqual(["two", old]);

  // Converted.lumo was there before the old file was opened, so opening gives no right to it.
  await ondrel.openProjectAt(converted);
  expect(await ondrel.saveProject({ path: edited, content: "x" })).toMatchObject({
    code: "not-allowed",
  });
  expect(read(edited)).toBe(edited);
});

test("a project whose drive has gone is saved where the user says, not into a new folder", async () => {
  const { ondrel, folder } = await startFileHost();
  const drive = join(folder, "drive");
  const path = join(drive, "Hall.lumo");
  mkdirSync(drive);
  writeFileSync(path, "first");
  await ondrel.openProjectAt(path);
  rmSync(drive, { recursive: true });
  // The path was allowed a moment ago. With its folder gone, the save is refused instead of
  // creating the folder again.
  expect(await ondrel.saveProject({ path, content: "x" })).toMatchObject({ code: "not-allowed" });
  expect(existsSync(drive)).toBe(false);
});

// The last column counts the save dialog too. Hall becomes Hall.lumo, a name the dialog never
// asked about, so a second question follows. Hall.LUMO is complete and needs none. In Hall 1.2 the
// .2 is no project ending and stays part of the name.
test.each([
  ["Hall", "Hall.lumo", 2],
  ["Hall.krn", "Hall.lumo", 2],
  ["Hall.LUMO", "Hall.LUMO", 1],
  ["Hall 1.2", "Hall 1.2.lumo", 2],
])(
  "Save As %s writes %s after %s questions, later saves without one",
  async (chosen, written, questions) => {
    const { ondrel, folder, shell } = await startFileHost();
    const path = join(folder, written);
    writeFileSync(path, "before");
    // The dialog has asked about the name that it gives back, but about no other.
    shell.answers.push(join(folder, chosen), ...(questions > 1 ? ["Replace"] : []));
    expect(await ondrel.saveProjectAs({ content: "new" })).toMatchObject({ ok: true, path });
    expect([read(path), read(`${path}.bak`)]).toEqual(["new", "before"]);
    // Choosing the path in Save As has also allowed it for plain saves.
    expect(await ondrel.saveProject({ path, content: "newer" })).toMatchObject({ ok: true });
    expect(shell.shownDialogs).toHaveLength(questions);
  },
);

test("a Save As to the file of a slow Save comes after it, and nobody is asked about either", async () => {
  const { promises } = await import("node:fs");
  let shareAnswers = () => {};
  let isSlow = false;
  const readFile = async (...args: Parameters<typeof promises.readFile>) => {
    // Holds a read back until shareAnswers is called. Just the latest waiting read can be
    // released, so two at the same time would leave the first one hanging.
    if (isSlow) await new Promise<void>((resolve) => (shareAnswers = resolve));
    return promises.readFile(...args);
  };
  const slowShare = { ...promises, readFile } as typeof promises;
  const { ondrel, folder, shell } = await startFileHost({ fs: { promises: slowShare } });
  const path = join(folder, "Hall.lumo");
  writeFileSync(path, "first");
  await ondrel.openProjectAt(path);
  isSlow = true;
  const slow = ondrel.saveProject({ path, content: "second" });
  // The "Replace" is there in case a question comes up. The count at the end shows that it was not
  // needed.
  shell.answers.push(path, "Replace");
  const later = ondrel.saveProjectAs({ content: "third" });
  // Gives the Save As time to overtake the waiting Save, if it could.
  await new Promise((done) => setTimeout(done, 50));
  // Cleared before the release, so that reads from here on go straight through.
  isSlow = false;
  shareAnswers();
  expect(await Promise.all([slow, later])).toMatchObject([{ ok: true }, { ok: true }]);
  expect(read(path)).toBe("third");
  expect(shell.shownDialogs).toHaveLength(1);
});

describe("a file that somebody else has saved since it was opened", () => {
  async function withForeignVersion() {
    const host = await startFileHost();
    const path = join(host.folder, "Hall.lumo");
    writeFileSync(path, "first");
    await host.ondrel.openProjectAt(path);
    // Written past the host, whose mark still belongs to "first". That difference is what a save
    // notices.
    writeFileSync(path, "colleague's");
    return { ...host, path, copy: join(host.folder, "Hall copy.lumo") };
  }

  test("keeps its content beside one's own, which goes on under a new name", async () => {
    const { ondrel, shell, path, copy } = await withForeignVersion();
    shell.answers.push("Keep Both");
    expect(await ondrel.saveProject({ path, content: "mine" })).toMatchObject({ path: copy });
    // The copy is now the known and allowed file, so work goes on there without another question.
    expect(await ondrel.saveProject({ path: copy, content: "mine 2" })).toMatchObject({ ok: true });
    expect([read(path), read(copy)]).toEqual(["colleague's", "mine 2"]);
    expect(shell.shownDialogs).toHaveLength(1);
  });

  test("is replaced only when the user says so, once", async () => {
    const { ondrel, shell, path } = await withForeignVersion();
    // Canceling settles nothing: the file still differs from the known version, and the next save
    // asks again.
    shell.answers.push("Cancel", "Replace");
    expect(await ondrel.saveProject({ path, content: "mine" })).toMatchObject({ canceled: true });
    expect(read(path)).toBe("colleague's");
    // The second save waits for the answer to the first.
    const saves = ["mine", "mine 2"].map((content) => ondrel.saveProject({ path, content }));
    expect(await Promise.all(saves)).toMatchObject([{ path }, { path }]);
    // The second save finds the version that the first has just written and noted, so it does not
    // ask. The .bak holds what stood there directly before, which is "mine".
    expect([read(path), read(`${path}.bak`)]).toEqual(["mine 2", "mine"]);
    expect(shell.shownDialogs).toHaveLength(2);
  });

  test("is asked about also when the work comes back after a crash", async () => {
    const { ondrel, folder, path } = await withForeignVersion();
    await ondrel.writeRecovery({ content: "mine", projectPath: path, projectName: null });
    // A new host on the same folder stands for the next run and starts without any known versions.
    const next = await startFileHost({ folder });
    // Brings back the path and the mark stored with the recovery copy. Without a known mark, a
    // file counts as unchanged and would be replaced without a question.
    await next.ondrel.readRecovery();
    next.shell.answers.push("Cancel");
    await next.ondrel.saveProject({ path, content: "mine" });
    expect(read(path)).toBe("colleague's");
  });
});

test("a write-protected project is replaced only when the user says so, and stays protected", async () => {
  const { ondrel, folder, shell } = await startFileHost();
  const path = join(folder, "Hall.lumo");
  writeFileSync(path, "first", { mode: 0o444 });
  await ondrel.openProjectAt(path);
  shell.answers.push("Cancel", "Replace");
  expect(await ondrel.saveProject({ path, content: "new" })).toMatchObject({ canceled: true });
  expect(read(path)).toBe("first");
  // "Replace" answers the first of these saves and holds for the rest of the run, so the second
  // one is silent.
  for (const content of ["new", "newer"]) await ondrel.saveProject({ path, content });
  // The new content has taken over the mode of the old file, 0o444.
  expect([read(path), statSync(path).mode & 0o777]).toEqual(["newer", 0o444]);
  expect(shell.shownDialogs).toHaveLength(2);
});

test("opening says why it failed, and a dismissed dialog is no failure", async () => {
  const { ondrel, folder, shell } = await startFileHost();
  // No such file exists either, so the ending is judged before the disk is looked at.
  expect(await ondrel.openProjectAt(join(folder, "notes.json"))).toMatchObject({
    code: "not-project",
    error: "Open a .lumo drawing, or an older .krn.",
  });
  expect(await ondrel.openProjectAt(join(folder, "gone.lumo"))).toMatchObject({
    code: "missing",
    error: "That drawing is not on this computer.",
  });
  // Taken in order by the three calls below: a dismissed open, a dismissed Save As, and an open of
  // a missing file.
  shell.answers.push(null, null, join(folder, "gone.lumo"));
  const dismissed = { ok: true, canceled: true, path: null };
  expect(await ondrel.openProject()).toEqual({ ...dismissed, content: null });
  expect(await ondrel.saveProjectAs({ content: "x" })).toEqual(dismissed);
  expect(await ondrel.openProject()).toMatchObject({ ok: false, content: null });
});

test("a folder that can't be written gives a sentence, and the project can still be saved later", async () => {
  const denied = Object.assign(new Error("EACCES: permission denied"), { code: "EACCES" });
  let isDenied = true;
  const { promises } = await import("node:fs");
  // Writing goes through open, while readFile is left alone, so the project can still be opened.
  const open: typeof promises.open = (...args) =>
    isDenied ? Promise.reject(denied) : promises.open(...args);
  const { ondrel, folder } = await startFileHost({ fs: { promises: { ...promises, open } } });
  const path = join(folder, "Hall.lumo");
  writeFileSync(path, "old");
  await ondrel.openProjectAt(path);
  expect(await ondrel.saveProject({ path, content: "new" })).toEqual({
    ok: false,
    canceled: false,
    path: null,
    error: expect.stringContaining("You have no permission"),
  });
  expect(read(path)).toBe("old");
  isDenied = false;
  // The failed attempt has not taken away the right to save to this path.
  expect(await ondrel.saveProject({ path, content: "new" })).toMatchObject({ ok: true });
});

test("a project that the desktop asked for reaches the page once it listens", async () => {
  const { ondrel, openFiles, page } = await startFileHost();
  // Requested before the page listens, so it has to wait in the queue.
  openFiles.request("/Jobs/Hall.lumo");
  // Adding a listener is what tells the host that the page is ready.
  ondrel.onOpenFileRequest(() => {});
  // Lets the announcement and its reply run before the check.
  await new Promise(setImmediate);
  expect(page.received).toEqual([["ondrel:openFile", "/Jobs/Hall.lumo"]]);
});
