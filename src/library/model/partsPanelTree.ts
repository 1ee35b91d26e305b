import type { Id } from "../../foundations/model/scene";
import { compareNames } from "../../foundations/model/text/textRules";
import {
  elevationPartFolderPaths,
  type FolderPath,
  folderPathKey,
  listElevationFolders,
} from "./libraryFolders";
import { elevationPartFolders, type PartSubfolder } from "./parts/elevationPartFolders";
import {
  builtInElevationParts,
  type ElevationPart,
  elevationPartMap,
} from "./parts/elevationParts";
import { type UserLibrary, userElevationParts } from "./userLibrary";

/** A folder of the parts panel, with everything in it in the order in which the panel shows it. */
export interface PartsFolder {
  name: string;
  path: FolderPath;
  /** Under which the panel remembers whether it is open */
  openKey: FolderOpenKey;
  isBuiltIn: boolean;
  parts: ElevationPart[];
  children: PartsFolder[];
  /** Also those of the folders inside it */
  partCount: number;
}

/** Stored for each level on its own. */
export interface FolderOpenKey {
  level: "category" | "subcategory" | "group";
  key: string;
}

/** The user's own parts; a built-in part wins over one of them with the same id. */
export function ownUserParts(library: UserLibrary) {
  return userElevationParts(library).filter(({ part }) => !elevationPartMap.has(part.id));
}

/**
 * All folders with their parts. Names that differ only in case are one folder, spelled as the first
 * of them. People have their place elsewhere.
 */
export function partsPanelTree(library: UserLibrary): PartsFolder[] {
  const root = newFolder([]);
  const folders = new Map([["", root]]);

  function folderAt(path: FolderPath): PartsFolder {
    const key = foldedKey(path);
    const known = folders.get(key);
    if (known) return known;
    const parent = folderAt(path.slice(0, -1));
    const folder = newFolder([...parent.path, path.at(-1) ?? ""]);
    folders.set(key, folder);
    parent.children.push(folder);
    return folder;
  }

  for (const path of listElevationFolders(library)) folderAt(path);
  const parts = [...builtInElevationParts, ...ownUserParts(library).map(({ part }) => part)];
  const paths = elevationPartFolderPaths(
    parts.map(({ id }) => id),
    library,
  );
  const placed = new Set<Id>();
  for (const part of parts) {
    const path = paths.get(part.id) ?? [];
    if (part.kind === "person" || path.length === 0 || placed.has(part.id)) continue;
    placed.add(part.id);
    folderAt(path).parts.push(part);
  }
  finishFolder(root);
  return root.children.sort(byName);
}

function newFolder(path: FolderPath): PartsFolder {
  const builtIn = builtInOpenKeys.get(folderPathKey(path));
  return {
    name: path.at(-1) ?? "",
    path,
    openKey: builtIn ?? userOpenKey(path),
    isBuiltIn: builtIn !== undefined,
    parts: [],
    children: [],
    partCount: 0,
  };
}

/** Counts, and puts the user's folders behind the built-in ones, which keep their order. */
function finishFolder(folder: PartsFolder): void {
  const { parts, children } = folder;
  children.forEach(finishFolder);
  folder.partCount = children.reduce((count, child) => count + child.partCount, parts.length);
  const isOfUser = ({ isBuiltIn }: PartsFolder) => !isBuiltIn;
  folder.children = [
    ...children.filter(({ isBuiltIn }) => isBuiltIn),
    ...children.filter(isOfUser).sort(byName),
  ];
}

const byName = (a: PartsFolder, b: PartsFolder) => compareNames(a.name, b.name);

function foldedKey(path: FolderPath): string {
  return folderPathKey(path.map((name) => name.trim().toLowerCase()));
}

// ── Which folders are open ───────────────────────────────────────────────────

function userOpenKey(path: FolderPath): FolderOpenKey {
  const name = path.join("/").toLowerCase();
  return path.length === 1
    ? { level: "category", key: `user:${name}` }
    : { level: "group", key: `folder:${name}` };
}

const builtInOpenKeys: ReadonlyMap<string, FolderOpenKey> = new Map(
  elevationPartFolders.flatMap((folder) => {
    const top = [folder.label];
    return [
      openKeyEntry(top, "category", folder.id),
      ...groupKeys(folder, top),
      ...(folder.subcategories ?? []).flatMap((subfolder) => {
        const path = [...top, subfolder.label];
        return [openKeyEntry(path, "subcategory", subfolder.id), ...groupKeys(subfolder, path)];
      }),
    ];
  }),
);

function groupKeys({ groups = [] }: PartSubfolder, path: FolderPath) {
  return groups.map(({ id, label }) => openKeyEntry([...path, label], "group", id));
}

function openKeyEntry(path: FolderPath, level: FolderOpenKey["level"], key: string) {
  return [folderPathKey(path), { level, key }] as const;
}
