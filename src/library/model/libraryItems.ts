import { firstFreeId } from "../../foundations/model/editing/ids";
import { oncePerRecord } from "../../foundations/model/editing/keptValues";
import { hasSameFields, isSameTree } from "../../foundations/model/editing/recordCopies";
import { isRecord } from "../../foundations/model/files/unknownValues";
import { railSpanSlots } from "../../foundations/model/geometry/railSlots";
import type { Id, Product } from "../../foundations/model/scene";
import { slugText } from "../../foundations/model/text/textRules";
import { deviceRoles, normalizeRole } from "./deviceRoles";
import type {
  ItemNames,
  LibraryItem,
  LibraryKind,
  LibraryPartItem,
  LibraryProductItem,
} from "./libraryFile";
import type { ElevationPart } from "./parts/elevationParts";
import { productManufacturer, productModel } from "./productNames";
import { plainPort, productHasFormats } from "./products";

export function isProductItem(item: LibraryItem, kind: LibraryKind): item is LibraryProductItem {
  return kind === "schematic-products" && "ports" in item;
}

export function productToLibraryItem(product: Product): LibraryProductItem {
  const { id, displayName, category, role, description, manufacturer, model, sizeIn } = product;
  return {
    id,
    name: displayName,
    category: category.length > 0 ? [...category] : ["Custom"],
    role,
    ...(description ? { description } : {}),
    ...(manufacturer ? { manufacturer } : {}),
    ...(model ? { model } : {}),
    ...(product.ruCount !== undefined ? { rackUnits: product.ruCount } : {}),
    ...(product.rackMountable !== undefined ? { rackMountable: product.rackMountable } : {}),
    ...(product.rackWidth ? { rackWidth: product.rackWidth } : {}),
    ...(sizeIn ? { widthIn: sizeIn.w, depthIn: sizeIn.d, heightIn: sizeIn.h } : {}),
    ports: product.ports.map(plainPort),
  };
}

/** The folder of the item does not come along: callers keep it apart. */
export function partItemToElevationPart(item: LibraryPartItem): ElevationPart {
  const role = normalizeRole(item.role);
  return {
    id: item.id,
    kind: item.kind,
    ...(item.make ? { make: item.make } : {}),
    model: item.model || item.name,
    size: { w: item.widthIn, d: item.depthIn, h: item.heightIn },
    defaultLabel: item.name,
    ...(item.rackUnits !== undefined ? { ruCount: item.rackUnits } : {}),
    ...(item.railSpan !== undefined ? { railSpan: item.railSpan } : {}),
    ...(item.rackSeries ? { rackSeries: item.rackSeries } : {}),
    ...(role ? { role } : {}),
    ...(item.modulePieces?.length ? { drawnItem: item } : {}),
  };
}

const longestModel = 80;

/**
 * The part that stands for a product on elevations, sections and plans. `isTwin` links it to the
 * product; a product without connectors has only its part.
 */
export function productItemToPartItem(item: LibraryProductItem, isTwin: boolean): LibraryPartItem {
  const { id, name, category, role, widthIn = 0, depthIn = 0, heightIn = 0 } = item;
  const model = item.model?.trim() || name;
  const takesRackSpace = item.rackMountable !== false && item.rackUnits !== undefined;
  const hasFace = Boolean(item.moduleView && item.modulePieces?.length);
  return {
    id,
    name,
    kind: deviceRoles.get(role)?.elevationKind ?? "generic",
    ...(category.length > 0 ? { category: [...category] } : {}),
    ...(item.manufacturer ? { make: item.manufacturer } : {}),
    // A name may be longer than a model. Without a model the name is shown all the same.
    ...(model.length <= longestModel ? { model } : {}),
    widthIn,
    depthIn,
    heightIn,
    ...(takesRackSpace
      ? { rackUnits: item.rackUnits, railSpan: railSpanSlots(item.rackWidth) }
      : {}),
    ...(isTwin ? { schematicId: id } : {}),
    ...(role ? { role } : {}),
    ...(hasFace ? { moduleView: item.moduleView, modulePieces: item.modulePieces } : {}),
  };
}

// ── Recognising an item that is there already ────────────────────────────────

/** Blank for a part that has none; a product without one is known by its name. */
export function partNumber(item: LibraryItem): string {
  if (!("ports" in item)) return item.model?.trim() ?? "";
  const { name, model, manufacturer, category } = item;
  return productModel({ displayName: name, model, manufacturer, category }).trim();
}

/** Blank for a product without a part number. Two makers may have the same one. */
export const partNumberKey = oncePerRecord((item: LibraryProductItem) => {
  const number = partNumber(item);
  return number && [productManufacturer(item), number].join("\0").toLocaleLowerCase();
});

/** Who makes an item, its part number and its name, as they are compared */
function namesOf({ name, manufacturer, make = manufacturer, model }: ItemNames): string[] {
  return [make, model, name].map((text) => (text ?? "").trim().toLowerCase());
}

export function itemNamesKey(item: ItemNames): string {
  return namesOf(item).join("\0");
}

/** Whether two items that share an id are the same: a colleague's may be something else. */
export function isSameItem(a: ItemNames, b: ItemNames): boolean {
  const [make, model, name] = namesOf(a);
  const [otherMake, otherModel, otherName] = namesOf(b);
  return make === otherMake && (name === otherName || (model !== "" && model === otherModel));
}

/**
 * Equal for two items of the same manufacturer, model and name; blank for a nameless one. What has
 * its own drawing is told apart by that too: not every lectern is the same.
 */
export const itemIdentityKey = oncePerRecord((item: LibraryItem) => {
  if (!item.name.trim()) return "";
  const drawing = "ports" in item ? undefined : item.modulePieces;
  return itemNamesKey(item) + (drawing?.length ? JSON.stringify(drawing) : "");
});

/**
 * Whether two items say the same, under whatever id and in whatever folder. What draws a product, or is
 * drawn by a part, has its own name in each library.
 */
export function isEqualItem(a: LibraryItem, b: LibraryItem): boolean {
  return isSameTree(ownFields(a), ownFields(b));
}

function ownFields(item: LibraryItem): object {
  const { id, category, ...fields } = item;
  if (!("ports" in fields)) {
    const { schematicId, ...part } = fields;
    return part;
  }
  const { moduleId, moduleView, modulePieces, ...product } = fields;
  return product;
}

/** Whether a product can stand on elevations, sections and plans. */
export function hasBodySize({ widthIn, depthIn, heightIn }: LibraryProductItem): boolean {
  return (widthIn ?? 0) > 0 && depthIn !== undefined && (heightIn ?? 0) > 0;
}

/** A body without a connector stands on elevations, sections and plans only. */
export function isPartOnly(item: LibraryProductItem): boolean {
  return hasBodySize(item) && !productHasFormats(item);
}

// ── Folders ──────────────────────────────────────────────────────────────────

const networkVideoFolder = "AVoIP";

/** The one spelling of the folder that people call "AV over IP", "av-over-ip" or "AVoIP". */
export function categoryAlias(name: string): string {
  return isNetworkVideoName(name) ? networkVideoFolder : name;
}

function isNetworkVideoName(name: string): boolean {
  const squashed = name
    .trim()
    .toLowerCase()
    .replace(/[\s_-]+/g, "");
  return squashed === "avoverip" || squashed === "avoip";
}

/**
 * The path with that folder spelled once, and below "Video". The very same list comes back when it
 * was right before.
 */
export function normalizeCategoryPath(path: string[]): string[] {
  const names: string[] = [];
  for (const name of path) {
    const alias = categoryAlias(name);
    const repeats = isNetworkVideoName(name) && names.at(-1) === alias;
    if (!repeats) names.push(alias);
  }
  if (names[0] === networkVideoFolder) names.unshift("Video");
  return samePath(names, path) ? path : names;
}

/** The folder names as they are stored: trimmed, and none of them blank. */
export function cleanFolderPath(path: readonly string[]): string[] {
  return path.map((name) => name.trim()).filter(Boolean);
}

/** Paths are compared name by name: case and blanks count. */
export function samePath(a: readonly string[], b: readonly string[]): boolean {
  return hasSameFields(a, b);
}

/** A library of any shape with the folders of its items normalised; unchanged items stay. */
export function normalizeItemCategories(value: unknown): unknown {
  return mapItems(value, (item) => {
    const { category } = item;
    if (!isTextList(category)) return item;
    const normal = normalizeCategoryPath(category);
    return normal === category ? item : { ...item, category: normal };
  });
}

/** Changes the records among the items of a library; the same value comes back if none changed. */
export function mapItems(
  value: unknown,
  change: (item: Record<string, unknown>) => unknown,
): unknown {
  if (!isRecord(value) || !Array.isArray(value.items)) return value;
  const items = value.items.map((item) => (isRecord(item) ? change(item) : item));
  const isSame = items.every((item, i) => item === (value.items as unknown[])[i]);
  return isSame ? value : { ...value, items };
}

export function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((entry) => typeof entry === "string");
}

// ── New ids ──────────────────────────────────────────────────────────────────

/** An id for an item that the user fills in by hand; the time keeps it apart from all others. */
export function newUserItemId(name: string): Id {
  return `user-${slugText(name).slice(0, 40) || "item"}-${Date.now().toString(36)}`;
}

/** An id for a part that the user saves from a drawing: "user-rack-shelf", or "user-rack-shelf-2". */
export function userPartIdFor(name: string, isTaken: (id: Id) => boolean): Id {
  return firstFreeId(`user-${slugText(name).slice(0, 40) || "part"}`, isTaken);
}
