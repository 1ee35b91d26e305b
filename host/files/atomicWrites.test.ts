/*
 * Saves real files in temporary folders and checks that a save leaves the old text or the new one,
 * whole, in the queued form and the blocking one. Failures come from objects that spread Node's
 * file system and replace a few calls, so the rest still reaches the disk. Many tests compare the
 * whole folder through contentsOf, where a forgotten temporary file shows as clearly as wrong
 * text. Child programs step in where one process is not enough: the queue orders writes only
 * within its own process.
 */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import nodeFs from "node:fs";
import { basename, join } from "node:path";
import { describe, expect, test } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import { atomicWriteFile, type FileSystem, removeFileQueued } from "./atomicWrites";
import { atomicWriteFileSync } from "./blockingWrites";
import { drainFileTasks } from "./fileTasks";

const failure = (code: string) => Object.assign(new Error(`${code}: failed`), { code });

/** A disk whose renames fail in this order, then succeed; "always" fails for ever. */
function diskWithBadRenames(code: string, failures: number) {
  let tries = 0;
  const attempt = () => {
    tries += 1;
    if (tries <= failures) throw failure(code);
  };
  const fs: FileSystem = {
    ...nodeFs,
    promises: {
      ...nodeFs.promises,
      async rename(from, to) {
        attempt();
        await nodeFs.promises.rename(from, to);
      },
    },
    renameSync(from, to) {
      attempt();
      nodeFs.renameSync(from, to);
    },
  };
  return { fs, tries: () => tries };
}

/** A disk that is full as soon as the first bytes have gone out. */
const fullDisk: FileSystem = {
  ...nodeFs,
  promises: {
    ...nodeFs.promises,
    // The handle is a real one: two bytes are already in the temporary file when the failure
    // comes, so there is something to clean up.
    async open(...args) {
      const handle = await nodeFs.promises.open(...args);
      handle.writeFile = async () => {
        await handle.write("ne");
        throw failure("ENOSPC");
      };
      return handle;
    },
  },
  writeFileSync(file) {
    nodeFs.writeSync(file as number, "ne");
    throw failure("ENOSPC");
  },
};

const contentsOf = (folder: string) =>
  Object.fromEntries(
    nodeFs
      .readdirSync(folder)
      .map((name) => [name, nodeFs.readFileSync(join(folder, name), "utf8")]),
  );

/**
 * A rename that stays busy would otherwise cost 50 + 100 + 200 + 400 + 800 = 1550 ms before the
 * last try.
 */
const noWait = { wait: async () => {} };

test("overlapping saves run in order; the backup is the one before the last", async () => {
  const folder = join(temporaryFolder(), "Jobs", "Hall");
  const file = join(folder, "Hall.lumo");
  // None is awaited before the next is asked for, so all three stand in the path's queue together.
  // "one" finds nothing to keep, "two" keeps "one", and "three" keeps "two".
  const saves = ["one", "two", "three"].map((text) =>
    atomicWriteFile(nodeFs, file, text, { backup: true }),
  );
  await Promise.all(saves);
  expect(contentsOf(folder)).toEqual({ "Hall.lumo": "three", "Hall.lumo.bak": "two" });

  // A save that was cut off after its backup leaves one file under both names.
  nodeFs.rmSync(`${file}.bak`);
  // On POSIX systems, renaming one name of a file onto another name of the same file does nothing.
  // The extra link that keepBackup made then stays until its own cleanup removes it, so the folder
  // must show no third name.
  nodeFs.linkSync(file, `${file}.bak`);
  await atomicWriteFile(nodeFs, file, "four", { backup: true });
  expect(contentsOf(folder)).toEqual({ "Hall.lumo": "four", "Hall.lumo.bak": "three" });
});

test("a delete asked for after a write removes what it wrote, also when the program ends", async () => {
  const folder = temporaryFolder();
  const file = join(folder, "autosave.json");
  void atomicWriteFile(nodeFs, file, "unsaved work");
  // Neither call is awaited: the delete waits in the queue behind the write. Run at once, it could
  // find no file, raise no error, and let the write leave one afterwards.
  void removeFileQueued(nodeFs, file);
  await drainFileTasks();
  expect(contentsOf(folder)).toEqual({});
});

test("a save through a link writes the file behind it, never beside another save of that file", async () => {
  const [shared, desk] = [temporaryFolder(), temporaryFolder()];
  const file = join(shared, "Hall.lumo");
  const link = join(desk, "Hall link.lumo");
  nodeFs.writeFileSync(file, "old");
  nodeFs.symlinkSync(file, link);
  // The second save queues under the file's own name at once, while the third waits under the
  // link's name until the first has ended. So the last text is certain, and the backup may come
  // from either of the others.
  const saves = [link, file, link].map((path, save) =>
    atomicWriteFile(nodeFs, path, `save ${save}`, { backup: true }),
  );
  await Promise.all(saves);
  expect(nodeFs.readlinkSync(link)).toBe(file);
  expect(contentsOf(shared)).toEqual({
    "Hall.lumo": "save 2",
    "Hall.lumo.bak": expect.stringMatching(/^save [01]$/),
  });
  expect(nodeFs.readdirSync(desk)).toEqual(["Hall link.lumo"]);
});

test("a failed write does not hold up the next one", async () => {
  const file = join(temporaryFolder(), "Hall.lumo");
  const failing = atomicWriteFile(fullDisk, file, "one");
  // The queue keeps a promise that settles without failure, so the rejection reaches only the
  // caller of the first save.
  const next = atomicWriteFile(nodeFs, file, "two");
  await expect(failing).rejects.toThrow("ENOSPC");
  await next;
  expect(nodeFs.readFileSync(file, "utf8")).toBe("two");
});

describe("when the disk refuses", () => {
  // Each form gets a new disk, because both kinds of rename share one count of failures. 99
  // failures outlast the six tries that either form makes.
  test.each<{ what: string; code: string; fs: () => FileSystem; tries?: number }>([
    { what: "a full disk", code: "ENOSPC", fs: () => fullDisk },
    { what: "a lock that stays", code: "EPERM", fs: () => diskWithBadRenames("EPERM", 99).fs },
    {
      what: "a rename that cannot work",
      code: "ENOENT",
      // One failure is enough, because this code does not count as busy: a second try would
      // succeed, and the expected rejection would not come.
      fs: () => diskWithBadRenames("ENOENT", 1).fs,
    },
  ])("$what leaves the old file and no rubbish", async ({ code, fs }) => {
    const folder = temporaryFolder();
    const file = join(folder, "Hall.lumo");
    nodeFs.writeFileSync(file, "old");
    await expect(atomicWriteFile(fs(), file, "new", noWait)).rejects.toThrow(code);
    expect(contentsOf(folder)).toEqual({ "Hall.lumo": "old" });
    // This form takes no wait function: under the lasting lock it really blocks for 20 + 40 + 60 +
    // 80 + 100 = 300 ms.
    expect(() => atomicWriteFileSync(fs(), file, "new")).toThrow(code);
    expect(contentsOf(folder)).toEqual({ "Hall.lumo": "old" });
  });

  test("a disk that fills up while the backup is made costs neither file", async () => {
    const folder = temporaryFolder();
    const file = join(folder, "Hall.lumo");
    const start = { "Hall.lumo": "second", "Hall.lumo.bak": "first" };
    for (const text of ["first", "second"]) {
      await atomicWriteFile(nodeFs, file, text, { backup: true });
    }
    const copyPart = (_from: unknown, to: unknown) => {
      nodeFs.writeFileSync(to as string, "sec");
      throw failure("ENOSPC");
    };
    const copyFile = async (from: unknown, to: unknown) => copyPart(from, to);
    // Without a hard link, keepBackup falls back to copying. The blocking form copies from the
    // start.
    const link = async () => {
      throw failure("ENOTSUP");
    };
    const fs = {
      ...nodeFs,
      copyFileSync: copyPart,
      promises: { ...nodeFs.promises, copyFile, link },
    };
    await expect(atomicWriteFile(fs, file, "third", { backup: true })).rejects.toThrow("ENOSPC");
    expect(contentsOf(folder)).toEqual(start);
    expect(() => atomicWriteFileSync(fs, file, "third", { keepAsBackup: () => true })).toThrow(
      "ENOSPC",
    );
    expect(contentsOf(folder)).toEqual(start);
  });

  test("a file that a virus scanner holds for a moment is written after it", async () => {
    const folder = temporaryFolder();
    const file = join(folder, "Hall.lumo");
    nodeFs.writeFileSync(file, "old");
    const waits: number[] = [];
    const wait = async (milliseconds: number) => void waits.push(milliseconds);
    // All five failures hit the first rename, the one that puts the backup in place. Its sixth try
    // works, and the new file is then renamed at once. One more failure would end the save.
    const disk = diskWithBadRenames("EBUSY", 5);
    await atomicWriteFile(disk.fs, file, "new", { backup: true, wait });
    expect(waits).toEqual([50, 100, 200, 400, 800]);
    expect(contentsOf(folder)).toEqual({ "Hall.lumo": "new", "Hall.lumo.bak": "old" });

    const blockingDisk = diskWithBadRenames("EBUSY", 2);
    atomicWriteFileSync(blockingDisk.fs, file, "newer");
    expect(blockingDisk.tries()).toBe(3);
  });
});

test("a save removes what dead writers of its file left, and nothing that a living one still writes", async () => {
  const folder = temporaryFolder();
  const file = join(folder, "Hall.lumo");
  const names: string[] = [];
  // Notes the name of the temporary file, which the caller is not told, and ends the save at once,
  // since ENOENT is not retried.
  const rename = async (from: unknown) => {
    names.push(basename(String(from)));
    throw failure("ENOENT");
  };
  const failing = { ...nodeFs, promises: { ...nodeFs.promises, rename } };
  await expect(atomicWriteFile(failing, file, "")).rejects.toThrow("ENOENT");
  const [living = ""] = names;
  // spawnSync returns after its program has ended, so this number belongs to a process that is
  // gone. The rest of the name still matches this computer and this file.
  const dead = living.replace(
    String(process.pid),
    String(spawnSync(process.execPath, ["--version"]).pid),
  );
  // Three names that must stay: the writer still runs, the file is another one, or the part that
  // stands for the computer is not this computer's.
  const ofOthers = [living, dead.replace("Hall", "Foyer"), dead.replace(/lumo\.\w+/, "lumo.other")];
  for (const name of [dead, ...ofOthers]) nodeFs.writeFileSync(join(folder, name), "");

  await atomicWriteFile(nodeFs, file, "saved");
  expect(Object.keys(contentsOf(folder)).sort()).toEqual(["Hall.lumo", ...ofOthers].sort());
});

test("two programs that save one file at once leave one of its saves, whole, and a whole backup", async () => {
  const file = join(temporaryFolder(), "Hall.lumo");
  const module = new URL("./atomicWrites.ts", import.meta.url).href;
  const program = `
    import fs from "node:fs";
    import { atomicWriteFile } from "${module}";
    const [file, letter] = process.argv.slice(1);
    for (let save = 0; save < 60; save++)
      await atomicWriteFile(fs, file, letter.repeat(300_000 + save), { backup: true });`;
  const ends = ["a", "b"].map((letter) => {
    const args = ["--import", "tsx", "--input-type=module", "-e", program, file, letter];
    const saving = spawn(process.execPath, args, { stdio: "inherit" });
    return new Promise((end) => saving.once("exit", end));
  });
  // A save that fails would end its program with another exit code, so two zeros also mean that
  // all 120 saves went through.
  expect(await Promise.all(ends)).toEqual([0, 0]);
  for (const path of [file, `${file}.bak`]) {
    expect(nodeFs.readFileSync(path, "utf8")).toMatch(/^(a+|b+)$/);
  }
}, 60_000);

test("a save keeps the file's permissions, and so does its backup", async () => {
  const folder = temporaryFolder();
  const file = join(folder, "Hall.lumo");
  nodeFs.writeFileSync(file, "old");
  // A umask of 022 takes the group's write bit from 0o664 when the file is opened, so this mode
  // arrives only through the chmod that follows. The backup has it because it is the former file
  // itself.
  for (const mode of [0o600, 0o664]) {
    nodeFs.chmodSync(file, mode);
    await atomicWriteFile(nodeFs, file, "new", { backup: true });
    const modes = [file, `${file}.bak`].map((path) => nodeFs.statSync(path).mode & 0o777);
    expect(modes).toEqual([mode, mode]);
  }
});

test.each([252, 255])("a name of %s bytes can be saved, with a backup", async (length) => {
  const folder = temporaryFolder();
  // padEnd gives length - 6 letters; the ö takes two bytes, which makes length - 5, and ".lumo"
  // adds five. With 252 bytes, ".bak" would make 256, one over the limit where bytes count, so the
  // backup's name loses a letter.
  const file = join(folder, `${"Hörsaal".padEnd(length - 6, "x")}.lumo`);
  await atomicWriteFile(nodeFs, file, "one", { backup: true });
  await atomicWriteFile(nodeFs, file, "two", { backup: true });
  expect(Object.values(contentsOf(folder)).sort()).toEqual(["one", "two"]);
});

test("a damaged list never replaces the good backup, and only the user may read the file", () => {
  const folder = temporaryFolder();
  const file = join(folder, "list.json");
  const isGood = (text: string) => text.startsWith("good");
  for (const text of ["good 1", "good 2"])
    atomicWriteFileSync(nodeFs, file, text, { keepAsBackup: isGood });
  // Takes the place of "good 2". The next save reads "damaged", isGood refuses it, and so "good 1"
  // stays as the backup.
  nodeFs.writeFileSync(file, "damaged");
  atomicWriteFileSync(nodeFs, file, "good 3", { keepAsBackup: isGood });
  expect(contentsOf(folder)).toEqual({ "list.json": "good 3", "list.json.bak": "good 1" });
  expect(nodeFs.statSync(file).mode & 0o777).toBe(0o600);
});

test("a program killed while saving leaves one of its saves, whole", async () => {
  const folder = temporaryFolder();
  const module = new URL("./atomicWrites.ts", import.meta.url).href;
  // Each save holds one letter a million times over, so that a part or a mixture shows.
  const program = `
    import fs from "node:fs";
    import { atomicWriteFile } from "${module}";
    for (let save = 0; ; save++) {
      const text = "abcdefghij"[save % 10].repeat(1_000_000);
      await atomicWriteFile(fs, process.argv[1], text, { backup: true });
      process.stdout.write("saved");
    }`;
  const killAfter = async (milliseconds: number) => {
    const file = join(folder, `${milliseconds}.lumo`);
    const saving = spawn(
      process.execPath,
      ["--import", "tsx", "--input-type=module", "-e", program, file],
      { stdio: ["ignore", "pipe", "inherit"] },
    );
    // The first save must be complete before the delay starts, or there might be no file to read
    // after the kill.
    await new Promise((saved) => saving.stdout.once("data", saved));
    await new Promise((later) => setTimeout(later, milliseconds));
    await kill(saving);
    const text = nodeFs.readFileSync(file, "utf8");
    expect(text.length).toBe(1_000_000);
    expect(new Set(text).size).toBe(1);
  };
  // A save takes some milliseconds: the kills come at all of its steps.
  await Promise.all([0, 1, 2, 3.5, 5, 7, 9, 12].map(killAfter));
}, 60_000);

/**
 * SIGKILL cannot be caught, so the child gets no chance to tidy up. The listener is set before the
 * signal, and waiting for the exit makes sure that the child no longer writes while the test
 * reads.
 */
function kill(process: ChildProcess): Promise<void> {
  const ended = new Promise<void>((resolve) => process.once("exit", () => resolve()));
  process.kill("SIGKILL");
  return ended;
}
