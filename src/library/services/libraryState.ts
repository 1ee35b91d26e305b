import type { Id, Product } from "../../foundations/model/scene";
import type {
  ItemNames,
  LibraryFile,
  LibraryItemOf,
  LibraryKind,
  LibraryPartItem,
  LibraryProductItem,
} from "../model/libraryFile";
import { isSameItem, itemNamesKey, partItemToElevationPart } from "../model/libraryItems";
import type { ElevationPart } from "../model/parts/elevationParts";
import { productOfItem } from "../model/products";

/**
 * What the client holds of the user's libraries, and where the open project keeps its products.
 * Everything reads them here; only the other services of this folder and tests change them.
 * Lists, entries, documents and items are replaced, never changed in place.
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

export interface UserLibraryState {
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

export function emptyLibraryState(): UserLibraryState {
  return {
    libraries: [],
    unreadable: [],
    layout: emptyLibraryLayout(),
    categoryIcons: {},
    migratedSources: [],
  };
}

let state = emptyLibraryState();
let revision = 0;
const changeListeners = new Set<() => void>();

export function libraryState(): UserLibraryState {
  return state;
}

/** Neither saves nor tells anybody: the service that changes the libraries does both. */
export function setLibraryState(changes: Partial<UserLibraryState>): void {
  state = { ...state, ...changes };
}

export function userLibraries(): readonly UserLibraryEntry[] {
  return state.libraries;
}

export function currentLibraryLayout(): LibraryLayout {
  return state.layout;
}

/** Rises with every change: views take it as their snapshot. */
export function libraryRevision(): number {
  return revision;
}

/** Returns the function that ends the subscription. */
export function onLibraryChange(listener: () => void): () => void {
  changeListeners.add(listener);
  return () => changeListeners.delete(listener);
}

export function notifyLibraryChange(): void {
  revision++;
  for (const listener of [...changeListeners]) listener();
}

// ── Finding items ────────────────────────────────────────────────────────────

/** The items of all libraries of one kind, in the order of the libraries. */
export function userLibraryItems<Kind extends LibraryKind>(
  kind: Kind,
  libraries = state.libraries,
): LibraryItemOf<Kind>[] {
  return libraries.flatMap(({ document }) =>
    document.kind === kind ? (document.items as LibraryItemOf<Kind>[]) : [],
  );
}

/** Drawings ask for products with every frame, so each list of libraries is indexed once. */
interface LibraryIndex {
  products: ItemIndex<LibraryProductItem, Product>;
  parts: ItemIndex<LibraryPartItem, ElevationPart>;
}

interface ItemIndex<Item, Record> {
  items: ReadonlyMap<Id, Item>;
  /** Filled when the first item is looked up by its names */
  byNames?: ReadonlyMap<string, Item>;
  /** What the items have been turned into so far */
  records: Map<Id, Record>;
}

const indexes = new WeakMap<readonly UserLibraryEntry[], LibraryIndex>();

function libraryIndex(): LibraryIndex {
  const { libraries } = state;
  let index = indexes.get(libraries);
  if (!index) {
    index = {
      products: indexItems(userLibraryItems("schematic-products", libraries)),
      parts: indexItems(userLibraryItems("elevation-parts", libraries)),
    };
    indexes.set(libraries, index);
  }
  return index;
}

/** Of several items with one id, the first counts. */
function indexItems<Item extends { id: Id }, Record>(
  items: readonly Item[],
): ItemIndex<Item, Record> {
  return {
    items: new Map(items.toReversed().map((item) => [item.id, item])),
    records: new Map(),
  };
}

/** The stored product; surrounding blanks of the id do not count. */
export function userSchematicProduct(id: Id | undefined | null): LibraryProductItem | undefined {
  return libraryIndex().products.items.get(id?.trim() ?? "");
}

export function userElevationPart(id: Id | undefined | null): LibraryPartItem | undefined {
  return libraryIndex().parts.items.get(id ?? "");
}

export function findUserProduct(id: Id | undefined | null): Product | undefined {
  return convertedItem(id ?? "", libraryIndex().products, productOfItem);
}

export function findUserElevationPart(id: Id | undefined | null): ElevationPart | undefined {
  return convertedItem(id ?? "", libraryIndex().parts, partItemToElevationPart);
}

/**
 * The item that an id meant elsewhere: in a library file, or in a project that may come from another
 * machine. Without names the id alone counts.
 */
export function linkedUserItem<Kind extends LibraryKind>(
  kind: Kind,
  id: Id | undefined,
  names: ItemNames | undefined,
): LibraryItemOf<Kind> | undefined {
  const { products, parts } = libraryIndex();
  const index = (kind === "schematic-products" ? products : parts) as ItemIndex<
    LibraryItemOf<Kind>,
    unknown
  >;
  const item = index.items.get(id ?? "");
  if (!names || (item && isSameItem(item, names))) return item;
  index.byNames ??= new Map(
    [...index.items.values()].toReversed().map((it) => [itemNamesKey(it), it]),
  );
  return index.byNames.get(itemNamesKey(names));
}

/** The record of an item stays the same object until the libraries change. */
function convertedItem<Item, Record>(
  id: Id,
  { items, records }: ItemIndex<Item, Record>,
  convert: (item: Item) => Record,
): Record | undefined {
  const item = items.get(id);
  if (!item) return undefined;
  const record = records.get(id) ?? convert(item);
  records.set(id, record);
  return record;
}

export interface UserPartEntry {
  part: ElevationPart;
  /** The first two names of its folder; empty when there is no second one. */
  category: string;
  subcategory: string;
}

const partEntries = new WeakMap<readonly UserLibraryEntry[], UserPartEntry[]>();

export function userElevationParts(): readonly UserPartEntry[] {
  const { libraries } = state;
  const known = partEntries.get(libraries);
  if (known) return known;
  const entries = userLibraryItems("elevation-parts", libraries).map((item) => ({
    part: partItemToElevationPart(item),
    category: item.category?.[0] || "Custom",
    subcategory: item.category?.[1]?.trim() ?? "",
  }));
  partEntries.set(libraries, entries);
  return entries;
}

// ── The libraries that take new items ────────────────────────────────────────

/** Everything that the user adds goes into the library of its kind with this name. */
export const defaultLibraryNames: Readonly<Record<LibraryKind, string>> = {
  "schematic-products": "User products",
  "elevation-parts": "User parts",
};

export function findDefaultUserLibrary(kind: LibraryKind): UserLibraryEntry | undefined {
  return state.libraries.find(
    ({ document }) => document.kind === kind && document.name === defaultLibraryNames[kind],
  );
}

export function userProductItems(): readonly LibraryProductItem[] {
  return defaultItems("schematic-products");
}

export function userPartItems(): readonly LibraryPartItem[] {
  return defaultItems("elevation-parts");
}

function defaultItems<Kind extends LibraryKind>(kind: Kind): readonly LibraryItemOf<Kind>[] {
  return (findDefaultUserLibrary(kind)?.document.items ?? []) as LibraryItemOf<Kind>[];
}
