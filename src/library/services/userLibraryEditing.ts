import { hasSameFields } from "../../foundations/model/editing/recordCopies";
import { ownEntry } from "../../foundations/model/files/unknownValues";
import type { Id, SceneComponent, SchematicDevice } from "../../foundations/model/scene";
import { productOfDevice } from "../model/knownModels";
import {
  type LibraryFile,
  type LibraryItem,
  type LibraryItemOf,
  type LibraryKind,
  type LibraryPartItem,
  type LibraryProductItem,
  newLibraryFile,
  otherLibraryKind,
} from "../model/libraryFile";
import {
  categoryAlias,
  hasBodySize,
  isPartOnly,
  isSameItem,
  normalizeCategoryPath,
  productItemToPartItem,
} from "../model/libraryItems";
import { validateLibrary } from "../model/libraryValidation";
import { elevationPartMap } from "../model/parts/elevationParts";
import { type ProductOverrides, userItemOfDevice } from "../model/productLookup";
import { isBuiltInProductId } from "../model/products";
import {
  defaultLibraryNames,
  findDefaultUserLibrary,
  ownItems,
  type UserLibraryEntry,
  userElevationPart,
  userLibraryItems,
  userSchematicProduct,
} from "../model/userLibrary";
import { libraryState, setLibraryState } from "./libraryState";
import { commitLibraries, saveUserLibrary } from "./userLibrarySaving";

/**
 * Every change of the user's libraries. A change that would leave a library unreadable at the next
 * start is refused: it returns false and changes nothing.
 */

/** Unique over all machines: libraries travel between them. */
export function newLibraryLocalId(): Id {
  const random = Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36));
  return `lib-${Date.now().toString(36)}-${random.join("")}`;
}

export function isBuiltInItemId(id: Id): boolean {
  return isBuiltInProductId(id) || elevationPartMap.has(id);
}

/** The library that takes new items, made when the first one comes. */
export function defaultUserLibrary(kind: LibraryKind): UserLibraryEntry {
  const known = findDefaultUserLibrary(kind, libraryState());
  if (known) return known;
  const document = newLibraryFile(kind, defaultLibraryNames[kind]);
  const entry = { localId: newLibraryLocalId(), document };
  setLibraryState({ libraries: [...libraryState().libraries, entry] });
  commitLibraries();
  return entry;
}

export function replaceUserLibraryDocument(localId: Id, document: LibraryFile): void {
  setLibraryState({
    libraries: libraryState().libraries.map((entry) =>
      entry.localId === localId ? { localId, document } : entry,
    ),
  });
  commitLibraries();
}

// ── Adding ───────────────────────────────────────────────────────────────────

/** An item with the same id gives way to the new one. */
export function addUserProduct(item: LibraryProductItem): boolean {
  return addItems("schematic-products", [item]);
}

export function addUserElevationPart(item: LibraryPartItem): boolean {
  return addItems("elevation-parts", [item]);
}

/** All of them or none. */
export function addUserElevationParts(items: readonly LibraryPartItem[]): boolean {
  return addItems("elevation-parts", items);
}

function addItems(kind: LibraryKind, items: readonly LibraryItem[]): boolean {
  const { localId, document } = defaultUserLibrary(kind);
  const added = new Map(items.map((item) => [item.id, item]));
  const others = (document.items as LibraryItem[]).filter(({ id }) => !added.has(id));
  // The others passed the check when they came.
  const result = validateLibrary({ ...document, items: [...added.values()] });
  if (!result.ok) return false;
  const file = { ...result.file, items: [...others, ...result.file.items] } as LibraryFile;
  replaceUserLibraryDocument(localId, file);
  return true;
}

/**
 * Files a product of the project. What fits into a rack can be put there too, on elevations. The part
 * that the user has drawn for it stays its own, and both have one depth. False when
 * the library can't hold the product.
 */
export function saveProductToUserLibrary(saved: LibraryProductItem): boolean {
  const stored = userSchematicProduct(saved.id, libraryState());
  const item = { ...storedSizes(stored), ...saved };
  if (isPartOnly(item)) return savePartOnly(item);
  const isRackGear = hasBodySize(item) && item.rackUnits !== undefined && item.rackMountable;
  const moduleId =
    stored?.moduleId ?? (isRackGear && !userElevationPart(item.id, libraryState()) && item.id);
  if (moduleId) item.moduleId = moduleId;
  if (!addUserProduct(item)) return false;

  const part = userElevationPart(item.moduleId, libraryState());
  if (item.moduleId === item.id && hasBodySize(item)) addUserElevationParts([bodyOf(item, true)]);
  else if (part && item.depthIn !== undefined && !isSameLength(part.depthIn, item.depthIn)) {
    updateUserElevationPart(part.id, { depthIn: item.depthIn });
  }
  return true;
}

/** No schematic offers it any more. */
function savePartOnly(item: LibraryProductItem): boolean {
  if (!addUserElevationPart(bodyOf(item, false))) return false;
  deleteUserItem(item.id, "schematic-products");
  return true;
}

/** The part of a product, with the face that the user has drawn for it. */
export function bodyOf(item: LibraryProductItem, isTwin: boolean): LibraryPartItem {
  const part = productItemToPartItem(item, isTwin);
  const { moduleView, modulePieces } = userElevationPart(part.id, libraryState()) ?? {};
  const keepsOwn = !part.modulePieces && moduleView && modulePieces?.length;
  return keepsOwn ? { ...part, moduleView, modulePieces } : part;
}

/** A product of the project has all three lengths or none; the library keeps what it knows. */
function storedSizes(item: LibraryProductItem | undefined): Partial<LibraryProductItem> {
  return {
    ...(item?.widthIn !== undefined && { widthIn: item.widthIn }),
    ...(item?.depthIn !== undefined && { depthIn: item.depthIn }),
    ...(item?.heightIn !== undefined && { heightIn: item.heightIn }),
  };
}

/** Lengths that differ by less come from rounding. */
function isSameLength(a: number, b: number): boolean {
  return Math.abs(a - b) <= 0.001;
}

// ── Updating ─────────────────────────────────────────────────────────────────

/** A field that the changes name without a value is removed. */
type ItemChanges<Item> = { [Field in Exclude<keyof Item, "id">]?: Item[Field] | undefined };

/** False when there is no such item, or when it would no longer fit into a library. */
export function updateUserSchematicProduct(
  id: Id,
  changes: ItemChanges<LibraryProductItem>,
): boolean {
  return updateItems("schematic-products", new Map([[id, changes]]));
}

export function updateUserElevationPart(id: Id, changes: ItemChanges<LibraryPartItem>): boolean {
  return updateItems("elevation-parts", new Map([[id, changes]]));
}

function updateItems(kind: LibraryKind, changes: ReadonlyMap<Id, object>): boolean {
  const libraries = changedLibraries(kind, (item) => {
    const change = changes.get(item.id);
    return change ? withChanges(item, change) : item;
  });
  if (!libraries || !areReadable(kind, libraries)) return false;
  setLibraryState({ libraries });
  commitLibraries();
  return true;
}

function withChanges(item: LibraryItem, changes: object): LibraryItem {
  const merged = Object.entries({ ...item, ...changes, id: item.id });
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined)) as never;
}

/** A library that fails the check would be gone from the panel at the next start. */
function areReadable(kind: LibraryKind, libraries: readonly UserLibraryEntry[]): boolean {
  const before = new Set<LibraryItem>(userLibraryItems(kind, libraryState()));
  const items = userLibraryItems(kind, { libraries }).filter((item) => !before.has(item));
  return validateLibrary({ ...newLibraryFile(kind, "Changed"), items }).ok;
}

/**
 * The list of libraries with some items of one kind changed or, where the change gives null, left
 * out. What did not change keeps its identity; null when nothing did.
 */
function changedLibraries(
  kind: LibraryKind,
  change: (item: LibraryItem) => LibraryItem | null,
  libraries = libraryState().libraries,
): readonly UserLibraryEntry[] | null {
  const changed = libraries.map((entry) => {
    if (entry.document.kind !== kind) return entry;
    const before: readonly LibraryItem[] = entry.document.items;
    const items = before.flatMap((item) => change(item) ?? []);
    return hasSameFields(items, before)
      ? entry
      : { ...entry, document: { ...entry.document, items } as LibraryFile };
  });
  return changed.some((entry, i) => entry !== libraries[i]) ? changed : null;
}

/** Puts items into other folders: the paths stand under their ids. */
export function setUserItemCategories(
  kind: LibraryKind,
  paths: ReadonlyMap<Id, string[]>,
): boolean {
  const changes = new Map(
    [...paths].map(([id, path]) => [id, { category: normalizeCategoryPath(path) }]),
  );
  return updateItems(kind, changes);
}

// ── Deleting ─────────────────────────────────────────────────────────────────

export function deleteUserItem(id: Id, kind: LibraryKind): boolean {
  return deleteUserItems([id], kind) > 0;
}

/**
 * The number of items removed. A product takes its own body with it and the other way round: both have
 * one id. A partner of another id stays, without its link.
 */
export function deleteUserItems(ids: readonly Id[], kind: LibraryKind): number {
  const wanted = new Set(ids.map((id) => id.trim()).filter((id) => id && !isBuiltInItemId(id)));
  const removed = userLibraryItems(kind, libraryState()).filter(({ id }) => wanted.has(id));
  if (removed.length === 0) return 0;

  const gone = new Set(removed.map(({ id }) => id));
  const without = changedLibraries(kind, (item) => (gone.has(item.id) ? null : item));
  const libraries = without ?? libraryState().libraries;
  const otherKind = otherLibraryKind(kind);
  const link = otherKind === "schematic-products" ? "moduleId" : "schematicId";
  const withoutPartner = (item: LibraryItem & { moduleId?: Id; schematicId?: Id }) => {
    const partnerId = item[link];
    if (!partnerId || !gone.has(partnerId)) return item;
    return partnerId === item.id ? null : withChanges(item, { [link]: undefined });
  };
  const unlinked = changedLibraries(otherKind, withoutPartner, libraries);
  setLibraryState({ libraries: unlinked ?? libraries });
  if (removeLayoutEntries([...gone])) saveUserLibrary("layout");
  commitLibraries();
  return removed.length;
}

/** Forgets where these items of the user were put. The caller saves and tells the views. */
export function removeLayoutEntries(ids: readonly Id[]): boolean {
  const { layout } = libraryState();
  const gone = new Set(ids.map((id) => id.trim()).filter((id) => id && !isBuiltInItemId(id)));
  const without = (placements: Record<Id, string[]>) =>
    Object.fromEntries(Object.entries(placements).filter(([id]) => !gone.has(id)));
  const isPlaced = [...gone].some(
    (id) => Object.hasOwn(layout.schematic, id) || Object.hasOwn(layout.elevation, id),
  );
  if (!isPlaced) return false;
  const schematic = without(layout.schematic);
  setLibraryState({ layout: { ...layout, schematic, elevation: without(layout.elevation) } });
  return true;
}

// ── A product and the part that draws it ─────────────────────────────────────

/** The products and parts that can be linked to one another. */
export function linkableUserProducts(): LibraryItemOf<"schematic-products">[] {
  return userLibraryItems("schematic-products", libraryState()).filter(
    ({ id }) => !isBuiltInProductId(id),
  );
}

export function linkableUserParts(): LibraryItemOf<"elevation-parts">[] {
  return ownItems("elevation-parts", libraryState()).filter(({ id }) => !elevationPartMap.has(id));
}

export type LinkResult =
  | { ok: true }
  | { ok: false; reason: "missing" }
  /** The user has to say whose depth both keep. */
  | {
      ok: false;
      reason: "depth";
      moduleDepth: number;
      schematicDepth: number;
      moduleName: string;
      schematicName: string;
    };

export interface LinkRequest {
  moduleId: Id;
  productId: Id;
  /** Whose depth both get, when they differ */
  keepSide?: "module" | "schematic";
}

/** Makes a part the body of a product. Partners that either had before lose their link. */
export function linkModuleToProduct({ moduleId, productId, keepSide }: LinkRequest): LinkResult {
  const part = userElevationPart(moduleId, libraryState());
  const product = userSchematicProduct(productId, libraryState());
  if (!part || !product) return { ok: false, reason: "missing" };

  const { depthIn: schematicDepth } = product;
  const differs = schematicDepth !== undefined && !isSameLength(part.depthIn, schematicDepth);
  if (differs && !keepSide) {
    const names = { moduleName: part.name, schematicName: product.name };
    const moduleDepth = part.depthIn;
    return { ok: false, reason: "depth", moduleDepth, schematicDepth, ...names };
  }

  const depthIn = keepSide === "schematic" ? (schematicDepth ?? part.depthIn) : part.depthIn;
  return linkAll([{ part, product, depthIn }]) ? { ok: true } : { ok: false, reason: "missing" };
}

/** Many at once, by the ids of the products; both get the depth of the part. */
export function linkModulesToProducts(moduleIds: ReadonlyMap<Id, Id>): void {
  const library = libraryState();
  const links = [...moduleIds].flatMap(([productId, moduleId]) => {
    const part = userElevationPart(moduleId, library);
    const product = userSchematicProduct(productId, library);
    return part && product ? [{ part, product, depthIn: part.depthIn }] : [];
  });
  if (links.length > 0) linkAll(links);
}

interface Link {
  part: LibraryPartItem;
  product: LibraryProductItem;
  depthIn: number;
}

function linkAll(links: readonly Link[]): boolean {
  const parts = new Map<Id, ItemChanges<LibraryPartItem>>();
  const products = new Map<Id, ItemChanges<LibraryProductItem>>();
  for (const { part, product, depthIn } of links) {
    const { schematicId } = { ...part, ...parts.get(part.id) };
    const { moduleId } = { ...product, ...products.get(product.id) };
    if (schematicId) {
      products.set(schematicId, { ...products.get(schematicId), moduleId: undefined });
    }
    if (moduleId) parts.set(moduleId, { ...parts.get(moduleId), schematicId: undefined });
    parts.set(part.id, { schematicId: product.id, depthIn });
    products.set(product.id, { moduleId: part.id, depthIn });
  }
  return updateItems("elevation-parts", parts) && updateItems("schematic-products", products);
}

/**
 * A part that became deeper on a drawing is so in the library, and so is its product. In a colleague's
 * project, its id may be that of something else here.
 */
export function propagateComponentDepth(component: SceneComponent): void {
  const { moduleId, partId, make, model = "", size } = component;
  const depthIn = size.d;
  const names = { name: model, model, ...(make && { make }) };
  const part = userElevationPart(moduleId ?? partId, libraryState());
  if (!part || !isSameItem(part, names)) return;
  if (part.depthIn !== depthIn) updateUserElevationPart(part.id, { depthIn });
  const product = userSchematicProduct(part.schematicId, libraryState());
  if (product && product.depthIn !== depthIn) updateUserSchematicProduct(product.id, { depthIn });
}

/** The same for the product that a device is now. */
export function propagateProductDepth(
  device: SchematicDevice,
  depthIn: number,
  products: ProductOverrides,
): void {
  const { id: productId } = productOfDevice(device, products, libraryState()) ?? {};
  const product = productId && userItemOfDevice({ productId }, products, libraryState());
  if (!product) return;
  if (product.depthIn !== depthIn) updateUserSchematicProduct(product.id, { depthIn });
  const part = userElevationPart(product.moduleId, libraryState());
  if (part && part.depthIn !== depthIn) updateUserElevationPart(part.id, { depthIn });
}

// ── Icons of categories ──────────────────────────────────────────────────────

export function userCategoryIcon(category: string): string | undefined {
  return ownEntry(libraryState().categoryIcons, categoryAlias(category));
}

/** Tells no view: the item that the icon was chosen for is added next. */
export function setCategoryIcon(category: string, iconId: string): void {
  const { categoryIcons } = libraryState();
  const added = Object.fromEntries([[categoryAlias(category), iconId]]);
  setLibraryState({ categoryIcons: { ...categoryIcons, ...added } });
  saveUserLibrary("icons");
}
