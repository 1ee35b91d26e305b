import { ownEntry } from "../../foundations/model/files/unknownValues";
import type { Id, Product } from "../../foundations/model/scene";
import { compareNames } from "../../foundations/model/text/textRules";
import type { LibraryPartItem } from "./libraryFile";
import { cleanFolderPath, normalizeCategoryPath, samePath } from "./libraryItems";
import { elevationPartFolders, type PartFolder } from "./parts/elevationPartFolders";
import { builtInElevationParts } from "./parts/elevationParts";
import { builtInProducts } from "./products";
import {
  type UserLibrary,
  type UserPartEntry,
  userElevationPart,
  userElevationParts,
  userLibraryItems,
} from "./userLibrary";

/**
 * Folders are paths of names from the top; the empty path is the library itself. They have no
 * records of their own: a folder exists as long as an item lies in it, it is built in, or the user
 * has made it.
 */
export type FolderPath = string[];

export interface FolderNode {
  name: string;
  path: FolderPath;
  children: FolderNode[];
}

// ── Paths ────────────────────────────────────────────────────────────────────

/** Whether a folder is the other one or lies inside it. */
export function pathStartsWith(path: readonly string[], prefix: readonly string[]): boolean {
  return prefix.length > 0 && samePath(path.slice(0, prefix.length), prefix);
}

/** The path as one text, for keys and select fields: no name holds a NUL. */
export function folderPathKey(path: readonly string[]): string {
  return path.join("\0");
}

export function parseFolderPathKey(key: string): FolderPath {
  return key === "" ? [] : key.split("\0");
}

export function canMoveFolder(folder: readonly string[], newParent: readonly string[]): boolean {
  const isRoot = folder.length === 0;
  return !isRoot && !pathStartsWith(newParent, folder) && !samePath(newParent, folder.slice(0, -1));
}

/** [A, B, C] gives [A], [A, B] and [A, B, C]. */
function leadingPaths(path: readonly string[]): FolderPath[] {
  return path.map((_name, i) => path.slice(0, i + 1));
}

// ── Trees ────────────────────────────────────────────────────────────────────

/** The top folders, each with those below it; every folder on the way to a listed one counts. */
export function buildFolderTree(paths: readonly (readonly string[])[]): FolderNode[] {
  const root: FolderNode = { name: "", path: [], children: [] };
  const nodes = new Map([["", root]]);
  for (const path of paths.flatMap(leadingPaths)) {
    const key = folderPathKey(path);
    if (nodes.has(key)) continue;
    const node: FolderNode = { name: path.at(-1) ?? "", path, children: [] };
    nodes.set(key, node);
    nodes.get(folderPathKey(path.slice(0, -1)))?.children.push(node);
  }
  for (const { children } of nodes.values()) {
    children.sort((a, b) => compareNames(a.name, b.name));
  }
  return root.children;
}

/** Every folder before those inside it, for a select field. */
export function flattenFolderTree(
  nodes: readonly FolderNode[],
): { label: string; path: FolderPath }[] {
  return nodes.flatMap(({ path, children }) => [
    { label: path.join(" / "), path },
    ...flattenFolderTree(children),
  ]);
}

// ── Where an item lies ───────────────────────────────────────────────────────

/** Where the user has put the product, else where its category says. */
export function productFolderPath(
  { id, category }: Pick<Product, "id" | "category">,
  library: UserLibrary,
): FolderPath {
  const placed = placementOf(library.layout.schematic, id);
  if (placed) return placed;
  return category.length > 0 ? category : ["Other"];
}

export function productFolderPaths(
  products: readonly Pick<Product, "id" | "category">[],
  library: UserLibrary,
): FolderPath[] {
  return products.flatMap((product) => leadingPaths(productFolderPath(product, library)));
}

function placementOf(placements: Record<Id, string[]>, id: Id): FolderPath | undefined {
  const placed = ownEntry(placements, id);
  return placed?.length ? placed : undefined;
}

export function elevationPartFolderPath(partId: Id, library: UserLibrary): FolderPath {
  return elevationPartFolderPaths([partId], library).get(partId) ?? [];
}

export function elevationPartFolderPaths(
  partIds: readonly Id[],
  library: UserLibrary,
): Map<Id, FolderPath> {
  const { elevation } = library.layout;
  const userParts = new Map(
    userElevationParts(library)
      .toReversed()
      .map((entry) => [entry.part.id, entry]),
  );
  const folderOf = (id: Id): FolderPath =>
    placementOf(elevation, id) ??
    userPartFolder(userElevationPart(id, library), userParts.get(id)) ??
    builtInPartFolders.get(id) ??
    [];
  return new Map(partIds.map((id) => [id, folderOf(id)]));
}

/** The category of a user's part; a single name is looked up among the manufacturers' folders. */
function userPartFolder(
  item: LibraryPartItem | undefined,
  entry: UserPartEntry | undefined,
): FolderPath | undefined {
  const category = cleanFolderPath(item?.category ?? []);
  if (category.length > 1) return category;
  if (!entry) return undefined;
  const name = entry.category.trim();
  if (entry.subcategory) return [name, entry.subcategory];
  return manufacturerFolder(name, entry.part.make) ?? (name ? [name] : []);
}

function manufacturerFolder(folderLabel: string, make: string | undefined): FolderPath | undefined {
  const folder = elevationPartFolders.find(({ label }) => label === folderLabel);
  if (!folder || !make) return undefined;
  return foldersInside(folder)
    .map(({ path }) => path)
    .find((path) => path.at(-1) === make);
}

/** The groups of a folder, then each of its subcategories with its groups. */
function foldersInside(folder: PartFolder): { path: FolderPath; partIds: readonly Id[] }[] {
  const groupsOf = ({ groups = [] }: PartFolder, path: FolderPath) =>
    groups.map(({ label, partIds }) => ({ path: [...path, label], partIds }));
  const top = [folder.label];
  return [
    ...groupsOf(folder, top),
    ...(folder.subcategories ?? []).flatMap((sub) => {
      const path = [...top, sub.label];
      return [{ path, partIds: sub.partIds ?? [] }, ...groupsOf(sub, path)];
    }),
  ];
}

const builtInFolders = elevationPartFolders.flatMap((folder) => [
  { path: [folder.label], partIds: folder.partIds ?? [] },
  ...foldersInside(folder),
]);

export const builtInElevationFolderPaths: readonly FolderPath[] = builtInFolders.map(
  ({ path }) => path,
);

/** A part that lies in several folders counts for the first of them. */
const builtInPartFolders: ReadonlyMap<Id, FolderPath> = new Map(
  builtInFolders.flatMap(({ path, partIds }) => partIds.map((id) => [id, path] as const)).reverse(),
);

// ── Folders of parts ─────────────────────────────────────────────────────────

export function allElevationPartIds(library: UserLibrary): Id[] {
  return [
    ...builtInElevationParts.map(({ id }) => id),
    ...userElevationParts(library).map(({ part }) => part.id),
  ];
}

/**
 * The folders to show; some come more than once. A folder that the user has moved away stays hidden
 * only as long as nothing lies in it.
 */
export function listElevationFolders(library: UserLibrary): FolderPath[] {
  const { hiddenElevationFolders, createdElevationFolders } = library.layout;
  const hidden = new Set(hiddenElevationFolders.map(folderPathKey));
  const isShown = (path: FolderPath) =>
    hidden.size === 0 || !leadingPaths(path).some((part) => hidden.has(folderPathKey(part)));
  const partFolders = elevationPartFolderPaths(allElevationPartIds(library), library).values();
  return [
    ...builtInElevationFolderPaths.filter(isShown),
    ...[...partFolders].flatMap(leadingPaths),
    ...createdElevationFolders.flatMap(leadingPaths).filter(isShown),
  ];
}

/** All folders that an assistant may file a new product in, repeats included. */
export function promptFolderPaths(library: UserLibrary): FolderPath[] {
  const builtIn = new Set(builtInProducts.map(({ id }) => id));
  const ofUser = userLibraryItems("schematic-products", library).filter(
    ({ id }) => !builtIn.has(id),
  );
  return [
    ...productFolderPaths([...builtInProducts, ...ofUser], library),
    ...listElevationFolders(library),
  ].map(normalizeCategoryPath);
}
