import { createHash } from "node:crypto";
import type nodeFs from "node:fs";
import { constants } from "node:fs";
import { hostname } from "node:os";
import { basename, dirname, join, resolve } from "node:path";

/** Node's file system; tests pass one that fails where a disk could. */
export type FileSystem = typeof nodeFs;

/** Computers that share a folder can't tell whose processes still run, but by this. */
const computer = createHash("sha256")
  .update(hostname().split(".", 1)[0] ?? "")
  .digest("hex")
  .slice(0, 8);
let writes = 0;

/** A name for one write alone: two programs may save the same file at the same moment. */
function tempPathFor(path: string): string {
  writes += 1;
  return besideWithEnding(path, `.${computer}-${writes}.${process.pid}.tmp`);
}

/** Holds what the file held before the last write that made a backup. */
export const backupPathFor = (path: string): string => besideWithEnding(path, ".bak");

/** The longest name of a file: in bytes, on Windows in letters */
const LONGEST_NAME = 255;

/** The path with an ending; the end of a very long name makes room for it. */
function besideWithEnding(path: string, ending: string): string {
  const letters = [...basename(path)];
  const isTooLong = () => {
    const name = letters.join("") + ending;
    return (process.platform === "win32" ? name.length : Buffer.byteLength(name)) > LONGEST_NAME;
  };
  if (!isTooLong()) return path + ending;
  while (isTooLong()) letters.pop();
  return join(dirname(path), letters.join("") + ending);
}

interface AtomicWriteOptions {
  /** Keeps the previous file as a backup. */
  backup?: boolean;
  /** Permission bits of the file; otherwise it keeps those that it has. */
  mode?: number;
  /** False: a missing folder is a failure ("ENOENT"). Otherwise it is made. */
  makeFolder?: boolean;
  platform?: NodeJS.Platform;
  wait?: (milliseconds: number) => Promise<void>;
}

/**
 * Replaces a file so that a crash, a power loss or a full disk leaves the old file or the new one,
 * never a part of either:
 *
 *   write file.tmp, flush  →  copy file to file.bak  →  rename file.tmp to file
 *
 * Writes of one path run one after the other, in the order in which they were asked for.
 */
export function atomicWriteFile(
  fs: FileSystem,
  path: string,
  data: string | Uint8Array,
  options: AtomicWriteOptions = {},
): Promise<void> {
  return queueBehindLink(fs, path, (file) => replaceFile(fs.promises, file, data, options));
}

/** Deletes a file after every write that was asked for before. A missing file is no error. */
export function removeFileQueued(fs: FileSystem, path: string): Promise<void> {
  return queueBehindLink(fs, path, (file) => fs.promises.rm(file, { force: true }));
}

/**
 * Runs a task on the file that a path leads to. A rename onto a link would replace the link and
 * leave the file that everybody else opens as it was. Through a link, the task waits for the work
 * of both names, so that no two writes share a temporary file.
 */
function queueBehindLink(
  fs: FileSystem,
  path: string,
  task: (file: string) => Promise<void>,
): Promise<void> {
  return queueFileTask(path, async () => {
    const file = await fileBehindLink(fs.promises, path);
    return file === path ? task(path) : queueFileTask(file, () => task(file));
  });
}

/** Only the last part of the path counts: a folder may be reached through links. */
async function fileBehindLink(files: FileSystem["promises"], path: string): Promise<string> {
  try {
    return (await files.lstat(path)).isSymbolicLink() ? await files.realpath(path) : path;
  } catch {
    // No file yet, or a link that leads nowhere: the path itself takes the new file.
    return path;
  }
}

/** The last task of each path that has work, settled without a failure. */
const lastTasks = new Map<string, Promise<void>>();

/** Runs a task when the path's earlier tasks have ended, however they ended. */
export function queueFileTask<T>(path: string, task: () => Promise<T>): Promise<T> {
  const key = resolve(path);
  const previous = lastTasks.get(key);
  const running = previous ? previous.then(task) : task();
  const ended = running
    .then(
      () => {},
      () => {},
    )
    .then(() => {
      if (lastTasks.get(key) === ended) lastTasks.delete(key);
    });
  lastTasks.set(key, ended);
  return running;
}

/** Waits for all queued work, so that the program doesn't end in the middle of it. */
export async function drainFileTasks(): Promise<void> {
  while (lastTasks.size > 0) await Promise.all(lastTasks.values());
}

async function replaceFile(
  files: FileSystem["promises"],
  path: string,
  data: string | Uint8Array,
  options: AtomicWriteOptions,
): Promise<void> {
  const { platform = process.platform, wait = sleep } = options;
  const tempPath = tempPathFor(path);
  if (options.makeFolder !== false) await files.mkdir(dirname(path), { recursive: true });
  // First, because the disk may be full of them.
  await removeAbandonedFiles(files, dirname(path), basename(path)).catch(() => {});
  const mode = options.mode ?? (await permissionsOf(files, path));
  // Private from its first byte on, if the file is.
  const file = await files.open(tempPath, "wx", mode);
  try {
    try {
      // Some servers know no permissions.
      if (mode !== undefined) await file.chmod(mode).catch(() => {});
      await file.writeFile(data);
      await file.sync();
    } finally {
      await file.close();
    }
    // The first save of a file has nothing to keep.
    if (options.backup && (await isPresent(files, path))) await keepBackup(files, path, wait);
    // Windows replaces no write-protected file.
    if (platform === "win32" && mode && isWriteProtected(mode)) await files.chmod(path, 0o666);
    await retryWhileBusy(() => files.rename(tempPath, path), wait);
  } catch (error) {
    await files.rm(tempPath, { force: true }).catch(() => {});
    throw error;
  }
  // Windows cannot open a folder to flush it.
  if (platform !== "win32") await flushFolder(files, dirname(path)).catch(() => {});
}

/** Undefined when there is no file yet, or when the disk won't tell. */
export async function permissionsOf(
  files: FileSystem["promises"],
  path: string,
): Promise<number | undefined> {
  const found = await files.stat(path).catch(() => undefined);
  return found && found.mode & 0o777;
}

export const isWriteProtected = (permissions: number): boolean => (permissions & 0o222) === 0;

/** Through a copy of its own: a disk that fills up here must not cost the backup there was. */
async function keepBackup(
  files: FileSystem["promises"],
  path: string,
  wait: (milliseconds: number) => Promise<void>,
): Promise<void> {
  const copy = tempPathFor(backupPathFor(path));
  try {
    await retryWhileBusy(() => files.copyFile(path, copy, constants.COPYFILE_FICLONE), wait);
    await retryWhileBusy(() => files.rename(copy, backupPathFor(path)), wait);
  } catch (error) {
    await files.rm(copy, { force: true }).catch(() => {});
    throw error;
  }
}

/** Never blocks: a share that has gone away may take half a minute to say so. */
export function isPresent(files: FileSystem["promises"], path: string): Promise<boolean> {
  return files.access(path).then(
    () => true,
    () => false,
  );
}

/** Puts the rename itself on the disk. */
async function flushFolder(files: FileSystem["promises"], folder: string): Promise<void> {
  const handle = await files.open(folder, "r");
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}

const RETRY_WAITS = [50, 100, 200, 400, 800];

/** Virus scanners and cloud folders on Windows hold a fresh file for a moment. */
async function retryWhileBusy(
  step: () => Promise<void>,
  wait: (milliseconds: number) => Promise<void>,
): Promise<void> {
  for (const milliseconds of RETRY_WAITS) {
    try {
      return await step();
    } catch (error) {
      if (!isBusy(error)) throw error;
      await wait(milliseconds);
    }
  }
  return step();
}

/**
 * The blocking form, for small lists that the user alone may read. The current file becomes the
 * backup only when `keepAsBackup` accepts its text, so that a damaged file never replaces a good
 * backup.
 */
export function atomicWriteFileSync(
  fs: FileSystem,
  path: string,
  body: string,
  { keepAsBackup }: { keepAsBackup?: (currentText: string) => boolean } = {},
): void {
  const tempPath = tempPathFor(path);
  fs.mkdirSync(dirname(path), { recursive: true });
  try {
    const file = fs.openSync(tempPath, "w", 0o600);
    try {
      fs.writeFileSync(file, body, "utf8");
      fs.fsyncSync(file);
    } finally {
      fs.closeSync(file);
    }
    const current = keepAsBackup ? readTextIfPresent(fs, path) : null;
    if (current !== null && keepAsBackup?.(current)) keepBackupBlocking(fs, path);
    renameWhileBusy(fs, tempPath, path);
  } catch (error) {
    removeQuietly(fs, tempPath);
    throw error;
  }
}

function keepBackupBlocking(fs: FileSystem, path: string): void {
  const copy = tempPathFor(backupPathFor(path));
  try {
    fs.copyFileSync(path, copy, constants.COPYFILE_FICLONE);
    renameWhileBusy(fs, copy, backupPathFor(path));
  } catch (error) {
    removeQuietly(fs, copy);
    throw error;
  }
}

/**
 * For files whose loss costs the user nothing but a habit, such as the zoom of a page: whole or not
 * at all, but neither flushed nor kept as a backup, because they are written all the time.
 */
export function replaceFileUnflushed(
  fs: FileSystem,
  path: string,
  body: string,
  { mode }: { mode?: number } = {},
): void {
  const tempPath = tempPathFor(path);
  fs.mkdirSync(dirname(path), { recursive: true });
  try {
    fs.writeFileSync(tempPath, body, { encoding: "utf8", mode });
    fs.renameSync(tempPath, path);
  } catch (error) {
    removeQuietly(fs, tempPath);
    throw error;
  }
}

/**
 * Removes what writers left in a folder that were killed before they could rename it: for all files,
 * or for those whose names begin alike. Every computer removes its own.
 */
export async function removeAbandonedFiles(
  files: FileSystem["promises"],
  folder: string,
  nameOfFile = "",
): Promise<void> {
  // Enough to tell files apart, and never cut to make room for an ending.
  const start = nameOfFile.slice(0, 40);
  for (const name of await files.readdir(folder)) {
    const [, writtenOn, writer] = /\.(\w+)-\d+\.(\d+)\.tmp$/.exec(name) ?? [];
    if (writtenOn !== computer || !name.startsWith(start) || isRunning(Number(writer))) continue;
    await files.rm(join(folder, name), { force: true });
  }
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch (error) {
    return errorCode(error) !== "ESRCH";
  }
}

function removeQuietly(fs: FileSystem, path: string): void {
  try {
    fs.rmSync(path, { force: true });
  } catch {
    // The write's own failure is the one to report.
  }
}

/** The file's text, or null when there is no file. Other failures are thrown. */
export function readTextIfPresent(fs: FileSystem, path: string): string | null {
  try {
    return fs.readFileSync(path, "utf8");
  } catch (error) {
    if (errorCode(error) === "ENOENT") return null;
    throw error;
  }
}

function renameWhileBusy(fs: FileSystem, from: string, to: string): void {
  for (let attempt = 1; ; attempt++) {
    try {
      fs.renameSync(from, to);
      return;
    } catch (error) {
      if (attempt === 6 || !isBusy(error)) throw error;
      blockFor(20 * attempt);
    }
  }
}

/** The system's code of a failure, such as "ENOENT", or empty text. */
export function errorCode(error: unknown): string {
  const code = error instanceof Error && "code" in error ? error.code : "";
  return typeof code === "string" ? code : "";
}

const isBusy = (error: unknown): boolean => ["EPERM", "EBUSY", "EACCES"].includes(errorCode(error));

const sleep = (milliseconds: number): Promise<void> =>
  new Promise((done) => setTimeout(done, milliseconds));

function blockFor(milliseconds: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds);
}
