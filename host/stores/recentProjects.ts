import { basename, dirname, isAbsolute, join } from "node:path";
import type { RecentProject } from "../../src/foundations/model/files/bridgeContract";
import { isProjectFileName } from "../../src/foundations/model/files/projectFileNames";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import type { RequestRegistry } from "../bridge/requestRegistry";
import { type FileSystem, isPresent } from "../files/atomicWrites";
import { replaceFileUnflushed } from "../files/blockingWrites";

const LIMIT = 8;
const LOOK_LIMIT_MS = 1000;

interface Entry {
  path: string;
  openedAt: number;
}

interface RecentProjects {
  /** Newest first. A project whose file is gone stays listed: its drive may come back. */
  list(): Promise<RecentProject[]>;
  remember(path: unknown): void;
  forget(path: unknown): void;
}

const recentProjectsPath = (userData: string): string => join(userData, "recent-projects.json");

/** The projects opened or saved last. A list that can't be read or written never stops any work. */
export function createRecentProjects(
  fs: FileSystem,
  file: string,
  now: () => number = Date.now,
): RecentProjects {
  let entries: Entry[] | null = null;
  const current = () => {
    entries ??= readEntries(fs, file);
    return entries;
  };
  const change = (changed: Entry[]) => {
    entries = changed.slice(0, LIMIT);
    try {
      replaceFileUnflushed(fs, file, `${JSON.stringify({ projects: entries }, null, 2)}\n`);
    } catch {
      // The list in memory serves until the program ends.
    }
  };

  return {
    list: () =>
      Promise.all(
        current().map(async ({ path, openedAt }) => ({
          path,
          name: projectName(path),
          folder: dirname(path),
          kind: projectKind(path),
          openedAt,
          missing: !(await mayBePresent(fs, path)),
        })),
      ),
    remember(path) {
      if (!isProjectPath(path)) return;
      const others = current().filter((entry) => entry.path !== path);
      change([{ path, openedAt: now() }, ...others]);
    },
    forget(path) {
      change(current().filter((entry) => entry.path !== path));
    },
  };
}

/** The file's name without its ending, unless the ending is all there is. */
export function projectName(path: string): string {
  return basename(path).replace(/(?<=.)\.(lumo|krn)$/i, "");
}

function projectKind(path: string): "lumo" | "krn" {
  return /\.krn$/i.test(path) ? "krn" : "lumo";
}

export function registerRecentProjectRequests(host: {
  requests: RequestRegistry;
  fs: FileSystem;
  userData: string;
}): void {
  const recent = createRecentProjects(host.fs, recentProjectsPath(host.userData));
  host.requests.onRequest("ondrel:recentProjects", {
    answer: () => recent.list(),
    refuse: () => [],
  });
  host.requests.onRequest("ondrel:rememberRecentProject", {
    answer(path) {
      recent.remember(path);
      return true;
    },
    refuse: () => false,
  });
  host.requests.onRequest("ondrel:forgetRecentProject", {
    answer(path) {
      recent.forget(path);
      return true;
    },
    refuse: () => false,
  });
}

/**
 * A share that has gone away may take half a minute to say so. The welcome screen waits for this
 * list, so after a moment the project counts as there; opening it tells the truth.
 */
function mayBePresent(fs: FileSystem, path: string): Promise<boolean> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, LOOK_LIMIT_MS, true);
    void isPresent(fs.promises, path).then((present) => {
      clearTimeout(timer);
      resolve(present);
    });
  });
}

function readEntries(fs: FileSystem, file: string): Entry[] {
  try {
    const stored: unknown = JSON.parse(fs.readFileSync(file, "utf8"));
    if (!isRecord(stored) || !Array.isArray(stored.projects)) return [];
    return stored.projects.flatMap(readEntry).slice(0, LIMIT);
  } catch {
    return [];
  }
}

function readEntry(value: unknown): Entry[] {
  if (!isRecord(value)) return [];
  const { path, openedAt } = value;
  if (!isProjectPath(path) || typeof openedAt !== "number" || !Number.isFinite(openedAt)) return [];
  return [{ path, openedAt }];
}

function isProjectPath(path: unknown): path is string {
  return typeof path === "string" && isAbsolute(path) && isProjectFileName(path);
}
