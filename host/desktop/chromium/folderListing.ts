import { readdir, stat } from "node:fs/promises";
import { dirname, join, parse, resolve } from "node:path";
import type { FileFilter } from "../desktopShell";

export interface FolderEntry {
  name: string;
  isFolder: boolean;
  /** Milliseconds since 1970; null where the file can't be looked at. */
  changedAt: number | null;
}

export interface FolderListing {
  folder: string;
  /** Null at the top of a drive. */
  parent: string | null;
  entries: FolderEntry[];
  /** Why the folder can't be shown. */
  error?: string;
}

const byName = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });

/** A folder as a file dialog shows it: folders first, then the files that the filter admits. */
export async function listFolder(folder: string, filter?: FileFilter): Promise<FolderListing> {
  const path = resolve(folder);
  const parent = parse(path).root === path ? null : dirname(path);
  try {
    const names = (await readdir(path)).filter((name) => !name.startsWith("."));
    const entries = await Promise.all(names.map((name) => readEntry(path, name)));
    return {
      folder: path,
      parent,
      entries: entries
        .filter((entry) => entry.isFolder || !filter || admits(filter, entry.name))
        .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || byName.compare(a.name, b.name)),
    };
  } catch (error) {
    return { folder: path, parent, entries: [], error: folderError(error) };
  }
}

/** A link counts as what it leads to. */
async function readEntry(folder: string, name: string): Promise<FolderEntry> {
  try {
    const found = await stat(join(folder, name));
    return { name, isFolder: found.isDirectory(), changedAt: found.mtimeMs };
  } catch {
    return { name, isFolder: false, changedAt: null };
  }
}

function admits({ extensions }: FileFilter, name: string): boolean {
  const lower = name.toLowerCase();
  return extensions.some((ending) => ending === "*" || lower.endsWith(`.${ending.toLowerCase()}`));
}

/** The name with the filter's extension, unless it has one of them already. */
export function withExtension(name: string, filter: FileFilter): string {
  const [first] = filter.extensions;
  return !first || admits(filter, name) ? name : `${name.replace(/\.+$/, "")}.${first}`;
}

/** A path as the user types it: from the shown folder, from the home folder, or a whole one. */
export function typedPath(text: string, folder: string, home: string): string {
  const trimmed = text.trim();
  const fromHome = /^~(?=$|[/\\])/.test(trimmed);
  return fromHome ? join(home, trimmed.slice(1)) : resolve(folder, trimmed);
}

function folderError(error: unknown): string {
  const { code } = error as NodeJS.ErrnoException;
  if (code === "EACCES" || code === "EPERM") return "You have no permission to open this folder.";
  if (code === "ENOENT" || code === "ENOTDIR") return "This folder does not exist.";
  return "This folder can't be read.";
}
