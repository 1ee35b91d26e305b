import type nodeFs from "node:fs";
import { constants } from "node:fs";
import { basename, dirname } from "node:path";
import { isBusy } from "./fileFailures";
import { queueFileTask } from "./fileTasks";
import { backupPathFor, removeAbandonedFiles, tempPathFor } from "./temporaryFiles";

/** Node's file system; tests pass one that fails where a disk could. */
export type FileSystem = typeof nodeFs;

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
 *   write file.tmp, flush  →  keep file as file.bak  →  rename file.tmp to file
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

/**
 * The backup is the former file itself, under a second name: the new one takes its place, and is no
 * change of it. Where a disk knows no such names, it is copied, and not over the backup there was: a
 * disk that fills up here must not cost it.
 */
async function keepBackup(
  files: FileSystem["promises"],
  path: string,
  wait: (milliseconds: number) => Promise<void>,
): Promise<void> {
  const copy = tempPathFor(backupPathFor(path));
  try {
    const copyFile = () => files.copyFile(path, copy, constants.COPYFILE_FICLONE);
    await files.link(path, copy).catch(() => retryWhileBusy(copyFile, wait));
    await retryWhileBusy(() => files.rename(copy, backupPathFor(path)), wait);
  } finally {
    // A file is not renamed to another name of its own, which a save that was cut off may have left.
    await files.rm(copy, { force: true }).catch(() => {});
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
export async function retryWhileBusy<T>(
  step: () => Promise<T>,
  wait: (milliseconds: number) => Promise<void> = sleep,
): Promise<T> {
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

const sleep = (milliseconds: number): Promise<void> =>
  new Promise((done) => setTimeout(done, milliseconds));
