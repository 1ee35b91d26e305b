import { firstFreeId } from "../../foundations/model/editing/ids";
import type { UserLibraryContent } from "../../foundations/model/files/bridgeContract";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import type { Id } from "../../foundations/model/scene";
import type { LibraryFile, LibraryKind, LibraryValidation } from "./libraryFile";
import {
  categoryAlias,
  cleanFolderPath,
  isTextList,
  normalizeCategoryPath,
  samePath,
} from "./libraryItems";
import { validateLibrary } from "./libraryValidation";
import { elevationPartMap } from "./parts/elevationParts";
import { isBuiltInProductId } from "./products";
import {
  defaultLibraryNames,
  emptyLibraryLayout,
  type LibraryLayout,
  type UserLibrary,
  type UserLibraryEntry,
  userLibraryItems,
} from "./userLibrary";

/**
 * The user's libraries as they are stored. What is read back may come from an older version, from
 * another machine or from a damaged file, so it is cleaned here, and two stores can be merged.
 */

export function emptyUserLibraryData(): UserLibraryContent {
  return { libraries: [], layout: null, categoryIcons: null, migratedSources: [] };
}

interface CleanedLibraries {
  state: UserLibrary;
  /** The state is not what was stored: it should be saved. */
  changed: boolean;
  /** A library had the older form: its old copy should be kept before anything is saved. */
  convertedV1: boolean;
}

export function cleanUserLibraryData(data: UserLibraryContent): CleanedLibraries {
  const read = readLibraryEntries(data.libraries);
  const stored = storedLayout(data.layout);
  const normal = normalizedLayout(stored);
  const layout = withoutStalePlacements(normal, read.libraries);
  const icons = normalizedIcons(data.categoryIcons);
  return {
    state: {
      libraries: read.libraries,
      unreadable: read.unreadable,
      layout,
      categoryIcons: icons.categoryIcons,
      migratedSources: [...data.migratedSources],
    },
    changed:
      read.changed || !sameJson(stored, normal) || !sameJson(normal, layout) || icons.changed,
    convertedV1: read.convertedV1,
  };
}

function sameJson(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}

function readLibraryEntries(stored: unknown) {
  const libraries: UserLibraryEntry[] = [];
  const unreadable: unknown[] = [];
  let changed = false;
  let convertedV1 = false;
  for (const entry of Array.isArray(stored) ? stored : []) {
    const { localId, document } = recordOf(entry);
    const { result, damaged } = readableLibrary(document);
    if (typeof localId !== "string" || !result.ok) {
      unreadable.push(entry);
      continue;
    }
    if (damaged.length > 0) {
      unreadable.push({ ...entry, document: { ...recordOf(document), items: damaged } });
      if (result.file.items.length === 0) continue;
    }
    if (result.convertedFromV1) convertedV1 = true;
    const home = libraries.findIndex((library) => isRestOf(library, localId, result.file));
    const known = libraries[home];
    if (known) {
      const items = [...known.document.items, ...result.file.items];
      libraries[home] = { localId, document: { ...known.document, items } as LibraryFile };
      changed = true;
      continue;
    }
    // An edit names the library by its id, so it would put one of two alike in the place of both.
    const ownId = firstFreeId(localId, (id) => libraries.some((library) => library.localId === id));
    libraries.push({ localId: ownId, document: result.file });
    if ((damaged.length === 0 && result.file !== document) || ownId !== localId) changed = true;
  }
  return { libraries, unreadable, changed, convertedV1 };
}

/** The library with those of its items that can be read. The others stay as they were. */
function readableLibrary(document: unknown): { result: LibraryValidation; damaged: unknown[] } {
  const result = validateLibrary(document);
  const { items } = recordOf(document);
  if (result.ok || !Array.isArray(items)) return { result, damaged: [] };
  const withItems = (some: unknown[]) => validateLibrary({ ...recordOf(document), items: some });
  if (!withItems([]).ok) return { result, damaged: [] };
  const damaged = items.filter((item) => !withItems([item]).ok);
  const left = new Set(damaged);
  return { result: withItems(items.filter((item) => !left.has(item))), damaged };
}

/** Items that were damaged are stored apart; once they can be read, they come home. */
function isRestOf({ localId, document }: UserLibraryEntry, id: Id, rest: LibraryFile): boolean {
  if (localId !== id || document.kind !== rest.kind || document.name !== rest.name) return false;
  const ids = new Set(document.items.map((item) => item.id));
  return !rest.items.some((item) => ids.has(item.id));
}

const mostItemsTold = 5;

/** What of a stored library is in no panel, for its user: the library, or some of its items */
export function unreadableLibraryText(entry: unknown): string {
  const { document } = recordOf(entry);
  const { name } = recordOf(document);
  const isNamed = typeof name === "string" && name.trim() !== "";
  const library = isNamed ? `library “${name.trim()}”` : "library without a name";
  const result = validateLibrary(document);
  const problems = result.ok ? [{ field: "it", message: "has no id" }] : result.errors;
  const firstOfItems = new Map(problems.toReversed().map((problem) => [problem.item, problem]));
  firstOfItems.delete(undefined);
  const items = [...firstOfItems.values()].toReversed();
  const lines = (items.length > 0 ? items : problems.slice(0, 1)).map(
    ({ field, message, item }) => {
      const subject = item ? `The item ${item} of the ${library}` : `The ${library}`;
      const reason = `${field.replace(/^items\[\d+\]\.?/, "")} ${message}`.trim();
      return `${subject} isn’t shown, because it can’t be read: ${reason}.`;
    },
  );
  const untold = lines.length - mostItemsTold;
  const more = untold > 0 ? [`The same is true of ${untold} more of its items.`] : [];
  return [...lines.slice(0, mostItemsTold), ...more].join("\n");
}

// ── Layout ───────────────────────────────────────────────────────────────────

/** The layout with its folders spelled as the folders of items are. */
export function normalizedLayout(layout: LibraryLayout): LibraryLayout {
  return {
    schematic: mapPaths(layout.schematic, normalizeCategoryPath),
    elevation: mapPaths(layout.elevation, normalizeCategoryPath),
    hiddenElevationFolders: distinctPaths(layout.hiddenElevationFolders),
    createdElevationFolders: distinctPaths(layout.createdElevationFolders),
  };
}

/** Copies every path, so that the result shares nothing with what it was made from. */
function mapPaths(
  placements: Record<Id, string[]>,
  change: (path: string[]) => string[],
): Record<Id, string[]> {
  return Object.fromEntries(
    Object.entries(placements).map(([id, path]) => [id, [...change(path)]]),
  );
}

function distinctPaths(paths: readonly string[][]): string[][] {
  const kept: string[][] = [];
  for (const path of paths.map(normalizeCategoryPath)) {
    if (!kept.some((known) => samePath(known, path))) kept.push([...path]);
  }
  return kept;
}

function storedLayout(value: unknown): LibraryLayout {
  if (!isRecord(value)) return emptyLibraryLayout();
  return {
    schematic: storedPlacements(value.schematic),
    elevation: storedPlacements(value.elevation),
    hiddenElevationFolders: storedPaths(value.hiddenElevationFolders),
    createdElevationFolders: storedPaths(value.createdElevationFolders),
  };
}

function storedPlacements(value: unknown): Record<Id, string[]> {
  const placements = Object.entries(recordOf(value)).flatMap(([id, path]) => {
    const names = isTextList(path) ? cleanFolderPath(path) : [];
    return names.length > 0 ? [[id, names] as const] : [];
  });
  return Object.fromEntries(placements);
}

function storedPaths(value: unknown): string[][] {
  if (!Array.isArray(value)) return [];
  return value
    .filter(isTextList)
    .map(cleanFolderPath)
    .filter((path) => path.length > 0);
}

/**
 * The folder of a user's item stands in the item too. A placement that says otherwise was left
 * behind by an item that is gone or has come back from elsewhere.
 */
function withoutStalePlacements(
  layout: LibraryLayout,
  libraries: readonly UserLibraryEntry[],
): LibraryLayout {
  const keep = (
    placements: Record<Id, string[]>,
    kind: LibraryKind,
    isBuiltIn: (id: Id) => boolean,
  ) => {
    const folders = new Map(
      userLibraryItems(kind, { libraries })
        .toReversed()
        .map(({ id, category }) => [id, cleanFolderPath(category ?? [])]),
    );
    const kept = Object.entries(placements).filter(([id, path]) => {
      if (isBuiltIn(id)) return true;
      const folder = folders.get(id);
      return folder !== undefined && (folder.length === 0 || samePath(folder, path));
    });
    return Object.fromEntries(kept);
  };
  return {
    ...layout,
    schematic: keep(layout.schematic, "schematic-products", isBuiltInProductId),
    elevation: keep(layout.elevation, "elevation-parts", (id) => elevationPartMap.has(id)),
  };
}

// ── Category icons ───────────────────────────────────────────────────────────

function normalizedIcons(value: unknown) {
  const entries = Object.entries(recordOf(value)).filter(
    (entry): entry is [string, string] => typeof entry[1] === "string",
  );
  const icons = new Map(entries.filter(([name]) => categoryAlias(name) === name));
  const aliased = entries.filter(([name]) => categoryAlias(name) !== name);
  for (const [name, icon] of aliased) {
    const key = categoryAlias(name);
    if (!icons.has(key)) icons.set(key, icon);
  }
  return { categoryIcons: Object.fromEntries(icons), changed: aliased.length > 0 };
}

// ── Merging two stores ───────────────────────────────────────────────────────

/**
 * The libraries of both stores. An item that both hold differently stays as `current` has it; the
 * other one goes into a library "… (recovered)".
 */
export function mergeUserLibraryData(
  current: UserLibraryContent,
  incoming: UserLibraryContent,
  newLocalId: () => Id,
): UserLibraryContent {
  const libraries = [...current.libraries];
  const recovered: unknown[] = [];

  for (const entry of incoming.libraries) {
    if (libraries.some((known) => sameJson(known, entry))) continue;
    const library = parsedEntry(entry);
    const position = library ? matchingEntry(libraries, library) : -1;
    const match = parsedEntry(libraries[position]);
    if (!library || !match) {
      libraries.push(entry);
      continue;
    }
    if (match.document.kind !== library.document.kind) {
      libraries.push({ ...library, localId: newLocalId() });
      continue;
    }
    const { items, conflicts } = mergedItems(match.document.items, library.document.items);
    libraries[position] = { ...match, document: { ...match.document, items } };
    if (conflicts.length === 0) continue;
    const name = `${libraryName(library) || "Library"} (recovered)`;
    recovered.push({
      localId: newLocalId(),
      document: { ...library.document, name, items: conflicts },
    });
  }

  return {
    libraries: [...libraries, ...recovered],
    layout: mergeLibraryLayout(current.layout, incoming.layout),
    categoryIcons:
      current.categoryIcons || incoming.categoryIcons
        ? { ...incoming.categoryIcons, ...current.categoryIcons }
        : null,
    migratedSources: [...current.migratedSources],
  };
}

/** An entry that looks like a library, whether or not its items would pass the check */
interface ParsedEntry extends Record<string, unknown> {
  localId: Id;
  document: Record<string, unknown> & { kind: string; items: unknown[] };
}

function parsedEntry(entry: unknown): ParsedEntry | null {
  const { localId, document } = recordOf(entry);
  const { kind, items } = recordOf(document);
  const isLibrary = typeof localId === "string" && typeof kind === "string" && Array.isArray(items);
  return isLibrary ? (entry as ParsedEntry) : null;
}

function libraryName({ document }: ParsedEntry): string {
  return typeof document.name === "string" ? document.name : "";
}

/** By its id. Each store has made its default libraries itself, so those match by their name. */
function matchingEntry(libraries: readonly unknown[], library: ParsedEntry): number {
  const parsed = libraries.map(parsedEntry);
  const byId = parsed.findIndex((entry) => entry?.localId === library.localId);
  if (byId >= 0) return byId;
  const { kind } = library.document;
  const name = libraryName(library);
  const isDefault = Object.entries(defaultLibraryNames).some(
    ([ofKind, defaultName]) => ofKind === kind && defaultName === name,
  );
  if (!isDefault) return -1;
  return parsed.findIndex((entry) => entry?.document.kind === kind && libraryName(entry) === name);
}

function mergedItems(current: readonly unknown[], incoming: readonly unknown[]) {
  const items = [...current];
  const texts = new Set(current.map((item) => JSON.stringify(item)));
  const ids = new Set(current.map(itemId).filter((id) => id !== undefined));
  const conflicts: unknown[] = [];
  for (const item of incoming) {
    const text = JSON.stringify(item);
    if (texts.has(text)) continue;
    const id = itemId(item);
    if (id !== undefined && ids.has(id)) {
      conflicts.push(item);
      continue;
    }
    items.push(item);
    texts.add(text);
    if (id !== undefined) ids.add(id);
  }
  return { items, conflicts };
}

function itemId(item: unknown): string | undefined {
  const { id } = recordOf(item);
  return typeof id === "string" ? id : undefined;
}

type StoredLayout = UserLibraryContent["layout"];

/** Where both say something, the first one holds. */
function mergeLibraryLayout(first: StoredLayout, second: StoredLayout): StoredLayout {
  if (!first || !second) return first ?? second;
  const placements = (key: string) => ({ ...recordOf(second[key]), ...recordOf(first[key]) });
  const folders = (key: string) => {
    const [own, other] = [first[key], second[key]].map((list) => (Array.isArray(list) ? list : []));
    const added = other?.filter((path) => !own?.some((known) => sameJson(known, path)));
    return [...(own ?? []), ...(added ?? [])];
  };
  return {
    ...second,
    ...first,
    schematic: placements("schematic"),
    elevation: placements("elevation"),
    hiddenElevationFolders: folders("hiddenElevationFolders"),
    createdElevationFolders: folders("createdElevationFolders"),
  };
}

/** Whether a store that was read back is the one that was written. */
export function sameUserLibraryData(
  a: UserLibraryContent | null,
  b: UserLibraryContent | null,
): boolean {
  if (!a || !b) return false;
  return (
    sameJson(a.libraries, b.libraries) &&
    sameJson(a.layout ?? null, b.layout ?? null) &&
    sameJson(a.categoryIcons ?? null, b.categoryIcons ?? null) &&
    sameJson(a.migratedSources, b.migratedSources)
  );
}
