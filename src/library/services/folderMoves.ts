import type { Id, Product } from "../../foundations/model/scene";
import type { LibraryKind } from "../model/libraryFile";
import {
  allElevationPartIds,
  builtInElevationFolderPaths,
  canMoveFolder,
  elevationPartFolderPaths,
  type FolderPath,
  listElevationFolders,
  pathStartsWith,
  productFolderPath,
} from "../model/libraryFolders";
import { cleanFolderPath, normalizeCategoryPath, samePath } from "../model/libraryItems";
import { type LibraryLayout, userElevationPart, userSchematicProduct } from "../model/userLibrary";
import { libraryState } from "./libraryState";
import { setUserItemCategories } from "./userLibraryEditing";
import { setLibraryLayout } from "./userLibrarySaving";

/**
 * Making folders and moving items between them. Each move answers whether anything moved; a
 * refused one changes nothing.
 */

const longestFolderName = 60;
/** Folders may nest without end, but the category of an item has room for so many names. */
const deepestCategory = 6;

/** What keeps a folder from having this name. */
export function folderNameProblem(name: string): string | null {
  const { length } = name.trim();
  if (length === 0 || /[/\\]/.test(name)) return "Enter a folder name without slashes.";
  const isTooLong = length > longestFolderName;
  return isTooLong ? `Enter a folder name of at most ${longestFolderName} letters.` : null;
}

/** The new folder, or the one that already has this name there; null when it can't be made. */
export function createElevationFolder(parent: FolderPath, name: string): FolderPath | null {
  const folderName = name.trim();
  if (folderNameProblem(folderName)) return null;

  const parentPath = cleanFolderPath(parent);
  const folders = listElevationFolders(libraryState());
  const isListed = folders.some((path) => samePath(path, parentPath));
  if (parentPath.length > 0 && !isListed) return null;

  const isSameName = (other = "") => other.trim().toLowerCase() === folderName.toLowerCase();
  const known = folders.find(
    (path) => samePath(path.slice(0, -1), parentPath) && isSameName(path.at(-1)),
  );
  if (known) return known;

  const path = [...parentPath, folderName];
  const layout = libraryState().layout;
  setLibraryLayout({
    ...layout,
    createdElevationFolders: [...layout.createdElevationFolders, path],
    hiddenElevationFolders: withoutPaths(layout.hiddenElevationFolders, [path]),
  });
  return path;
}

function withoutPaths(paths: readonly FolderPath[], removed: readonly FolderPath[]): FolderPath[] {
  return paths.filter((path) => !removed.some((other) => samePath(other, path)));
}

// ── Products ─────────────────────────────────────────────────────────────────

/** Products can't lie in the library itself: from there they go into "Other". */
export function moveProductsToFolder(ids: readonly Id[], path: FolderPath): boolean {
  const target = cleanFolderPath(path);
  return placeProducts(samePlace(ids, target.length > 0 ? target : ["Other"]));
}

export function moveProductFolder(
  products: readonly Pick<Product, "id" | "category">[],
  folder: FolderPath,
  newParent: FolderPath,
): boolean {
  const move = folderMove(folder, newParent);
  if (!move) return false;
  const placements = products
    .map((product) => [product.id, productFolderPath(product, libraryState())] as const)
    .filter(([, path]) => pathStartsWith(path, move.from))
    .map(([id, path]) => [id, move.pathAfter(path)] as const);
  return placeProducts(new Map(placements));
}

function placeProducts(placements: Placements): boolean {
  if (placements.size === 0 || !fitsItems("schematic-products", placements)) return false;
  const layout = libraryState().layout;
  setLibraryLayout({ ...layout, schematic: withPlacements(layout.schematic, placements) });
  setUserItemCategories("schematic-products", placements);
  return true;
}

// ── Parts ────────────────────────────────────────────────────────────────────

export function movePartsToFolder(ids: readonly Id[], path: FolderPath): boolean {
  const target = cleanFolderPath(path);
  return target.length > 0 && placeParts(samePlace(ids, target), libraryState().layout);
}

/**
 * Moves the folder with all parts and all folders of the user in it. A built-in folder is hidden at
 * its old place; its own subfolders keep their paths.
 */
export function moveElevationFolder(folder: FolderPath, newParent: FolderPath): boolean {
  const move = folderMove(folder, newParent);
  if (!move) return false;

  const library = libraryState();
  const placements = new Map(
    [...elevationPartFolderPaths(allElevationPartIds(library), library)]
      .filter(([, path]) => pathStartsWith(path, move.from))
      .map(([id, path]) => [id, move.pathAfter(path)] as const),
  );
  const { layout } = library;
  const isMoved = (path: FolderPath) => pathStartsWith(path, move.from);
  if (placements.size === 0 && !layout.createdElevationFolders.some(isMoved)) return false;

  const isBuiltIn = builtInElevationFolderPaths.some((path) => samePath(path, move.from));
  const hidden = withoutPaths(layout.hiddenElevationFolders, [move.from, move.to]);
  return placeParts(placements, {
    ...layout,
    createdElevationFolders: layout.createdElevationFolders.map((path) =>
      isMoved(path) ? move.pathAfter(path) : path,
    ),
    hiddenElevationFolders: isBuiltIn ? [...hidden, move.from] : hidden,
  });
}

function placeParts(placements: Placements, layout: LibraryLayout): boolean {
  if (!fitsItems("elevation-parts", placements)) return false;
  setLibraryLayout({
    ...layout,
    elevation: withPlacements(layout.elevation, placements),
    // A folder that takes parts shows again.
    hiddenElevationFolders: withoutPaths(layout.hiddenElevationFolders, [...placements.values()]),
  });
  setUserItemCategories("elevation-parts", placements);
  return true;
}

// ── What all moves share ─────────────────────────────────────────────────────

/** New folder by the id of the item */
type Placements = ReadonlyMap<Id, FolderPath>;

function samePlace(ids: readonly Id[], path: FolderPath): Placements {
  const known = ids.map((id) => id.trim()).filter(Boolean);
  return new Map(known.map((id) => [id, path]));
}

function withPlacements(placed: Record<Id, string[]>, placements: Placements) {
  return Object.fromEntries([...Object.entries(placed), ...placements]);
}

/** Null when the folder can't move there. */
function folderMove(folder: FolderPath, newParent: FolderPath) {
  const from = cleanFolderPath(folder);
  const parent = cleanFolderPath(newParent);
  if (!canMoveFolder(from, parent)) return null;
  const to = [...parent, ...from.slice(-1)];
  return { from, to, pathAfter: (path: FolderPath) => [...to, ...path.slice(from.length)] };
}

/** The folder of a user's item stands in the item too, which has to be read again at next start. */
function fitsItems(kind: LibraryKind, placements: Placements): boolean {
  const userItem = kind === "schematic-products" ? userSchematicProduct : userElevationPart;
  return [...placements].every(
    ([id, path]) =>
      !userItem(id, libraryState()) || normalizeCategoryPath(path).length <= deepestCategory,
  );
}
