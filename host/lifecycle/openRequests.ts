import { realpathSync } from "node:fs";
import type { PlatformPath } from "node:path";
import path from "node:path";
import { isProjectFileName } from "../../src/foundations/model/files/projectFileNames";

/** Whether a value is the path of a project file, also one of the product's former name. */
export function isProjectFilePath(value: unknown): value is string {
  return typeof value === "string" && isProjectFileName(value.trim());
}

/**
 * The project named on a command line, as an absolute path. The last one wins. Switches are passed
 * over: the desktop adds its own to the line of a second launch.
 */
export function projectFileFromArgv(
  argv: unknown,
  workingFolder: string,
  paths: Pick<PlatformPath, "resolve"> = path,
): string | null {
  if (!Array.isArray(argv)) return null;
  const named = argv
    .filter((argument) => isProjectFilePath(argument) && !argument.startsWith("-"))
    .at(-1);
  return named === undefined ? null : paths.resolve(workingFolder, named.trim());
}

/**
 * Holds the project that the desktop asked to open until the drawing page listens. One place, not a
 * list: there is one window with one project, so a newer request replaces a waiting one.
 */
export interface OpenFileQueue {
  request(path: string): void;
  /** The page listens; a waiting path goes to it at once. */
  attach(deliver: (path: string) => void): void;
  /** The page no longer listens; requests wait for the next one. */
  detach(): void;
  pending(): string | null;
}

export function createOpenFileQueue(): OpenFileQueue {
  let waiting: string | null = null;
  let deliver: ((path: string) => void) | null = null;
  return {
    request(path) {
      if (deliver) deliver(path);
      else waiting = path;
    },
    attach(listener) {
      deliver = listener;
      const path = waiting;
      waiting = null;
      if (path !== null) listener(path);
    },
    detach() {
      deliver = null;
    },
    pending: () => waiting,
  };
}

/** The desktop asks for a project: by a double-click, a drop on the dock icon, a second launch. */
export function requestOpenFile(file: string, openFiles: OpenFileQueue): void {
  openFiles.request(realPath(file));
}

/** With links followed. A missing file keeps its path, for the page to say that it is missing. */
function realPath(file: string): string {
  try {
    return realpathSync.native(file);
  } catch {
    return file;
  }
}
