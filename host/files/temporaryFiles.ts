import { createHash } from "node:crypto";
import { hostname } from "node:os";
import { basename, dirname, join } from "node:path";
import type { FileSystem } from "./atomicWrites";
import { errorCode } from "./fileFailures";

/** The files beside a file while it is written. */

/** Computers that share a folder can't tell whose processes still run, but by this. */
const computer = createHash("sha256")
  .update(hostname().split(".", 1)[0] ?? "")
  .digest("hex")
  .slice(0, 8);
let writes = 0;

/** A name for one write alone: two programs may save the same file at the same moment. */
export function tempPathFor(path: string): string {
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
