import { constants } from "node:fs";
import { dirname } from "node:path";
import type { FileSystem } from "./atomicWrites";
import { errorCode, isBusy } from "./fileFailures";
import { backupPathFor, tempPathFor } from "./temporaryFiles";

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

function blockFor(milliseconds: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds);
}

/** Keeps a file that can't be understood from being written over. Gives its new path. */
export function moveAside(fs: FileSystem, file: string, time = new Date()): string {
  const keptAt = `${file}.unreadable-${timeStamp(time)}`;
  fs.renameSync(file, keptAt);
  return keptAt;
}

/** A time that can stand in a file's name on every system. */
export function timeStamp(time: Date): string {
  return time.toISOString().replace(/[:.]/g, "-");
}
