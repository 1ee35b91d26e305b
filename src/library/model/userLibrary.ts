import { oncePerRecord } from "../../foundations/model/editing/keptValues";
import type { Id, Product } from "../../foundations/model/scene";
import type {
  ItemNames,
  LibraryFile,
  LibraryItem,
  LibraryItemOf,
  LibraryKind,
  LibraryPartItem,
  LibraryProductItem,
} from "./libraryFile";
import { isSameItem, itemNamesKey, partItemToElevationPart } from "./libraryItems";
import type { ElevationPart } from "./parts/elevationParts";
import { productOfItem } from "./products";

/**
 * The user's own products and parts, and where he has put things. Whoever needs them is given this
 * record. Lists, entries, documents and items are replaced, never changed in place.
 */

export interface UserLibraryEntry {
  localId: Id;
  document: LibraryFile;
}

/** Where the user has put items, and which folders he has made or hidden. */
export interface LibraryLayout {
  /** Folder by product id */
  schematic: Record<Id, string[]>;
  /** Folder by part id */
  elevation: Record<Id, string[]>;
  hiddenElevationFolders: string[][];
  createdElevationFolders: string[][];
}

export interface UserLibrary {
  libraries: readonly UserLibraryEntry[];
  /** Stored entries that could not be read: kept as they were, and saved behind the others. */
  unreadable: readonly unknown[];
  layout: LibraryLayout;
  /** Icon by category */
  categoryIcons: Readonly<Record<string, string>>;
  /** Older places whose libraries have already moved into the library file */
  migratedSources: readonly string[];
}

export function emptyLibraryLayout(): LibraryLayout {
  return {
    schematic: {},
    elevation: {},
    hiddenElevationFolders: [],
    createdElevationFolders: [],
  };
}

// ── Finding items ────────────────────────────────────────────────────────────

/** The items of all libraries of one kind, in the order of the libraries. */
export function userLibraryItems<Kind extends LibraryKind>(
  kind: Kind,
  { libraries }: Pick<UserLibrary, "libraries">,
): LibraryItemOf<Kind>[] {
  return libraries.flatMap(({ document }) =>
    document.kind === kind ? (document.items as LibraryItemOf<Kind>[]) : [],
  );
}

interface ItemIndex<Item> {
  byId: ReadonlyMap<Id, Item>;
  byNames: ReadonlyMap<string, Item>;
}

/** Lists ask for many items at once, so each list of libraries is indexed once. */
const libraryIndex = oncePerRecord((libraries: UserLibrary["libraries"]) => ({
  "schematic-products": indexItems(userLibraryItems("schematic-products", { libraries })),
  "elevation-parts": indexItems(userLibraryItems("elevation-parts", { libraries })),
}));

/** Of several items with one id or with the same names, the first counts. */
function indexItems<Item extends LibraryItem>(items: readonly Item[]): ItemIndex<Item> {
  const lastFirst = items.toReversed();
  return {
    byId: new Map(lastFirst.map((item) => [item.id, item])),
    byNames: new Map(lastFirst.map((item) => [itemNamesKey(item), item])),
  };
}

/** The stored product; surrounding blanks of the id do not count. */
export function userSchematicProduct(
  id: Id | undefined | null,
  { libraries }: UserLibrary,
): LibraryProductItem | undefined {
  return libraryIndex(libraries)["schematic-products"].byId.get(id?.trim() ?? "");
}

export function userElevationPart(
  id: Id | undefined | null,
  { libraries }: UserLibrary,
): LibraryPartItem | undefined {
  return libraryIndex(libraries)["elevation-parts"].byId.get(id ?? "");
}

/** What an item is turned into stays the same record until the item changes. */
const productOf = oncePerRecord(productOfItem);
const partOf = oncePerRecord(partItemToElevationPart);

export function findUserProduct(id: Id, { libraries }: UserLibrary): Product | undefined {
  const item = libraryIndex(libraries)["schematic-products"].byId.get(id);
  return item && productOf(item);
}

export function userProducts({ libraries }: UserLibrary): readonly Product[] {
  return productList(libraries);
}

const productList = oncePerRecord((libraries: UserLibrary["libraries"]): Product[] => {
  const { byId } = libraryIndex(libraries)["schematic-products"];
  const items = userLibraryItems("schematic-products", { libraries });
  return items.filter((item) => byId.get(item.id) === item).map(productOf);
});

export function findUserElevationPart(id: Id, library: UserLibrary): ElevationPart | undefined {
  const item = userElevationPart(id, library);
  return item && partOf(item);
}

/**
 * The product that an id means in a project, which may come from another machine. Without names the id
 * alone counts.
 */
export function userProductOfProject(
  id: Id,
  names: ItemNames | undefined,
  { libraries }: UserLibrary,
): LibraryProductItem | undefined {
  const { byId, byNames } = libraryIndex(libraries)["schematic-products"];
  const item = byId.get(id);
  if (!names || (item && isSameItem(item, names))) return item;
  return byNames.get(itemNamesKey(names));
}

export interface UserPartEntry {
  part: ElevationPart;
  /** The first two names of its folder; empty when there is no second one. */
  category: string;
  subcategory: string;
}

export function userElevationParts({ libraries }: UserLibrary): readonly UserPartEntry[] {
  return partEntries(libraries);
}

const partEntries = oncePerRecord((libraries: UserLibrary["libraries"]): UserPartEntry[] =>
  userLibraryItems("elevation-parts", { libraries }).map((item) => ({
    part: partOf(item),
    category: item.category?.[0] || "Custom",
    subcategory: item.category?.[1]?.trim() ?? "",
  })),
);

// ── The libraries that take new items ────────────────────────────────────────

/** Everything that the user adds goes into the library of its kind with this name. */
export const defaultLibraryNames: Readonly<Record<LibraryKind, string>> = {
  "schematic-products": "User products",
  "elevation-parts": "User parts",
};

export function findDefaultUserLibrary(
  kind: LibraryKind,
  { libraries }: UserLibrary,
): UserLibraryEntry | undefined {
  return libraries.find(
    ({ document }) => document.kind === kind && document.name === defaultLibraryNames[kind],
  );
}

/** The items of that library: what the user has added himself. */
export function ownItems<Kind extends LibraryKind>(
  kind: Kind,
  library: UserLibrary,
): readonly LibraryItemOf<Kind>[] {
  return (findDefaultUserLibrary(kind, library)?.document.items ?? []) as LibraryItemOf<Kind>[];
}
