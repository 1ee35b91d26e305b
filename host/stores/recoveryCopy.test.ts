import nodeFs, { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { describe, expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { recoveryFilePath } from "./recoveryCopy";

const read = (path: string) => readFileSync(path, "utf8");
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
  state.leaving = "closing";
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

test("a copy that nobody could read or offer outlives new work, and comes back at a later start", async () => {
  const first = await startFileHost();
  const { folder, userData } = first;
  await first.ondrel.writeRecovery({ ...entry, content: "earlier work" });
  expect(await first.ondrel.keepRecovery()).toEqual({ ok: true });
  await first.ondrel.writeRecovery(entry);

  const second = await startFileHost({ folder });
  expect((await second.ondrel.readRecovery()).recovery?.content).toBe("unsaved work");
  // This version can't read it, but a later one may.
  const foreign = '{"version":99,"content":"work"}';
  writeFileSync(recoveryFilePath(userData), foreign);
  expect(await second.ondrel.readRecovery()).toEqual({ ok: true, recovery: null });
  await second.ondrel.writeRecovery(entry);
  await second.ondrel.clearRecovery();

  const third = await startFileHost({ folder });
  expect((await third.ondrel.readRecovery()).recovery?.content).toBe("earlier work");
  await third.ondrel.clearRecovery();
  await (await startFileHost({ folder })).ondrel.readRecovery();
  const kept = readdirSync(dirname(recoveryFilePath(userData)));
  expect(kept.map((name) => read(join(userData, "Recovery", name)))).toEqual([foreign]);
});

const project = (savedAt: string) => JSON.stringify({ format: "kestrin", version: 16, savedAt });
const [early, late] = ["2027-01-01T10:00:00.000Z", "2027-01-01T10:00:09.000Z"];

test.each([
  ["read", ["readFile"]],
  ["read or moved", ["readFile", "rename"]],
] as const)(
  "a copy that can't be %s for a moment is offered whatever is saved before its user answers",
  async (_what, held) => {
    const first = await startFileHost();
    const path = join(first.folder, "Other.lumo");
    writeFileSync(path, "{}");
    const saveOther = async ({ ondrel }: typeof first) => {
      await ondrel.openProjectAt(path);
      expect(await ondrel.saveProject({ path, content: project(late) })).toMatchObject({
        ok: true,
      });
    };
    await first.ondrel.writeRecovery({ ...entry, content: project(early) });

    const steps = held.map((step) => [step, holding(first.userData, nodeFs.promises[step])]);
    const promises = { ...nodeFs.promises, ...Object.fromEntries(steps) };
    const second = await startFileHost({ folder: first.folder, fs: { promises } });
    expect((await second.ondrel.readRecovery()).recovery).toBeNull();
    await saveOther(second);

    for (const run of ["next", "one after a kill"]) {
      const later = await startFileHost({ folder: first.folder });
      const { recovery } = await later.ondrel.readRecovery();
      expect(recovery?.content, run).toBe(project(early));
      await saveOther(later);
    }
  },
);

/** As a virus scanner holds the recovery copy */
function holding(userData: string, step: (...values: never[]) => unknown) {
  return (...values: never[]) => {
    if (String(values[0]) !== recoveryFilePath(userData)) return step(...values);
    return Promise.reject(Object.assign(new Error("EBUSY: resource busy"), { code: "EBUSY" }));
  };
}

describe("after a kill between a save and the removal of the copy", () => {
  test.each([
    ["older work", early, late, false],
    ["the same work", late, late, false],
    ["newer work", late, early, true],
  ])("%s is offered: %s against %s, %s", async (_what, copied, saved, isOffered) => {
    const first = await startFileHost();
    const path = join(first.folder, "Hall.lumo");
    writeFileSync(path, "{}");
    await first.ondrel.openProjectAt(path);
    await first.ondrel.writeRecovery({ ...entry, content: project(copied), projectPath: path });
    await first.ondrel.saveProject({ path, content: project(saved) });

    const { ondrel, userData } = await startFileHost({ folder: first.folder });
    expect((await ondrel.readRecovery()).recovery !== null).toBe(isOffered);
    expect(existsSync(recoveryFilePath(userData))).toBe(isOffered);
  });

  test("whoever has unsaved work is asked, though somebody else has saved the file since", async () => {
    const first = await startFileHost();
    const path = join(first.folder, "Hall.lumo");
    writeFileSync(path, project(early));
    await first.ondrel.openProjectAt(path);
    await first.ondrel.writeRecovery({ ...entry, content: project(early), projectPath: path });
    writeFileSync(path, project(late));

    const asked: string[] = [];
    const { ondrel, shell } = await startFileHost({ folder: first.folder });
    const { recovery } = await ondrel.readRecovery();
    expect(recovery).toMatchObject({ projectPath: path, othersSave: { savedAt: late } });
    Object.assign(shell.dialogs, {
      message: async (_: unknown, { message }: { message: string }) => {
        asked.push(message);
        return 2;
      },
    });
    expect(await ondrel.saveProject({ path, content: "restored" })).toMatchObject({
      canceled: true,
    });
    expect(asked).toEqual(["“Hall.lumo” was changed elsewhere since you opened it."]);
  });

  test("work on a file that nobody has saved since is offered, wherever the clock was set", async () => {
    const first = await startFileHost();
    const path = join(first.folder, "Hall.lumo");
    writeFileSync(path, project(late));
    await first.ondrel.openProjectAt(path);
    await first.ondrel.writeRecovery({ ...entry, content: project(early), projectPath: path });
    const { ondrel } = await startFileHost({ folder: first.folder });
    expect((await ondrel.readRecovery()).recovery?.content).toBe(project(early));
  });
});
